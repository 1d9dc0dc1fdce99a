#pragma once

#include "dsp/core/EachSample.h"
#include "dsp/iir/Bilinear.h"

#include <type_traits>

namespace afx::dsp::iir
{

/** Second-order section in direct form 1. Passes its input through until it gets an equation. */
template <typename Sample>
class Biquad
{
    using Coef = std::conditional_t<std::is_same_v<Sample, double>, double, float>;

public:
    void set_z_eq (const ZEq<Coef, 3>& eq)
    {
        b0 = eq.b[0], b1 = eq.b[1], b2 = eq.b[2];
        a1 = eq.a[1], a2 = eq.a[2];
    }

    Sample process_sample (Sample x)
    {
        const Sample y = b0 * x + (b1 * x1 + b2 * x2 - a2 * y2) - a1 * y1; // the newest output comes last: it's late
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
        return y;
    }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl) { core::eachSample (*this, dst, src, nbr_spl); }

    void clear_buffers() { x1 = x2 = y1 = y2 = Sample{}; }

private:
    Coef b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    Sample x1{}, x2{}, y1{}, y2{};
};

} // namespace afx::dsp::iir
