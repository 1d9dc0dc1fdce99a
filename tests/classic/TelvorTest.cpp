/*
 * Plays page up and page down into the effect of type 9 and checks the MIDI events that come out.
 * Player sets the key flags in the context, lets time pass block by block and keeps the last block
 * that had events; take() turns it into a short list of numbers and empties it. The last test
 * writes a sound file to the user's folder instead and expects it on top of the output.
 */
#include "EffectRunner.h"

#include <juce_audio_formats/juce_audio_formats.h>

namespace
{
constexpr int telvor = 9;
constexpr int block = 1024;
// Pointers to members let hold() and press() work on either key.
constexpr auto pageUp = &SliceContext::pageUpHeld, pageDown = &SliceContext::pageDownHeld;

/** Two keys and what comes of them. */
class Player
{
public:
    Player()
    {
        effect.midi = &midi;
        effect.run (Sound (10 * sliceSamples)); // it takes its start from the parameters
    }

    // The key stays down afterwards, so a second key can be pressed while it is held.
    void hold (bool SliceContext::*key, int milliseconds)
    {
        effect.context.*key = true;
        wait (milliseconds);
    }

    // The pause gives the effect time to understand the press. Double presses shorten it to 50 ms.
    void press (bool SliceContext::*key, int milliseconds, int pause = 600)
    {
        hold (key, milliseconds);
        effect.context.*key = false;
        wait (pause);
    }

    /** In blocks of the host. A last one is as short as it must be. */
    void wait (int milliseconds)
    {
        // At 44.1 samples a millisecond, 100 ms are 4410 samples: four blocks of 1024 and one of
        // 314.
        for (int left = 441 * milliseconds / 10; left > 0; left -= block)
        {
            midi.clear();
            effect.run (Sound (std::min (left, block)));
            // A later block with events replaces the earlier one, and blocks without events leave
            // it alone.
            if (! midi.isEmpty())
                events = midi;
        }
    }

    /** What the last block with any events held: the controllers that went on and the notes, as channel and note. */
    std::vector<int> take()
    {
        std::vector<int> result;
        for (const auto metadata : events)
            if (const auto message = metadata.getMessage(); message.isNoteOn())
                result.push_back (100 * message.getChannel() + message.getNoteNumber());
            else if (message.isController() && message.getControllerValue() > 0)
                result.push_back (message.getControllerNumber());
        events.clear();
        return result;
    }

