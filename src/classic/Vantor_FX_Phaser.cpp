/*
 * Runs each channel through a chain of first-order all-passes whose corner follows the position
 * curve, and adds the result to the sound, so that notches arise where the two are in opposite
 * phase. process() keeps a dry copy, calls shift() for each side and then blends the copy back in.
 * The state of the stages stays in the sides from slice to slice.
 */
#include "classic/Vantor_FX_Phaser.h"

#include <algorithm>

namespace
{
enum Parameter : std::size_t
{
    position,
    feedback,
    spread,
    dryWet,
    onSwitch
};

/** Whatever comes in, the stages don't run away. */
float limited (float x) noexcept { return std::clamp (x, -10.0f, 10.0f); }
} // namespace

void Vantor_FX_Phaser::prepare (double sampleRate)
{
    constexpr double lowestHz = 50.0, highestHz = 5000.0;
    lowest = static_cast<float> (2.0 * lowestHz / sampleRate);
    highest = static_cast<float> (2.0 * highestHz / sampleRate);
}

void Vantor_FX_Phaser::process (EffectSlice& slice)
{
    if (! fade.begin (slice.curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, slice.count());

    shift (sides[0], slice.audio.left, slice, 1.0f);
    shift (sides[1], slice.audio.right, slice, -1.0f);

    mix.apply (slice.audio, input.span(), slice.curves[dryWet], slice.count());
    fade.apply (slice.audio, input.span(), slice.count());
}

void Vantor_FX_Phaser::shift (Side& state, float* samples, const EffectSlice& slice, float side) const noexcept
{
    const auto& curves = slice.curves;
    constexpr float strongest = 0.9f;

    // A copy of the side, not a reference: without the assignment after the loop, the next slice
    // would begin with old values.
    auto [stages, last, steadyPlace, steadyFeedback] = state;
    for (int i = 0; i < slice.count(); ++i)
    {
        const auto place = std::clamp (curves[position][i] + side * (0.5f - curves[spread][i]), 0.0f, 1.0f);
        const auto corner = lowest + steadyPlace.follow (place) * (highest - lowest);
        // At 44.1 kHz this falls from 0.995 at place 0 to 0.630 at place 1.
        const auto coefficient = (1.0f - corner) / (1.0f + corner);

        auto x =
            samples[i] + steadyFeedback.follow (std::clamp (curves[feedback][i], 0.0f, strongest)) * limited (last);
        for (auto& stage : stages)
        {
            const auto out = stage - coefficient * x;
            stage = limited (x + coefficient * out);
            x = out;
        }
        last = x;
        samples[i] += x;
    }
    state = { stages, last, steadyPlace, steadyFeedback };
}
