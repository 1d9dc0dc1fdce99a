#pragma once

#include "modulation/GridHive.h"

#include <cmath>
#include <juce_gui_basics/juce_gui_basics.h>

/** Where the cells of a hive lie. Distances are whole pixels of the screen, so that all cells look alike. */
class HiveLayout
{
public:
    HiveLayout() = default;

    /** The largest hive inside an area, in the middle of it. `pixelScale`: pixels of the screen for each of the area.
     */
    HiveLayout (juce::Rectangle<float> area, float pixelScale)
    {
        constexpr float regular = 0.8660254f; // height of a row, in widths of a cell
        const auto across = area.getWidth() / ((float) grid::columns + 0.5f);
        const auto down = area.getHeight() / ((float) grid::rows + 0.34f) / regular;
        const auto whole = [pixelScale] (float v)
        { return juce::jmax (1.0f, std::floor (v * pixelScale + 0.01f)) / pixelScale; };

        column = whole (juce::jmin (across, down));
        row = std::round (column * regular * pixelScale) / pixelScale;
        const auto snapped = [pixelScale] (float v) { return std::round (v * pixelScale) / pixelScale; };
        origin = { snapped (area.getCentreX() - 0.5f * column * ((float) grid::columns - 0.5f)),
                   snapped (area.getCentreY() - 0.5f * row * (float) (grid::rows - 1)) };
    }

    juce::Point<float> centre (int index) const
    {
        const auto r = index / grid::columns, c = index % grid::columns;
        return origin.translated (column * ((float) c + (r % 2 == 0 ? 0.0f : 0.5f)), row * (float) r);
    }

    /** From a cell's centre to its tip. */
    float radius() const { return column / std::sqrt (3.0f); }

    float columnWidth() const { return column; }
    float rowHeight() const { return row; }

    juce::Rectangle<float> bounds() const
    {
        return juce::Rectangle<float> (centre (0), centre (grid::cellsPerHive - 1))
            .withRight (origin.x + column * ((float) grid::columns - 0.5f))
            .expanded (0.5f * column, radius());
    }

    /** The cell under a point, -1: none. */
    int cellAt (juce::Point<float> p) const
    {
        int nearest = -1;
        auto best = radius();
        const auto above = (int) std::floor ((p.y - origin.y) / row);

        for (const auto r : { above, above + 1 })
        {
            const auto shift = r % 2 == 0 ? 0.0f : 0.5f;
            const auto c = juce::roundToInt ((p.x - origin.x) / column - shift);

            if (r < 0 || r >= grid::rows || c < 0 || c >= grid::columns)
                continue;

            const auto index = r * grid::columns + c;
            const auto distance = centre (index).getDistanceFrom (p);

            if (distance < best)
            {
                best = distance;
                nearest = index;
            }
        }
        return nearest;
    }

private:
    juce::Point<float> origin; // centre of the first cell
    float column = 0.0f, row = 0.0f;
};
