#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** The framework takes the keyboard at each click under X11, whether a component wants it or not. This gives it back to
    the host's window, so that the space bar still plays, unless another window has it by now. */
void returnKeyboardToHost (juce::Component&);
