#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "modulation/SHAPE_DRAW_Data.h"

/** The four pencils. Each dab rewrites one step of the grid; a stroke leaves none out, however fast the hand is. Owned
    by the curve; message thread. */
class Pencil
{
public:
    static bool isPencil (ShapeTool tool) { return tool >= ShapeTool::line && tool <= ShapeTool::step; }
    static bool isStamp (ShapeTool tool) { return tool == ShapeTool::decay || tool == ShapeTool::attack; }

    struct Grid
    {
        int x = 16, y = 0; // steps; y 0: levels are free
    };

    /** The step under x. */
    static juce::Range<float> stepAt (float x, int gridX);

    /** What a height, 0 at the bottom, becomes on the grid. */
    static float level (float y, int gridY);

    void dab (PAXE_SHAPE&, ShapeTool, juce::Point<float> at, Grid) const;
    void stroke (PAXE_SHAPE&, ShapeTool, juce::Point<float> from, juce::Point<float> to, Grid) const;

    /** How the flank of attack and decay is bent: for all stamps that follow. */
    juce::Point<float> curve{ 0.5f, 0.5f };
};
