/*
 * Plays steady tones through the effect and compares output peaks with the input level: loud ones
 * have to pass, quiet ones and those outside a soloed band have to vanish.
 */
#include "EffectRunner.h"

#include <cmath>

namespace
{
constexpr int noiseBleachType = 12;

TEST (NoiseBleach, TakesAwayWhatIsQuietAndKeepsSoloedBands)
{
    const auto tone = [] (float level, float hz)
    {
        // Only the fraction of a turn reaches the sine, which keeps its argument small.
        return [=] (int i)
        { return level * std::sin (6.2831853f * std::fmod (hz * static_cast<float> (i) / 44100.0f, 1.0f)); };
    };

    EffectRunner bleach (noiseBleachType);
    for (const auto* level : { "0 SUB", "1 SUB", "2 SUB", "3 SUB", "4 SUB", "5 SUB", "6 SUB", "7 SUB" })
        bleach[level] = 0.3f;
    const auto peakOf = [&] (float level, float hz)
    {
        // Half a second lets the bands settle before the peak is taken.
        bleach.run (Sound (22050, tone (level, hz)));
        return bleach.run (Sound (4410, tone (level, hz))).peak() / level;
    };
    EXPECT_NEAR (peakOf (0.5f, 700.0f), 1.0f, 0.1f);
    EXPECT_LT (peakOf (0.002f, 700.0f), 0.1f);
    bleach["3 SOLO"] = 1.0f; // 500 to 1000 Hz
    EXPECT_NEAR (peakOf (0.5f, 700.0f), 1.0f, 0.2f);
    EXPECT_LT (peakOf (0.5f, 6000.0f), 0.1f);
}
} // namespace
