#include "EffectRunner.h"

#include <cmath>

namespace
{
constexpr int reverbType = 5, megaVerbType = 10;

double power (const Sound& sound)
{
    double sum = 0.0;
    for (const auto* channel : { &sound.left, &sound.right })
        for (const auto x : *channel)
            sum += static_cast<double> (x) * static_cast<double> (x);
    return sum / (2.0 * sound.length());
}

/** Seconds until the tail of a burst is 30 dB softer. */
double decayTime (EffectRunner& reverb, double rate)
{
    const auto step = static_cast<int> (0.05 * rate);
    reverb.run (Sound (static_cast<int> (rate), noise));
    reverb.run (Sound (static_cast<int> (0.2 * rate)));
    const auto first = power (reverb.run (Sound (step)));
    int steps = 1;
    while (power (reverb.run (Sound (step))) > 0.001 * first && steps < 400)
        ++steps;
    return 0.05 * steps;
}

/** Seconds until a click comes back. */
double firstEcho (int type, double rate)
{
    EffectRunner reverb (type, rate);
    reverb["Dry/Wet"] = 1.0f;
    reverb.settle();
    const auto out = reverb.run (Sound (static_cast<int> (rate), [] (int i) { return i == 0 ? 1.0f : 0.0f; })).left;
    const auto isHeard = [] (float x) { return std::abs (x) > 1e-4f; };
    return static_cast<double> (std::ranges::find_if (out, isHeard) - out.begin()) / rate;
}

TEST (ClassicReverbs, AreAsLargeAtEveryRateAndKeepTheLevel)
{
    for (const auto type : { reverbType, megaVerbType })
    {
        SCOPED_TRACE (type);
        double first = 0.0;
        for (const auto rate : { 44100.0, 96000.0, 192000.0 })
        {
            EffectRunner reverb (type, rate);
            reverb["Dry/Wet"] = 1.0f;
            const auto time = decayTime (reverb, rate);
            if (first == 0.0)
                first = time;
            EXPECT_GT (time, 0.2);
            EXPECT_NEAR (time, first, 0.25 * first) << rate;

            reverb.run (Sound (static_cast<int> (3.0 * rate), noise));
            const Sound in (static_cast<int> (rate), noise);
            EXPECT_NEAR (10.0 * std::log10 (power (reverb.run (in)) / power (in)), 0.0, 12.0);
        }
        for (const auto multiple : { 2.0, 4.0 })
            EXPECT_NEAR (firstEcho (type, multiple * 48000.0), firstEcho (type, 48000.0), 0.001) << multiple;
    }
}

TEST (ClassicReverbs, KeepTheirTailsWhileOffAndForgetThemOnAClear)
{
    for (const auto type : { reverbType, megaVerbType })
    {
        SCOPED_TRACE (type);
        EffectRunner reverb (type);
        reverb["Dry/Wet"] = 1.0f;
        reverb.run (Sound (44100, noise));
        reverb["On"] = 0.0f;
        reverb.settle();
        reverb["On"] = 1.0f;
        EXPECT_GT (reverb.run (Sound (4410)).peak(), 0.01f);
        reverb.effectAs<EffectModule>().clear();
        EXPECT_EQ (reverb.run (Sound (44100)).peak(), 0.0f);
    }
}

TEST (MegaVerb, StartsANewRoomWithoutAStep)
{
    const auto tone = [] (int i) { return 0.5f * std::sin (0.03f * static_cast<float> (i)); };
    EffectRunner reverb (megaVerbType);
    reverb.run (Sound (88200, tone));
    reverb["Size"] = 0.2f;
    const auto out = reverb.run (Sound (20000, tone)).left;
    for (std::size_t i = 1; i < 5000; ++i)
        ASSERT_LT (std::abs (out[i] - out[i - 1]), 0.08f) << i;
    EXPECT_EQ (out[200], 0.0f); // empty until the first echoes
}
} // namespace
