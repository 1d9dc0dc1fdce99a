/*
 * Shapes the slice in place: level and pan first, then the delay and the polarity, and at the end
 * a blend with the dry sound and the fade of the on switch. passShortcut may answer for the whole
 * slice before any of that runs. The delay, the fade and the polarity carry over from slice to
 * slice, so each way out of process still hands the audio to the delay.
 */
#include "classic/Vantor_FX_Volume_Pedal.h"

#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
enum Parameter : std::size_t
{
    levelCurve,
    panCurve,
    mainDryWet,
    dryWet,
    onSwitch,
    syncSwitch,
    wetRecord,
    exportSwitch,
    sixteenthOffset,
    phaseInvert,
    phaseShift,
    readAhead,
    panLaw,
    volumeFine,
    volumeFineDb,
    volumeFineOn,
    kick,
    hasDelay
};

struct PanGains
{
    float left, right;
};

/** `pan` is 0 at the left, 0.5 in the middle, where every law gives 1. */
PanGains panGains (int law, float pan) noexcept
{
    constexpr auto rootTwo = std::numbers::sqrt2_v<float>;
    switch (law)
    {
        case 0: // the louder side gains up to half as much again
            // At 0.25 this gives 1.25 and 0.5; at 0 it gives 1.5 and 0.
            return { pan >= 0.5f ? 2.0f - 2.0f * pan : 1.5f - pan, pan <= 0.5f ? 2.0f * pan : 0.5f + pan };
        case 1:
            return { rootTwo * std::sqrt (std::clamp (1.0f - pan, 0.0f, 1.0f)),
                     rootTwo * std::sqrt (std::clamp (pan, 0.0f, 1.0f)) };
        case 2:
        {
            const auto angle = pan * std::numbers::pi_v<float> * 0.5f;
            return { rootTwo * std::cos (angle), rootTwo * std::sin (angle) };
        }
        default: return { std::clamp (2.0f - 2.0f * pan, 0.0f, 1.0f), std::clamp (2.0f * pan, 0.0f, 1.0f) };
    }
}

void applyLevelAndPan (StereoSpan audio, int count, CurveView level, CurveView pan, int law) noexcept
{
    auto gains = panGains (law, pan.first());
    for (int i = 0; i < count; ++i)
    {
        if (pan.varies)
            gains = panGains (law, pan.values[i]);
        audio.left[i] *= level[i] * gains.left;
        audio.right[i] *= level[i] * gains.right;
    }
}

float fineGain (float position, float rangeDb) noexcept
{
    // The range is split around the middle: with 12 dB, 0.5 gives 1, and 1 gives 6 dB, a factor of
    // about 2.
    return std::pow (10.0f, (position - 0.5f) * rangeDb / 20.0f);
}
} // namespace

void Vantor_FX_Volume_Pedal::prepare (double sampleRate)
{
    delay.prepare (sampleRate);
    recorder.prepare (sampleRate);
}

void Vantor_FX_Volume_Pedal::empty() { delay.empty(); }

void Vantor_FX_Volume_Pedal::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();

    isMain = curves[mainDryWet].isOn();
    readsAhead = curves[readAhead].isOn();
    if (isMain)
    {
        slice.context.followTransport = curves[syncSwitch].isOn();
        if (slice.beatOffset != nullptr)
            *slice.beatOffset = curves[sixteenthOffset].first();
    }

    // Out here because level may point into it until the end of process. A constant fine curve
    // fills the first entry only, and the view carries varies = false along with it.
    std::array<float, sliceSamples> fineLevel;
    auto level = curves[levelCurve];
    if (curves[volumeFineOn].isOn())
    {
        const auto fine = curves[volumeFine];
        const auto rangeDb = static_cast<float> (stepIndex (curves[volumeFineDb].first(), 35));
        for (int i = 0; i < (fine.varies ? count : 1); ++i)
            fineLevel[static_cast<std::size_t> (i)] = fineGain (fine.values[i], rangeDb);
        level = { fineLevel.data(), fine.varies };
    }

    if (curves[hasDelay].isOn())
        delay.setTime (0.1f * curves[phaseShift].first());
    recorder.update (curves[wetRecord].isOn(), curves[exportSwitch].isOn());

    if (! fade.begin (curves[onSwitch].isOn()))
    {
        delay.process (slice.audio, count, false);
        return;
    }
    if (passShortcut (slice, level))
        return;

    input.take (slice.audio, count);
    if (curves[wetRecord].isOn())
        recorder.record (slice, curves[dryWet]);

    applyLevelAndPan (slice.audio, count, level, curves[panCurve], stepIndex (curves[panLaw].first(), 3));
    delay.process (slice.audio, count, curves[hasDelay].isOn());
    applyPolarity (slice.audio, count, curves[phaseInvert].isOn());

    // Only the blend may use the plug-in's dry sound. The fade goes to the slot's own input, which
    // is what remains when the slot is off.
    mixDryWet (slice.audio, isMain && slice.mainDry ? slice.mainDry : input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

/** A slot that does nothing, or nothing but silence or the dry sound, costs nothing. */
bool Vantor_FX_Volume_Pedal::passShortcut (EffectSlice& slice, CurveView level) noexcept
{
    const auto& curves = slice.curves;
    const auto pan = curves[panCurve];
    const auto mix = curves[dryWet];
    const auto count = slice.count();

    if (curves[wetRecord].isOn() || curves[volumeFineOn].isOn() || ! fade.isFullyOn())
        return false;
    // Polarity may still be gliding back to 1 and the delay may still be heard after their
    // switches go off; leaving early would cut both short.
    if (curves[phaseInvert].isOn() || polarity != 1.0f || curves[hasDelay].isOn() || delay.isHeard())
        return false;
    if (level.varies || pan.varies || mix.varies)
        return false;

    constexpr float almostFull = 0.99999f;
    constexpr float almostNothing = 1.0e-7f;
    const auto isWet = mix.first() >= almostFull;

    if (isWet && level.first() >= almostFull && pan.first() == 0.5f)
    {
        delay.process (slice.audio, count, false);
        return true;
    }
    if (isWet && level.first() <= almostNothing)
    {
        std::fill_n (slice.audio.left, count, 0.0f);
        std::fill_n (slice.audio.right, count, 0.0f);
        // After the zeros are written, so the delay takes in silence, nearly as it would on the
        // full path.
        delay.process (slice.audio, count, false);
        return true;
    }
    if (mix.first() <= almostNothing)
    {
        delay.process (slice.audio, count, false);
        if (isMain && slice.mainDry)
        {
            std::copy_n (slice.mainDry.left, count, slice.audio.left);
            std::copy_n (slice.mainDry.right, count, slice.audio.right);
        }
        return true;
    }
    return false;
}

void Vantor_FX_Volume_Pedal::applyPolarity (StereoSpan audio, int count, bool inverted) noexcept
{
    const auto target = inverted ? -1.0f : 1.0f;
    // At rest at -1 the loop still has to run, since the sign must be applied.
    if (! inverted && polarity == target)
        return;

    // Per sample: from 1 to -1 takes about 400 samples, some 9 ms at 44100 Hz, and passes through
    // silence instead of jumping. min and max stop exactly on the target, which the comparisons
    // with 1 here and in passShortcut rely on.
    constexpr float glide = 0.005f;
    for (int i = 0; i < count; ++i)
    {
        audio.left[i] *= polarity;
        audio.right[i] *= polarity;
        polarity = inverted ? std::max (target, polarity - glide) : std::min (target, polarity + glide);
    }
}
