#pragma once

#include "dsp/afx/pi/param/ParamDesc.h"

/** Levels of the noise reducers. The threshold of a band is its own level times the global one. */
namespace afx::pi::cdsp
{

constexpr param::ParamDesc globalNoiseLevel (unsigned groups)
{
    using enum param::Curve;
    return { .names = "Global level\nGlob level\nGlob lvl\nGLvl",
             .map = param::MapPiecewiseLinLog{ 1e-7, { { 0.75, 0.0001, logarithmic }, { 1, 1, logarithmic } } },
             .unit = "dB",
             .show = { "%+6.1f", param::HelperDispNum::Preset::decibels },
             .start = 0.00001,
             .groups = groups };
}

constexpr param::ParamDesc noiseLevel (std::string_view names, int number, unsigned groups)
{
    using enum param::Curve;
    return { .names = names,
             .map = param::MapPiecewiseLinLog{ 0, { { 0.25, 0.00390625 }, { 1, 16, logarithmic } } },
             .unit = "dB",
             .show = { "%+6.1f", param::HelperDispNum::Preset::decibels },
             .groups = groups,
             .number = number };
}

} // namespace afx::pi::cdsp
