#pragma once

#include "editor/mainview/ControlValues.h"

/** What a hand does with a switch or a grid: a press chooses a cell, and one that springs back is let go. What a press
    would choose is lit; some switches light up a panel, too, and say how it looks. Owned by the main view. Message
    thread. */
class ButtonGestures
{
public:
    ButtonGestures (juce::Component& v, const Controls& c, ControlValues& a)
        : view (v)
        , controls (c)
        , values (a)
    {
    }

    void hover (int control, juce::Point<float>); // -1: none
    void press (int button, juce::Point<float>);
    void release();
    void flash (int button); // its panel, for a moment

    void advance (float seconds);
    void drawCell (juce::Graphics&) const;
    void drawFlash (juce::Graphics&) const;

private:
    juce::Rectangle<float> cellAt (const FFX_Element&, juce::Point<float>) const; // the one that a press would choose

    juce::Component& view;
    const Controls& controls;
    ControlValues& values;

    juce::Rectangle<float> cell; // under the pointer
    int held = -1;               // springs back
    int flashing = -1;
    float light = 0.0f; // of the panel
};
