/*
 * Compares single outputs of the waveshaper with known values, follows the types that keep state
 * over long steady inputs, and feeds in infinities and NaN. makeShaper sets the rate, chooses the
 * type and clears the buffers, in that order, so that the first sample already follows the curve.
 * The curve and finiteness tests take a new shaper for each value; the test of memory keeps one
 * through a whole run.
 */
#include "dsp/afx/pi/cdsp/Shaper.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

using afx::pi::cdsp::Shaper;
using Type = Shaper::Type;

namespace
{

constexpr double rate = 176400;

Shaper makeShaper (Type type)
{
    Shaper shaper;
    shaper.set_sample_freq (rate);
    shaper.set_type (type);
    shaper.clear_buffers(); // no fade
    return shaper;
}

float shape (Shaper& shaper, float x)
{
    // The sample goes in as the second element next to a zero and is read back from the same
    // place. The shaper comes by reference because some types carry state from call to call.
    core::Vf32 signal{ 0, x };
    shaper.process_block (&signal, 1);
    return signal[1];
}

TEST (Shaper, FollowsItsCurves)
{
    struct Case
    {
        Type type;
        float x, y;
        float tolerance = 0.0005f;
    };
    // Beyond its table arcsinh stays at the last value: it answers -1000 as a true asinh would
    // answer -256.
    const Case cases[]{
        { Type::arcsinh, 100, 5.298342f },
        { Type::arcsinh, -1000, -6.238328f }, // the end of the table
        { Type::arcsinhSteep, 1, 0.523678f },
        { Type::asym1, 0, 0 },
        { Type::asym1, -0.7f, -0.575f },
        { Type::asym1, 5, 0.688889f },
        { Type::prog1, 20, 0.9930606f },
        { Type::prog2, -20, -0.9717217f },
        { Type::prog3, 3, 0.75f },
        { Type::sudden, -0.4f, -0.4f },
        { Type::sudden, -2, -0.875f },
        { Type::hardclip, 3, 1 },
        { Type::puncher1, 30, -1 },
        { Type::puncher2, 30, 1 },
        { Type::puncher3, -8, -1 },
        { Type::overshoot, 0.5f, 0.5210953f },
        { Type::overshoot, -0.5f, -0.4238961f },
        { Type::overshoot, -9, -0.9997879f },
        { Type::bitcrush, 0.2f, 0.25f },
        { Type::bitcrush, 0.125f, 0 }, // half way goes to the even step
        { Type::bitcrush, 3, 1 },
        { Type::lopsided, 8, 1.000049f },
        { Type::smartE1, 0.5f, -0.5625f },
        { Type::smartE1, 1, 1, 0.02f },
        { Type::smartE2, 8, 1.001052f },
        { Type::sqRoot, 4, 2 },
        { Type::sqRoot, -4, -2 },
        { Type::sqRoot, 0.5f, 0.75f },
        { Type::sqRoot, 0, 0 },
        { Type::belt, 3, 1.5f },
        { Type::belt, 4, 1 },
        { Type::badMood, 1, -0.5f },
        { Type::badMood, 2, 1 },
        { Type::badMood, 4, -1 },
        { Type::light1, 1.5f, 1.25f },
        { Type::light1, 3, 2.5f },
        { Type::light2, 1.5f, 1.080078125f },
        { Type::light3, 3, 2 },
        { Type::light3, -0.7f, -0.5f },
        { Type::tanh, 0.5f, 0.462117f },
        { Type::tanhLin, 0.5f, 0.5f },
        { Type::tanhLin, 1, 0.880797f },
        { Type::breakBase, -9, -0.9958333f },
        { Type::asym2, 0.5f, 0.3874661f },
        { Type::asym2, -0.5f, -0.4809736f },
        { Type::asym2, -300, -1.009528f },
    };
    for (const auto& c : cases)
    {
        auto shaper = makeShaper (c.type);
        EXPECT_NEAR (shape (shaper, c.x), c.y, c.tolerance) << static_cast<int> (c.type) << " at " << c.x;
    }
}

TEST (Shaper, RemembersWhereItMust)
{
    auto slew = makeShaper (Type::slewRate);
    // Each sample climbs by no more than 0.00356, about 628 per second at this rate, so the second
    // call ends twice as high.
    EXPECT_NEAR (shape (slew, 1), 0.00356f, 0.00001f);
    EXPECT_NEAR (shape (slew, 1), 0.00712f, 0.00002f);

    auto attract = makeShaper (Type::attract);
    EXPECT_EQ (shape (attract, 0.0009f), 0.0009f);
    float y = 0;
    for (int i = 0; i < 10000; ++i)
        y = shape (attract, -0.5f);
    // From an input of -0.5 there is 0.5 left to the full level of -1; two thirds of that added
    // give -5/6.
    EXPECT_NEAR (y, -5 / 6.0f, 0.001f) << "two thirds of the way to the full level";

    // The line arrives at the mean of a steady input.
    auto walk = makeShaper (Type::randWalk);
    for (int i = 0; i < 10000; ++i)
        y = shape (walk, 100);
    EXPECT_NEAR (y, 0.9797f, 0.0001f);

    // Thrown up by a step, the ball comes down to it again.
    auto ball = makeShaper (Type::bounce);
    float highest = 0;
    // At 176400 Hz this is 2.3 s, enough for the ball to rise above the input of 0.1 and then
    // settle at tanh (0.1), about 0.0997.
    for (int i = 0; i < 400000; ++i)
    {
        y = shape (ball, 0.1f);
        highest = std::max (highest, y);
    }
    EXPECT_GT (highest, 0.11f);
    EXPECT_NEAR (y, std::tanh (0.1f), 0.001f);
}

TEST (Shaper, StaysFiniteWhateverComesIn)
{
    constexpr float infinity = std::numeric_limits<float>::infinity();
    for (auto type : { Type::arcsinh, Type::prog1, Type::smartE1, Type::asym2, Type::hardclip, Type::bitcrush })
        for (float x : { infinity, -infinity, 1e30f, std::numeric_limits<float>::quiet_NaN() })
        {
            auto shaper = makeShaper (type);
            EXPECT_TRUE (std::isfinite (shape (shaper, x))) << static_cast<int> (type) << " at " << x;
        }
}

} // namespace
