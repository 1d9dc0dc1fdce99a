/*
 * Tests an effect that, on a trigger, cuts a loop from the sound it has just heard and repeats it
 * at a pitch. Most tests follow one path: makeLooper sets it up, a run of 4096 samples gives it
 * something to cut from, a trigger is set for a sample of the next run, and later runs show the
 * loop, often with silence going in so that nothing else is heard. Pitch is measured by
 * repetition, and joins by the step between neighbouring samples.
 */
#include "EffectRunner.h"

#include "tables/Scales.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <utility>

namespace
{
constexpr int quvexType = 11;
constexpr std::uint32_t gridTrigger = 8192, sixteenthTrigger = 256;

EffectRunner makeLooper (double rate = 44100.0)
{
    // Note 69 is 440 Hz, and the loop repeats at half of that, 220 Hz, which the pitch tests count
    // on. Fully wet, the output holds no input beside the loop.
    EffectRunner quvex (quvexType, rate);
    quvex["Note"] = 69.0f / 127.0f;
    quvex["Trigs"] = 12.0f / 13.0f;
    quvex["Dry/Wet"] = 1.0f;
    quvex["Volume"] = 0.0f;
    return quvex;
}

/** Frequency of a repeating sound: the lag near `expected` at which it resembles itself most, between samples. */
double repetition (const std::vector<float>& sound, double rate, double expected)
{
    // Many periods apart, so that a fraction of a sample counts; an odd number, so that the octave below differs.
    constexpr int periods = 41;
    // For 220 Hz at 44100 Hz this is 8219. The search reaches 60 samples to each side, less than a
    // period of 200, so no neighbouring repeat gets in. The sound must hold 4000 samples more than
    // the largest lag.
    const auto centre = static_cast<int> (std::lround (periods * rate / expected));
    const auto likeness = [&] (int lag)
    {
        double sum = 0.0;
        for (std::size_t i = 0; i < 4000; ++i)
            sum += static_cast<double> (sound[i]) * static_cast<double> (sound[i + static_cast<std::size_t> (lag)]);
        return sum;
    };
    auto best = centre;
    for (int lag = centre - 60; lag <= centre + 60; ++lag)
        if (likeness (lag) > likeness (best))
            best = lag;
    const auto before = likeness (best - 1), at = likeness (best), after = likeness (best + 1);
    // The top of a parabola through three neighbours. For 8, 10 and 9 it lies 0.5 * (8 - 9) / (8 -
    // 20 + 9), or 0.17 samples, after the middle one.
    return periods * rate / (best + 0.5 * (before - after) / (before - 2.0 * at + after));
}

TEST (Quvex, LeavesTheSoundAloneUntilATriggerComes)
{
    EffectRunner quvex (quvexType);
    const Sound in (1000, noise);
    const auto out = quvex.run (in);
    for (std::size_t i = 0; i < out.left.size(); ++i)
        ASSERT_FLOAT_EQ (out.left[i], in.left[i]);
}

TEST (Quvex, RepeatsAtHalfTheNoteInTune)
{
    for (const auto rate : { 44100.0, 96000.0 })
    {
        auto quvex = makeLooper (rate);
        quvex.run (Sound (4096, noise));
        quvex.trigger (0, gridTrigger);
        // The loop starts in this run, which isn't measured. The next gets silence, so only the
        // repeating sound is compared.
        quvex.run (Sound (4096, noise));
        const auto out = quvex.run (Sound (40000));
        const auto cents = 1200.0 * std::log2 (repetition (out.left, rate, 220.0) / 220.0);
        EXPECT_LT (std::abs (cents), 2.0) << rate;
    }
}

TEST (Quvex, KeepsNotesInTheScale)
{
    for (int scale = 1; scale <= scales::chromatic; ++scale)
        for (double pitch = 0.0; pitch <= 96.0; pitch += 0.37)
        {
            // Steps of 0.37 fall between the semitones. The note must be whole, have its bit set
            // in the scale's mask, and lie at most 6 away, which is the worst case for a scale of
            // octaves alone.
            const auto note = scales::nearest (pitch, scale);
            const auto semitone = static_cast<int> (note) % 12;
            ASSERT_EQ (note, std::floor (note));
            ASSERT_TRUE (scales::masks[static_cast<std::size_t> (scale)] >> semitone & 1u) << scale << ": " << pitch;
            ASSERT_LE (std::abs (note - pitch), 6.0);
        }
    // Crosses into the next octave, since 12 is nearer than anything below 11.6 in this scale.
    EXPECT_EQ (scales::nearest (11.6, 21), 12.0);
    EXPECT_EQ (scales::nearest (18.0, 1), 12.0); // halfway: the lower one
    EXPECT_EQ (scales::nearest (7.3, scales::off), 7.3);
}

TEST (Quvex, MovesAScalesPitchOnSixteenthsOnly)
{
    auto quvex = makeLooper();
    quvex["Scale"] = 1.0f / 37.0f; // octaves
    quvex.run (Sound (4096, noise));
    quvex.trigger (0, gridTrigger);
    quvex.run (Sound (4096, noise));

    // Eleven of 96 semitones up, so the nearest octave is twelve up. With no sixteenth trigger
    // yet, the loop has to stay at 220 Hz.
    quvex["Pitch"] = 0.5f + 11.0f / 96.0f; // nearest to the next octave
    EXPECT_NEAR (repetition (quvex.run (Sound (40000)).left, 44100.0, 220.0), 220.0, 0.3);

    // The shape may move on a sample after the trigger, which is in the next slice here.
    quvex.move ("Pitch", [] (int i) { return i < sliceSamples ? 0.5f : 0.5f + 11.0f / 96.0f; });
    // The trigger falls on the last sample of one slice and the new pitch on the first of the
    // next, so the effect has to wait for it across the border to reach 440 Hz.
    quvex.trigger (sliceSamples - 1, sixteenthTrigger);
    quvex.run (Sound (2 * sliceSamples));
    EXPECT_NEAR (repetition (quvex.run (Sound (40000)).left, 44100.0, 440.0), 440.0, 0.6);
}

TEST (Quvex, NormalisesEachLoopByItsOwnPeak)
{
    auto quvex = makeLooper();
    quvex["Volume"] = 1.0f;
    // A thousandth of the noise, which full volume has to lift to almost 1.
    quvex.run (Sound (4096, [] (int i) { return 0.001f * noise (i); }));
    quvex.trigger (0, gridTrigger);
    const auto quiet = quvex.run (Sound (4096, noise));
    EXPECT_GT (quiet.peak (1024), 0.9f);

    // The second loop is cut from loud noise. A gain kept from the quiet one would send it far
    // above 1.
    quvex.trigger (0, gridTrigger);
    quvex["Quvex"] = 1.0f; // and while fresh sound flows in
    EXPECT_LE (quiet.peak(), 1.0001f);
    EXPECT_LE (quvex.run (Sound (8192, noise)).peak(), 1.0001f);
}

TEST (Quvex, LoopsPartOfAWaveWithoutDirectCurrent)
{
    auto quvex = makeLooper();
    // A wave takes about 1257 samples and the loop about 200, so the loop holds only a slope or
    // crest, with a mean of its own that has to be removed. The peak check rules out that it is
    // merely silent.
    quvex.run (Sound (4096, [] (int i) { return 0.8f * std::cos (0.005f * static_cast<float> (i)); }));
    quvex.trigger (0, gridTrigger);
    quvex.run (Sound (4096));
    const auto out = quvex.run (Sound (44100)).left;
    EXPECT_GT (*std::max_element (out.begin(), out.end()), 0.01f);
    EXPECT_NEAR (std::accumulate (out.begin(), out.end(), 0.0) / 44100.0, 0.0, 1e-3);
}

TEST (Quvex, RefreshesItsLoopWithoutSteps)
{
    const auto tone = [] (int i) { return 0.5f * std::sin (0.03f * static_cast<float> (i)); };
    auto quvex = makeLooper();
    quvex.run (Sound (4096, tone));
    quvex.trigger (0, gridTrigger);
    quvex.run (Sound (4096, tone));

    quvex["Quvex"] = 1.0f;
    const auto out = quvex.run (Sound (8192, tone)).left;
    // The tone itself steps by at most 0.015, so a seam between old and fresh sound would stand
    // out.
    for (std::size_t i = 1; i < out.size(); ++i)
        ASSERT_LT (std::abs (out[i] - out[i - 1]), 0.05f) << i;
}

TEST (Quvex, HearsWhatPlaysWhileItIsMixedOut)
{
    const auto play = [] (float mixBefore)
    {
        auto quvex = makeLooper();
        quvex.run (Sound (4096, noise));
        quvex["Dry/Wet"] = mixBefore;
        // The sine has to replace the noise in what the effect remembers, even with the mix at 0.
        // If it stopped listening then, the two loops would differ.
        quvex.run (Sound (8192, [] (int i) { return 0.5f * std::sin (0.03f * static_cast<float> (i)); }));
        quvex["Dry/Wet"] = 1.0f;
        quvex.trigger (64, gridTrigger);
        return quvex.run (Sound (4096));
    };
    EXPECT_EQ (play (0.0f), play (1.0f));
}

TEST (Quvex, BringsNoSoundBackThatATriggerHasEnded)
{
    for (const auto* way : { "Dry/Wet", "On" })
        for (const auto missesTrigger : { false, true })
        {
            auto quvex = makeLooper();
            quvex.run (Sound (4096, noise));
            quvex.trigger (0, gridTrigger);
            quvex.run (Sound (4096, noise));

            quvex[way] = 0.0f;
            quvex.settle();
            // A trigger that falls while the effect is out ends the old loop, so only the cases
            // without one may bring sound back.
            if (missesTrigger)
                quvex.trigger (0, gridTrigger);
            quvex.run (Sound (4096));
            quvex[way] = 1.0f;
            EXPECT_EQ (quvex.run (Sound (4096)).peak() > 0.1f, ! missesTrigger) << way;
        }
}

TEST (Quvex, CutsALoopForAnotherPresetsNoteAtOnce)
{
    const auto tone = [] (int i) { return 0.5f * std::sin (0.03f * static_cast<float> (i)); };
    auto quvex = makeLooper();
    quvex.run (Sound (4096, tone));
    quvex.trigger (0, gridTrigger);
    quvex.run (Sound (4096, tone));

    // Clearing comes before the new note, as with a change of preset. 48 semitones make 16 times
    // the speed, and the old tone's steps would grow from 0.015 to 0.24, over the limit.
    quvex.effectAs<EffectModule>().clear();
    quvex["Note"] = 117.0f / 127.0f; // the old loop would play 16 times as fast
    const auto out = quvex.run (Sound (4096, tone)).left;
    for (std::size_t i = 1; i < out.size(); ++i)
        ASSERT_LT (std::abs (out[i] - out[i - 1]), 0.15f) << i;
}

TEST (Quvex, JoinsWhatSoundsBeforeAndAfterAPause)
{
    const auto toneFrom = [] (int start)
    { return [start] (int i) { return 0.5f * std::sin (0.03f * static_cast<float> (start + i)); }; };
    auto quvex = makeLooper();
    quvex.trigger (0, gridTrigger);
    quvex.run (Sound (4160, toneFrom (0)));
    quvex.goOn();

    float last = 0.0f; // the pause is silent
    const auto expectNoStep = [&last] (const Sound& sound)
    {
        // The first sample is compared with the silence of the pause, and last carries over to the
        // second call, so the join between the two runs is checked too.
        for (const auto sample : sound.left)
            ASSERT_LT (std::abs (sample - std::exchange (last, sample)), 0.1f);
    };
    // Goes on 105 samples later than the last run ended, where the tone is about 0.38: entering at
    // once would break the limit of 0.1.
    expectNoStep (quvex.run (Sound (300, toneFrom (4265)))); // half a wave further on
    quvex.trigger (0, gridTrigger);
    expectNoStep (quvex.run (Sound (4096, noise)));
}

TEST (Quvex, LiftsNothingToFullScaleWhenTheFirstSongBegins)
{
    auto quvex = makeLooper();
    quvex["Note"] = 1.0f;
    quvex.goOn();
    quvex.trigger (0, gridTrigger);
    // Rises from almost nothing to about 0.05. With so little heard before the trigger, the loop
    // must not come out louder than the fade itself.
    const Sound fadeIn (512, [] (int i) { return 1e-4f * static_cast<float> (i + 1) * noise (i); });
    EXPECT_LT (quvex.run (fadeIn).peak(), fadeIn.peak());
}

TEST (Quvex, TakesInFreshSoundAsFastAtEveryRate)
{
    for (const auto rate : { 48000.0, 192000.0 })
    {
        // The same tenth of a second at each rate, 4800 or 19200 samples. Silence replaces part of
        // the loop, and an amount fixed per sample would leave far less at the higher rate.
        const auto tenth = static_cast<int> (rate / 10.0);
        auto quvex = makeLooper (rate);
        quvex.run (Sound (tenth, noise));
        quvex.trigger (0, gridTrigger);
        quvex.run (Sound (tenth, noise));
        quvex["Quvex"] = 0.5f;
        EXPECT_NEAR (quvex.run (Sound (tenth)).peak (tenth * 9 / 10), 0.36f, 0.06f) << rate;
    }
}

TEST (Quvex, LoopsTheSameInSlicesOfAnyLength)
{
    struct Case
    {
        const char* name;
        float scale, fresh;
    };
    for (const auto& [name, scale, fresh] :
         { Case{ "gliding", 0.0f, 0.0f }, { "in a scale", 1.0f, 0.0f }, { "taking in fresh sound", 0.0f, 1.0f } })
    {
        const auto play = [&] (int slice)
        {
            auto quvex = makeLooper();
            quvex["Scale"] = scale;
            quvex["Quvex"] = fresh;
            quvex.move ("Pitch",
                        [] (int i) { return i < 9000 ? 0.5f : 0.55f + static_cast<float> (i - 9000) * 1e-4f; });
            // These places fall inside slices of 7, 32 and 37 samples; 5000, for one, is the sixth
            // sample of a slice of 37. The trigger at 10000 is a sixteenth alone, while the pitch
            // is already moving.
            quvex.trigger (5000, gridTrigger | sixteenthTrigger);
            quvex.trigger (9000, gridTrigger | sixteenthTrigger);
            quvex.trigger (10000, sixteenthTrigger);
            return quvex.run (Sound (12000, noise), slice).left;
        };

        const auto whole = play (sliceSamples);
        for (const auto slice : { 1, 7, 32, 37 })
        {
            const auto pieces = play (slice);
            for (std::size_t i = 0; i < whole.size(); ++i)
                ASSERT_NEAR (pieces[i], whole[i], 1e-5f) << name << ", " << slice << ": " << i;
        }
    }
}
} // namespace
