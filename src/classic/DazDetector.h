#pragma once

#include "dsp/fft/RealFft.h"

#include <array>

/** Listens for the start and the end of sounds, block by block. Owned by a DAZ2 recorder. Audio thread. */
class DazDetector
{
public:
    static constexpr std::size_t blockLength = 256;
    using Block = std::array<std::array<float, blockLength>, 2>; // left and right

    struct Settings
    {
        float gate = 0.1f;       // a sound ends below it
        float trigger = 0.2f;    // and is worth recording from here on; at least the gate
        float decay = 0.5f;      // 1: the level falls slowly
        bool isSpectral = false; // changes of colour count as well
    };

    /** What a block is like. */
    struct Finding
    {
        float level = 0.0f;    // of the louder channel, 0 to 1
        bool isOpen = false;   // loud enough to start a sound
        std::size_t onset = 0; // where in the block
    };
    Finding listen (const Block&, const Settings&);

    void clear() { levels = {}; }

private:
    /** A block in steps: how much its spectrum changes from one to the next. */
    static constexpr std::size_t window = 128, windowStep = 8, numChanges = 15;
    using Changes = std::array<float, numChanges>;
    Changes findChanges (const Block&);

    std::array<float, 2> levels{};

    using Fft = afx::dsp::fft::RealFftOf<window>;
    Fft fft;
    Fft::Spectrum spectrum;
};
