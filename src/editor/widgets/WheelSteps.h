#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** Each notch of a wheel is one step, however far the system says that it went; what glides counts by its way. */
inline float wheelSteps (const juce::MouseWheelDetails& wheel, float stepsPerUnit)
{
    const auto way = wheel.isReversed ? -wheel.deltaY : wheel.deltaY;
    return wheel.isSmooth ? stepsPerUnit * way : (float) ((way > 0.0f) - (way < 0.0f));
}

/** A hand turns the wheel further than it takes to open or close the shape editor. What is left of that turn isn't for
    what came up under the pointer. Message thread. */
class SpentTurn
{
public:
    /** With the notch that did it. */
    static void begin (const juce::MouseEvent& e)
    {
        window = e.eventComponent->getTopLevelComponent();
        last = e.eventTime;
    }

    /** Whether this notch still belongs to it: the wheel hasn't rested since. */
    static bool goesOn (const juce::MouseEvent& e)
    {
        constexpr int restMs = 400; // longer than an unhurried hand takes from notch to notch
        const auto passed = (e.eventTime - last).inMilliseconds();
        if (window != e.eventComponent->getTopLevelComponent() || passed < 0 || passed >= restMs)
            return false;
        last = e.eventTime;
        return true;
    }

private:
    static inline juce::Component::SafePointer<juce::Component> window;
    static inline juce::Time last;
};
