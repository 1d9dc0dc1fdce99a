#pragma once

#include "editor/mainview/ControlValues.h"

/** The range of a shape, moved by hand at the shape itself: by its upper and lower edge, or by the round grip, and how
    these light up. Behind each are two knobs, for range and offset. Owned by the main view. Message thread. */
class RangeGestures
{
public:
    RangeGestures (Controls& c, ControlValues& v)
        : controls (c)
        , values (v)
    {
    }

    /** What of the range is there. */
    RangeHandle hover (int shape, juce::Point<float>);
    void leave() { hovered = RangeHandle::none; }

    bool press (int shape, juce::Point<float>); // false: the press was meant for the shape
    void drag (juce::Point<float>);
    int release(); // the shape that was meant after all, or -1
    void end();
    void reset (int shape, juce::Point<float>); // by a double click

    bool isDragging() const { return held.has_value(); }
    bool isDragged (int knob) const
    {
        return held.has_value() && (held->link.range == knob || held->link.offset == knob);
    }

    void advance (float seconds);
    void drawEdges (juce::Graphics&, const FFX_Element& shape) const;
    void drawGrip (juce::Graphics&, const FFX_Element& shape) const;

private:
    RangeHandle handleAt (const FFX_Element& shape, juce::Point<float>) const;
    void set (float range, float offset);

    struct Drag
    {
        int shape;
        RangeHandle handle;
        RangeLink link; // as it was at the press
        juce::Point<float> pressed;
        bool hasMoved = false;
    };
    std::optional<Drag> held;

    RangeHandle hovered = RangeHandle::none;
    int hoveredGroup = -1;

    struct Light
    {
        float top = 0.0f, bottom = 0.0f; // the edges
        float grip = 0.0f, held = 0.0f;  // the grip under the pointer, and in the hand
    };
    std::array<Light, 2> lights; // by the number that shape and knobs share

    Controls& controls;
    ControlValues& values;
};
