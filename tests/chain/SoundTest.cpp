/*
 * Plays sound through a whole chain and compares the outcome with the input, with silence or with
 * another run. A runner keeps its state between calls, so sounds played one after the other are
 * one continuing song, and a test that needs a clean start makes a new runner. Controls are set by
 * name. Where the chain must not touch the sound the difference has to be exactly zero; elsewhere
 * a small bound allows for rounding or for a change too faint to matter.
 */
#include "tests/chain/ChainRunner.h"

#include <algorithm>
#include <gtest/gtest.h>
#include <span>

using Stereo = ChainRunner::Stereo;

namespace
{
constexpr size_t afterStart = 2400; // the slots' fade-in is over

/** Everything on, so that each control has something to work on. */
void makeBusy (ChainRunner& runner)
{
    for (const auto* name : { "Filter On", "Ladder On", "Punch On" })
        runner.set (name, 1.0f);
    // Mostly middle positions, away from the 0, 0.3 and 1 that EveryControlIsHeard tries. Where
    // one coincides, as Loop Refresh at 0.3, the other two still make a change.
    for (const auto& [name, value] : std::vector<std::pair<const char*, float>>{ { "Dirt", 0.5f },
                                                                                 { "Crush", 0.4f },
                                                                                 { "Loop Mix", 0.5f },
                                                                                 { "Loop Refresh", 0.3f },
                                                                                 { "Filter Cutoff", 0.6f },
                                                                                 { "Filter Drive", 0.4f },
                                                                                 { "Filter Amount", 0.7f },
                                                                                 { "Volume Morph", 0.5f },
                                                                                 { "Volume Range", 0.7f },
                                                                                 { "Pitch Morph", 1.0f } })
        runner.set (name, value);
}

// Takes the sound by value, so the caller's input stays as it was for the comparison. The runner
// is a reference and moves on in the song.
Stereo played (ChainRunner& runner, Stereo sound)
{
    runner.play (sound);
    return sound;
}
} // namespace

TEST (ChainSound, InitLeavesTheInputAsItIs)
{
    ChainRunner runner;
    const auto input = ChainRunner::music (1.0);
    EXPECT_EQ (difference (input, played (runner, input)), 0.0);
}

TEST (ChainSound, EveryControlIsHeard)
{
    const auto input = ChainRunner::music (1.0);
    ChainRunner busy;
    makeBusy (busy);
    const auto reference = played (busy, input);

    // The busy chain only supplies the names here; the trials run on chains of their own.
    for (auto& sg : busy.chain.sg_list)
    {
        const auto& props = sg->SG_PROPS;
        const std::string name (props.SG_NAME.view());
        const auto isShownOnly = name.starts_with ("Scope");
        // A control with a negative number has no place in the host's list. The scope's controls
        // change the picture and not the sound.
        if (props.SG_VPG[PAXE_VPG_VST] < 0 || isShownOnly)
            continue;

        double change = 0.0;
        // The largest change of the three counts, since one value may equal the busy setting. Each
        // trial needs a fresh runner, or the tails of the last one would pass for a change.
        for (const auto value : { 0.0f, 0.3f, 1.0f })
        {
            ChainRunner runner;
            makeBusy (runner);
            runner.set (name, value);
            change = std::max (change, difference (reference, played (runner, input)));
        }
        EXPECT_GT (change, 0.004) << name;
    }
}

TEST (ChainSound, ControlsTurnedBackRestoreTheInput)
{
    ChainRunner runner;
    const auto input = ChainRunner::music (1.0);
    std::vector<float> before;
    // Takes the positions of all nodes, including those that makeBusy() doesn't name.
    for (auto& sg : runner.chain.sg_list)
        before.push_back (sg->SG_PROPS.SG_GUI_POS_CURRENT_IN);

    makeBusy (runner);
    // Without an audible change first, the return to the input would prove nothing.
    EXPECT_GT (difference (input, played (runner, input)), 0.05);

    for (size_t i = 0; i < before.size(); ++i)
        runner.chain.sg_list[i]->SG_PROPS.SG_GUI_POS_CURRENT_IN = before[i];
    // The positions were written straight into the nodes and not through set(), so the flag is
    // raised by hand.
    runner.chain.order_dirty = true;
    // One second for the tails to die away; only the next one is measured.
    played (runner, input);
    EXPECT_LT (difference (input, played (runner, input)), 1.0e-6);
}

TEST (ChainSound, ATouchOfDriveIsNoLouder)
{
    const auto levelAt = [] (float drive)
    {
        ChainRunner runner;
        runner.set ("Filter On", 1.0f);
        runner.set ("Filter Drive", drive);
        const auto sound = played (runner, ChainRunner::music (0.5));
        // The difference from silence of the same length serves as the level.
        return difference (sound, ChainRunner::Stereo{ std::vector<float> (sound.left.size()),
                                                       std::vector<float> (sound.left.size()) });
    };
    // Compares a drive of 0.01 with none. The level may move by a tenth either way, so a jump at
    // the first touch fails.
    EXPECT_NEAR (levelAt (0.01f) / levelAt (0.0f), 1.0, 0.1);
}

TEST (ChainSound, FullDirtLeavesAPauseSoft)
{
    Stereo hum; // as a recording's noise, at -70 dBFS
    for (int i = 0; i < 48000; ++i)
        hum.left.push_back (0.0003f * std::sin (0.03f * static_cast<float> (i)));
    hum.right = hum.left;

    ChainRunner runner;
    runner.set ("Dirt", 1.0f);
    // Allows the hum to grow about 33 times, from 0.0003 to 0.01. The left side is enough, as both
    // are the same.
    EXPECT_LT (std::ranges::max (played (runner, hum).left), 0.01f); // music comes out at 0.1
}

