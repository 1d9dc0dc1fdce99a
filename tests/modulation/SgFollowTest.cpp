/*
 * Tests how a node's value becomes a curve: combined with other sources by a processing step, bent
 * by a shape, slowed by slides, scaled by range and offset, and left to rest by the plan. The
 * tests build a small tree of nodes in an SgRig, hang a parameter on the node under test and read
 * that parameter's processor once play() has rendered a slice. Links and shapes are in place
 * before the slice that is measured. A knob that has come to rest is moved together with the rig's
 * dirty flag or followed by plan(), so that the next slice takes up the new value.
 */
#include "SgRig.h"
#include "modulation/SG_ProcStage.h"
#include "tests/dsp/Allocations.h"

#include <cmath>
#include <gtest/gtest.h>

namespace
{
PAXE_SHAPE_Store shapeOf (std::vector<PAXE_SHAPE_SEGMENT_Store> segments)
{
    PAXE_SHAPE_Store shape;
    shape.segments = std::move (segments);
    return shape;
}

// One straight segment across the whole width, so the value at x is from + (to - from) * x.
PAXE_SHAPE_Store lineOf (float from, float to) { return shapeOf ({ { 0.0f, from, 0.5f, 0.5f, 1.0f, to } }); }

// Replaces all shapes of the node by a single one. Update_Morph() has to follow, because the node
// derives its mix from the list of shapes.
void giveShape (SG& node, PAXE_SHAPE_Store shape)
{
    node.SG_LFO_SHAPE = { std::move (shape) };
    node.Update_Morph();
}

// For changes between slices. Writing the value alone is not enough for a node at rest, so the rig
// is marked dirty as well.
void setValue (SgRig& rig, SG& node, float value)
{
    node.SG_PROPS.SG_GUI_POS_CURRENT_IN = value;
    rig.dirty = true;
}

/** A node with the value 0.3, whose parent has 0.5, Other 0.6 and Mixer 0.25. */
struct ProcRig : SgRig
{
    explicit ProcRig (int step)
    {
        auto& knob = add (sgMode::follow, 1);
        knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.5f;
        follow (node, knob);
        // The line bends the parent's 0.5 to 0.6 * 0.5 = 0.3, which is the node's own value in the
        // table of expected results.
        giveShape (node, lineOf (0.0f, 0.6f));
        // Components run from 0 to 1, so a step is stored as its share of the last step.
        node.SG_PROPS.setComponent (sgc::proc, static_cast<float> (step) / procStep::last);
        drive (node, sgc::other, 0.6f);
        drive (node, sgc::mixer, 0.25f);
        left.fill (0.5f);
        right.fill (-0.3f);
        context.heldNote = 60;
        context.heldVelocity = 0.7f;
        context.lastNote = 0.45f;
        // The parameter was added before the knob and the links existed, so the processors are
        // built here from the finished tree.
        build();
    }

    // Members are initialised in the order of their declaration and before the constructor's body
    // runs. The node therefore has to stand above the parameter that hangs on it.
    SG& node = add (sgMode::follow);
    SG& parameter = addParameterOf (node);
    SG_Processor& curve() { return processorOf (parameter); }
};
} // namespace

