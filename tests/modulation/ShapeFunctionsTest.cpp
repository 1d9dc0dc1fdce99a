/*
 * Checks the functions that rework a shape as a whole or within a range: doubling, mirroring,
 * flipping, rolling, simplifying, smoothing, inserting parts, stamping and resampling on a grid,
 * and also the factory shapes and conversions. Most tests edit a copy and compare its points or
 * sampled values with numbers worked out by hand. The last test applies random edits one after
 * another to a single shape, repairs it after each and demands closed joints and finite values.
 */
#include "modulation/FactoryShapes.h"
#include "modulation/SHAPE_DRAW_Data.h"
#include "tests/modulation/ShapeTestHelpers.h"

namespace
{
using Point = juce::Point<float>;

// Symmetric about its middle, so doubling and mirroring have to give the same curve.
const PAXE_SHAPE hill = lineThrough ({ { 0, 0.2f }, { 0.5f, 0.6f }, { 1, 0.2f } });

// Takes the shape by value, so one original serves several edits. No repair follows: the points
// compared are those the edit itself leaves.
template <typename Edit>
PAXE_SHAPE edited (PAXE_SHAPE shape, Edit edit)
{
    edit (shape);
    return shape;
}

float valueAt (const PAXE_SHAPE& shape, float x) { return shape.get_value_at_X_Position (x, curveTable); }
} // namespace

TEST (ShapeFunctions, WholeShape)
{
    const auto doubled = edited (hill, [] (auto& s) { s.function_DIV (curveTable); });
    const auto mirrored = edited (hill, [] (auto& s) { s.function_Mirror (curveTable); });
    const auto ramp = lineThrough ({ { 0, 0 }, { 1, 1 } });
    // A ramp tells mirroring from doubling: it climbs in the first half and comes back in the
    // second, with 0.5 at both 0.25 and 0.75.
    const auto rampThere = edited (ramp, [] (auto& s) { s.function_Mirror (curveTable); });

    for (float x = 0.01f; x < 0.5f; x += 0.02f)
    {
        for (const float half : { 0.0f, 0.5f })
        {
            EXPECT_NEAR (valueAt (doubled, x + half), valueAt (hill, 2.0f * x), 1e-4f);
            EXPECT_NEAR (valueAt (mirrored, x + half), valueAt (hill, 2.0f * x), 1e-4f);
        }

        EXPECT_NEAR (valueAt (rampThere, x), 2.0f * x, 1e-4f);
        EXPECT_NEAR (valueAt (rampThere, 1.0f - x), 2.0f * x, 1e-4f);
    }

    // Too many segments to double.
    std::vector<Point> many;

    // 258 points make 257 segments, which are left as they are. With one point fewer there are
    // 256, and these are doubled.
    for (int i = 0; i <= 257; ++i)
        many.emplace_back ((float) i / 257.0f, (float) (i % 2));

    EXPECT_EQ (edited (lineThrough (many), [] (auto& s) { s.function_DIV (curveTable); }).segments.size(), 257u);
    many.erase (many.begin() + 1);
    EXPECT_GT (edited (lineThrough (many), [] (auto& s) { s.function_DIV (curveTable); }).segments.size(), 500u);

    const auto normalised = edited (hill, [] (auto& s) { s.function_Normalize (0, 1); });
    // The heights 0.2 to 0.6 are stretched over the full range: 0.2 becomes 0 and 0.6 becomes 1.
    expectPoints (normalised, { { 0, 0 }, { 0.5f, 1 }, { 1, 0 } }, "normalise");
    expectPoints (edited (normalised, [] (auto& s) { s.function_Normalize (0.25f, 0.75f); }),
                  normalised.get_points_vector(), "already over the full range");

    PAXE_SHAPE bent;
    bent.segments.emplace_back (PAXE_SHAPE_SEGMENT_Store{ 0, 0.25f, 0.125f, 0.625f, 1, 0.75f });
    const auto reversed = PAXE_SHAPE_Store (edited (bent, [] (auto& s) { s.function_FLIP_H(); })).segments[0];
    // The handle is stored as shares of the way from start to end, so both shares turn into one
    // minus themselves. The height stays put: 0.625 of the way from 0.25 to 0.75 is 0.5625, and so
    // is 0.375 of the way from 0.75 to 0.25. These numbers are exact in binary, so an exact
    // comparison works.
    EXPECT_EQ (reversed, (PAXE_SHAPE_SEGMENT_Store{ 0, 0.75f, 0.875f, 0.375f, 1, 0.25f }));
    expectPoints (edited (bent, [] (auto& s) { s.function_FLIP_V(); }), { { 0, 0.75f }, { 1, 0.25f } }, "upside down");
}

