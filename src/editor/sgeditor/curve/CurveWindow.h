#pragma once

#include "editor/ShapeDrawing.h"

/** Which part of the shape is on screen, and where: canvas, zoom and the bar that shows and moves it. Owned by the
    curve; message thread.

    Closed, the whole shape is shown and the bar is a small square with a magnifier. Open, it is as wide as the curve
   and its thumb stands for the part that is shown. */
class CurveWindow
{
public:
    static constexpr juce::Range<float> whole{ 0.0f, 1.0f };

    /** Moved into 0..1 without a change of width, which is at least 0.01. */
    static juce::Range<float> fitted (juce::Range<float>);

    void setSize (int width, int height);

    // What there is to see. All in pixels of the curve.
    ShapeArea area() const { return { canvas, shown }; }
    juce::Rectangle<float> getCanvas() const { return canvas; }
    juce::Rectangle<float> bar() const;
    juce::Rectangle<float> thumb() const;
    juce::Rectangle<float> magnifier() const;
    float margin() const { return canvas.getX(); }

    juce::Range<float> range() const { return shown; }
    float width() const { return shown.getLength(); }

    /** Where one ends up. */
    juce::Range<float> target() const { return wantsOpen ? wanted : whole; }

    bool isOpen() const { return wantsOpen; }
    float openness() const { return opened; }
    bool rests() const { return opened == (wantsOpen ? 1.0f : 0.0f); }

    void open (juce::Range<float>); // in a short movement
    void close();
    void show (juce::Range<float>); // at once, with the bar open
    void reset();

    /** One step of the movement. False: it has ended. */
    bool advance (float seconds);

private:
    juce::Rectangle<float> canvas;
    float componentWidth = 0.0f, barHeight = 16.0f;
    juce::Range<float> shown = whole, wanted = whole;
    float opened = 0.0f;
    bool wantsOpen = false;
};
