#pragma once

namespace afx::dsp::mix
{

/** A value at both ends of a block. In between it moves in a straight line. */
struct Glide
{
    float start = 0, end = 0;

    /** The next block starts where this one ends. */
    void arrive() { start = end; }

    float step (int nbr_spl) const { return (end - start) / static_cast<float> (nbr_spl); }

    /** What a function makes of both ends. */
    template <typename Function>
    Glide through (Function function) const
    {
        return { function (start), function (end) };
    }
};

constexpr Glide operator* (float factor, const Glide& glide) { return { factor * glide.start, factor * glide.end }; }

} // namespace afx::dsp::mix
