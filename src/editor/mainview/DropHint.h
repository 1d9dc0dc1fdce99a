#pragma once

#include <juce_graphics/juce_graphics.h>

/** What a file would do that is dragged over the window. Owned by the main view. Message thread. */
class DropHint
{
public:
    /** The number of an update, the name of a pack or of a preset; else -1 and empty. */
    void show (int update, const juce::String& pack, const juce::String& preset);

    bool advance (float seconds); // true: it looks different
    void draw (juce::Graphics&, juce::Rectangle<int> view) const;

private:
    int update = -1;
    juce::String pack, preset;
    float updateFade = 0.0f, packFade = 0.0f, presetFade = 0.0f;
};