TEST (ShapeFunctions, RollMovesOneSegment)
{
    const auto steps = lineThrough ({ { 0, 0 }, { 0.2f, 0.8f }, { 0.7f, 0.4f }, { 1, 0 } });
    const auto left = edited (steps, [] (auto& s) { s.do_Shift (false); });
    // The first segment, 0.2 wide, goes to the end and the others move left by its width: 0.2
    // becomes 0, 0.7 becomes 0.5 and the old end becomes 0.8.
    expectPoints (left, { { 0, 0.8f }, { 0.5f, 0.4f }, { 0.8f, 0 }, { 1, 0.8f } }, "left");
    expectPoints (edited (left, [] (auto& s) { s.do_Shift (true); }), steps.get_points_vector(), "and right again");

    // The jump at the seam travels with the segments, and a loop cannot hold it.
    auto saw = lineThrough ({ { 0, 0 }, { 0.5f, 0.5f }, { 1, 1 } });
    saw.LI = true;
    saw.do_Shift (false);
    // The second segment ends at 1 and the first, now behind it, starts at 0, which leaves a
    // vertical at 0.5.
    expectPoints (saw, { { 0, 0.5f }, { 0.5f, 1 }, { 0.5f, 0 }, { 1, 0.5f } }, "saw");
    EXPECT_FALSE (saw.LI);
}

TEST (ShapeFunctions, SimplifyKeepsWhatCanBeSeen)
{
    const auto rise = lineThrough ({ { 0, 0 }, { 0.3f, 0.3f }, { 0.6f, 0.6f }, { 0.8f, 0.8f }, { 1, 1 } });
    expectPoints (edited (rise, [] (auto& s) { s.SIMPLIFY (0, 1, 0, false); }), { { 0, 0 }, { 1, 1 } },
                  "a straight line");
    // Only the point at 0.3 lies inside the range. Those at 0.6 and 0.8 are as needless for the
    // line but stay.
    expectPoints (edited (rise, [] (auto& s) { s.SIMPLIFY (0, 0.5f, 0, false); }),
                  { { 0, 0 }, { 0.6f, 0.6f }, { 0.8f, 0.8f }, { 1, 1 } }, "only inside the range");

    const auto zigzag = lineThrough ({ { 0, 0 }, { 0.3f, 1 }, { 0.6f, 0 }, { 1, 1 } });
    expectPoints (edited (zigzag, [] (auto& s) { s.SIMPLIFY (0, 1, 32, true); }), zigzag.get_points_vector(),
                  "peaks stay");

    // Points on one line go, corners and the ends of level parts stay.
    const auto bends =
        lineThrough ({ { 0, 0 }, { 0.2f, 0.2f }, { 0.4f, 0.4f }, { 0.6f, 0.4f }, { 0.8f, 0.4f }, { 1, 1 } });
    // The point at 0.2 is on the first slope and the one at 0.6 in the level part, so both go; 0.4
    // and 0.8 are where the direction changes.
    expectPoints (edited (bends, [] (auto& s) { s.function_REMOVE_TANGEANTE (0.02f); }),
                  { { 0, 0 }, { 0.4f, 0.4f }, { 0.8f, 0.4f }, { 1, 1 } }, "tangents");
}

