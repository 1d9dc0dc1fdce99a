/*
 * Checks what a shape answers at a position and what changes to its segments do to that answer.
 * Lookups go through one shared curve table, which is compared with the same curve solved by
 * bisection. The other tests build shapes from literal segments, whose six numbers are start
 * point, curve pair and end point, and read them with and without a cursor, after flipping and
 * blending, and as a shaper.
 */
#include "modulation/PAXE_SHAPE_Store.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

namespace
{
const auto notANumber = std::numeric_limits<float>::quiet_NaN();
const auto& table = fast_Bezier::shared();

/** The curve solved instead of looked up: y where 3 p (1 - t) t + t^3 reaches x. */
double solvedCurve (double cx, double cy, double x)
{
    const auto along = [] (double c, double t) { return 3.0 * c * (1.0 - t) * t + t * t * t; };
    // Halves the range of t 60 times. This closes in on the solution because x never falls along
    // the curve for cx between 0 and 1.
    double low = 0.0, high = 1.0;

    for (int i = 0; i < 60; ++i)
        (along (cx, (low + high) / 2) < x ? low : high) = (low + high) / 2;

    return along (cy, low);
}

PAXE_SHAPE_Store shapeOf (std::vector<PAXE_SHAPE_SEGMENT_Store> segments)
{
    PAXE_SHAPE_Store shape;
    shape.segments = std::move (segments);
    return shape;
}
} // namespace

TEST (ShapeStore, TableFollowsTheCurve)
{
    fast_Bezier::Recent recent;

    // Pairs on the table's own grid meet the curve itself; others lie between their neighbours.
    for (const auto& [cx, cy] :
         { std::pair{ 0.2f, 0.8f }, { 0.8f, 0.2f }, { 0.0f, 1.0f }, { 1.0f, 0.0f }, { 1.0f, 0.6f } })
        for (float x = 0.1f; x < 1.0f; x += 0.1f)
            EXPECT_NEAR (table.heightAt (x, cx, cy, recent), solvedCurve (cx, cy, x), 0.002)
                << cx << ' ' << cy << ' ' << x;

    const auto middle = [&] (float cx, float cy) {
        return shapeOf ({ { 0, 0, cx, cy, 1, 1 } }).get_value_at_X_Position (0.5f, table);
    };

    // For x = 0.5 the pair 0.2, 0.8 is met near t = 0.7244: 0.6 * 0.2756 * 0.7244 + 0.7244^3 is
    // about 0.5, and the same t with 0.8 gives 0.8593. The swapped pair mirrors it to 1 - 0.8593 =
    // 0.1407.
    EXPECT_NEAR (middle (0.2f, 0.8f), 0.8593f, 0.0005f);
    EXPECT_NEAR (middle (0.8f, 0.2f), 0.1407f, 0.0005f);
    EXPECT_NEAR (middle (0.0f, 1.0f), 0.9912f, 0.0005f);
    EXPECT_EQ (middle (0.5f, 0.5f), 0.5f);
}

TEST (ShapeStore, ReadsEveryPlaceOfAShape)
{
    // A bent rise, a jump down and a flat end.
    const auto shape = shapeOf ({ { 0, 0.2f, 0.2f, 0.8f, 0.5f, 0.8f },
                                  { 0.5f, 0.8f, 0.5f, 0.5f, 0.5f, 0.1f },
                                  { 0.5f, 0.1f, 0.5f, 0.5f, 1, 0.1f } });

    PAXE_SHAPE_Store::Cursor cursor;
    EXPECT_EQ (shape.get_value_at_X_Position (-3.0f, table, cursor), 0.2f);
    // 0.25 is the middle of the first segment, which rises by 0.6 from 0.2, so the result is about
    // 0.716.
    EXPECT_NEAR (shape.get_value_at_X_Position (0.25f, table, cursor), 0.2f + 0.6f * 0.8593f, 0.0005f);
    // All three segments touch 0.5; the value after the jump counts, and the cursor moves on to
    // the last one.
    EXPECT_FLOAT_EQ (shape.get_value_at_X_Position (0.5f, table, cursor), 0.1f);
    EXPECT_EQ (cursor.segment, 2);
    EXPECT_EQ (shape.get_value_at_X_Position (7.0f, table, cursor), 0.1f);
    EXPECT_EQ (shape.get_value_at_X_Position (notANumber, table, cursor), 0.5f);

    // A cursor that comes from elsewhere changes no value.
    for (float x = 0.0f; x <= 1.0f; x += 0.01f)
        EXPECT_EQ (shape.get_value_at_X_Position (x, table, cursor), shape.get_value_at_X_Position (x, table));

    // This index lies past the three segments, so it must not be used as it stands; the lookup
    // still has to find the right segment.
    cursor.segment = 99;
    EXPECT_FLOAT_EQ (shape.get_value_at_X_Position (0.6f, table, cursor), 0.1f);

    // Without segments, and in a gap.
    EXPECT_EQ (PAXE_SHAPE_Store().get_value_at_X_Position (0.3f, table), 0.5f);
    // No segment covers 0.4 between the ends at 0.2 and 0.6, so the result is 0.5, as for a shape
    // without segments.
    EXPECT_EQ (shapeOf ({ { 0, 0, 0.5f, 0.5f, 0.2f, 1 }, { 0.6f, 1, 0.5f, 0.5f, 1, 1 } })
                   .get_value_at_X_Position (0.4f, table),
               0.5f);
}

