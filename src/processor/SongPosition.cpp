#include "processor/SongPosition.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
// What lies beyond these is a fault of the host's, and sums with it would overflow.
constexpr double slowestBpm = 0.01, fastestBpm = 1e5;
constexpr int longestBar = 1000;
constexpr double farthest = 1e10;             // seconds or beats from the song's start
constexpr juce::int64 lastSample = 1ll << 53; // exact as a double

bool isWithin (double value, double lowest, double highest) { return value >= lowest && value <= highest; }

/** Many hosts tell beats in ticks, and a loop that is cut a tick late sounds different: what was counted is finer, as
    long as both mean the same place. */
double finer (double toldBeats, double countedBeats)
{
    constexpr double coarsestTick = 1.0 / 960.0;
    return std::abs (toldBeats - countedBeats) < coarsestTick ? countedBeats : toldBeats;
}
} // namespace

SongPosition SongPosition::fromHost (const juce::AudioPlayHead::PositionInfo& host, double sampleRate)
{
    SongPosition position;
    if (const auto bpm = host.getBpm(); bpm.hasValue() && isWithin (*bpm, slowestBpm, fastestBpm))
        position.bpm = *bpm;
    if (const auto signature = host.getTimeSignature(); signature.hasValue()
                                                        && isWithin (signature->numerator, 1, longestBar)
                                                        && isWithin (signature->denominator, 1, longestBar))
    {
        position.numerator = signature->numerator;
        position.denominator = signature->denominator;
    }

    const auto place = [] (const juce::Optional<double>& told, double otherwise)
    { return told.hasValue() && isWithin (*told, -farthest, farthest) ? *told : otherwise; };
    position.samples = std::clamp<juce::int64> (host.getTimeInSamples().orFallback (0), -lastSample, lastSample);
    position.seconds = place (host.getTimeInSeconds(), static_cast<double> (position.samples) / sampleRate);
    position.beats = finer (place (host.getPpqPosition(), position.seconds * position.beatsPerSecond()),
                            static_cast<double> (position.samples) / sampleRate * position.beatsPerSecond());
    position.playing = host.getIsPlaying();
    return position;
}

SongPosition SongPosition::counted (const SongPosition& expected) const noexcept
{
    auto position = *this;
    position.samples = expected.samples;
    if (playing)
        position.beats = finer (beats, expected.beats);
    return position;
}

SongPosition SongPosition::alone (juce::int64 samples, double sampleRate)
{
    SongPosition position;
    position.samples = samples;
    position.seconds = static_cast<double> (samples) / sampleRate;
    position.beats = position.seconds * position.beatsPerSecond();
    position.playing = true;
    return position;
}

SongPosition SongPosition::later (int offset, double sampleRate) const noexcept
{
    auto position = *this;
    const auto time = offset / sampleRate;
    position.samples += offset;
    position.seconds += time;
    position.beats += time * beatsPerSecond();
    return position;
}

SongPosition SongPosition::shifted (float beatOffset, double sampleRate) const noexcept
{
    constexpr int steps = 16;
    const auto step = stepIndex (beatOffset, steps);
    if (step == steps / 2)
        return *this;

    const auto beatsMore = step < steps / 2 ? 0.25 * (steps / 2 - step) : 4.0 * numerator - 0.25 * (step - steps / 2);
    const auto time = beatsMore / beatsPerSecond();
    auto position = *this;
    position.seconds += time;
    position.samples += static_cast<juce::int64> (time * sampleRate);
    position.beats += beatsMore;
    return position;
}

bool SongPosition::follows (const SongPosition& previous, double blockMs) const noexcept
{
    constexpr double hostsPrecisionMs = 10.0; // some hosts read a clock
    const auto passedMs = 1000.0 * (seconds - previous.seconds);
    return std::abs (bpm - previous.bpm) < 1e-9 && previous.samples <= samples && passedMs >= 0.0
           && passedMs <= blockMs + hostsPrecisionMs;
}

bool SongPosition::jumpedFrom (const SongPosition& previous, double blockMs) const noexcept
{
    const auto passedMs = 1000.0 * (seconds - previous.seconds);
    // A host that warms its effects up, as before a render, tells the song's start until it gets there. Some count
    // beats towards it meanwhile.
    const auto stays = samples == 0 && previous.samples == 0 && passedMs == 0.0;
    const auto waits = stays && (beats <= 0.0 || beats == previous.beats);
    // It may get there in the middle of a block. The next one tells how far the song has come.
    constexpr double roundingMs = 0.001;
    const auto beganLate = previous.samples == 0 && samples > 0 && passedMs < blockMs - roundingMs;
    return ! follows (previous, blockMs) || (playing && (waits || beganLate || ! previous.playing));
}
