#pragma once

#include "modulation/PAXE_SHAPE_SEGMENT_Store.h"

/** A segment of a shape that is being edited: its curve, and what the curve editor shows and drags of it. */
struct PAXE_SHAPE_SEGMENT : PAXE_SHAPE_SEGMENT_Store
{
    PAXE_SHAPE_SEGMENT() = default;

    /** The given curve, held within 0..1 and in x order. Nothing of it is selected, lit or dragged. */
    explicit PAXE_SHAPE_SEGMENT (const PAXE_SHAPE_SEGMENT_Store&) noexcept;

    /** Puts the ends in x order and works out the three values below anew. Whoever moves a coordinate calls it. */
    void update_size() noexcept;

    void clearSelection() noexcept;

    juce::Point<float> start() const noexcept { return { X1, Y1 }; }
    juce::Point<float> end() const noexcept { return { X2, Y2 }; }
    juce::Point<float> handle() const noexcept { return { X1 + CX * width, Y1 + CY * height }; }

    /** Whether the curve handle is far enough from both ends to be shown and dragged. Zoom is 1 for the whole shape. */
    bool hasHandle (float zoom) const noexcept { return handle_weight * zoom > 0.5f; }

    float width = 1.0f;
    float height = 1.0f;
    float handle_weight = 100.0f; // grows with the width; 0 for a nearly flat segment

    float point_highlight = 0.0f, end_highlight = 0.0f; // 1 lights an end; the curve editor lets it fade

    bool point_selected = false, handle_selected = false, end_selected = false;
    float point_glow = 0.0f, handle_glow = 0.0f, end_glow = 0.0f; // fades of the selection, driven by the curve editor

    /** One thing that a running drag may move. */
    struct Grip
    {
        bool held = false;
        juce::Point<float> origin;   // where it was when the drag began
        juce::Point<float> perPixel; // its own units for each pixel that the pointer moves
        float xMin = 0.0f, xMax = 1.0f;
    };

    Grip pointGrip, handleGrip, endGrip;

    bool isDragged() const noexcept { return pointGrip.held || handleGrip.held || endGrip.held; }
};
