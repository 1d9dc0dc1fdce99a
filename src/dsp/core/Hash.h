#pragma once

#include <cstdint>

namespace core
{

/** Scatters the numbers 0, 1, 2 … evenly over all 32 bits, each to another place: noise that repeats itself exactly. */
constexpr std::uint32_t hash (std::uint32_t x)
{
    x = (x ^ (x >> 16)) * 0x7feb352du;
    x = (x ^ (x >> 15)) * 0x846ca68bu;
    return x ^ (x >> 16);
}

} // namespace core
