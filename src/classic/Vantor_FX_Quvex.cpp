#include "classic/Vantor_FX_Quvex.h"

#include "dsp/NoteFrequencies.h"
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

/** The first sample of the slice with one of the trigger bits; -1: there is none. */
int findTrigger (const SliceContext& context, std::uint32_t mask) noexcept
{
    if (context.triggers == nullptr || (context.triggers->summary() & mask) == 0)
        return -1;
    for (int i = 0; i < context.count; ++i)
        if ((context.triggers->words[static_cast<std::size_t> (i)] & mask) != 0)
            return i;
    return -1;
}

/** Frequency of a note between the notes: on a straight line from one to the next. */
double noteFrequency (double position) noexcept
{
    const auto whole = std::floor (position);
    const auto fraction = position - whole;
    const auto at = [] (double n) { return NOTE_TO_FREQ[static_cast<std::size_t> (std::clamp (n, 0.0, 127.0))]; };
    return (1.0 - fraction) * at (whole) + fraction * at (whole + 1.0);
}

/** 0.5 is the note's own speed, 0 and 1 are an eighth slower and faster. */
double speedRatio (float control) noexcept
{
    const auto offset = 0.25 * (std::clamp (control, 0.0f, 1.0f) - 0.5);
    return offset >= 0.0 ? 1.0 + offset : 1.0 / (1.0 - offset);
}
} // namespace

void Vantor_FX_Quvex::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();

    if (curves[dryWet].stays (0.0f) || ! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);

    const auto mask = PAXE_TRIG_RESULT[static_cast<std::size_t> (stepIndex (curves[triggerChoice].first(), 13))];
    const auto triggerSample = findTrigger (slice.context, mask);
    const auto frequency = chooseFrequency (slice, triggerSample);

    store.record (slice.audio, count);
    if (triggerSample >= 0)
        store.QUVEX_Trig (frequency, triggerSample, 1.0f);
    else
        store.QUVEX_Trig (frequency, 0, 0.25f * std::pow (curves[refresh].first(), 4.0f));

    const auto tune = curves[fine].first() - 0.5f;
    const auto side = curves[spread].last (count);
    store.play (slice.audio, count,
                { frequency, { speedRatio (1.0f - side + tune), speedRatio (side + tune) }, curves[volume].first() });

    addNoise (slice.audio, count, curves[noise]);
    if (std::exchange (isFirstSlice, false))
        fadeSliceIn (slice.audio, count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

double Vantor_FX_Quvex::chooseFrequency (const EffectSlice& slice, int triggerSample) noexcept
{
    const auto& curves = slice.curves;
    const auto scale = stepIndex (curves[scaleChoice].first(), scales::chromatic);
    const auto mayMove =
        slice.context.triggers != nullptr && (slice.context.triggers->summary() & sixteenthTrigger) != 0;
    if (scale != scales::off && heldFrequency >= 0.0 && ! mayMove)
        return heldFrequency;

    constexpr double octavesBelow = 48.0; // the range of "Pitch" begins four octaves under the note
    const auto root = stepIndex (curves[note].last (slice.count()), 127);
    // In a scale only the note counts that the slice ends on: a trigger may fall just before the shape moves on to it.
    const auto offset =
        triggerSample >= 0 && scale == scales::off ? curves[pitch][triggerSample] : curves[pitch].last (slice.count());
    heldFrequency = noteFrequency (root + scales::nearest (96.0 * static_cast<double> (offset), scale) - octavesBelow);
    return heldFrequency;
}

void Vantor_FX_Quvex::addNoise (StereoSpan audio, int count, CurveView amount) noexcept
{
    if (amount.stays (0.0f))
        return;

    const auto next = [this]
    {
        noiseState = noiseState * 1664525u + 1013904223u;
        return static_cast<float> (noiseState >> 8) * 0x1p-23f - 1.0f;
    };
    for (int i = 0; i < count; ++i)
    {
        const auto soundPart = std::clamp (2.0f - 2.0f * amount[i], 0.0f, 1.0f);
        const auto noisePart = std::clamp (2.0f * amount[i], 0.0f, 1.0f);
        for (auto* sample : { &audio.left[i], &audio.right[i] })
            *sample = std::clamp (*sample * soundPart + next() * noisePart, -1.0f, 1.0f);
    }
}