TEST (ShapeStore, SurvivesHostileNumbers)
{
    PAXE_SHAPE_Store read;
    // Positions are divided by 64 on reading, so 16 becomes 0.25. Results outside 0..1 are
    // clamped, and NaN becomes 0.5.
    read.add_segment_abcdef (0, 9e14, 9e14, notANumber, 16, -5);
    read.add_segment_abcdef (16, notANumber, std::numeric_limits<double>::infinity(), 0, 9e9, 1e5);
    EXPECT_EQ (read.segments[0], (PAXE_SHAPE_SEGMENT_Store{ 0, 1, 1, 0.5f, 0.25f, 0 }));
    EXPECT_EQ (read.segments[1], (PAXE_SHAPE_SEGMENT_Store{ 0.25f, 0.5f, 1, 0, 1, 1 }));

    // Pairs that never went through a reader.
    for (const float pair : { 9e9f, -9e9f, notANumber, std::numeric_limits<float>::infinity() })
        for (float x = 0.0f; x <= 1.0f; x += 0.05f)
        {
            const float y = shapeOf ({ { 0, 0.1f, pair, 0.3f, 1, 0.9f } }).get_value_at_X_Position (x, table);
            // A NaN in y fails these comparisons, so it is caught as well.
            EXPECT_TRUE (y >= 0.1f && y <= 0.9f) << pair << ' ' << x << ' ' << y;
        }
}

TEST (ShapeStore, FlipAndBlend)
{
    const auto shape = shapeOf ({ { 0, 0.25f, 0.25f, 0.75f, 0.25f, 1 }, { 0.25f, 1, 0.5f, 0.5f, 1, 0 } });

    auto flipped = shape;
    flipped.function_FLIP_H();

    for (float x = 0.05f; x < 1.0f; x += 0.1f)
        EXPECT_NEAR (flipped.get_value_at_X_Position (x, table), shape.get_value_at_X_Position (1.0f - x, table),
                     0.003f);

    // Exact equality can be asked for because quarters and halves mirror around the middle without
    // rounding in float.
    flipped.function_FLIP_H();
    EXPECT_EQ (flipped.segments, shape.segments);

    EXPECT_EQ (shape.blended (1.0f).segments, shape.segments);

    // Blending at 0 leaves the plain ramp y = x.
    for (float x = 0.0f; x <= 1.0f; x += 0.1f)
        EXPECT_NEAR (shape.blended (0.0f).get_value_at_X_Position (x, table), x, 1e-6f);
}

TEST (ShapeStore, ShaperIsOddAndCoversTheInput)
{
    auto curve = shapeOf ({ { 0, 0, 0.2f, 0.8f, 0.5f, 0.7f }, { 0.5f, 0.7f, 0.5f, 0.5f, 1, 1 } });

    for (const float speed : { 1.0f, 2.0f, 2.5f, 7.3f, 900.0f, notANumber })
    {
        curve.SP = speed;
        const auto shaper = curve.shaper (0.8f);
        EXPECT_EQ (shaper.segments.front().X1, 0.0f);
        EXPECT_EQ (shaper.segments.back().X2, 1.0f);

        for (size_t i = 1; i < shaper.segments.size(); ++i)
            EXPECT_NEAR (shaper.segments[i].X1, shaper.segments[i - 1].X2, 1e-5f) << speed;

        // Odd around the middle means that the values at x and 1 - x add up to 1.
        for (float x = 0.013f; x < 0.5f; x += 0.05f)
            EXPECT_NEAR (shaper.get_value_at_X_Position (x, table) + shaper.get_value_at_X_Position (1.0f - x, table),
                         1.0f, 0.01f)
                << speed << ' ' << x;
    }

    // A clean ramp passes the input unchanged, and so does a shape without segments.
    for (const auto& source : { PAXE_SHAPE_Store::ramp(), PAXE_SHAPE_Store() })
        for (float x = 0.0f; x <= 1.0f; x += 0.1f)
            EXPECT_NEAR (source.shaper (1.0f).get_value_at_X_Position (x, table), x, 1e-6f);

    EXPECT_EQ (PAXE_SHAPE_Store().get_points_vector().size(), 2u);
}
