#pragma once

#include "dsp/core/Vf32.h"

#include <span>

namespace afx::dsp::mix
{

/** Puts each channel into a lane of its own, so that one pass runs them all. Lanes without a channel are silent. */
inline void copyToLanes (core::Vf32 dst[], std::span<const float* const> src, int n)
{
    const float* left = src[0];
    if (src.size() < 2)
        for (int i = 0; i < n; ++i)
            dst[i] = core::Vf32{ left[i] };
    else
        for (int i = 0; i < n; ++i)
            dst[i] = core::Vf32{ left[i], src[1][i] };
}

inline void copyFromLanes (std::span<float* const> dst, const core::Vf32 src[], int n)
{
    for (std::size_t c = 0; c < dst.size(); ++c)
        for (int i = 0; i < n; ++i)
            dst[c][i] = src[i][c];
}

} // namespace afx::dsp::mix
