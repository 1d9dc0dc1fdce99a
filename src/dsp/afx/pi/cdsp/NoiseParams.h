#pragma once

#include "dsp/afx/pi/param/Rows.h"

/** Levels of the noise reducers. The threshold of a band is its own level times the global one. */
namespace afx::pi::cdsp
{

inline constexpr auto globalNoiseLevel =
    param::gain ("Global level\nGlob level\nGlob lvl\nGLvl",
                 param::MapPiecewiseLinLog{
                     1e-7, { { 0.75, 0.0001, param::Curve::logarithmic }, { 1, 1, param::Curve::logarithmic } } },
                 0.00001, "%+6.1f");

constexpr param::ParamDesc noiseLevel (std::string_view names, int number)
{
    return param::gain (names,
                        param::MapPiecewiseLinLog{ 0, { { 0.25, 0.00390625 }, { 1, 16, param::Curve::logarithmic } } },
                        0, "%+6.1f")
        .numbered (number);
}

} // namespace afx::pi::cdsp
