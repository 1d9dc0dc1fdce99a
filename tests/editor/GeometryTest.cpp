/*
 * Checks layout and sizing rules through direct calls, with no view or mouse events: where the
 * cells of a button grid lie, which band of a shape its range and offset leave, which groups a
 * lock set holds and how large the editor opens. Expected results are fixed numbers. Saved heights
 * are the one state that outlasts a call, so the order of saving and loading matters in the last
 * test.
 */
#include "editor/EditorSize.h"
#include "editor/mainview/ShapeGestures.h"
#include "tables/LockSets.h"

#include <gtest/gtest.h>

namespace
{
// Stores each count in ninths, a little above a whole one: three columns become 2.05 / 9. The
// spare 0.05 keeps float error from dropping a count to the one below when it is read back. The
// element fills the unit square, so cell centres come out as fractions.
FFX_Element gridOf (int columns, int rows, int extra)
{
    FFX_Element e;
    e.x = e.y = 0.0f;
    e.w = e.h = 1.0f;
    e.guiParams[controlSetting::extraCells] = ((float) extra + 0.05f) / 9.0f;
    e.guiParams[controlSetting::columns] = ((float) columns - 0.95f) / 9.0f;
    e.guiParams[controlSetting::rows] = ((float) rows - 0.95f) / 9.0f;
    return e;
}
} // namespace

TEST (ButtonGrid, CellsRunFromTheExtraRowThenBottomLeftUpwards)
{
    struct Case
    {
        const char* name;
        int columns, rows, extra, cell;
        float x, y; // of the cell's centre
    };
    // y grows downwards. With one extra cell over 3 by 2 there are three rows: the extra one lies
    // lowest, at 5/6, and cell 1 starts the row above it, at 1/2.
    for (const auto& c :
         { Case{ "plain, first", 3, 2, 0, 0, 1 / 6.0f, 0.75f }, Case{ "plain, last", 3, 2, 0, 5, 5 / 6.0f, 0.25f },
           Case{ "one extra stands in the middle", 3, 2, 1, 0, 0.5f, 5 / 6.0f },
           Case{ "then bottom left", 3, 2, 1, 1, 1 / 6.0f, 0.5f },
           Case{ "many extra are spread", 2, 1, 4, 3, 1.0f, 0.75f } })
    {
        SCOPED_TRACE (c.name);
        const auto e = gridOf (c.columns, c.rows, c.extra);
        const ButtonGrid grid (e);
        const auto cells = get_Button_Sub_Element (e, grid);
        ASSERT_EQ ((int) cells.size(), c.columns * c.rows + c.extra);
        EXPECT_EQ (grid.numCells(), (int) cells.size());
        EXPECT_NEAR (cells[(size_t) c.cell].getCentreX(), c.x, 0.001f);
        EXPECT_NEAR (cells[(size_t) c.cell].getCentreY(), c.y, 0.001f);
    }
}

TEST (ShapeBand, OffsetSaysWhereANarrowBandLies)
{
    const juce::Rectangle<float> box (0, 0, 100, 100);
    EXPECT_EQ (ShapeBand (box, 1.0f, 0.2f).area, box);
    // The offset shares out the height left free: the band's top is (1 - 0.25) * (1 - offset) *
    // 100, so 0 for offset 1 and 75 for offset 0.
    EXPECT_EQ (ShapeBand (box, 0.25f, 1.0f).area, box.withHeight (25));
    EXPECT_EQ (ShapeBand (box, 0.25f, 0.0f).area, box.withTop (75));
    EXPECT_TRUE (ShapeBand (box, 0.0f, 0.5f).area.isEmpty());

    // This band runs from 25 to 75; the points at 26 and 74 lie one pixel inside its edges.
    const ShapeBand band (box, 0.5f, 0.5f);
    EXPECT_EQ (rangeHandleAt ({ 30, 26 }, box, band), RangeHandle::top);
    EXPECT_EQ (rangeHandleAt ({ 30, 74 }, box, band), RangeHandle::bottom);
    EXPECT_EQ (rangeHandleAt (gripCircle (box, band).getCentre(), box, band), RangeHandle::body);
    EXPECT_EQ (rangeHandleAt ({ 30, 50 }, box, band), RangeHandle::none);
    EXPECT_EQ (rangeHandleAt ({ 30, -1 }, box, ShapeBand (box, 1, 1)), RangeHandle::none);
}

TEST (LockSets, EachKeepsFourGroups)
{
    const std::array<std::vector<int>, numLockSets> groups{ { { 0, 3, 4, 6 }, { 1, 3, 5, 6 }, { 2, 4, 5, 6 } } };
    // Groups -1, 7 and 8 belong to no set and must be answered with false.
    for (int set = 0; set < numLockSets; ++set)
        for (int group = -1; group <= 8; ++group)
            EXPECT_EQ (isInLockSet (set, group),
                       std::ranges::find (groups[(size_t) set], group) != groups[(size_t) set].end())
                << set << " " << group;
}

TEST (EditorSize, FollowsDisplayProportionAndLastHeight)
{
    struct Case
    {
        float proportion;
        std::optional<int> lastHeight;
        juce::Point<int> size;
    };
    // A last height of 150 is kept and the width follows it; 700 is cut to 175.
    for (const auto& c : { Case{ 6.5f, {}, { 660, 123 } }, Case{ 6.5f, 150, { 798, 150 } },
                           Case{ 6.5f, 700, { 932, 175 } }, Case{ 3.2f, {}, { 660, 228 } } })
        EXPECT_EQ (editorSize::initial (1200, c.proportion, c.lastHeight), c.size);
    EXPECT_EQ (editorSize::smallest (6.5f), juce::Point (1064, 200));
}

TEST (EditorSize, RemembersOnlyHeightsThatMakeSense)
{
    editorSize::saveHeight (520);
    EXPECT_EQ (editorSize::loadHeight(), 520);
    // Both lie just outside the accepted range of 30 to 1000, so the 520 saved before must survive
    // them.
    for (const auto height : { 29, 1001 })
        editorSize::saveHeight (height);
    EXPECT_EQ (editorSize::loadHeight(), 520);
    for (const auto height : { 30, 1000 })
    {
        editorSize::saveHeight (height);
        EXPECT_EQ (editorSize::loadHeight(), height);
    }
}
