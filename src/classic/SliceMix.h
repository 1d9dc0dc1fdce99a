#pragma once

#include "classic/EffectModule.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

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

/** A slice's two channels as they were some samples ago. */
class LateCopy
{
public:
    /** Begins with silence. */
    void prepare (int lateSamples);
    void clear() noexcept;
    int lateSamples() const noexcept { return late; }

    /** Call for each slice; the copy is good until the next one. */
    StereoSpan take (StereoSpan source, int count) noexcept;

    /** The same for a slice that needs no copy. */
    void skip (StereoSpan source, int count) noexcept;

private:
    std::array<std::vector<float>, 2> past; // what is late, then the last slice
    int late = 0, lastCount = 0;
};

/** How loud the dry and the wet sound are at a mix from 0 to 1: both at full level at 0.5, and each half of the range
    takes one of them away. */
struct MixGains
{
    float dry, wet;
};
inline MixGains mixGains (float mix) noexcept
{
    return { std::min (1.0f, 2.0f - 2.0f * mix), std::min (1.0f, 2.0f * mix) };
}

/** Mixes the dry sound into `wet` as most effects do. A constant 1 leaves `wet` as it is. */
void mixDryWet (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept;

void scaleBy (StereoSpan audio, int count, CurveView gain) noexcept;

/** Raises a slice from silence, or lowers it to silence, over its whole length: what comes before or after may then be
    something else. */
void fadeSliceIn (StereoSpan audio, int count) noexcept;
void fadeSliceOut (StereoSpan audio, int count) noexcept;

/** Something that an effect can't change while it is heard. The slice in which another value is wanted fades out, the
   next one has it and fades in. */
template <typename Value>
class SoftChange
{
public:
    /** Call first in each slice. @return whether this slice begins anew, with the value that is wanted */
    bool begin (const Value& wantedValue) noexcept
    {
        wanted = wantedValue;
        if (fadesIn)
            present = wanted;
        return fadesIn;
    }

    const Value& value() const noexcept { return present; }

    /** Call with the slice's wet sound. */
    void apply (StereoSpan audio, int count) noexcept
    {
        if (fadesIn)
            fadeSliceIn (audio, count);
        fadesIn = present != wanted;
        if (fadesIn)
            fadeSliceOut (audio, count);
    }

    /** Takes a value at once, for a change that does no harm. */
    void replace (const Value& value) noexcept { present = value; }

    /** Nothing of the last sound is heard any more: the next slice begins anew. */
    void rest() noexcept { fadesIn = true; }

private:
    Value present{}, wanted{};
    bool fadesIn = true;
};

/** Fades an effect in and out between the slot's input and its own sound, in 200 samples from end to end. One that is
    on from the start has no other sound to rise from, and begins at full level. */
class OnOffFade
{
public:
    enum class Shape
    {
        linear,
        soft // for an effect that has to settle: hardly heard in its first samples
    };
    explicit OnOffFade (Shape shapeToUse = Shape::linear)
        : shape (shapeToUse)
    {
    }

    /** Call first in each slice. @return whether there is anything to process: the effect is on or not yet faded out */
    bool begin (bool switchedOn) noexcept;

    /** Call last: both channels of a sample share one weight. */
    void apply (StereoSpan wet, StereoSpan input, int count) noexcept;

    bool isFullyOn() const noexcept { return on && level >= 1.0f; }
    bool isAudible() const noexcept { return level > 0.000001f; }

    /** Takes the effect to full level at once. */
    void skipFadeIn() noexcept { skipTo (1.0f); }

    /** Takes it to silence at once. */
    void skipFadeOut() noexcept { skipTo (0.0f); }

    /** Nothing of the last sound is heard any more: the next slice is like the first one of all. */
    void rest() noexcept
    {
        level = 0.0f;
        isNew = true;
    }

private:
    static constexpr float step = 0.005f; // a sample, and the level of the first one

    void skipTo (float newLevel) noexcept
    {
        level = newLevel;
        isNew = false;
    }

    const Shape shape;
    float level = 0.0f;
    bool on = false;
    bool isNew = true;
};

/** Follows a parameter that would click if it jumped: all the way from 0 to 1 takes 200 samples. */
class SteadyValue
{
public:
    float follow (float target) noexcept
    {
        constexpr float step = 0.005f;
        return value += std::clamp (target - value, -step, step);
    }

private:
    float value = 0.0f;
};

/** Cross-fades from the dry to the wet sound. The mix follows its curve slowly: all the way takes 10000 samples. */
class SlowCrossFade
{
public:
    void apply (StereoSpan wet, StereoSpan dry, CurveView mix, int count) noexcept;

private:
    float level = 0.0f;
};

/** White noise that takes the place of a sound by degrees. */
class NoiseBlend
{
public:
    /** Both are at full level at an amount of 0.5, as in a mix. `level` is the noise's, 1 for full scale. Clips at full
        scale; a constant 0 leaves the sound as it is. */
    void apply (StereoSpan audio, int count, CurveView amount, float level) noexcept;

private:
    std::uint32_t state = 0x9e3779b9;
};
