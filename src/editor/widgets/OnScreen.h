#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** Whether a component's window is mapped. A host may hide the window around a plug-in's, and then nobody tells the
    framework. Message thread. */
bool isOnScreen (const juce::Component&);
