/*
 * Works out where the parts of an element lie inside its box: the cells of a button grid, the band
 * of a shape whose range is narrowed, and the places to grab that band. ButtonGrid reads the
 * counts that get_Button_Sub_Element lays out, and ShapeBand gives the area that gripCircle and
 * rangeHandleAt measure against.
 */
#include "editor/mainview/ElementGeometry.h"

ButtonGrid::ButtonGrid (const FFX_Element& e)
{
    const auto& p = e.guiParams;
    const auto scale = p[20] > 0.5f ? 90.0f : 9.0f;
    // The fraction is cut off: 0.35 at scale 9 gives 3.15, so 3. Columns and rows then add one and
    // are at least 1, while extra may be 0.
    const auto steps = [scale] (float v) { return juce::jlimit (0, 255, (int) (v * scale)); };
    extra = steps (p[15]);
    columns = steps (p[16]) + 1;
    rows = steps (p[17]) + 1;
    marginX = p[18];
    marginY = p[19];
}

std::vector<juce::Rectangle<float>> get_Button_Sub_Element (const FFX_Element& e, const ButtonGrid& grid)
{
    std::vector<juce::Rectangle<float>> cells;
    const auto allRows = grid.rows + (grid.extra > 0 ? 1 : 0);
    if (allRows * grid.columns <= 0)
        return cells;
    cells.reserve ((size_t) grid.numCells());

    const auto width = e.w / (float) grid.columns;
    const auto height = e.h / (float) allRows;
    // A margin of 1 takes 35 percent from each side and leaves 30 percent of the cell.
    const auto marginX = width * 0.35f * grid.marginX;
    const auto marginY = height * 0.35f * grid.marginY;
    const auto add = [&] (float left, int row)
    {
        cells.emplace_back (left + marginX, e.y + (float) row * height + marginY, width - 2.0f * marginX,
                            height - 2.0f * marginY);
    };

    // Few extra cells stand in the middle, many are spread over the width.
    const auto spread = grid.extra >= grid.columns;
    // With 4 columns and 2 extra cells the row starts one cell width in. Extra cells take row
    // index grid.rows, the lowest, and come first in the list.
    const auto start = spread ? e.x : e.x + (float) (grid.columns - grid.extra) * 0.5f * width;
    const auto step = spread ? e.w / (float) juce::jmax (1, grid.extra) : width;
    for (int i = 0; i < grid.extra; ++i)
        add (start + (float) i * step, grid.rows);

    // Counting down puts the bottom row first, so a cell's index grows from left to right and then
    // upwards.
    for (int row = grid.rows - 1; row >= 0; --row)
        for (int i = 0; i < grid.columns; ++i)
            add (e.x + (float) i * width, row);
    return cells;
}

ShapeBand::ShapeBand (juce::Rectangle<float> box, float r, float o)
    : area (box)
    , range (r)
    , offset (o)
    , narrowed (r < 1.0f)
{
    // At full range the band is the whole box and the offset has no effect.
    if (! narrowed)
        return;
    const auto height = juce::jmax (0.0f, r) * box.getHeight();
    // In a box 100 high with range 0.5, offset 1 puts the top at 0 and offset 0 puts it at 50.
    const auto top = box.getY() + (1.0f - r) * (1.0f - o) * box.getHeight();
    area = box.withHeight (height).withY (juce::jlimit (box.getY(), box.getBottom() - height, top));
}

juce::Rectangle<float> gripCircle (juce::Rectangle<float> box, const ShapeBand& band)
{
    const auto strip = 0.118f * box.getWidth();
    const auto diameter = 0.32f * strip;
    return juce::Rectangle<float> (diameter, diameter)
        .withCentre ({ box.getRight() - 1.45f * diameter, band.area.getCentreY() });
}

RangeHandle rangeHandleAt (juce::Point<float> p, juce::Rectangle<float> box, const ShapeBand& band)
{
    if (! box.contains (p))
        return RangeHandle::none;
    const auto grip = gripCircle (box, band);
    // The grip is tested before the edges, so it still wins in a thin band. It answers within a
    // full diameter of its centre, twice the radius of its circle.
    if (p.getDistanceFrom (grip.getCentre()) <= grip.getWidth())
        return RangeHandle::body;

    const auto reach = juce::jmax (4.0f, 0.05f * box.getHeight());
    const auto toTop = std::abs (p.y - band.area.getY());
    const auto toBottom = std::abs (p.y - band.area.getBottom());
    if (juce::jmin (toTop, toBottom) > reach)
        return RangeHandle::none;
    // In a band of no height both edges coincide, so the side of it on which the point lies
    // decides which one is taken.
    if (toTop == toBottom)
        return p.y < band.area.getCentreY() ? RangeHandle::top : RangeHandle::bottom;
    return toTop < toBottom ? RangeHandle::top : RangeHandle::bottom;
}

juce::Rectangle<float> menuButtonArea (juce::Rectangle<float> box, float viewHeight)
{
    const auto side = juce::jmax (0.05f * box.getHeight(), 0.023f * viewHeight);
    return { box.getX() + 0.2f * side, box.getCentreY() - 0.5f * side, side, side };
}
