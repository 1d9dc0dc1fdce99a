/*
 * Checks what two effects, a distortion and a ladder filter, do around their actual sound: fading
 * in and out, mixing dry with wet, forgetting old sound and following controls. Many tests run two
 * EffectRunners through the same input and compare them sample by sample, so both must get equal
 * settings and equally long runs except for the one thing under test. The ladder tests start from
 * makeLadder, which sets full wet and no resonance.
 */
#include "EffectRunner.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace
{
constexpr int simpleDistortion = 69, ladder = 76;

float tone (int i)
{
    return 0.5f * std::sin (2.0f * std::numbers::pi_v<float> * 200.0f / 44100.0f * static_cast<float> (i));
}

TEST (LibraryEffect, FadesInFromTheInput)
{
    // The first runner gives the purely wet sound, the second starts from off. Settling after the
    // switch goes off matters: the fade has to begin at zero for the expected ramp to hold.
    EffectRunner always (simpleDistortion), fading (simpleDistortion);
    always.settle();
    fading.settle();
    fading["On"] = 0.0f;
    fading.settle();
    fading["On"] = 1.0f;

    const Sound in (400, tone);
    const auto wet = always.run (in);
    const auto out = fading.run (in);
    auto level = 0.0f;
    for (std::size_t i = 0; i < out.left.size(); ++i)
    {
        // The level rises before it is used, so sample 0 already has 0.005 of the wet sound. It is
        // full after 200 samples, and the other 200 check that it stays there.
        level = std::min (1.0f, level + 0.005f);
        ASSERT_NEAR (out.left[i], (1.0f - level) * in.left[i] + level * wet.left[i], 1e-4f) << i;
    }
}

TEST (LibraryEffect, AddsDryAndWetAtFullLevelInTheMiddle)
{
    EffectRunner wetOnly (simpleDistortion), half (simpleDistortion);
    half["Dry/Wet"] = 0.5f;
    wetOnly.settle();
    half.settle();

    // The dry sound waits for the wet one, which takes as long as its oversampling.
    constexpr std::size_t late = 4;
    const Sound in (400, tone);
    const auto wet = wetOnly.run (in);
    const auto out = half.run (in);
    // Starts at the delay, since an earlier i - late would wrap round to a huge index. Neither
    // part is halved in the middle: the sum is the whole dry sound plus the whole wet one.
    for (std::size_t i = late; i < out.left.size(); ++i)
        ASSERT_NEAR (out.left[i], in.left[i - late] + wet.left[i], 1e-6f);
}

TEST (LibraryEffect, KeepsTheTrebleOfAMix)
{
    const auto gain = [] (float hz)
    {
        EffectRunner distortion (simpleDistortion);
        distortion["Dry/Wet"] = 0.4f;
        const Sound in (8820, [hz] (int i)
                        { return 0.01f * std::sin (6.2831853f * hz * static_cast<float> (i) / 44100.0f); });
        return distortion.run (in).peak (4410) / in.peak (4410);
    };
    // Divided by the gain at 500 Hz, so only the change with frequency counts. Were dry and wet
    // four samples apart, 7000 Hz would meet itself 0.63 of a period late and partly cancel.
    for (const auto hz : { 3000.0f, 7000.0f, 12000.0f })
        EXPECT_NEAR (gain (hz) / gain (500.0f), 1.0f, 0.1f) << hz;
}

TEST (LibraryEffect, ForgetsTheDrySoundToo)
{
    EffectRunner distortion (simpleDistortion);
    // With this mix the output is nearly all dry, so a few samples of 0.5 left in the dry delay
    // would exceed the limit of 0.01 by far.
    distortion["Dry/Wet"] = 0.01f;
    distortion.run (Sound (1000, 0.5f));
    distortion.effectAs<EffectModule>().empty();
    EXPECT_LT (distortion.run (Sound (64)).peak(), 0.01f);
}

TEST (LibraryEffect, BeginsAnewWithItsSettings)
{
    EffectRunner fresh (simpleDistortion), emptied (simpleDistortion);
    fresh["Bias"] = emptied["Bias"] = 0.5f; // none
    emptied["Gain"] = 0.9f;
    emptied.run (Sound (1000, tone));
    // Emptied before the gain changes: the new value has to hold from the first sample, where a
    // glide on from 0.9 would differ from the fresh runner.
    emptied.effectAs<EffectModule>().empty();
    fresh["Gain"] = emptied["Gain"] = 0.2f;

    const Sound in (400, tone);
    const auto expected = fresh.run (in), out = emptied.run (in);
    for (std::size_t i = 0; i < out.left.size(); ++i)
        ASSERT_NEAR (out.left[i], expected.left[i], 1e-6f) << i;
}

TEST (LibraryEffect, ReturnsToTheSoundOfNow)
{
    EffectRunner distortion (simpleDistortion);
    distortion["Dry/Wet"] = 0.01f;
    distortion.run (Sound (1000, 0.5f));
    distortion["On"] = 0.0f;
    distortion.run (Sound (1000, 0.5f));
    // The sound changes sign while the effect is off. Dry samples kept from before would come out
    // as 0.5 instead of -0.5 when it returns.
    distortion.run (Sound (1000, -0.5f)); // it rests
    distortion["On"] = 1.0f;
    for (const auto sample : distortion.run (Sound (400, -0.5f)).left)
        ASSERT_NEAR (sample, -0.5f, 0.005f);
}

TEST (LibraryEffect, ComesAndGoesWithItsMixWithoutAStep)
{
    EffectRunner distortion (simpleDistortion);
    auto last = 0.0f, largestStep = 0.0f;
    for (int part = 0; part < 40; ++part)
    {
        // The mix turns between none and a hundredth every 640 samples while the tone runs on. Its
        // steepest step is about 0.0143, at the zero crossing, so the limit is about 0.0171.
        distortion["Dry/Wet"] = part % 2 == 0 ? 0.0f : 0.01f;
        for (const auto sample : distortion.run (Sound (640, [part] (int i) { return tone (640 * part + i); })).left)
            largestStep = std::max (largestStep, std::abs (std::exchange (last, sample) - sample));
    }
    EXPECT_LT (largestStep, 1.2f * (tone (1) - tone (0)));
}

EffectRunner makeLadder()
{
    EffectRunner runner (ladder);
    runner["Dry/Wet"] = 1.0f;
    runner["Reso"] = 0.0f;
    return runner;
}

TEST (Ladder, MapsItsCutoff)
{
    auto shaped = makeLadder(), linear = makeLadder();
    shaped["LIN"] = 0.0f;
    shaped["Cutoff"] = 0.5f;
    linear["LIN"] = 1.0f;
    // The linear setting that gives the same cutoff as 0.5 on the shaped scale. EXPECT_EQ has no
    // tolerance here, so both must arrive at the very same value.
    linear["Cutoff"] = 0.657147f;
    const Sound in (2000, tone);
    EXPECT_EQ (shaped.run (in), linear.run (in));
}

TEST (Ladder, BeginsWhereItsCutoffIs)
{
    auto fresh = makeLadder(), settled = makeLadder();
    for (auto* runner : { &fresh, &settled })
    {
        (*runner)["LIN"] = 1.0f;
        (*runner)["Cutoff"] = 0.1f;
    }
    // Only this runner gets time to reach its cutoff. The other has to start there, not glide in
    // from some default.
    settled.settle();
    const Sound in (4000, tone);
    const auto expected = settled.run (in), out = fresh.run (in);
    for (std::size_t i = 200; i < out.left.size(); ++i) // once it has faded in
        ASSERT_NEAR (out.left[i], expected.left[i], 1e-6f) << i;
}

TEST (Ladder, KeepsThePolarityOfTheSound)
{
    auto open = makeLadder();
    open["LIN"] = 1.0f;
    open["Cutoff"] = 1.0f;
    const Sound in (4000, tone);
    const auto out = open.run (in);
    float same = 0.0f, energy = 0.0f;
    for (std::size_t i = 2000; i < 4000; ++i)
    {
        same += in.left[i] * out.left[i];
        energy += in.left[i] * in.left[i];
    }
    // Correlation over energy: near 1 for the same sound, near -1 for an inverted one and near 0
    // for silence.
    EXPECT_NEAR (same / energy, 1.0f, 0.2f);
}

TEST (Ladder, ReturnsToACutoffThatASweepPassed)
{
    auto swept = makeLadder(), still = makeLadder();
    for (auto* runner : { &swept, &still })
    {
        (*runner)["LIN"] = 1.0f;
        (*runner)["Cutoff"] = 0.2f;
        runner->run (Sound (2000, tone));
    }
    // Runs from 0.2 to 1.0 within 64 samples. Once it stops, the cutoff set before has to count
    // again, as in the runner that never moved.
    swept.move ("Cutoff", [] (int i) { return 0.2f + 0.8f * static_cast<float> (i) / 63.0f; });
    swept.run (Sound (64, tone));
    swept.stop ("Cutoff");
    still.run (Sound (64, tone));

    const Sound in (8000, tone);
    EXPECT_NEAR (swept.run (in).left.back(), still.run (in).left.back(), 0.01f);
}

TEST (Ladder, ChangesModesWithoutAClick)
{
    auto runner = makeLadder();
    runner["LIN"] = 1.0f;
    runner["Cutoff"] = 0.6f;
    runner["ENV Table"] = 0.5f;                // the level in the last mode
    constexpr int lastMode = 10, length = 997; // each change meets the wave elsewhere
    constexpr int twoWaves = 441;
    int start = 0;
    float last = 0.0f, slope = 0.0f, sharpestBend = 0.0f;
    for (int from = 0; from <= lastMode; ++from)
        for (int to = 0; to <= lastMode; ++to)
            for (const auto mode : { from, to })
            {
                // Goes through each ordered pair of the eleven modes. Parts of 997 samples begin
                // 115 samples further on in the 441 each time, so the changes meet different
                // phases.
                runner["Mode"] = static_cast<float> (mode) / lastMode;
                const Sound part (length, [start] (int i) { return tone ((start + i) % twoWaves); });
                for (const auto sample : runner.run (part).left)
                {
                    const auto step = sample - std::exchange (last, sample);
                    // The change of slope from sample to sample shows a kink that a step alone
                    // would hide. The tone itself bends by at most about 0.0004.
                    sharpestBend = std::max (sharpestBend, std::abs (step - std::exchange (slope, step)));
                }
                start += length;
            }
    EXPECT_LT (sharpestBend, 0.01f);

    // The loops end in the last mode, where a steady 0.5 has to come out at the half level set
    // above.
    EXPECT_FLOAT_EQ (runner.run (Sound (64, 0.5f)).left[63], 0.25f);
}
} // namespace