TEST (SgProc, EveryStepCombinesTheCurveWithItsSources)
{
    // -1: chance decides; tested below.
    constexpr std::array<float, 48> expected{ 0.3f,  0.9f, 0.4f,  0.0f, 0.2f,   0.18f, 0.38f, 0.58f, 0.3f,  0.6f,
                                              0.55f, 0.4f, 0.55f, 0.3f, 0.375f, 0.45f, 0.6f,  -1.0f, 1.0f,  1.0f,
                                              0.12f, 0.3f, 0.54f, 1.0f, 0.03f,  0.3f,  0.3f,  -1.0f, 0.46f, 0.3f,
                                              0.3f,  0.0f, 0.5f,  0.5f, 0.2f,   0.35f, 0.7f,  0.5f,  0.45f, 0.1125f,
                                              0.3f,  0.3f, 0.3f,  0.3f, 0.3f,   0.3f,  0.3f,  0.3f };
    // The index into the table is the step itself. Entry 1 is 0.3 + 0.6 = 0.9, entry 5 is 0.3 *
    // 0.6 = 0.18, and entry 14 lies a quarter of the way from 0.3 to 0.6, at 0.375, as the Mixer
    // of 0.25 asks.
    for (int step = 0; step <= procStep::last; ++step)
    {
        ProcRig rig (step);
        for (int slice = 0; slice < 3; ++slice)
            rig.play();
        const auto value = expected[static_cast<std::size_t> (step)];
        // A negative entry lets steps 17 and 27 pass with whatever value they have. A new step
        // needs its own entry, as the loop runs up to procStep::last.
        EXPECT_TRUE (value < 0.0f || std::abs (rig.curve()[5] - value) < 1.0e-5f)
            << "step " << step << ": " << rig.curve()[5] << " instead of " << value;
    }
}

TEST (SgProc, ChanceStaysWithinItsBounds)
{
    ProcRig noiseRig (procStep::noise), chaosRig (procStep::chaos);
    // Read at the node itself rather than at its parameter. The references are taken after the
    // rigs have built their processors, and nothing rebuilds them during the test.
    auto& noise = noiseRig.processorOf (noiseRig.node);
    auto& chaos = chaosRig.processorOf (chaosRig.node);
    float lowest = 1.0f, highest = 0.0f, lastChaos = 0.0f, furthest = 0.0f;
    for (int i = 0; i < 2000; ++i)
    {
        noiseRig.play();
        chaosRig.play();
        for (std::size_t k = 0; k < sliceSamples; ++k)
        {
            lowest = std::min (lowest, noise[k]);
            highest = std::max (highest, noise[k]);
            ASSERT_TRUE (chaos[k] >= 0.0f && chaos[k] <= 1.0f);
            // The distance is carried over from slice to slice through lastChaos, so a jump at the
            // seam between two slices counts too. The very first sample is measured from 0.
            furthest = std::max (furthest, std::abs (chaos[k] - lastChaos));
            lastChaos = chaos[k];
        }
    }
    EXPECT_NEAR (lowest, 0.2f, 0.01f);
    EXPECT_NEAR (highest, 0.8f, 0.01f);
    EXPECT_GT (furthest, 0.0f);
    EXPECT_LT (furthest, 0.6f); // only its restart may jump

    chaosRig.context.playing = false;
    // Two slices are played because the fall to 0 may still be on its way in the first.
    chaosRig.play();
    chaosRig.play();
    EXPECT_EQ (chaos[0], 0.0f);
}

// Both takes start in a fresh rig at beat 8 and are compared for exact equality, so the curve may
// depend on the song position but not on anything left over from an earlier run.
TEST (SgProc, ChaosRepeatsFromTheSameBeat)
{
    std::vector<float> first;
    for (int take = 0; take < 2; ++take)
    {
        ProcRig rig (procStep::chaos);
        rig.jumpTo (8.0);
        std::vector<float> values;
        for (int i = 0; i < 500; ++i)
        {
            rig.play();
            values.push_back (rig.curve()[0]);
        }
        if (take == 0)
            first = values;
        else
            EXPECT_EQ (values, first);
    }
}

TEST (SgProc, DelayGivesBackWhatCameInBefore)
{
    ProcRig rig (procStep::delay);
    // ProcRig keeps no reference to the nodes it creates for its sources. The stored link is an
    // index into rig.nodes, which leads back to them.
    auto& mixer = *rig.nodes[static_cast<std::size_t> (rig.node.SG_PROPS.SGC_P[sgc::mixer])];
    auto& knob = *rig.nodes[static_cast<std::size_t> (rig.node.SG_PROPS.CONNECTED_TO_PARENT_SG)];
    mixer.SG_PROPS.SG_GUI_POS_CURRENT_IN = 1.0f; // only the delayed sound; 0.6 x 2 s
    int sample = 0;
    // The loop stops at 20032 samples, well before the delay of 1.2 s, or 52920 samples, is over.
    // Nothing has come through yet, so the output is still 0 and not 0.3.
    for (; sample < 20000; sample += sliceSamples)
        rig.play();
    EXPECT_EQ (rig.curve()[0], 0.0f);

    setValue (rig, knob, 1.0f);
    const int changed = sample;
    // The old 0.3 comes out first and the new value, 0.6 * 1.0 = 0.6, only 52920 samples after the
    // change. A limit of 0.59 waits for the second and cannot be met by the first.
    for (; rig.curve()[sliceSamples - 1] < 0.59f; sample += sliceSamples)
        rig.play();
    EXPECT_NEAR (sample - changed, 52920, 2 * sliceSamples);
}

