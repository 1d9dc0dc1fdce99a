#pragma once

#include "editor/sgeditor/curve/CurveAim.h"
#include "editor/sgeditor/curve/CurveWindow.h"
#include "editor/sgeditor/curve/NoteRows.h"
#include "editor/sgeditor/curve/Pencil.h"
#include "editor/sgeditor/curve/WorkingShape.h"

#include <optional>

/** All that the curve editor has in hand. Gestures change it, the drawing reads it, the curve owns it. Message thread.
 */
struct CurveState
{
    CurveState (EditedNode& n, ShapeEditorFrame& frame)
        : node (n)
        , working (n, frame)
    {
    }

    EditedNode& node;
    WorkingShape working;
    CurveWindow window;
    Pencil pencil;

    ShapeTool tool = ShapeTool::points;
    int gridX = 16, gridY = 16;
    bool snaps = false; // points and levels, to the grid
    NoteRows notes;     // of a shape that moves a pitch

    juce::Range<float> block; // selected by the block tool; empty: none
    bool hasBlock() const { return tool == ShapeTool::block && ! block.isEmpty(); }

    // Under the pointer, and while something is held.
    Aimed aimed;
    juce::Point<float> pointer;                    // x and height
    std::optional<juce::Rectangle<float>> lasso;   // x and height of what it goes round
    std::optional<juce::Range<float>> blockBefore; // where the block lay that moves

    // Buttons of the grid, which composes shapes: shown when there is one.
    bool hasGrid = false;
    std::optional<int> gridLevel; // that the shape comes from: 0 style, 1 variation, 2 morph

    /** The point under the pointer or in the hand; none: another thing, or nothing. */
    std::optional<juce::Point<float>> pointInHand() const
    {
        const auto& segments = working.shape.segments;
        const auto& hit = aimed.hit;
        if (! juce::isPositiveAndBelow (hit.segment, static_cast<int> (segments.size())))
            return std::nullopt;
        const auto& s = segments[static_cast<size_t> (hit.segment)];
        if (hit.hit == PAXE_SHAPE::Hit::point)
            return s.start();
        return hit.hit == PAXE_SHAPE::Hit::finalPoint ? std::optional (s.end()) : std::nullopt;
    }

    /** What the last click did. The second one of a double-click must not undo it. */
    enum class Clicked
    {
        nothing,
        addedPoint,
        erasedPoint
    } clicked = Clicked::nothing;

    /** What MORPH mixes at present, in place of the shape. */
    std::optional<PAXE_SHAPE_Store> preview;

    // What shape and hit test need to know of the screen.
    int viewWidth() const { return juce::roundToInt (window.getCanvas().getWidth() / window.width()); }
    int viewHeight() const { return juce::roundToInt (window.getCanvas().getHeight()); }
    float zoom() const { return 1.0f / window.width(); }

    /** The shape's start as a place on the canvas. */
    float startX() const { return working.shape.ST < 0.0f ? working.shape.ST + 1.0f : working.shape.ST; }

    void selectNone() { working.shape.Selection_Point_Select ({}, false, false); }

    /** The points within a range of x, whatever their height, and no others. */
    void selectPoints (juce::Range<float> range)
    {
        constexpr float slack = 0.0002f; // takes in those on the edges
        const auto area = range.isEmpty() ? juce::Rectangle<float>()
                                          : juce::Rectangle<float> (range.getStart() - slack, -0.01f,
                                                                    range.getLength() + 2.0f * slack, 1.02f);
        working.shape.Selection_Point_Select (area, tool != ShapeTool::block, false);
    }
};
