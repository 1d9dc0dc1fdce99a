/*
 * Lets two keys drive a looper by MIDI and says aloud what was done. In the first slices process
 * only takes the starting state from the parameters; from then on the keys own song, marker and
 * level. followKeys turns the timed presses into an Action, Send_TELVOR_Message updates the state,
 * sends the events and picks a voice through speak, and playVoice mixes that voice into the audio
 * from the next slice on.
 */
#include "classic/Vantor_FX_oldFilter.h"

#include "tables/StepIndex.h"

#include <juce_audio_formats/juce_audio_formats.h>

namespace
{
enum Parameter : std::size_t
{
    songChoice = 1,
    markerChoice,
    recordSwitch,
    levelCurve = 6,
    onSwitch = 11
};

// Both are inclusive. Song 15 goes out on channel 16, the highest that MIDI has.
constexpr int lastSong = 15, lastMarker = 15;

/** What the receiving looper listens to, on channel 1. */
enum Controller
{
    recordButton = 25,
    undoButton,
    clearButton,
    levelFader,
    stopButton,
    playButton,
    songButton,
    recordingButton
};

/** What the voices say; file n holds voice n - 1. */
enum Words
{
    recording = 0,
    recordingEnds = 2,
    firstSong = 4,
    nextMarker = 6,
    undone,
    cleared,
    quieterNow,
    louderNow,
    chooseSong = 12,
    songStarts,
    // Used as songNames + song: song 1 is voice 15 in 16.wav, song 15 is voice 29, right below
    // levelMode.
    songNames, // the second song and the others
    levelMode = 30,
    levelModeEnds
};

/** Adds events some samples after the slice's start. What would come after the block comes with its last sample: only
    the last slice can be that short. */
class Sender
{
public:
    explicit Sender (EffectSlice& slice)
        : midi (slice.midi)
        , start (slice.context.offset)
        , last (slice.context.offset + slice.count() - 1)
    {
    }

    void set (int controller, int value, int later) const
    {
        add (juce::MidiMessage::controllerEvent (1, controller, value), later);
    }

    // Press and release, two samples apart. At the end of a block both may land on the same
    // sample; MidiBuffer keeps them in the order they were added.
    void press (int controller, int later) const
    {
        set (controller, 127, later);
        set (controller, 0, later + 2);
    }

    /** A marker is a note, and its song the channel. */
    void play (int song, int marker, int later) const
    {
        constexpr juce::uint8 velocity = 64;
        add (juce::MidiMessage::noteOn (song + 1, marker, velocity), later);
        add (juce::MidiMessage::noteOff (song + 1, marker, velocity), later + 2);
    }

private:
    // With a slice of 32 samples at offset 64, last is 95 and an event 12 samples later goes to
    // 76. Without a buffer the events are dropped, but the module's state still moves on.
    void add (const juce::MidiMessage& message, int later) const
    {
        if (midi != nullptr)
            midi->addEvent (message, std::min (start + later, last)); // Allowed here: a key was pressed.
    }

    juce::MidiBuffer* midi;
    int start, last;
};
} // namespace

Vantor_FX_oldFilter::Vantor_FX_oldFilter()
{
    const auto folder = juce::File::getSpecialLocation (juce::File::userApplicationDataDirectory)
                            .getChildFile ("QOLT TELVOR")
                            .getChildFile ("Voices");
    for (std::size_t i = 0; i < voices.size() && folder.isDirectory(); ++i)
    {
        auto stream = folder.getChildFile (juce::String (i + 1) + ".wav").createInputStream();
        const std::unique_ptr<juce::AudioFormatReader> reader (
            stream != nullptr ? juce::WavAudioFormat().createReaderFor (stream.release(), true) : nullptr);
        // Written so that NaN fails too. A rate of 0 would keep playVoice on the same sample for
        // good.
        if (reader == nullptr || ! (reader->sampleRate > 0.0))
            continue;

        constexpr double longest = 30.0; // seconds
        const auto length = std::min (reader->lengthInSamples, static_cast<juce::int64> (longest * reader->sampleRate));
        juce::AudioBuffer<float> sound (1, static_cast<int> (std::max<juce::int64> (0, length)));
        if (! reader->read (&sound, 0, sound.getNumSamples(), 0, true, false))
            continue;
        voices[i] = { { sound.getReadPointer (0), sound.getReadPointer (0) + sound.getNumSamples() },
                      reader->sampleRate };
    }
}

