#pragma once

namespace afx::dsp::mix
{

/** A value that a block moves from where the last one left it. */
struct Glide
{
    float start = 0, end = 0;

    /** The next block starts where this one ends. */
    void arrive() { start = end; }
    float step (int nbr_spl) const { return (end - start) / static_cast<float> (nbr_spl); }
};

} // namespace afx::dsp::mix
