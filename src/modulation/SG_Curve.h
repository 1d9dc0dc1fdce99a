#pragma once

#include "modulation/SliceContext.h"

#include <algorithm>

/** The values of something during one slice, 0 to 1. */
struct SG_Curve
{
    /** Entry count is the next slice's first value, computed one sample early. */
    std::array<float, sliceSamples + 1> out{};

    /** Off: only out[0] counts, and it holds for the whole slice. */
    bool varies = false;

    float operator[] (std::size_t sample) const noexcept { return varies ? out[sample] : out[0]; }
};

/** A look at somebody's curve or standing value. Null: there is none. */
struct SG_Values
{
    const float* values = nullptr;
    bool varies = false;

    SG_Values() = default;
    SG_Values (const SG_Curve& curve) noexcept
        : values (curve.out.data())
        , varies (curve.varies)
    {
    }
    explicit SG_Values (const float& standing) noexcept
        : values (&standing)
    {
    }

    explicit operator bool() const noexcept { return values != nullptr; }
    float operator[] (std::size_t sample) const noexcept { return varies ? values[sample] : values[0]; }
    SG_Values orElse (const float& standing) const noexcept { return *this ? *this : SG_Values (standing); }
};

/** Replaces each value v of a curve by op (v, the inputs' values there). */
template <typename Op, typename... Inputs>
void combine (SG_Curve& curve, int count, Op op, const Inputs&... inputs)
{
    if (! (curve.varies || ... || inputs.varies))
    {
        curve.out[0] = op (curve.out[0], inputs[0]...);
        return;
    }

    const auto size = static_cast<std::size_t> (count) + 1;
    if (! curve.varies)
        std::fill_n (curve.out.begin(), size, curve.out[0]);
    curve.varies = true;
    for (std::size_t i = 0; i < size; ++i)
        curve.out[i] = op (curve.out[i], inputs[i]...);
}
