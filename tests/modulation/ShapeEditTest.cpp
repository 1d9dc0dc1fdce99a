/*
 * Checks the editing of a shape made of joined segments: repair, picking, selection, dragging,
 * chopping, rebuilding from points and undo. Expected points are in shape units from 0 to 1 with y
 * upwards, while picking, rectangles and drags count y from the top, so the helpers flip it. Most
 * tests build a shape from straight lines, apply an edit and compare the resulting points; damaged
 * or dragged shapes go through the repair first where closed joints are expected.
 */
#include "modulation/ChangesManager.h"
#include "tests/modulation/ShapeTestHelpers.h"

namespace
{
using Point = juce::Point<float>;
using Hit = PAXE_SHAPE::Hit;

// One pixel is a thousandth of the shape, so an offset of 0.01 in the tests below is 10 pixels.
constexpr int viewSize = 1000;

PAXE_SHAPE::HitResult hitTest (const PAXE_SHAPE& shape, Point at, bool pointsOnly = false)
{
    return shape.get_X_Y_From_shape (at.x, 1.0f - at.y, viewSize, viewSize, curveTable, pointsOnly, 1.0f);
}

/** Drags by an offset in shape units. */
PAXE_SHAPE dragged (PAXE_SHAPE shape, int point, Point by, int gridX = 0, int gridY = 0)
{
    shape.Drag_Start_X1 (point, viewSize, viewSize);
    // Turns shape units into pixels and flips y: { 0.05, 0.1 } becomes 50 to the right and 100 up,
    // which is -100 in the view.
    shape.Drag ({ by * Point (viewSize, -viewSize), gridX, gridY });
    shape.Drag_Stop();
    shape.Repare_in_case_lot_of_point_mess();
    return shape;
}

float largestDifference (const PAXE_SHAPE& a, const PAXE_SHAPE& b)
{
    // Compares at steps of a thousandth, so a deviation narrower than that can slip through.
    float largest = 0.0f;

    for (float x = 0.0f; x <= 1.0f; x += 0.001f)
        largest = std::max (
            largest, std::abs (a.get_value_at_X_Position (x, curveTable) - b.get_value_at_X_Position (x, curveTable)));

    return largest;
}
} // namespace

TEST (ShapeEdit, RepairClosesWhateverItGets)
{
    // The first segment ends at (0.4, 1) and the next starts at (0.6, 0.5). The repair moves the
    // earlier end to the later start and stretches the last end from 0.9 to 1.
    auto gap = lineThrough ({ { 0, 0 }, { 0.4f, 1 } });
    gap.segments.push_back (lineThrough ({ { 0.6f, 0.5f }, { 0.9f, 0 } }).segments[0]);
    gap.Repare_in_case_lot_of_point_mess();
    expectClosed (gap, "a gap");
    expectPoints (gap, { { 0, 0 }, { 0.6f, 0.5f }, { 1, 0 } }, "the next start wins");

    // Several faults at once: the shape starts at 0.1, the last segment runs backwards from 0.3 to
    // 0.2, one handle is not a number and one height is far out of range. Only a closed result is
    // asked for, not particular points.
    auto disorder = lineThrough ({ { 0.1f, 0 }, { 0.5f, 1 } });
    disorder.segments.push_back (lineThrough ({ { 0.7f, 1 }, { 0.8f, 1 } }).segments[0]);
    disorder.segments.push_back (lineThrough ({ { 0.3f, 0 }, { 0.2f, 1 } }).segments[0]);
    disorder.segments[0].CX = std::numeric_limits<float>::quiet_NaN();
    disorder.segments[1].Y2 = 9e9f;
    disorder.Repare_in_case_lot_of_point_mess();
    expectClosed (disorder, "segments out of order");

    // An empty shape stays empty and still has a value to read, the middle height.
    PAXE_SHAPE nothing;
    nothing.Repare_in_case_lot_of_point_mess();
    EXPECT_TRUE (nothing.segments.empty());
    EXPECT_EQ (nothing.get_value_at_X_Position (0.3f, curveTable), 0.5f);

    // A spike without width folds into one jump; a staircase of jumps in one direction stays.
    auto spike = lineThrough ({ { 0, 0 }, { 0.5f, 0 }, { 0.5f, 1 }, { 0.5f, 0.3f }, { 1, 0.3f } });
    // At 0.5 the shape goes up from 0 to 1 and back to 0.3. The two opposite jumps become one from
    // 0 to 0.3.
    spike.Repare_in_case_lot_of_point_mess (PAXE_SHAPE::Verticals::merge);
    expectPoints (spike, { { 0, 0 }, { 0.5f, 0 }, { 0.5f, 0.3f }, { 1, 0.3f } }, "a spike");

    // Both jumps at 0.5 lead upwards, from 0 to 0.3 and on to 1, so the step between them is kept
    // and the four segments remain.
    auto stairs = lineThrough ({ { 0, 0 }, { 0.5f, 0 }, { 0.5f, 0.3f }, { 0.5f, 1 }, { 1, 1 } });
    stairs.Repare_in_case_lot_of_point_mess (PAXE_SHAPE::Verticals::merge);
    EXPECT_EQ (stairs.segments.size(), 4u);
}