TEST (ChainSound, PunchBeginsAtItsLevel)
{
    Stereo tone;
    for (int i = 0; i < 48000; ++i)
        tone.left.push_back (0.2f * std::sin (0.03f * static_cast<float> (i)));
    tone.right = tone.left;
    // The highest sample from one position up to, but not including, another.
    const auto peak = [] (const Stereo& sound, size_t from, size_t to)
    { return std::ranges::max (std::span (sound.left).subspan (from, to - from)); };

    ChainRunner runner;
    played (runner, tone);
    runner.set ("Punch On", 1.0f);
    const auto heard = played (runner, tone);
    // Punch comes on in the middle of a song here. The first half of the sound may be at most a
    // quarter louder than the second, which rules out a burst at the switch.
    EXPECT_LT (peak (heard, 0, 24000), 1.25f * peak (heard, 24000, 48000));

    // The opposite case: with Punch on from the start, the first 2400 samples must already have
    // nearly the full level, so there may be no slow fade-in.
    ChainRunner fresh;
    fresh.set ("Punch On", 1.0f);
    const auto song = played (fresh, tone);
    EXPECT_GT (peak (song, 0, 2400), 0.8f * peak (song, 24000, 48000)) << "it was on before the song began";
}

TEST (ChainSound, TheRangeTakesTheVolumeShapeAway)
{
    const auto input = ChainRunner::music (1.0);
    const auto change = [&] (float range)
    {
        ChainRunner runner;
        runner.set ("Volume Morph", 1.0f);
        runner.set ("Volume Range", range);
        return difference (input, played (runner, input), afterStart);
    };
    // Shows that the shape is heard at full range. Otherwise the exact zero below could come from
    // a control that does nothing.
    EXPECT_GT (change (1.0f), 0.02);
    EXPECT_EQ (change (0.0f), 0.0);
}

TEST (ChainSound, AnEffectSwitchedOnMovesInStepWithTheSong)
{
    const auto endOfSong = [] (float filterFromStart)
    {
        ChainRunner runner;
        for (const auto& [name, value] : std::vector<std::pair<const char*, float>>{ { "Filter On", filterFromStart },
                                                                                     { "Filter Cutoff", 0.3f },
                                                                                     { "Filter Amount", 0.9f },
                                                                                     { "Filter Morph", 0.333f } })
            runner.set (name, value);
        played (runner, ChainRunner::music (0.8));
        // In one run the filter has been on all along, in the other it starts here, 0.8 seconds
        // in. The short piece after it is thrown away to let the switch settle. If the filter's
        // movement began at the switch and not with the song, the last 0.9 seconds would differ.
        runner.set ("Filter On", 1.0f);
        played (runner, ChainRunner::music (0.05));
        return played (runner, ChainRunner::music (0.9));
    };
    EXPECT_LT (difference (endOfSong (1.0f), endOfSong (0.0f)), 1.0e-4);
}

TEST (ChainSound, TheScopeRestsWhileNobodyLooks)
{
    ChainRunner runner;
    // A reference into the node, so it changes as the chain plays, while resting below is a copy.
    const auto& sweep = runner.chain.get_SG (0, 37, 0, 0)->SG_PROPS.SG_PHASE;
    played (runner, ChainRunner::music (1.0)); // everything runs at first
    const auto resting = sweep;
    played (runner, ChainRunner::music (0.25));
    EXPECT_EQ (sweep, resting);

    runner.context.editorOpen = true;
    played (runner, ChainRunner::music (0.25));
    // 1.0 + 0.25 + 0.25 seconds have been played. The phase must stand where the song is and not
    // go on from where it rested: with a bar of 2 seconds that would be 0.75.
    EXPECT_NEAR (sweep, 1.5 / runner.context.barSeconds, 1.0e-4) << "in step with the song";
}

TEST (ChainSound, AStoppedHostHearsItsInputWhateverIsSet)
{
    ChainRunner runner;
    makeBusy (runner);
    // Either of these two alone would change the sound if the chain still worked on it.
    runner.set ("Output", 0.2f);
    runner.set ("Phase Invert", 1.0f);
    runner.stopped = true;

    const auto input = ChainRunner::music (0.2);
    EXPECT_EQ (difference (input, played (runner, input)), 0.0);
    EXPECT_TRUE (runner.context.followTransport) << "the host's play state must count";
}

TEST (ChainSound, AnySliceAndAnyTempoStayFinite)
{
    ChainRunner runner;
    makeBusy (runner);
    // All twelve pairs go through the same runner, so whatever one of them spoils is carried into
    // the next.
    for (const auto bpm : { 120.0, 0.0, 999.0, std::numeric_limits<double>::quiet_NaN() })
        for (const auto numerator : { 4, 0, 1000 })
        {
            runner.context.bpm = bpm;
            runner.context.numerator = numerator;
            auto sound = ChainRunner::music (0.011); // ends in a short slice
            sound.left.front() = std::numeric_limits<float>::infinity();
            runner.play (sound);
            EXPECT_GT (runner.context.barSeconds, 0.0);
        }

    // Clean music after all that. An infinity or NaN stuck in a filter or a delay would come out
    // here.
    const auto sound = played (runner, ChainRunner::music (0.5));
    for (const auto sample : sound.left)
        ASSERT_TRUE (std::isfinite (sample));
    // Silence is finite too, so the chain must also still play.
    EXPECT_GT (
        difference (sound, Stereo{ std::vector<float> (sound.left.size()), std::vector<float> (sound.left.size()) }),
        0.01);
}
