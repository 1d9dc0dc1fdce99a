/*
 * Delays two channels by reading a ring behind the place where it writes, between two stored
 * samples. setTime only moves the target; process steps the read distance towards it, so a new
 * time bends the pitch for a moment instead of clicking. While the delay rests at its shortest or
 * is out of the path, process hands the slice to listen, which stores it and leaves the audio as
 * it is. Both ways advance the same writeIndex, so the ring has no gap when the delay comes in.
 */
#include "classic/GlidingDelay.h"

#include <algorithm>
#include <cmath>

void GlidingDelay::prepare (double sampleRate)
{
    rate = sampleRate;
    // At 44100 Hz this is 4416 samples: the longest target is 4413, and the read needs one more
    // behind it.
    const auto length = static_cast<std::size_t> (rate * static_cast<double> (longest)) + 6;
    left.assign (length, 0.0f);
    right.assign (length, 0.0f);
    writeIndex = 0;
    setTime (time);
    current = target;
}

void GlidingDelay::setTime (float seconds) noexcept
{
    time = std::clamp (seconds, 0.0f, longest);
    target = std::ceil (static_cast<float> (rate) * time) + shortest;
}

void GlidingDelay::process (StereoSpan audio, int count, bool inPath) noexcept
{
    const auto passes = current == shortest && target == shortest;
    if (passes || (! inPath && pathLevel == 0.0f))
    {
        // The level may jump here: the shortest delay sounds like the input.
        pathLevel = inPath ? 1.0f : 0.0f;
        listen (audio, count);
        return;
    }

    constexpr float glide = 0.1f;
    constexpr float fadeStep = 0.005f;
    const auto length = static_cast<int> (left.size());

    for (int i = 0; i < count; ++i)
    {
        const auto distance = target - current;
        current = std::abs (distance) <= glide ? target : current + std::copysign (glide, distance);

        const auto whole = static_cast<int> (current);
        const auto fraction = current - static_cast<float> (whole);
        const auto behind = [&] (int samples)
        {
            const auto index = writeIndex - samples;
            return static_cast<std::size_t> (index < 0 ? index + length : index);
        };
        const auto newer = behind (whole);
        const auto older = behind (whole + 1);

        // The shortest delay is none at all: the first sample of the glide leads over.
        const auto weight = pathLevel * std::min (1.0f, current - shortest);
        const auto run = [&] (std::vector<float>& line, float& sample)
        {
            const auto delayed = line[newer] + (line[older] - line[newer]) * fraction;
            // Stores the input before the mix replaces it, so the delay never feeds back.
            line[static_cast<std::size_t> (writeIndex)] = sample;
            sample += (delayed - sample) * weight;
        };
        run (left, audio.left[i]);
        run (right, audio.right[i]);

        writeIndex = writeIndex + 1 == length ? 0 : writeIndex + 1;
        pathLevel = inPath ? std::min (1.0f, pathLevel + fadeStep) : std::max (0.0f, pathLevel - fadeStep);
    }
}

void GlidingDelay::listen (StereoSpan audio, int count) noexcept
{
    // With 4416 samples, writeIndex 4400 and a count of 64, 16 go to the end and 48 to the front,
    // and writing goes on at 48.
    const auto untilEnd = std::min (count, static_cast<int> (left.size()) - writeIndex);
    const auto copy = [&] (const float* source, std::vector<float>& line)
    {
        std::copy_n (source, untilEnd, line.begin() + writeIndex);
        std::copy_n (source + untilEnd, count - untilEnd, line.begin());
    };
    copy (audio.left, left);
    copy (audio.right, right);
    writeIndex = untilEnd < count ? count - untilEnd : writeIndex + count;
    if (writeIndex == static_cast<int> (left.size()))
        writeIndex = 0;
}

void GlidingDelay::empty() noexcept
{
    std::fill (left.begin(), left.end(), 0.0f);
    std::fill (right.begin(), right.end(), 0.0f);
}