void Vantor_FX_oldFilter::process (EffectSlice& slice)
{
    // While the switch is off nothing runs, neither the countdown nor the timing of the keys, and
    // a voice stays where it was.
    if (! slice.curves[onSwitch].isOn())
        return;
    if (slicesToStart > 0)
    {
        --slicesToStart;
        takeParameters (slice);
        return;
    }

    // sinceAnnounced starts at the full period, so the chosen song is named as soon as the
    // countdown ends. nextSong sets 0.9, so the new name falls due 1.8 seconds later, which leaves
    // room for chooseSong. Subtracting the period keeps the beat even; a name that falls due while
    // a voice speaks is skipped.
    if (isChoosing && marker == 0)
    {
        sinceAnnounced += slice.count() / rate;
        if (sinceAnnounced > announcePeriod)
        {
            sinceAnnounced -= announcePeriod;
            if (speaking < 0)
                speak (song == 0 ? firstSong : songNames + song);
        }
    }
    playVoice (slice.audio, slice.count());
    followKeys (slice);
}

void Vantor_FX_oldFilter::takeParameters (const EffectSlice& slice)
{
    song = stepIndex (slice.curves[songChoice].first(), lastSong);
    marker = stepIndex (slice.curves[markerChoice].first(), lastMarker);
    isRecording = slice.curves[recordSwitch].isOn();
    level = slice.curves[levelCurve].last (slice.count());
}

void Vantor_FX_oldFilter::followKeys (EffectSlice& slice)
{
    using Press = Key_Analyser::Press;

    const auto milliseconds = 1000.0 * slice.count() / rate;
    const auto upHeld = slice.context.pageUpHeld, downHeld = slice.context.pageDownHeld;
    const auto up = pageUp.Process_Key (upHeld, milliseconds);
    const auto down = pageDown.Process_Key (downHeld, milliseconds);

    if (! upHeld)
    {
        if (std::exchange (setsLevel, false))
            speak (levelModeEnds);
        canClear = false;
    }

    if (up == Press::twice && down == Press::none && ! downHeld && isChoosing)
        song = std::max (0, song - 1);
    if (down == Press::none || (! upHeld && up != Press::none))
        return;

    if (! upHeld)
    {
        switch (down)
        {
            case Press::once: Send_TELVOR_Message (slice, Action::go); break;
            case Press::longHold: Send_TELVOR_Message (slice, Action::nextSong); break;
            case Press::longerHold: Send_TELVOR_Message (slice, Action::resetAndStop); break;
            case Press::none:
            case Press::twice: break;
        }
        return;
    }

    if (setsLevel)
    {
        switch (down)
        {
            case Press::once: Send_TELVOR_Message (slice, Action::quieter); break;
            case Press::twice: Send_TELVOR_Message (slice, Action::louder); break;
            case Press::longHold: Send_TELVOR_Message (slice, Action::resetLevel); break;
            case Press::none:
            case Press::longerHold: break;
        }
        return;
    }

    switch (down)
    {
        case Press::once:
            Send_TELVOR_Message (slice, isRecording ? Action::stopRecording : Action::record);
            isRecording = ! isRecording;
            break;
        // With Page Up held, the first double press undoes and sets canClear, the second clears
        // the loop, and a third undoes again.
        case Press::twice: Send_TELVOR_Message (slice, canClear ? Action::clearLoop : Action::undo); break;
        case Press::longHold:
            setsLevel = true;
            speak (levelMode);
            break;
        case Press::none:
        case Press::longerHold: break;
    }
}

