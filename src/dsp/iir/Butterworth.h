#pragma once

#include "dsp/core/EachSample.h"
#include "dsp/iir/StateVariable.h"

#include <numbers>

namespace afx::dsp::iir
{

enum class Pass
{
    low,
    high
};

/** Second-order low-pass or high-pass without a peak. Passes nothing until it gets a frequency. */
template <typename Sample, Pass pass>
class Butterworth
{
public:
    /** Takes the frequency constant of Bilinear.h. */
    void set_freq (float k) { filter.set (k, std::numbers::sqrt2_v<float>); }

    Sample process_sample (Sample x)
    {
        const auto out = filter.process_sample (x);
        return pass == Pass::high ? out.high : out.low;
    }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl) { core::eachSample (*this, dst, src, nbr_spl); }

    void clear_buffers() { filter.clear_buffers(); }

private:
    StateVariable<Sample> filter;
};

} // namespace afx::dsp::iir
