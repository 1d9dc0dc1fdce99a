/*
 * Holds the small per-slice steps that effects share: copying the dry sound, at once or delayed,
 * and weighing it against the wet one. Results are written into the span that was passed as the
 * sound, so a caller takes its dry copy before it processes. LateCopy, OnOffFade, SlowCrossFade
 * and NoiseBlend carry state from one slice to the next, so a sound needs objects of its own, fed
 * with its slices in order.
 */
#include "classic/SliceMix.h"

#include <utility>

void SliceCopy::take (StereoSpan source, int count) noexcept { span().copyFrom (source, count); }

void LateCopy::prepare (int lateSamples)
{
    late = lateSamples;
    lastCount = 0;
    for (auto& channel : past)
        channel.assign (static_cast<std::size_t> (late + sliceSamples), 0.0f);
}

void LateCopy::clear() noexcept
{
    for (auto& channel : past)
        std::ranges::fill (channel, 0.0f);
}

StereoSpan LateCopy::take (StereoSpan source, int count) noexcept
{
    const StereoSpan copy{ past[0].data(), past[1].data() };
    // The newest `late` samples of the buffer start at lastCount: with late 100 and lastCount 64,
    // samples 64 to 163 move to the front, and the new slice goes in behind them.
    copy.copyFrom (copy.from (lastCount), late);
    copy.from (late).copyFrom (source, count);
    lastCount = count;
    return copy;
}

void LateCopy::skip (StereoSpan source, int count) noexcept
{
    // A slice shorter than the delay doesn't replace the whole history, so take() has to shift
    // what remains.
    if (count < late)
    {
        take (source, count);
        return;
    }
    StereoSpan{ past[0].data(), past[1].data() }.copyFrom (source.from (count - late), late);
    // The front already holds the newest samples, so the next take() must not shift them.
    lastCount = 0;
}

void mixDryWet (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept
{
    if (mix.stays (1.0f))
        return;

    if (! mix.varies)
    {
        // A mix of 0.25 gives 1 for dry and 0.5 for wet.
        const auto [dryPart, wetPart] = mixGains (mix.first());
        for (int i = 0; i < count; ++i)
        {
            wet.left[i] = dry.left[i] * dryPart + wet.left[i] * wetPart;
            wet.right[i] = dry.right[i] * dryPart + wet.right[i] * wetPart;
        }
        return;
    }

    for (int i = 0; i < count; ++i)
    {
        const auto [dryPart, wetPart] = mixGains (mix.values[i]);
        wet.left[i] = dry.left[i] * dryPart + wet.left[i] * wetPart;
        wet.right[i] = dry.right[i] * dryPart + wet.right[i] * wetPart;
    }
}

void scaleBy (StereoSpan audio, int count, CurveView gain) noexcept
{
    if (gain.stays (1.0f))
        return;
    for (int i = 0; i < count; ++i)
    {
        audio.left[i] *= gain[i];
        audio.right[i] *= gain[i];
    }
}

void fadeSliceIn (StereoSpan audio, int count) noexcept
{
    for (int i = 0; i < count; ++i)
    {
        const auto level = static_cast<float> (i + 1) / static_cast<float> (count);
        audio.left[i] *= level;
        audio.right[i] *= level;
    }
}

void fadeSliceOut (StereoSpan audio, int count) noexcept
{
    for (int i = 0; i < count; ++i)
    {
        // Four samples get 0.75, 0.5, 0.25 and 0, so the last one is silent.
        const auto level = static_cast<float> (count - 1 - i) / static_cast<float> (count);
        audio.left[i] *= level;
        audio.right[i] *= level;
    }
}

bool OnOffFade::begin (bool switchedOn) noexcept
{
    on = switchedOn;
    if (std::exchange (isNew, false))
        level = on ? 1.0f : 0.0f;
    // Without this first step, begin() would report nothing to process at level 0, and a fade-in
    // could not get going.
    if (on && level == 0.0f)
        level = step;
    return level > 0.0f;
}

void OnOffFade::apply (StereoSpan wet, StereoSpan input, int count) noexcept
{
    if (isFullyOn())
        return;

    for (int i = 0; i < count; ++i)
    {
        // In this form two equal sounds stay what they are, to the last bit.
        const auto share = shape == Shape::soft ? level * level * (3.0f - 2.0f * level) : level;
        wet.left[i] = input.left[i] + share * (wet.left[i] - input.left[i]);
        wet.right[i] = input.right[i] + share * (wet.right[i] - input.right[i]);
        level = on ? std::min (1.0f, level + step) : std::max (0.0f, level - step);
    }
}

void SlowCrossFade::apply (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept
{
    constexpr float step = 0.0001f;
    for (int i = 0; i < count; ++i)
    {
        level += std::clamp (std::clamp (mix[i], 0.0f, 1.0f) - level, -step, step);
        wet.left[i] = dry.left[i] + level * (wet.left[i] - dry.left[i]);
        wet.right[i] = dry.right[i] + level * (wet.right[i] - dry.right[i]);
    }
}

void NoiseBlend::apply (StereoSpan audio, int count, CurveView amount, float level) noexcept
{
    if (amount.stays (0.0f))
        return;

    const auto next = [this]
    {
        state = state * 1664525u + 1013904223u;
        // The upper 24 bits scaled by 2^-23 span 0 to just under 2, so the noise runs from -1 to
        // just under 1.
        return static_cast<float> (state >> 8) * 0x1p-23f - 1.0f;
    };
    for (int i = 0; i < count; ++i)
    {
        const auto gains = mixGains (std::clamp (amount[i], 0.0f, 1.0f));
        for (auto* sample : { &audio.left[i], &audio.right[i] })
            *sample = std::clamp (*sample * gains.dry + next() * gains.wet * level, -1.0f, 1.0f);
    }
}
