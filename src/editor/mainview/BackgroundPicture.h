#pragma once

#include <juce_graphics/juce_graphics.h>

/** The picture behind the controls, as wide as asked for, and as high as its proportions say. Invalid when it can't be
    decoded. Any thread that may draw. */
juce::Image backgroundPicture (int width);
