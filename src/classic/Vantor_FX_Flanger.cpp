/*
 * Delays each channel by a short time that the position curve moves, and feeds part of the delayed
 * sound back into the line. prepare() has to come first, since it sizes the lines. process() keeps
 * a dry copy, lets sweep() replace the samples by delayed ones, then blends the copy back in,
 * first by dry/wet and then by the on/off fade.
 */
#include "classic/Vantor_FX_Flanger.h"

#include <algorithm>

namespace
{
enum Parameter : std::size_t
{
    position,
    feedback,
    invert,
    spread,
    dryWet,
    onSwitch
};
} // namespace

void Vantor_FX_Flanger::prepare (double sampleRate)
{
    constexpr double shortestSeconds = 0.0005, longestSeconds = 0.0025;
    shortest = shortestSeconds * sampleRate;
    range = longestSeconds * sampleRate - shortest;
    for (auto& side : sides)
        side.line.set_size (static_cast<int> (longestSeconds * sampleRate) + 2);
    mix = {};
    empty();
}

void Vantor_FX_Flanger::empty()
{
    for (auto& side : sides)
    {
        side.line.clear_buffers();
        side.returned = 0.0f;
    }
}

void Vantor_FX_Flanger::process (EffectSlice& slice)
{
    if (! fade.begin (slice.curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, slice.count());

    sweep (sides[0], slice.audio.left, slice, 1.0f);
    sweep (sides[1], slice.audio.right, slice, -1.0f);

    mix.apply (slice.audio, input.span(), slice.curves[dryWet], slice.count());
    fade.apply (slice.audio, input.span(), slice.count());
}

void Vantor_FX_Flanger::sweep (Side& state, float* samples, const EffectSlice& slice, float side) const noexcept
{
    const auto& curves = slice.curves;
    const auto polarity = curves[invert].first() >= 0.5f ? -1.0f : 1.0f;
    constexpr float strongest = 0.95f;

    for (int i = 0; i < slice.count(); ++i)
    {
        // Spread moves the sides apart around 0.5: position 0.5 with spread 0.25 gives 0.75 on the
        // left and 0.25 on the right, which at 44.1 kHz reads 89.2 and 45.1 samples back.
        const auto place = std::clamp (curves[position][i] + side * (0.5f - curves[spread][i]), 0.001f, 1.0f);
        const auto delayed =
            state.line.between (static_cast<double> (state.place.follow (place)) * range + shortest + 1.0);
        state.line.push_sample (state.polarity.follow (polarity) * (samples[i] + state.returned));
        // Set after the push, so it joins the next sample; a factor below 1 lets the loop die
        // away.
        state.returned = state.feedback.follow (std::clamp (curves[feedback][i], 0.0f, strongest)) * delayed;
        samples[i] = delayed;
    }
}
