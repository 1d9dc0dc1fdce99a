/*
 * Looks up each sample in a table drawn from the current shape and mixes the result with the dry
 * sound. follow() redraws the table when the shape or its strength changes, and a short crossfade
 * leads from the old table to the new one. The shaping runs at the plain rate, at sixteen times
 * the rate, or at both while one fades into the other. Further fades cover switching the shaper
 * and the whole effect.
 */
#include "classic/Vantor_FX_Distortion.h"

#include <algorithm>
#include <cmath>

namespace
{
enum Parameter : std::size_t
{
    shapeParameter = 3,
    strengthAmount = 9,
    oversamplingSwitch = 10,
    wetLevel = 11,
    shaperSwitch = 12,
    dryWet = 13,
    onSwitch = 14
};

constexpr int oversamplingOrder = 4;
constexpr int oversamplingFactor = 1 << oversamplingOrder;

/** Draws the two halves of 0 to 1 towards their starts or their ends. */
float warp (float x, float bend, fast_Bezier::Recent& recent)
{
    // For x = 0.75 the half is 0.5, and the curve is asked at 0.5 of that half.
    const auto half = x < 0.5f ? 0.0f : 0.5f;
    return half + 0.5f * fast_Bezier::shared().heightAt (2.0f * (x - half), 1.0f - bend, bend, recent);
}
} // namespace

//======================================================================================================================
// Transfer

void Vantor_FX_Distortion::Transfer::draw (const PAXE_SHAPE_Store& shape, float strength)
{
    const auto first = heights.begin();
    // The table first holds the places at which to read the shape; get_values() then replaces them
    // by heights.
    for (int i = 0; i <= steps; ++i)
        first[i] = static_cast<float> (i) / static_cast<float> (steps);

    // 0.5 means no bend, which a strength of 0 gives for any shape. A product of 1 gives 1, and -1
    // gives 0.
    const auto bend = std::clamp (0.5f * (shape.ST * strength + 1.0f), 0.0f, 1.0f);
    if (bend != 0.5f)
    {
        fast_Bezier::Recent recent;
        // Warps the places before the shape is read, so it shifts the shape sideways and leaves
        // its heights alone.
        std::for_each (first, first + steps + 1, [&] (float& x) { x = warp (x, bend, recent); });
    }
    PAXE_SHAPE_Store::Cursor cursor;
    shape.get_values ({ heights.data(), static_cast<std::size_t> (steps) + 1 }, fast_Bezier::shared(), cursor);

    heights[0] = 0.0f; // silence stays silent, wherever the shape starts
    // Interpolation at the very end of the shape reads one point further; this copy keeps it level
    // there.
    heights[steps + 1] = heights[steps];
    drive = shape.SP;
}

float Vantor_FX_Distortion::Transfer::operator() (float x) const noexcept
{
    // Up the shape, back again, and the same upside down.
    constexpr auto width = static_cast<float> (steps);
    // Keeps the conversion to int within its range, however loud the sound gets.
    constexpr float mostTurns = 1.0e6f;
    const auto turned = std::min (std::abs (x) * drive, mostTurns);
    const auto turns = static_cast<int> (turned);
    const auto rest = (turned - static_cast<float> (turns)) * width;
    // With a drive of 1, an input of 1.25 is one turn and a rest of 256 steps, so it is read on
    // the way back, at 768. At 2.25 it is read at 256 and negated.
    const auto place = (turns & 1) != 0 ? width - rest : rest;

    const auto step = static_cast<int> (place);
    const auto* height = heights.data() + step;
    const auto y = height[0] + (height[1] - height[0]) * (place - static_cast<float> (step));
    // The third and fourth turns are upside down, and so is a negative input; both together cancel
    // out.
    return ((turns & 2) != 0) != (x < 0.0f) ? -y : y;
}

//======================================================================================================================
// Effect

Vantor_FX_Distortion::Vantor_FX_Distortion()
    : oversampling (2, oversamplingOrder, juce::dsp::Oversampling<float>::filterHalfBandPolyphaseIIR, true, false)
{
}

void Vantor_FX_Distortion::prepare (double sampleRate)
{
    oversampling.initProcessing (sliceSamples);
    constexpr std::size_t usualSegments = 1024;
    // Room made ahead, so that shapes up to this size don't allocate while audio runs.
    blended.segments.reserve (usualSegments);
    // One sixteenth for each sample at 44.1 kHz: a new shape takes over within 16 samples, or the
    // same time at other rates.
    crossFadeStep = static_cast<float> (44100.0 / (16.0 * sampleRate));
}

