/*
 * Turns each of the plug-in's knobs while a low sine plays and fails if the turn adds a tick to
 * the treble. Tone owns the processor, its transport and the knobs by name, and its play() sends
 * each block through Treble, which leaves only what lies far above the sine. The test compares the
 * peak during a move with the peaks just before and after it, in four sounds, and skips the knobs
 * that make treble by design.
 */
#include "processor/PluginProcessor.h"
#include "tools/SongPlayHead.h"

#include <cmath>
#include <gtest/gtest.h>
#include <map>
#include <numbers>

namespace
{
constexpr double sampleRate = 48000.0;

/** Takes a low tone away, so that ticks are left. */
class Treble
{
public:
    Treble()
    {
        constexpr double lowest = 7000.0;
        // The four sections run in series, each with its own quality, and together make one steep
        // filter.
        constexpr std::array qualities{ 0.5098, 0.6013, 0.9, 2.5629 }; // of a Butterworth filter with eight poles
        for (size_t i = 0; i < filters.size(); ++i)
            filters[i].setCoefficients (juce::IIRCoefficients::makeHighPass (sampleRate, lowest, qualities[i]));
    }

    float peak (juce::AudioBuffer<float>& buffer)
    {
        // The filters work in place and carry their state from block to block, so the left channel
        // holds only treble afterwards.
        for (auto& filter : filters)
            filter.processSamples (buffer.getWritePointer (0), buffer.getNumSamples());
        return buffer.getMagnitude (0, 0, buffer.getNumSamples());
    }

private:
    std::array<juce::IIRFilter, 4> filters;
};

/** A hand at the host's knobs, while a tone sounds. */
struct Tone
{
    Tone()
    {
        processor.setPlayHead (&song);
        processor.setNonRealtime (true);
        processor.prepareToPlay (sampleRate, blockLength);
        for (auto* parameter : processor.getParameters())
            knobs[parameter->getName (64).toStdString()] = parameter;
    }

    /** Returns what is loudest in the treble. */
    float play (double seconds)
    {
        auto loudest = 0.0f;
        // Whole blocks are played: 0.03 s are 1440 samples, which take 15 blocks of 100.
        for (auto left = static_cast<int> (seconds * sampleRate); left > 0; left -= blockLength)
        {
            juce::AudioBuffer<float> buffer (2, blockLength);
            for (int i = 0; i < blockLength; ++i)
            {
                // The song's own counter gives the phase, so the sine runs on from one call to the
                // next; a break would itself tick.
                const auto angle = 2.0 * std::numbers::pi * 220.0 / sampleRate * static_cast<double> (song.samples++);
                buffer.setSample (0, i, 0.25f * static_cast<float> (std::sin (angle)));
                buffer.setSample (1, i, buffer.getSample (0, i));
            }
            juce::MidiBuffer midi;
            processor.processBlock (buffer, midi);
            loudest = std::max (loudest, treble.peak (buffer));
        }
        return loudest;
    }

    static constexpr int blockLength = 100;

    SongPlayHead song{ sampleRate };
    PAXEAudioProcessor processor;
    std::map<std::string, juce::AudioProcessorParameter*> knobs;
    Treble treble;
};
} // namespace

TEST (Knobs, TurnWithoutATick)
{
    const std::map<std::string, const char*> noisy{ { "Crush", "holds samples" }, { "Crush Shape", "bends the wave" } };
    const std::map<std::string, float> calm{ { "Filter Drive", -60.0f }, { "Drive Pre Filter", -60.0f } };
    constexpr float usualLimit = -50.0f; // dBFS
    constexpr double moveSeconds = 0.03; // longer than any knob slides

    const std::vector<std::pair<const char*, float>> sounds[]{
        {},
        { { "Filter On", 1.0f }, { "Filter Cutoff", 0.6f }, { "Filter Drive", 0.1f } },
        { { "Filter On", 1.0f }, { "Filter Cutoff", 0.4f }, { "Filter Type", 0.5f }, { "Filter Mix", 0.5f } },
        { { "Ladder On", 1.0f }, { "Filter Cutoff", 0.6f }, { "Punch On", 1.0f } },
    };
    for (const auto& sound : sounds)
    {
        Tone tone;
        for (const auto& [name, value] : sound)
            tone.knobs.at (name)->setValue (value);
        for (const auto& [name, knob] : tone.knobs)
        {
            if (noisy.contains (name))
                continue;
            const auto limit = juce::Decibels::decibelsToGain (calm.contains (name) ? calm.at (name) : usualLimit);
            const auto home = knob->getValue();
            for (const auto value : { 0.0f, 1.0f, 0.5f, 0.02f, 0.98f, 0.0f, home })
            {
                const auto from = knob->getValue();
                // This stretch is thrown away: it lets the previous turn die out before anything
                // is measured.
                tone.play (moveSeconds);
                const auto before = tone.play (moveSeconds);
                knob->setValue (value);
                const auto moving = tone.play (moveSeconds);
                const auto after = tone.play (moveSeconds);
                // -50 dBFS is a peak of about 0.003. Where the sound's own treble is louder, up to
                // 1.3 times the larger resting peak passes.
                EXPECT_LT (moving, std::max (limit, 1.3f * std::max (before, after)))
                    << name << " from " << from << " to " << value << " where "
                    << (sound.size() > 0 ? sound[0].first : "all is off");
            }
        }
    }
}
