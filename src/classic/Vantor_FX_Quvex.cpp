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

    const auto tune = curves[fine].first() - 0.5f;
    const auto side = curves[spread].last (count);
    store.process (
        slice.audio, count, triggerSample, curves[refresh].first(),
        { frequency, { speedRatio (1.0f - side + tune), speedRatio (side + tune) }, curves[volume].first() });

    noiseBlend.apply (slice.audio, count, curves[noise], 1.0f);
    if (std::exchange (isFirstSlice, false))
        fadeSliceIn (slice.audio, count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

double Vantor_FX_Quvex::chooseFrequency (const EffectSlice& slice, int triggerSample) noexcept
{
    const auto& curves = slice.curves;
    const auto last = slice.count() - 1;
    const auto scale = stepIndex (curves[scaleChoice].first(), scales::chromatic);

    auto readAt = triggerSample >= 0 ? triggerSample : last;
    if (scale != scales::off)
    {
        // The shape may move on one sample after its trigger: in the next slice, when this one ends there.
        const auto sixteenth = findTrigger (slice.context, sixteenthTrigger);
        const auto isLate = std::exchange (pitchIsLate, sixteenth == last);
        if (heldFrequency >= 0.0 && sixteenth < 0 && ! isLate)
            return heldFrequency;
        readAt = sixteenth >= 0 ? std::min (sixteenth + 1, last) : 0;
    }

    constexpr double octavesBelow = 48.0; // the range of "Pitch" begins four octaves under the note
    const auto root = stepIndex (curves[note].last (slice.count()), 127);
    const auto offset = static_cast<double> (curves[pitch][readAt]);
    heldFrequency = noteFrequency (root + scales::nearest (96.0 * offset, scale) - octavesBelow);
    return heldFrequency;
}