// Silence looks like a source at rest. The plan made during it must not put the node to sleep for
// good, as the sound returns without a new plan or the dirty flag.
TEST (SgProc, InputIsHeardAgainAfterSilence)
{
    for (const int step : { procStep::input, procStep::inputLevel, procStep::subInput })
    {
        ProcRig rig (step);
        rig.left.fill (0.0f);
        rig.right.fill (0.0f);
        rig.play();
        rig.plan();
        rig.play();
        const auto silent = rig.curve()[5];
        rig.left.fill (0.8f);
        rig.play();
        EXPECT_GT (rig.curve()[5], silent + 0.1f) << "step " << step;
    }
}

// A clock triggers each half of a bar, and the held node takes over the knob's value at these
// moments alone. At 2 s a bar, the second trigger comes after 44100 samples, about 689 slices.
TEST (SgProc, HoldsWhatATriggerFinds)
{
    SgRig rig;
    auto& clock = rig.add (sgMode::play, 0);
    clock.SG_PROPS.SG_GENERATES_PAXE_TRIGS = true;
    clock.SG_PROPS.setComponent (sgc::sync, 2.0f / 9.0f);
    clock.SG_PROPS.setComponent (sgc::rate, 7.0f / 24.0f);
    rig.addParameterOf (clock);
    auto& knob = rig.add (sgMode::follow, 1);
    auto& held = rig.add (sgMode::follow, 0);
    rig.follow (held, knob);
    held.SG_PROPS.setComponent (sgc::proc, static_cast<float> (procStep::holdOnTrigger) / procStep::last);
    rig.drive (held, sgc::other, 1.0f / 13.0f); // each half of a bar
    const auto& curve = rig.processorOf (rig.addParameterOf (held));

    rig.play(); // the bar's first sample triggers
    setValue (rig, knob, 0.8f);
    for (int i = 0; i < 100; ++i)
        rig.play();
    // The plan may now let the knob sleep, but its 0.8 must still be there when the next trigger
    // asks for it.
    rig.plan(); // the knob has come to rest
    rig.play();
    EXPECT_EQ (curve[0], 0.0f);
    // 102 slices have been played so far. With 700 more the total is 802, which is past the
    // trigger at 689 and short of the next one at about 1378.
    for (int i = 0; i < 700; ++i)
        rig.play();
    EXPECT_NEAR (curve[0], 0.8f, 1.0e-6f);
}

