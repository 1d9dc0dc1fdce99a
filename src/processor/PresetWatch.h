#pragma once

#include <atomic>
#include <juce_events/juce_events.h>

class PAXEAudioProcessor;

/** Keeps the presets that notes load as their files are, whoever saves them. Owned by the processor, whose worker looks
    at the folder. */
class PresetWatch final : private juce::Timer
{
public:
    explicit PresetWatch (PAXEAudioProcessor& owner)
        : processor (owner)
    {
    }

    /** From now on, once a second. */
    void start() { startTimer (periodMs); }
    void stop() { stopTimer(); }

    /** Files have changed: every instance of this process reads them again. Any thread. */
    static void tellAll() noexcept { ++changes; }

    /** Has them read again if anybody told of changes. Allocates. */
    void follow() { look (false); }

    /** The same after a walk through the folders' times, which tell what other processes saved. */
    void walk() { look (true); }

private:
    static constexpr int periodMs = 1000;

    void timerCallback() override;
    void look (bool walks);

    // Of all instances: one walk is enough for them.
    inline static std::atomic<int> changes{ 0 };
    inline static std::atomic<juce::int64> lastWalk{ juce::Time::currentTimeMillis() };

    PAXEAudioProcessor& processor;
    int known = changes;                   // worker: what the table holds
    std::atomic<bool> isUnderWay{ false }; // an engine that rests takes no answers
};
