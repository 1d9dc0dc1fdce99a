/*
 * Three freezing effects, picked by type number, hear a chord or a tone, have their freeze control
 * raised and then get silence, so that what still sounds is what they hold. Chord and playTone
 * make the input; levelDb and partOf measure the output. An EffectRunner keeps its state from one
 * run to the next, so the order of runs and control changes is the substance of each test.
 */
#include "EffectRunner.h"

#include <cmath>
#include <complex>
#include <numbers>

namespace
{
constexpr int zizavoza = 16, spectralFreeze = 89, freezeMachine = 91;
constexpr int second = 44100;

/** Goes on from second to second. */
float chord (int i)
{
    double sum = 0.0;
    // The remainder is taken in whole numbers, so each partial ends a second exactly where it
    // began and the next run joins on without a step. The added hz is a start phase in radians
    // that keeps the partials from rising together.
    for (const auto hz : { 110, 220, 277, 331, 443, 554, 661, 784, 883, 997, 1109, 1319, 1567, 1865, 2217, 2637 })
        sum += 0.1 * std::sin (2.0 * std::numbers::pi * (hz * i % second) / second + hz);
    return static_cast<float> (sum);
}

float playTone (double hz, int sample)
{
    return static_cast<float> (0.5 * std::sin (2.0 * std::numbers::pi * hz * sample / second));
}

/** The amplitude of a tone within a second. */
double partOf (const Sound& sound, double hz)
{
    // Correlates the left channel with one frequency over exactly 44100 samples, so the sound must
    // be at least that long. Whole frequencies don't leak into each other over a full second, and
    // the factor 2 / second gives a sine of amplitude 0.5 back as 0.5.
    std::complex<double> sum;
    for (int i = 0; i < second; ++i)
        sum += std::polar (1.0, 2.0 * std::numbers::pi * hz * i / second)
               * static_cast<double> (sound.left[static_cast<std::size_t> (i)]);
    return 2.0 * std::abs (sum) / second;
}

/** Of the quieter channel. */
double levelDb (const Sound& sound, int from, int length)
{
    double left = 0.0, right = 0.0;
    for (auto i = static_cast<std::size_t> (from); i < static_cast<std::size_t> (from + length); ++i)
    {
        left += sound.left[i] * sound.left[i];
        right += sound.right[i] * sound.right[i];
    }
    // The tiny addend keeps the logarithm finite: silence gives -120 dB, a sine of amplitude 0.5
    // about -9 dB.
    return 10.0 * std::log10 (std::min (left, right) / length + 1e-12);
}

TEST (SpectralFreeze, ListensFromTheSampleAtWhichItsSwitchGoesOn)
{
    // The effect looks at its input every 1024 samples: here with sample 10 of the slice.
    const auto freezeAt = [] (bool inOneSlice)
    {
        // Both ways raise the switch 21 samples after the first run, once inside a slice of 64 and
        // once between slices of 21 and 43. The look at sample 10 comes before it, so an effect
        // that took the switch for the whole slice at once would freeze too early and differ.
        EffectRunner runner (spectralFreeze);
        runner.run (Sound (20 * 1024 - 10, chord));
        if (inOneSlice)
        {
            runner.move ("1 frz", [] (int i) { return i < 21 ? 0.0f : 1.0f; });
            runner.run (Sound (64, chord));
            runner.stop ("1 frz");
        }
        else
            runner.run (Sound (21, chord));
        runner["1 frz"] = 1.0f;
        if (! inOneSlice)
            runner.run (Sound (43, [] (int i) { return chord (i + 21); }));
        return runner.run (Sound (second, chord));
    };
    EXPECT_EQ (freezeAt (true), freezeAt (false));
}

TEST (SpectralFreeze, HoldsAChord)
{
    EffectRunner runner (spectralFreeze);
    runner.run (Sound (second, chord));
    runner["1 frz"] = 1.0f;
    runner.run (Sound (second, chord));
    const auto held = runner.run (Sound (5 * second));
    for (int i = 0; i < 5; ++i)
        EXPECT_NEAR (levelDb (held, i * second, second), levelDb (Sound (second, chord), 0, second) - 4.0, 1.5);
}

TEST (FreezeMachine, PlaysWhatItFroze)
{
    const auto dry = levelDb (Sound (second, chord), 0, second);
    struct Case
    {
        int type;
        const char* freeze;
        int start; // moments are taken every 1024 samples, on the right half as many later
    };
    for (const auto& [type, freeze, start] :
         { Case{ zizavoza, "FRZ", 0 }, Case{ freezeMachine, "FREEZE", 0 }, Case{ freezeMachine, "FREEZE", 512 } })
    {
        SCOPED_TRACE (freeze + std::to_string (start));
        EffectRunner runner (type);
        // Silence of 512 samples shifts the freeze by half a period of 1024, so the two channels
        // swap their places in the cycle.
        runner.run (Sound (start));
        EXPECT_EQ (runner.run (Sound (second, chord)), Sound (second, chord));

        if (type == zizavoza)
            for (const auto* level : { "O1 V.1", "O1 V.2", "O1 V.3", "O1 V.4" })
                runner[level] = 1.0f;
        runner[freeze] = 1.0f;
        const auto arriving = runner.run (Sound (second, chord));
        // 2205 samples, or 50 ms: short enough that a hole between the live sound and the held one
        // shows in one of the twenty windows.
        constexpr int moment = second / 20;
        for (int i = 0; i < second; i += moment)
            EXPECT_NEAR (levelDb (arriving, i, moment), dry, 6.0) << "no gap at " << i;
        const auto held = runner.run (Sound (5 * second));
        for (int i = 0; i < 5; ++i)
            EXPECT_NEAR (levelDb (held, i * second, second), dry, 4.0);

        // After a fifth of a second for the release, the input has to come through unchanged
        // again.
        runner[freeze] = 0.0f;
        runner.run (Sound (second / 5));
        EXPECT_EQ (runner.run (Sound (second, chord)), Sound (second, chord));
    }
}

TEST (FreezeMachine, HoldsASteadyNoteAtItsLevel)
{
    for (const auto hz : { 41, 82, 110, 880, 4000 })
        for (const auto slice : { sliceSamples, 37 })
        {
            // The low notes have few periods in a moment, and slices of 37 samples don't divide
            // 1024, so joins between moments or slices that cancel would show as a lost decibel.
            const Sound note (second, [hz] (int i) { return playTone (hz, i); });
            EffectRunner runner (freezeMachine);
            runner.run (note, slice);
            runner["FREEZE"] = 1.0f;
            runner.run (note, slice);
            const auto held = runner.run (Sound (10 * second), slice);
            for (int i = 0; i < 10; ++i)
                EXPECT_NEAR (levelDb (held, i * second, second), levelDb (note, 0, second), 1.0) << hz << ", " << slice;
        }
}

TEST (FreezeMachine, ScansItsMoments)
{
    EffectRunner runner (freezeMachine);
    runner["TIME GAP"] = 0.84f; // four seconds, one for each moment
    runner["SCAN Q"] = 1.0f;    // only one at a time
    runner["FREEZE"] = 1.0f;
    const auto tone = [] (int i) { return static_cast<double> (200 * (i + 1)); };
    // The tones begin at 0, 0.8, 1.81 and 2.82 seconds, so each later one has sounded for nearly a
    // fifth of a second when the full second comes.
    for (int i = 0; i < 4; ++i) // each is there before its moment comes
        runner.run (Sound (i == 0 ? second * 8 / 10 : second * 101 / 100,
                           [&] (int sample) { return playTone (tone (i), sample); }));
    runner.run (Sound (second));

    for (int i = 0; i < 4; ++i)
    {
        // Quarter steps pick the four moments in turn. The tenth of a second after each lets the
        // previous one fade before partOf measures.
        runner["SCAN"] = 0.25f * static_cast<float> (i);
        runner.run (Sound (second / 10));
        const auto held = runner.run (Sound (second));
        for (int other = 0; other < 4; ++other)
            EXPECT_NEAR (partOf (held, tone (other)), other == i ? 0.5 : 0.0, 0.1) << i << ", " << other;
    }
}
} // namespace