int Vantor_FX_Distortion::drawnParameter() const { return shapeParameter; }

void Vantor_FX_Distortion::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (slice.drawn.shape == nullptr || ! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);
    // Before any shaping, so both channels use the same pair of tables throughout the slice.
    follow (slice.drawn, curves[strengthAmount].first());

    Gains gains;
    for (int i = 0; i < count; ++i)
    {
        // The gains are worked out here but applied inside shape(), at the raised rate. Dry and
        // shaped sound thus pass the same oversampling filters and stay aligned when they are
        // added.
        const auto mix = mixGains (curves[dryWet][i]);
        gains.dry[static_cast<std::size_t> (i)] = mix.dry;
        gains.wet[static_cast<std::size_t> (i)] = mix.wet * curves[wetLevel][i];
    }

    // Without the shaper the wet sound is the dry one.
    SliceCopy unshaped = input;
    mixDryWet (unshaped.span(), input.span(), curves[dryWet], count);
    if (shaperFade.begin (curves[shaperSwitch].isOn()))
    {
        shape (slice.audio, count, gains, curves[oversamplingSwitch].isOn());
        shaperFade.apply (slice.audio, unshaped.span(), count);
    }
    else
    {
        slice.audio.copyFrom (unshaped.span(), count);
    }
    // Moves on once for each slice, after both channels have started from the same value.
    crossFade = std::min (1.0f, crossFade + crossFadeStep * static_cast<float> (count));

    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_Distortion::follow (const DrawnShape& drawn, float strength)
{
    // While a crossfade runs both tables are in use, so neither can be redrawn. The change isn't
    // lost: shapeNumber and lastStrength stay as they were, and a later slice finds the difference
    // again.
    if (crossFade < 1.0f || (drawn.number == shapeNumber && strength == lastStrength))
        return;

    // The very first shape has nothing to fade from and is drawn straight into the active table.
    if (shapeNumber != 0)
    {
        active = 1 - active;
        crossFade = 0.0f;
    }
    shapeNumber = drawn.number;
    lastStrength = strength;

    blended.copy_from_store_keep_ELS (*drawn.shape); // Allowed here: a shape larger than any before allocates
    blended.blend (strength);
    transfers[active].draw (blended, strength);
}

void Vantor_FX_Distortion::shape (StereoSpan audio, int count, const Gains& gains, bool oversampled) noexcept
{
    // The filters still hold sound from the last time they ran, which must not leak into this one.
    const auto startsOversampling = oversampled && ! oversamplingFade.isAudible();
    if (startsOversampling)
        oversampling.reset();
    const auto runsOversampled = oversamplingFade.begin (oversampled);

    SliceCopy direct;
    // The plain version is needed until the oversampled one has fully taken over. It works on a
    // copy, because the oversampler still needs the unshaped audio.
    if (! oversamplingFade.isFullyOn())
    {
        direct.take (audio, count);
        shape (direct.span().left, count, 1, gains);
        shape (direct.span().right, count, 1, gains);
    }
    if (! runsOversampled)
    {
        audio.copyFrom (direct.span(), count);
        return;
    }

    float* const channels[]{ audio.left, audio.right };
    juce::dsp::AudioBlock<float> block (channels, 2, static_cast<std::size_t> (count));
    const auto fine = oversampling.processSamplesUp (block);
    for (std::size_t c = 0; c < 2; ++c)
        shape (fine.getChannelPointer (c), count, oversamplingFactor, gains);
    oversampling.processSamplesDown (block);
    oversamplingFade.apply (audio, direct.span(), count);
}

void Vantor_FX_Distortion::shape (float* samples, int count, int timesRate, const Gains& gains) const noexcept
{
    const auto& newest = transfers[active];
    const auto& oldest = transfers[1 - active];
    // Divided by the factor, so the crossfade lasts equally long at both rates: 1/16 for each
    // sample becomes 1/256 for each fine one.
    const auto step = crossFadeStep / static_cast<float> (timesRate);
    // A local copy, since this runs once for each channel, and again for the oversampled version,
    // from the same start.
    auto weight = crossFade;
    for (std::size_t i = 0; i < static_cast<std::size_t> (count); ++i)
        for (int k = 0; k < timesRate; ++k, ++samples)
        {
            auto shaped = newest (*samples);
            if (weight < 1.0f)
            {
                const auto before = oldest (*samples);
                shaped = before + (shaped - before) * weight;
                weight += step;
            }
            *samples = *samples * gains.dry[i] + shaped * gains.wet[i];
        }
}
