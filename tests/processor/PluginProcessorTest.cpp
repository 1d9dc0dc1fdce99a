/*
 * Tests the whole processor as a host and a window see it: layouts, block lengths, sample rates,
 * song starts and pauses, renders, saved state, MIDI and the message bus. Processor is a fixture
 * without effect slots, for the plain signal path, while Song has all slots and a transport that
 * it moves along with the sound. Many sound tests play a stretch under two conditions and compare
 * the samples, or watch the largest step between neighbours for clicks. File work runs apart from
 * the audio, so tests that depend on it call files.finishAll() and then play a block.
 */
#include "chain/SettingMessages.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "modulation/ShapeMessages.h"
#include "tables/Preferences.h"
#include "tables/UserFolders.h"
#include "tests/dsp/Allocations.h"
#include "tests/processor/Instance.h"
#include <gtest/gtest.h>
#include <thread>

namespace
{
struct Processor : testing::Test, Instance
{
};

/** An instance with all its slots, and a host that plays a song to it. */
struct Song
{
    using Knobs = std::vector<std::pair<juce::String, float>>;
    using Sound = std::function<float (int sample)>;

    // The transport and the knobs are set before the first block, so that block already has them.
    // Knob values run from 0 to 1. With isRender false the processor works as in live playback.
    explicit Song (const Knobs& knobs, bool isRender = true)
    {
        processor.setPlayHead (&host);
        processor.setNonRealtime (isRender);
        processor.prepareToPlay (rate, 512);
        set (knobs);
    }
    ~Song() { processor.setPlayHead (nullptr); }

    // A name that fits no parameter is passed over without an error, so a misspelt knob leaves its
    // test with the default.
    void set (const Knobs& knobs)
    {
        for (auto* parameter : processor.getParameters())
            for (const auto& [name, value] : knobs)
                if (parameter->getName (100) == name)
                    parameter->setValue (value);
    }

    /** Plays a sound from a sample of the song on and returns what comes out on the left. */
    std::vector<float> play (int from, int length, const Sound& sound, int blockLength = 512)
    {
        // Blocks are played whole, so a length that isn't a multiple of blockLength is rounded up:
        // 1000 in blocks of 512 returns 1024 samples.
        std::vector<float> heard;
        juce::AudioBuffer<float> block (2, blockLength);
        juce::MidiBuffer midi;
        host.position.setIsPlaying (true);
        for (int start = 0; start < length; start += blockLength)
        {
            host.position.setTimeInSamples (from + start);
            // The sound counts from the beginning of this call and not from the song's, so the
            // same input can be played at two places.
            for (int i = 0; i < blockLength; ++i)
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (channel, i, sound (start + i));
            processor.processBlock (block, midi);
            heard.insert (heard.end(), block.getReadPointer (0), block.getReadPointer (0) + blockLength);
        }
        return heard;
    }

    /** The song stands where it is, and nothing comes in. */
    void pause (int blocks)
    {
        juce::AudioBuffer<float> block (2, 512);
        juce::MidiBuffer midi;
        // The transport keeps the place of the last block played and just stops; the next play()
        // starts it again.
        host.position.setIsPlaying (false);
        for (; blocks > 0; --blocks)
        {
            block.clear();
            processor.processBlock (block, midi);
        }
    }

    PlayHead host;
    PAXEAudioProcessor processor;
};

float steady (int) { return 0.5f; }
float tone (int sample) { return 0.5f * std::sin (0.05f * static_cast<float> (sample)); }
float silence (int) { return 0.0f; }

float loudest (const std::vector<float>& sound)
{
    // The element is picked by its size without the sign, so -0.6 beats 0.5. The sound must not be
    // empty, as the iterator is read at once.
    return std::abs (*std::ranges::max_element (sound, {}, [] (float sample) { return std::abs (sample); }));
}

/** What the window sends when it shows the sound behind the volume shape. */
CommandList scopePlaced()
{
    CommandList list;
    list.push_back (std::make_unique<COMMAND_POST> (named (ScopePlaced{ { 0, 0, 0, 255, 172 } })));
    return list;
}
} // namespace

TEST_F (Processor, AcceptsMonoAndStereoOnly)
{
    using Set = juce::AudioChannelSet;
    const auto accepts = [&] (const Set& in, const Set& out) {
        return processor.isBusesLayoutSupported ({ { in }, { out } });
    };
    EXPECT_TRUE (accepts (Set::mono(), Set::mono()));
    EXPECT_TRUE (accepts (Set::mono(), Set::stereo()));
    EXPECT_TRUE (accepts (Set::stereo(), Set::stereo()));
    EXPECT_FALSE (accepts (Set::stereo(), Set::mono()));
    EXPECT_FALSE (accepts (Set::quadraphonic(), Set::quadraphonic()));
    EXPECT_FALSE (accepts (Set::disabled(), Set::stereo()));
}

TEST (FirstStart, BuildsTheUsersFolders)
{
    // The folder has to go before the processor is made, as the constructor is what builds it.
    // This deletes whatever the folder held, presets included.
    const auto maker = userFolders::_get_path_QOLT();
    maker.deleteRecursively();
    const PAXEAudioProcessor processor;
    for (const auto* folder : { "Shapes/LFO", "QOLT Calyth Pro/Preferences/MESHMOD", "QOLT Calyth Pro/Presets",
                                "QOLT Calyth Pro/Updates", "QOLT Calyth Pro/AI Training/TRAINING DATA" })
        EXPECT_TRUE (maker.getChildFile (folder).isDirectory()) << folder;
    EXPECT_TRUE (processor.browser.helpShown) << "a newcomer knows no abbreviation";
}

