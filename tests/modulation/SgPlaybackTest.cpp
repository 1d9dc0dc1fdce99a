/*
 * Tests the timing of playing nodes: the length of a cycle, its place in the song, the triggers it
 * sends and the envelope of a held note. Nodes get a sync and a rate, both stored as 0 to 1, and
 * the rig's context supplies tempo, song position and notes. play() renders a slice and moves the
 * song position on, so an expected phase has to be taken before the call. Periods are measured
 * from the rendered curve itself, not asked of the node.
 */
#include "SgRig.h"
#include "tables/BarMultiples.h"

#include <cmath>
#include <gtest/gtest.h>

namespace
{
SG& addPlaying (SgRig& rig, int sync, float rate)
{
    auto& node = rig.add (sgMode::play);
    node.SG_PROPS.setComponent (sgc::sync, static_cast<float> (sync) / syncStep::last);
    node.SG_PROPS.setComponent (sgc::rate, rate);
    return node;
}

// The rate that means exactly one bar when the sync is set to bars.
constexpr float oneBar = 7.0f / 24.0f;

// Works for negative numbers as well, as floor rounds down: -0.625 becomes 0.375, which is the
// place in the bar during a count-in.
double fraction (double x) { return x - std::floor (x); }

/** How far apart two places on a circle of length 1 are. */
double apart (double a, double b)
{
    const auto d = fraction (a - b);
    return std::min (d, 1.0 - d);
}

/** Seconds between two falls of a rising ramp, the first of them skipped. */
double periodOf (SgRig& rig, const SG& parameter)
{
    const auto& curve = rig.processorOf (parameter);
    std::vector<std::int64_t> falls;
    float before = 0.0f;
    for (std::int64_t sample = 0; falls.size() < 3;)
    {
        rig.play();
        for (std::size_t i = 0; i < sliceSamples; ++i, ++sample)
        {
            if (curve[i] < before - 0.3f)
                falls.push_back (sample);
            before = curve[i];
        }
    }
    return static_cast<double> (falls[2] - falls[1]) / rig.context.sampleRate;
}
} // namespace

TEST (SgPlayback, CycleLastsWhatSyncAndRateSay)
{
    struct Case
    {
        const char* name;
        int sync;
        float rate;
        int numerator;
        double sampleRate;
        double seconds;
    };
    // Bars follow from the tempo: 3 beats at 120 take 1.5 s. The scale in seconds is steep, so 0.5
    // gives 0.5^4 * 7.999 + 0.001 = 0.5009375 s. Note 69 has 440 Hz, and a cycle lasts eight of
    // its periods, 8 / 440 = 1 / 55 s.
    for (const auto& c : { Case{ "one bar of 4/4", syncStep::bar, oneBar, 4, 44100.0, 2.0 },
                           Case{ "one bar of 3/4", syncStep::bar, oneBar, 3, 44100.0, 1.5 },
                           Case{ "an eighth of a bar", syncStep::bar, 16.0f / 24.0f, 4, 48000.0, 0.25 },
                           Case{ "seconds", syncStep::seconds, 0.5f, 4, 44100.0, 0.5009375 },
                           Case{ "seconds at another sample rate", syncStep::seconds, 0.5f, 4, 96000.0, 0.5009375 },
                           Case{ "free", 0, 0.0f, 4, 44100.0, 0.001 },
                           Case{ "note", syncStep::note, 69.0f / 127.0f, 4, 44100.0, 1.0 / 55.0 } })
    {
        SCOPED_TRACE (c.name);
        SgRig rig;
        rig.context.sampleRate = c.sampleRate;
        rig.setTempo (120.0, c.numerator);
        const auto& parameter = rig.addParameterOf (addPlaying (rig, c.sync, c.rate));
        // Falls are found on whole samples, so the measured period can be off by one.
        EXPECT_NEAR (periodOf (rig, parameter), c.seconds, 1.01 / c.sampleRate);
    }
}

