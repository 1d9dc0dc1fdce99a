#pragma once

#include <juce_events/juce_events.h>

#include <functional>

/** Moves a level towards 1 or 0 at so much a second. True: it moved. */
inline bool follow (float& level, bool up, float rise, float fall, float seconds)
{
    const auto before = level;
    level = juce::jlimit (0.0f, 1.0f, level + (up ? rise : -fall) * seconds);
    return level != before;
}
inline bool follow (float& level, bool up, float rate, float seconds)
{
    return follow (level, up, rate, rate, seconds);
}

/** For levels that are followed together, whichever of them moves. */
template <typename... Moved>
bool anyMoved (Moved... moved)
{
    return (moved || ...);
}

/** Calls a step with the seconds since the last one for as long as it returns true, so that whatever rests costs
    nothing. A member of what it moves. Message thread. */
class Animation final : private juce::Timer
{
public:
    explicit Animation (std::function<bool (float seconds)> stepToCall)
        : step (std::move (stepToCall))
    {
    }

    void start()
    {
        if (isTimerRunning())
            return;
        last = juce::Time::getMillisecondCounter();
        startTimerHz (60);
    }

    /** What the timer does, for tests. */
    void tick (std::uint32_t now)
    {
        const auto passed = now - std::exchange (last, now);
        // A late call has the next one on its heels, with no time in which anything could move.
        if (passed > 0 && ! step (0.001f * (float) juce::jmin (passed, 200u)))
            stopTimer();
    }

private:
    void timerCallback() override { tick (juce::Time::getMillisecondCounter()); }

    std::function<bool (float)> step;
    std::uint32_t last = 0;
};
