#include "dsp/effects/dclip/PreClipper.h"

#include <algorithm>
#include <cmath>

namespace afx::pi::dclip
{

/** Looks for crossings between the two previous inputs, on a parabola through the last three at -1, 0 and 1. */
void PreClipper::roundCorners (float x, int lane)
{
    const float a = 0.5f * (x + x2[lane]) - x1[lane];
    const float b = 0.5f * (x - x2[lane]);
    for (float limit : { level, -level })
    {
        const float discriminant = b * b - 4 * a * (x1[lane] - limit);
        if (! (discriminant > 0))
            continue;
        for (float root : { std::sqrt (discriminant), -std::sqrt (discriminant) })
            if (const float t = (root - b) / (2 * a); t >= -1 && t < 0)
                addCorner (t + 1, std::copysign (std::min (std::abs (root), 8.0f), limit), lane);
    }
}

/** The residual of a band-limited ramp over four samples. */
void PreClipper::addCorner (float position, float slope, int lane)
{
    const float d = position, d2 = d * d, d3 = d2 * d, d4 = d2 * d2, d5 = d4 * d;
    w0[lane] -= slope * d5 / 120;
    w1[lane] -= slope * (-d5 / 40 + d4 / 24 + d3 / 12 + d2 / 12 + d / 24 + 1 / 120.0f);
    w2[lane] -= slope * (d5 / 40 - d4 / 12 + d2 / 3 - d / 2 + 7 / 30.0f);
    w3[lane] -= slope * (-d5 / 120 + d4 / 24 - d3 / 12 + d2 / 12 - d / 24 + 1 / 120.0f);
}

} // namespace afx::pi::dclip
