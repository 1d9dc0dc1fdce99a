#pragma once

#include "editor/sgeditor/curve/CurveState.h"

#include <memory>

/** Where the hand is during a gesture. */
struct CurvePointer
{
    juce::Point<float> pixel, pressed;
    juce::ModifierKeys keys;
    bool hasMoved = false; // further than a click does
    int clicks = 1;
    std::uint32_t timeMs = 0;

    juce::Point<float> travel() const { return pixel - pressed; }
};

/** One thing that the hand does, from the press on: made when it begins, gone when it ends. Only `release` adds to what
    the drags did; a gesture that ends otherwise leaves things as they are. */
class CurveGesture
{
public:
    explicit CurveGesture (CurveState& s)
        : state (s)
    {
    }
    virtual ~CurveGesture() = default;

    virtual void drag (const CurvePointer&) = 0;
    virtual void release (const CurvePointer&) {}

    /** What help line and cursor say meanwhile. */
    virtual Aim aim() const = 0;

protected:
    CurveState& state;
};

/** Null: a press there does nothing, or is done at once. */
std::unique_ptr<CurveGesture> gestureFor (CurveState&, const Aimed&, const CurvePointer&);

/** After the release of the second click. */
void doubleClick (CurveState&, const Aimed&);

// What gestureFor chooses from.
std::unique_ptr<CurveGesture> pointGesture (CurveState&, const Aimed&, const CurvePointer&);
std::unique_ptr<CurveGesture> blockGesture (CurveState&, const Aimed&);
std::unique_ptr<CurveGesture> zoomGesture (CurveState&, const Aimed&, const CurvePointer&);
