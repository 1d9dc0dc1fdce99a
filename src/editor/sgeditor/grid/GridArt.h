#pragma once

#include "editor/widgets/IconButton.h"

/** What both views of the grid draw with. Message thread. */
namespace gridArt
{
/** What the grid marks and says. */
inline const juce::Colour gold (0xffffd07a);

/** The light of a level: the node's own colour for styles, then gold and mint. */
juce::Colour levelColour (int level, juce::Colour accent);

/** Stands on a tip. */
juce::Path hexagon (juce::Point<float> centre, float radius);

enum class Gesture
{
    none,
    left,
    wheel,
    right
};

/** A mouse with the part lit that a gesture uses. */
void MSH_Draw_Mouse_in_rect (juce::Graphics&, juce::Rectangle<float>, Gesture, juce::Colour lit, float alpha);

/** "It sounds", within a circle of radius 1. */
juce::Path speaker();

Icon people();
Icon clock();
Icon up();
} // namespace gridArt