TEST (SgPlayback, RateAndSyncTakeEffectWhilePlaying)
{
    SgRig rig;
    auto& node = addPlaying (rig, syncStep::bar, oneBar);
    const auto& parameter = rig.addParameterOf (node);
    EXPECT_NEAR (periodOf (rig, parameter), 2.0, 1.0e-4);

    // Neither change rebuilds anything, so the running node has to pick them up by itself. This
    // rate stands for half a bar.
    node.SG_PROPS.setComponent (sgc::rate, 10.0f / 24.0f);
    EXPECT_NEAR (periodOf (rig, parameter), 1.0, 1.0e-4);

    node.SG_PROPS.setComponent (sgc::sync, static_cast<float> (syncStep::seconds) / syncStep::last);
    node.SG_PROPS.setComponent (sgc::rate, 0.5f);
    EXPECT_NEAR (periodOf (rig, parameter), 0.5009375, 5.0e-5);
    EXPECT_EQ (node.SG_PROPS.SG_SYNC, syncStep::seconds);
}

TEST (SgPlayback, BarsStayInStepWithTheSong)
{
    // A shape at double speed must fall into step at double the song's phase.
    for (const float speed : { 1.0f, 2.0f })
        for (const int numerator : { 4, 3 })
        {
            SgRig rig;
            rig.setTempo (120.0, numerator);
            auto& node = addPlaying (rig, syncStep::bar, oneBar);
            // The speed belongs to the shape, not to the node, and multiplies the song's phase:
            // beat 1 of 4 lies at 0.25, or at 0.5 at double speed.
            node.SG_LFO_SHAPE.front().SP = speed;
            node.Update_Morph();
            const auto& parameter = rig.addParameterOf (node);
            const auto& curve = rig.processorOf (parameter);

            const auto expectInStep = [&] (const char* when, double seconds)
            {
                SCOPED_TRACE (when);
                rig.play(); // in which a jump downwards is softened
                for (double played = 0.0; played < seconds; played += sliceSamples / rig.context.sampleRate)
                {
                    // Taken before play() moves the position on, since curve[0] belongs to the
                    // start of the slice.
                    const auto phase = rig.context.ppqPosition / numerator * static_cast<double> (speed);
                    rig.play();
                    ASSERT_LT (apart (static_cast<double> (curve[0]), phase), 1.0e-5);
                }
            };

            // Starts ahead of the first bar, so the phase has to be right for negative positions
            // too. The long run shows that small errors do not add up.
            rig.context.ppqPosition = -2.5;
            expectInStep ("after the count-in and some minutes", 200.0);
            rig.jumpTo (37.3);
            expectInStep ("after a seek", 1.0);
            rig.jumpTo (4.0);
            expectInStep ("after a loop", 1.0);
            rig.setTempo (93.0, numerator);
            expectInStep ("after a tempo change", 10.0);
        }
}

TEST (SgPlayback, EachSliceContinuesTheLast)
{
    SgRig rig;
    auto& node = addPlaying (rig, syncStep::seconds, 0.3f);
    // Both ends of the shape lie at 0.2. The curve therefore has no jump where the cycle wraps,
    // and nothing is softened that could spoil the exact comparison.
    node.SG_LFO_SHAPE.front().segments = { { 0.0f, 0.2f, 0.8f, 0.1f, 0.5f, 0.9f },
                                           { 0.5f, 0.9f, 0.1f, 0.7f, 1.0f, 0.2f } };
    node.SG_LFO_SHAPE.front().ST = 0.7f;
    node.Update_Morph();
    const auto& parameter = rig.addParameterOf (node);

    float next = -1.0f;
    for (int i = 0; i < 3000; ++i)
    {
        const int count = 1 + (i * 37) % sliceSamples;
        rig.play (count);
        const auto& curve = rig.processorOf (parameter);
        ASSERT_TRUE (i == 0 || curve[0] == next) << "slice " << i;
        // The processor writes one value more than was asked for, the one with which the next
        // slice has to begin. At full length this is the entry at index sliceSamples, so the
        // buffer must have room for it.
        next = curve[static_cast<std::size_t> (count)];
    }
}

