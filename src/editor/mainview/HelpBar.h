#pragma once

#include <juce_graphics/juce_graphics.h>

/** The bar along the bottom that explains what the pointer is over outside the main view: buttons and settings. Owned
   by the main view. Message thread. */
class HelpBar
{
public:
    bool hasSeveralPacks = false; // presets can move from one to another

    void setTopic (int topic);    // one of HelpTopics.h or a preference; -1: none
    bool advance (float seconds); // true: it looks different
    void draw (juce::Graphics&, juce::Rectangle<int> view) const;
    static juce::Rectangle<int> areaIn (juce::Rectangle<int> view);

private:
    int wanted = -1, shown = -1;
    float fade = 0.0f;
};
