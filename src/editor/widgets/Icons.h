#pragma once

#include "editor/widgets/IconButton.h"

/** The drawings on the window's buttons. */
namespace icons
{
Icon previous();
Icon next();
Icon die();
Icon star (bool filled);
Icon plus();
Icon undo();
Icon redo();
Icon padlock();
Icon midiSocket();
Icon question();
Icon gear (float turn = 0.0f); // in radians
Icon globe();
Icon close();

// Of the shape editor: its tools, then what is done to shapes.
Icon snap();
Icon link();
Icon points();
Icon line();
Icon steps();
Icon decay();
Icon attack();
Icon block();
Icon smooth();
Icon normalise();
Icon doubled();
Icon mirror();
Icon flipHeight();
Icon flipTime();
Icon rollLeft();
Icon rollRight();
Icon simplify();
Icon alignShapes();
Icon randomCurve();
Icon randomSteps();
Icon reorder();
Icon copy();
Icon paste();
Icon sound();

/** Where the pins of the MIDI socket sit, 0 to 4. */
juce::Point<float> midiPin (int index);
} // namespace icons
