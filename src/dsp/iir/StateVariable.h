#pragma once

namespace afx::dsp::iir
{

/** Second-order filter with all its outputs at once. Exact also at the bottom of the band, where a biquad in single
    precision drifts away, and calm while its frequency moves. */
template <typename Sample>
class StateVariable
{
public:
    struct Outputs
    {
        Sample low, band, high; // 1, s and s^2 over 1 + damping s + s^2
    };

    /** Takes the frequency constant of Bilinear.h. */
    void set (float k, float damping)
    {
        g = 1 / k;
        input = 1 / (1 + g * (g + damping));
        feedback = (g + damping) * input;
    }

    Outputs process_sample (Sample x)
    {
        const Sample high = input * (x - low) - feedback * band;
        const Sample middle = g * high + band;
        const Sample y = g * middle + low;
        band = g * high + middle;
        low = g * middle + y;
        return { y, middle, high };
    }

    void clear_buffers() { band = low = Sample{}; }

private:
    float g = 0, input = 0, feedback = 0;
    Sample band{}, low{}; // states of the two integrators
};

} // namespace afx::dsp::iir
