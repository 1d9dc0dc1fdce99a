#include "classic/FreezeRecorder.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr double longestSeconds = 60.0;
constexpr std::int64_t shortestSamples = 100; // anything up to this is a slip of the hand, not a recording

/** The bar that a song position lies in, and how far it is into that bar. */
struct BarPosition
{
    std::int64_t bar = 0; // 0: the song's first
    double seconds = 0.0;
};

BarPosition findBar (const SliceContext& context)
{
    const auto bpm = context.bpm > 0.0 && std::isfinite (context.bpm) ? context.bpm : 120.0;
    const auto barSeconds = 60.0 * std::clamp (context.numerator, 1, 64) / bpm;

    constexpr double rounding = 0.00001; // seconds: hosts report a bar's start a little early
    const auto bars = (context.timeSeconds + rounding) / barSeconds;
    if (! (std::abs (bars) < 1.0e9))
        return {};

    const auto bar = std::floor (bars);
    return { static_cast<std::int64_t> (bar), (bars - bar) * barSeconds };
}
} // namespace

void FreezeRecorder::prepare (double sampleRate)
{
    rate = sampleRate;
    isRecording = false;
}

void FreezeRecorder::update (bool enabled, bool running)
{
    isWanted = enabled && running;
    if (! running)
        isRecording = false;

    if (enabled && ! isRecording && take.length > shortestSamples && ! exporter.isBusy())
        exporter.write (std::exchange (take, {}));
}

void FreezeRecorder::start (const SliceContext& context)
{
    // Allowed here: memory for a recording that the user asked for.
    take = FreezeTake (rate, static_cast<std::int64_t> (longestSeconds * rate));
    if (! take)
        return;

    const auto position = findBar (context);
    const auto start = static_cast<std::int64_t> (position.seconds * rate);
    take.bar = position.bar;
    take.length = start < take.capacity ? start : 0; // a bar longer than the recording can't be aligned
    isRecording = true;
}

void FreezeRecorder::record (EffectSlice& slice, CurveView gain)
{
    const auto waitsForExport = ! isRecording && take.length > shortestSamples;
    if (isWanted && ! isRecording && ! waitsForExport)
        start (slice.context);
    if (! isRecording)
        return;

    const auto count = static_cast<int> (std::min<std::int64_t> (slice.count(), take.capacity - take.length));
    auto* left = take.left.get() + take.length;
    auto* right = take.right.get() + take.length;
    for (int i = 0; i < count; ++i)
    {
        left[i] = slice.audio.left[i] * gain[i];
        right[i] = slice.audio.right[i] * gain[i];
    }
    take.length += count;
}
