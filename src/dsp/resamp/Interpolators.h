#pragma once

/** Read between samples. The point lies `groupDelay` samples after the first one of `impulseLength`, plus the fraction
    `t` between 0 and 1. */
namespace afx::dsp::resamp
{

/** Third order through the two middle samples, with their slopes. */
struct InterpolatorHermite43
{
    static constexpr int impulseLength = 4;
    static constexpr int groupDelay = 1;

    static float process_sample (const float x[], float t)
    {
        const float slope = 0.5f * (x[2] - x[0]);
        const float a = 0.5f * (x[3] - x[0]) + 1.5f * (x[1] - x[2]);
        return ((a * t + (x[0] - x[1] + slope - a)) * t + slope) * t + x[1];
    }
};

/** Linear. */
struct InterpolatorLerp
{
    static constexpr int impulseLength = 2;
    static constexpr int groupDelay = 0;

    static float process_sample (const float x[], float t) { return (x[1] - x[0]) * t + x[0]; }
};

} // namespace afx::dsp::resamp
