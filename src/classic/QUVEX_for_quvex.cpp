/*
 * Records the incoming sound in a ring and plays loops cut from it in that sound's place. process
 * splits a slice into pieces, and each is recorded before the loops overwrite it. At a trigger a
 * new loop is cut into the idle one of two buffers and play fades over to it; at fixed places in
 * the song, refresh mixes newer sound into a successor that replaces the present loop gradually.
 * prepare must come first, since it sizes the buffers that the other methods use without
 * allocating.
 */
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
    // A mask of 0, the choice of no trigger, ends here too, before the slice is searched.
    if (context.triggers == nullptr || (context.triggers->summary() & mask) == 0)
        return -1;
    for (int i = 0; i < context.count; ++i)
        if ((context.triggers->words[static_cast<std::size_t> (i)] & mask) != 0)
            return i;
    return -1;
}

void QUVEX_for_quvex::prepare (double sampleRate)
{
    constexpr double slowest = 4.0; // Hz, a little less than half of the lowest note
    rate = sampleRate;
    longest = static_cast<int> (rate / slowest);
    // The furthest reach of cut must fit: at 48 kHz, two lengths of 12000, a turn of 1500 and up
    // to 511 for the zero crossing make 26011 of the ring's 30000 samples.
    ringSize = 5 * longest / 2; // a loop is cut from little more than two of its lengths ago
    for (auto* loop : { &loops[0], &loops[1], &successor })
        for (auto& channel : loop->channels)
            channel.resize (static_cast<std::size_t> (longest));
    for (auto& channel : ring)
        channel.resize (static_cast<std::size_t> (ringSize));
    lead.resize (static_cast<std::size_t> (longest));
    empty();
}

void QUVEX_for_quvex::empty() noexcept
{
    for (auto& loop : loops)
        loop.isValid = false;
    active = 0;
    crossFade = 0.0f;
    turning = nullptr;
    for (auto& channel : ring)
        std::fill (channel.begin(), channel.end(), 0.0f);
    writePosition = 0;
}

void QUVEX_for_quvex::process (StereoSpan audio, const SliceContext& context, std::uint32_t triggers, float quvex,
                               const Playback& playback) noexcept
{
    const auto count = context.count;
    const auto triggerSample = findTrigger (context, triggers);
    // Counted from the song's position and not from the slice, so a loop is renewed at the same
    // places however the slices fall.
    turned = static_cast<int> (context.placeIn (sliceSamples));
    if (lastNormalisation < 0.0f)
        lastNormalisation = playback.normalisation;

    // In pieces that end at a trigger and where the loop takes in fresh sound, wherever the slice begins.
    for (int start = 0, end = 0; start < count; start = end)
    {
        if (start == triggerSample)
            QUVEX_Trig (playback.frequency[start]);
        // After the trigger, so that it is the new loop that takes in sound.
        if (turned == 0)
            refresh (quvex);

        // turned is below sliceSamples, so a piece has at least one sample and the loop ends.
        // Stopping at the turn's end and at the trigger makes both fall on the start of a piece,
        // where they are looked for.
        end = std::min (count, start + sliceSamples - turned);
        if (start < triggerSample)
            end = std::min (end, triggerSample);
        const auto piece = audio.from (start);
        record (piece, end - start);
        play (piece, end - start, { playback.frequency.from (start), playback.ratios, playback.normalisation });
        turned = (turned + end - start) % sliceSamples;
    }
}

void QUVEX_for_quvex::record (StereoSpan audio, int count) noexcept
{
    // With 10 places left before the ring's end, a piece of 32 puts 10 there and 22 at the
    // beginning. The count must not exceed ringSize.
    const auto beforeEnd = std::min (count, ringSize - writePosition);
    const float* const source[]{ audio.left, audio.right };
    for (std::size_t c = 0; c < 2; ++c)
    {
        std::copy_n (source[c], beforeEnd, ring[c].data() + writePosition);
        std::copy_n (source[c] + beforeEnd, count - beforeEnd, ring[c].data());
    }
    writePosition = (writePosition + count) % ringSize;
}

void QUVEX_for_quvex::join (StereoSpan next) noexcept
{
    constexpr int length = 256;
    const float* const source[]{ next.left, next.right };
    for (std::size_t c = 0; c < 2; ++c)
    {
        const auto at = [&] (int distance) -> float&
        { return ring[c][static_cast<std::size_t> (before (writePosition, distance))]; };
        // Distance 1 is the newest sample. It takes the whole step and so becomes equal to the
        // next sound's first; the one at distance 256 moves by 1/256 of it.
        const auto step = source[c][0] - at (1);
        for (int i = 0; i < length; ++i)
            at (i + 1) += step * static_cast<float> (length - i) / length;
    }
}

