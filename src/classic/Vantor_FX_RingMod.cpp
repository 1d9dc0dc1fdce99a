/*
 * Modulates the sound with an oscillator, or replaces it by a loop, at a frequency that glides
 * towards a note. process() picks the way by mode: loops get one frequency for the slice, while
 * oscillate() may work in short pieces. Both take the wanted note from noteAt() and move
 * `frequency` with glideTo(), so the glide goes on when the mode changes. Volume, the soft change
 * of mode, the wet gain, dry/wet and the on/off fade follow in that order.
 */
#include "classic/Vantor_FX_RingMod.h"

#include "classic/NoteModes.h"
#include "classic/NotePitch.h"
#include "dsp/mix/Mix.h"
#include "tables/Scales.h"
#include "tables/StepIndex.h"

#include <cmath>
#include <utility>

namespace
{
// These are places in the slice's curves, so a new entry must not shift the others.
enum Parameter : std::size_t
{
    note,
    pitch,
    waveform,
    syncSwitch,
    spread,
    modeChoice,
    dryWet,
    onSwitch,
    scaleChoice,
    quvex,
    volume,
    finePost,
    pitchPost,
    wetGain,
    levelToPitch = 15,
    doublePitch = 18,
    slideUp = 22,
    slideDown = 23,
    phase = 25
};

constexpr std::uint32_t loopTrigger = 1;
} // namespace

void Vantor_FX_RingMod::prepare (double sampleRate)
{
    constexpr double syncFade = 16.0;
    rate = sampleRate;
    oscillators.prepare (sampleRate, syncFade);
    store.prepare (sampleRate);
}

void Vantor_FX_RingMod::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (curves[dryWet].stays (0.0f) || ! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);

    mode.begin (stepIndex (curves[modeChoice].first(), noteModes::last));
    if (noteModes::isLoop (mode.value()))
    {
        glideTo (noteAt (slice, mode.value(), 0, count), slice, count);
        const auto steady = static_cast<float> (frequency);
        store.process (slice.audio, slice.context, loopTrigger, curves[quvex].first(),
                       { { &steady }, ratiosAt (slice, count) });
    }
    else if (noteModes::isOscillator (mode.value()))
    {
        oscillate (slice, mode.value());
    }
    scaleBy (slice.audio, count, curves[volume]);
    mode.apply (slice.audio, count);

    // From 0.05 at 0 to about 3.15 at 1; a setting near 0.72 leaves the level as it is.
    gain.end = 0.5f * std::pow (10.0f, 1.8f * curves[wetGain].first() - 1.0f);
    afx::dsp::mix::scale_1_vlrauto (slice.audio.left, count, gain);
    afx::dsp::mix::scale_1_vlrauto (slice.audio.right, count, gain);
    // Only after both channels, so that left and right go through the same change of gain.
    gain.arrive();

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_RingMod::oscillate (EffectSlice& slice, int playedMode) noexcept
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto side = curves[spread].last (count);

    OscillatorBank::Tone tone;
    tone.use = noteModes::useOf (playedMode);
    tone.waveform = static_cast<std::size_t> (stepIndex (curves[waveform].first(), OscillatorBank::lastWaveform));
    tone.syncs = curves[syncSwitch].isOn();
    tone.phase = curves[phase].first();
    // True just once, when the spread comes back to exactly 0.5: from 0.3 to 0.5 it is set, from
    // 0.5 to 0.3 it isn't. The loop below clears it after the first piece.
    tone.realigns = std::exchange (lastSpread, side) != side && side == 0.5f;

    // What the level of the sound does to the pitch must keep up with it.
    const auto step = curves[levelToPitch].stays (0.5f) ? count : 8;
    SliceCopy oscillator;
    for (int start = 0; start < count; start += step)
    {
        const auto end = std::min (start + step, count);
        glideTo (noteAt (slice, playedMode, start, end), slice, end - start);
        tone.frequency = frequency;
        tone.ratios = ratiosAt (slice, end);
        oscillators.render (oscillator.span().from (start), slice.audio.from (start), end - start, tone);
        tone.realigns = false;
    }
    // Applied after the loop, so noteAt() measures the level of the incoming sound in every piece.
    OscillatorBank::apply (slice.audio, oscillator.span(), count, tone.use);
}

std::array<double, 2> Vantor_FX_RingMod::ratiosAt (const EffectSlice& slice, int end) noexcept
{
    const auto side = slice.curves[spread].last (end);
    return { speedRatio (1.0f - side), speedRatio (side) };
}

double Vantor_FX_RingMod::noteAt (const EffectSlice& slice, int playedMode, int start, int end) noexcept
{
    const auto& curves = slice.curves;
    const auto value = [&] (Parameter parameter) { return static_cast<double> (curves[parameter].last (end)); };

    constexpr double octavesBelow = 48.0; // the range of "Pitch" begins four octaves under the note
    const auto scale = stepIndex (curves[scaleChoice].first(), scales::chromatic);
    const auto offset = scales::nearest (96.0 * value (pitch), scale) - octavesBelow;
    // The scale rounds the offset before it is doubled. Note 60 with an offset of 12 gives 72, or
    // 84 when doubled; the two later controls then add up to 2 and 12 semitones either way.
    auto semitones = stepIndex (curves[note].last (end), 127) + offset * (curves[doublePitch].isOn() ? 2.0 : 1.0)
                     - noteModes::semitonesBelow (playedMode) + 4.0 * (value (finePost) - 0.5)
                     + 24.0 * (value (pitchPost) - 0.5);
    if (noteModes::isOscillator (playedMode))
    {
        const auto level = std::abs (slice.audio.left[start]) + std::abs (slice.audio.right[start]);
        // Added after the scale, so the bend is free of it. At a setting of 0.75 and 0.25 on each
        // channel, it is 128 * 0.25 * 0.5 = 16 semitones up.
        semitones += 128.0 * (value (levelToPitch) - 0.5) * static_cast<double> (level);
    }
    return semitones;
}

void Vantor_FX_RingMod::glideTo (double semitones, const EffectSlice& slice, int count) noexcept
{
    const auto wanted = noteFrequency (semitones);
    // The share of the frequency to move in `count` samples. A slide of 0.5 means 8 * 0.0625 = 0.5
    // seconds, so 8 samples at 44.1 kHz take 440 Hz up to 440.16 Hz. A slide of 0 divides by zero,
    // and the infinite way is cut to `wanted` below: the note jumps.
    const auto way = [&] (Parameter slide)
    { return count / (rate * 8.0 * std::pow (static_cast<double> (slice.curves[slide].first()), 4.0)); };

    // The first note starts without a glide; steps that multiply would never leave 0.
    if (frequency == 0.0)
        frequency = wanted;
    else if (frequency < wanted)
        frequency = std::min (wanted, frequency * (1.0 + way (slideUp)));
    else if (frequency > wanted)
        frequency = std::max (wanted, frequency * (1.0 - way (slideDown)));
}
