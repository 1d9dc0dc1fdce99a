/*
 * Sends the slice through the library's ladder filter or, at the last step of the mode choice,
 * only scales it by the level curve. processWet() picks the side from the mode at the slice's
 * start, and `filtering` fades between the two. While both are heard, each works from its own copy
 * of the same input. filter() sends the settings first and then runs the library's effect, in
 * parts where cutoff or resonance move.
 */
#include "classic/VX_MoogLpf.h"

#include "dsp/effects/Registry.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int typeId = 76;
constexpr int levelMode = 10;

/** Cutoff by knob position, in steps of 0.01. */
constexpr std::array<float, 101> cutoffMap{
    0.0f,      0.0701589f, 0.138434f, 0.202332f, 0.259768f, 0.309388f, 0.350898f, 0.384929f, 0.412644f, 0.435329f,
    0.45407f,  0.469815f,  0.4832f,   0.494746f, 0.504865f, 0.513849f, 0.521919f, 0.529255f, 0.535998f, 0.542248f,
    0.548094f, 0.553612f,  0.558839f, 0.56386f,  0.56867f,  0.573333f, 0.577856f, 0.582274f, 0.58659f,  0.590839f,
    0.59503f,  0.599165f,  0.603264f, 0.607332f, 0.611383f, 0.615405f, 0.61943f,  0.623436f, 0.626455f, 0.628982f,
    0.631515f, 0.634051f,  0.636591f, 0.639129f, 0.641677f, 0.64423f,  0.646791f, 0.649366f, 0.651947f, 0.654536f,
    0.657147f, 0.65977f,   0.662417f, 0.66509f,  0.66778f,  0.67051f,  0.673267f, 0.676069f, 0.678916f, 0.681818f,
    0.684765f, 0.68779f,   0.690883f, 0.694059f, 0.697333f, 0.700707f, 0.704205f, 0.707834f, 0.711601f, 0.715544f,
    0.719658f, 0.72398f,   0.728511f, 0.733278f, 0.738299f, 0.743578f, 0.749128f, 0.754967f, 0.761102f, 0.767515f,
    0.774222f, 0.781207f,  0.788444f, 0.795948f, 0.803678f, 0.811619f, 0.819767f, 0.82807f,  0.836543f, 0.845129f,
    0.853842f, 0.86263f,   0.871517f, 0.880453f, 0.889449f, 0.898496f, 0.907561f, 0.916659f, 0.925751f, 0.934873f,
    0.94398f
};

// Reads between two neighbours of the table in a straight line. Position 0.255 scales to 25.5, so
// the result lies halfway between entries 25 and 26: about 0.5756.
float shapeCutoff (float position) noexcept
{
    const auto scaled = std::clamp (position, 0.0f, 1.0f) * 100.0f;
    // Stops at 99, so that entry index + 1 exists. Position 1 then reads entry 99 with a fraction
    // of 1, which gives the last entry, 0.94398.
    const auto index = std::min (static_cast<std::size_t> (scaled), cutoffMap.size() - 2);
    return cutoffMap[index] + (cutoffMap[index + 1] - cutoffMap[index]) * (scaled - static_cast<float> (index));
}

} // namespace

VX_MoogLpf::VX_MoogLpf()
    : LibraryEffect (*afx::pi::findEffect (typeId), dryWet, onSwitch, OnOffFade::Shape::soft)
{
}

void VX_MoogLpf::processWet (EffectSlice& slice)
{
    const auto wanted = stepIndex (slice.curves[modeChoice].first(), levelMode);
    if (wanted != levelMode)
        mode = wanted; // else the filter fades out in the one that it has
    // Asked before begin(), which may start a fade in: forget() is called only while the filter
    // can't be heard.
    if (! filtering.isAudible())
        forget();
    if (! filtering.begin (wanted != levelMode))
        return scaleBy (slice.audio, slice.count(), slice.curves[levelCurve]);

    // filter() overwrites the slice, so the input is kept for the level side of the fade.
    SliceCopy levelled;
    levelled.take (slice.audio, slice.count());
    filter (slice);
    if (filtering.isFullyOn())
        return;
    scaleBy (levelled.span(), slice.count(), slice.curves[levelCurve]);
    filtering.apply (slice.audio, levelled.span(), slice.count());
}

void VX_MoogLpf::filter (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();

    const auto isLinear = curves[linearCutoff].isOn();
    // Ten modes spread over 0 to 1: mode 3 is sent as 0.333. `mode` never takes the value 10, so
    // this stays in range.
    const auto modeValue = static_cast<float> (mode) / 9.0f;
    constexpr float off = 0.0f;

    send (modeChoice, { &modeValue });
    send (variant, { &curves[variant].values[0] });
    send (gainCompensation, curves[gainCompensation]);
    send (sideChainOn, { &off });
    send (sideChainAmount, curves[sideChainAmount]);
    send (selfOn, { &off });
    send (selfAmount, { &off });
    send (selfLowPass, curves[selfLowPass]);

    // The filter distorts by level, and it turns the sound upside down.
    constexpr float intoFilter = 0.02f, outOfFilter = -1.0f / intoFilter;
    // The two gains multiply to -1. A sample of 0.5 goes in as 0.01, and a -0.01 that comes out is
    // turned back into 0.5.
    scaleBy (slice.audio, count, { &intoFilter });
    runInParts (slice, curves[cutoff].varies || curves[resonance].varies,
                [&] (int sample)
                {
                    // Each part takes the values at its first sample, since the library takes
                    // changes only at the start of a run.
                    const auto position = curves[cutoff][sample], sharpness = curves[resonance][sample];
                    const auto shaped = isLinear ? position : shapeCutoff (position);
                    send (cutoff, { &shaped });
                    send (resonance, { &sharpness });
                });
    scaleBy (slice.audio, count, { &outOfFilter });
}
