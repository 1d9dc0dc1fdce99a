/*
 * Builds straight-line shapes for tests and checks shapes after an edit, either for the rules that
 * a finished shape must keep or point by point.
 */
#pragma once

#include "modulation/PAXE_SHAPE.h"

#include <gtest/gtest.h>

inline const auto& curveTable = fast_Bezier::shared();

/** A shape of straight segments through the given points. */
inline PAXE_SHAPE lineThrough (const std::vector<juce::Point<float>>& points)
{
    PAXE_SHAPE shape;

    /* n points give n - 1 segments, so fewer than two points leave the shape empty. */
    for (size_t i = 1; i < points.size(); ++i)
        shape.segments.emplace_back (segmentBetween (points[i - 1], points[i]));

    return shape;
}

/** What every finished edit must leave: finite values, and one curve over 0..1 without gaps. */
inline void expectClosed (const PAXE_SHAPE& shape, const char* after)
{
    /* Guards front and back below. A failed ASSERT leaves only this helper, and the calling test
       goes on. */
    ASSERT_FALSE (shape.segments.empty()) << after;
    EXPECT_EQ (shape.segments.front().X1, 0.0f) << after;
    EXPECT_EQ (shape.segments.back().X2, 1.0f) << after;

    for (size_t i = 0; i < shape.segments.size(); ++i)
    {
        const auto& s = shape.segments[i];
        EXPECT_EQ ((PAXE_SHAPE_SEGMENT_Store) s, clampedToUnit (s)) << after;
        EXPECT_LE (s.X1, s.X2) << after;

        if (i > 0)
        {
            /* Compared exactly: even a rounding difference between neighbours counts as a gap. */
            EXPECT_EQ (s.start(), shape.segments[i - 1].end()) << after;
        }
    }
}

inline void expectPoints (const PAXE_SHAPE& shape, const std::vector<juce::Point<float>>& expected, const char* what)
{
    const auto points = shape.get_points_vector();
    ASSERT_EQ (points.size(), expected.size()) << what;

    for (size_t i = 0; i < points.size(); ++i)
        EXPECT_LT (points[i].getDistanceFrom (expected[i]), 1.0e-5f)
            << what << ", point " << i << ": " << points[i].toString();
}
