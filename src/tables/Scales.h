#pragma once

#include <array>
#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <initializer_list>

/** The scales that pitches can be held to. Their order is saved in presets; the value texts name them. */
namespace scales
{
/** Bit k: semitone k above the root belongs to the scale. Bit 12 is the next root. */
using Mask = std::uint32_t;

constexpr Mask scale (std::initializer_list<int> semitonesAboveRoot)
{
    Mask mask = (1u << 0) | (1u << 12);
    for (const auto semitone : semitonesAboveRoot)
        mask |= 1u << semitone;
    return mask;
}

constexpr int off = 0;
constexpr int chromatic = 37;

inline constexpr std::array<Mask, 38> masks{ {
    0, // off
    scale ({}),
    scale ({ 7 }),
    scale ({ 5 }),
    scale ({ 5, 7 }),
    scale ({ 5, 7, 9 }),
    scale ({ 3, 6, 9 }),
    scale ({ 5, 7, 9 }),
    scale ({ 2, 4, 7, 9 }),
    scale ({ 2, 5, 7, 10 }),
    scale ({ 3, 5, 8, 10 }),
    scale ({ 2, 5, 7, 9 }),
    scale ({ 3, 5, 7, 10 }),
    scale ({ 1, 5, 7, 8 }),
    scale ({ 1, 5, 6, 9 }),
    scale ({ 4, 6, 7, 10 }),
    scale ({ 1, 5, 7, 9 }),
    scale ({ 2, 4, 6, 8, 10 }),
    scale ({ 3, 5, 6, 7, 10 }),
    scale ({ 1, 4, 6, 7, 10 }),
    scale ({ 1, 4, 5, 6, 8, 10 }),
    scale ({ 2, 4, 5, 7, 9, 11 }),
    scale ({ 2, 3, 5, 7, 9, 10 }),
    scale ({ 1, 3, 5, 7, 8, 10 }),
    scale ({ 2, 4, 6, 7, 9, 11 }),
    scale ({ 2, 4, 5, 7, 9, 10 }),
    scale ({ 2, 3, 5, 7, 8, 10 }),
    scale ({ 1, 3, 5, 6, 8, 10 }),
    scale ({ 2, 3, 5, 7, 8, 11 }),
    scale ({ 2, 3, 5, 7, 9, 11 }),
    scale ({ 1, 3, 5, 7, 9, 10 }),
    scale ({ 2, 4, 6, 8, 9, 11 }),
    scale ({ 2, 4, 6, 7, 9, 10 }),
    scale ({ 2, 4, 5, 7, 8, 10 }),
    scale ({ 2, 3, 5, 6, 8, 10 }),
    scale ({ 1, 3, 4, 6, 8, 10 }),
    scale ({ 2, 4, 5, 7, 8, 11 }),
    scale ({ 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11 }),
} };

/** The nearest pitch of a scale; between two of the same distance the lower one. Semitones above any root. */
inline double nearest (double semitones, int scale) noexcept
{
    if (scale <= off || scale > chromatic)
        return semitones;
    if (scale == chromatic)
        return std::floor (semitones + 0.5);

    const auto root = std::floor (semitones / 12.0) * 12.0;
    const auto above = semitones - root;
    auto best = 0;
    for (int k = 1; k <= 12; ++k)
        if ((masks[static_cast<std::size_t> (scale)] >> k & 1u) != 0 && std::abs (above - k) < std::abs (above - best))
            best = k;
    return root + best;
}
} // namespace scales