TEST (ShapeEdit, HitTestFindsWhatLiesUnderThePointer)
{
    // The curve falls as 0.8 - 1.2x up to the middle and then rises as 0.2 + 1.4(x - 0.5). At 0.41
    // it stands at 0.308, so the case "a little off" points 12 pixels above it. A miss still names
    // the segment at that x, and beyond the end the last one.
    auto shape = lineThrough ({ { 0, 0.8f }, { 0.5f, 0.2f }, { 1, 0.9f } });

    const struct
    {
        const char* what;
        Point at;
        Hit hit;
        int segment;
    } cases[]{ { "first point", { 0.01f, 0.81f }, Hit::point, 0 },
               { "inner point", { 0.51f, 0.21f }, Hit::point, 1 },
               { "final point", { 0.99f, 0.89f }, Hit::finalPoint, 1 },
               { "handle", { 0.25f, 0.51f }, Hit::handle, 0 },
               { "falling curve", { 0.4f, 0.32f }, Hit::curve, 0 },
               { "falling curve, a little off", { 0.41f, 0.32f }, Hit::curve, 0 },
               { "rising curve", { 0.6f, 0.34f }, Hit::curve, 1 },
               { "far below the falling curve", { 0.1f, 0.55f }, Hit::nothing, 0 },
               { "empty space", { 0.5f, 0.8f }, Hit::nothing, 1 },
               { "beyond the end", { 1.2f, 0.5f }, Hit::nothing, 1 } };

    for (const auto& c : cases)
    {
        const auto result = hitTest (shape, c.at);
        EXPECT_EQ (result.hit, c.hit) << c.what;
        EXPECT_EQ (result.segment, c.segment) << c.what;

        if (result.hit == Hit::curve)
        {
            // A hit on the curve reports a place on the curve, not the pointer's own: the pointer
            // may be 0.012 away in height, the reported place no more than 0.002.
            EXPECT_NEAR (result.position.y, shape.get_value_at_X_Position (result.position.x, curveTable), 0.002f)
                << c.what;
        }

        if (c.hit == Hit::handle || c.hit == Hit::curve)
        {
            EXPECT_EQ (hitTest (shape, c.at, true).hit, Hit::nothing) << c.what << ", points only";
        }
    }

    // Of several in reach the nearest counts.
    std::vector<Point> crowd;
    // The points stand about 32 pixels apart and alternate by 20 in height. A pointer 4 pixels
    // aside is therefore still far nearer to its own point than to the neighbour, which is about
    // 35 away.
    for (int i = 0; i <= 31; ++i)
        crowd.emplace_back ((float) i / 31.0f, i % 2 == 0 ? 0.5f : 0.52f);
    const auto crowded = lineThrough (crowd);
    // The ends are left out: the final point has no segment of its own and would report number 30,
    // not 31.
    for (int i = 1; i < 31; ++i)
        for (const auto aside : { -4.0f, 4.0f })
            EXPECT_EQ (hitTest (crowded, crowd[(size_t) i].translated (aside / viewSize, 0), true).segment, i) << aside;

    // Selected points are easier to catch.
    EXPECT_NE (hitTest (shape, { 0.5f, 0.17f }).hit, Hit::point);
    // The pointer is 30 pixels below the point, which is too far while the point is not selected
    // and near enough once it is.
    shape.segments[1].point_selected = true;
    EXPECT_EQ (hitTest (shape, { 0.5f, 0.17f }).hit, Hit::point);
}