TEST (SteadyPlayback, NeitherTakesNorFreesMemoryWhateverMoves)
{
    constexpr int length = 512;
    enum class Shown
    {
        nothing,
        window,
        shapeEditor
    };
    // Runs without a window, with one that shows the scope, and with the volume's shape open as
    // well, since what the engine sends to a window could take memory too.
    for (const auto shown : { Shown::nothing, Shown::window, Shown::shapeEditor })
    {
        const auto hasWindow = shown != Shown::nothing;
        SCOPED_TRACE (static_cast<int> (shown));
        PAXEAudioProcessor processor; // with all its slots
        PlayHead host;
        host.position.setIsPlaying (true);
        processor.setPlayHead (&host);
        processor.setNonRealtime (true); // the engine's clock runs with the sound
        processor.prepareToPlay (rate, length);
        processor.files.finishAll(); // a first start also installs the factory presets

        std::optional<EditorLink> window;
        auto showsScope = false;
        if (hasWindow)
        {
            window.emplace (processor);
            window->execute = [&] (const CommandList& batch)
            {
                // The flag proves that the scope was really running; otherwise a count of zero
                // would say nothing about that path.
                for (const auto& message : batch)
                    showsScope |= message->id == command::visualiserData;
            };
            processor.greetEditor();
            auto scope = scopePlaced();
            if (shown == Shown::shapeEditor)
                scope.push_back (std::make_unique<COMMAND_POST> (
                    named (shapeMessage::OpenNodeEditor{ .node = { 0, 34, 0 } }))); // the volume's shape
            processor.editorToEngine.send (scope);
        }

        juce::AudioBuffer<float> block (2, length);
        juce::MidiBuffer midi;
        int blocks = 0;
        const auto play = [&] (int count)
        {
            long taken = 0;
            // blocks counts on through both calls, so the song and the knobs don't jump between
            // the warm-up and the measured part.
            for (const auto end = blocks + count; blocks < end; ++blocks)
            {
                host.position.setTimeInSamples (blocks * length);
                for (int i = 0; i < length; ++i)
                    for (int channel = 0; channel < 2; ++channel)
                        block.setSample (channel, i, std::sin (0.05f * static_cast<float> (i)));
                // Each parameter swings over its full range from 0 to 1 at a speed set by its
                // index, so that many combinations come up.
                for (auto* parameter : processor.getParameters())
                    parameter->setValue (
                        0.5f
                        + 0.5f * std::sin (0.01f * static_cast<float> (blocks * (7 + parameter->getParameterIndex()))));

                const auto before = testing_dsp::allocations();
                processor.processBlock (block, midi);
                taken += testing_dsp::allocations() - before;
                if (window.has_value())
                    window->tick();
            }
            return taken;
        };
        // The first 1000 blocks, about 12 seconds, may still take memory; the 2000 after them may
        // not.
        play (1000);
        EXPECT_EQ (play (2000), 0);
        EXPECT_EQ (showsScope, hasWindow);
        processor.setPlayHead (nullptr);
    }
}

TEST (NewInstance, PassesItsFirstSecond)
{
    for (const auto hostRate : { 44100.0, 48000.0, 96000.0 })
    {
        PAXEAudioProcessor processor; // with all its slots, as hosts make one for each job
        processor.prepareToPlay (hostRate, 512);
        juce::Random random (1);
        juce::AudioBuffer<float> block (2, 512), input (2, 512);
        juce::MidiBuffer midi;
        for (int start = 0; start < static_cast<int> (hostRate); start += 512)
        {
            for (int channel = 0; channel < 2; ++channel)
                for (int i = 0; i < 512; ++i)
                    input.setSample (channel, i, random.nextFloat() - 0.5f);
            // The output overwrites the block, so the input is kept apart for the comparison. With
            // the default knobs the sound must pass within 1e-6, from the very first sample on.
            block.makeCopyOf (input);
            processor.processBlock (block, midi);
            for (int channel = 0; channel < 2; ++channel)
                for (int i = 0; i < 512; ++i)
                    ASSERT_NEAR (block.getSample (channel, i), input.getSample (channel, i), 1e-6f) << start + i;
        }
    }
}

TEST_F (Processor, BlockLengthIsNotHeard)
{
    // Blocks of 64 are the measure. The others are the shortest there is, one that isn't a
    // multiple of 64 and one far longer than the 512 announced to prepareToPlay; the samples must
    // be equal, with no tolerance.
    const auto expected = play (0.5f, 8192 * 3, 64);
    for (const auto block : { 1, 130, 8192 })
    {
        Instance other;
        EXPECT_EQ (other.play (0.5f, 8192 * 3, block), expected) << block;
    }
    juce::AudioBuffer<float> empty (2, 0);
    juce::MidiBuffer midi;
    processor.processBlock (empty, midi);
}

TEST_F (Processor, LowRatesCountAs44100)
{
    const auto expected = play (1.0f, 22050, 512);
    // NaN is in the list because every ordered comparison with it is false: a check such as rate <
    // 44100 alone would let it through.
    for (const auto low : { 22050.0, 0.0, std::numeric_limits<double>::quiet_NaN() })
    {
        Instance other;
        other.processor.prepareToPlay (low, 512);
        EXPECT_EQ (other.play (1.0f, 22050, 512), expected) << low;
    }
}

TEST_F (Processor, NothingNotFiniteGetsIn)
{
    for (const auto value : { std::numeric_limits<float>::quiet_NaN(), std::numeric_limits<float>::infinity() })
        for (const auto sample : play (value, 512, 128))
            ASSERT_EQ (sample, 0.0f);
}

TEST_F (Processor, StoppedTransportCountsOnceTheWindowHasDrivenTheEngine)
{
    PlayHead host; // stands still
    processor.setPlayHead (&host);
    Window window (processor);
    // 8192 samples are about 186 ms, enough for an InputLevel to come; the last line reads it
    // without a check for null. Older messages are cleared first so that find() can't return one
    // of them.
    const auto showsStopped = [&]
    {
        window.received.clear();
        play (0.5f, 8192, 512);
        EXPECT_TRUE (window.link.tick());
        return window.find<viewMessage::InputLevel>()->isStopped;
    };
    EXPECT_FALSE (showsStopped());

    // With the last block over a second old, tick() returns false and the window drives the
    // engine; from then on the stopped transport counts.
    loseHost();
    EXPECT_FALSE (window.link.tick());
    EXPECT_TRUE (showsStopped());
    for (const auto sample : play (0.5f, 8192, 512))
        ASSERT_GT (sample, 0.2f) << "the plain input stays";
    processor.setPlayHead (nullptr);
}

