#pragma once

#include "editor/mainview/Controls.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** Which control the pointer is over, since when, and its help. Owned by the main view. Message thread. */
class Hover
{
public:
    Hover (juce::Component& v, const Controls& c)
        : view (v)
        , controls (c)
    {
    }

    void move (int position);       // -1: over nothing
    void forget() { control = -1; } // a new list has come

    bool isOver() const { return isInside; }
    int getControl() const { return control; } // the last one
    const juce::String& getHelp() const { return help; }
    void setHelp (const juce::String&);

    /** How clearly a control shows its value because it is looked at: a little late, and paler than in the hand. */
    float valueLight (int position) const;

    void advance (float s) { seconds += isInside ? s : 0.0f; }

private:
    juce::Component& view;
    const Controls& controls;
    int control = -1;
    bool isInside = false;
    float seconds = 0.0f;
    juce::String help;
};
