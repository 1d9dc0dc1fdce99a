/*
 * Sends both channels together, as lanes of one vector signal, through the colour filter, the room
 * and a gliding gain, and then mixes the result with the kept input. Size and colour are read
 * once, at the slice's start.
 */
#include "classic/Vantor_FX_Combverb.h"

#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

namespace
{
enum Parameter : std::size_t
{
    size,
    color,
    dryWet,
    onSwitch
};
} // namespace

void Vantor_FX_Combverb::prepare (double sampleRate)
{
    using Room = afx::pi::fv::CombverbCore;
    room.set_sample_freq (sampleRate, Room::Tuning::alike);
    colour.prepare (sampleRate, sampleRate / Room::scaleAt (sampleRate));
}

void Vantor_FX_Combverb::empty()
{
    room.clear_buffers();
    colour.empty();
}

void Vantor_FX_Combverb::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);

    const auto amount = curves[size].first();
    constexpr float damping = 0.2f;
    // Size moves the feedback from 0.7 to 0.98, so the tail grows longer but stays below 1; 0.5
    // gives 0.84.
    room.set_feedback (0.28f * amount + 0.7f, damping);
    constexpr float intoRoom = 0.015f, wetGain = 3.0f;
    // Size also raises the gain, from 0.0225 at 0 to 0.045 at 1. Only the end of the glide is set
    // here.
    level.end = intoRoom * wetGain * (0.5f * amount + 0.5f);
    colour.setColour (curves[color].first());

    core::Vf32 signal[sliceSamples];
    const std::array channels{ slice.audio.left, slice.audio.right };
    afx::dsp::mix::copyToLanes (signal, channels, count);
    colour.process (signal, count);
    room.process_block (signal, count);
    afx::dsp::mix::scale_1_vlrauto (signal, count, level);
    level.arrive();
    afx::dsp::mix::copyFromLanes (channels, signal, count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}
