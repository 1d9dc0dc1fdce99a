#pragma once

#include "chain/PresetFile.h"

#include <atomic>
#include <juce_events/juce_events.h>

/** Counts the changes of preset files, so that notes call what was saved last. One for all instances of a process,
   which tell it of their own changes; those of other processes it sees in the folders' times. */
class PresetWatch final : private juce::Timer
{
public:
    ~PresetWatch() override { stopTimer(); }

    /** Somebody wants to know of other processes, from now on. */
    void start (const juce::File& presetsFolder)
    {
        if (isTimerRunning())
            return;
        folder = presetsFolder;
        startTimer (periodMs);
    }

    /** The timer does it else. */
    void look()
    {
        constexpr juce::int64 second = 1000; // the folders' times are no finer
        const auto since = std::exchange (lastLook, juce::Time::currentTimeMillis());
        if (presetFile::latestChange (folder).toMilliseconds() >= since - since % second)
            ++changes;
    }

    std::atomic<int> changes{ 0 };

private:
    static constexpr int periodMs = 1000;

    void timerCallback() override { look(); }

    juce::File folder;
    juce::int64 lastLook = juce::Time::currentTimeMillis();
};
