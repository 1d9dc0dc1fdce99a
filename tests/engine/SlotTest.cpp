/*
 * Plays generated sound through a slot and judges what comes out: unchanged when off, finite after
 * broken input, at a similar level when working. The core is run, which cuts the sound into
 * slices, processes them in place, hands input and output to a check and adds up the allocations.
 * Tests build a TestSlot for a type, often call makeWork so that something is heard, and may run
 * it several times, as the same slot goes on from run to run.
 */
#include "TestSlot.h"
#include "engine/EffectFactory.h"
#include "tests/dsp/Allocations.h"

#include <cmath>
#include <gtest/gtest.h>

namespace
{
long allocations = 0; // while a slot processed

/** Runs `length` samples of what `sample` gives, and hands each of them with its result to `check`. Counts
    allocations. */
template <typename Source, typename Check>
void run (TestSlot& slot, int length, int slice, Source sample, Check check)
{
    // The buffers hold sliceSamples per channel, so a slice must not be longer. The last slice
    // takes the rest: 2000 samples at 64 make 31 full slices and one of 16.
    std::array<float, sliceSamples> left, right;
    for (int start = 0; start < length; start += slice)
    {
        const auto count = std::min (slice, length - start);
        for (int i = 0; i < count; ++i)
            left[static_cast<std::size_t> (i)] = right[static_cast<std::size_t> (i)] = sample (start + i);

        slot.triggers.clear();
        // The trigger comes with the first slice and then with each 64th, which is every 4096
        // samples at slices of 64. Clearing beforehand confines it to one slice.
        if (start / slice % 64 == 0)
            slot.triggers.words[0] = slot.triggers.words[SliceContext::Triggers::summaryIndex] = 8192; // of the grid

        const auto before = testing_dsp::allocations();
        slot.process ({ left.data(), right.data() }, count);
        allocations += testing_dsp::allocations() - before;

        // The input has been overwritten by now, so sample is asked again and must give the same
        // value for the same index.
        for (int i = 0; i < count; ++i)
            for (const auto out : { left[static_cast<std::size_t> (i)], right[static_cast<std::size_t> (i)] })
                check (sample (start + i), out);
    }
}

float noise (int i)
{
    const auto x = std::sin (static_cast<float> (i % 10007) * 12.9898f) * 43758.547f;
    return x - std::floor (x) - 0.5f;
}

float chord (int i)
{
    float sum = 0.0f;
    for (const auto hz : { 110.0f, 277.2f, 329.6f, 880.0f, 2637.0f })
        sum += std::sin (6.2831853f * std::fmod (static_cast<float> (i) * hz / 44100.0f, 1.0f)) / std::sqrt (hz);
    return 2.0f * sum;
}

float drums (int i)
{
    // A hit starts each 11025 samples, a quarter of a second at 44100 Hz, by which time the last
    // one has fallen to about 2 %.
    const auto sinceHit = static_cast<float> (i % 11025) / 44100.0f;
    return std::exp (-15.0f * sinceHit) * (0.5f * std::sin (380.0f * sinceHit) + 0.5f * noise (i));
}

// ASSERT_EQ leaves only this lambda, so after a failure run still goes on to the end of the sound.
const auto passes = [] (float in, float out) { ASSERT_EQ (in, out); };
const auto isFinite = [] (float, float out) { ASSERT_TRUE (std::isfinite (out)); };

TEST (Slot, PassesTheSoundWhileItsEffectIsOffOrMixedOut)
{
    for (int type = 0; type < effectTypes::count; ++type)
    {
        SCOPED_TRACE (type);
        TestSlot off (type);
        off.makeWork();
        off.set (off.row.onSwitch, 0.5f); // not above the middle: off
        // A type without a switch is played only if makeEffect has nothing for it; the sound must
        // then pass anyway.
        if (off.row.onSwitch >= 0 || makeEffect (type) == nullptr)
            run (off, 2000, 64, noise, passes);

        TestSlot dry (type);
        dry.makeWork();
        dry.set (dry.row.dryWet, 0.0f);
        if (dry.row.dryWet >= 0)
            run (dry, 2000, 64, noise, passes);
    }
}

TEST (Slot, ChangesTheSoundAndKeepsItsLevel)
{
    // Telvor, DAZ2 and VISUALS pass the sound on, KREMB VC is silent. Types from 60 on are the library's, which has
    // tests of its own; two of them are played here.
    constexpr std::array types{ 0, 1, 2, 3, 4, 5, 6, 7, 8, 10, 11, 12, 15, 16, 89, 91 };
    for (const auto type : types)
    {
        SCOPED_TRACE (effectTypes::find (type)->name);
        for (auto* source : { drums, chord, noise })
        {
            TestSlot slot (type);
            // For half a second with the settings that the type starts with, the output need only
            // be finite. Measuring begins after makeWork.
            run (slot, 22050, 64, source, isFinite);
            slot.makeWork();
            float dry = 0.0f, wet = 0.0f, change = 0.0f;
            run (slot, 88200, 64, source,
                 [&] (float in, float out)
                 {
                     dry += in * in;
                     wet += out * out;
                     change += (out - in) * (out - in);
                 });
            // The difference needs more than a hundredth of the input's energy. Silence would pass
            // here but fail below, as its logarithm is minus infinity.
            EXPECT_GT (change, 0.01f * dry);
            EXPECT_NEAR (10.0f * std::log10 (wet / dry), 0.0f, 15.0f);
        }
    }
}

TEST (Slot, RecoversFromAnythingAtAnyRate)
{
    for (int type = 0; type < effectTypes::count; ++type)
    {
        if (makeEffect (type) == nullptr)
            continue;
        SCOPED_TRACE (type);
        TestSlot runner (type);
        runner.makeWork();

        // What tells comes after the fade-in.
        const auto peakOf = [&] (int length)
        {
            float peak = 0.0f;
            run (runner, length, 64, noise, [&] (float, float out) { peak = std::max (peak, std::abs (out)); });
            return peak;
        };
        peakOf (4410);
        // An effect may be silent with these settings; the lower limit at the end of the loop then
        // doesn't apply to it.
        const auto isHeard = peakOf (44100) > 0.01f;

        for (const auto rate : { 44100.0, 192000.0, 48000.0, 96000.0, 44100.0 })
        {
            runner.setRate (rate);
            run (runner, 4000, 64, noise, isFinite);
            for (const auto shock : { 8.0f, 1e30f, INFINITY, std::nanf ("") })
            {
                // First comes a single bad sample, the 37th of the second slice, then 640 samples
                // that are all scaled by it. The output must stay finite even meanwhile.
                run (
                    runner, 640, 64, [&] (int i) { return i == 100 ? shock : noise (i); }, isFinite);
                run (
                    runner, 640, 64, [&] (int i) { return shock * noise (i); }, isFinite);

                // A second later nothing is left of it, and the effect still sounds.
                const auto second = static_cast<int> (rate);
                run (runner, second, 64, noise, isFinite);
                const auto peak = peakOf (second / 4);
                EXPECT_LT (peak, 8.0f) << shock << " at " << rate;
                EXPECT_TRUE (peak > 0.01f || ! isHeard) << shock << " at " << rate;
            }
        }
    }
}

TEST (Slot, WorksInSlicesOfAnyLengthWithoutAllocating)
{
    for (int type = 0; type < effectTypes::count; ++type)
    {
        SCOPED_TRACE (type);
        TestSlot runner (type);
        runner.makeWork();
        run (runner, 2000, 64, noise, isFinite);
        // The counter still holds what earlier runs added, the 2000 samples above included. From
        // here on nothing may be added.
        allocations = 0;
        for (const auto length : { 1, 2, 3, 7, 16, 33, 63, 64 })
            run (runner, length * 9, length, noise, isFinite);
        EXPECT_EQ (allocations, 0);
    }
}

TEST (Slot, CountsAsActiveFromTheMomentItIsSwitchedOn)
{
    TestSlot runner (8);
    runner.set (runner.row.onSwitch, 0.0f);
    EXPECT_FALSE (runner.slot->get_is_active());
    runner.set (runner.row.onSwitch, 1.0f);
    EXPECT_TRUE (runner.slot->get_is_active());

    run (runner, 640, 64, noise, isFinite);
    runner.set (runner.row.onSwitch, 0.0f);
    // One slice of 64 samples is too short for the fade; 640 more are enough.
    run (runner, 64, 64, noise, isFinite);
    EXPECT_TRUE (runner.slot->get_is_active()); // still fading out
    run (runner, 640, 64, noise, isFinite);
    EXPECT_FALSE (runner.slot->get_is_active());
}

TEST (Slot, TakesItsParametersFromTheDocument)
{
    juce::XmlElement element ("FX3");
    element.setAttribute ("A", 0);
    element.setAttribute ("B", -1);
    element.setAttribute ("C", 3);
    element.setAttribute ("D", 69);
    auto* gain = element.createNewChildElement ("SG0");
    SG stored;
    stored.SG_PROPS.SG_GUI_POS_DEFAULT = 0.75f;
    // Only the first parameter is stored. The other four must come from the type, which D names.
    stored.store_XML_this (*gain, true);

    const Engine_FX slot (&element, true);
    EXPECT_EQ (slot.index(), 3);
    ASSERT_EQ (slot.parameters().size(), 5u);
    EXPECT_FLOAT_EQ (slot.parameters()[0]->SG_PROPS.SG_GUI_POS_DEFAULT, 0.75f);
    EXPECT_EQ (slot.parameters()[0]->SG_PROPS.ID_FX, 3);
    EXPECT_EQ (slot.parameters()[4]->SG_PROPS.ID_SG, 4);
    EXPECT_TRUE (slot.parameters()[4]->SG_PROPS.SG_ON_SWITCH);
}
} // namespace
