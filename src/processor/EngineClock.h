#pragma once

#include <cstdint>
#include <juce_core/juce_core.h>

/** The engine's milliseconds. Live they pass with the wall clock. While the host renders offline they follow the
    samples, so that a render doesn't depend on how fast the machine is. They never run backwards when the host
    switches. Owned by the processor; the engine's thread. */
class EngineClock
{
public:
    /** Once a block, before anything asks for the time. */
    void startBlock (bool isOffline) noexcept
    {
        const auto wall = juce::Time::getMillisecondCounter();
        if (! isOffline)
            milliseconds += wall - lastWall;
        lastWall = wall;
        offline = isOffline;
    }

    /** After each slice. */
    void advance (double sliceMs) noexcept
    {
        if (offline)
            milliseconds += sliceMs;
    }

    double now() const noexcept { return milliseconds; }
    bool isOffline() const noexcept { return offline; }

private:
    double milliseconds = 0.0;
    std::uint32_t lastWall = juce::Time::getMillisecondCounter();
    bool offline = false;
};