    EffectRunner effect{ telvor };
    juce::MidiBuffer events;

private:
    juce::MidiBuffer midi;
};

// Times count from the first event, so two buffers compare equal wherever in the block their
// events begin.
juce::StringArray describe (const juce::MidiBuffer& events)
{
    juce::StringArray result;
    for (const auto metadata : events)
        result.add (juce::String (metadata.samplePosition - events.getFirstEventTime()) + ": "
                    + metadata.getMessage().getDescription());
    return result;
}

TEST (Telvor, StartsASongWithOnePress)
{
    Player player;
    player.press (pageDown, 100);

    // The events follow one another in steps of two samples, each button or note being released
    // before the next is pressed. Controller 28 carries a value and has no release.
    juce::MidiBuffer expected;
    const auto control = [&] (int number, int value, int at)
    { expected.addEvent (juce::MidiMessage::controllerEvent (1, number, value), at); };
    control (27, 127, 0);
    control (28, 108, 0);
    control (27, 0, 2);
    expected.addEvent (juce::MidiMessage::noteOn (1, 0, juce::uint8 (64)), 4);
    expected.addEvent (juce::MidiMessage::noteOff (1, 0, juce::uint8 (64)), 6);
    control (30, 127, 8);
    control (30, 0, 10);
    control (31, 127, 12);
    control (31, 0, 14);
    EXPECT_EQ (describe (player.events), describe (expected));
}

TEST (Telvor, LosesNoEventBehindTheBlock)
{
    Player player;
    player.effect.run (Sound (64)); // finds the time that the press takes to be understood
    player.hold (pageDown, 100);
    player.effect.context.pageDownHeld = false;
    // wait() would clear the buffer and use longer blocks, so the loop steps by hand. The nine
    // events normally spread over positions 0 to 14; in a block of 5 samples they must crowd
    // together, the last at position 4.
    while (player.events.isEmpty())
    {
        juce::MidiBuffer events;
        player.effect.midi = &events;
        player.effect.run (Sound (5));
        player.events = events;
    }
    EXPECT_EQ (player.events.getNumEvents(), 9);
    EXPECT_EQ (player.events.getLastEventTime(), 4);
    EXPECT_EQ (player.take(), (std::vector{ 27, 28, 100, 30, 31 })) << "in order";
}

TEST (Telvor, FollowsBothKeys)
{
    using Events = std::vector<int>;

    // One player goes through the whole sequence, so the result of a press depends on the state
    // left by the steps before it. Moving or removing a step changes what the later ones should
    // expect.
    Player player;
    player.press (pageDown, 100);
    player.take();
    player.press (pageDown, 100);
    EXPECT_EQ (player.take(), Events{ 101 }) << "the next marker";
    player.press (pageDown, 1300);
    EXPECT_EQ (player.take(), Events{}) << "the next song is chosen";
    player.press (pageDown, 100);
    EXPECT_EQ (player.take(), (Events{ 27, 28, 200, 31 })) << "and goes";

    // Page up stays held through the steps that follow, which gives the page down presses another
    // meaning.
    player.hold (pageUp, 100);
    player.press (pageDown, 100);
    EXPECT_EQ (player.take(), (Events{ 25, 32 })) << "record";
    player.press (pageDown, 100);
    EXPECT_EQ (player.take(), Events{ 25 });
    for (const auto button : { 26, 27 })
    {
        // Two presses of 50 ms with 50 ms between them count as one double press. The first double
        // press gives 26 and the second 27.
        player.press (pageDown, 50, 50);
        player.press (pageDown, 50);
        EXPECT_EQ (player.take(), Events{ button }) << "undo, then clear";
    }
    player.press (pageDown, 1300);
    player.press (pageDown, 100);
    EXPECT_EQ (player.take(), Events{ 28 }) << "quieter";
    // This ends the long hold of page up: press() sets the flag again and clears it after 10 ms.
    player.press (pageUp, 10);

    player.press (pageDown, 4000);
    EXPECT_EQ (player.take(), (Events{ 29, 100, 27, 31 })) << "reset and stop";
}

TEST (Telvor, SpeaksWithTheUsersVoices)
{
    const auto folder =
        juce::File::getSpecialLocation (juce::File::userApplicationDataDirectory).getChildFile ("QOLT TELVOR/Voices");
    const auto file = folder.getChildFile ("5.wav"); // the first song
    ASSERT_TRUE (folder.createDirectory());
    {
        // One second at 22050 Hz must last 44100 samples in the output. So sample 43000 still has
        // the voice, 0.25 + 0.27 * 0.5 = 0.385, and sample 45000 has just the input.
        juce::AudioBuffer<float> sound (1, 22050);
        std::fill_n (sound.getWritePointer (0), sound.getNumSamples(), 0.5f);
        // The writer takes over the released stream. It must be destroyed before the effect reads
        // the file, as that completes the WAV header; hence the inner scope.
        const std::unique_ptr<juce::AudioFormatWriter> writer (
            juce::WavAudioFormat().createWriterFor (file.createOutputStream().release(), 22050.0, 1, 16, {}, 0));
        ASSERT_TRUE (writer->writeFromAudioSampleBuffer (sound, 0, sound.getNumSamples()));
    }

    EffectRunner runner (telvor);
    // The folder goes before any sound runs, so the effect has to get its voices while it is being
    // built.
    folder.getParentDirectory().deleteRecursively();
    runner.run (Sound (10 * sliceSamples));
    const auto out = runner.run (Sound (2 * 44100, 0.25f));
    EXPECT_NEAR (out.left[22050], 0.25f + 0.27f * 0.5f, 0.001f);
    EXPECT_NEAR (out.right[43000], 0.25f + 0.27f * 0.5f, 0.001f);
    EXPECT_EQ (out.left[45000], 0.25f);
}
} // namespace
