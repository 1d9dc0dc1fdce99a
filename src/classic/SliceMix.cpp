#include "classic/SliceMix.h"

#include <algorithm>

namespace
{
float dryGain (float mix) noexcept { return std::min (1.0f, 2.0f - 2.0f * mix); }
float wetGain (float mix) noexcept { return std::min (1.0f, 2.0f * mix); }
} // namespace

void SliceCopy::take (StereoSpan source, int count) noexcept
{
    std::copy_n (source.left, count, left.data());
    std::copy_n (source.right, count, right.data());
}

void mixDryWet (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept
{
    if (mix.stays (1.0f))
        return;

    if (! mix.varies)
    {
        const auto dryPart = dryGain (mix.first());
        const auto wetPart = wetGain (mix.first());
        for (int i = 0; i < count; ++i)
        {
            wet.left[i] = dry.left[i] * dryPart + wet.left[i] * wetPart;
            wet.right[i] = dry.right[i] * dryPart + wet.right[i] * wetPart;
        }
        return;
    }

    for (int i = 0; i < count; ++i)
    {
        const auto dryPart = dryGain (mix.values[i]);
        const auto wetPart = wetGain (mix.values[i]);
        wet.left[i] = dry.left[i] * dryPart + wet.left[i] * wetPart;
        wet.right[i] = dry.right[i] * dryPart + wet.right[i] * wetPart;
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
        const auto level = static_cast<float> (count - 1 - i) / static_cast<float> (count);
        audio.left[i] *= level;
        audio.right[i] *= level;
    }
}

bool OnOffFade::begin (bool switchedOn) noexcept
{
    on = switchedOn;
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
        wet.left[i] = input.left[i] + level * (wet.left[i] - input.left[i]);
        wet.right[i] = input.right[i] + level * (wet.right[i] - input.right[i]);
        level = on ? std::min (1.0f, level + step) : std::max (0.0f, level - step);
    }
}
