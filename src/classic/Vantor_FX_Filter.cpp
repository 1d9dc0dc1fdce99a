/*
 * Filters the sound with one of three engines, a state-variable filter written here or a ladder or
 * vowel effect from the library, and distorts it before or after that. process() keeps a dry copy,
 * delayed to match the ladder when that is chosen, and filter() crossfades when the type changes
 * to another engine or to another state-variable response. The library effects get curve lists
 * built for each slice, which point at local values or at the slice's own curves. The
 * state-variable filter keeps one state for all its responses, and this shapes how a change of
 * type is handled.
 */
#include "classic/Vantor_FX_Filter.h"

#include "dsp/effects/Registry.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace
{
enum Parameter : std::size_t
{
    cutoff,
    resonance,
    typeChoice,
    transposition,
    thirdFormant,
    unused,
    distortionGain,
    distortionSlewRate,
    distortionFirst,
    distortionDryWet,
    dryWet,
    onSwitch
};

// Types 0 to 2 are the low-, band- and high-pass of the state-variable filter.
constexpr int firstLadderType = 3;
// Types 3 to 12 are thus the ladder's ten modes, and 13 and 14 are the vowels.
constexpr int firstVowelType = 13;
constexpr int lastType = 14;

bool isStateVariable (int type) noexcept { return type < firstLadderType; }
bool isLadder (int type) noexcept { return type >= firstLadderType && type < firstVowelType; }

/** The ladder glides between its modes by itself, and the vowels sound the same. */
bool areOneEffect (int a, int b) noexcept
{
    // Two state-variable types don't count as one, since switching their output would click: 3 and
    // 12 are one effect, 0 and 1 or 12 and 13 are not.
    return ! isStateVariable (a) && ! isStateVariable (b) && isLadder (a) == isLadder (b);
}

// A curve is given as a pointer to its values, so these constants need an address that lasts.
constexpr float off = 0.0f;
constexpr float on = 1.0f;

/** Moves a cutoff down towards 0 or up by the whole range; 0.5 leaves it. */
float transpose (float cutoffPosition, float amount) noexcept
{
    // With a cutoff of 0.6, an amount of 0.25 gives 0.3, and 0.75 gives 1.1, which is limited to
    // 1.
    const auto moved = amount < 0.5f ? cutoffPosition * 2.0f * amount : cutoffPosition + 2.0f * amount - 1.0f;
    return std::clamp (moved, 0.0f, 1.0f);
}

// How many parameters each effect has before its dry/wet and its switch, which take the next two
// numbers; distort() fills its list in that order.
constexpr std::size_t vowelParameters = 14;
constexpr std::size_t distortionParameters = 3;
} // namespace

Vantor_FX_Filter::Vantor_FX_Filter()
    : vowel (*afx::pi::findEffect (60), vowelParameters, vowelParameters + 1)
    , distortion (*afx::pi::findEffect (65), distortionParameters, distortionParameters + 1, OnOffFade::Shape::soft)
{
}

void Vantor_FX_Filter::prepare (double sampleRate)
{
    rate = sampleRate;
    stateVariable = {};
    ladder.prepare (sampleRate);
    vowel.prepare (sampleRate);
    distortion.prepare (sampleRate);
    // Asked after the ladder was prepared, so that the delay fits its present settings.
    lateInput.prepare (ladder.lateSamples());
}

void Vantor_FX_Filter::empty()
{
    // Just the memory of the sound goes. The coefficients stay, as they still belong to the stored
    // setting.
    stateVariable.channels = {};
    lateInput.clear();
    ladder.empty();
    vowel.empty();
    distortion.empty();
    fade.rest();
}

