#pragma once

#include "dsp/core/EachSample.h"
#include "dsp/core/Vf32.h"
#include "dsp/dyn/EnvFollower.h"

#include <algorithm>
#include <cmath>

namespace afx::dsp::dyn
{

/** Keeps the short-term RMS level of a signal at or below a set one. Without look-ahead: the first peak passes. */
template <typename Sample>
class LimiterRms
{
public:
    void set_time (double sample_freq, double seconds) { coef = smoothingCoef (seconds, sample_freq); }

    void set_level (float newLevel) { level = newLevel; }

    Sample process_sample (Sample x)
    {
        using core::max, core::sqrt, std::max, std::sqrt;

        meanSquare += (x * x - meanSquare) * coef;
        return x * (level / sqrt (max (meanSquare, Sample{} + level * level)));
    }

    /** `dst` may be `src`. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl) { core::eachSample (*this, dst, src, nbr_spl); }

    void clear_buffers() { meanSquare = Sample{}; }

private:
    float coef = 0.022421021f; // 1 ms at 44.1 kHz
    float level = 1;
    Sample meanSquare{};
};

} // namespace afx::dsp::dyn
