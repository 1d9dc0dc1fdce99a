#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

/** The host's transport. It moves with each rendered block, like that of a DAW that plays. */
struct Transport final : juce::AudioPlayHead
{
    double bpm = 120.0;
    TimeSignature signature{ 4, 4 };
    double sampleRate = 48000.0;
    juce::int64 sample = 0;
    bool playing = true;

    juce::Optional<PositionInfo> getPosition() const override;
};

/** A plug-in loaded from disk as a DAW does it, for offline use. Message thread only. */
class HostedPlugin
{
public:
    /** Finds the plug-in in a VST3 bundle or a VST2 library. Null with the reason in `error` when that fails. */
    static std::unique_ptr<HostedPlugin> load (const juce::File& file, juce::String& error);
    ~HostedPlugin();

    /** False when the plug-in refuses these channel counts. */
    bool setChannels (int inputs, int outputs);
    void prepare (double sampleRate, int blockSize);

    /** Plays audio of any length through the plug-in in place, block by block, and moves the transport. */
    void process (juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi);

    /** Everything the plug-in offers, without what a format adds by itself: "Bypass" and the MIDI controllers of a
        VST3. */
    std::vector<juce::AudioProcessorParameter*> parameters() const;
    juce::AudioProcessorParameter* parameter (const juce::String& name) const;

    /** The window as it looks after some time on the screen, while silence plays. Needs a display. */
    juce::Image pictureOfEditor (int milliseconds);

    juce::AudioPluginInstance& instance() { return *plugin; }
    Transport transport;

private:
    explicit HostedPlugin (std::unique_ptr<juce::AudioPluginInstance> loaded);

    std::unique_ptr<juce::AudioPluginInstance> plugin;
    int block = 512;
};
