#include "classic/QUVEX_for_quvex.h"

#include <algorithm>
#include <cmath>
#include <juce_audio_basics/juce_audio_basics.h>
#include <numeric>
#include <utility>

namespace
{
/** A loop that is shorter than the waves it was cut from leans to one side. */
void removeDirectCurrent (float* samples, int length) noexcept
{
    std::array<float, 16> sums{}; // side by side: vectors add them
    const auto width = static_cast<int> (sums.size());
    int i = 0;
    for (; i + width <= length; i += width)
        for (std::size_t k = 0; k < sums.size(); ++k)
            sums[k] += samples[static_cast<std::size_t> (i) + k];

    const auto sum = std::accumulate (samples + i, samples + length, std::accumulate (sums.begin(), sums.end(), 0.0f));
    juce::FloatVectorOperations::add (samples, -sum / static_cast<float> (length), length);
}
} // namespace

int findTrigger (const SliceContext& context, std::uint32_t mask) noexcept
{
    if (context.triggers == nullptr || (context.triggers->summary() & mask) == 0)
        return -1;
    for (int i = 0; i < context.count; ++i)
        if ((context.triggers->words[static_cast<std::size_t> (i)] & mask) != 0)
            return i;
    return -1;
}

QUVEX_for_quvex::QUVEX_for_quvex (Start start)
    : startsAt (start)
{
    for (auto& loop : loops)
        for (auto& channel : loop.channels)
            channel.resize (size);
    for (auto& channel : ring)
        channel.resize (2 * size);
}

void QUVEX_for_quvex::prepare (double sampleRate) noexcept
{
    rate = sampleRate;
    for (auto& loop : loops)
        loop.isValid = false;
    active = 0;
    crossFade = 0.0f;
    writePosition = 0;
}

void QUVEX_for_quvex::empty() noexcept
{
    prepare (rate);
    for (auto& channel : ring)
        std::fill (channel.begin(), channel.end(), 0.0f);
}

void QUVEX_for_quvex::process (StereoSpan audio, int count, int triggerSample, float quvex,
                               const Playback& playback) noexcept
{
    if (triggerSample > 0)
    {
        // The old loop plays up to the trigger's own sample, wherever the slice begins.
        record (audio, triggerSample);
        play (audio, triggerSample, lastPlayback);
        audio = { audio.left + triggerSample, audio.right + triggerSample };
        count -= triggerSample;
    }

    if (triggerSample >= 0)
    {
        QUVEX_Trig (playback.frequency, 1.0f);
    }
    else
    {
        // As fast in short slices as in whole ones.
        const auto share = static_cast<float> (count) / sliceSamples;
        QUVEX_Trig (playback.frequency, 1.0f - std::pow (1.0f - 0.25f * std::pow (quvex, 4.0f), share));
    }
    record (audio, count);
    play (audio, count, playback);
}

void QUVEX_for_quvex::record (StereoSpan audio, int count) noexcept
{
    const float* const source[]{ audio.left, audio.right };
    for (std::size_t c = 0; c < 2; ++c)
        for (int i = 0; i < count; ++i)
        {
            const auto position = static_cast<std::size_t> ((writePosition + i) % size);
            ring[c][position] = source[c][i];
            ring[c][position + size] = source[c][i];
        }
    writePosition = (writePosition + count) % size;
}

void QUVEX_for_quvex::QUVEX_Trig (double frequency, float amount) noexcept
{
    const auto repetition = frequency * 0.5;
    if (! (amount > 0.0f) || ! (repetition >= 1.0))
        return;
    if (amount < 1.0f)
    {
        refreshAmount = amount;
        return;
    }
    if (crossFade != 0.0f && crossFade != 1.0f)
        return;

    active = 1 - active;
    auto& loop = loops[active];
    loop.isValid = true;
    loop.length = std::clamp (static_cast<int> (rate / repetition), 32, size);
    loop.positions = {};
    cut (loop, 1.0f);
}

/** The first sample of the left channel's rise through 0 that comes last before a place in the ring; the place itself
    when there is none nearby. */
int QUVEX_for_quvex::zeroCrossingBefore (int position) const noexcept
{
    constexpr int farthest = 512;
    const auto* samples = ring[0].data();
    const auto first = position >= farthest ? position : position + size;
    for (int i = first; i > first - farthest; --i)
        if (samples[i - 1] < 0.0f && samples[i] >= 0.0f)
            return i % size;
    return position;
}

