/*
 * Pins down a delay, a flanger, tremolos and phasers with signals that make one property readable:
 * an impulse shows echo times, a constant the momentary gain, a ramp the delay and a sine the gain
 * at its frequency. Parameters are addressed by position; set takes the control's own scale and
 * setNatural the value itself, such as seconds or hertz. A runner keeps settings and sound between
 * calls, so some cases reset the effect before they measure again.
 */
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>
#include <tuple>

using namespace testing_dsp;

namespace
{

constexpr int second = 44100;

enum TypeId
{
    stereoDelay = 62,
    flanger = 71,
    harmonicTremolo = 74,
    phaser2 = 80,
    skoolMood = 82,
    tremolo = 85
};

TEST (StereoDelay, GoesFromSideToSide)
{
    // 0.25 seconds are 11025 samples. The second echo is 0.470^2 = 0.221, as it has gone through
    // the feedback twice, and with setting 9 on it lands on the opposite side from the first.
    EffectRunner delay (stereoDelay);
    const auto out = delay.setNatural (2, 0.25).set (9, 1).run (impulse (1), second);
    EXPECT_EQ (out[0][11025], 0);
    EXPECT_NEAR (out[1][11025], 0.470, 0.0005);
    EXPECT_NEAR (out[0][22050], 0.221, 0.0005);
    EXPECT_NEAR (out[1][22050], 0, 1e-6);
}

TEST (StereoDelay, HasItsOwnRightSideWhenUnlinked)
{
    EffectRunner delay (stereoDelay);
    delay.setNatural (2, 0.25).setNatural (6, 0.5).set (7, 0).set (8, -1);
    EXPECT_NEAR (delay.run (impulse(), second)[1][11025], 0.470, 0.0005) << "linked, the right settings do nothing";
    // Empties the delay line, so echoes of the first run can't be mistaken for those of the
    // second.
    delay.effect->reset (second);
    // Two seconds are needed to reach sample 44100, where feedback would put the second echo of
    // the 0.5 second delay.
    const auto right = delay.set (5, 0).run (impulse(), 2 * second)[1];
    EXPECT_LT (std::abs (right[11025]), 1e-6f);
    EXPECT_GT (std::abs (right[22050]), 1e-5f);
    EXPECT_LT (std::abs (right[22050]), 0.01f) << "hardly any band is left";
    EXPECT_LT (std::abs (right[44100]), 1e-6f) << "no feedback";
}

TEST (Flanger, AddsVoicesToTheLeftInput)
{
    enum
    {
        speed,
        depth,
        delay,
        feedback,
        waveform,
        shape,
        voices,
        phase,
        mix,
        mixMode,
        oversampling
    };

    // What settles out of a constant input, different on the right, which must not matter.
    const auto settled = [] (std::initializer_list<std::pair<int, double>> settings)
    {
        EffectRunner effect (flanger);
        for (auto [param, value] : settings)
            effect.set (param, value);
        const auto out = effect.run ([] (int, int c) { return c == 0 ? 0.1f : 0.9f; }, 2 * second);
        EXPECT_NEAR (out[0].back(), out[1].back(), 1e-6);
        return out[0].back() / 0.1f;
    };
    // Both ends of the oversampling setting must give the same gains.
    for (double ratio : { 0.0, 1.0 })
    {
        EXPECT_NEAR (settled ({ { oversampling, ratio } }), 1, 1e-4);
        EXPECT_NEAR (settled ({ { mixMode, 1 }, { oversampling, ratio } }), 0, 1e-4);
        EXPECT_NEAR (settled ({ { voices, 1 }, { mix, 1 }, { oversampling, ratio } }), 4 * std::sqrt (0.4), 1e-4);
        // Feedback set to 0.75 acts as a factor of 0.74625, and the repeats of a constant add up
        // to 1 / (1 - 0.74625), about 3.94 times the input.
        EXPECT_NEAR (settled ({ { feedback, 0.75 }, { mix, 1 }, { oversampling, ratio } }), 1 / (1 - 0.74625), 1e-3);
    }

    EffectRunner effect (flanger);
    effect.set (depth, 0).setNatural (delay, 0.01).set (mix, 1);
    const auto out = effect.run (impulse (1), second)[1];
    EXPECT_NEAR (out[441], 1, 1e-4) << "without depth a plain delay";
    EXPECT_LT (peak (out, 442), 1e-4f);
}

TEST (Flanger, SwingsByItsDepthAQuarterCycleApart)
{
    EffectRunner effect (flanger);
    // Setting 8 is the mix. At 1 the delayed sound is heard alone, which reading the delay off the
    // ramp depends on.
    effect.set (8, 1);
    const auto ramp = [] (int i, int) { return static_cast<float> (i) / 4096; };
    const auto out = effect.run (ramp, 4 * second); // reads the delay off a straight line; two cycles
    // A ramp delayed by d samples reads (i - d) / 4096, so d = i - 4096 * out. Dividing by a power
    // of two keeps the input exact in float.
    const auto delayAt = [&] (std::size_t channel, int i)
    { return i - 4096.0 * out[channel][static_cast<std::size_t> (i)]; };

    // 0.004 seconds are 176.4 samples. A cycle lasts 2 seconds, so the left side is back at the
    // centre after 2 seconds, at its longest, 264.6, after 2.5 and at its shortest, 88.2, after
    // 3.5.
    const double centre = 0.004 * second;
    EXPECT_NEAR (delayAt (0, 2 * second), centre, 3);
    EXPECT_NEAR (delayAt (0, 5 * second / 2), centre * 1.5, 3);
    EXPECT_NEAR (delayAt (0, 7 * second / 2), centre * 0.5, 3);
    EXPECT_NEAR (delayAt (1, 2 * second), centre * 1.375, 3);
    EXPECT_NEAR (delayAt (1, 3 * second), centre * 0.625, 3);
}

TEST (Tremolo, SwingsBetweenItsMeasuredGains)
{
    EffectRunner effect (tremolo);
    const auto out = effect.run (constant (1), second)[1];
    const auto [low, high] = std::ranges::minmax (out);
    EXPECT_NEAR (low, 0.60075, 0.0005);
    EXPECT_NEAR (high, 0.98822, 0.0005);

    // Counts the rises through 0.8, which lies well between the two extremes, so each cycle counts
    // once.
    int cycles = 0;
    for (std::size_t i = 1; i < out.size(); ++i)
        cycles += out[i - 1] < 0.8f && out[i] >= 0.8f;
    EXPECT_EQ (cycles, 6) << "6.4 Hz";

    EXPECT_NEAR (effect.set (1, 0).run (constant (1), second)[0].back(), 0.8125, 1e-5) << "without an amount";
}

TEST (HarmonicTremolo, MovesItsBandsApart)
{
    enum
    {
        bass = 2,
        treble,
        tone = 7,
        stereo
    };

    // The gain of the bass on both sides, a tenth of a second after each other: half a cycle.
    const auto bassGains = [] (EffectRunner& effect)
    {
        // A constant has a frequency of 0 and so belongs to the bass band. The long run lets the
        // band filters settle, and the gain is read at the end of the short one, 1.05 seconds
        // after the start.
        effect.run (constant (1), second);
        const auto out = effect.run (constant (1), second / 20);
        return std::pair{ out[0].back(), out[1].back() };
    };
    EffectRunner effect (harmonicTremolo);
    auto [left, right] = bassGains (effect);
    EXPECT_NEAR (left, 1.25, 0.01) << "the top of the curve: 1 - (1 - 0.75)^2, over 0.75";
    EXPECT_EQ (left, right);
    // Starts the cycle over, so the next gains are read at the same point of it.
    effect.effect->reset (second);
    std::tie (left, right) = bassGains (effect.set (stereo, 1));
    EXPECT_NEAR (right, 0, 0.01) << "the other way";
    effect.effect->reset (second);
    EXPECT_NEAR (bassGains (effect.set (stereo, 0).set (bass, 0)).first, 0, 0.01) << "with the treble";

    EXPECT_NEAR (bassGains (effect.set (tone, 1)).first, 0, 1e-6) << "no bass";
    // The silence gives the new settings time to settle. With nothing moving, the two bands must
    // add up to the input again.
    effect.set (tone, 0.5).set (bass, 0.5).set (treble, 0.5).run (constant (0), second);
    const auto out = effect.run (noise(), second)[1];
    for (int i = 0; i < second; ++i)
        ASSERT_NEAR (out[static_cast<std::size_t> (i)], noise() (i, 1), 1e-6) << "nothing moves";
}

/** The tremolo of the bass shows the LFO: 1 plus its value. */
TEST (LfoParameters, ReachTheLfo)
{
    enum
    {
        saturation = 5,
        waveform = 9,
        sign = 15,
        polarity = 16,
        variation1 = 17,
        phase = 19
    };
    const auto valueAt = [] (double position, std::initializer_list<std::pair<int, double>> settings)
    {
        EffectRunner effect (harmonicTremolo);
        // The caller's settings come after these and so can replace them.
        effect.set (0, 0).set (saturation, 0).set (phase, position);
        for (auto [param, value] : settings)
            effect.set (param, value);
        return effect.run (constant (1), 256)[0][64] - 1;
    };

    // Sine, triangle, square, saw, parabola, biphase, N-phase, varislope: a sixteenth into the cycle.
    const double expected[]{ 0.383, -0.75, -1, -0.875, -0.531, 0.383, 0.383, -0.875 };
    // At 1/16 the sine is sin (22.5 degrees) = 0.383, the triangle -1 + 4/16 = -0.75, the saw -1 +
    // 2/16 = -0.875 and the parabola 1 - 2 * (7/8)^2 = -0.531.
    for (int i = 0; i < 8; ++i)
        EXPECT_NEAR (valueAt (1 / 16.0, { { waveform, i / 8.0 } }), expected[i], 0.02) << i;

    EXPECT_NEAR (valueAt (0.25, { { sign, 1 } }), -1, 0.01);
    EXPECT_NEAR (valueAt (0.75, { { polarity, 1 } }), 0, 0.01);
    EXPECT_NEAR (valueAt (1, { { waveform, 3 / 8.0 } }), -1, 0.02) << "a whole cycle is none";
}

TEST (Phaser2, CancelsWhereHalfACycleIsLost)
{
    enum
    {
        mix = 1,
        stages = 3,
        lowest,
        highest
    };
    constexpr double corner = 1280;

    // Four first-order filters turn the phase by 45 degrees each at tan (22.5 degrees) times their corner.
    EffectRunner phaser (phaser2);
    // Equal limits leave the sweep no room, so the corner stays at 1280 Hz. The notch is then at
    // 1280 * 0.414, about 530 Hz, where four times 45 degrees make 180 and cancel the dry sound.
    phaser.setNatural (lowest, corner).setNatural (highest, corner);
    EXPECT_LT (std::abs (gain (phaser, corner * std::tan (std::numbers::pi / 8))), 0.03);
    EXPECT_NEAR (gain (phaser, 20), 0.98, 0.01);
    EXPECT_NEAR (gain (phaser, corner), 0.98, 0.01) << "a whole cycle";
    // At the corner a filter turns the phase by 90 degrees: two make 180 and cancel, four make 360
    // and add.
    EXPECT_LT (std::abs (gain (phaser.set (stages, 0), corner)), 0.03) << "two filters";

    // Without the dry sound there is nothing to cancel against, so the gain must be flat.
    for (double hz : { 100.0, 1000.0, 10000.0 })
        EXPECT_NEAR (std::abs (gain (phaser.set (mix, 1).set (stages, 1), hz)), 0.962, 0.002) << "all pass at " << hz;

    // Gives the mix time to reach 0, as the next run must equal the input bit for bit.
    phaser.set (mix, 0).run (noise(), second);
    const auto out = phaser.run (noise(), second)[1];
    for (int i = 0; i < second; ++i)
        ASSERT_EQ (out[static_cast<std::size_t> (i)], noise() (i, 1)) << "dry";
}

TEST (Phaser2, FallsSilentAfterItsSound)
{
    constexpr int speed = 0, feedback = 2, stages = 3, source = 6;
    // Takes the feedback at both ends and near the top. After a second of noise, the third second
    // of silence must stay below 0.001, so the loop has to die away at any of these settings.
    for (double amount : { 0.85, 0.95, 1.0, 0.0 })
        for (double length : { 0.05, 0.2, 0.5 })
        {
            EffectRunner phaser (phaser2);
            phaser.set (speed, 0.2)
                .set (feedback, amount)
                .set (stages, length)
                .set (source, length)
                .run (noise(), second);
            EXPECT_LT (peak (phaser.run (constant (0), 3 * second)[0], 2 * second), 0.001f) << amount << ", " << length;
        }
}

TEST (SkoolMood, IsMovedByItsLamp)
{
    enum
    {
        width = 1,
        depth,
        mix,
        pan = 7
    };

    EffectRunner phaser (skoolMood);
    EXPECT_LT (peak (phaser.run (constant (0), second)[0]), 1e-5f) << "silent by itself";

    phaser.set (width, 0).set (depth, 0);
    EXPECT_LT (std::abs (gain (phaser, 250, 0.01)), 0.1) << "a notch in the dark";
    EXPECT_GT (std::abs (gain (phaser, 2000, 0.01)), 0.8);
    // More depth moves the notch from 250 to 2000 Hz, so the two frequencies swap roles.
    phaser.set (depth, 0.15);
    EXPECT_GT (std::abs (gain (phaser, 250, 0.01)), 0.8);
    EXPECT_LT (std::abs (gain (phaser, 2000, 0.01)), 0.2) << "light lifts it";

    phaser.set (mix, 1).set (pan, 1);
    const auto out = phaser.run (noise(), second);
    // The first half second is left out because the new mix and pan need time to settle.
    EXPECT_LT (peak (out[0], second / 2), 1e-5f);
    EXPECT_GT (peak (out[1], second / 2), 0.1f);
}

TEST (SkoolMood, RecoversFromASoundInStepWithItsLamp)
{
    EffectRunner phaser (skoolMood);
    // Lamp and sine both run at 20 Hz, so they stay in step for ten seconds and any build-up has
    // time to grow. It must then fall below 0.01 after three seconds of silence.
    phaser.setNatural (0, 20).set (1, 1).set (3, 1).set (8, 0);
    phaser.run (sine (20), 10 * second);
    const auto out = phaser.run (constant (0), 4 * second)[0];
    EXPECT_LT (peak (out, 3 * second), 0.01f);
}

} // namespace