TEST (Render, GoesOnWhereItPaused)
{
    PAXEAudioProcessor processor;
    processor.setNonRealtime (true);
    processor.prepareToPlay (rate, 512);
    Window window (processor);
    for (auto* parameter : processor.getParameters())
        if (parameter->getName (100) == "Output")
            parameter->setValue (0.0f);

    juce::AudioBuffer<float> block (2, 512);
    juce::MidiBuffer midi;
    // A hundred blocks with the output at zero come first; the check below reads the 101st, which
    // follows the gap.
    for (int i = 0; i <= 100; ++i)
    {
        if (i == 100)
        {
            // Puts the last block five seconds back without the releaseResources() that loseHost()
            // calls. In a render such a gap must count as a wait and not as a stop, so the tick
            // may not bring the plain input back.
            processor.lastBlockMs = processor.lastBlockMs - 5000; // the host waits for another plug-in
            window.link.tick();
        }
        for (int channel = 0; channel < 2; ++channel)
            juce::FloatVectorOperations::fill (block.getWritePointer (channel), 0.5f, 512);
        processor.processBlock (block, midi);
    }
    EXPECT_LT (block.getMagnitude (0, 512), 1e-4f) << "the plain input, as after a stop";
}

TEST (Render, SoundsLikeAFirstOneAfterAChangeOfTheSampleRate)
{
    constexpr int length = 100 * 512;
    const Song::Knobs knobs{ { "Filter On", 0.8f }, { "Filter Amount", 0.8f }, { "Crush", 0.8f } }; // steps, too
    Song used (knobs), fresh (knobs);
    used.play (0, length, tone);
    // Both are prepared twice; the one difference is that used has played 100 blocks at the old
    // rate. Anything it kept from them would make the exact comparison fail.
    for (auto* song : { &used, &fresh })
        song->processor.prepareToPlay (2.0 * rate, 512);
    EXPECT_TRUE (used.play (2 * length, length, tone) == fresh.play (2 * length, length, tone));
}

TEST (Bypass, FadesToThePlainInputAndBack)
{
    PAXEAudioProcessor processor;
    // One channel comes in and two go out, so only the left is filled, and reading the right one
    // below shows that the plain input reaches both.
    processor.setPlayConfigDetails (1, 2, rate, 512); // a mono track
    processor.setNonRealtime (true);
    processor.prepareToPlay (rate, 512);
    for (auto* parameter : processor.getParameters())
    {
        if (parameter->getName (100) == "Output")
            parameter->setValue (0.4f);
        if (parameter->getName (100) == "Ladder On")
            parameter->setValue (1.0f);
    }

    juce::AudioBuffer<float> block (2, 512);
    juce::MidiBuffer midi;
    float last = 0.0f, steepest = 0.0f;
    const auto play = [&] (int blocks, bool bypassed)
    {
        for (int i = 0; i < blocks; ++i)
        {
            block.clear();
            juce::FloatVectorOperations::fill (block.getWritePointer (0), 0.5f, 512);
            bypassed ? processor.processBlockBypassed (block, midi) : processor.processBlock (block, midi);
            // std::exchange hands back the previous sample while it stores this one, so steps
            // across block borders count as well.
            for (int sample = 0; sample < 512; ++sample)
                steepest = std::max (steepest, std::abs (block.getSample (1, sample)
                                                         - std::exchange (last, block.getSample (1, sample))));
        }
        return last;
    };
    const auto wet = play (100, false);
    EXPECT_LT (wet, 0.4f);
    // The steps of the start don't count. From here on a hard switch between 0.5 and less than 0.4
    // would be a step of more than 0.1, ten times the limit.
    steepest = 0.0f;
    EXPECT_EQ (play (10, true), 0.5f);
    EXPECT_EQ (block.getSample (0, 511), 0.5f);
    EXPECT_NEAR (play (50, false), wet, 1e-4f);
    EXPECT_LT (steepest, 0.01f) << "a click";
    // One bypassed block lasts 11.6 ms, too short for the fade to end, so the effect has to come
    // back from halfway.
    play (1, true);
    EXPECT_NEAR (play (50, false), wet, 1e-4f);
    EXPECT_LT (steepest, 0.01f) << "a click: back while the effect still faded out";
}

TEST (RestoredState, SoundsAtOnceWithoutAClick)
{
    PAXEAudioProcessor processor;
    processor.setNonRealtime (true);
    processor.prepareToPlay (rate, 512);
    auto& output = **std::ranges::find (processor.getParameters(), juce::String ("Output"),
                                        [] (auto* parameter) { return parameter->getName (100); });

    juce::AudioBuffer<float> block (2, 512);
    juce::MidiBuffer midi;
    float last = 0.5f, steepest = 0.0f;
    const auto play = [&] (int blocks)
    {
        for (int i = 0; i < blocks; ++i)
        {
            for (int channel = 0; channel < 2; ++channel)
                juce::FloatVectorOperations::fill (block.getWritePointer (channel), 0.5f, 512);
            processor.processBlock (block, midi);
            for (int sample = 0; sample < 512; ++sample)
                steepest = std::max (steepest, std::abs (block.getSample (0, sample)
                                                         - std::exchange (last, block.getSample (0, sample))));
        }
    };
    // With the default knobs 0.5 comes out as 0.5, and that state is saved as loud. The output
    // then has ten blocks to get down to exactly zero.
    play (10);
    juce::MemoryBlock loud;
    processor.getStateInformation (loud);
    output.setValue (0.0f);
    play (10);
    ASSERT_EQ (last, 0.0f);

    // Only the restore is measured. By sample 256 the output must have risen from 0 to exactly
    // 0.5, yet in steps under 0.01, so the rise has to take more than 50 samples.
    steepest = 0.0f;
    processor.setStateInformation (loud.getData(), static_cast<int> (loud.getSize()));
    play (1);
    EXPECT_EQ (block.getSample (0, 256), 0.5f);
    EXPECT_LT (steepest, 0.01f);
}

TEST_F (Processor, TwoSoundsThatComeAtOnceLeaveNoClick)
{
    auto last = play (0.0f, 512, 64).back();
    for (const auto& [value, length] : { std::pair{ 1.0f, 64 }, std::pair{ 0.0f, 512 } })
    {
        // Announces a jump in the sound before it comes. The second follows 64 samples after the
        // first; at less than 0.01 a sample the output can't have got past 0.64 by then, so the
        // first change is still under way.
        processor.soundChangesAtOnce();
        for (const auto sample : play (value, length, 64))
            ASSERT_LT (std::abs (sample - std::exchange (last, sample)), 0.01f);
    }
}