void Vantor_FX_Filter::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto wantedType = stepIndex (curves[typeChoice].first(), lastType);

    // Has to come before fade.begin(), which can make the effect audible. From silence the wanted
    // type plays at once, without a crossfade from a type that nobody heard.
    if (! fade.isAudible())
        start (wantedType);
    // A mix that stays at 0 counts as switched off. The delay still gets the sound, so that it
    // holds the right past when the effect returns.
    if (! fade.begin (curves[onSwitch].isOn() && ! curves[dryWet].stays (0.0f)))
        return lateInput.skip (slice.audio, count);
    input.take (slice.audio, count);

    // The ladder answers late: the dry sound waits for it, or their mix would lose its treble.
    const auto dry = lateInput.take (slice.audio, count);
    const auto waits = waiting.begin (isLadder (wantedType));
    // Choosing or leaving the ladder moves the dry sound in time, so that change is faded as well.
    if (waits)
        waiting.apply (dry, input.span(), count);

    // The distortion changes sides while it isn't heard.
    const auto wantedFirst = curves[distortionFirst].isOn();
    if (! distortion.isActive())
        distortsFirst = wantedFirst;
    // When the other side is wanted, the distortion is first told to fade out where it is. Once it
    // is silent, a later slice moves it and lets it in again.
    const auto staysThere = distortsFirst == wantedFirst;

    if (distortsFirst)
        distort (slice, staysThere);
    filter (slice, wantedType);
    if (! distortsFirst)
        distort (slice, staysThere);

    mixDryWet (slice.audio, waits ? dry : input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_Filter::start (int firstType) noexcept
{
    type = firstType;
    takeover.skipFadeIn();
    if (isLadder (type))
        waiting.skipFadeIn();
    else
        waiting.skipFadeOut();
    forget (type);
}

void Vantor_FX_Filter::filter (EffectSlice& slice, int wantedType)
{
    // Moves the crossfade on by this slice, so it is asked for even when the type stays.
    takeover.begin (true);
    if (areOneEffect (type, wantedType))
        type = wantedType;
    else if (type != wantedType && takeover.isFullyOn())
    {
        // A further change waits until the running crossfade is over, so no more than two types
        // run at once.
        formerType = std::exchange (type, wantedType);
        takeover.skipFadeOut();
        // The newcomer may hold sound from its last use and has to start fresh. Between two
        // state-variable types the state is shared and still current, so it is kept.
        if (! isStateVariable (formerType) || ! isStateVariable (type))
            forget (type);
    }
    if (takeover.isFullyOn())
        return run (slice, type);

    SliceCopy former;
    former.take (slice.audio, slice.count());
    auto inner = slice;
    inner.audio = former.span();
    // Both types have to start the slice from the same state, but the former one changes it as it
    // runs. The integrators move alike for all three responses, which differ just in how the
    // output is mixed, so what the new type leaves behind suits the former one in the next slice,
    // too.
    const auto shared = stateVariable;
    run (inner, formerType);
    if (isStateVariable (type))
        stateVariable = shared; // the new type needs it as it was, too

    run (slice, type);
    takeover.apply (slice.audio, former.span(), slice.count());
}

void Vantor_FX_Filter::forget (int filterType) noexcept
{
    if (isStateVariable (filterType))
        stateVariable = {};
    else
        (isLadder (filterType) ? ladder : vowel).forget();
}

void Vantor_FX_Filter::run (EffectSlice& slice, int filterType)
{
    if (isStateVariable (filterType))
        runStateVariable (slice, filterType);
    else if (isLadder (filterType))
        runLadder (slice, filterType - firstLadderType);
    else
        runVowel (slice);
}

//======================================================================================================================
// State-variable filter: two integrators by the trapezoidal rule

void Vantor_FX_Filter::runStateVariable (EffectSlice& slice, int filterType) noexcept
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    auto& state = stateVariable;
    const auto settingAt = [&] (int sample) -> Setting
    {
        // The cutoff is followed within the slice, while transposition and resonance are taken
        // from its start.
        return { filterType, transpose (curves[cutoff][sample], curves[transposition].first()),
                 curves[resonance].first() };
    };

    // Counting in the song keeps the points where coefficients change independent of how the audio
    // is cut into slices.
    constexpr int stretch = 16; // samples that share their coefficients, counted in the song
    auto sinceLook = static_cast<int> (slice.context.placeIn (stretch));
    for (int start = 0, end = 0; start < count; start = end)
    {
        const auto wanted = settingAt (start);
        // A new type is taken at once, as its output mix would be wrong otherwise. Other changes
        // wait for the next stretch.
        if (wanted.type != state.setting.type || (sinceLook == 0 && wanted != state.setting))
            design (wanted);

        const auto stands = ! curves[cutoff].varies && wanted == state.setting;
        // If a slice of 64 begins 10 samples into a stretch and the cutoff varies, the parts end
        // at 6, 22, 38, 54 and 64. If nothing changes, the whole rest is one part.
        end = stands ? count : std::min (count, start + stretch - sinceLook);
        run (slice.audio.left + start, end - start, state.channels[0], state.coefficients);
        run (slice.audio.right + start, end - start, state.channels[1], state.coefficients);
        sinceLook = (sinceLook + end - start) % stretch;
    }
}

void Vantor_FX_Filter::design (const Setting& wanted) noexcept
{
    stateVariable.setting = wanted;

    constexpr double highest = 0.49; // of the sample rate
    // Ten octaves from 20 Hz: 0.5 gives 640 Hz, 1 gives 20480. The limit keeps the tangent below
    // away from half the sample rate, where it has no finite value.
    const auto frequency = std::min (20.0 * std::exp2 (10.0 * static_cast<double> (wanted.cutoff)), highest * rate);
    // The root spreads out the low settings: a resonance of 0.25 already gives 11.125, halfway
    // between 0.25 and 22.
    const auto q = std::clamp (std::sqrt (static_cast<double> (wanted.resonance)) * 21.75 + 0.25, 0.25, 22.0);

    const auto g = std::tan (std::numbers::pi * frequency / rate);
    const auto k = 1.0 / q;
    const auto a1 = 1.0 / (1.0 + g * (g + k));
    const auto a2 = g * a1;
    const auto a3 = g * a2;
    auto& coefficients = stateVariable.coefficients;
    // The last three numbers weigh input, band and low in the output. The high-pass is what
    // remains of the input without the other two; the band-pass isn't scaled, so its peak grows
    // with q.
    switch (wanted.type)
    {
        case 0: coefficients = { a1, a2, a3, 0.0, 0.0, 1.0 }; break;
        case 1: coefficients = { a1, a2, a3, 0.0, 1.0, 0.0 }; break;
        default: coefficients = { a1, a2, a3, 1.0, -k, -1.0 }; break;
    }
}

