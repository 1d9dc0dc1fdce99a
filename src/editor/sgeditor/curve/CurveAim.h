#pragma once

#include "editor/sgeditor/curve/CurveWindow.h"
#include "modulation/PAXE_SHAPE.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <initializer_list>

struct CurveState;

/** What a press would do where the pointer is, or what the hand does at present. Help line and cursor tell it. */
enum class Aim
{
    nothing,
    movePoint,
    moveSelection,
    bendCurve,
    addPoint,
    lassoPoints,
    draw,

    selectBlock,
    movePointsInBlock,
    moveBlock,
    copyBlock,
    moveBlockStart,
    repeatLeft,
    stretchLeft,
    moveBlockEnd,
    repeatRight,
    stretchRight,
    moveStart,

    openGrid,
    recallGrid,
    magnifier,
    thumb,
    zoomBar,

    // Only while the hand does it.
    dragsPoint,
    choosesWay,
    dragsUpright,
    dragsSideways
};

inline bool isAny (Aim aim, std::initializer_list<Aim> of) { return std::ranges::find (of, aim) != of.end(); }

/** An aim, and the point, handle or place on the curve that it is about. */
struct Aimed
{
    Aim aim = Aim::nothing;
    PAXE_SHAPE::HitResult hit{};

    bool operator== (const Aimed& other) const
    {
        return aim == other.aim && hit.hit == other.hit.hit && hit.segment == other.hit.segment;
    }
};

Aimed aimAt (const CurveState&, juce::Point<float> pixel);

/** The grid's buttons, at the top right. */
juce::Rectangle<float> gridButton (const CurveWindow&);
juce::Rectangle<float> recallButton (const CurveWindow&);

struct AimText
{
    const char* title;
    const char* line;
};

AimText helpFor (Aim);
juce::MouseCursor cursorFor (Aim);