TEST (StartUp, EasesTheEffectInButNotInARender)
{
    for (const auto renders : { false, true })
    {
        PAXEAudioProcessor processor;
        processor.setNonRealtime (renders);
        processor.prepareToPlay (rate, 512);
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == "Output")
                parameter->setValue (0.4f);

        juce::AudioBuffer<float> block (2, 512);
        juce::MidiBuffer midi;
        for (int i = 0; i < 9; ++i) // a tenth of a second
        {
            juce::FloatVectorOperations::fill (block.getWritePointer (0), 0.5f, 512);
            juce::FloatVectorOperations::fill (block.getWritePointer (1), 0.5f, 512);
            processor.processBlock (block, midi);
        }
        // After 9 blocks, or 104 ms, a render must already have its full effect, which lies below
        // 0.4. Live playback is still on its way there from the plain 0.5.
        EXPECT_EQ (block.getSample (0, 511) < 0.4f, renders);
    }
}

TEST (SongStart, HasNoTickOfThePlainInput)
{
    Song song ({ { "Output", 0.0f } });
    EXPECT_LT (loudest (song.play (0, 5120, steady)), 1e-4f) << "a new instance";
    for (const auto blocks : { 3, 50 }) // while the effect still fades out, and after that
    {
        song.pause (blocks);
        EXPECT_LT (loudest (song.play (0, 5120, steady)), 1e-4f) << blocks;
    }
}

TEST (SongStart, HasAtOnceWhatWasSwitchedOnWhileItStood)
{
    // The cosine starts at its peak, 0.5, so a start that comes late or fades in differs from the
    // very first sample on.
    const auto attack = [] (int sample) { return 0.5f * std::cos (0.5f * static_cast<float> (sample)); };
    for (const auto& knobs :
         { Song::Knobs{ { "Filter On", 1.0f }, { "Filter Cutoff", 0.2f } },
           Song::Knobs{ { "Ladder On", 1.0f }, { "Filter Cutoff", 0.2f } }, Song::Knobs{ { "Loop Mix", 1.0f } },
           Song::Knobs{ { "Crush", 0.8f } }, Song::Knobs{ { "Dirt", 0.8f } } })
    {
        Song fresh (knobs), song ({});
        song.play (0, 5120, attack);
        song.pause (50);
        song.set (knobs);
        // The first pause lets the engine come to rest with the old knobs; this one gives it
        // blocks in which to take up the new ones while the song stands.
        song.pause (50);
        const auto expected = fresh.play (0, 512, attack), heard = song.play (0, 512, attack);
        for (size_t i = 0; i < heard.size(); ++i)
            ASSERT_NEAR (heard[i], expected[i], 0.001f) << knobs.front().first << " at " << i;
    }
}

TEST (SongStart, BringsNoLoopOfWhatWasPlayedBefore)
{
    constexpr int length = 100 * 512;
    Song song ({ { "Loop Mix", 1.0f }, { "Quvex Center Note", 0.1f } }); // the lower the note, the longer the loop
    ASSERT_GT (loudest (song.play (0, length, tone)), 0.2f);
    song.pause (50);
    // Silence goes in, so anything heard would come from a loop kept from before the pause.
    EXPECT_LT (loudest (song.play (0, length, silence)), 1e-4f);
}

TEST (SongStart, PlaysTheLoopsNoteOfItsPlace)
{
    const Song::Knobs knobs{ { "Loop Mix", 1.0f },
                             { "Loop Refresh", 1.0f },
                             { "Pitch Morph", 1.0f },
                             { "Pitch Range", 1.0f },
                             { "Scale", 0.35f } };  // its notes hold
    // At 120 beats a minute a sixteenth is 5512.5 samples, so one begins at 14 * 5512.5 = 77175,
    // 825 samples before this place.
    constexpr int place = 78000, length = 40 * 512; // soon after a sixteenth
    Song used (knobs), fresh (knobs);
    used.play (0, length, tone);
    // One instance gets to the place by a jump after a pause, the other starts there. The note has
    // to follow from the place and not from what was played.
    used.pause (50);
    const auto expected = fresh.play (place, length, tone), heard = used.play (place, length, tone);
    for (size_t i = 0; i < heard.size(); ++i)
        ASSERT_NEAR (heard[i], expected[i], 0.001f) << i;
}

TEST (SongStart, SoundsLikeTheSamePlaceInASongThatRuns)
{
    Song song ({ { "Volume Morph", 1.0f } });
    // A bar of four beats at 120 lasts 88200 samples; 88192 is the last border of a 64-sample
    // block before that, 1378 * 64.
    constexpr int bar = 88192, beginning = 256, block = 64;
    const auto whole = song.play (0, bar, steady, block);
    // Gives the first block border after a sample: 1000 becomes 1000 / 64 * 64 + 64 = 1024.
    // Stretches that begin there line up with the blocks of the whole bar.
    const auto after = [&] (auto sample) { return static_cast<int> (sample - whole.begin()) / block * block + block; };
    const auto loud = after (std::ranges::max_element (whole)), quiet = after (std::ranges::min_element (whole));
    ASSERT_GT (whole[static_cast<size_t> (loud)], whole[static_cast<size_t> (quiet)] + 0.4f) << "it chops";
    // Stopping where it is loud and starting where it is quiet, and the other way round, puts the
    // two levels far apart, so a level carried over the pause would show.
    for (const auto& [stop, start] : { std::pair (loud, quiet), std::pair (quiet, loud) })
    {
        song.play (0, stop + block, steady, block);
        song.pause (20);
        const auto heard = song.play (start, beginning, steady, block);
        for (size_t i = 0; i < heard.size(); ++i)
            ASSERT_NEAR (heard[i], whole[static_cast<size_t> (start) + i], 0.01f) << i;
    }
}