TEST (SgPlayback, StandsAtTheStartWhileTheSongStands)
{
    SgRig rig;
    const auto& synced = rig.addParameterOf (addPlaying (rig, syncStep::bar, oneBar));
    const auto& midiShot = rig.addParameterOf (addPlaying (rig, syncStep::midiShot, oneBar));
    rig.context.ppqPosition = 1.0;
    rig.play();
    EXPECT_NEAR (rig.processorOf (synced)[0], 0.25f, 1.0e-6f);

    rig.context.playing = false;
    rig.jumpTo (0.0);
    // The first slice may still be on its way down from 0.25. The second has to stand at 0 and say
    // that it does not vary.
    rig.play();
    rig.play();
    EXPECT_FALSE (rig.processorOf (synced).varies);
    EXPECT_EQ (rig.processorOf (synced)[0], 0.0f);
    // A midiShot node does not return to the start with the song.
    EXPECT_GT (rig.processorOf (midiShot)[0], 0.25f);
}

TEST (SgPlayback, TriggersMarkTheDivisionsOfTheBar)
{
    SgRig rig;
    auto& node = addPlaying (rig, syncStep::bar, oneBar);
    node.SG_PROPS.SG_GENERATES_PAXE_TRIGS = true;
    node.SG_PROPS.SG_GRID_X = 5;
    node.SG_LFO_SHAPE.front().segments = { { 0.0f, 0.0f, 0.5f, 0.5f, 0.41f, 1.0f },
                                           { 0.41f, 1.0f, 0.5f, 0.5f, 1.0f, 0.0f } };
    node.Update_Morph();
    rig.addParameterOf (node);

    std::array<int, 14> seen{};
    std::vector<int> cells, segments; // where they begin
    std::uint32_t summary = 0;
    // One bar of 2 s at 44100 Hz has 88200 samples. Slices of 64 and 17 samples take turns, and
    // the last one is cut so that no trigger of the next bar is counted.
    for (int sample = 0; sample < 88200;)
    {
        const int count = std::min (sample % 3 == 0 ? 64 : 17, 88200 - sample); // triggers must survive every length
        rig.play (count);
        for (int i = 0; i < count; ++i)
        {
            // A word per sample, with a bit for each kind of trigger. Bits can be set together, so
            // they are counted one by one.
            const auto bits = rig.triggers.words[static_cast<std::size_t> (i)];
            for (std::size_t bit = 0; bit < seen.size(); ++bit)
                seen[bit] += (bits >> bit) & 1 ? 1 : 0;
            if ((bits & SG_Triggers::newCell) != 0)
                cells.push_back (sample + i);
            if ((bits & SG_Triggers::newSegment) != 0)
                segments.push_back (sample + i);
        }
        summary |= rig.triggers.summary();
        sample += count;
    }
    // Indexed by bit, with the five cells of the grid in last place. The summary must agree with
    // these counts: 0x3ffd has bits 0 to 13 set except bit 1, the one that is never seen here.
    const std::array<int, 14> expected{ 2, 0, 2, 3, 4, 6, 8, 12, 16, 24, 32, 48, 64, 5 };
    EXPECT_EQ (seen, expected);
    EXPECT_EQ (summary, 0x3ffdu);
    for (std::size_t i = 0; i < cells.size(); ++i)
        EXPECT_NEAR (cells[i], 17640.0 * static_cast<double> (i), 1.0);
    EXPECT_NEAR (segments.back(), 0.41 * 88200.0, 1.0);
}

