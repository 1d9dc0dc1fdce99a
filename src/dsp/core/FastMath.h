#pragma once

#include "dsp/core/Vf32.h"

#include <bit>
#include <cmath>
#include <cstdint>

namespace core
{

/** 2^x, at most 0.3 % off and exact for whole numbers. Loops with it vectorise. x between -126 and 127. */
inline float fastExp2 (float x)
{
    const auto towardsZero = static_cast<std::int32_t> (x);
    const auto whole = towardsZero - (static_cast<float> (towardsZero) > x);
    const float f = x - static_cast<float> (whole);
    const float mantissa = (f * (1 / 3.0f) + 2 / 3.0f) * f + 1;
    return std::bit_cast<float> (std::bit_cast<std::int32_t> (mantissa) + whole * (1 << 23));
}

inline Vf32 fastExp2 (Vf32 x)
{
    constexpr float rounder = 12582912; // 1.5 * 2^23: after it's added, the lowest bits are a whole number
    const Vf32 shifted = (x - 0.5f) + rounder;
    const Vf32 f = x - (shifted - rounder);
    const Vf32 mantissa = f * f * (1 / 3.0f) + (f * (2 / 3.0f) + 1);
    return std::bit_cast<Vf32> (std::bit_cast<Vi32> (mantissa) + (std::bit_cast<Vi32> (shifted) << 23));
}

/** log2 of a normal positive number, at most 0.01 off and exact for powers of two. Loops with it vectorise. */
inline float fastLog2 (float x)
{
    const auto bits = std::bit_cast<std::int32_t> (x);
    const auto exponent = (bits >> 23) - 127;
    const float m = std::bit_cast<float> ((bits & 0x7fffff) | 0x3f800000);
    return static_cast<float> (exponent) + (2 - m * (1 / 3.0f)) * m - 5 / 3.0f;
}

inline Vf32 fastLog2 (Vf32 x)
{
    const auto bits = std::bit_cast<Vi32> (x);
    const auto exponent = __builtin_convertvector((bits >> 23) - 127, Vf32);
    const auto m = std::bit_cast<Vf32> ((bits & 0x7fffff) | 0x3f800000);
    return exponent + (2 - m * (1 / 3.0f)) * m - 5 / 3.0f;
}

/** sin (2 pi phase) for a phase between 0 and 1, at most 0.0011 off. Loops with it vectorise. */
inline float fastSine (float phase)
{
    const float x = 0.5f - phase;
    const float parabola = 8 * x - 16 * x * std::abs (x);
    return (parabola * std::abs (parabola) - parabola) * 0.224008f + parabola;
}

} // namespace core
