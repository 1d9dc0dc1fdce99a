#pragma once

#include <juce_core/juce_core.h>

/** Moves a file or a folder to the system's trash. False: it is still where it was. Not for the audio thread. */
bool moveToTrash (const juce::File&);
