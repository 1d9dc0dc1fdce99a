#pragma once

#include "dsp/core/Vf32.h"

#include <array>
#include <cstdint>
#include <cstring>

namespace resamp_mip
{
/** Reads between samples with a windowed sinc. */
template <int taps>
class InterpFlt
{
public:
    /** `cutoff` is relative to half the rate of what is read. */
    explicit InterpFlt (double cutoff);

    /** The value between x[0] and x[1]; `fraction` is the way in 32 bits. Reads taps / 2 samples on each side. */
    float operator() (const float* x, std::uint32_t fraction) const noexcept
    {
        constexpr int phaseBits = 6;
        const auto& phase = phases[fraction >> (32 - phaseBits)];
        const auto way = static_cast<float> (fraction << phaseBits) * 0x1p-32f;

        core::Vf32 sum{};
        for (std::size_t i = 0; i < phase.start.size(); ++i)
        {
            core::Vf32 samples;
            std::memcpy (&samples, x - (taps / 2 - 1) + 4 * static_cast<int> (i), sizeof (samples));
            sum += samples * (phase.start[i] + way * phase.change[i]);
        }
        return sum[0] + sum[1] + (sum[2] + sum[3]);
    }

private:
    /** Weights of the taps, and how they change up to the next phase. */
    struct Phase
    {
        std::array<core::Vf32, static_cast<std::size_t> (taps / 4)> start, change;
    };
    std::array<Phase, 64> phases;
};

/** The two kernels of all readers: for tones below the cycle's own rate, and for higher ones, which are read at twice
    the sample rate. */
struct InterpPack
{
    InterpFlt<24> normal{ 0.96494 };
    InterpFlt<12> doubled{ 1.159896529 };

    static const InterpPack& shared();
};
} // namespace resamp_mip
