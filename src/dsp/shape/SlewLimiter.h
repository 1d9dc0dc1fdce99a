#pragma once

#include "dsp/core/Vf32.h"

namespace afx::dsp::shape
{

/** Follows its input, but never faster than so many units a second. */
class SlewLimiter
{
public:
    void set_rate (double unitsPerSecond, double sample_freq)
    {
        step = static_cast<float> (unitsPerSecond / sample_freq);
    }

    core::Vf32 process_sample (core::Vf32 x)
    {
        return output = core::min (core::max (x, output - step), output + step);
    }

    void clear_buffers() { output = core::Vf32{}; }

private:
    float step = 1;
    core::Vf32 output{};
};

} // namespace afx::dsp::shape
