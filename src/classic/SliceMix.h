#pragma once

#include "classic/EffectModule.h"

#include <array>

/** A copy of a slice's two channels. */
class SliceCopy
{
public:
    void take (StereoSpan source, int count) noexcept;
    StereoSpan span() noexcept { return { left.data(), right.data() }; }

private:
    alignas (16) std::array<float, sliceSamples> left{};
    alignas (16) std::array<float, sliceSamples> right{};
};

/** Mixes the dry sound into `wet` as all effects do: both sounds are at full level at 0.5, and each half of the range
    takes one of them away. A constant 1 leaves `wet` as it is. */
void mixDryWet (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept;

/** Raises a slice from silence, or lowers it to silence, over its whole length: what comes before or after may then be
    something else. */
void fadeSliceIn (StereoSpan audio, int count) noexcept;
void fadeSliceOut (StereoSpan audio, int count) noexcept;

/** Fades an effect in and out between the slot's input and its own sound, in 200 samples from end to end. */
class OnOffFade
{
public:
    /** Call first in each slice. @return whether there is anything to process: the effect is on or not yet faded out */
    bool begin (bool switchedOn) noexcept;

    /** Call last: both channels of a sample share one weight. */
    void apply (StereoSpan wet, StereoSpan input, int count) noexcept;

    bool isFullyOn() const noexcept { return on && level >= 1.0f; }
    bool isAudible() const noexcept { return level > 0.000001f; }

    /** Takes the effect to full level at once. */
    void skipFadeIn() noexcept { level = 1.0f; }

private:
    static constexpr float step = 0.005f; // a sample, and the level of the first one

    float level = 0.0f;
    bool on = false;
};
