#include "EffectRunner.h"

#include "modulation/PAXE_SHAPE_Store.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <utility>

namespace
{
constexpr int distortionType = 2;

PAXE_SHAPE_Store shapeOf (const PAXE_SHAPE_SEGMENT_Store& segment, float speed)
{
    PAXE_SHAPE_Store shape;
    shape.push_segment (segment);
    shape.SP = speed;
    return shape;
}

EffectRunner makeShaper (const PAXE_SHAPE_Store& shape)
{
    EffectRunner distortion (distortionType);
    distortion["S.BYP"] = 1.0f;
    distortion.drawn = { &shape, 1 };
    distortion.settle();
    return distortion;
}

/** Decibels between a 5 kHz sine and the loudest tone that is none of its harmonics. */
double aliasDistance (const std::vector<float>& sound)
{
    // All of it repeats every 441 samples.
    constexpr int period = 441, harmonic = 50, length = 10 * period;
    const auto level = [&] (int tone)
    {
        std::complex<double> sum;
        for (int i = 0; i < length; ++i)
            sum += std::polar (static_cast<double> (sound[sound.size() - length + static_cast<std::size_t> (i)]),
                               2.0 * std::numbers::pi * (tone * i % period) / period);
        return std::abs (sum);
    };
    double alias = 1e-12;
    for (int tone = 1; tone <= period / 2; ++tone)
        if (tone % harmonic != 0)
            alias = std::max (alias, level (tone));
    return 20.0 * std::log10 (level (harmonic) / alias);
}

TEST (Distortion, HasNoAliasesAtSixteenTimesTheRate)
{
    const auto sine = [] (int i)
    { return static_cast<float> (std::sin (std::numbers::pi * 100.0 * (i % 441) / 441.0)); };
    const auto soft = shapeOf ({ 0.0f, 0.0f, 0.4f, 0.6f, 1.0f, 1.0f }, 1.0f);
    const auto folding = shapeOf ({}, 2.0f);
    for (const auto& [shape, wanted] : { std::pair{ &soft, 100.0 }, std::pair{ &folding, 60.0 } })
    {
        auto distortion = makeShaper (*shape);
        EXPECT_LT (aliasDistance (distortion.run (Sound (24000, sine)).left), 50.0);
        distortion["x4"] = 1.0f;
        EXPECT_GT (aliasDistance (distortion.run (Sound (24000, sine)).left), wanted);
    }
}

TEST (Distortion, FollowsTheDrawnShape)
{
    // Straight up to a half, then level: whatever is louder than half of full scale stays there.
    PAXE_SHAPE_Store shape;
    shape.push_segment ({ 0.0f, 0.0f, 0.5f, 0.5f, 0.5f, 0.5f });
    shape.push_segment ({ 0.5f, 0.5f, 0.5f, 0.5f, 1.0f, 0.5f });
    auto distortion = makeShaper (shape);
    const auto at = [&] (float x) { return distortion.run (Sound (600, x)).left.back(); };

    for (const auto& [in, out] : { std::pair{ 0.25f, 0.25f }, std::pair{ -0.25f, -0.25f }, std::pair{ 0.8f, 0.5f },
                                   std::pair{ -0.8f, -0.5f }, std::pair{ 0.0f, 0.0f } })
        EXPECT_NEAR (at (in), out, 1e-3f);

    // Twice the speed drives it into the fold: 0.8 is 0.4 away from the end.
    shape.SP = 2.0f;
    distortion.drawn.number = 2;
    EXPECT_NEAR (at (0.8f), 0.4f, 1e-3f);
    EXPECT_NEAR (at (1.6f), -0.5f, 1e-3f);
    EXPECT_NEAR (at (1.9f), -0.2f, 1e-3f);

    distortion["STRENGTH"] = 0.0f; // the diagonal, at that speed
    EXPECT_NEAR (at (0.3f), 0.6f, 1e-3f);
    distortion["S.BYP"] = 0.0f;
    EXPECT_EQ (at (0.3f), 0.3f);
}

TEST (Distortion, ChangesItsShapeAndItsRateWithoutSteps)
{
    const auto soft = shapeOf ({ 0.0f, 0.0f, 0.3f, 0.7f, 1.0f, 1.0f }, 1.0f), straight = shapeOf ({}, 1.0f);
    auto distortion = makeShaper (soft);
    const auto wave = [] (int i) { return 0.5f * std::cos (0.0188496f * static_cast<float> (i)); }; // three in each run
    auto steps = [&, before = 0.0f]() mutable // from one run to the next as well
    {
        float largest = 0.0f;
        for (const auto sample : distortion.run (Sound (1000, wave)).left)
            largest = std::max (largest, std::abs (sample - std::exchange (before, sample)));
        return largest;
    };
    steps();
    distortion.drawn = { &straight, 2 };
    EXPECT_LT (steps(), 0.04f);
    distortion["x4"] = 1.0f;
    EXPECT_LT (steps(), 0.03f);
    distortion["x4"] = 0.0f;
    EXPECT_LT (steps(), 0.03f);
}
} // namespace
