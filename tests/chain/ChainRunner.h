/*
 * Plays sound through an effect chain without a host. The constructor prepares the chain and loads
 * its structure; a test then sets controls by name and calls play, which overwrites the sound with
 * the result. Song position and chain state carry over from one call to the next, so a sound can
 * be played in parts. Two results are compared with difference.
 */
#pragma once

#include "chain/ENGINE_FX_CHAIN.h"

#include <cmath>
#include <vector>

/** A chain with the built-in structure, and a song that plays through it in slices. */
struct ChainRunner
{
    static constexpr double sampleRate = 48000.0;

    Engine_FX_Chain chain;
    SliceContext context;
    SliceContext::Triggers triggers;
    juce::MidiBuffer midi;
    float beatOffset = 0.5f;
    /* While set, the chain gets no dry signal and the song position stands still. */
    bool stopped = false;
    /* A constructor can't return the outcome of loading, so it is kept here for a test to check. */
    bool loaded = false;
    std::int64_t samplesPlayed = 0;

    ChainRunner()
    {
        chain.prepareToPlay (sampleRate);
        loaded = chain.loadBuiltInStructure();
        context.sampleRate = sampleRate;
        /* Points into this same object, so the context is valid only as long as the runner lives. */
        context.triggers = &triggers;
    }

    struct Stereo
    {
        std::vector<float> left, right;
    };

    /** Plays on from where the last call ended. */
    void play (Stereo& sound)
    {
        /* The chain writes over left and right in place, so the untouched input has to be copied
           before each slice. */
        std::array<float, sliceSamples> dryLeft{}, dryRight{};
        for (size_t start = 0; start < sound.left.size(); start += sliceSamples)
        {
            /* The last slice is shorter when the length is no multiple of sliceSamples. */
            const auto count = std::min (sound.left.size() - start, static_cast<size_t> (sliceSamples));
            auto *left = sound.left.data() + start, *right = sound.right.data() + start;
            std::copy_n (left, count, dryLeft.begin());
            std::copy_n (right, count, dryRight.begin());

            context.count = static_cast<int> (count);
            /* Counts from the start of this call's sound, whereas the time below runs on over all
               calls. */
            context.offset = static_cast<int> (start);
            context.playing = ! stopped;
            context.timeSeconds = static_cast<double> (samplesPlayed) / sampleRate;
            /* Quarter notes since the start: at 240 bpm one second is 240 / 60 = 4. */
            context.ppqPosition = context.timeSeconds * context.bpm / 60.0;
            triggers.clear();

            ChainSlice slice{ context, { left, right }, {}, {}, midi, beatOffset };
            if (! stopped)
                slice.mainDry = { dryLeft.data(), dryRight.data() };
            chain.process_Stereo (slice, stopped);
            if (! stopped)
                samplesPlayed += context.count;
        }
    }

    /** A chord with a beat in it: something for every effect to work on. */
    static Stereo music (double seconds)
    {
        Stereo sound;
        const auto length = static_cast<size_t> (seconds * sampleRate);
        for (size_t i = 0; i < length; ++i)
        {
            const auto t = static_cast<double> (i) / sampleRate;
            /* Falls from 1 to about 0.05 within each half second, so the gain below swings between
               1 and about 0.33. Six sines at 0.08 stay under 0.48. */
            const auto beat = std::exp (-6.0 * std::fmod (t, 0.5));
            double chord = 0.0;
            for (const auto hz : { 110.0, 164.8, 220.0, 554.4, 1318.5, 5274.0 })
                chord += std::sin (juce::MathConstants<double>::twoPi * hz * t);
            sound.left.push_back (static_cast<float> (0.08 * chord * (0.3 + 0.7 * beat)));
            /* Quieter than the left, so that mixed-up channels show in a comparison. */
            sound.right.push_back (sound.left.back() * 0.8f);
        }
        return sound;
    }

    /** The control that the host knows by this name, or null. */
    SG* control (std::string_view name) const
    {
        /* Controls that aren't connected to the master are passed over even if the name fits; the
           first match wins and stays owned by the chain. */
        for (auto& sg : chain.sg_list)
            if (sg->SG_PROPS.SG_IS_CONNECTED_TO_MASTER && sg->SG_PROPS.SG_NAME.view() == name)
                return sg.get();
        return nullptr;
    }

    /* The name must exist, since a null control is not caught. The value is a position from 0 to
       1, written directly to the control and not through the host's parameter. */
    void set (std::string_view name, float value)
    {
        control (name)->SG_PROPS.SG_GUI_POS_CURRENT_IN = value;
        chain.order_dirty = true;
    }
};

/** Root mean square of the difference, from a sample on. */
inline double difference (const ChainRunner::Stereo& a, const ChainRunner::Stereo& b, size_t from = 0)
{
    /* Both sounds need the same length, and from must lie below it. If only the left differs, by
       0.1 throughout, the result is sqrt (0.01 / 2), about 0.07. */
    double sum = 0.0;
    for (size_t i = from; i < a.left.size(); ++i)
        sum += std::pow (a.left[i] - b.left[i], 2) + std::pow (a.right[i] - b.right[i], 2);
    return std::sqrt (sum / static_cast<double> (2 * (a.left.size() - from)));
}
