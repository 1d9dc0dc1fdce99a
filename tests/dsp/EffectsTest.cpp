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
        EffectRunner distortion (69);
        EXPECT_EQ (distortion.latency, 4);
        distortion.set (0, gain).set (1, 0).set (2, 0.5);
        return peak (distortion.run (sine (1000, amplitude), second)[0], second / 2);
    };
    EXPECT_NEAR (level (0.01, 0.25), 0.01, 0.00005);
    EXPECT_GT (level (1, 1), 0.08);
    EXPECT_LT (level (1, 1), 0.13);
}

/** Gain at one frequency, negative when the output is inverted. */
double gain (EffectRunner& effect, double hz)
{
    constexpr double amplitude = 0.001; // small enough to keep curves straight
    const auto out = effect.run (sine (hz, amplitude), 2 * second)[0];
    double inPhase = 0, quadrature = 0;
    for (int i = second; i < 2 * second; ++i)
    {
        const double angle = 2 * std::numbers::pi * hz * i / second;
        inPhase += out[static_cast<std::size_t> (i)] * std::sin (angle);
        quadrature += out[static_cast<std::size_t> (i)] * std::cos (angle);
    }
    return std::copysign (std::hypot (inPhase, quadrature) * 2 / second / amplitude, inPhase);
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
    EXPECT_NEAR (std::abs (gain (ladder, 6400)), 0.0001, 0.00001);

    ladder.set (resonance, 0.25); // a loop gain of 2
    EXPECT_NEAR (gain (ladder, 40), -1 / 3.0, 0.02);
    ladder.set (gainComp, 1);
    EXPECT_NEAR (gain (ladder, 40), -1, 0.05);

    ladder.set (resonance, 0).set (mode, 4 / 9.0); // HP4
    EXPECT_NEAR (std::abs (gain (ladder, 6400)), 1, 0.1);
    EXPECT_NEAR (gain (ladder, 64), 0, 0.001);
}

} // namespace
