#include "classic/VX_FreezeMachine.h"

#include "dsp/effects/Registry.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
using afx::piapi::EventTs;

constexpr int typeId = 89;
constexpr auto numVoices = VX_FreezeMachine::numVoices;

constexpr float voiceGain = 0.25f;   // the library's effect plays a single moment four times as loud as it was
constexpr float voiceRise = 3072.0f; // samples until it is at full level: three quarters of a frame

/** Parameters of the library's effect. */
constexpr int freezeOf (std::size_t voice) { return static_cast<int> (2 * voice); }
constexpr int gainOf (std::size_t voice) { return freezeOf (voice) + 1; }
constexpr int colourParameters[]{ 12, 13, 9, 8 };

constexpr std::size_t colours[numVoices][4]{
    { 4, 5, 6, 7 }, { 31, 32, 33, 34 }, { 35, 36, 37, 38 }, { 39, 40, 41, 42 }
};

/** Runs the effect, which takes the sound from `source`. @return whether it plays anything */
bool run (afx::pi::sfreeze::SpectralFreeze& effect, StereoSpan destination, StereoSpan source, int count,
          std::span<const EventTs> events)
{
    float* const outputs[]{ destination.left, destination.right };
    const float* const inputs[]{ source.left, source.right };
    float plays = 0.0f;
    effect.process_block (
        { .dst_arr = outputs, .src_arr = inputs, .nbr_spl = count, .evt_arr = events, .signalOut = &plays });
    return plays != 0.0f;
}

/** How far the window lets through what lies `distance` from its middle. The moments stand on a circle of length 1. */
float windowAt (float distance, float width) noexcept
{
    if (width <= 0.0f)
        return 1.0f;
    if (width < 0.5f)
    {
        const auto open = (1.0f - 2.0f * width) * (1.0f - 2.0f * width);
        return std::sqrt (std::max (0.0f, 1.0f - 4.0f * distance * (1.0f - open)));
    }
    const auto reach = 0.75f - 0.5f * width;
    return std::sqrt (std::max (0.0f, 1.0f - 2.0f * distance / reach));
}
} // namespace

constexpr VX_FreezeMachine::Parameters VX_FreezeMachine::freezeMachine{
    .freeze = 0,
    .gap = 15,
    .scan = 16,
    .scanWidth = 17,
    .dryWet = 53,
    .onSwitch = 54,
    .voices = { { { 11, colours[0] }, { 12, colours[1] }, { 13, colours[2] }, { 14, colours[3] } } }
};

constexpr VX_FreezeMachine::Parameters VX_FreezeMachine::zizavoza{ .freeze = 0,
                                                                   .gap = 1,
                                                                   .scan = 15,
                                                                   .scanWidth = 16,
                                                                   .dryWet = 50,
                                                                   .onSwitch = 51,
                                                                   .voices = { { { 7 }, { 8 }, { 9 }, { 10 } } } };

VX_FreezeMachine::Voice::Voice()
    : effect (*afx::pi::findEffect (typeId))
{
}

VX_FreezeMachine::VX_FreezeMachine (const Parameters& parametersToUse)
    : parameters (parametersToUse)
    , master (*afx::pi::findEffect (typeId))
{
    for (std::size_t k = 0; k < numVoices; ++k)
    {
        // Each plays one moment only, and the master none.
        for (std::size_t other = 0; other < numVoices; ++other)
            voices[k].events.push_back ({ .index = gainOf (other), .val = other == k ? 1.0f : 0.0f });
        voices[k].events.push_back ({ .index = freezeOf (k), .val = 1.0f });
        voices[k].events.reserve (16);
    }
}

void VX_FreezeMachine::prepare (double sampleRate)
{
    rate = sampleRate;
    master.reset (rate);
    for (auto& voice : voices)
    {
        voice.effect.reset (rate);
        voice.plays = false;
    }
    wet = 0.0f; // until the moments are captured anew
}

void VX_FreezeMachine::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    const auto mix = curves[parameters.dryWet];
    if (! fade.begin (curves[parameters.onSwitch].isOn()) || mix.stays (0.0f))
        return;

    input.take (slice.audio, count);
    followFreeze (curves[parameters.freeze], curves[parameters.gap].first(), count);
    scan (curves[parameters.scan], curves[parameters.scanWidth].first(), count);

    SliceCopy frozen;
    for (std::size_t k = 0; k < numVoices; ++k)
        if (voices[k].plays)
            addVoice (k, slice, frozen.span());
    capture (count); // what it hands over plays from the next slice on, in step with the master
    if (wetStep > 0.0f)
        blend (slice.audio, frozen.span(), count);

    mixDryWet (slice.audio, input.span(), mix, count);
    fade.apply (slice.audio, input.span(), count);
}