TEST (LiveSong, GoesOnAfterABlockThatComesLate)
{
    const auto play = [] (bool isLate)
    {
        Song song ({ { "Ladder On", 1.0f },
                     { "Filter Cutoff", 0.5f },
                     { "Loop Mix", 0.5f },
                     { "Loop Trigger", 0.5f },
                     { "Pitch Rate", 0.6f },
                     { "Pitch Morph", 0.5f },
                     { "Scale", 0.35f } }, // its notes hold
                   false);
        std::vector<float> heard;
        for (int start = 0; start < 100 * 512; start += 512)
        {
            if (isLate && (start == 512 || start == 50 * 512))
            {
                // Moves the engine's clock on by 200 ms, as if the second and the 51st block came
                // that much late.
                song.processor.clock.startBlock (true);
                song.processor.clock.advance (200.0);
            }
            // The host tells 0 and then 412, although 512 samples have passed: the song began 100
            // samples into the first block. The tone still counts from start, so the input has no
            // gap.
            const auto place = std::max (0, start - 100); // it begins within the first block
            const auto block = song.play (place, 512, [start] (int i) { return tone (start + i); });
            heard.insert (heard.end(), block.begin(), block.end());
        }
        return heard;
    };
    const auto expected = play (false), late = play (true);
    for (size_t i = 0; i < expected.size(); ++i)
        ASSERT_NEAR (late[i], expected[i], 1e-4f) << i;
}

TEST (LiveSong, KeepsItsShapesInPlaceWhileTheHostIsAway)
{
    constexpr int block = 64, before = 100 * block, after = 1000;
    const Song::Knobs chopped{ { "Volume Morph", 1.0f } };
    const auto whole = Song (chopped, false).play (0, before + 16 * block, steady, block);

    Song song (chopped, false);
    song.play (0, before, steady, block);
    for (int tick = 0; tick < 60; ++tick) // the window drives the engine
    {
        // Makes the last block look two seconds old on each pass, so that the host counts as away
        // when the engine is driven without it.
        song.processor.lastBlockMs = song.processor.lastBlockMs - 2000;
        song.processor.driveWithoutHost();
    }
    // The clock goes three seconds further while the song has not moved. The next block follows
    // right after the last one played, so the chops have to go on as in the unbroken run.
    song.processor.clock.startBlock (true);
    song.processor.clock.advance (3000.0);
    const auto heard = song.play (before, 16 * block, steady, block);
    for (size_t i = 0; i < after; ++i)
        ASSERT_NEAR (heard[i], whole[before + i], 0.01f) << i;
}

TEST (SongPosition, WaitsUntilTheHostHasReachedTheStart)
{
    juce::AudioPlayHead::PositionInfo host; // tells beats and no time
    host.setIsPlaying (true);
    host.setPpqPosition (0.0);
    // The second argument of jumpedFrom() is how many milliseconds of sound went by since the
    // other position. Ten have passed here and the song has not moved, so a start that is told
    // again counts as a new one.
    const auto start = SongPosition::fromHost (host, rate);
    EXPECT_TRUE (start.jumpedFrom (start, 10.0)) << "it begins with the last of these";
    // Without a tempo from the host 120 counts: 0.02 beats are 10 ms, just what went by.
    host.setPpqPosition (0.02);
    EXPECT_FALSE (SongPosition::fromHost (host, rate).jumpedFrom (start, 10.0));

    host.setPpqPosition (-0.02); // as Ardour before it exports
    const auto before = SongPosition::fromHost (host, rate);
    EXPECT_TRUE (start.jumpedFrom (before, 10.0)) << "the samples that went by are none of the song's";

    const auto next = start.later (441, rate); // 10 ms
    EXPECT_FALSE (next.jumpedFrom (start, 10.0));
    EXPECT_TRUE (next.jumpedFrom (start, 12.0)) << "the song began in the middle of the block";
}

TEST (SongPosition, FillsInWhatTheHostDoesNotTell)
{
    // A position that lacks the tempo, and one whose tempo is nonsense.
    juce::AudioPlayHead::PositionInfo told;
    told.setTimeInSamples (44100);
    // A tempo of 0 can't be used, so 120 takes its place, and 44100 samples, one second, make two
    // beats.
    told.setBpm (0.0);
    auto position = SongPosition::fromHost (told, rate);
    EXPECT_EQ (position.bpm, 120.0);
    EXPECT_EQ (position.beats, 2.0);
}

TEST (SongPosition, AdvancesShiftsAndJumps)
{
    SongPosition position;
    position.samples = 44100;
    position.seconds = 1.0;
    position.bpm = 60.0;
    position.beats = 7.0; // a song whose tempo changed before this place
    // Half a second at 60 is half a beat, added to the 7 that the position holds. Worked out from
    // the time alone it would be 1.5.
    EXPECT_DOUBLE_EQ (position.later (22050, rate).beats, 7.5);
    EXPECT_EQ (position.later (22050, rate).samples, 66150);

    // The beat offset: sixteen steps around none.
    EXPECT_DOUBLE_EQ (position.shifted (0.5f, rate).beats, 7.0);
    EXPECT_DOUBLE_EQ (position.shifted (0.0f, rate).beats, 9.0);
    // Over the knob's range the shift runs from two beats forward to two back. The shift back
    // comes out with sixteen beats on top: 7 + 16 - 2 = 21.
    EXPECT_DOUBLE_EQ (position.shifted (1.0f, rate).beats, 7.0 + 16.0 - 2.0);

    // A block is 11.6 ms. Moving on by one block is normal; 2048 samples are four blocks, too far
    // for the time of one.
    constexpr auto blockMs = 1000.0 * 512 / rate;
    auto next = position.later (512, rate);
    EXPECT_FALSE (next.jumpedFrom (position, blockMs));
    EXPECT_TRUE (position.jumpedFrom (next, blockMs)) << "backwards";
    EXPECT_TRUE (position.later (2048, rate).jumpedFrom (position, blockMs)) << "forwards";
    next.playing = true;
    EXPECT_TRUE (next.jumpedFrom (position, blockMs)) << "started";
}

//======================================================================================================================

