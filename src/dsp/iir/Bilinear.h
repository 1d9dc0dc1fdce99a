#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

/** Filter design by the bilinear transform. A prototype in the normalised s-plane, its corner at s = j, becomes a
    digital filter whose corner lies where the frequency constant `k` puts it. */
namespace afx::dsp::iir
{

/** The frequency constant 1 / tan (pi x) for x = frequency / sample rate. */
inline double k_prewarp (double x) { return 1 / std::tan (std::numbers::pi * x); }

/** The same by a polynomial, for coefficients that follow a moving parameter: within 1.1 % up to x = 0.45. */
inline float k_prewarp_fast (float x)
{
    const float x2 = x * x;
    return (0.318309873f - x2 * (1.04719758f + 0.861285448f * x2)) / x;
}

// For a frequency in hertz. One above the band stays at its top, where filters are still stable.

inline float k_prewarp (double hz, double sample_freq)
{
    return static_cast<float> (k_prewarp (std::min (hz / sample_freq, 0.49)));
}

inline float k_prewarp_fast (float hz, double sample_freq)
{
    return k_prewarp_fast (std::min (hz / static_cast<float> (sample_freq), 0.49f));
}

/** Numerator and denominator in z, scaled to a[0] = 1. */
template <typename T, std::size_t size>
struct ZEq
{
    std::array<T, size> b, a;
};

/** From (b0 + b1 s) / (a0 + a1 s). */
template <typename T>
ZEq<T, 2> bilinear1 (std::array<T, 2> b, std::array<T, 2> a, T k)
{
    const T scale = 1 / (a[0] + a[1] * k);
    return { { (b[0] + b[1] * k) * scale, (b[0] - b[1] * k) * scale }, { 1, (a[0] - a[1] * k) * scale } };
}

/** From (b0 + b1 s + b2 s^2) / (a0 + a1 s + a2 s^2). */
template <typename T>
ZEq<T, 3> bilinear2 (std::array<T, 3> b, std::array<T, 3> a, T k)
{
    const T k2 = k * k;
    const T scale = 1 / (a[0] + a[1] * k + a[2] * k2);
    const auto toZ = [&] (const std::array<T, 3>& s) -> std::array<T, 3>
    {
        return { (s[0] + s[1] * k + s[2] * k2) * scale, 2 * (s[0] - s[2] * k2) * scale,
                 (s[0] - s[1] * k + s[2] * k2) * scale };
    };
    auto z = ZEq<T, 3>{ toZ (b), toZ (a) };
    z.a[0] = 1;
    return z;
}

template <typename T>
ZEq<T, 2> onePoleLowPass (T k)
{
    return bilinear1<T> ({ 1, 0 }, { 1, 1 }, k);
}

template <typename T>
ZEq<T, 2> onePoleHighPass (T k)
{
    return bilinear1<T> ({ 0, 1 }, { 1, 1 }, k);
}

} // namespace afx::dsp::iir
