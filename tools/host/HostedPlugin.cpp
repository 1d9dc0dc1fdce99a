/*
 * Loads a plug-in through the framework's format classes and runs it offline. The transport is the
 * plug-in's play head from construction to destruction, and process moves it after each block, so
 * a position asked for during a block is that of the block's start. A change of channels releases
 * the plug-in, so prepare has to come between setChannels and process. The picture of the editor
 * uses process too, and thus moves the transport.
 */
#include "HostedPlugin.h"
#include <juce_gui_basics/juce_gui_basics.h>

juce::Optional<juce::AudioPlayHead::PositionInfo> Transport::getPosition() const
{
    const auto seconds = static_cast<double> (sample) / sampleRate;
    const auto beats = seconds * bpm / 60.0;
    // Positions count quarter notes whatever the signature. In 6/8 a bar has 4 * 6 / 8 = 3 of
    // them, so at beat 4 the last bar began at floor (4 / 3) * 3 = 3.
    const auto beatsPerBar = 4.0 * signature.numerator / signature.denominator;

    PositionInfo position;
    position.setBpm (bpm);
    position.setTimeSignature (signature);
    position.setTimeInSamples (sample);
    position.setTimeInSeconds (seconds);
    position.setPpqPosition (beats);
    position.setPpqPositionOfLastBarStart (std::floor (beats / beatsPerBar) * beatsPerBar);
    position.setIsPlaying (playing);
    return position;
}

std::unique_ptr<HostedPlugin> HostedPlugin::load (const juce::File& file, juce::String& error)
{
    juce::AudioPluginFormatManager formats;
    formats.addFormat (new juce::VST3PluginFormat());
    formats.addFormat (new juce::VSTPluginFormat());

    for (auto* format : formats.getFormats())
    {
        if (! format->fileMightContainThisPluginType (file.getFullPathName()))
            continue;
        juce::OwnedArray<juce::PluginDescription> found;
        format->findAllTypesForFile (found, file.getFullPathName());
        // A format that finds nothing passes the file on to the next. The first that finds
        // something decides: its first plug-in is created, and if that fails, the reason is in
        // `error` and no other format is tried.
        if (found.isEmpty())
            continue;
        auto loaded = formats.createPluginInstance (*found.getFirst(), 48000.0, 512, error);
        return loaded != nullptr ? std::unique_ptr<HostedPlugin> (new HostedPlugin (std::move (loaded))) : nullptr;
    }
    error = "No plug-in found in " + file.getFullPathName();
    return nullptr;
}

HostedPlugin::HostedPlugin (std::unique_ptr<juce::AudioPluginInstance> loaded)
    : plugin (std::move (loaded))
{
    plugin->setPlayHead (&transport);
}

HostedPlugin::~HostedPlugin()
{
    plugin->releaseResources();
    plugin->setPlayHead (nullptr);
}

bool HostedPlugin::setChannels (int inputs, int outputs)
{
    const auto set = [] (int channels) { return juce::AudioChannelSet::canonicalChannelSet (channels); };
    plugin->releaseResources(); // a VST3 changes no channels while it is prepared
    return plugin->setBusesLayout ({ { set (inputs) }, { set (outputs) } });
}

void HostedPlugin::prepare (double sampleRate, int blockSize)
{
    transport.sampleRate = sampleRate;
    // The step of process, so it must be above 0: with 0 its loop would not advance.
    block = blockSize;
    plugin->setNonRealtime (true);
    plugin->prepareToPlay (sampleRate, blockSize);
}

void HostedPlugin::process (juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi)
{
    const auto total = audio.getNumSamples();
    juce::MidiBuffer answers;
    // With blocks of 512, 1200 samples go as 512, 512 and 176. Each part points into the caller's
    // memory. Events are counted from the block's start, so one at 600 reaches the second block as
    // 88, and what the plug-in leaves there is shifted back by 512. Events beyond the audio's end
    // are dropped.
    for (int start = 0; start < total; start += block)
    {
        const auto length = juce::jmin (block, total - start);
        juce::AudioBuffer<float> part (audio.getArrayOfWritePointers(), audio.getNumChannels(), start, length);
        juce::MidiBuffer events;
        events.addEvents (midi, start, length, -start);
        plugin->processBlock (part, events);
        answers.addEvents (events, 0, length, start);
        transport.sample += length;
    }
    midi.swapWith (answers);
}

std::vector<juce::AudioProcessorParameter*> HostedPlugin::parameters() const
{
    std::vector<juce::AudioProcessorParameter*> list;
    for (auto* parameter : plugin->getParameters())
    {
        const auto name = parameter->getName (1024);
        if (name != "Bypass" && ! name.startsWith ("MIDI CC "))
            list.push_back (parameter);
    }
    return list;
}

// The name must match exactly; the first of several equal ones wins, and those that parameters()
// leaves out aren't found.
juce::AudioProcessorParameter* HostedPlugin::parameter (const juce::String& name) const
{
    for (auto* parameter : parameters())
        if (parameter->getName (1024) == name)
            return parameter;
    return nullptr;
}

juce::Image HostedPlugin::pictureOfEditor (int milliseconds)
{
    const std::unique_ptr<juce::AudioProcessorEditor> editor (plugin->createEditorIfNeeded());
    if (editor == nullptr)
        return {};

    juce::Component window;
    window.setOpaque (true);
    window.addAndMakeVisible (*editor);
    window.setSize (editor->getWidth(), editor->getHeight());
    window.addToDesktop (0);
    window.setVisible (true);

    const auto end = juce::Time::getMillisecondCounter() + static_cast<juce::uint32> (milliseconds);
    // Wide enough for inputs and outputs alike, as the plug-in plays in place.
    juce::AudioBuffer<float> silence (
        juce::jmax (plugin->getTotalNumInputChannels(), plugin->getTotalNumOutputChannels()), block);
    while (juce::Time::getMillisecondCounter() < end)
    {
        juce::MidiBuffer midi;
        silence.clear();
        process (silence, midi);
        juce::MessageManager::getInstance()->runDispatchLoopUntil (10);
        // The editor may have changed its size while messages ran.
        window.setSize (editor->getWidth(), editor->getHeight());
    }

    // Never freed: the framework would then detach shared memory that the picture doesn't have.
    static auto& kept = *new std::vector<juce::Image>;
    kept.push_back (juce::createSnapshotOfNativeWindow (window.getWindowHandle()));
    return kept.back();
}
