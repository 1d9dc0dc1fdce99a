// calyth_audition PLUGIN FOLDER [SOUNDS] [NAME=VALUE...]: plays three test sounds and their mix through every preset
// file below a folder, as a DAW does, and tells how each one changes their loudness and how much it sounds like its
// nearest neighbour. What a factory preset must not be stands behind it in capitals. With a third argument, what was
// heard is written there as WAV files. NAME=VALUE sets a parameter of every preset, 0 to 1, the song's tempo, the level
// of the sounds in dBFS, or the MORPH of the shapes that each preset draws itself: "Dirt=0.5" bpm=174 level=-30
// morph=0.33.
//
// The mix comes again at -30 dBFS, and at -12 with peaks at full scale: "lift" is what it gains more while it is quiet,
// "hot" the peak of the loud one. "pause" is a recording's hiss behind the sounds, against them.

#include "../common/ToolMain.h"
#include "HostedPlugin.h"
#include "Measure.h"
#include "TestSounds.h"

#include <juce_audio_formats/juce_audio_formats.h>
#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
struct Heard
{
    juce::String preset;
    std::array<double, 4> gain{};  // LU, for each sound and their mix
    double lift = 0.0;             // what a quiet mix gains more than a loud one; LU
    double change = 0.0;           // from the plain input, in dB
    float peak = 0.0f, hot = 0.0f; // with the sounds, and with a mix at full scale
    double hole = 0.0;             // beats
    double pause = -200.0;         // how loud a recording's hiss comes out behind the sound, against it; LU
    std::array<std::vector<float>, 4> fingerprints;

    /** A transposed copy counts as the same sound. */
    double distanceTo (const Heard& other) const
    {
        double least = 100.0;
        for (int semitones = -12; semitones <= 12; ++semitones)
        {
            double sum = 0.0;
            for (size_t i = 0; i < fingerprints.size(); ++i)
                sum += distance (fingerprints[i], other.fingerprints[i], semitones);
            least = std::min (least, sum / static_cast<double> (fingerprints.size()));
        }
        return least;
    }

    /** What disturbs who browses: a jump in loudness, a clipped track, a bar of silence, the same sound again; and in a
        whole mix, one that no longer grows. */
    juce::String faults (double nearest) const
    {
        const auto name = preset.fromLastOccurrenceOf ("/", false, false);
        const auto mayRest = name.startsWith ("Build ") || name.startsWith ("Fill ");
        const auto isEnhancer = preset.contains ("Enhancer");
        const auto isColour = isEnhancer || name == "INIT"; // those may lie closer together
        juce::String found;
        if (std::ranges::max (gain) > 2.5)
            found << " LOUD";
        if (std::ranges::min (gain) < -3.5)
            found << " SOFT";
        if (peak > 1.0f)
            found << " CLIPS";
        if (hot > juce::Decibels::decibelsToGain (1.0f))
            found << " HOT";
        if (isEnhancer && std::abs (lift) > 4.0)
            found << " FLAT";
        if (hole >= 2.0 && ! mayRest)
            found << " SILENT";
        if (pause > -30.0)
            found << " NOISY";
        if (nearest < (isColour ? 8.0 : 15.0))
            found << " ALIKE";
        return found;
    }
};

/** What a recording's pause holds: hiss at -70 dBFS. */
juce::AudioBuffer<float> makeHiss (int length)
{
    juce::Random random (1);
    juce::AudioBuffer<float> hiss (2, length);
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < length; ++i)
            hiss.setSample (channel, i, 2.0f * random.nextFloat() - 1.0f);
    hiss.applyGain (juce::Decibels::decibelsToGain (-70.0f) / hiss.getRMSLevel (0, 0, length));
    return hiss;
}

/** A preset's document, in the form of the state that the plug-in gives to a host. */
juce::MemoryBlock documentIn (const juce::File& preset)
{
    juce::MemoryOutputStream archive;
    juce::Base64::convertFromBase64 (
        archive,
        preset.loadFileAsString().fromFirstOccurrenceOf (":", false, false).upToFirstOccurrenceOf (":", false, false));
    juce::MemoryInputStream stream (archive.getData(), archive.getDataSize(), false);
    juce::ZipFile zip (stream);
    juce::MemoryBlock document;
    if (const std::unique_ptr<juce::InputStream> entry (zip.createStreamForEntry (0)); entry != nullptr)
        entry->readIntoMemoryBlock (document);
    return document;
}

