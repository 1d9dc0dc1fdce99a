#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** The one typeface of the whole window, built into the plug-in, so that every machine shows the same letters.
    Any thread that may draw. */
juce::Font uiFont (float height);
