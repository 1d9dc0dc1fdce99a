#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

/** Where the song is at the start of a block. Beats are quarter notes. */
struct SongPosition
{
    double bpm = 120.0;
    int numerator = 4;
    int denominator = 4;
    juce::int64 samples = 0;
    double seconds = 0.0;
    double beats = 0.0;
    bool playing = false;

    double beatsPerSecond() const noexcept { return bpm / 60.0; }

    /** What the host tells, with the gaps filled in: 120 bpm in 4/4, and beats counted from the song's start. */
    static SongPosition fromHost (const juce::AudioPlayHead::PositionInfo&, double sampleRate);

    /** The same place as it was expected by a count of the samples that have passed: more even than what hosts tell.
       The samples run on while the song stands. */
    SongPosition counted (const SongPosition& expected) const noexcept;

    /** For a host without a position: it plays, from where the song was last. */
    static SongPosition alone (juce::int64 samples, double sampleRate);

    /** The same moment of the block, later by some samples. */
    SongPosition later (int offset, double sampleRate) const noexcept;

    /** Moved by the beat offset of a Volume slot: 0.5 is none. Each sixteenth below it adds a quarter beat; above it a
        bar (four times the numerator) less a quarter beat for each. */
    SongPosition shifted (float beatOffset, double sampleRate) const noexcept;

    /** Whether a block of that length, which began at `previous`, may have led here. */
    bool follows (const SongPosition& previous, double blockMs) const noexcept;

    /** Whether shapes that play in time must look for their place again, after a block of that length which began at
        `previous`. */
    bool jumpedFrom (const SongPosition& previous, double blockMs) const noexcept;
};