/** A host keeps it in a document of its own. */
juce::MemoryBlock stateOf (const juce::MemoryBlock& document)
{
    juce::XmlElement hosts ("VST3PluginState");
    hosts.createNewChildElement ("IComponent")->addTextElement (document.toBase64Encoding());
    juce::MemoryBlock state;
    juce::AudioProcessor::copyXmlToBinary (hosts, state);
    return state;
}

/** The shapes of a control, as text. */
juce::String shapesIn (const juce::MemoryBlock& document, const char* control)
{
    const auto preset =
        juce::AudioProcessor::getXmlFromBinary (document.getData(), static_cast<int> (document.getSize()));
    const auto* values = preset != nullptr ? preset->getChildByName ("Preset_Data") : nullptr;
    const auto* node = values != nullptr ? values->getChildByName (control) : nullptr;
    const auto* shapes = node != nullptr ? node->getChildByName ("all_shapes") : nullptr;
    return shapes != nullptr ? shapes->toString() : juce::String();
}

/** Turns the MORPH of those shapes that the preset draws itself; the others are INIT's. */
void turnMorph (HostedPlugin& plugin, const juce::MemoryBlock& document, const juce::MemoryBlock& init, float value)
{
    for (const auto& [control, morph] :
         { std::pair{ "PR1", "Filter Morph" }, { "PR2", "Volume Morph" }, { "PR3", "Pitch Morph" } })
        if (shapesIn (document, control) != shapesIn (init, control))
            plugin.parameter (morph)->setValueNotifyingHost (value);
}

void writeSound (const juce::File& file, const juce::AudioBuffer<float>& sound)
{
    file.deleteFile();
    auto stream = file.createOutputStream();
    const std::unique_ptr<juce::AudioFormatWriter> writer (
        stream != nullptr ? juce::WavAudioFormat().createWriterFor (stream.get(), testRate, 2, 24, {}, 0) : nullptr);
    if (writer == nullptr)
        return;
    stream.release(); // the writer owns it now
    writer->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples());
}

Heard audition (const juce::File& plugin, const juce::File& preset, const juce::MemoryBlock& init,
                const std::array<TestSound, 4>& sounds, const juce::File& output, double bpm,
                const juce::StringPairArray& settings)
{
    Heard heard;
    heard.preset = preset.getParentDirectory().getFileName() + "/" + preset.getFileNameWithoutExtension();
    const auto document = documentIn (preset), state = stateOf (document);
    juce::MidiBuffer noNotes;

    // Each sound meets a new instance.
    const auto load = [&]
    {
        juce::String error;
        auto instance = HostedPlugin::load (plugin, error);
        if (instance == nullptr)
            throw std::runtime_error (error.toStdString());
        instance->instance().setNonRealtime (true);
        instance->prepare (testRate, 512);
        instance->instance().setStateInformation (state.getData(), static_cast<int> (state.getSize()));

        instance->transport.bpm = bpm;
        for (const auto& name : settings.getAllKeys())
            if (name == "morph")
                turnMorph (*instance, document, init, settings[name].getFloatValue());
            else if (auto* parameter = instance->parameter (name); parameter != nullptr)
                parameter->setValueNotifyingHost (settings[name].getFloatValue());
            else
                throw std::runtime_error ("there is no parameter " + name.toStdString());

        // The first bar is over before anything counts: instances fade in.
        juce::AudioBuffer<float> silence (2, sounds[0].audio.getNumSamples() / 4);
        silence.clear();
        instance->process (silence, noNotes);
        return instance;
    };

    for (size_t i = 0; i < sounds.size(); ++i)
    {
        const auto instance = load();
        auto audio = sounds[i].audio;
        instance->process (audio, noNotes);
        auto pause = makeHiss (audio.getNumSamples() / 4);
        instance->process (pause, noNotes); // tails end
        pause = makeHiss (pause.getNumSamples());
        instance->process (pause, noNotes);
        heard.pause = std::max (heard.pause, loudness (pause) - loudness (audio));
        heard.gain[i] = loudness (audio) - loudness (sounds[i].audio);
        heard.peak = std::max (heard.peak, audio.getMagnitude (0, audio.getNumSamples()));
        heard.hole = std::max (heard.hole, longestHole (audio, sounds[i].audio));
        heard.fingerprints[i] = fingerprint (audio);
        heard.change +=
            distance (heard.fingerprints[i], fingerprint (sounds[i].audio)) / static_cast<double> (sounds.size());
        if (output != juce::File())
            writeSound (output.getChildFile (heard.preset.replaceCharacter ('/', '-') + " " + sounds[i].name + ".wav"),
                        audio);
    }

    const auto& mix = sounds.back().audio;
    const auto gainWithPeak = [&] (float peak)
    {
        auto played = mix;
        played.applyGain (peak / mix.getMagnitude (0, mix.getNumSamples()));
        auto audio = played;
        load()->process (audio, noNotes);
        heard.hot = audio.getMagnitude (0, audio.getNumSamples());
        return loudness (audio) - loudness (played);
    };
    heard.lift = gainWithPeak (0.125f);
    heard.lift -= gainWithPeak (1.0f);
    return heard;
}

