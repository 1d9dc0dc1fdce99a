#pragma once

#include "dsp/core/EachSample.h"
#include "dsp/iir/Bilinear.h"

namespace afx::dsp::iir
{

/** First-order section. Passes its input through until it gets an equation. */
template <typename Sample>
class OnePole
{
public:
    void set_z_eq (const ZEq<float, 2>& eq) { b0 = eq.b[0], b1 = eq.b[1], a1 = eq.a[1]; }

    Sample process_sample (Sample x)
    {
        y1 = b0 * x + b1 * x1 - a1 * y1;
        x1 = x;
        return y1;
    }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl) { core::eachSample (*this, dst, src, nbr_spl); }

    void clear_buffers() { x1 = y1 = Sample{}; }

private:
    float b0 = 1, b1 = 0, a1 = 0;
    Sample x1{}, y1{};
};

} // namespace afx::dsp::iir