TEST (ShapeFunctions, SmoothingCutsCorners)
{
    // Five segments: the chords' middles take the place of the inner corners.
    const auto zigzag =
        lineThrough ({ { 0, 0 }, { 0.2f, 1 }, { 0.4f, 0.1f }, { 0.6f, 0.9f }, { 0.8f, 0.2f }, { 1, 1 } });
    // The number of points stays. The first inner point is kept, and the next three become the
    // middles of the segments behind them: (0.4, 0.1) and (0.6, 0.9) give (0.5, 0.5), then follow
    // (0.7, 0.55) and (0.9, 0.6).
    expectPoints (edited (zigzag, [] (auto& s) { s.function_SMOOTH(); }),
                  { { 0, 0 }, { 0.2f, 1 }, { 0.5f, 0.5f }, { 0.7f, 0.55f }, { 0.9f, 0.6f }, { 1, 1 } }, "midpoints");

    // The editor's function turns a square into slopes and keeps its range.
    PAXE_SHAPE_Store square;
    _fill_factory_shape (square, 0);
    const auto smooth =
        edited (PAXE_SHAPE (square), [] (auto& s) { EXPECT_TRUE (s.applyFunction (1, 16, 16, curveTable)); });
    expectClosed (smooth, "smooth");
    // The square is low in its first half and high in its second. Away from the edges both levels
    // have to survive the smoothing.
    EXPECT_NEAR (valueAt (smooth, 0.1f), 0.0f, 0.01f);
    EXPECT_NEAR (valueAt (smooth, 0.75f), 1.0f, 0.01f);

    for (const auto& s : smooth.segments)
        EXPECT_TRUE (s.width > 0.0f || s.X1 == 1.0f); // only the jump back to the start is left
}

TEST (ShapeFunctions, BlocksAndSteps)
{
    // Cut a range out, put it elsewhere, also backwards.
    auto shape = lineThrough ({ { 0, 0 }, { 0.25f, 0 }, { 0.5f, 1 }, { 0.75f, 0.5f }, { 1, 0.5f } });
    // The part is widened to a whole shape: 0.25 to 0.75 becomes 0 to 1, and the heights stay.
    const auto part = shape.copyOfRange (0.25f, 0.75f);
    ASSERT_TRUE (part);
    expectPoints (*part, { { 0, 0 }, { 0.5f, 1 }, { 1, 0.5f } }, "range");
    // A range without width gives no part, and neither does one that falls within a single
    // segment.
    EXPECT_FALSE (shape.copyOfRange (0.5f, 0.5f));
    EXPECT_FALSE (shape.copyOfRange (0.3f, 0.4f));

    const auto flat = lineThrough ({ { 0, 0.2f }, { 0.5f, 0.2f }, { 1, 0.2f } });
    // The heights 0, 1 and 0.5 arrive as 0.5, 1 and 0 in the second half, so a jump from 0.2 to
    // 0.5 arises where the part begins.
    expectPoints (edited (flat, [&] (auto& s) { s.insert_shape_STEP_no_repare (*part, 1.0f, 0.5f, true); }),
                  { { 0, 0.2f }, { 0.5f, 0.2f }, { 0.5f, 0.5f }, { 0.75f, 1 }, { 1, 0 } }, "backwards");

    // The step pencil leaves a jump at each side of the cell.
    const auto step = edited (flat, [] (auto& s) { s.draw_step_H (0.25f, 0.75f, 0.9f, curveTable); });
    expectClosed (step, "step pencil");
    // The point at 0.5 lay inside the cell and is replaced by the level piece between the two
    // jumps.
    expectPoints (
        step, { { 0, 0.2f }, { 0.25f, 0.2f }, { 0.25f, 0.9f }, { 0.75f, 0.9f }, { 0.75f, 0.2f }, { 1, 0.2f } }, "step");

    // The line pencil joins the curve on the far side of the cell.
    const auto cells = lineThrough ({ { 0, 0 }, { 0.25f, 0.2f }, { 0.5f, 0.4f }, { 0.75f, 0.6f }, { 1, 0.8f } });

    // The half of the cell that is pointed at gets the drawn height. At 0.3 the line starts at 1
    // and falls to the curve's 0.4 at the far border; at 0.45 it starts from the curve's 0.2 and
    // rises to 1.
    for (const bool firstHalf : { true, false })
    {
        const auto line =
            edited (cells, [&] (auto& s) { s.draw_step_Lin (0.25f, 0.5f, firstHalf ? 0.3f : 0.45f, 1, curveTable); });
        expectClosed (line, "line pencil");
        // The samples sit just inside the borders, since a jump on a border has two heights there.
        EXPECT_NEAR (valueAt (line, 0.2501f), firstHalf ? 1.0f : 0.2f, 0.01f);
        EXPECT_NEAR (valueAt (line, 0.4999f), firstHalf ? 0.4f : 1.0f, 0.01f);
    }
}

