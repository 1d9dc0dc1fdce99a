/*
 * Measures five effects against values that follow from their theory: distortion levels, filter
 * slopes, formant peaks, compression ratios and the flat response of an all-pass. Small sines give
 * the gain at one frequency, and constant signals show where the compressor settles. Settings stay
 * in force across the measurements of a runner, so later expectations build on earlier ones.
 */
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>

using namespace testing_dsp;

namespace
{

constexpr int second = 44100;

TEST (SimpleDistortion, ReachesItsMeasuredLevels)
{
    const auto level = [] (double amplitude, double gain)
    {
        // A new effect for each level, so that no state carries over.
        EffectRunner distortion (69);
        EXPECT_EQ (distortion.latency, 4);
        distortion.set (0, gain).set (1, 0).set (2, 0.5);
        return peak (distortion.run (sine (1000, amplitude), second)[0], second / 2);
    };
    // At this gain a quiet sine must come out at its own level, within half a percent.
    EXPECT_NEAR (level (0.01, 0.25), 0.01, 0.00005);
    EXPECT_GT (level (1, 1), 0.08);
    EXPECT_LT (level (1, 1), 0.13);
}

TEST (LadderFilter, HasFourPolesAndInvertsItsInput)
{
    enum
    {
        mode,
        variant,
        cutoff,
        resonance,
        gainComp
    };

    EffectRunner ladder (76);
    EXPECT_EQ (ladder.latency, 4);
    ladder.set (cutoff, 0.5).set (gainComp, 0);
    EXPECT_NEAR (gain (ladder, 40), -1, 0.02);
    EXPECT_NEAR (std::abs (gain (ladder, 640)), 0.25, 0.005) << "each pole takes 3 dB at the cutoff";
    // Ten times the cutoff: four poles leave 1 / (1 + 100)^2, about 0.0001.
    EXPECT_NEAR (std::abs (gain (ladder, 6400)), 0.0001, 0.00001);

    ladder.set (resonance, 0.25); // a loop gain of 2
    // Feedback of 2 divides the low end by 1 + 2. The compensation below restores it.
    EXPECT_NEAR (gain (ladder, 40), -1 / 3.0, 0.02);
    ladder.set (gainComp, 1);
    EXPECT_NEAR (gain (ladder, 40), -1, 0.05);

    ladder.set (resonance, 0).set (mode, 4 / 9.0); // HP4
    EXPECT_NEAR (std::abs (gain (ladder, 6400)), 1, 0.1);
    // A tenth of the cutoff, so the high-pass leaves about 0.0001, the mirror image of the
    // low-pass above.
    EXPECT_NEAR (gain (ladder, 64), 0, 0.001);
}

TEST (VowelFilter, LiftsTheFormantsBetweenItsVowels)
{
    enum
    {
        morph,
        resonance,
        selectivity,
        transpose
    };
    constexpr double lift = 3.159; // 10 at the peak, times the gain that keeps the loudness

    EffectRunner vowel (60);
    EXPECT_NEAR (std::abs (gain (vowel, 306)), lift, 0.05) << "first formant of the i";
    EXPECT_NEAR (std::abs (gain (vowel.set (morph, 0.5), 361.5)), lift, 0.08) << "halfway to 417 Hz";
    // The morph is still at one half, so the peak moves from 361.5 to 723 Hz.
    EXPECT_NEAR (std::abs (gain (vowel.set (transpose, 1), 723)), lift, 0.08) << "an octave up";
    EXPECT_NEAR (gain (vowel.set (resonance, 0), 723), 1, 0.0001) << "nothing to lift";
}

TEST (Compressor, SettlesAtItsRatio)
{
    enum
    {
        ratioHigh,
        ratioLow,
        threshold,
        attack,
        release,
        makeup,
        knee
    };

    // 12 dB over the threshold of -12 dB at 2:1: 6 dB less.
    EffectRunner compressor (61);
    compressor.set (ratioHigh, 0.75).set (ratioLow, 0.5).set (threshold, 0.75).set (makeup, 0.5).set (knee, 0);
    EXPECT_NEAR (compressor.run (constant (1), second)[1].back(), 0.5, 0.0005);

    compressor.set (ratioHigh, 0.5);
    // The first level lies above the threshold and the others below, so both parts of the curve
    // are checked. Dividing by the level makes the tolerance relative.
    for (float level : { 1.0f, 0.1f, 0.0001f })
        EXPECT_NEAR (compressor.run (constant (level), second)[0].back() / level, 1, 1e-5) << "1:1";

    compressor.set (ratioHigh, 0.75).set (attack, 1).set (release, 1);
    // With the longest times it needs ten seconds to settle.
    EXPECT_NEAR (compressor.run (constant (1), 10 * second)[0].back(), 0.5, 0.002) << "slow, yet just as exact";
}

TEST (AllPassDistortion, ChangesOnlyThePhaseOfQuietSounds)
{
    enum
    {
        drive,
        slewRate,
        oversampling
    };

    EffectRunner distortion (65);
    EXPECT_EQ (distortion.latency, 0);
    for (double hz : { 100.0, 5000.0, 11025.0 })
        EXPECT_NEAR (std::abs (gain (distortion, hz)), 1, 0.002) << hz;
    EXPECT_NEAR (std::abs (gain (distortion.set (oversampling, 1), 1000)), 1, 0.002);
}

} // namespace
