/*
 * Runs a feedback delay line for each channel and mixes its echoes with a copy of the dry sound.
 * Delay time, feedback and mix move towards their targets by limited steps, carried from slice to
 * slice, so that jumps in the controls become glides. After prepare() or empty() the first audible
 * slice takes its targets at once.
 */
#include "classic/Vantor_FX_Delay.h"

#include <algorithm>

namespace
{
enum Parameter : std::size_t
{
    echoTime,
    feedback,
    dryWet,
    send,
    stereoOffset,
    onSwitch
};

constexpr int shortest = 10; // samples
} // namespace

void Vantor_FX_Delay::prepare (double sampleRate)
{
    constexpr double longestSeconds = 8.0;
    length = static_cast<int> (longestSeconds * sampleRate);
    // At 44.1 kHz this is 0.0001 for each sample, so a way from 0 to 1 takes 10000 samples, about
    // 0.23 seconds at any rate.
    slewLimit = static_cast<float> (4.41 / sampleRate);
    for (auto& side : sides)
        side.line.set_size (length);
    starts = true;
}

void Vantor_FX_Delay::empty()
{
    for (auto& side : sides)
        side.line.clear_buffers();
    starts = true;
}

void Vantor_FX_Delay::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);

    // 0.5 treats both sides alike; 0 gives the left one the full lead, 1 the right one.
    const auto offset = 2.0f * curves[stereoOffset].first() - 1.0f;
    echo (sides[0], slice.audio.left, slice, std::max (0.0f, -offset));
    echo (sides[1], slice.audio.right, slice, std::max (0.0f, offset));

    const auto mixTarget = std::clamp (curves[dryWet].last (count), 0.0f, 1.0f);
    if (starts)
        mix = mixTarget;
    // Cleared after both sides and the mix have looked at it.
    starts = false;
    const auto step = std::clamp ((mixTarget - mix) / static_cast<float> (count), -slewLimit, slewLimit);
    std::array<float, sliceSamples> mixes;
    for (int i = 0; i < count; ++i, mix += step)
        mixes[static_cast<std::size_t> (i)] = mix;
    mixDryWet (slice.audio, input.span(), { mixes.data(), step != 0.0f }, count);

    fade.apply (slice.audio, input.span(), count);
    if (! fade.isAudible())
        for (auto& side : sides)
            side.line.clear_buffers(); // no old echo returns
}

void Vantor_FX_Delay::echo (Side& side, float* samples, const EffectSlice& slice, float lead) noexcept
{
    const auto& curves = slice.curves;
    const auto count = slice.count();

    const auto position = std::clamp (curves[echoTime].last (count) * (1.0f - 0.5f * lead), 0.0f, 1.0f);
    // The fourth power gives short times most of the range: position 0.5 yields a sixteenth, half
    // a second of the eight.
    const auto square = static_cast<double> (position) * static_cast<double> (position);
    const auto wantedTime = std::max<double> (square * square * (length - shortest), shortest);
    const auto amount = std::clamp (curves[feedback].last (count), 0.0f, 1.0f);
    // A lead lifts the feedback but can't push it above 1: with a full lead 0.5 becomes 0.75, and
    // 1 stays 1.
    const auto wantedFeedback = amount * (1.0f + lead * (1.0f - amount));
    if (starts)
    {
        side.time = wantedTime;
        side.feedback = wantedFeedback;
    }

    // The further the way, the faster the glide.
    const auto ratio = wantedTime > side.time ? wantedTime / side.time : side.time / wantedTime;
    constexpr double fastest = 8.0; // still a sweep, not a click
    // From 1000 to 2000 samples the ratio is 2, so the time grows by at most 0.6 for each sample,
    // and the echo plays at 0.4 of its speed meanwhile.
    const auto timeLimit = std::min (0.3 * ratio, fastest);
    const auto timeStep = std::clamp ((wantedTime - side.time) / count, -timeLimit, timeLimit);
    const auto feedbackStep =
        std::clamp ((wantedFeedback - side.feedback) / static_cast<float> (count), -slewLimit, slewLimit);

    const auto gain = curves[send];
    for (int i = 0; i < count; ++i)
    {
        const auto delayed = side.line.between (side.time);
        // The send scales just what enters, so closing it lets the echoes inside ring on.
        side.line.push_sample (delayed * side.feedback + samples[i] * gain[i]);
        samples[i] = delayed;
        side.time += timeStep;
        side.feedback += feedbackStep;
    }
}
