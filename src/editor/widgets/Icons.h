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

/** Where the pins of the MIDI socket sit, 0 to 4. */
juce::Point<float> midiPin (int index);
} // namespace icons
