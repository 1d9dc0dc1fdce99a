#pragma once

#include <numbers>

namespace afx::dsp::iir
{

enum class Pass
{
    low,
    high
};

/** Second-order low-pass or high-pass without a peak, as a state-variable filter: exact also at the bottom of the band,
    where a biquad in single precision drifts away. Passes nothing until it gets a frequency. */
template <typename Sample, Pass pass>
class ButterworthOf
{
public:
    /** Takes the frequency constant of Bilinear.h. */
    void set_freq (float k)
    {
        constexpr float damping = std::numbers::sqrt2_v<float>;
        g = 1 / k;
        input = 1 / (1 + g * (g + damping));
        feedback = (g + damping) * input;
    }

    Sample process_sample (Sample x)
    {
        const Sample high = input * (x - low) - feedback * band;
        const Sample middle = g * high + band;
        const Sample y = g * middle + low;
        band = g * high + middle;
        low = g * middle + y;
        return pass == Pass::high ? high : y;
    }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl)
    {
        auto filter = *this; // a copy that `dst` can't overlap stays in registers
        for (int i = 0; i < nbr_spl; ++i)
            dst[i] = filter.process_sample (src[i]);
        *this = filter;
    }

    void clear_buffers() { band = low = Sample{}; }

private:
    float g = 0, input = 0, feedback = 0;
    Sample band{}, low{}; // states of the two integrators
};

} // namespace afx::dsp::iir