TEST (ShapeFunctions, StampFillsItsStep)
{
    const auto flat = lineThrough ({ { 0, 0.5f }, { 1, 0.5f } });
    SHAPE_DRAW_Data tool;

    // Each stamp goes onto a fresh level shape, but the tool is shared: its lengths and kind stay
    // set for the stamps that follow until it is reset.
    const auto stamped = [&] (const SHAPE_DRAW_Data::Step& step)
    {
        auto shape = flat;
        tool.Insert_Step (step, shape, curveTable);
        expectClosed (shape, "stamp");
        return shape;
    };

    // A jump to the level, then a fall over the whole step; the rest stays.
    const auto decay = stamped ({ .index = 1, .count = 4, .level = 0.8f });
    // Step 1 of 4 covers 0.25 to 0.5. The fall from 0.8 to 0 passes 0.4 halfway, at 0.375.
    EXPECT_NEAR (valueAt (decay, 0.2501f), 0.8f, 0.01f);
    EXPECT_NEAR (valueAt (decay, 0.375f), 0.4f, 0.01f);
    EXPECT_EQ (valueAt (decay, 0.6f), 0.5f);

    // Two stamps in one step, the second lower.
    const auto two = stamped ({ .index = 1, .count = 4, .level = 0.8f, .repeats = 2, .levelStep = -0.4f });
    // Each repeat gets half the step, 0.125, so the second begins at 0.375 with 0.8 - 0.4 = 0.4.
    EXPECT_NEAR (valueAt (two, 0.2501f), 0.8f, 0.01f);
    EXPECT_NEAR (valueAt (two, 0.3751f), 0.4f, 0.01f);

    // With the peak on the step, the rise of the first step wraps to the end of the shape.
    tool.attack_length = tool.decay_length = 0.5f;
    tool.stamp_kind = true;
    const auto wrapped = stamped ({ .index = 0, .count = 4 });
    EXPECT_NEAR (valueAt (wrapped, 0.0f), 1.0f, 0.01f);
    EXPECT_NEAR (valueAt (wrapped, 0.9375f), 0.5f, 0.01f);
    EXPECT_NEAR (valueAt (wrapped, 1.0f), 1.0f, 0.01f);
    EXPECT_EQ (valueAt (wrapped, 0.5f), 0.5f);

    // Lengths beyond one step are scaled down together; none at all draws the level.
    tool = {};
    tool.attack_length = 0.7f;
    tool.decay_length = 0.6f;
    // The lengths add up to 1.3, so the rise gets 0.7 / 1.3 = 0.538 of the step.
    EXPECT_NEAR (tool.get_store_shape_from_tool().segments[0].X2, 0.7f / 1.3f, 1e-5f);
    tool.attack_length = tool.decay_length = 0.0f;
    EXPECT_EQ (valueAt (stamped ({ .index = 1, .count = 4, .level = 0.8f }), 0.3f), 0.8f);

    // More steps than are drawn: nothing past the end.
    tool = {};
    EXPECT_EQ (stamped ({ .index = 90, .count = 100 }).segments.size(), 1u);
}

