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

} // namespace