void QUVEX_for_quvex::beginAnew (double frequency) noexcept
{
    // Ends a running fade, during which QUVEX_Trig would refuse to cut. The second assignment then
    // jumps to the new loop, or stays put if the frequency was too low for one.
    crossFade = static_cast<float> (active);
    QUVEX_Trig (frequency);
    crossFade = static_cast<float> (active);
    lastNormalisation = -1.0f;
}

void QUVEX_for_quvex::QUVEX_Trig (double frequency) noexcept
{
    const auto repetition = frequency * 0.5;
    // Negated so that NaN is refused too. During a fade both loops are heard, and a cut would
    // overwrite one of them. The exact comparison works because the last step in play lands on 0
    // or 1 itself.
    if (! (repetition >= 1.0) || (crossFade != 0.0f && crossFade != 1.0f))
        return;

    active = 1 - active;
    auto& loop = loops[active];
    if (turning == &loop)
        turning = nullptr; // the song jumped about and never reached the turn's end
    loop.isValid = true;
    // Rounding and limits don't detune the note, since read scales its speed by the length: at 48
    // kHz a repetition of 2000 Hz asks for 24 samples, gets 32 and is read at 1.33 samples a step.
    loop.length = std::clamp (static_cast<int> (rate / repetition), 32, longest);
    loop.positions = {};
    cut (loop);
    findPeak (loop);
}

void QUVEX_for_quvex::refresh (float quvex) noexcept
{
    if (turning != nullptr)
    {
        // The turn is over and the successor alone would be heard, so it takes over. Swapping the
        // vectors exchanges their storage without copying; the positions fit already, as both were
        // read in step.
        std::swap (turning->channels, successor.channels);
        turning->peak = successor.peak;
        turning = nullptr;
    }

    auto& loop = loops[active];
    if (! (quvex > 0.0f) || ! loop.isValid)
        return;

    turning = &loop;
    successor.isValid = true;
    successor.length = loop.length;
    cut (successor);
    constexpr double usualRate = 48000.0; // at a higher one the turns follow each other faster
    // At 48 kHz, a quvex of 1 takes in a quarter of fresh sound each turn and 0.5 just 1/64. At 96
    // kHz it is half of that, which keeps the change about as fast in time.
    const auto amount = std::min (1.0f, 0.25f * std::pow (quvex, 4.0f) * static_cast<float> (usualRate / rate));
    for (std::size_t c = 0; c < 2; ++c)
    {
        auto* samples = successor.channels[c].data();
        juce::FloatVectorOperations::multiply (samples, amount, loop.length);
        juce::FloatVectorOperations::addWithMultiply (samples, loop.channels[c].data(), 1.0f - amount, loop.length);
    }
    findPeak (successor);
}

/** The first sample of the left channel's rise through 0 that comes last before a place in the ring; the place itself
    when there is none nearby. */
int QUVEX_for_quvex::zeroCrossingBefore (int position) const noexcept
{
    constexpr int farthest = 512;
    const auto& samples = ring[0];
    const auto at = [&] (int distance) { return samples[static_cast<std::size_t> (before (position, distance))]; };
    // The search goes back in time from the place itself. Both channels are cut where the left one
    // crosses, which keeps them in time with each other.
    for (int distance = 0; distance < farthest; ++distance)
        if (at (distance + 1) < 0.0f && at (distance) >= 0.0f)
            return before (position, distance);
    return position;
}

int QUVEX_for_quvex::before (int position, int distance) const noexcept
{
    // Wraps once, so distance must not exceed ringSize.
    return position >= distance ? position - distance : position - distance + ringSize;
}

void QUVEX_for_quvex::copyFromRing (std::size_t channel, int position, int count, float* to) const noexcept
{
    const auto* samples = ring[channel].data();
    const auto beforeEnd = std::min (count, ringSize - position);
    std::copy_n (samples + position, beforeEnd, to);
    std::copy_n (samples, count - beforeEnd, to + beforeEnd);
}

