/*
 * Sends the sound through a colour filter, four all-passes in a row and a sum of eight echoes. In
 * process(), the size and the random values at the start of the slice choose the room; if they
 * differ from the last ones, build() sets new delays and clears the lines. Filter and send level
 * come before the room, which reverberate() then adds for each channel. prepare() has to size the
 * lines for the longest room beforehand, because build() only moves the delays within them.
 */
#include "classic/Vantor_FX_Reverb.h"

#include "dsp/effects/fv/CombverbCore.h"
#include "dsp/mix/Lanes.h"

#include <algorithm>
#include <cmath>

namespace
{
enum Parameter : std::size_t
{
    size,
    send,
    color,
    leftRandom1,
    leftRandom2,
    rightRandom1,
    rightRandom2,
    dryWet,
    onSwitch
};

constexpr int echoSpan = 8192; // samples at 44.1 kHz

/** Length of an all-pass in samples at 44.1 kHz. `widening` makes the right channel a little longer. */
int allPassLength (std::size_t stage, float size, const std::array<float, 2>& random, double widening) noexcept
{
    constexpr std::array<double, 4> bases{ 19.0, 80.0, 130.0, 225.0 };
    const auto turns = std::abs (random[0] * 125.22545f);
    // The first random value is scrambled: only the fraction of its many turns counts, which adds
    // less than 3, while the second adds up to 100.
    const auto offset = 3.0f * (turns - std::floor (turns)) + 100.0f * random[1];
    const auto length =
        (bases[stage] + static_cast<double> (offset)) * 4.3 * (17.0 * static_cast<double> (size) + widening);
    // With size 0 and random values of 0, the first stage comes to 19 * 4.3 * 0.01 = 0.8, which
    // would be cut to a delay of 0.
    return std::max (1, static_cast<int> (length));
}
} // namespace

void Vantor_FX_Reverb::prepare (double sampleRate)
{
    scale = afx::pi::fv::CombverbCore::scaleAt (sampleRate);
    const auto nominalRate = sampleRate / scale;
    colour.prepare (sampleRate, nominalRate);

    // Half a second, and some milliseconds more for each; the line holds the rest of it.
    constexpr std::array<double, 8> spread{ 0.0253, 0.029, 0.0322, 0.038, 0.043, 0.05, 0.053, 0.07 };
    // At 44.1 kHz and scale 1, the first time is 22067 % 8192 = 5683 samples and the last 5703, so
    // all eight echoes fall within 20 samples.
    for (std::size_t i = 0; i < spread.size(); ++i)
        echoTimes[i] = scale * (static_cast<int> (std::ceil ((50.012253 + spread[i]) * nominalRate * 0.01)) % echoSpan);

    constexpr std::array longest{ 0.0f, 1.03f }; // the first value adds up to 0.03 of the second one's range
    for (auto& channel : channels)
    {
        // The last stage needs the most: (225 + 103) * 4.3 * 17.011 gives 23992 samples before
        // scaling. Whoever changes the length formula must keep this the upper bound.
        for (std::size_t i = 0; i < channel.allPasses.size(); ++i)
            channel.allPasses[i].line.set_size (scale * allPassLength (i, 1.0f, longest, 0.011));
        channel.echoes.set_size (scale * echoSpan);
    }
    shape.rest();
}

void Vantor_FX_Reverb::empty()
{
    for (auto& channel : channels)
    {
        for (auto& allPass : channel.allPasses)
            allPass.line.clear_buffers();
        channel.echoes.clear_buffers();
    }
    colour.empty();
}

void Vantor_FX_Reverb::build() noexcept
{
    const auto& [size, left, right] = shape.value();
    for (std::size_t i = 0; i < channels[0].allPasses.size(); ++i)
    {
        channels[0].allPasses[i].delay = scale * allPassLength (i, size, left, 0.01);
        channels[1].allPasses[i].delay = scale * allPassLength (i, size, right, 0.011);
    }
    // What the lines hold was written for the old delays and would sound on in the new room.
    empty();
}

void Vantor_FX_Reverb::process (EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto count = slice.count();
    if (! fade.begin (curves[onSwitch].isOn()))
        return;
    input.take (slice.audio, count);

    const auto isAnother = shape.begin ({ curves[size].first(),
                                          { curves[leftRandom1].first(), curves[leftRandom2].first() },
                                          { curves[rightRandom1].first(), curves[rightRandom2].first() } });
    if (isAnother)
        build();

    core::Vf32 signal[sliceSamples];
    const std::array samples{ slice.audio.left, slice.audio.right };
    afx::dsp::mix::copyToLanes (signal, samples, count);
    colour.setColour (curves[color].first());
    colour.process (signal, count);
    // The send acts before the room, so turning it down lets the tail ring out.
    for (int i = 0; i < count; ++i)
        signal[i] *= curves[send][i];
    afx::dsp::mix::copyFromLanes (samples, signal, count);
    for (std::size_t c = 0; c < channels.size(); ++c)
        reverberate (channels[c], samples[c], count);
    shape.apply (slice.audio, count);

    mixDryWet (slice.audio, input.span(), curves[dryWet], count);
    fade.apply (slice.audio, input.span(), count);
}

void Vantor_FX_Reverb::reverberate (Channel& channel, float* samples, int count) const noexcept
{
    constexpr float gain = 0.7071f;
    for (auto& [delay, line] : channel.allPasses)
        for (int i = 0; i < count; ++i)
        {
            const auto past = line.at (delay);
            // What goes into the line carries the feedback, and the output takes the same gain
            // with the opposite sign, which keeps all frequencies equally loud. A single 1 comes
            // out as -0.707, then 0.5 and 0.354 at each further delay.
            const auto x = samples[i] + gain * past;
            line.push_sample (x);
            samples[i] = past - gain * x;
        }

    constexpr float level = 0.3f;
    for (int i = 0; i < count; ++i)
    {
        channel.echoes.push_sample (samples[i]);
        float sum = 0.0f;
        // The present sample is already in the line, hence the + 1. The largest time, scale *
        // 8191, still fits the line's size.
        for (const auto time : echoTimes)
            sum += channel.echoes.at (time + 1);
        samples[i] = level * sum;
    }
}
