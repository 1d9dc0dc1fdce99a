#pragma once

#include <juce_graphics/juce_graphics.h>

/** Draws within a box. For each path the framework prepares as many lines as the clip is high, so a small one is worth
    it. Message thread. */
template <typename Draw>
void drawWithin (juce::Graphics& g, juce::Rectangle<float> box, const Draw& draw)
{
    const juce::Graphics::ScopedSaveState state (g);
    if (g.reduceClipRegion (box.getSmallestIntegerContainer().expanded (1)))
        draw();
}