TEST (ShapeEdit, RectangleSelectsPointsAndHandles)
{
    auto shape = lineThrough ({ { 0, 0 }, { 0.5f, 0.5f }, { 1, 1 } });

    // The joint of two segments is the later one's start.
    shape.Selection_Point_Select ({ 0.4f, 0.4f, 0.2f, 0.2f }, true, false);
    EXPECT_FALSE (shape.segments[0].end_selected);
    EXPECT_TRUE (shape.segments[1].point_selected);
    EXPECT_FALSE (shape.segments[0].handle_selected);

    // y counts from the top: this is the handle of the rising second half, and the final point.
    shape.Selection_Point_Select ({ 0.7f, 0.0f, 0.4f, 0.3f }, true, true);
    // The start at (0.5, 0.5) lies outside this rectangle. It is still selected from the call
    // before, because the last argument keeps the earlier selection.
    EXPECT_TRUE (shape.segments[1].point_selected && shape.segments[1].handle_selected
                 && shape.segments[1].end_selected);

    // Without that argument an empty rectangle clears the selection.
    shape.Selection_Point_Select ({}, true, false);
    EXPECT_FALSE (shape.segments[1].point_selected || shape.segments[1].handle_selected
                  || shape.segments[1].end_selected);
}

TEST (ShapeEdit, DragSnapsAndStaysBetweenNeighbours)
{
    const auto shape = lineThrough ({ { 0, 0.2f }, { 0.27f, 0.5f }, { 0.6f, 0.5f }, { 1, 0.8f } });

    expectPoints (dragged (shape, 1, { 0.05f, 0.1f }), { { 0, 0.2f }, { 0.32f, 0.6f }, { 0.6f, 0.5f }, { 1, 0.8f } },
                  "free");
    // The point stops at the neighbour's 0.6 and at the top, although the pointer goes on to 1.17
    // and 2.5.
    expectPoints (dragged (shape, 1, { 0.9f, 2 }), { { 0, 0.2f }, { 0.6f, 1 }, { 0.6f, 0.5f }, { 1, 0.8f } },
                  "to the next");
    // On a grid of four, 0.3 goes to 0.25 and the height 0.6 goes to 0.5.
    expectPoints (dragged (shape, 1, { 0.03f, 0.1f }, 4, 4),
                  { { 0, 0.2f }, { 0.25f, 0.5f }, { 0.6f, 0.5f }, { 1, 0.8f } }, "snap");
    // The pointer arrives at 0.3, whose nearest line is 0.25. That lies before the neighbour at
    // 0.27, so the point takes 0.5 instead.
    expectPoints (dragged (shape, 2, { -0.3f, 0 }, 4), { { 0, 0.2f }, { 0.27f, 0.5f }, { 0.5f, 0.5f }, { 1, 0.8f } },
                  "the first line beyond the neighbour");
    // The two end points move in height only; their x stays at 0 and 1 whatever the pointer does
    // sideways.
    expectPoints (dragged (shape, 0, { 0.3f, 0.1f }), { { 0, 0.3f }, { 0.27f, 0.5f }, { 0.6f, 0.5f }, { 1, 0.8f } },
                  "first");
    expectPoints (dragged (shape, 3, { -0.3f, 0.1f }), { { 0, 0.2f }, { 0.27f, 0.5f }, { 0.6f, 0.5f }, { 1, 0.9f } },
                  "last");

    // Selected neighbours move as one, in a single call, and come back when the pointer does.
    auto two = shape;
    // Both move by 0.35 and keep their distance of 0.33. Moving them one after the other would
    // stop the first at the second's old place, 0.6.
    two.segments[1].point_selected = two.segments[2].point_selected = true;
    expectPoints (dragged (two, 1, { 0.35f, 0 }), { { 0, 0.2f }, { 0.62f, 0.5f }, { 0.95f, 0.5f }, { 1, 0.8f } },
                  "two together");
    two.Drag_Start_X1 (2, viewSize, viewSize);
    EXPECT_TRUE (two.isDragged());
    // Offsets count from the start of the drag and not from the previous call, so an offset of
    // zero restores the points even after they were pushed against the end.
    two.Drag ({ { 900, 0 } });
    two.Drag ({ { 0, 0 } });
    expectPoints (two, shape.get_points_vector(), "there and back");

    // Looped ends keep the same height.
    auto looped = shape;
    // Linking works from an end point only: the inner point 1 changes nothing, while point 3 sets
    // the loop and gives the start the height of the end, 0.8.
    looped.link_unlink (1);
    EXPECT_FALSE (looped.LI);
    looped.link_unlink (3);
    EXPECT_TRUE (looped.LI);
    EXPECT_EQ (looped.segments.front().Y1, 0.8f);
    EXPECT_FLOAT_EQ (dragged (looped, 0, { 0, -0.3f }).segments.back().Y2, 0.5f);
    EXPECT_FLOAT_EQ (dragged (looped, 3, { 0, -0.3f }).segments.front().Y1, 0.5f);
}

