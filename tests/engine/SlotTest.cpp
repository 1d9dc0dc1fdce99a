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
    std::array<float, sliceSamples> left, right;
    for (int start = 0; start < length; start += slice)
    {
        const auto count = std::min (slice, length - start);
        for (int i = 0; i < count; ++i)
            left[static_cast<std::size_t> (i)] = right[static_cast<std::size_t> (i)] = sample (start + i);

        const auto before = testing_dsp::allocations();
        slot.process ({ left.data(), right.data() }, count);
        allocations += testing_dsp::allocations() - before;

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

const auto passes = [] (float in, float out) { ASSERT_EQ (in, out); };
const auto isFinite = [] (float, float out) { ASSERT_TRUE (std::isfinite (out)); };

TEST (Slot, PassesTheSoundWhileItsEffectIsOffOrMixedOut)
{
    for (int type = 0; type < effectTypes::count; ++type)
    {
        SCOPED_TRACE (type);
        TestSlot off (type);
        off.set (off.row.onSwitch, 0.5f); // not above the middle: off
        if (off.row.onSwitch >= 0 || makeEffect (type) == nullptr)
            run (off, 2000, 64, noise, passes);

        TestSlot dry (type);
        dry.set (dry.row.dryWet, 0.0f);
        if (dry.row.dryWet >= 0)
            run (dry, 2000, 64, noise, passes);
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

        // Some need more than their start values. What tells comes after the fade-in.
        const auto peakOf = [&] (int length)
        {
            float peak = 0.0f;
            run (runner, length, 64, noise, [&] (float, float out) { peak = std::max (peak, std::abs (out)); });
            return peak;
        };
        peakOf (4410);
        const auto isHeard = peakOf (44100) > 0.01f;

        for (const auto rate : { 44100.0, 192000.0, 48000.0, 96000.0, 44100.0 })
        {
            runner.setRate (rate);
            run (runner, 4000, 64, noise, isFinite);
            for (const auto shock : { 8.0f, 1e30f, INFINITY, std::nanf ("") })
            {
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
        run (runner, 2000, 64, noise, isFinite);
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
