#pragma once

#include "dsp/afx/pi/param/ParamDesc.h"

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

constexpr param::ParamDesc tremoloSpeed (double start, unsigned group)
{
    using enum param::Curve;
    return { .names = "Speed\nSpd",
             .map =
                 param::MapPiecewiseLinLog{ 0.5, { { 0.25, 4, logarithmic }, { 0.75, 10 }, { 1, 50, logarithmic } } },
             .unit = "Hz",
             .show = { "%6.3f" },
             .start = start,
             .groups = group };
}

constexpr param::ParamDesc tremoloAmount (double start, unsigned group)
{
    using enum param::Curve;
    return { .names = "Amount\nAmt",
             .map =
                 param::MapPiecewiseLinLog{ 0, { { 0.25, 0.25 }, { 0.75, 1.5, logarithmic }, { 1, 10, logarithmic } } },
             .unit = "%",
             .show = { "%6.1f", param::HelperDispNum::Preset::percent },
             .start = start,
             .rampTime = 0.01,
             .groups = group };
}

constexpr param::ParamDesc tremoloSaturation (unsigned group)
{
    return { .names = "Gain Staturation\nGain Sat\nGSat",
             .map = param::TplLin{ 0, 1 },
             .unit = "%",
             .show = { "%5.1f", param::HelperDispNum::Preset::percent },
             .start = 0.75,
             .rampTime = 0.01,
             .groups = group };
}

constexpr param::ParamDesc tremoloBias (unsigned group)
{
    return { .names = "Bias",
             .map = param::TplLin{ -1, 1 },
             .unit = "%",
             .show = { "%+6.1f", param::HelperDispNum::Preset::percent },
             .rampTime = 0.01,
             .groups = group };
}

} // namespace afx::pi::cdsp