TEST (ShapeFunctions, ChopOnGridResamples)
{
    auto bent = lineThrough ({ { 0, 0 }, { 0.25f, 0.25f }, { 0.25f, 0.75f }, { 1, 1 } });
    // The handle off the diagonal bends the first segment, which shows later whether a function
    // keeps a curve or replaces it with a line.
    bent.segments[0].CX = 0.2f;
    const PAXE_SHAPE_Store shape (bent);

    const auto worstError = [&] (const PAXE_SHAPE_Store& chopped)
    {
        float worst = 0.0f;

        // The start at half a step keeps the samples off the jump at 0.25, where a tiny shift
        // would count as an error of 0.5.
        for (float x = 0.0005f; x < 1.0f; x += 0.001f)
            worst = std::max (worst, std::abs (chopped.get_value_at_X_Position (x, curveTable)
                                               - shape.get_value_at_X_Position (x, curveTable)));

        return worst;
    };

    // A jump on a grid line stays a jump; elsewhere its cell takes it in.
    for (const auto& [cells, segments] : { std::pair{ 4, 5u }, { 3, 3u }, { 1, 1u } })
    {
        // With four cells 0.25 is a grid line, so the jump adds a fifth segment. With three or one
        // it falls inside the first cell and adds none.
        auto chopped = shape;
        chopped.chop_on_grid (cells, curveTable);
        EXPECT_EQ (chopped.segments.size(), segments) << cells;
        EXPECT_EQ (chopped.segments.back().X2, 1.0f);
    }

    auto fine = shape;
    fine.chop_on_grid (128, curveTable);
    EXPECT_LT (worstError (fine), 0.002f);

    // A value right at the end needs the last segment to reach 1 for every number of cells.
    for (int cells = 1; cells <= 128; ++cells)
    {
        auto chopped = shape;
        chopped.chop_on_grid_keep_vertical (cells, curveTable);
        ASSERT_EQ (chopped.segments.back().X2, 1.0f) << cells;
        // This is the largest float below 1. The shape ends at 1, so the value just before it has
        // to be close to that.
        ASSERT_EQ (chopped.get_value_at_X_Position (std::nextafter (1.0f, 0.0f), curveTable) > 0.99f, true) << cells;
    }

    // What already spans one cell, or stands on a line, stays as it is.
    auto kept = shape;
    kept.chop_on_grid_keep_vertical (4, curveTable);
    // The bent segment spans the first cell exactly and keeps its handle. The jump stays too, and
    // the line behind it is cut into three, which makes five.
    EXPECT_EQ (kept.segments[0], shape.segments[0]);
    EXPECT_EQ (kept.segments.size(), 5u);
    EXPECT_LT (worstError (kept), 1e-5f);

    // A number of cells that is not positive leaves the shape alone.
    for (const int none : { 0, -3 })
    {
        kept.chop_on_grid (none, curveTable);
        kept.chop_on_grid_keep_vertical (none, curveTable);
        EXPECT_EQ (kept.segments.size(), 5u);
    }

    // At given positions: curves between two of them stay, and so does a jump at the very start.
    auto listed = shape;
    // Four positions make three pieces, and the jump at 0.25 is the fourth segment.
    listed.chop_on_grid_from_vector ({ 0, 0.25f, 0.5f, 1 }, curveTable);
    EXPECT_EQ (listed.segments[0].CX, 0.2f);
    EXPECT_EQ (listed.segments.size(), 4u);
    EXPECT_LT (worstError (listed), 1e-5f);

    PAXE_SHAPE_Store jump (lineThrough ({ { 0, 1 }, { 0, 0.2f }, { 1, 0.2f } }));
    jump.chop_on_grid_from_vector ({ 0, 0.5f, 1 }, curveTable);
    // The jump at 0 has no width and is not cut; the level line behind it is divided at 0.5.
    EXPECT_EQ (jump.segments.size(), 3u);
    EXPECT_EQ (jump.segments[1], (PAXE_SHAPE_SEGMENT_Store{ 0, 0.2f, 0.5f, 0.5f, 0.5f, 0.2f }));

    // An empty list changes nothing.
    jump.chop_on_grid_from_vector ({}, curveTable);
    EXPECT_EQ (jump.segments.size(), 3u);
}

