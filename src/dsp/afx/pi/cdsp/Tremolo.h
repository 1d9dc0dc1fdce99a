#pragma once

#include "dsp/afx/pi/param/Rows.h"

/** What the tremolos share. */
namespace afx::pi::cdsp
{

/** Turns an oscillator into a gain: one that swings around unity, or one that bends towards a ceiling. */
struct TremoloCurve
{
    float amount = 0, bias = 0;
    float saturation = 0; // the ceiling is its inverse

    float operator() (float lfo) const
    {
        const float s = std::max (saturation, 0.0001f);
        const float rest = 1 - std::min (0.5f * s * std::max (1 + amount * (bias + lfo), 0.0f), 1.0f);
        return (1 - rest * rest) / s;
    }
};

constexpr param::ParamDesc tremoloSpeed (double start)
{
    using enum param::Curve;
    return param::frequency (
        "Speed\nSpd",
        param::MapPiecewiseLinLog{ 0.5, { { 0.25, 4, logarithmic }, { 0.75, 10 }, { 1, 50, logarithmic } } }, start,
        "%6.3f");
}

constexpr param::ParamDesc tremoloAmount (double start)
{
    using enum param::Curve;
    return param::percentage (
               "Amount\nAmt",
               param::MapPiecewiseLinLog{ 0, { { 0.25, 0.25 }, { 0.75, 1.5, logarithmic }, { 1, 10, logarithmic } } },
               start, "%6.1f")
        .ramped();
}

inline constexpr auto tremoloSaturation = param::amount ("Gain Staturation\nGain Sat\nGSat", 0.75).ramped();
inline constexpr auto tremoloBias = param::balance ("Bias").ramped();

} // namespace afx::pi::cdsp
