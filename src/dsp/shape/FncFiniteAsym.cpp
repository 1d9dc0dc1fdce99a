/*
 * Fills the table once, in double precision, so that a lookup costs only a cubic in floats.
 * Neighbouring segments share value and slope at their joint, which leaves no step or kink there.
 */
#include "dsp/shape/FncFiniteAsym.h"

namespace afx::dsp::shape
{

FncFiniteAsym::FncFiniteAsym (Function function, int minToUse, int max, int segmentsPerUnit)
    : min (static_cast<float> (minToUse))
    , scale (static_cast<float> (segmentsPerUnit))
    , top (static_cast<float> ((max - minToUse) * segmentsPerUnit))
{
    const double width = 1.0 / segmentsPerUnit;
    const double h = width / 2048;
    // The slope is per segment, not per unit. It reads the function slightly outside the range at
    // both ends, so the function must be defined there too.
    const auto slope = [&] (double x) { return (function (x + h) - function (x - h)) / (2 * h) * width; };

    // Hermite interpolation: both ends of a segment have the function's value and slope.
    const int count = (max - minToUse) * segmentsPerUnit;
    for (int i = 0; i < count; ++i)
    {
        const double x = minToUse + i * width;
        const double y = function (x), d0 = slope (x), d1 = slope (x + width);
        const double rise = function (x + width) - y;
        segments.push_back ({ static_cast<float> (y), static_cast<float> (d0),
                              static_cast<float> (3 * rise - 2 * d0 - d1), static_cast<float> (d0 + d1 - 2 * rise) });
    }
    // Input at or above the upper end reads this entry with t = 0. A range of -2 to 2 with 4
    // segments per unit has 16 segments and this one at index 16.
    segments.push_back ({ static_cast<float> (function (max)), 0, 0, 0 });
}

} // namespace afx::dsp::shape