TEST (SgFollow, ShapesBendTheValue)
{
    struct Case
    {
        const char* name;
        PAXE_SHAPE_Store shape;
        // What is_in_out_fast_process() answers for this shape. Two of the cases below have 0,
        // although one of them is a plain line that is merely shifted.
        int kind;
        float at; // 0.3
    };
    auto shifted = lineOf (0.0f, 1.0f);
    shifted.ST = 0.25f;
    // The values follow from x = 0.3. "line" gives 0.2 + 0.4 * 0.3 = 0.32, "knee" has fallen from
    // 1 by 0.05 / 0.75 to 0.9333, and "shifted" reads the ramp at 0.3 + 0.25 = 0.55. "step" is
    // asked exactly at its vertical edge, where the upper value counts.
    const Case cases[]{
        { "rising", lineOf (0.0f, 1.0f), 1, 0.3f },
        { "falling", lineOf (1.0f, 0.0f), 2, 0.7f },
        { "to the middle", lineOf (0.0f, 0.5f), 3, 0.15f },
        { "low", lineOf (0.0f, 0.0f), 4, 0.0f },
        { "high", lineOf (1.0f, 1.0f), 5, 1.0f },
        { "middle", lineOf (0.5f, 0.5f), 6, 0.5f },
        { "line", lineOf (0.2f, 0.6f), 7, 0.32f },
        { "knee", shapeOf ({ { 0, 0, 0.5f, 0.5f, 0.25f, 1 }, { 0.25f, 1, 0.5f, 0.5f, 1, 0 } }), 8, 0.9333333f },
        { "step",
          shapeOf ({ { 0, 0.1f, 0.5f, 0.5f, 0.3f, 0.1f },
                     { 0.3f, 0.1f, 0.5f, 0.5f, 0.3f, 0.9f },
                     { 0.3f, 0.9f, 0.5f, 0.5f, 1, 0.9f } }),
          9, 0.9f },
        { "knee at the end", shapeOf ({ { 0, 0, 0.5f, 0.5f, 1, 0.5f }, { 1, 0.5f, 0.5f, 0.5f, 1, 1 } }), 0, 0.15f },
        { "shifted", shifted, 0, 0.55f },
    };
    // Each shape is tried on a knob that stands still and on a node that follows a moving ramp,
    // since the two may be calculated in different ways.
    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        SgRig rig;
        auto& knob = rig.add (sgMode::follow);
        knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.3f;
        giveShape (knob, c.shape);
        const auto& standing = rig.addParameterOf (knob);

        auto& ramp = rig.add (sgMode::play, 1);
        auto& moved = rig.add (sgMode::follow);
        SgRig::follow (moved, ramp);
        giveShape (moved, c.shape);
        const auto& moving = rig.addParameterOf (moved);

        rig.play();
        rig.play();
        EXPECT_EQ (knob.is_in_out_fast_process(), c.kind);
        EXPECT_NEAR (rig.processorOf (standing)[0], c.at, 1.0e-6f);

        for (std::size_t i = 0; i < sliceSamples; ++i)
        {
            // The reference repeats by hand what the node has to do: add the shape's shift, wrap
            // the place into 0 to 1 and look the shape up there.
            const auto x = rig.processorOf (ramp)[i] + c.shape.ST;
            const auto y = c.shape.get_value_at_X_Position (x - std::floor (x), fast_Bezier::shared());
            ASSERT_NEAR (rig.processorOf (moving)[i], y, 1.0e-5f);
        }
    }
}

TEST (SgFollow, SlidesTakeTheirTime)
{
    SgRig rig;
    auto& knob = rig.add (sgMode::follow);
    knob.SG_PROPS.setComponent (sgc::up, 0.5f); // half a second for the whole way
    // Halving the setting divides the time by 16, so 0.25 stands for 22050 / 16, or about 1378
    // samples.
    knob.SG_PROPS.setComponent (sgc::down, 0.25f);
    const auto& curve = rig.processorOf (rig.addParameterOf (knob));
    rig.play();

    const auto samplesTo = [&] (float target)
    {
        setValue (rig, knob, target);
        int samples = 0;
        // Waits until the target is met exactly. A slide that only came close would keep this loop
        // running for ever.
        for (float before = curve[sliceSamples - 1]; before != target; samples += sliceSamples)
        {
            rig.play();
            // Going up, no sample may gain more than 1 / 22050 over the one before it. A falling
            // curve always passes here, and its speed is checked by the number of samples alone.
            for (std::size_t i = 0; i < sliceSamples; before = curve[i++])
                EXPECT_LE (curve[i] - before, 1.0f / 22050.0f + 1.0e-7f);
        }
        return samples;
    };
    EXPECT_NEAR (samplesTo (1.0f), 22050, 2 * sliceSamples);
    EXPECT_NEAR (samplesTo (0.0f), 22050 / 16, 2 * sliceSamples);
}

