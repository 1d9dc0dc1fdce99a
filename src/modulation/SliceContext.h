#pragma once

#include <array>
#include <cstdint>

/** Upper bound of a slice: per-slice buffers rely on it. */
constexpr int sliceSamples = 64;

/** Where the song is and what is held, for one slice. Filled by the audio road, read by nodes and slots. Audio
    thread. */
struct SliceContext
{
    /** Bit k is set in the word of the sample at which a playing shape emits its trigger k. */
    struct Triggers
    {
        static constexpr std::size_t summaryIndex = 66;

        /** Words 0 to the slice's length: one for each sample. Word 66: all bits of the slice together. */
        std::array<std::uint32_t, 67> words{};

        void clear() noexcept { words.fill (0); }
        std::uint32_t summary() const noexcept { return words[summaryIndex]; }
    };

    int count = 0;  // samples in this slice, 1 to sliceSamples
    int offset = 0; // of the slice's first sample in the host's block
    double sampleRate = 44100.0;

    double bpm = 120.0;
    int numerator = 4;
    int denominator = 4;
    double barSeconds = 2.0; // numerator in quarter notes at the present tempo
    double timeSeconds = 0.0;
    double ppqPosition = 0.0; // quarter notes since the song's start; negative in a count-in
    bool playing = true;
    std::int64_t songSample = 0;  // the slice's first; negative in a count-in; runs on while the song stands
    bool followTransport = false; // a Volume slot writes it; the editor's idle drive sets it

    float lastNote = 0.0f; // the last note received / 127
    int heldNote = -1;     // -1: none
    float heldVelocity = 0.0f;

    bool editorOpen = false;
    bool pageUpHeld = false; // on the computer's keyboard, while the window has it
    bool pageDownHeld = false;

    Triggers* triggers = nullptr; // the slice's own, cleared by the audio road before each slice

    /** How far a sample of the slice lies in a `period` (samples) that is counted from the song's start: what goes by
        it sounds the same in every pass, whatever was played before. */
    std::int64_t placeIn (std::int64_t period, int sample = 0) const noexcept
    {
        const auto place = (songSample + sample) % period;
        return place < 0 ? place + period : place;
    }
};