void Vantor_FX_oldFilter::Send_TELVOR_Message (EffectSlice& slice, Action action)
{
    const Sender sender (slice);
    const auto sendLevel = [&] (float newLevel)
    {
        level = std::clamp (newLevel, 0.0f, 1.0f);
        sender.set (levelFader, stepIndex (level, 127), 0);
    };
    constexpr float levelStep = 0.01f;

    // Set before the switch, so any action but undo withdraws the clearing, even one that then
    // does nothing.
    canClear = action == Action::undo;
    switch (action)
    {
        case Action::nextSong:
            if (song == lastSong)
                break;
            ++song;
            marker = 0;
            isChoosing = true;
            sinceAnnounced = 0.9;
            speak (chooseSong);
            break;

        case Action::go:
            // The first go after choosing starts the song; later ones step through its markers up
            // to 15. The delays keep the order for the receiver: clear and level at 0, the
            // marker's note at 4, play at 8 for the very first marker only, the song button at 12.
            // Song 2 with marker 0 is note 0 on channel 3.
            if (std::exchange (isChoosing, false))
            {
                sender.press (clearButton, 0);
                sendLevel (usualLevel);
                sender.play (song, marker, 4);
                if (song == 0 && marker == 0)
                    sender.press (playButton, 8);
                sender.press (songButton, 12);
                isRecording = setsLevel = false;
                speak (songStarts);
            }
            else if (marker < lastMarker)
            {
                sender.play (song, ++marker, 0);
                speak (nextMarker);
            }
            break;

        case Action::record:
            sender.press (recordButton, 0);
            sender.press (recordingButton, 0);
            speak (recording);
            break;

        case Action::stopRecording:
            sender.press (recordButton, 0);
            speak (recordingEnds);
            break;

        case Action::undo:
            sender.press (undoButton, 0);
            speak (undone);
            break;

        case Action::clearLoop:
            sender.press (clearButton, 0);
            isRecording = false;
            speak (cleared);
            break;

        case Action::quieter:
            sendLevel (level - levelStep);
            speak (quieterNow);
            break;

        case Action::louder:
            sendLevel (level + levelStep);
            speak (louderNow);
            break;

        case Action::resetLevel:
            sendLevel (usualLevel);
            speak (levelMode);
            break;

        case Action::resetAndStop:
            // No voice here: as isChoosing is set and marker is 0, process names the first song
            // when it is next due.
            song = marker = 0;
            isChoosing = true;
            sender.press (stopButton, 0);
            sender.play (song, marker, 4);
            sender.press (clearButton, 8);
            sender.press (songButton, 12);
            break;
    }
}

void Vantor_FX_oldFilter::speak (int voice)
{
    // A new voice replaces one that still speaks. An empty one gives -1, which also ends the old
    // one.
    speaking = voices[static_cast<std::size_t> (voice)].samples.empty() ? -1 : voice;
    position = 0.0;
}

void Vantor_FX_oldFilter::playVoice (StereoSpan audio, int count)
{
    if (speaking < 0)
        return;

    constexpr float volume = 0.27f;
    const auto& [samples, voiceRate] = voices[static_cast<std::size_t> (speaking)];
    // The position moves in the voice's own samples: a 44100 Hz voice in a 48000 Hz host advances
    // by 0.91875 per sample, and the value between two neighbours is interpolated.
    for (int i = 0; i < count; ++i, position += voiceRate / rate)
    {
        const auto index = static_cast<std::size_t> (position);
        // Interpolation needs the next sample too, so the voice ends at its last one, and a voice
        // of a single sample is never heard.
        if (index + 1 >= samples.size())
        {
            speaking = -1;
            return;
        }
        const auto between = static_cast<float> (position - static_cast<double> (index));
        const auto sample = std::lerp (samples[index], samples[index + 1], between);
        audio.left[i] += volume * sample;
        audio.right[i] += volume * sample;
    }
}
