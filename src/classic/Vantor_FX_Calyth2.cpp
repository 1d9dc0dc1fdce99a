/*
 * Turns the sound into a note in one of two ways. Loop modes blend noise into the sound and hand
 * it to `store`; the others render an oscillator, blend noise into that and apply it to the sound.
 * process() keeps the input, lets `mode` settle which mode plays, and then applies volume, mode
 * change, dry/wet mix and on/off fade in that order. Pitch and spread are read once per slice, at
 * its end.
 */
#include "classic/Vantor_FX_Calyth2.h"

#include "classic/NoteModes.h"
#include "classic/NotePitch.h"
#include "tables/Scales.h"
#include "tables/StepIndex.h"

namespace
{
enum Parameter : std::size_t
{
    modeChoice,
    root,
    waveform,
    noiseAmount,
    syncSwitch,
    volume,
    triggerChoice,
    scaleChoice,
    quvex,
    unused,
    unusedSwitch,
    pitch,
    spread,
    unusedTune,
    unusedFine,
    dryWet,
    onSwitch
};
} // namespace

void Vantor_FX_Calyth2::prepare (double sampleRate)
{
    constexpr double syncFade = 32.0;
    oscillators.prepare (sampleRate, syncFade);
    store.prepare (sampleRate);
}

void Vantor_FX_Calyth2::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (curves[dryWet].stays (0.0f))
        return;

    const auto wanted = stepIndex (curves[modeChoice].first(), noteModes::last);
    // The mode still in play counts as well as the wanted one, so a change to none can pass
    // through `mode` below and isn't cut off here.
    const auto doesSomething = wanted != noteModes::none || mode.value() != noteModes::none;
    if (! fade.begin (curves[onSwitch].isOn() && doesSomething))
        return;
    input.take (slice.audio, count);

    // Comes before value(), which may differ from the wanted mode: the note follows value().
    mode.begin (wanted);
    if (mode.value() != noteModes::none)
        playNote (slice, mode.value());
    scaleBy (slice.audio, count, curves[volume]);
    mode.apply (slice.audio, count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_Calyth2::playNote (EffectSlice& slice, int playedMode)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();

    constexpr double octavesBelow = 48.0; // the range of "P.Pitch" begins four octaves under the root
    const auto scale = stepIndex (curves[scaleChoice].first(), scales::chromatic);
    // The knob covers 96 semitones. At 0.5 it asks for 48, and if the scale keeps that, the 48
    // subtracted below leaves the root, less what the mode itself takes off.
    const auto offset = scales::nearest (96.0 * static_cast<double> (curves[pitch].last (count)), scale);
    const auto frequency = noteFrequency (stepIndex (curves[root].first(), 127) + offset - octavesBelow
                                          - noteModes::semitonesBelow (playedMode));
    const auto side = curves[spread].last (count);
    // The sides mirror each other: a spread of 0.5 gives both the same ratio, and moving away from
    // it drives them apart.
    const std::array ratios{ speedRatio (1.0f - side), speedRatio (side) };

    constexpr float noiseLevel = 0.17f;
    if (noteModes::isLoop (playedMode))
    {
        noise.apply (slice.audio, count, curves[noiseAmount], noiseLevel);
        const auto triggers = static_cast<std::size_t> (stepIndex (curves[triggerChoice].first(), 13));
        const auto steady = static_cast<float> (frequency);
        store.process (slice.audio, slice.context, PAXE_TRIG_RESULT[triggers], curves[quvex].first(),
                       { { &steady }, ratios });
        return;
    }

    OscillatorBank::Tone tone;
    tone.use = noteModes::useOf (playedMode);
    tone.waveform = static_cast<std::size_t> (stepIndex (curves[waveform].first(), OscillatorBank::lastWaveform));
    tone.frequency = frequency;
    tone.ratios = ratios;
    tone.syncs = curves[syncSwitch].isOn();

    // Rendered apart, since the sound itself is an input of render() and is needed again when the
    // oscillator is applied to it.
    SliceCopy oscillator;
    oscillators.render (oscillator.span(), slice.audio, count, tone);
    noise.apply (oscillator.span(), count, curves[noiseAmount], noiseLevel);
    OscillatorBank::apply (slice.audio, oscillator.span(), count, tone.use);
}
