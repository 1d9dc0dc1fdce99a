/*
 * Feeds a slice through a library effect and blends the result with a dry copy. Curves become
 * events, which gather until the next run and are used up by it. process keeps two copies of the
 * input before the wet sound overwrites it: a late one for the mix, the other for the on/off fade.
 * An effect around this one calls processWet or processWetInParts instead and gets neither mix nor
 * fade.
 */
#include "classic/LibraryEffect.h"

#include <algorithm>

LibraryEffect::LibraryEffect (const afx::piapi::PluginDesc& desc, std::size_t dryWetIndex, std::size_t onSwitchIndex,
                              OnOffFade::Shape fadeShape)
    : effect (desc.create (desc))
    , dryWet (dryWetIndex)
    , onSwitch (onSwitchIndex)
    , numDriven (std::min (desc.params.size(), dryWetIndex))
    , lastSent (desc.params.size(), -1.0f) // no value yet: the first slice sends all
    , fade (fadeShape)
{
    events.reserve (2 * desc.params.size() + 1);
}

void LibraryEffect::prepare (double sampleRate) { dry.prepare (effect->reset (sampleRate)); }

void LibraryEffect::process (EffectSlice& slice)
{
    const auto mix = slice.curves[dryWet];
    const auto isMixedOut = mix.stays (0.0f) && mixedOut == MixedOut::rests;
    if (! fade.begin (slice.curves[onSwitch].isOn() && ! isMixedOut))
    {
        dry.skip (slice.audio, slice.count());
        rest();
        return;
    }

    // Must come before both copies, so that a changed input reaches dry, wet and fade alike.
    prepareInput (slice.audio, slice.count());
    input.take (slice.audio, slice.count());
    const auto late = dry.take (slice.audio, slice.count());
    processWet (slice);
    mixDryWet (slice.audio, late, mix, slice.count());
    fade.apply (slice.audio, input.span(), slice.count());
}

void LibraryEffect::processWet (EffectSlice& slice)
{
    for (std::size_t i = 0; i < numDriven; ++i)
        send (i, slice.curves[i]);
    run (slice.audio, slice.count());
}

void LibraryEffect::processWetInParts (EffectSlice& slice)
{
    const auto settings = slice.curves.first (numDriven);
    // A slice of 40 samples that starts 5 into a part of 16 runs as 11, 16 and 13.
    runInParts (slice, std::ranges::any_of (settings, &CurveView::varies),
                [&] (int sample)
                {
                    for (std::size_t i = 0; i < numDriven; ++i)
                    {
                        // `sample` is the end of a part and may equal the slice's count, where a
                        // varying curve holds the next slice's first value.
                        const auto value = settings[i][sample];
                        send (i, { &value });
                    }
                });
}

void LibraryEffect::send (std::size_t index, CurveView curve)
{
    if (curve.varies || curve.first() != lastSent[index])
        sendNow (index, curve.first());
}

void LibraryEffect::sendNow (std::size_t index, float value)
{
    events.push_back ({ .index = static_cast<int> (index), .val = value });
    lastSent[index] = value;
}

void LibraryEffect::run (StereoSpan audio, int count, afx::piapi::NoiseGateRecord* gate)
{
    if (mustForget)
        events.push_back ({ .type = afx::piapi::EventTs::Type::state, .steady = true, .clear = true });
    mustForget = false;

    alignas (16) std::array<float, sliceSamples> left, right;
    float* const outputs[]{ left.data(), right.data() };
    const float* const inputs[]{ audio.left, audio.right };
    effect->process_block (
        { .dst_arr = outputs, .src_arr = inputs, .nbr_spl = count, .evt_arr = events, .gate = gate });
    // Each event counts for one run; the next part of a slice starts with an empty list.
    events.clear();

    std::copy_n (left.data(), count, audio.left);
    std::copy_n (right.data(), count, audio.right);
}