void run (juce::StringArray arguments)
{
    juce::StringPairArray settings;
    for (int i = arguments.size(); --i >= 0;)
        if (const auto& argument = arguments[i]; argument.containsChar ('='))
        {
            settings.set (argument.upToFirstOccurrenceOf ("=", false, false),
                          argument.fromFirstOccurrenceOf ("=", false, false));
            arguments.remove (i);
        }
    if (arguments.size() < 2)
        throw std::runtime_error ("usage: calyth_audition PLUGIN FOLDER [SOUNDS] [NAME=VALUE...]");
    const auto fileAt = [&] (int i) {
        return i < arguments.size() ? juce::File::getCurrentWorkingDirectory().getChildFile (arguments[i])
                                    : juce::File();
    };

    auto presets = fileAt (1).findChildFiles (juce::File::findFiles, true, "*.txt");
    presets.sort();
    const auto bpm = settings.getValue ("bpm", "120").getDoubleValue();
    settings.remove ("bpm");
    auto sounds = makeTestSounds (bpm);
    for (auto& sound : sounds)
        sound.audio.applyGain (
            juce::Decibels::decibelsToGain (settings.getValue ("level", "-20").getFloatValue() + 20.0f));
    settings.remove ("level");
    const auto init = documentIn (fileAt (1).getChildFile ("INIT.txt"));
    std::vector<Heard> all;
    for (const auto& preset : presets)
        all.push_back (audition (fileAt (0), preset, init, sounds, fileAt (2), bpm, settings));

    std::cout << "drums chord voice   mix   lift   peak   hot  hole  pause change nearest\n";
    for (const auto& one : all)
    {
        const Heard* nearest = nullptr;
        double least = 1e9;
        for (const auto& other : all)
            if (const auto d = &other != &one ? one.distanceTo (other) : least; d < least)
            {
                least = d;
                nearest = &other;
            }
        for (const auto gain : one.gain)
            std::cout << juce::String (gain, 1).paddedLeft (' ', 5) << ' ';
        std::cout << juce::String (one.lift, 1).paddedLeft (' ', 6) << juce::String (one.peak, 2).paddedLeft (' ', 7)
                  << juce::String (one.hot, 2).paddedLeft (' ', 6) << juce::String (one.hole, 1).paddedLeft (' ', 6)
                  << juce::String (one.pause, 1).paddedLeft (' ', 7) << juce::String (one.change, 1).paddedLeft (' ', 7)
                  << juce::String (nearest != nullptr ? least : 0.0, 1).paddedLeft (' ', 6) << "  " << one.preset
                  << (nearest != nullptr ? "  ~ " + nearest->preset : juce::String()) << one.faults (least) << '\n';
    }
}
} // namespace

int main (int count, char** values) { return toolMain (count, values, run); }
