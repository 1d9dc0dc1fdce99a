#pragma once

#include "classic/EffectModule.h"

#include <array>
#include <cstdint>
#include <vector>

/** Trigger bit behind each choice of a "Trigs" parameter; the first choice selects none. */
inline constexpr std::array<std::uint32_t, 14> PAXE_TRIG_RESULT{ 0,   4,   8,    16,   32,   64,   128,
                                                                 256, 512, 1024, 2048, 4096, 8192, 1 };

/** The first sample of the slice with one of the trigger bits; -1: there is none. */
int findTrigger (const SliceContext&, std::uint32_t mask) noexcept;

/** Keeps the last sound that came in and cuts loops from it, one period of a note long. Two loops take turns: while a
    new one fades in, the old one fades out. Audio thread, except construction. */
class QUVEX_for_quvex
{
public:
    /** Where a loop is cut: just there, or at the rising zero crossing of the left channel before. */
    enum class Start
    {
        anywhere,
        zeroCrossing
    };

    explicit QUVEX_for_quvex (Start = Start::anywhere);

    /** Forgets the loops. */
    void prepare (double sampleRate) noexcept;

    /** How the loops are played. */
    struct Playback
    {
        double frequency;             // Hz, twice that of the repetition
        std::array<double, 2> ratios; // of each channel's speed to the note's
        float normalisation = 0.0f;   // 0: as captured, 1: each loop's peak at full scale
    };

    /** Replaces the slice by the loops; by silence, when there are none. A trigger cuts a new one; `triggerSample` is
       its place, -1: there is none. Until the next, "Quvex" (0 to 1) says how much of the sound flows into the present
        loop. */
    void process (StereoSpan audio, int count, int triggerSample, float quvex, const Playback&) noexcept;

    void empty() noexcept;

private:
    void record (StereoSpan audio, int count) noexcept;

    /** Cuts a loop that repeats at half of `frequency` (Hz). An amount of 1 makes a new loop, unless the last one still
        fades in; less blends fresh sound into the present one while the slice plays; 0 does nothing. */
    void QUVEX_Trig (double frequency, float amount) noexcept;

    void play (StereoSpan out, int count, const Playback&) noexcept;

    static constexpr int size = 65536; // samples of the ring, and of the longest loop

    struct Loop
    {
        std::array<std::vector<float>, 2> channels;
        bool isValid = false;
        int length = 0;
        std::array<double, 2> positions{};
        float peak = 0.0f;
    };

    void cut (Loop&, float amount) noexcept;
    void render (StereoSpan out, int count, const Playback&) noexcept;
    void read (Loop&, StereoSpan out, int count, const Playback&) const noexcept;

    int zeroCrossingBefore (int position) const noexcept;

    const Start startsAt;
    std::array<Loop, 2> loops;
    std::size_t active = 0;
    float crossFade = 0.0f;     // 0: loop 0 alone, 1: loop 1 alone
    float refreshAmount = 0.0f; // of the present slice

    // The ring is held twice, one after the other, so that any stretch of it can be read in one piece.
    std::array<std::vector<float>, 2> ring;
    int writePosition = 0;

    Playback lastPlayback{ 0.0, {}, 1.0f };
    double rate = 44100.0;
};