TEST_F (Processor, SavesAndRestoresItsState)
{
    processor.editorHeight = 321;
    juce::MemoryBlock block;
    processor.getStateInformation (block);
    ASSERT_GT (block.getSize(), 9u);
    // The block holds a mark of four bytes, the text's length as a little-endian number of four
    // bytes, the text and a closing zero. That makes 9 bytes besides the text.
    const auto* bytes = static_cast<const char*> (block.getData());
    EXPECT_EQ (std::string (bytes, 4), "VC2!");
    EXPECT_EQ (juce::ByteOrder::littleEndianInt (bytes + 4), block.getSize() - 9);
    EXPECT_EQ (bytes[block.getSize() - 1], 0);

    const auto unchanged = [&]
    {
        juce::MemoryBlock now;
        processor.getStateInformation (now);
        return now == block;
    };
    processor.setStateInformation (block.getData(), static_cast<int> (block.getSize()));
    EXPECT_TRUE (unchanged());

    // Damaged blocks change nothing.
    for (int length = 0; length < static_cast<int> (block.getSize()); length += 97)
    {
        // Once the cut lies behind the header, the header still tells the full length while fewer
        // bytes are handed over.
        processor.setStateInformation (block.getData(), length);
        ASSERT_TRUE (unchanged()) << length;
    }
    juce::Random random (1);
    for (int i = 0; i < 50; ++i)
    {
        juce::MemoryBlock noise (static_cast<size_t> (random.nextInt (300)));
        random.fillBitsRandomly (noise.getData(), noise.getSize());
        processor.setStateInformation (noise.getData(), static_cast<int> (noise.getSize()));
    }
    // Unlike the noise, this block has a proper header and well-formed XML, but just one empty
    // element, so the content has to be looked at too.
    juce::MemoryBlock other;
    juce::AudioProcessor::copyXmlToBinary (juce::XmlElement ("DFX"), other);
    processor.setStateInformation (other.getData(), static_cast<int> (other.getSize()));
    EXPECT_TRUE (unchanged());
}

TEST_F (Processor, AProjectKeepsItsOwnScope)
{
    const auto scopeOf = [] (PAXEAudioProcessor& p)
    {
        return *std::ranges::find_if (p.getParameters(),
                                      [] (const auto* parameter) { return parameter->getName (100) == "Scope In"; });
    };
    EXPECT_EQ (scopeOf (processor)->getValue(), 1.0f) << "the sound is there at once";

    // A value of 0 isn't written: projects from before it was on by default hold the same.
    scopeOf (processor)->setValueNotifyingHost (0.0f);
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    // A new instance has this knob at 1, so restoring has to turn a value that the project lacks
    // to 0 instead of leaving the default.
    PAXEAudioProcessor other;
    other.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    EXPECT_EQ (scopeOf (other)->getValue(), 0.0f);
}

TEST_F (Processor, NotesOnChannelTwoLoadPresets)
{
    const auto presets = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets();
    const auto good = presets.getChildFile ("=C3 Good.txt"), broken = presets.getChildFile ("=D3 Broken.txt");
    juce::XmlElement root ("PRESET");
    processor.chain.getPresetContent().fill_XML_PAXE_PRESET (root, 0, false);
    ASSERT_TRUE (Engine_FX_Chain::Save_QOLT_Preset (root, processor.chain.preset.device_name, good, { "Good", "A" }));
    broken.replaceWithText ("no preset at all");
    processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    for (int pass = 0; pass < 2; ++pass) // the setting, then the table that it asks for
    {
        processor.files.finishAll();
        play (0.0f, 64, 64);
    }

    const auto nameAfter = [&] (int channel, int note)
    {
        juce::AudioBuffer<float> block (2, 64);
        block.clear();
        juce::MidiBuffer midi;
        midi.addEvent (juce::MidiMessage::noteOn (channel, note, juce::uint8{ 100 }), 10);
        processor.processBlock (block, midi);
        // The name is read right after the block, so the preset has to load within it.
        return processor.chain.preset.name;
    };
    const auto before = processor.chain.preset.name;
    EXPECT_EQ (nameAfter (1, 60), before);
    EXPECT_EQ (nameAfter (2, 62), before) << "a preset that didn't load gives no name";
    // The name comes from the file, key included, and not from the "Good" given when it was saved.
    EXPECT_EQ (nameAfter (2, 60), "=C3 Good");

    // The setting and the files outlast this instance and could reach the tests that follow.
    processor.set_QOLT_Preference (preference::midiLoadsPresets, false, {});
    good.deleteFile();
    broken.deleteFile();
}

TEST_F (Processor, NotesTurnTheNoteKnobUnlessTheUserSwitchesItOff)
{
    const auto& parameters = processor.getParameters();
    auto* knob = *std::ranges::find_if (parameters, [] (auto* p) { return p->getName (100) == "Quvex Center Note"; });
    const auto turnedBy = [&] (int note, bool isOn)
    {
        // No block is played between the setting and the note, so the setting must be in force
        // within the block that brings the note.
        processor.set_QOLT_Preference (preference::midiToNote, isOn, {});
        processor.files.finishAll();
        juce::AudioBuffer<float> block (2, 64);
        block.clear();
        juce::MidiBuffer midi;
        midi.addEvent (juce::MidiMessage::noteOn (1, note, juce::uint8{ 100 }), 10);
        processor.processBlock (block, midi);
        return knob->getValue();
    };
    const auto low = turnedBy (40, true);
    EXPECT_EQ (turnedBy (80, false), low);
    EXPECT_GT (turnedBy (80, true), low);
}

TEST (OfflineRender, DependsOnNeitherBlockLengthNorAPosition)
{
    const auto render = [] (int length, bool hasPosition = true)
    {
        PAXEAudioProcessor processor;
        PlayHead host;
        processor.setPlayHead (hasPosition ? &host : nullptr);
        processor.setNonRealtime (true);
        processor.prepareToPlay (rate, length);
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100).contains ("Morph") || parameter->getName (100) == "Dirt")
                parameter->setValue (0.8f);

        std::vector<float> heard;
        juce::AudioBuffer<float> block (2, length);
        juce::MidiBuffer midi;
        for (int start = 0; start < 131072; start += length)
        {
            host.position.setTimeInSamples (start);
            host.position.setIsPlaying (true);
            for (int i = 0; i < length; ++i)
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (channel, i, 0.5f * std::sin (0.03f * static_cast<float> (start + i)));
            processor.processBlock (block, midi);
            heard.insert (heard.end(), block.getReadPointer (0), block.getReadPointer (0) + length);
        }
        // The host was made after the processor and so is destroyed first; the processor must not
        // keep a pointer to it.
        processor.setPlayHead (nullptr);
        return heard;
    };
    const auto expected = render (64);
    EXPECT_EQ (render (64), expected) << "the same twice";
    for (const auto& other : { render (2048), render (64, false) })
        for (size_t i = 0; i < expected.size(); ++i)
            ASSERT_NEAR (other[i], expected[i], 1e-5f) << i;
}