TEST (SgFollow, InertiaOvershootsAndComesToRest)
{
    SgRig rig;
    auto& knob = rig.add (sgMode::follow);
    for (const auto component : { sgc::up, sgc::down, sgc::inertia })
        knob.SG_PROPS.setComponent (component, 0.4f);
    const auto& curve = rig.processorOf (rig.addParameterOf (knob));
    rig.play();
    setValue (rig, knob, 0.5f);

    float highest = 0.0f;
    int slices = 0;
    do
    {
        rig.play();
        // There are about 689 slices of 64 samples in a second at 44100 Hz, so the loop gives up
        // after a minute. Otherwise it ends when the processor reports that its curve no longer
        // varies.
        highest = std::max (highest, curve[0]);
    } while (curve.varies && ++slices < 60 * 689);
    EXPECT_GT (highest, 0.51f);
    // Exact, because a knob that has settled must stand on its value and not merely near it.
    EXPECT_EQ (curve[0], 0.5f);
    EXPECT_LT (slices, 60 * 689) << "still moving after a minute";
}

TEST (SgFollow, AJumpDownIsSpreadOverTheSlice)
{
    for (const int count : { 64, 20 })
    {
        SgRig rig;
        auto& knob = rig.add (sgMode::follow);
        knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.9f;
        const auto& curve = rig.processorOf (rig.addParameterOf (knob));
        rig.play (count);
        setValue (rig, knob, 0.4f);
        rig.play (count);
        for (int i = 0; i < count; ++i)
            EXPECT_NEAR (curve[static_cast<std::size_t> (i)],
                         0.9f - 0.5f * static_cast<float> (i) / static_cast<float> (count), 1.0e-5f);
        rig.play (count);
        EXPECT_EQ (curve[0], 0.4f);
        setValue (rig, knob, 0.9f);
        rig.play (count);
        EXPECT_EQ (curve[0], 0.9f);
    }
}

TEST (SgFollow, RangeAndOffsetScaleTheCurve)
{
    SgRig rig;
    auto& knob = rig.add (sgMode::follow);
    knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.9f;
    rig.drive (knob, sgc::range, 0.5f);
    rig.drive (knob, sgc::offset, 0.3f);
    const auto& curve = rig.processorOf (rig.addParameterOf (knob));
    rig.play();
    rig.play();
    // The range turns 0.9 into 0.45. At this range the offset of 0.3 adds only half of itself,
    // 0.15, which makes 0.6.
    EXPECT_NEAR (curve[0], 0.6f, 1.0e-6f);
}

TEST (SgFollow, RateIsTakenOverInTheUnitOfTheNode)
{
    SgRig rig;
    auto& bars = rig.add (sgMode::follow, 1);
    auto& seconds = rig.add (sgMode::follow);
    bars.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.5f; // a quarter of a bar: 0.5 s
    bars.SG_PROPS.setComponent (sgc::sync, static_cast<float> (syncStep::bar) / syncStep::last);
    seconds.SG_PROPS.setComponent (sgc::sync, static_cast<float> (syncStep::seconds) / syncStep::last);
    SgRig::follow (seconds, bars);
    const auto& curve = rig.processorOf (rig.addParameterOf (seconds));
    rig.play();
    rig.play();
    // Turns the value back into seconds. The result has to be about 0.4998, because a plain 0.5
    // would mean 0.5009 s on this scale, far outside the tolerance.
    EXPECT_NEAR (std::pow (curve[0], 4.0f) * 7.999f + 0.001f, 0.5f, 1.0e-5f);
}

TEST (SgPlan, NodesAtRestSleepAndWakeUpInTime)
{
    SgRig rig;
    auto& knob = rig.add (sgMode::follow);
    const auto& curve = rig.processorOf (rig.addParameterOf (knob));
    rig.play();
    EXPECT_FALSE (rig.plan());

    // The effect is off while its knob moves.
    rig.activeEffects = { false };
    rig.plan();
    // Written without the dirty flag, so it is the plan made after the effect is switched on again
    // that has to bring the new value in.
    knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.8f;
    rig.play();
    rig.activeEffects = { true };
    rig.plan();
    rig.play();
    EXPECT_EQ (curve[0], 0.8f);
}