TEST (ShapeEdit, DragInABlockStretchesBothSides)
{
    auto shape = lineThrough (
        { { 0, 0 }, { 0.2f, 0 }, { 0.4f, 0.25f }, { 0.5f, 0.5f }, { 0.6f, 0.25f }, { 0.8f, 0 }, { 1, 0 } });

    for (size_t i = 2; i <= 4; ++i)
        shape.segments[i].point_selected = true;

    // The grabbed point goes from 0.5 to 0.65. The point at 0.4 was two thirds of the way from the
    // block's start to it, and 0.2 + 2/3 * 0.45 puts it at 0.5. On the other side 0.8 - 2/3 * 0.15
    // gives 0.7. Heights keep their proportion as well: 0.25 was half of 0.5, and 0.375 is half of
    // 0.75.
    shape.Drag_Start_X1 (3, viewSize, viewSize);
    shape.Drag ({ { 150, -250 }, 0, 0, juce::Range<float> (0.2f, 0.8f) });
    expectPoints (
        shape, { { 0, 0 }, { 0.2f, 0 }, { 0.5f, 0.375f }, { 0.65f, 0.75f }, { 0.7f, 0.375f }, { 0.8f, 0 }, { 1, 0 } },
        "the grabbed point follows, the others keep their share of the way to the block's ends");
}

TEST (ShapeEdit, HandleFollowsThePointer)
{
    for (const bool rising : { true, false })
    {
        auto shape = lineThrough ({ { 0, rising ? 0.2f : 0.8f }, { 0.5f, rising ? 0.8f : 0.2f }, { 1, 0.2f } });
        // In both directions the handle starts at (0.25, 0.5), the middle of the segment, so the
        // same offset has to bring it to (0.35, 0.65).
        shape.Drag_Start_XC (0, viewSize, viewSize, 1.0f);
        shape.Drag ({ { 100, -150 } });
        EXPECT_LT (shape.segments[0].handle().getDistanceFrom ({ 0.35f, 0.65f }), 1e-5f);

        shape.Drag ({ { 100, -150 }, 10, 10 });
        // On a grid of ten the handle may land half a cell away from the pointer, which is 0.05
        // and a little for rounding.
        EXPECT_NEAR (shape.segments[0].handle().x, 0.35f, 0.0501f);
        EXPECT_NEAR (shape.segments[0].handle().y * 10.0f, std::round (shape.segments[0].handle().y * 10.0f), 1e-4f);
    }

    // A segment without height has none.
    auto flat = lineThrough ({ { 0, 0.5f }, { 1, 0.5f } });
    flat.Drag_Start_XC (0, viewSize, viewSize, 1.0f);
    EXPECT_FALSE (flat.isDragged());
}

TEST (ShapeEdit, ChoppingKeepsTheCurve)
{
    const auto straight = lineThrough ({ { 0, 0 }, { 1, 1 } });
    auto chopped = straight;
    chopped.Chop_Segment (0.5f, curveTable);
    expectPoints (chopped, { { 0, 0 }, { 0.5f, 0.5f }, { 1, 1 } }, "straight");
    // Handle coordinates are shares of the segment's width and height. Equal shares put the handle
    // on the straight line between the ends, so the halves stay straight.
    EXPECT_EQ (chopped.segments[0].CX, chopped.segments[0].CY);

    // There is nothing to cut at the ends, at the point that already stands at 0.5, outside the
    // shape or at no number at all.
    for (const float x : { 0.0f, 0.5f, 1.0f, -1.0f, std::numeric_limits<float>::quiet_NaN() })
    {
        chopped.Chop_Segment (x, curveTable);
        EXPECT_EQ (chopped.segments.size(), 2u) << x;
    }

    for (const auto& [CX, CY] : { std::pair{ 0.3f, 0.6f }, { 0.6f, 0.3f }, { 0.2f, 0.8f } })
        for (const float x : { 0.2f, 0.5f, 0.8f })
        {
            PAXE_SHAPE curve;
            curve.segments.emplace_back (PAXE_SHAPE_SEGMENT_Store{ 0, 0.9f, CX, CY, 1, 0.1f });
            auto split = curve;
            split.segments[0].point_highlight = 1.0f;
            split.Chop_Segment (x, curveTable);
            expectClosed (split, "chop");
            // The new joint has to lie on the old curve. Between the joints each half is bent by a
            // single handle of its own, so the halves need only come close to it.
            EXPECT_NEAR (split.segments[1].Y1, curve.get_value_at_X_Position (x, curveTable), 1e-5f);
            EXPECT_LT (largestDifference (split, curve), 0.08f) << CX << ' ' << CY << ' ' << x;
            EXPECT_EQ (split.segments[0].point_highlight, 0.0f);
        }
}