TEST (Vst2, KeepsTimeWhenTheHostSetsTheSampleRateTooLate)
{
    constexpr double projectRate = 48000.0;
    constexpr int length = 512, bar = 96000;
    const auto render = [] (double preparedRate, double toldRate, bool tellsBeats)
    {
        // The next processor to be constructed picks the type up, so it is set right before and
        // put back right after; otherwise later instances would count as VST2 too.
        juce::AudioProcessor::setTypeOfNextNewPlugin (juce::AudioProcessor::wrapperType_VST);
        PAXEAudioProcessor processor;
        juce::AudioProcessor::setTypeOfNextNewPlugin (juce::AudioProcessor::wrapperType_Undefined);
        PlayHead host;
        processor.setPlayHead (&host);
        processor.prepareToPlay (preparedRate, length);
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == "Volume Morph")
                parameter->setValue (1.0f);

        std::vector<float> heard;
        juce::AudioBuffer<float> block (2, length);
        juce::MidiBuffer midi;
        for (int start = 0; start < 3 * bar; start += length)
        {
            host.position.setTimeInSamples (start);
            // toldRate bends only the seconds, and preparedRate only what prepareToPlay is told;
            // the place in samples and the beats stay those of the project.
            host.position.setTimeInSeconds (start / toldRate);
            if (tellsBeats)
                host.position.setPpqPosition (start / projectRate * 2.0);
            host.position.setIsPlaying (true);
            for (int channel = 0; channel < 2; ++channel)
                juce::FloatVectorOperations::fill (block.getWritePointer (channel), 0.5f, length);
            processor.processBlock (block, midi);
            heard.insert (heard.end(), block.getReadPointer (0), block.getReadPointer (0) + length);
        }
        processor.setPlayHead (nullptr);
        return heard;
    };
    const auto expected = render (projectRate, projectRate, false);
    ASSERT_LT (*std::min_element (expected.begin() + bar, expected.end()), 0.01f) << "it chops";
    // In the late run samples and seconds together give away the true rate: 96000 samples in 2 s
    // make 48000. In the other one the seconds contradict the rate, and the beats have to win.
    const auto late = render (44100.0, projectRate, false), wrongSeconds = render (projectRate, 44100.0, true);
    // The first bar isn't compared, which leaves the processor time to find the true rate.
    for (size_t i = bar; i < expected.size(); ++i)
    {
        ASSERT_NEAR (late[i], expected[i], 1e-3f) << i;
        ASSERT_NEAR (wrongSeconds[i], expected[i], 1e-3f) << i << ": the beats are right";
    }
}

TEST (OfflineRender, DoesNotDependOnWhatWasPlayedBefore)
{
    using Settings = std::vector<std::pair<const char*, float>>;
    const std::pair<const char*, Settings> cases[]{
        { "a loop", { { "Loop Mix", 1.0f }, { "Pitch Morph", 0.4f } } },
        { "a loop that takes in fresh sound", { { "Loop Mix", 1.0f }, { "Loop Refresh", 1.0f } } },
        { "fewer samples", { { "Crush", 0.5f } } },
        { "a filter that moves", { { "Filter On", 1.0f }, { "Filter Cutoff", 0.4f }, { "Filter Amount", 0.8f } } },
        { "chops", { { "Volume Morph", 1.0f } } },
    };
    for (const auto& [name, settings] : cases)
    {
        PAXEAudioProcessor processor;
        PlayHead host;
        processor.setPlayHead (&host);
        processor.setNonRealtime (true);
        processor.prepareToPlay (rate, 512);
        for (const auto& [parameter, value] : settings)
            for (auto* known : processor.getParameters())
                if (known->getName (100) == parameter)
                    known->setValue (value);

        const auto play = [&] (int from, int length, int blockLength)
        {
            std::vector<float> heard;
            juce::MidiBuffer midi;
            for (int start = from; start < from + length; start += blockLength)
            {
                constexpr double ticks = 1920.0; // in a beat: many hosts tell no finer place
                host.position.setBpm (120.0);
                host.position.setTimeInSamples (start);
                // Rounds the beats down to a tick, which at 120 beats a minute is 22050 / 1920,
                // about 11.5 samples, so beats and samples can disagree by up to that much.
                host.position.setPpqPosition (std::floor (start / rate * 2.0 * ticks) / ticks);
                host.position.setIsPlaying (true);

                juce::AudioBuffer<float> block (2, std::min (blockLength, from + length - start));
                // The input depends on the place in the song alone: a sine, and a noise that
                // repeats after 1999 samples. Two runs over the same place so get the same sound
                // whatever the block length.
                for (int i = 0; i < block.getNumSamples(); ++i)
                    for (int channel = 0; channel < 2; ++channel)
                        block.setSample (channel, i,
                                         0.3f * std::sin (0.03f * static_cast<float> (start + i))
                                             + 0.1f * std::sin (static_cast<float> ((start + i) % 1999 * 7919)));
                processor.processBlock (block, midi);
                heard.insert (heard.end(), block.getReadPointer (0), block.getReadPointer (0) + block.getNumSamples());
            }
            return heard;
        };
        constexpr int beat = 22050, length = 6 * beat;
        const auto first = play (0, length, 512);
        play (12345, 34567, 441);
        play (0, 300, 300); // some hosts tell the song's start more than once before they get there
        const auto second = play (0, length, 37);
        float difference = 0.0f;
        // The first beat is left out, so the two runs have to agree from the second beat on.
        for (size_t i = beat; i < length; ++i)
            difference = std::max (difference, std::abs (second[i] - first[i]));
        EXPECT_LT (difference, 1e-4f) << name;
        processor.setPlayHead (nullptr);
    }
}

