#pragma once

#include "classic/SliceMix.h"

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

    explicit QUVEX_for_quvex (Start start = Start::anywhere)
        : startsAt (start)
    {
    }

    void prepare (double sampleRate);

    /** How the loops are played. */
    struct Playback
    {
        CurveView frequency;          // Hz, twice that of the repetition
        std::array<double, 2> ratios; // of each channel's speed to the note's
        float normalisation = 0.0f;   // 0: as captured, 1: each loop's peak at full scale
    };

    /** Replaces the slice by the loops; by silence, when there are none. The first of the `triggers` in it cuts a new
        one. Until the next, "Quvex" (0 to 1) says how much of the sound flows into the present loop. */
    void process (StereoSpan audio, const SliceContext&, std::uint32_t triggers, float quvex, const Playback&) noexcept;

    /** Call instead while no loop is heard: else the next one would be cut from a sound of long ago and a new one. */
    void record (StereoSpan audio, int count) noexcept;

    /** Call before a slice that doesn't follow on what was recorded last. The old sound is bent towards it, so that no
        loop repeats the step between the two. */
    void join (StereoSpan next) noexcept;

    /** Forgets the present loop for one that is cut here, without a fade: for a sound that something else fades in. */
    void beginAnew (double frequency) noexcept;

    void empty() noexcept;

private:
    struct Loop
    {
        std::array<std::vector<float>, 2> channels;
        bool isValid = false;
        int length = 0;
        std::array<double, 2> positions{};
        float peak = 0.0f;
    };

    /** Cuts a loop that repeats at half of `frequency` (Hz), unless the last one still fades in. */
    void QUVEX_Trig (double frequency) noexcept;

    void refresh (float quvex) noexcept;
    void cut (Loop&) noexcept;
    int zeroCrossingBefore (int position) const noexcept;
    int before (int position, int distance) const noexcept;
    void copyFromRing (std::size_t channel, int position, int count, float* to) const noexcept;
    static void findPeak (Loop&) noexcept;

    void play (StereoSpan out, int count, const Playback&) noexcept;
    void readOnTheTurn (Loop&, StereoSpan out, int count, const Playback&) noexcept;
    void read (Loop&, StereoSpan out, int count, const Playback&) const noexcept;

    const Start startsAt;
    std::array<Loop, 2> loops;
    std::size_t active = 0;
    float crossFade = 0.0f; // 0: loop 0 alone, 1: loop 1 alone

    // A loop that takes in fresh sound turns into its successor, sample by sample, before it takes in more.
    Loop successor;
    Loop* turning = nullptr; // null: none does
    int turned = 0;          // samples of a turn that have passed, 0 to sliceSamples - 1, counted in the song

    std::array<std::vector<float>, 2> ring;
    std::vector<float> lead; // what came before a loop's start
    int ringSize = 0;
    int writePosition = 0;

    float lastNormalisation = -1.0f; // below 0: none, the next one begins in place
    double rate = 44100.0;
    int longest = 0; // samples of a loop
};