/** Fills the loop with the sound from two of its lengths ago. */
void QUVEX_for_quvex::cut (Loop& loop) noexcept
{
    const auto length = loop.length;
    auto start = before (writePosition, 2 * length);
    if (startsAt == Start::zeroCrossing)
        start = zeroCrossingBefore (start);

    // The loop's end turns into the sound before its start, so that it closes without a step.
    const auto turn = std::max (length / 8, 4);
    for (std::size_t c = 0; c < 2; ++c)
    {
        auto* samples = loop.channels[c].data();
        copyFromRing (c, start, length, samples);
        copyFromRing (c, before (start, turn), turn, lead.data());
        auto* end = samples + length - turn;
        for (int i = 0; i < turn; ++i)
        {
            // For a length of 800, the last 100 samples fade towards the 100 before the start. The
            // final weight is 1, so the last sample is the one recorded just before the first, and
            // the repeat runs on smoothly.
            const auto weight = static_cast<float> (i + 1) / static_cast<float> (turn);
            end[i] = lead[static_cast<std::size_t> (i)] * weight + end[i] * (1.0f - weight);
        }
        removeDirectCurrent (samples, length);
    }
}

void QUVEX_for_quvex::findPeak (Loop& loop) noexcept
{
    loop.peak = 0.0f;
    for (const auto& channel : loop.channels)
    {
        const auto range = juce::FloatVectorOperations::findMinAndMax (channel.data(), loop.length);
        // One peak for both channels, so that normalising keeps their balance.
        loop.peak = std::max ({ loop.peak, -range.getStart(), range.getEnd() });
    }
}

void QUVEX_for_quvex::play (StereoSpan out, int count, const Playback& playback) noexcept
{
    const auto target = static_cast<float> (active);
    if (crossFade == target)
    {
        readOnTheTurn (loops[active], out, count, playback);
    }
    else
    {
        SliceCopy other;
        // crossFade is the share of loop 1, so loop 0 goes into out and the other is mixed over
        // it.
        readOnTheTurn (loops[0], out, count, playback);
        readOnTheTurn (loops[1], other.span(), count, playback);

        const auto step = static_cast<float> (50.0 / rate); // 20 ms from loop to loop
        for (int i = 0; i < count; ++i)
        {
            out.left[i] += (other.span().left[i] - out.left[i]) * crossFade;
            out.right[i] += (other.span().right[i] - out.right[i]) * crossFade;
            crossFade += std::clamp (target - crossFade, -step, step);
        }
    }
    // Set after the last read, since both loops ramp their gain from the old value.
    lastNormalisation = playback.normalisation;
}

/** A loop that has taken in fresh sound leads over to what it has become. */
void QUVEX_for_quvex::readOnTheTurn (Loop& loop, StereoSpan out, int count, const Playback& playback) noexcept
{
    // Before read moves them on, so that both versions play the same place of the loop.
    successor.positions = loop.positions;
    read (loop, out, count, playback);
    if (turning != &loop)
        return;

    SliceCopy later;
    read (successor, later.span(), count, playback);
    for (int i = 0; i < count; ++i)
    {
        // Stops one step short of 1 at the end of the turn; by the next sample, refresh has
        // swapped the successor in.
        const auto share = static_cast<float> (turned + i) / sliceSamples;
        out.left[i] += (later.span().left[i] - out.left[i]) * share;
        out.right[i] += (later.span().right[i] - out.right[i]) * share;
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
    const auto firstGain = gainAt (lastNormalisation);
    // A ramp over the piece avoids a jump in level. With a peak of 0.25, a normalisation of 0.5
    // gives a gain of 1 - 0.5 + 0.5 / 0.25 = 2.5.
    const auto gainStep = (gainAt (playback.normalisation) - firstGain) / static_cast<float> (count);

    const auto length = static_cast<double> (loop.length);
    for (std::size_t c = 0; c < 2; ++c)
    {
        const auto* samples = loop.channels[c].data();
        const auto speed = playback.ratios[c] * 0.5 * length / rate;
        auto position = loop.positions[c];
        auto gain = firstGain;
        for (int i = 0; i < count; ++i)
        {
            const auto index = static_cast<int> (position);
            const auto fraction = static_cast<float> (position - index);
            const auto next = index + 1 == loop.length ? 0 : index + 1;
            gain += gainStep;
            channels[c][i] = gain * (samples[index] + (samples[next] - samples[index]) * fraction);

            position += speed * static_cast<double> (playback.frequency[i]);
            // One subtraction is enough while the channel's repetition stays below the sample
            // rate, as a step is then shorter than the loop.
            if (position >= length)
                position -= length;
        }
        loop.positions[c] = position;
    }
}
