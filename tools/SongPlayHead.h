#pragma once

#include <atomic>
#include <juce_audio_processors/juce_audio_processors.h>

/** A song at 120 bpm in 4/4, for a processor without a host. Whoever drives the processor counts the samples. */
struct SongPlayHead final : juce::AudioPlayHead
{
    explicit SongPlayHead (double rate)
        : sampleRate (rate)
    {
    }

    juce::Optional<PositionInfo> getPosition() const override
    {
        constexpr double beatsPerMinute = 120.0;
        const auto seconds = (double) samples / sampleRate;
        PositionInfo info;
        info.setIsPlaying (playing);
        info.setBpm (beatsPerMinute);
        info.setTimeSignature (TimeSignature{ 4, 4 });
        info.setTimeInSamples (samples);
        info.setTimeInSeconds (seconds);
        info.setPpqPosition (seconds * beatsPerMinute / 60.0);
        return info;
    }

    const double sampleRate;
    std::atomic<bool> playing{ true };
    std::atomic<std::int64_t> samples{ 0 };
};