TEST (ShapeFunctions, FactoryShapes)
{
    struct Expected
    {
        size_t segments;
        float atStart, atThird, atEnd;
    };

    // The expected values at a third of the width: the sine stands at about 0.933 there and the
    // cosine at 0.25.
    const float sine = 0.5f + 0.5f * std::sin (2.0f * 3.14159265f / 3.0f),
                cosine = 0.5f + 0.5f * std::cos (2.0f * 3.14159265f / 3.0f);
    // Circle arcs at x = 1/3. An arc over the whole width has its centre at 0.5 and a radius of
    // 0.5, so the distance 1/6 is a third of the radius. Measured from the start instead, the
    // distance is two thirds of it.
    const float arch = std::sqrt (1.0f - 1.0f / 9.0f), dip = std::sqrt (1.0f - 4.0f / 9.0f);
    // The rows stand in the order of the factory numbers, so a new or moved shape needs its row in
    // the same place.
    const Expected expected[factoryShapeCount]{ { 4, 0, 0, 0 },
                                                { 5, 0, 1, 0 },
                                                { 8, 0.5f, sine, 0.5f },
                                                { 8, 1, cosine, 1 },
                                                { 2, 0, 1 / 3.0f, 0 },
                                                { 3, 0.5f, 5 / 6.0f, 0.5f },
                                                { 8, 0, arch, 0 },
                                                { 8, 1, dip, 1 },
                                                { 8, 0.5f, 0.5f + 0.5f * arch, 0.5f },
                                                { 8, 0, 0.5f + 0.5f * dip, 0 },
                                                { 2, 0, 2 / 3.0f, 0 },
                                                { 2, 1, 1 / 3.0f, 1 } };

    for (int number = 0; number < factoryShapeCount; ++number)
    {
        PAXE_SHAPE_Store shape;
        _fill_factory_shape (shape, number);
        const auto& e = expected[number];
        EXPECT_EQ (shape.segments.size(), e.segments) << number;
        EXPECT_NEAR (shape.get_value_at_X_Position (0, curveTable), e.atStart, 1e-5f) << number;
        // Curved shapes are put together from eight segments and need only come near the formula;
        // the ends have to match far more closely.
        EXPECT_NEAR (shape.get_value_at_X_Position (1 / 3.0f, curveTable), e.atThird, 0.03f) << number;
        EXPECT_NEAR (shape.get_value_at_X_Position (1, curveTable), e.atEnd, 1e-5f) << number;
        expectClosed (PAXE_SHAPE (shape), "factory");

        // With -1 the shape that is passed in keeps its number of segments and is levelled to the
        // given height.
        _fill_factory_shape (shape, -1, 0.5f);
        EXPECT_EQ (shape.segments.size(), e.segments);
        EXPECT_EQ (shape.get_value_at_X_Position (0.4f, curveTable), 0.5f);
    }
}

TEST (ShapeFunctions, Conversions)
{
    PAXE_SHAPE_Store store (lineThrough ({ { 0, 0 }, { 0.5f, 1 }, { 0.5f, 0.2f }, { 1, 0.7f } }));
    store.LI = true;
    store.SP = 4.0f;
    store.eS[20] = 1;

    PAXE_SHAPE editable (store);
    EXPECT_TRUE (editable.LI);
    EXPECT_EQ (PAXE_SHAPE_Store (editable).segments, store.segments);

    auto target = store;
    // Replaces the four-point curve by the single segment of the ramp but leaves eS as it was.
    target.copy_from_store_keep_ELS (PAXE_SHAPE_Store::ramp());
    EXPECT_EQ (target.segments.size(), 1u);
    EXPECT_EQ (target.eS[20], 1);

    // Numbers are written to the base 62 with "a" as the zero and "9" as the last digit, so 62 is
    // one and zero, "ba". A negative number gives an empty text.
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_hexafull_to_string (0), "a");
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_hexafull_to_string (61), "9");
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_hexafull_to_string (62), "ba");
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_hexafull_to_string (-5), "");
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_get_level_colour (1, 1.0f).getARGB(), 0xffffd07au);
    // The top byte is the opacity: a half becomes 0x80.
    EXPECT_EQ (PAXE_SHAPE_Store::MSH_get_colour (7, 0.5f).getARGB(), 0x80ffffffu);
}