TEST (ShapeEdit, ChoppingEndsASelectionOnBothSides)
{
    auto shape = lineThrough ({ { 0, 0 }, { 0.25f, 1 }, { 0.5f, 0 }, { 0.75f, 1 }, { 1, 0 } });
    for (auto& segment : shape.segments)
        segment.point_selected = segment.end_selected = true;
    // The cut falls into the second segment, but the selection is dropped on the others too.
    shape.Chop_Segment (0.4f, curveTable);
    for (const auto& segment : shape.segments)
        EXPECT_FALSE (segment.point_selected || segment.end_selected) << segment.X1;
}

TEST (ShapeEdit, PointListsRebuildTheShape)
{
    PAXE_SHAPE shape;
    // The second list holds one handle for each segment, so it is one shorter than the list of
    // points.
    shape.set_points_vector_with_XY_AND_PC ({ { 0, 0 }, { 0.4f, 1 }, { 1, 0 } }, { { 0.2f, 0.8f }, { 0.5f, 0.5f } });
    expectPoints (shape, { { 0, 0 }, { 0.4f, 1 }, { 1, 0 } }, "built");
    EXPECT_EQ (shape.get_points_vector_XYC()[0], Point (0.2f, 0.8f));

    auto rebuilt = shape;
    rebuilt.set_points_vector_with_XY_AND_PC (shape.get_points_vector(), shape.get_points_vector_XYC());
    EXPECT_EQ (PAXE_SHAPE_Store (rebuilt).segments, PAXE_SHAPE_Store (shape).segments);

    // The shape has to reach from 0 to 1, so neither the first nor the final point can be removed.
    EXPECT_FALSE (shape.remove_point_X1 (0));
    EXPECT_FALSE (shape.remove_point_X1 (2));
    shape.segments[1].point_selected = true;
    EXPECT_TRUE (shape.remove_point_X1 (1));
    expectPoints (shape, { { 0, 0 }, { 1, 0 } }, "removed");
}

TEST (ShapeEdit, UndoKeepsTheNewest169)
{
    ChangesManager<PAXE_SHAPE> history;
    auto shape = lineThrough ({ { 0, 0 }, { 1, 0 } });
    // The height in thousandths is the number of the last edit, so it tells which state the
    // history gave back.
    const auto height = [&shape] { return juce::roundToInt (shape.segments[0].Y2 * 1000.0f); };

    EXPECT_FALSE (history.Undo (shape));

    for (int edit = 1; edit <= 200; ++edit)
    {
        // The history takes the state before each edit. After 200 edits it was offered the states
        // 0 to 199 and keeps the newest 169, which are 31 to 199.
        history.AddPrevValue (shape);
        shape.segments[0].Y2 = (float) edit / 1000.0f;
    }

    EXPECT_EQ (history.undoCount(), 169);

    for (int step = 1; step <= 169; ++step)
    {
        ASSERT_TRUE (history.Undo (shape));
        // The first undo gives 199, and the last gives 200 - 169 = 31.
        ASSERT_EQ (height(), 200 - step);
    }

    EXPECT_FALSE (history.Undo (shape));
    EXPECT_EQ (history.redoCount(), 169);
    EXPECT_TRUE (history.Redo (shape));
    // One redo leads from state 31 to state 32.
    EXPECT_EQ (height(), 32);

    // A new edit after an undo forgets what was undone.
    history.AddPrevValue (shape);
    EXPECT_EQ (history.redoCount(), 0);
    EXPECT_FALSE (history.Redo (shape));
    // One state from the redo and one from the new edit.
    EXPECT_EQ (history.undoCount(), 2);
}