TEST (SgPlayback, RetimeFollowsTheOtherNodesShape)
{
    SgRig rig;
    auto& node = addPlaying (rig, syncStep::bar, oneBar);
    auto& groove = addPlaying (rig, syncStep::bar, oneBar);
    node.SG_PROPS.SGC_P[sgc::other] = groove.SG_PROPS.ID_SG;
    // This step reads the node's shape at the place the other node's curve gives. At beat 1 the
    // phase is 0.25, the backward ramp turns it into 0.75, and the node's own ramp leaves it
    // there.
    node.SG_PROPS.setComponent (sgc::proc, 21.0f / 47.0f);
    groove.SG_LFO_SHAPE.front().segments.front() = { 0.0f, 1.0f, 0.5f, 0.5f, 1.0f, 0.0f }; // plays it backwards
    groove.Update_Morph();
    const auto& parameter = rig.addParameterOf (node);

    rig.context.ppqPosition = 1.0;
    rig.play();
    EXPECT_NEAR (rig.processorOf (parameter)[0], 0.75f, 1.0e-5f);
    // Time runs backwards through the shape, so the curve must fall.
    EXPECT_LT (rig.processorOf (parameter)[10], rig.processorOf (parameter)[0]);
}

TEST (SgPlayback, EnvelopeFollowsTheHeldNote)
{
    SgRig rig;
    auto& node = rig.add (sgMode::envelope);
    rig.drive (node, sgc::attack, 0.2f); // 52 ms
    rig.drive (node, sgc::sustain, 0.5f);
    const auto& parameter = rig.addParameterOf (node);
    // Plays on from where the last call stopped, so the calls below form one continuous story. The
    // result is the first sample of the last slice played.
    const auto valueAfter = [&] (double seconds)
    {
        for (double t = 0.0; t < seconds; t += sliceSamples / rig.context.sampleRate)
            rig.play();
        return rig.processorOf (parameter)[0];
    };

    EXPECT_EQ (valueAfter (0.01), 0.0f);
    rig.context.heldNote = 60;
    // 30 ms lie within the attack of 52 ms, so the envelope must be part of the way up.
    const auto rising = valueAfter (0.03);
    EXPECT_GT (rising, 0.3f);
    EXPECT_LT (rising, 0.95f);
    EXPECT_NEAR (valueAfter (2.0), 0.5f, 0.02f);
    // A held note of -1 means that no key is down. The release has to end at exactly 0.
    rig.context.heldNote = -1;
    EXPECT_EQ (valueAfter (2.0), 0.0f);
}

TEST (SgSync, LengthsAndRates)
{
    struct Case
    {
        int sync;
        float rate;
        double seconds; // in a bar of 2 s
    };
    // Both directions are checked with the same pairs. In bars a higher rate is shorter: from four
    // bars, 8 s, down to a sixteenth of a bar, 0.125 s.
    for (const auto& c : { Case{ 0, 0.0f, 0.001 }, Case{ 0, 1.0f, 8.0 }, Case{ syncStep::bar, 0.0f, 8.0 },
                           Case{ syncStep::bar, 1.0f, 0.125 }, Case{ syncStep::note, 69.0f / 127.0f, 8.0 / 440.0 } })
    {
        EXPECT_NEAR (SYNC_Translate_01_to_Real_Second (c.rate, c.sync, 2.0), c.seconds, 1.0e-6);
        EXPECT_NEAR (SYNC_Translate_Real_Second_to_01 (c.seconds, c.sync, 2.0), c.rate, 1.0e-5f);
    }
    // A midiShot runs the other way round from a free rate: 0 is the longest time and 1 the
    // shortest.
    EXPECT_NEAR (SYNC_Translate_01_to_Real_Second (0.0f, syncStep::midiShot, 2.0), 8.0, 1.0e-9);
    EXPECT_NEAR (SYNC_Translate_01_to_Real_Second (1.0f, syncStep::midiShot, 2.0), 0.001, 1.0e-9);
    EXPECT_EQ (SYNC_Translate_Real_Second_to_01 (2.0, syncStep::midiShot, 2.0), oneBar); // looked for among the bars
    EXPECT_EQ (SYNC_Translate_Real_Second_to_01 (2.0 * 3.5, syncStep::bar, 2.0), 0.0f);  // between two: the longer one
    // Each multiple and its stored inverse have to belong together, so an entry added to one table
    // needs its partner in the other.
    for (std::size_t i = 0; i < mult_values.size(); ++i)
        EXPECT_DOUBLE_EQ (mult_values[i] * mult_values_INV[i], 1.0);
}
