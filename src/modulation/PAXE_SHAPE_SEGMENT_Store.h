#pragma once

#include <juce_graphics/juce_graphics.h>

/** One piece of a shape: a curve from (X1, Y1) to (X2, Y2), all within 0..1.

    CX and CY bend it. They are relative to the segment's own box, 0 at the start and 1 at the end: the curve is the
    cubic Bézier with both inner control points there. CX == CY is a straight line, X1 == X2 a vertical jump. */
struct PAXE_SHAPE_SEGMENT_Store
{
    float X1 = 0.0f, Y1 = 0.0f;
    float CX = 0.5f, CY = 0.5f;
    float X2 = 1.0f, Y2 = 1.0f;

    bool operator== (const PAXE_SHAPE_SEGMENT_Store&) const = default;
};

/** `value` held within 0..1; what is not a number becomes `ifNaN`. */
inline float clampUnit (float value, float ifNaN = 0.0f) noexcept
{
    if (value != value)
        return ifNaN;

    return value < 0.0f ? 0.0f : (value > 1.0f ? 1.0f : value);
}

/** The segment with all six values within 0..1. */
inline PAXE_SHAPE_SEGMENT_Store clampedToUnit (const PAXE_SHAPE_SEGMENT_Store& s) noexcept
{
    return { clampUnit (s.X1, 0.5f), clampUnit (s.Y1, 0.5f), clampUnit (s.CX, 0.5f),
             clampUnit (s.CY, 0.5f), clampUnit (s.X2, 0.5f), clampUnit (s.Y2, 0.5f) };
}

inline PAXE_SHAPE_SEGMENT_Store segmentBetween (juce::Point<float> start, juce::Point<float> end,
                                                juce::Point<float> curve = { 0.5f, 0.5f }) noexcept
{
    return { start.x, start.y, curve.x, curve.y, end.x, end.y };
}

/** The pair (CX, CY) that puts the curve handle of a segment from `start` to `end` at `handle`. */
juce::Point<float> curvePairThrough (juce::Point<float> start, juce::Point<float> end,
                                     juce::Point<float> handle) noexcept;