TEST_F (Processor, WindowAndEngineTalkInOnePass)
{
    using namespace settingMessage;
    Window window (processor);
    window.post (named (SetPreference{ preference::showClicks, true }));
    window.post (named (SetEditorHeight{ 400 }));
    // The posts wait in the window until tick() gathers them. The first block then lets the engine
    // act, the second takes up the result of the file work, and the last tick brings the answer.
    window.link.tick();
    play (0.0f, 64, 64);
    processor.files.finishAll(); // the setting's file is written elsewhere
    play (0.0f, 64, 64);
    window.link.tick();

    const auto* answer = window.find<PreferenceChanged>();
    ASSERT_NE (answer, nullptr);
    EXPECT_EQ (answer->preference, preference::showClicks);
    EXPECT_TRUE (answer->isOn);
    EXPECT_EQ (processor.editorHeight, 400);
    EXPECT_EQ (processor.get_QOLT_Preference (preference::showClicks), 1);
}

TEST_F (Processor, WithoutAWindowNothingPilesUp)
{
    for (int i = 0; i < 100; ++i)
    {
        processor.post (named (viewMessage::ElementLabel{ .text = "nobody reads this" }));
        play (0.1f, 512, 512);
    }
    // Each block had one post and nobody fetched them, so the engine has to throw them away
    // itself; otherwise 100 would wait here.
    EXPECT_EQ (processor.engineToEditor.waiting(), 0u);
}

TEST_F (Processor, WindowDrivesTheEngineWhenTheHostDoesNot)
{
    Window window (processor);
    processor.post ({ .id = command::midiActivity });
    // No block has come yet, and the ticks follow one another without a wait, so it is their
    // number that counts: the first 201 bring nothing.
    for (int tick = 0; tick < 201; ++tick)
    {
        window.link.tick();
        ASSERT_EQ (window.find (command::midiActivity), nullptr) << "too early, at tick " << tick;
    }
    // Two more have to do: one may drive the engine and the other fetch what it sent.
    window.link.tick();
    window.link.tick();
    EXPECT_NE (window.find (command::midiActivity), nullptr);
}

TEST_F (Processor, MeterMessagesComeTenTimesASecond)
{
    Window window (processor);
    play (0.25f, 44100, 512);
    window.link.tick();
    const auto count = std::count_if (window.received.begin(), window.received.end(),
                                      [] (auto& message) { return message->id == command::inputLevel; });
    // 100 ms are 4410 samples, which are over at the end of the ninth block, at 4608. That fits
    // into 44100 samples 9 times and not 10.
    EXPECT_EQ (count, 9); // each after 100 ms are over
    EXPECT_FLOAT_EQ (window.find<viewMessage::InputLevel>()->left, 0.25f);
}

TEST (MidiPresetTable, ReadsKeysFromTheFilesOwnName)
{
    const auto folder = userFolders::_get_path_QOLT().getChildFile ("midi presets");
    struct Case
    {
        const char* name;
        int note, program;
    };
    // A leading = marks a key. Notes count from C-2 as 0, so C3 is 5 * 12 = 60 and c#-1 is 12 + 1
    // = 13. A plain number is a program, and a text that is no key gives program 0. A number out
    // of range gives neither, shown by -1, though the file keeps its row.
    const Case cases[]{ { "=C3 Lead.txt", 60, -1 }, { "=c#-1 x.txt", 13, -1 },
                        { "=C-2.txt", 0, -1 },      { "=G8.txt", 127, -1 },
                        { "=64 Pad.txt", -1, 64 },  { "=127.txt", -1, 127 },
                        { "=128.txt", -1, -1 },     { "=-1.txt", -1, -1 },
                        { "=Lead.txt", -1, 0 },     { "sub/=A3 In a pack.txt", 69, -1 } };
    for (const auto& each : cases)
        folder.getChildFile (each.name).create();
    folder.getChildFile ("Plain.txt").create();

    MidiPresetTable table;
    table.ACTIVATOR_STORE_ALL_TEXTS (folder);
    EXPECT_EQ (table.rows().size(), std::size (cases));
    for (const auto& row : table.rows())
        for (const auto& each : cases)
            if (row.file == folder.getChildFile (each.name))
            {
                EXPECT_EQ (row.note, each.note) << each.name;
                EXPECT_EQ (row.program, each.program) << each.name;
            }

    // These files share the key of the first case, and together with the others they are more than
    // the table holds, so its size has to stop at the limit.
    for (int i = 0; i < 100; ++i)
        folder.getChildFile ("=C3 " + juce::String (i) + ".txt").create();
    table.ACTIVATOR_STORE_ALL_TEXTS (folder);
    EXPECT_EQ (table.rows().size(), MidiPresetTable::maxPresets);
    folder.deleteRecursively();
    // Reading a folder that is gone has to empty the table and not keep the old rows.
    table.ACTIVATOR_STORE_ALL_TEXTS (folder);
    EXPECT_TRUE (table.rows().empty());
}

TEST_F (Processor, AudioRunsWhileOthersSaveRestoreAndOpenTheWindow)
{
    processor.setNonRealtime (false);
    std::atomic<bool> done{ false };
    // Only this thread takes the callback lock here. The main thread takes none, so whatever
    // saving and restoring need has to be locked inside the processor.
    std::thread audio (
        [&]
        {
            while (! done)
            {
                const juce::ScopedLock lock (processor.getCallbackLock()); // as every format wrapper does
                play (0.5f, 256, 64);
            }
        });

    juce::MemoryBlock block;
    for (int i = 0; i < 50; ++i)
    {
        processor.getStateInformation (block);
        processor.setStateInformation (block.getData(), static_cast<int> (block.getSize()));
        Window window (processor);
        processor.greetEditor();
        for (int tick = 0; tick < 20; ++tick)
            window.link.tick();
    }
    // No value is checked; a crash, a hang or a race detector would tell. Nothing above may leave
    // the test early, since a thread that is destroyed while still joinable ends the program.
    done = true;
    audio.join();
}
