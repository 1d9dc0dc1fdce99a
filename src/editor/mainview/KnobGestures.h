#pragma once

#include "editor/mainview/ControlMenus.h"
#include "editor/mainview/Locks.h"

/** What a hand does with a knob: it drags it, turns it by the wheel, opens its menu, locks it, or sends it by a double
    click to its start value or, beside it, to the next that musicians ask for. A held knob glows; an arrowhead shows
    where there is a next value. The host hears of one gesture, however long it takes. Owned by the main view. Message
    thread. */
class KnobGestures
{
public:
    KnobGestures (Controls& c, ControlValues& v, ControlMenus& m, Locks& l, const Preferences& p)
        : controls (c)
        , values (v)
        , menus (m)
        , locks (l)
        , preferences (p)
    {
    }

    void hover (int knob, juce::Point<float>); // beside it; -1: beside none
    void press (int knob, const juce::MouseEvent&);
    void drag (juce::Point<float>);
    void release (const juce::MouseEvent&);
    void doubleClick (int knob, juce::Point<float>);
    void turnWheel (int knob, const juce::MouseWheelDetails&, juce::ModifierKeys);
    void end();
    void forget(); // a new list has come

    bool isHolding() const { return held.has_value(); }

    /** Then the engine's word comes too late. What it says once the wheel has rested for a fifth of a second is new. */
    bool isTouched (int position) const
    {
        return held.has_value() ? held->knob == position : isTurning && turnedKnob == position && turnFade > 0.6f;
    }

    void advance (float seconds, bool isHovering);
    float glowOf (const FFX_Element&) const;
    void drawArrows (juce::Graphics&) const;

private:
    /** Where a double click beside the knob leads. Nothing: it isn't beside, or the knob has no such steps. */
    std::optional<float> stepAt (const FFX_Element& knob, juce::Point<float>) const;

    struct Drag
    {
        int knob;
        int steps;
        bool isFine;
        float before; // value for undo
        float start;  // value that the pointer's way counts from
        juce::Point<float> pressed, pressedOnScreen;
        bool hidesPointer;
        bool hasMoved = false; // before that, the host has heard nothing
    };
    std::optional<Drag> held;
    int released = -1; // glows on for a moment

    bool isTurning = false;
    int turnedKnob = -1;
    float turnedRest = 0.0f; // what small turns of a stepped knob add up to before it moves
    float turnFade = 0.0f;   // at 0 the wheel has rested

    float pressGlow = 0.0f, hoverGlow = 0.0f, phase = 0.0f, pulse = 1.0f;

    struct Arrow
    {
        int knob = -1;
        bool isLeft = false;
        float light = 0.0f;
    };
    Arrow clicked, hovered;
    bool isBeside = false; // the pointer, where there is a next value

    Controls& controls;
    ControlValues& values;
    ControlMenus& menus;
    Locks& locks;
    const Preferences& preferences;
};
