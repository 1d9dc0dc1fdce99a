#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** Each notch of a wheel is one step, however far the system says that it went; what glides counts by its way. */
inline float wheelSteps (const juce::MouseWheelDetails& wheel, float stepsPerUnit)
{
    const auto way = wheel.isReversed ? -wheel.deltaY : wheel.deltaY;
    return wheel.isSmooth ? stepsPerUnit * way : (float) ((way > 0.0f) - (way < 0.0f));
}