void Vantor_FX_Filter::run (float* samples, int count, Channel& channel, const Coefficients& c) noexcept
{
    // Works on local copies and stores them at the end, so the next part of the slice goes on
    // where this one stopped.
    auto [s1, s2] = channel;
    for (int i = 0; i < count; ++i)
    {
        const auto in = static_cast<double> (samples[i]);
        const auto difference = in - s2;
        // Band and low of the same instant depend on each other; a1 to a3 hold the solution, so no
        // sample of delay is needed in the loop.
        const auto band = c.a1 * s1 + c.a2 * difference;
        const auto low = s2 + c.a2 * s1 + c.a3 * difference;
        // The trapezoidal rule: the new state mirrors the old one about the output.
        s1 = 2.0 * band - s1;
        s2 = 2.0 * low - s2;
        samples[i] = static_cast<float> (c.in * in + c.band * band + c.low * low);
    }
    channel = { s1, s2 };
}

//======================================================================================================================
// Library effects, driven by curves of our own

void Vantor_FX_Filter::runLadder (EffectSlice& slice, int mode)
{
    const auto& curves = slice.curves;
    const auto varies = curves[cutoff].varies;
    // A varying curve has one value more than the slice has samples, its end, hence the extra
    // place and the loop up to and including the count. A constant one needs just the first.
    std::array<float, sliceSamples + 1> moved;
    for (int i = 0; i <= (varies ? slice.count() : 0); ++i)
        moved[static_cast<std::size_t> (i)] = transpose (curves[cutoff].values[i], curves[transposition].first());

    // The modes 0 to numModes - 1 are spread evenly over 0 to 1, as the parameter is chosen by
    // position.
    const auto modeValue = static_cast<float> (mode) / static_cast<float> (VX_MoogLpf::numModes - 1);
    const auto halfResonance = 0.5f * curves[resonance].first();
    constexpr float compensation = 0.3f;

    std::array<CurveView, VX_MoogLpf::numParameters> settings;
    // What isn't set below is off. The list points at locals of this method, so it is good just
    // until processWet() returns.
    settings.fill ({ &off });
    settings[VX_MoogLpf::modeChoice] = { &modeValue };
    settings[VX_MoogLpf::cutoff] = { moved.data(), varies };
    settings[VX_MoogLpf::resonance] = { &halfResonance };
    settings[VX_MoogLpf::gainCompensation] = { &compensation };
    settings[VX_MoogLpf::linearCutoff] = { &on };

    auto inner = slice;
    inner.curves = settings;
    ladder.processWet (inner);
}

void Vantor_FX_Filter::runVowel (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    // Even without resonance 0.2 remains, which makes the selectivity 0.04; at full resonance both
    // are 1.
    const auto formantResonance = 0.2f + 0.8f * curves[resonance].first();
    const auto selectivity = formantResonance * formantResonance;

    std::array<CurveView, vowelParameters> settings;
    settings.fill ({ &off });
    settings[1] = { &formantResonance };
    settings[2] = { &selectivity };
    // Handed over as it is: the vowel effect does its own transposition, so transpose() isn't used
    // here.
    settings[3] = curves[transposition];
    settings[4] = { curves[thirdFormant].isOn() ? &on : &off };
    settings[6] = curves[cutoff]; // chooses the vowel

    auto inner = slice;
    inner.curves = settings;
    vowel.processWetInParts (inner);
}

void Vantor_FX_Filter::distort (EffectSlice& slice, bool isWanted)
{
    const auto& curves = slice.curves;
    const auto mix = curves[distortionDryWet];
    // The value at the end of the slice, one past its last sample, tells where the mix is heading.
    const auto nextMix = mix[slice.count()];
    // Remembers the last mix that could be heard. If it drops from 0.6 to 0, the distortion is
    // switched off and fades out at 0.6; if it jumps from 0 to 0.6, it fades in at 0.6.
    if (nextMix > 0.0f)
        distortionMix = nextMix;

    // Where its mix comes from 0 or goes there, which it may do at once, the distortion fades at the other value.
    const auto isMixedIn = mix.first() > 0.0f && nextMix > 0.0f;
    const std::array<CurveView, distortionParameters + 2> settings{ { curves[distortionGain],
                                                                      curves[distortionSlewRate],
                                                                      { &off },
                                                                      isMixedIn ? mix : CurveView{ &distortionMix },
                                                                      { isWanted && nextMix > 0.0f ? &on : &off } } };

    auto inner = slice;
    inner.curves = settings;
    // The whole process() this time, not just the wet part, because the effect's own mix and
    // switch do the fading.
    distortion.process (inner);
}
