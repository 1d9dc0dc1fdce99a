/*
 * Fills the table of curves once and blends from it the heights that readers ask for. `findRows`
 * picks the four curves around a control pair, and `mixRows` blends one sample and its successor
 * from them into the reader's Recent. The second relies on the rows and fractions of the first, so
 * it has to come after it.
 */
#include "modulation/fast_Bezier.h"

#include <algorithm>
#include <cmath>

namespace
{
/** Splits a pair value 0..1 into the lower of its two neighbouring table steps and the way to the upper one. */
int tableStep (float value, float& fraction)
{
    // A value of 1 would give step 15 and a neighbour at 16; so it gives 14 and a fraction just
    // below 1. A value of 0.5 gives step 7 and fraction 0.5.
    constexpr float justBelowTop = 14.999999f; // keeps the upper neighbour inside the table
    const float place = std::min (clampUnit (value, 0.5f) * 15.0f, justBelowTop);
    const int step = (int) place;
    fraction = place - (float) step;
    return step;
}
} // namespace

fast_Bezier::fast_Bezier()
    : table ((size_t) (pairSteps * pairSteps * curveSamples))
{
    constexpr int last = curveSamples - 1;
    constexpr float step = 1.0f / (16.0f * (float) last); // x moves by less than a sample per step
    float* curve = table.data();

    for (int i = 0; i < pairSteps; ++i)
        for (int j = 0; j < pairSteps; ++j, curve += curveSamples)
        {
            const float a = (float) i / 15.0f * 3.0f;
            const float b = (float) j / 15.0f * 3.0f;
            float t = 0.0f;

            for (int k = 0; k < last; t += step)
            {
                const float x = a * (1.0f - t) * t + t * t * t;

                // x grows at most three times as fast as t, so by 3/16 of a sample per step: none
                // is skipped.
                if ((int) ((float) last * x) > k)
                    curve[++k] = t * t * t + b * (1.0f - t) * t;
            }

            // t is a sum of rounded steps and needn't land on 1, so the end is set exactly.
            curve[last] = 1.0f;
        }
}

const fast_Bezier& fast_Bezier::shared()
{
    static const fast_Bezier table;
    return table;
}

void fast_Bezier::findRows (float CX, float CY, Recent& recent) const noexcept
{
    const int i = tableStep (CX, recent.fractionX);
    const int j = tableStep (CY, recent.fractionY);
    const auto row = [&] (int x, int y) { return table.data() + (x * pairSteps + y) * curveSamples; };
    recent.rows = { row (i, j), row (i, j + 1), row (i + 1, j), row (i + 1, j + 1) };
    recent.CX = CX;
    recent.CY = CY;
    // Forces `heightAt` to mix again: the same sample number on another curve would else return
    // the old height.
    recent.sample = -1;
}

void fast_Bezier::mixRows (int sample, Recent& recent) noexcept
{
    const auto mix = [&recent] (int n)
    {
        const float x = recent.fractionX, y = recent.fractionY;
        return (1.0f - x) * ((1.0f - y) * recent.rows[0][n] + y * recent.rows[1][n])
               + x * ((1.0f - y) * recent.rows[2][n] + y * recent.rows[3][n]);
    };

    recent.sample = sample;
    recent.mixed = mix (sample);
    recent.mixedNext = mix (std::min (sample + 1, curveSamples - 1));
}
