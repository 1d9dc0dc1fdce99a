/*
 * Checks five reverbs, shifters and phasers with sounds whose outcome can be worked out: impulses
 * show where echoes fall, sines where frequencies go, and noise followed by silence how a tail
 * lives on. The parameter enums give names to indexes. A runner keeps its settings and its sound
 * between runs, so a chain of set and run builds on the ones above it in the same test. Levels are
 * mostly read from a late second, when the effect has settled.
 */
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>

using namespace testing_dsp;

namespace
{

constexpr int second = 44100;

enum TypeId
{
    combReverb = 72,
    frequencyShifter = 73,
    hilbertPhaser = 79,
    pitchShifter = 81,
    plateReverb = 88
};

/** RMS level of a second that starts after so many. */
double levelOfSecond (const std::vector<float>& sound, std::size_t start)
{
    return levelOf (sound, start * second, second);
}

/** Cycles within the last second of a sound. */
int cyclesOf (const std::vector<float>& sound)
{
    int count = 0;
    // An upward crossing of zero counts as one cycle, so a steady 1000 Hz gives about 1000. The
    // loop looks one sample back, so the sound must be longer than a second.
    for (auto i = sound.size() - second; i < sound.size(); ++i)
        count += sound[i - 1] < 0 && sound[i] >= 0;
    return count;
}

TEST (CombReverb, AnswersOnBothSides)
{
    EffectRunner reverb (combReverb);
    const auto out = reverb.run (impulse(), second);
    // Frame 0 is left out; from there to 1115 the left side must be silent. On the right a third
    // of the echo comes at 1116 and the full one 23 frames later.
    EXPECT_EQ (peak ({ out[0].begin() + 1, out[0].begin() + 1116 }), 0);
    EXPECT_NEAR (out[1][1116], 0.016875 / 3, 1e-6) << "half as wide as it can be";
    EXPECT_NEAR (out[1][1139], 0.016875, 1e-6);
}

TEST (CombReverb, HoldsItsTailWhileFrozen)
{
    enum
    {
        dry = 3,
        mode = 5
    };

    EffectRunner reverb (combReverb);
    reverb.set (dry, 0).run (noise(), second);
    // New noise keeps coming in, so an equal level in the first and the tenth second means that
    // the tail neither fades nor takes anything in.
    const auto frozen = reverb.set (mode, 1).run (noise(), 10 * second)[0];
    EXPECT_NEAR (levelOfSecond (frozen, 9) / levelOfSecond (frozen, 0), 1, 0.05);

    reverb.set (mode, 0);
    EXPECT_LT (peak (reverb.run (constant (0), 10 * second)[0], 9 * second), 1e-5f);

    reverb.run (noise(), second);
    EXPECT_EQ (peak (reverb.clear().run (constant (0), second)[1]), 0);
}

TEST (FrequencyShifter, MovesASineByItsFrequency)
{
    EffectRunner shifter (frequencyShifter);
    EXPECT_EQ (shifter.latency, 15);

    const auto up = shifter.set (0, 0.56).run (sine (1000), 2 * second)[1];
    EXPECT_LT (levelAt (up, 700), 0.0025) << "52 dB below";

    // 0.44 lies as far below the middle as 0.56 lies above it. Here 700 Hz is where the sine
    // belongs, while for the upward shift it was the unwanted mirror image.
    const auto down = shifter.set (0, 0.44).run (sine (1000), 2 * second)[0];
    EXPECT_NEAR (levelAt (down, 700), 1, 0.005);

    EXPECT_LT (peak (shifter.set (0, 0).run (sine (100), 2 * second)[0], second), 0.01f) << "nothing below 0 Hz";
}

TEST (PitchShifter, ShiftsByAnOctave)
{
    enum
    {
        pitch,
        window
    };

    EffectRunner shifter (pitchShifter);
    EXPECT_EQ (shifter.run (impulse(), 64)[1][4], 1) << "without a shift only a short delay";

    // The setting is 0.5 + 0.5 * octaves: an octave down is 0, a fifth up about 0.79, which turns
    // 1000 Hz into about 1498 Hz.
    for (double duration : { 0.0, 0.8, 1.0 })
        for (double octaves : { 1.0, -1.0, 7 / 12.0, 0.0 })
            EXPECT_NEAR (
                cyclesOf (
                    shifter.set (window, duration).set (pitch, 0.5 + 0.5 * octaves).run (sine (1000), 3 * second)[0]),
                1000 * std::exp2 (octaves), 50)
                << octaves << " octaves with a window of " << duration;
}

TEST (PitchShifter, SoundsTheSameInSlicesOfAnyLength)
{
    constexpr int pitch = 0;
    const auto shift = [] (int slice)
    { return EffectRunner (pitchShifter).set (pitch, 0.7).run (sine (1000), second, slice); };
    // Slices of 37 and 64 frames end together only every 2368 frames, so nearly all of their
    // borders differ.
    const auto expected = shift (64), out = shift (37);
    for (std::size_t i = 0; i < second; ++i)
        ASSERT_NEAR (out[0][i], expected[0][i], 1e-4f) << i;
}

TEST (HilbertPhaser, ShiftsItsSidesApart)
{
    enum
    {
        speed,
        depth,
        mix = 4,
        direction = 10,
        stereoMix = 12,
        delay
    };

    EffectRunner phaser (hilbertPhaser);
    phaser.set (speed, 1).set (mix, 1);
    // At this speed the left side moves down by 100 Hz and the right side up by as much. Neither
    // depth nor delay may alter that, and the mirror image on the left has to stay 30 dB below.
    for (double size : { 0.0, 1 / 3.0, 2 / 3.0, 1.0 })
        for (double late : { 0.0, 0.5 })
        {
            const auto out = phaser.set (depth, size).set (delay, late).run (sine (4000, 0.01), 3 * second);
            EXPECT_NEAR (levelAt (out[0], 3900), 0.01, 0.0003);
            EXPECT_NEAR (levelAt (out[1], 4100), 0.01, 0.0003);
            EXPECT_LT (levelAt (out[0], 4100), 0.0003);
        }
    const auto up = phaser.set (direction, 1).run (sine (4000, 0.01), 2 * second);
    EXPECT_NEAR (levelAt (up[0], 4100), 0.01, 0.0003);
    EXPECT_NEAR (levelAt (up[1], 3900), 0.01, 0.0003);

    const Signal leftOnly = [] (int i, int c) { return c == 0 ? sine (4000, 0.01) (i, 0) : 0; };
    const auto apart = phaser.set (stereoMix, 0.5).run (leftOnly, 2 * second);
    EXPECT_NEAR (levelAt (apart[0], 4100), 0.01, 0.0003);
    EXPECT_LT (peak (apart[1], second), 1e-6f) << "a voice for each side";

    // From frame 64 on, the dry sound must equal the input bit for bit, without delay.
    const auto dry = phaser.set (mix, 0).run (noise(), second)[1];
    for (int i = 64; i < second; ++i)
        ASSERT_EQ (dry[static_cast<std::size_t> (i)], noise() (i, 1));
}

namespace plate
{
enum Param
{
    dry,
    early,
    diffuse,
    predelay,
    taps,
    stereo = 7,
    decay = 11,
    size,
    pitch,
    pitchMode,
    freeze = 18,
    flush
};
}

TEST (PlateReverb, StartsWithItsReflections)
{
    const auto reflections = [] (EffectRunner& reverb)
    {
        std::array<std::vector<std::size_t>, 2> places;
        reverb.set (plate::dry, 0).set (plate::diffuse, 0).run (constant (0), second);
        const auto out = reverb.run (impulse(), second);
        // An echo of one frame makes two jumps, up and down. One at 1500 is noted there, while the
        // jump at 1501 is dropped, as it is not past 1500 + 1.
        for (std::size_t c = 0; c < 2; ++c)
            for (std::size_t i = 1; i < out[c].size(); ++i)
                if (std::abs (out[c][i] - out[c][i - 1]) > 0.002f && (places[c].empty() || i > places[c].back() + 1))
                    places[c].push_back (i);
        return places;
    };

    EffectRunner reverb (plateReverb);
    const auto apart = reflections (reverb);
    for (const auto& side : apart)
    {
        EXPECT_GE (side.front(), 1102u);
        EXPECT_LE (side.size(), 16u);
        EXPECT_GE (side.size(), 10u) << "a few are too quiet";
        EXPECT_LE (side.back(), 1102u + 11025u);
    }
    EXPECT_NE (apart[0], apart[1]);

    const auto same = reflections (reverb.set (plate::stereo, 0).clear());
    EXPECT_EQ (same[0], apart[0]);
    EXPECT_EQ (same[1], same[0]);
    EXPECT_TRUE (reflections (reverb.set (plate::taps, 0).clear())[0].empty());
}

TEST (PlateReverb, FadesUnlessItIsFrozen)
{
    EffectRunner reverb (plateReverb);
    reverb.set (plate::dry, 0).set (plate::early, 0).set (plate::diffuse, 0.8);
    const double playing = levelOfSecond (reverb.run (noise(), 3 * second)[1], 2);
    const double fading = levelOfSecond (reverb.run (constant (0), 3 * second)[1], 2);
    EXPECT_LT (fading, playing / 1000);

    reverb.run (noise(), 3 * second);
    const auto frozen = reverb.set (plate::freeze, 1).run (noise (4), 11 * second);
    for (const auto& side : frozen)
        for (std::size_t i = 1; i < 11; ++i)
            EXPECT_NEAR (20 * std::log10 (levelOfSecond (side, i) / levelOfSecond (side, 0)), 0, 6) << i;

    const auto flushed = reverb.set (plate::flush, 1).run (noise(), second)[0];
    EXPECT_LT (peak (flushed, second / 2), 0.001f);
    // Flush is still at 1 here, so once the freeze ends it must no longer keep the reverb from
    // filling.
    EXPECT_GT (levelOfSecond (reverb.set (plate::freeze, 0).run (noise(), 3 * second)[0], 2), playing / 2);

    // Flush works as it goes from 0 to 1, so it returns to 0 before it can empty a second frozen
    // tail.
    reverb.set (plate::freeze, 1).set (plate::flush, 0).run (constant (0), second);
    EXPECT_LT (peak (reverb.set (plate::flush, 1).run (constant (0), second)[0], second / 2), 0.001f)
        << "each time that it's switched on";
}

TEST (PlateReverb, NeverGrowsWhileItIsFrozenAndShifted)
{
    constexpr double half = 0.65, full = 0.75;
    for (double mode : { 0.0, 1.0 })
        for (double shift : { 0.0, 1.0 })
            for (double size : { half, full })
            {
                EffectRunner reverb (plateReverb);
                reverb.set (plate::dry, 0).set (plate::early, 0).set (plate::diffuse, 0.8).set (plate::size, size);
                reverb.set (plate::pitchMode, mode).set (plate::pitch, shift);
                const double playing = levelOfSecond (reverb.run (noise(), 3 * second)[0], 2);
                // Silence goes in, so any growth would come from the frozen tail itself. The 4 dB
                // allow about 1.6 times the level from before the freeze.
                const auto frozen = reverb.set (plate::freeze, 1).run (constant (0), 25 * second)[0];
                for (std::size_t i = 0; i < 25; ++i)
                    ASSERT_LT (20 * std::log10 (levelOfSecond (frozen, i) / playing), 4)
                        << i << ", " << mode << ", " << shift << ", " << size;
            }
}

TEST (PlateReverb, ShiftsItsTail)
{
    for (double mode : { 0.0, 1.0 })
    {
        const auto tail = [mode] (double shift)
        {
            EffectRunner reverb (plateReverb);
            reverb.set (plate::dry, 0).set (plate::early, 0).set (plate::diffuse, 0.8).set (plate::decay, 0.9);
            reverb.set (plate::pitchMode, mode).set (plate::pitch, shift).run (sine (500), second);
            // Only the tail sounds by now. Unshifted it keeps about 500 cycles a second, while a
            // shift has to bring it beyond 900 or under 300.
            return cyclesOf (reverb.run (constant (0), 2 * second)[0]);
        };
        EXPECT_NEAR (tail (0.5), 500, 10);
        EXPECT_GT (tail (1), 900);
        EXPECT_LT (tail (0), 300);
    }
}

} // namespace
