#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** What a component hears of the main mouse at `at`, which was pressed at `down`. */
inline juce::MouseEvent mouseEventOn (juce::Component& target, juce::Point<float> at, juce::Point<float> down,
                                      int modifiers, int clicks = 1)
{
    const auto now = juce::Time::getCurrentTime();
    return { juce::Desktop::getInstance().getMainMouseSource(),
             at,
             juce::ModifierKeys (modifiers),
             0.0f,
             0.0f,
             0.0f,
             0.0f,
             0.0f,
             &target,
             &target,
             now,
             down,
             now,
             clicks,
             at != down };
}
