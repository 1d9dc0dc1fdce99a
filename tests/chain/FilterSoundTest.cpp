/*
 * Plays sine tones through the filter, the ladder or both, and limits what comes out: the step
 * from one sample to the next in the first test, the peak in the second. FilteredTone switches the
 * effects on and keeps the chain and the phase of the tone between calls, so that successive tones
 * join without a jump of their own.
 */
#include "tests/chain/ChainRunner.h"

#include <gtest/gtest.h>

namespace
{
// Must match the number of entries in the two lists, since an index becomes a position by dividing
// by count - 1: type 7 is 7 / 14 = 0.5, mode 4 is 4 / 8 = 0.5. With a wrong count other entries
// would be tested.
constexpr int filterTypes = 15, ladderModes = 9;

/** A steady tone through the filters, and no other effect. */
struct FilteredTone
{
    FilteredTone (int filterType, int ladderMode) // -1: off
    {
        runner.context.bpm = 240.0; // a bar a second
        if (filterType >= 0)
        {
            runner.set ("Filter On", 1.0f);
            runner.set ("Filter Type", static_cast<float> (filterType) / (filterTypes - 1));
        }
        if (ladderMode >= 0)
        {
            runner.set ("Ladder On", 1.0f);
            runner.set ("Ladder Mode", static_cast<float> (ladderMode) / (ladderModes - 1));
        }
    }

    // Gives back the left channel after the chain has worked on it; both channels get the same
    // input. 0.1 seconds are 4800 samples.
    std::vector<float> play (double hz, float level, double seconds)
    {
        ChainRunner::Stereo sound;
        for (int i = 0; i < static_cast<int> (seconds * ChainRunner::sampleRate); ++i)
        {
            phase += juce::MathConstants<double>::twoPi * hz / ChainRunner::sampleRate;
            sound.left.push_back (level * static_cast<float> (std::sin (phase)));
        }
        sound.right = sound.left;
        runner.play (sound);
        return sound.left;
    }

    ChainRunner runner;
    // Runs on over calls: a restart at zero would be a click that the filter didn't cause.
    double phase = 0.0;
};

/** Calls what with each filter type alone and each ladder mode alone. */
template <typename Action>
void forEachFilter (Action what)
{
    for (int type = 0; type < filterTypes; ++type)
        what (type, -1);
    for (int mode = 0; mode < ladderModes; ++mode)
        what (-1, mode);
}
} // namespace

TEST (FilterSound, NoShapeClicks)
{
    // The runner is gone after this statement; only the number is kept. Four shapes put the morph
    // at 0, 1/3, 2/3 and 1.
    const auto shapes = ChainRunner().control ("FILTER")->SG_LFO_SHAPE.size();
    ASSERT_EQ (shapes, 4u);
    forEachFilter (
        [&] (int type, int mode)
        {
            FilteredTone tone (type, mode);
            // Replaces the 240 of the constructor. A quarter note now takes 60 ms, so the 0.24
            // seconds heard below span four.
            tone.runner.context.bpm = 1000.0; // the shapes meet the tone anywhere in its wave
            for (const auto& [cutoff, amount] : { std::pair (1.0f, 1.0f), { 0.6f, 0.0f } }) // where they jump most
                for (size_t shape = 0; shape < shapes; ++shape)
                {
                    tone.runner.set ("Filter Cutoff", cutoff);
                    tone.runner.set ("Filter Amount", amount);
                    tone.runner.set ("Filter Morph", static_cast<float> (shape) / static_cast<float> (shapes - 1));
                    // Not measured, as the controls have just jumped to new positions and the
                    // sound has to settle first.
                    tone.play (100.0, 0.5f, 0.1);
                    const auto heard = tone.play (100.0, 0.5f, 0.24);
                    float largest = 0.0f;
                    for (size_t i = 1; i < heard.size(); ++i)
                        largest = std::max (largest, std::abs (heard[i] - heard[i - 1]));
                    // The tone itself moves by at most 0.5 * 2 pi * 100 / 48000, about 0.0065 a
                    // sample, so the limit is some twelve times that.
                    EXPECT_LE (largest, 0.08f)
                        << "type " << type << " mode " << mode << " shape " << shape << " cutoff " << cutoff;
                }
        });
}

TEST (FilterSound, TwoFiltersAreNoLouderThanOne)
{
    const auto loudest = [] (int type, int mode)
    {
        FilteredTone tone (type, mode);
        tone.runner.set ("Filter Cutoff", 0.5f);
        tone.runner.set ("Filter Reso", 1.0f);
        tone.play (100.0, 0.25f, 0.1);
        float peak = 0.0f;
        // The tones lie closest together around the cutoff, where full resonance makes the peak
        // narrow; wider steps could miss it.
        for (const auto hz : { 400.0, 600.0, 630.0, 645.0, 660.0, 690.0, 900.0, 1610.0 }) // the cutoff is at 640 Hz
            for (const auto sample : tone.play (hz, 0.25f, 0.05))
                peak = std::max (peak, std::abs (sample));
        return juce::Decibels::gainToDecibels (peak);
    };
    // Measured once in advance, because each of the 15 types is compared with the same nine
    // values.
    std::array<float, ladderModes> ladder{};
    for (int mode = 0; mode < ladderModes; ++mode)
        ladder[static_cast<size_t> (mode)] = loudest (-1, mode);
    for (int type = 0; type < filterTypes; ++type)
    {
        const auto filter = loudest (type, -1);
        // Both together may exceed the louder of the two alone by 0.1 dB: with -6 and -9 dB alone,
        // up to -5.9 dB.
        for (int mode = 0; mode < ladderModes; ++mode)
            EXPECT_LE (loudest (type, mode), std::max (filter, ladder[static_cast<size_t> (mode)]) + 0.1f)
                << "type " << type << " mode " << mode;
    }
}
