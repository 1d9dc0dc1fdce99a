#pragma once

#include "classic/InterpPack.h"
#include "classic/MipMapFlt.h"
#include "dsp/halfband/PolyphasePair.h"

#include <cstdint>

namespace resamp_mip
{
/** Plays one cycle over and over at any pitch without audible aliases: from the level that has no more harmonics than
   the pitch has room for. Another level fades in over 64 samples. Audio thread, except construction. */
class ResamplerFlt
{
public:
    explicit ResamplerFlt (const MipMapFlt&);

    /** In 1/65536 octaves; 0 plays one sample of the cycle for each sample. At most 11 octaves. */
    void retune (int newPitch) noexcept;

    /** Starts again from a place in the cycle, 0 to 1. */
    void rewind_reader (float place) noexcept;

    void interpolate_block (float* out, int count) noexcept;

private:
    /** A place in one of the levels. */
    struct Reader
    {
        int level = 0;
        bool isDoubled = true;     // reads two values for each sample
        std::int64_t position = 0; // samples of the level, with 32 bits behind the point
        std::int64_t step = std::int64_t{ 1 } << 31;

        void tune (int to) noexcept;
    };

    static int levelFor (int pitch) noexcept { return pitch >= 0 ? pitch >> 16 : 0; }

    /** Adds values at twice the sample rate. The weight changes by `slope` with each sample. */
    void read (Reader&, float* twice, int count, float weight, float slope) const noexcept;

    const MipMapFlt* cycle;
    const InterpPack* kernels;
    int pitch = 0;
    Reader current, fading;
    int fadeLeft = 0; // samples
    halfband::PolyphasePair<7> decimator;
};
} // namespace resamp_mip
