#pragma once

#include <juce_graphics/juce_graphics.h>

#include <optional>

/** How large the window is. The main view fills its width; the strip above it takes 68 pixels for each 2000 of
    width. */
namespace editorSize
{
/** Width / height of the window around a main view of this proportion. */
double aspect (float viewProportion);

/** The part of a window that bar and view take. Some hosts give it any size: then they keep their proportion, in the
    middle of it. */
juce::Rectangle<int> fitInto (juce::Rectangle<int> window, float viewProportion);

/** The size that the window opens with, on a display whose widest usable area is this wide: the height of the last
    window where that fits, else a little more than half of the display. May lie below the smallest size. */
juce::Point<int> initial (int displayWidth, float viewProportion, std::optional<int> lastHeight);

/** The smallest size that the corner can be dragged to. */
juce::Point<int> smallest (float viewProportion);

/** The height of the last window, kept in the Preferences folder. Only heights of 30 to 1000 pixels are remembered. */
std::optional<int> loadHeight();
void saveHeight (int height);
} // namespace editorSize
