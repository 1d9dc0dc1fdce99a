#pragma once

#include <vector>

/** The cells of a button grid, in the order of their values: the extra row first, which stands at the bottom, then the
    grid itself from its bottom left cell rightwards and upwards. In the units of the box that is given. */
struct GridCell
{
    float x, y, w, h;
};

/** `extra` cells stand in a row of their own; 0: there is none. Margins, 0 to 1, are parts of a cell. */
inline std::vector<GridCell> gridCells (const GridCell& box, int columns, int rows, int extra, float marginX = 0.0f,
                                        float marginY = 0.0f)
{
    const auto allRows = extra > 0 ? rows + 1 : rows;
    if (columns <= 0 || allRows <= 0)
        return {};

    const auto cellWidth = box.w / static_cast<float> (columns);
    const auto cellHeight = box.h / static_cast<float> (allRows);
    const auto insetX = 0.35f * cellWidth * marginX, insetY = 0.35f * cellHeight * marginY;

    std::vector<GridCell> cells;
    const auto add = [&] (float x, int row)
    {
        cells.push_back ({ x + insetX, box.y + static_cast<float> (row) * cellHeight + insetY,
                           cellWidth - 2.0f * insetX, cellHeight - 2.0f * insetY });
    };

    // A short extra row stands in the middle, a long one is spread over the whole width.
    const auto extraStep = extra < columns ? cellWidth : box.w / static_cast<float> (extra);
    const auto extraStart = extra < columns ? static_cast<float> (columns - extra) * 0.5f * cellWidth : 0.0f;
    for (int i = 0; i < extra; ++i)
        add (box.x + extraStart + static_cast<float> (i) * extraStep, rows);

    for (int row = rows - 1; row >= 0; --row)
        for (int i = 0; i < columns; ++i)
            add (box.x + static_cast<float> (i) * cellWidth, row);

    return cells;
}

/** What a cell leaves free of its own size on each side when it is filled. */
constexpr float cellInset = 0.041f;
