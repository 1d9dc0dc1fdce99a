/*
 * Turns a captured grain into a steady texture by starting copies of it at random samples.
 * Capturing brings the grain to an RMS of 1 and remembers its real level; playing sums the running
 * copies, measures the sum and scales it back to that level. One list of starts serves all
 * channels and is carried from block to block.
 */
#include "dsp/effects/vfreeze/VelvetSlot.h"

#include "dsp/core/FastMath.h"
#include "dsp/core/Hash.h"
#include "dsp/dyn/EnvFollower.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::vfreeze
{

void VelvetSlot::set_sample_freq (double sample_freq, int maxGrain)
{
    constexpr double followerTime = 0.03; // seconds
    followerCoef = dsp::dyn::smoothingCoef (followerTime, sample_freq);
    // Room for the longest grain is made here, so capture needs no memory but must not get a
    // length above maxGrain.
    for (auto& channel : channels)
        channel.grain.resize (static_cast<std::size_t> (maxGrain));
    isPlaying = false;
    clear_buffers();
}

void VelvetSlot::set_density (float newDensity)
{
    density = newDensity;
    updateThreshold();
}

void VelvetSlot::updateThreshold()
{
    constexpr double all = 4294967296.0;
    // A grain of 11025 samples at density 32 starts about every 345 samples. From a chance of 1
    // on, the product would no longer fit 32 bits and gets a fixed value.
    const double chance = density / std::max (1, grainLength);
    threshold =
        chance >= 1 ? ~std::uint32_t{ 1 } : static_cast<std::uint32_t> (chance * all + 0.5) & ~std::uint32_t{ 1 };
}

void VelvetSlot::capture (const Channels& history, int newLength)
{
    grainLength = newLength;
    updateThreshold();
    for (std::size_t c = 0; c < channels.size(); ++c)
        captureChannel (channels[c], history[c]);
    // Running copies would go on in the overwritten grain, so they are dropped.
    startCount = 0;
    isPlaying = true;
}

void VelvetSlot::captureChannel (Channel& channel, const dsp::dly::DelayLineData<float>& history)
{
    float* const grain = channel.grain.data();
    history.read_block (grain, grainLength, grainLength);

    double sum = 0;
    for (int i = 0; i < grainLength; ++i)
        sum += static_cast<double> (grain[i]) * grain[i];
    channel.level = static_cast<float> (std::sqrt (sum / grainLength));

    constexpr float silence = 1e-9f;
    // Written as a negation so that NaN ends up here too. The division below then never meets a
    // level of zero.
    if (! (channel.level > silence && std::isfinite (channel.level)))
    {
        channel.level = 0;
        std::fill_n (grain, grainLength, 0.0f);
        return;
    }

    const float scale = 1 / channel.level, step = 0.5f / static_cast<float> (grainLength);
    for (int i = 0; i < grainLength; ++i)
    {
        const float window = core::fastSine (static_cast<float> (i) * step);
        grain[i] *= window * window * scale;
    }
}

void VelvetSlot::startGrains (int nbr_spl)
{
    // The hash decides twice: its size whether a grain starts, its lowest bit the sign. A start 5
    // samples into the block gets position -5. With a full list, further starts are left out.
    for (int i = 0; i < nbr_spl; ++i)
        if (const auto chance = core::hash (counter++); chance <= threshold && startCount < starts.size())
            starts[startCount++] = { -i, chance % 2 == 0 ? 1.0f : -1.0f };
}

void VelvetSlot::process_block (std::span<float* const> dst, int nbr_spl, float gain)
{
    // Stays true for the block after stop(), which gets no new grains and glides to 0.
    isFadingOut = isPlaying;
    if (isPlaying)
        startGrains (nbr_spl);
    else
        gain = 0;

    for (std::size_t c = 0; c < dst.size(); ++c)
    {
        auto& channel = channels[c];
        float texture[piapi::maxBlock]{};
        for (std::size_t k = 0; k < startCount; ++k)
        {
            const auto [position, sign] = starts[k];
            // Position -100 begins at sample 100 with the first grain sample; position 300 begins
            // at once with grain sample 300.
            const int first = std::max (0, -position), end = std::min (nbr_spl, grainLength - position);
            const float* const grain = channel.grain.data() + position + first;
            for (int i = first; i < end; ++i)
                texture[i] += grain[i - first] * sign;
        }

        float meanSquare = channel.meanSquare;
        for (int i = 0; i < nbr_spl; ++i)
            meanSquare += (texture[i] * texture[i] - meanSquare) * followerCoef;
        channel.meanSquare = meanSquare;

        constexpr float maxBoost = 16;
        // A mean square of 4 gives 0.5. The limit of 16 keeps a sparse or just started texture
        // from being blown up.
        const float boost = 1 / std::sqrt (std::max (meanSquare, 1 / (maxBoost * maxBoost)));
        const float next = boost * channel.level * gain;
        dsp::mix::mix_1_1_vlrauto (dst[c], texture, nbr_spl, { channel.gain, next });
        channel.gain = next;
    }

    // Moves the survivors forward in place; a copy at 10900 of 11025 is over after 128 samples.
    std::size_t kept = 0;
    for (std::size_t k = 0; k < startCount; ++k)
        if (starts[k].position + nbr_spl < grainLength)
            starts[kept++] = { starts[k].position + nbr_spl, starts[k].sign };
    startCount = kept;
}

void VelvetSlot::clear_buffers()
{
    startCount = 0;
    // The same pattern of starts runs again from here.
    counter = 0;
    isFadingOut = false;
    for (auto& channel : channels)
        channel.meanSquare = channel.gain = 0;
}

} // namespace afx::pi::vfreeze