/** Writes sound from two loop lengths ago into the loop. */
void QUVEX_for_quvex::cut (Loop& loop, float amount) noexcept
{
    const auto length = loop.length;
    const auto wrap = [] (int position) { return ((position % size) + size) % size; };
    auto start = wrap (writePosition - 2 * length);
    if (startsAt == Start::zeroCrossing)
        start = zeroCrossingBefore (start);

    // The loop's end turns into the sound before its start, so that it closes without a step.
    const auto turn = std::max (length / 8, 4);
    const auto straight = length - turn;
    const auto before = wrap (start - turn);

    const auto isWhole = amount >= 1.0f;
    loop.peak = 0.0f;
    for (std::size_t c = 0; c < 2; ++c)
    {
        const auto* fresh = ring[c].data() + start;
        const auto* lead = ring[c].data() + before;
        auto* samples = loop.channels[c].data();

        if (isWhole)
        {
            std::copy_n (fresh, straight, samples);
        }
        else
        {
            juce::FloatVectorOperations::multiply (samples, 1.0f - amount, straight);
            juce::FloatVectorOperations::addWithMultiply (samples, fresh, amount, straight);
        }

        for (int i = 0; i < turn; ++i)
        {
            const auto weight = static_cast<float> (i + 1) / static_cast<float> (turn);
            const auto turned = lead[i] * weight + fresh[straight + i] * (1.0f - weight);
            auto& sample = samples[straight + i];
            sample = isWhole ? turned : sample * (1.0f - amount) + turned * amount;
        }

        removeDirectCurrent (samples, length);
        const auto range = juce::FloatVectorOperations::findMinAndMax (samples, length);
        loop.peak = std::max ({ loop.peak, -range.getStart(), range.getEnd() });
    }
}

void QUVEX_for_quvex::read (Loop& loop, StereoSpan out, int count, const Playback& playback) const noexcept
{
    float* const channels[]{ out.left, out.right };
    if (! loop.isValid)
    {
        for (auto* channel : channels)
            std::fill_n (channel, count, 0.0f);
        return;
    }

    // A loop of near silence stays what it is.
    const auto gainAt = [&] (float amount) { return loop.peak > 1.0e-7f ? 1.0f - amount + amount / loop.peak : 1.0f; };
    const auto firstGain = gainAt (lastPlayback.normalisation);
    const auto gainStep = (gainAt (playback.normalisation) - firstGain) / static_cast<float> (count);

    const auto length = static_cast<double> (loop.length);
    const auto speed = playback.frequency * 0.5 * length / rate;
    for (std::size_t c = 0; c < 2; ++c)
    {
        const auto* samples = loop.channels[c].data();
        const auto increment = playback.ratios[c] * speed;
        auto position = loop.positions[c];
        auto gain = firstGain;
        for (int i = 0; i < count; ++i)
        {
            const auto index = static_cast<int> (position);
            const auto fraction = static_cast<float> (position - index);
            const auto next = index + 1 == loop.length ? 0 : index + 1;
            gain += gainStep;
            channels[c][i] = gain * (samples[index] + (samples[next] - samples[index]) * fraction);

            position += increment;
            if (position >= length)
                position -= length;
        }
        loop.positions[c] = position;
    }
}

void QUVEX_for_quvex::play (StereoSpan out, int count, const Playback& playback) noexcept
{
    auto& loop = loops[active];
    const auto amount = std::exchange (refreshAmount, 0.0f);
    if (amount > 0.0f && loop.isValid)
    {
        // The loop changes under the player. The slice leads over from what it was to what it has become.
        std::array<float, sliceSamples> oldLeft, oldRight;
        const std::array positions{ loops[0].positions, loops[1].positions };
        const auto fadePosition = crossFade;
        render ({ oldLeft.data(), oldRight.data() }, count, playback);

        cut (loop, amount);
        loops[0].positions = positions[0];
        loops[1].positions = positions[1];
        crossFade = fadePosition;
        render (out, count, playback);

        for (int i = 0; i < count; ++i)
        {
            const auto at = static_cast<std::size_t> (i);
            const auto before = static_cast<float> (count - 1 - i) / static_cast<float> (count);
            out.left[i] += (oldLeft[at] - out.left[i]) * before;
            out.right[i] += (oldRight[at] - out.right[i]) * before;
        }
    }
    else
    {
        render (out, count, playback);
    }
    lastPlayback = playback;
}

void QUVEX_for_quvex::render (StereoSpan out, int count, const Playback& playback) noexcept
{
    const auto target = static_cast<float> (active);
    if (crossFade == target)
    {
        read (loops[active], out, count, playback);
        return;
    }

    std::array<float, sliceSamples> otherLeft, otherRight;
    read (loops[0], out, count, playback);
    read (loops[1], { otherLeft.data(), otherRight.data() }, count, playback);

    const auto step = static_cast<float> (50.0 / rate); // 20 ms from loop to loop
    for (int i = 0; i < count; ++i)
    {
        const auto at = static_cast<std::size_t> (i);
        out.left[i] += (otherLeft[at] - out.left[i]) * crossFade;
        out.right[i] += (otherRight[at] - out.right[i]) * crossFade;
        crossFade += std::clamp (target - crossFade, -step, step);
    }
}
