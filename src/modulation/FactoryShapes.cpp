/*
 * Builds the shapes from two sources: lists of corners joined by straight segments, or formulas
 * sampled over eight equal stretches. An empty corner list is the signal to use a formula, so a
 * shape belongs in one of the two switches, and the corners win if it stands in both.
 */
#include "modulation/FactoryShapes.h"

#include <algorithm>
#include <cmath>

namespace
{
using Points = std::vector<juce::Point<float>>;

/** The corners of the shapes made of straight lines; none for the curved ones. */
Points cornersOf (int number)
{
    switch (number)
    {
        // Two corners at the same x make an upright segment, here the jump from 0 to 1 at x = 0.5.
        case 0: return { { 0, 0 }, { 0.5f, 0 }, { 0.5f, 1 }, { 1, 1 }, { 1, 0 } };                     // square
        case 1: return { { 0, 0 }, { 0.25f, 0 }, { 0.25f, 1 }, { 0.75f, 1 }, { 0.75f, 0 }, { 1, 0 } }; // pulse
        case 4: return { { 0, 0 }, { 1, 1 }, { 1, 0 } };                                               // saw
        case 5: return { { 0, 0.5f }, { 0.5f, 1 }, { 0.5f, 0 }, { 1, 0.5f } }; // saw from the middle
        case 10: return { { 0, 0 }, { 0.5f, 1 }, { 1, 0 } };                   // triangle
        case 11: return { { 0, 1 }, { 0.5f, 0 }, { 1, 1 } };                   // triangle, inverted
        default: return {};
    }
}

/** Half a circle over 0..1, 0 at its ends and 1 in the middle. */
float arch (float x)
{
    // Clamping keeps u within -1 to 1, so the root gets no negative number. x = 0.25 gives u =
    // -0.5 and a height of about 0.87.
    const float u = 2.0f * clampUnit (x) - 1.0f;
    return std::sqrt (1.0f - u * u);
}

/** One arch up, one down, around 0.5. */
float roundWave (float x) { return x < 0.5f ? 0.5f + 0.5f * arch (2.0f * x) : 0.5f - 0.5f * arch (2.0f * (x - 0.5f)); }

float curvedShapeAt (float x, int number)
{
    constexpr float turn = juce::MathConstants<float>::twoPi;

    switch (number)
    {
        case 2: return 0.5f * std::sin (turn * x) + 0.5f;
        case 3: return 0.5f * std::sin (turn * x + juce::MathConstants<float>::halfPi) + 0.5f;
        case 6: return arch (x);
        // The arch moved by half a cycle: 1 at both ends, 0 in the middle.
        case 7: return arch (x < 0.5f ? x + 0.5f : x - 0.5f);
        case 8: return roundWave (x);
        // A quarter of a cycle late: x = 0 reads the wave at 0.75, its lowest point, and x = 0.5
        // reads it at 0.25, its highest.
        case 9: return roundWave (x <= 0.25f ? x + 0.75f : x - 0.25f);
        default: return 0.5f;
    }
}
} // namespace

void _fill_factory_shape (PAXE_SHAPE_Store& store, int number, std::optional<float> flatLevel)
{
    constexpr int curvedSegments = 8;

    const auto corners = cornersOf (number);

    for (size_t i = 1; i < corners.size(); ++i)
        store.push_segment (segmentBetween (corners[i - 1], corners[i]));

    if (corners.empty() && number >= 0 && number < factoryShapeCount)
        for (int i = 0; i < curvedSegments; ++i)
        {
            const auto pointAt = [number] (float x)
            { return juce::Point<float> (x, clampUnit (curvedShapeAt (x, number))); };

            const float x = (float) i / (float) curvedSegments, width = 1.0f / (float) curvedSegments;
            const auto start = pointAt (x), end = pointAt (x + width);
            // The height halfway decides the bend: segment 2 runs from 0.25 to 0.375 and is fitted
            // with the point at 0.3125.
            store.push_segment (segmentBetween (start, end, curvePairThrough (start, end, pointAt (x + width / 2.0f))));
        }

    if (flatLevel)
        for (auto& s : store.segments)
            s.Y1 = s.Y2 = *flatLevel;
}
