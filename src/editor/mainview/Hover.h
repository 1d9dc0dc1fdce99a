#pragma once

#include "editor/mainview/Controls.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** What the pointer is over: its help, and the light on what a press there would choose. Owned by the main view.
   Message thread. */
class Hover
{
public:
    Hover (juce::Component& v, Controls& c)
        : view (v)
        , controls (c)
    {
    }

    void move (int position, juce::Point<float>); // -1: over nothing
    void leave();
    void forget() { control = shape = -1; } // a new list has come

    bool isOver() const { return isInside; }
    bool isOnMenuButton() const { return isOnButton; }
    int getControl() const { return control; } // the last one
    const juce::String& getHelp() const { return help; }
    void setHelp (const juce::String&);

    /** How clearly a control shows its value because it is looked at: a little late, and paler than in the hand. */
    float valueLight (int position) const;

    void advance (float seconds);
    void drawOnShape (juce::Graphics&, const FFX_Element&) const;
    void drawCell (juce::Graphics&) const;

private:
    void setCell (juce::Rectangle<float>);

    juce::Component& view;
    Controls& controls;

    int control = -1;
    bool isInside = false;
    float seconds = 0.0f;
    juce::String help;
    juce::Rectangle<float> cell; // of a switch or grid

    int shape = -1;
    bool isOnButton = false;
    float shapeFade = 0.0f, buttonFade = 0.0f;
};