/** The level rises to 4 within the gap, and falls from there in a tenth of a second. */
void VX_FreezeMachine::followFreeze (CurveView freeze, float gap, int count)
{
    const auto seconds = 8.0 * std::pow (gap, 4) + 0.05;
    riseStep = static_cast<float> (numVoices / (seconds * rate));
    const auto fallStep = static_cast<float> (numVoices / (0.1 * rate));
    for (std::size_t i = 0; i < static_cast<std::size_t> (count); ++i)
    {
        const auto target = static_cast<float> (numVoices) * std::clamp (freeze[static_cast<int> (i)], 0.0f, 1.0f);
        level = level < target ? std::min (level + riseStep, target) : std::max (level - fallStep, target);
        levels[i] = level;
    }
}

/** Lets the master take each moment that the level has reached, and hands it to its voice. */
void VX_FreezeMachine::capture (int count)
{
    std::array<EventTs, numVoices + 1> events;
    std::size_t numEvents = 0;
    for (std::size_t k = 0; k < numVoices; ++k)
        if (const auto isReached = level > static_cast<float> (k); isReached != std::exchange (wanted[k], isReached))
            events[numEvents++] = { .index = freezeOf (k), .val = isReached ? 1.0f : 0.0f };
    if (std::exchange (mustForget, false))
        events[numEvents++] = { .type = EventTs::Type::state, .clear = true };

    SliceCopy unheard;
    const auto hasMoments = run (master, unheard.span(), input.span(), count, std::span (events).first (numEvents));
    wetStep = hasMoments ? std::min (riseStep, 1.0f / voiceRise) : 0.0f;
    if (! hasMoments)
        wet = 0.0f;

    for (std::size_t k = 0; k < numVoices; ++k)
    {
        const auto wasPlaying = std::exchange (voices[k].plays, master.plays (static_cast<int> (k)));
        if (voices[k].plays && ! wasPlaying)
            voices[k].effect.set_all_bins_from_master (master, static_cast<int> (k));
    }
}

/** Gives each voice its gain: how far the level has reached it, and how far the window is open. Together they are never
    louder than one. */
void VX_FreezeMachine::scan (CurveView position, float width, int count)
{
    const auto windowStep = static_cast<float> (1.0 / (0.002 * rate));
    Curve power{};
    for (std::size_t k = 0; k < numVoices; ++k)
    {
        auto& voice = voices[k];
        float target = 0.0f;
        for (std::size_t i = 0; i < static_cast<std::size_t> (count); ++i)
        {
            if (i == 0 || position.varies)
            {
                const auto way = std::abs (position.values[i] - static_cast<float> (k) / numVoices);
                target = windowAt (std::min (way, 1.0f - way), width);
            }
            voice.window += std::clamp (target - voice.window, -windowStep, windowStep);
            voice.gain[i] = std::clamp (levels[i] - static_cast<float> (k), 0.0f, 1.0f) * voice.window;
            power[i] += voice.gain[i] * voice.gain[i];
        }
    }
    for (std::size_t i = 0; i < static_cast<std::size_t> (count); ++i)
        loudness[i] = 1.0f / std::sqrt (std::max (1.0f, power[i]));
}

void VX_FreezeMachine::addVoice (std::size_t index, const EffectSlice& slice, StereoSpan sum)
{
    auto& voice = voices[index];
    const auto& own = parameters.voices[index];
    for (std::size_t i = 0; i < own.colours.size(); ++i)
        if (const auto value = slice.curves[own.colours[i]].first(); value != std::exchange (voice.colours[i], value))
            voice.events.push_back ({ .index = colourParameters[i], .val = value });

    SliceCopy silence, sound;
    run (voice.effect, sound.span(), silence.span(), slice.count(), voice.events);
    voice.events.clear();

    const auto volume = slice.curves[own.level];
    for (int i = 0; i < slice.count(); ++i)
    {
        const auto gain = voice.gain[static_cast<std::size_t> (i)] * volume[i];
        sum.left[i] += sound.span().left[i] * gain;
        sum.right[i] += sound.span().right[i] * gain;
    }
}

/** The more moments the level has reached, the less is left of the present sound. */
void VX_FreezeMachine::blend (StereoSpan audio, StereoSpan frozen, int count)
{
    for (int i = 0; i < count; ++i)
    {
        wet = std::min (1.0f, wet + wetStep);
        const auto part = wet * levels[static_cast<std::size_t> (i)] / numVoices;
        const auto dryGain = std::sqrt (1.0f - part);
        const auto wetGain = std::sqrt (part) * loudness[static_cast<std::size_t> (i)] * voiceGain;
        audio.left[i] = audio.left[i] * dryGain + frozen.left[i] * wetGain;
        audio.right[i] = audio.right[i] * dryGain + frozen.right[i] * wetGain;
    }
}