TEST (SgPlan, SteadyPlayAllocatesNothing)
{
    SgRig rig;
    auto& sweep = rig.add (sgMode::play);
    // One node for each processing step, with playing and following nodes in turn. A second shape
    // is added so that the moving morph has something to mix.
    for (int step = 0; step <= procStep::last; ++step)
    {
        auto& node = rig.add (step % 2 == 0 ? sgMode::play : sgMode::follow);
        node.SG_LFO_SHAPE.push_back (
            shapeOf ({ { 0.0f, 0.0f, 0.2f, 0.9f, 0.3f, 1.0f }, { 0.3f, 1.0f, 0.5f, 0.5f, 1.0f, 0.0f } }));
        node.Update_Morph();
        node.SG_PROPS.setComponent (sgc::proc, static_cast<float> (step) / procStep::last);
        for (const auto component : { sgc::morph, sgc::other, sgc::mixer, sgc::rate })
            node.SG_PROPS.SGC_P[component] = sweep.SG_PROPS.ID_SG;
        rig.addParameterOf (node);
    }
    // Lets buffers and states that are set up on first use settle before the allocations are
    // counted.
    for (int i = 0; i < 100; ++i)
        rig.play();

    const auto before = testing_dsp::allocations();
    for (int i = 0; i < 2000; ++i)
    {
        // Planning is part of steady play, so both kinds of plan run within the counted stretch,
        // as do slices of different lengths.
        if (i % 100 == 0)
            rig.plan (i % 200 == 0);
        rig.play (1 + i % sliceSamples);
    }
    EXPECT_EQ (testing_dsp::allocations(), before);
}

TEST (SgTree, LinksInACycleEndSomewhere)
{
    SgRig rig;
    auto& a = rig.add (sgMode::follow);
    auto& b = rig.add (sgMode::follow);
    SgRig::follow (a, b);
    SgRig::follow (b, a);
    // Two more links that lead nowhere useful: a node that morphs by itself and an ID beyond the
    // nodes of this rig.
    a.SG_PROPS.SGC_P[sgc::morph] = a.SG_PROPS.ID_SG;
    b.SG_PROPS.SGC_P[sgc::other] = 600;
    const auto& curve = rig.processorOf (rig.addParameterOf (a));
    EXPECT_EQ (rig.processors.size(), 2u);
    b.SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.7f;
    rig.play();
    rig.plan();
    rig.play();
    // The value of b arrives although b follows a in turn, so the way back is cut and b uses its
    // own value.
    EXPECT_EQ (curve[0], 0.7f);
}

TEST (SgTree, WhatTheEditorSetsStaysInForce)
{
    SgRig rig;
    auto& knob = rig.add (sgMode::follow);
    knob.SG_PROPS.SG_GUI_POS_CURRENT_IN = 1.0f;
    knob.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::range] = 0.0f; // left alone, a range does nothing
    const auto& parameter = rig.addParameterOf (knob);
    rig.play();
    EXPECT_EQ (rig.processorOf (parameter)[0], 1.0f);

    // From here on the rig also reports to the editor through rig.update, whose "in" is the value
    // before range and offset.
    rig.open = { 0, 0, 0 };
    knob.SG_PROPS.setComponent (sgc::offset, 0.2f);
    knob.SG_PROPS.setComponent (sgc::range, 0.5f);
    rig.dirty = true;
    rig.play();
    rig.play();
    // 1.0 * 0.5 plus half of the offset, 0.1.
    EXPECT_NEAR (rig.processorOf (parameter)[0], 0.6f, 1.0e-6f);
    EXPECT_TRUE (rig.update.updated);
    EXPECT_EQ (rig.update.in, 1.0f);
    EXPECT_EQ (knob.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::range], 0.5f);

    rig.open = {};
    // Closing the view and building new processors must not bring back the untouched state. The
    // processor is looked up again after this, as the old one may be gone.
    rig.build();
    rig.play();
    rig.play();
    EXPECT_NEAR (rig.processorOf (parameter)[0], 0.6f, 1.0e-6f);
}