TEST (ShapeFunctions, AnyOrderOfEditsLeavesAClosedShape)
{
    // The fixed seed gives the same edits on every run, so the number in a failure message leads
    // back to the same edit.
    juce::Random random (4711);
    const auto unit = [&random] { return random.nextFloat(); };
    // At least every third grid on average is 0, which switches snapping off.
    const auto grid = [&random] { return random.nextInt (3) == 0 ? 0 : random.nextInt (17); };
    SHAPE_DRAW_Data tool;
    PAXE_SHAPE shape (PAXE_SHAPE_Store::ramp());

    for (int edit = 0; edit < 20000; ++edit)
    {
        // The size is read before the edit and serves as the limit for random segment numbers. The
        // limit has to be above 0, so the shape must not become empty.
        const int kind = random.nextInt (27), size = (int) shape.segments.size();
        const int cells = 1 + random.nextInt (32), cell = random.nextInt (cells);
        const float x0 = (float) cell / (float) cells, x1 = (float) (cell + 1) / (float) cells;

        switch (kind)
        {
            case 0: shape.Chop_Segment (unit(), curveTable); break;
            case 1: shape.remove_point_X1 (random.nextInt (size)); break;
            case 2: shape.Selection_Point_Select ({ unit(), unit(), unit(), unit() }, true, random.nextBool()); break;
            case 3: shape.link_unlink (random.nextBool() ? 0 : size); break;
            case 4:
            case 5:
            case 6:
                // Kind 6 moves a handle, kinds 4 and 5 a point. There is one point more than there
                // are segments, hence the larger limit.
                if (kind == 6)
                    shape.Drag_Start_XC (random.nextInt (size), 500, 300, 1.0f);
                else
                    shape.Drag_Start_X1 (random.nextInt (size + 1), 500, 300);

                // The drag may not have started, as on a segment without height; moving and
                // stopping then have to do no harm. Kind 5 also confines the drag to the cell as
                // its block.
                shape.Drag ({ { 500 * (unit() - 0.5f), 300 * (unit() - 0.5f) },
                              grid(),
                              grid(),
                              kind == 5 ? std::optional (juce::Range<float> (x0, x1)) : std::nullopt,
                              unit() });
                shape.Drag_Stop();
                break;
            case 7: shape.draw_step_H (x0, x1, unit(), curveTable); break;
            case 8: shape.draw_step_Lin (x0, x1, x0 + unit() * (x1 - x0), unit(), curveTable); break;
            case 9:
                tool.stamp_kind = random.nextBool();
                tool.attack_length = unit();
                tool.decay_length = unit();
                // The two lengths are drawn independently and may exceed one step together, which
                // brings in the scaling.
                tool.Insert_Step ({ cell, cells, unit(), Point (unit(), unit()), {}, 4 * unit(), unit() - 0.5f }, shape,
                                  curveTable);
                break;
            case 10: shape.SIMPLIFY (0, 1, random.nextInt (33), random.nextBool()); break;
            case 11:
                // A cell that lies within one segment gives no part, and the edit is skipped.
                if (const auto part = shape.copyOfRange (x0, x1))
                    shape.insert_shape_STEP_no_repare (*part, unit(), unit(), random.nextBool());
                break;
            // Kinds 12 to 26 become the function numbers 1 to 15.
            default: shape.applyFunction (kind - 11, cells, random.nextInt (33), curveTable); break;
        }

        // Inserting a part leaves the joints to the caller, so the repair has to come before the
        // check and the next edit.
        shape.Repare_in_case_lot_of_point_mess();
        expectClosed (shape, ("edit " + std::to_string (edit) + ", kind " + std::to_string (kind)).c_str());

        // A broken shape would fail again after the edits that follow, so the run ends at the
        // first failure.
        if (testing::Test::HasFailure())
            break;

        // The middle of a jump is the jump's own position, so verticals are read here as well.
        for (const auto& s : shape.segments)
            ASSERT_TRUE (std::isfinite (valueAt (shape, (s.X1 + s.X2) / 2)));

        // Starting over from a ramp bounds the cost of the edits that follow, as doubling and
        // inserting let the shape grow.
        if (shape.segments.size() > 300)
            shape = PAXE_SHAPE (PAXE_SHAPE_Store::ramp());
    }
}
