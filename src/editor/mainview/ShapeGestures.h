#pragma once

#include "editor/mainview/ControlMenus.h"

/** What of a shape's range can be dragged. */
enum class RangeHandle
{
    none,
    top,
    bottom,
    body // the round grip at the right
};

/** The grip's circle at rest: in a strip along the right edge of the box, level with the band. */
juce::Rectangle<float> gripCircle (juce::Rectangle<float> box, const ShapeBand&);

RangeHandle rangeHandleAt (juce::Point<float>, juce::Rectangle<float> box, const ShapeBand&);

/** What a hand does with a shape: a press opens it in the shape editor, or its menu; the wheel opens the part that it
    points at; and the edges and the round grip of its range are dragged, behind which are two knobs. Each lights up
    under the pointer. Owned by the main view. Message thread. */
class ShapeGestures
{
public:
    /** Shows a part of the shape, 0 to 1, in the editor. Without it shapes only show. */
    using Edit = std::function<void (int position, float from, float to)>;

    ShapeGestures (juce::Component& v, const Controls& c, ControlValues& a, ControlMenus& m, const Preferences& p,
                   const Edit& e)
        : view (v)
        , controls (c)
        , values (a)
        , menus (m)
        , preferences (p)
        , edit (e)
    {
    }

    void hover (int control, juce::Point<float>); // -1: none
    void press (int shape, const juce::MouseEvent&);
    void drag (juce::Point<float>);
    void release();
    void doubleClick (int shape, juce::Point<float>); // sets the range back

    /** True: that was enough to open a part of the shape. */
    bool turnWheel (int shape, const juce::MouseWheelDetails&, float pointerX);
    void end();
    void forget() { lit = -1; } // a new list has come

    bool isHolding() const { return held.has_value(); }
    bool isTouched (int knob) const
    {
        return held.has_value() && (held->link.range == knob || held->link.offset == knob);
    }

    void advance (float seconds);
    void drawEdges (juce::Graphics&, const FFX_Element& shape) const;
    void drawLight (juce::Graphics&, const FFX_Element& shape) const;
    void drawGrip (juce::Graphics&, const FFX_Element& shape) const;
    void drawZoom (juce::Graphics&) const;

private:
    RangeHandle handleAt (const FFX_Element& shape, juce::Point<float>) const;
    void setRange (float range, float offset);

    juce::Component& view;
    const Controls& controls;
    ControlValues& values;
    ControlMenus& menus;
    const Preferences& preferences;
    const Edit& edit;

    struct Drag
    {
        int shape;
        RangeHandle handle;
        RangeLink link; // as it was at the press
        juce::Point<float> pressed;
        bool hasMoved = false;
    };
    std::optional<Drag> held;

    int lit = -1; // the last shape under the pointer
    bool isOver = false, isOnButton = false;
    float light = 0.0f, buttonLight = 0.0f;

    RangeHandle hovered = RangeHandle::none;
    struct RangeLight
    {
        float top = 0.0f, bottom = 0.0f; // the edges
        float grip = 0.0f, held = 0.0f;  // the grip under the pointer, and in the hand
    };
    std::array<RangeLight, 2> rangeLights; // by the number that shape and knobs share

    juce::Rectangle<float> zoomed; // the part that the wheel would open
    float turned = 0.0f;           // beyond 1 it opens
    float zoomLight = 0.0f;
};
