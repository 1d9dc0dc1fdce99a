/*
 * Feeds the sound to a store that repeats loops of it at a note's frequency. For each slice,
 * process() settles what has changed since the last one, asks followPitch() for the frequency,
 * begins a new loop if the present one is out of date, and then adds noise, the rise and the dry
 * sound. The flags set by clear(), empty() and goOn() are used up here, once each.
 */
#include "classic/Vantor_FX_Quvex.h"

#include "classic/NotePitch.h"
#include "tables/Scales.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
enum Parameter : std::size_t
{
    note,
    pitch,
    fine,
    noise,
    spread,
    triggerChoice,
    scaleChoice,
    refresh,
    volume,
    dryWet,
    onSwitch
};

constexpr std::uint32_t sixteenthTrigger = 256; // lets the pitch move while a scale holds it

/** More than an octave: a loop that was cut for one note chirps or growls at the other. */
bool isFarFrom (float frequency, float other) noexcept
{
    // If `other` is 0 or below, there is nothing to compare with. Seen from 110 Hz, 440 Hz is far
    // away and 200 Hz isn't.
    return other > 0.0f && (frequency > 2.0f * other || other > 2.0f * frequency);
}
} // namespace

void Vantor_FX_Quvex::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto mask = PAXE_TRIG_RESULT[static_cast<std::size_t> (stepIndex (curves[triggerChoice].first(), 13))];

    if (std::exchange (isSongNew, false))
    {
        store.join (slice.audio);
        isOutdated |= mask != 0;
        rise.skipFadeOut();
    }
    if (curves[dryWet].stays (0.0f) || ! fade.begin (curves[onSwitch].isOn()))
    {
        // While the effect is silent, the store goes on listening, and a trigger that passes is
        // remembered, so that the first audible slice cuts a fresh loop.
        isOutdated |= findTrigger (slice.context, mask) >= 0;
        return store.record (slice.audio, count);
    }
    input.take (slice.audio, count);

    std::array<float, sliceSamples> frequencies;
    const auto lastFrequency = heldFrequency;
    // Makes followPitch() work out the new preset's note at once, where a scale would otherwise
    // hold the old one until the next sixteenth. The old frequency was saved above for the
    // comparison.
    if (isNewSound)
        heldFrequency = -1.0f;
    const auto frequency = followPitch (slice, frequencies);
    if (std::exchange (isNewSound, false))
        isOutdated |= isFarFrom (frequency.first(), lastFrequency);
    if (std::exchange (isOutdated, false))
        store.beginAnew (frequency.first());

    const auto tune = curves[fine].first() - 0.5f;
    const auto side = curves[spread].last (count);
    store.process (
        slice.audio, slice.context, mask, curves[refresh].first(),
        { frequency, { speedRatio (1.0f - side + tune), speedRatio (side + tune) }, curves[volume].first() });

    noiseBlend.apply (slice.audio, count, curves[noise], 1.0f);
    rise.begin (true);
    rise.apply (slice.audio, silence.span(), count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

// The view points into `frequencies` or at heldFrequency, so it is valid only as long as the
// caller's array and until the next call.
CurveView Vantor_FX_Quvex::followPitch (const EffectSlice& slice, std::span<float, sliceSamples> frequencies) noexcept
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto scale = stepIndex (curves[scaleChoice].first(), scales::chromatic);
    const auto root = stepIndex (curves[note].last (count), 127);
    const auto frequencyAt = [&] (int sample)
    {
        constexpr double octavesBelow = 48.0; // the range of "Pitch" begins four octaves under the note
        // A shape may step one sample after the trigger at the same place.
        const auto offset = static_cast<double> (curves[pitch][sample + 1]);
        // With the scale off, a pitch of 0.5 gives 48 - 48 = 0, the note itself, and 0.625 gives
        // 60 - 48 = 12 semitones above it.
        return static_cast<float> (noteFrequency (root + scales::nearest (96.0 * offset, scale) - octavesBelow));
    };

    if (scale == scales::off && curves[pitch].varies)
    {
        for (int i = 0; i < count; ++i)
            frequencies[static_cast<std::size_t> (i)] = frequencyAt (i);
        heldFrequency = frequencies[static_cast<std::size_t> (count) - 1];
        return { frequencies.data(), true };
    }

    // A scale's note holds from sixteenth to sixteenth.
    const auto sixteenth = findTrigger (slice.context, sixteenthTrigger);
    if (scale == scales::off || heldFrequency < 0.0f)
        heldFrequency = frequencyAt (0);
    if (scale == scales::off || sixteenth < 0)
        return { &heldFrequency };

    // With the sixteenth at sample 40, samples 0 to 39 keep the old frequency and the new one
    // starts at 40.
    const auto change = frequencies.begin() + sixteenth;
    std::fill (frequencies.begin(), change, heldFrequency);
    heldFrequency = frequencyAt (sixteenth);
    std::fill (change, frequencies.end(), heldFrequency);
    return { frequencies.data(), true };
}
