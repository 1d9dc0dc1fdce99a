#include "EffectRunner.h"

#include "classic/Vantor_FX_BitRed.h"

#include <cmath>
#include <numbers>
#include <numeric>

namespace
{
constexpr int crushType = 8;

EffectRunner makeClean (double rate = 44100.0)
{
    EffectRunner crush (crushType, rate);
    crush["Bit"] = 1.0f;
    crush["Sample"] = 1.0f;
    crush["Level"] = 1.0f;
    crush["Dry/Wet"] = 1.0f;
    return crush;
}

TEST (Crush, TakesBitsAway)
{
    auto crush = makeClean();
    crush["Bit"] = 0.0f;
    crush.settle();
    const auto out = crush.run (Sound (64, 0.5f));
    EXPECT_NEAR (out.left[0], 0.933033f, 1e-5f);
    EXPECT_NEAR (crush.run (Sound (64, -0.5f)).right[0], -0.933033f, 1e-5f);
    EXPECT_EQ (crush.run (Sound (64)), Sound (64));
}

TEST (Crush, HoldsSamples)
{
    auto crush = makeClean();
    crush.settle();
    crush["Sample"] = 0.0f;
    const auto out = crush.run (Sound (6320, [] (int i) { return static_cast<float> (i); }));

    std::vector<int> changes;
    for (int i = 1; i < out.length(); ++i)
        if (out.left[static_cast<std::size_t> (i)] != out.left[static_cast<std::size_t> (i - 1)])
            changes.push_back (i);
    ASSERT_GE (changes.size(), 8u);
    for (std::size_t i = 1; i < changes.size(); ++i)
        EXPECT_EQ (changes[i] - changes[i - 1], 632);
    EXPECT_EQ (out.left, out.right);
}

TEST (Crush, HoldsTheSameInSlicesOfAnyLength)
{
    const auto play = [] (int slice)
    {
        auto crush = makeClean();
        crush.settle();
        crush.move ("Sample", [] (int i) { return std::max (0.3f, 1.0f - 0.0014f * static_cast<float> (i)); });
        return crush.run (Sound (4096, noise), slice);
    };
    for (const auto slice : { 1, 32, 37 })
        EXPECT_EQ (play (slice), play (sliceSamples)) << slice;
}

TEST (Crush, HoldsTheSameWhateverWasPlayedBefore)
{
    const auto play = [] (float before, int length)
    {
        auto crush = makeClean();
        crush["Sample"] = before;
        crush.run (Sound (length, noise));
        crush["Sample"] = 0.4f;
        crush.context.songSample = 1000;
        crush.run (Sound (640, noise));
        return crush.run (Sound (4096, noise));
    };
    EXPECT_EQ (play (0.4f, 999), play (0.0f, 4321));
}

TEST (Crush, AnswersSilenceWithSilence)
{
    for (int function = 0; function <= Vantor_FX_BitRed::numFunctions; ++function)
    {
        auto crush = makeClean();
        crush["Bit"] = 0.5f;
        crush["WS"] = static_cast<float> (function) / Vantor_FX_BitRed::numFunctions;
        EXPECT_LT (crush.run (Sound (4 * 44100)).peak(), 0.01f) << function;
        EXPECT_LT (crush.run (Sound (44100)).peak(), 1e-7f) << function;
    }
}

TEST (Crush, BeginsASongWithoutAPop)
{
    for (int function = 0; function <= Vantor_FX_BitRed::numFunctions; ++function)
    {
        auto crush = makeClean();
        crush["WS"] = static_cast<float> (function) / Vantor_FX_BitRed::numFunctions;
        crush.run (Sound (4096, noise));
        crush.goOn();
        EXPECT_LT (crush.run (Sound (512)).peak(), 1e-3f) << function;
    }
}

TEST (Crush, LeavesThePausesOfARecordingQuiet)
{
    for (int function = 0; function <= Vantor_FX_BitRed::numFunctions; ++function)
        for (const auto bits : { 1.0f, 0.8f, 0.4f })
        {
            auto crush = makeClean();
            crush["Bit"] = bits;
            crush["WS"] = static_cast<float> (function) / Vantor_FX_BitRed::numFunctions;
            const auto dither = [] (int i) { return static_cast<float> (i * 7919 % 31 - 15) / 15.0f / 32768.0f; };
            crush.run (Sound (4 * 44100, dither));
            EXPECT_LT (crush.run (Sound (44100, dither)).peak(), 0.002f) << function << ", bits " << bits;
        }
}

TEST (Crush, BendsAToneWithoutDirectCurrent)
{
    for (int function = 0; function <= Vantor_FX_BitRed::numFunctions; ++function)
    {
        auto crush = makeClean();
        crush["WS"] = static_cast<float> (function) / Vantor_FX_BitRed::numFunctions;
        const auto tone = [] (int i)
        { return 0.4f * std::sin (static_cast<float> (i) * std::numbers::pi_v<float> / 50.0f); };
        crush.run (Sound (44100, tone));
        const auto out = crush.run (Sound (44100, tone)).left;
        EXPECT_NEAR (std::accumulate (out.begin(), out.end(), 0.0) / 44100.0, 0.0, 1e-3) << function;
    }
}

TEST (Crush, StaysInRangeWhateverComesIn)
{
    for (int function = 1; function <= Vantor_FX_BitRed::numFunctions; ++function)
        for (const auto loud : { 9.0f, -9.0f, 1e10f, -1e30f, std::nanf ("") })
        {
            auto sample = loud;
            Vantor_FX_BitRed::Process_Math (&sample, function, 1);
            EXPECT_LE (std::abs (sample), 1.0f) << function << " of " << loud;
        }
}

TEST (Crush, ShiftsAgainstClippingWithoutLeavingAShift)
{
    auto crush = makeClean();
    crush["ON DC"] = 1.0f;
    crush["AUTODC"] = 1.0f;
    crush["DCOffset"] = 0.75f; // half a unit up
    crush.settle();
    const auto out = crush.run (Sound (64, [] (int i) { return i % 2 == 0 ? 0.9f : -0.9f; }));
    EXPECT_NEAR (out.left[62], 0.5f, 1e-4f);
    EXPECT_NEAR (out.left[63], -0.9f, 1e-4f);

    // Switched off, only this stage is left: no trace of the others at slice borders.
    crush["WS"] = 1.0f;
    crush["On"] = 0.0f;
    crush.run (Sound (256, 0.25f));
    const auto off = crush.run (Sound (256, 0.25f));
    for (const auto sample : off.left)
        ASSERT_NEAR (sample, 0.25f, 1e-6f);
}

TEST (Crush, ChangesItsFunctionWithoutAStep)
{
    constexpr int last = Vantor_FX_BitRed::numFunctions;
    const auto play = [] (int first, int second)
    {
        const auto tone = [] (int i) { return 0.5f * std::sin (static_cast<float> (i) * 0.0142f); };
        auto crush = makeClean();
        crush.run (Sound (4410, tone));
        // The second change comes before the first is over.
        crush.move ("WS", [=] (int i) { return static_cast<float> (i / 64 % 70 == 1 ? second : first) / last; });
        const auto out = crush.run (Sound (3 * 70 * 64, tone)).left;
        float largestStep = 0.0f;
        for (std::size_t i = 70 * 64; i < out.size(); ++i)
            largestStep = std::max (largestStep, std::abs (out[i] - out[i - 1]));
        return largestStep;
    };

    for (int first = 0; first <= last; ++first)
        for (int second = 0; second <= last; ++second)
            EXPECT_LT (play (first, second), std::max (play (first, first), play (second, second)) + 0.05f)
                << first << " to " << second;
}
} // namespace
