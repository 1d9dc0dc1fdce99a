/*
 * Bends the first 5 ms after begin() away from the old sound's last sample, and remembers each
 * block's last output for the next seam.
 */
#include "classic/Seam.h"

#include <algorithm>

void Seam::apply (float* samples, int count, double sampleRate) noexcept
{
    constexpr double seconds = 0.005;
    const auto step = static_cast<float> (1.0 / (seconds * sampleRate));
    for (int i = 0; i < count && share > 0.0f; ++i)
    {
        const auto held = share * share * (3.0f - 2.0f * share);
        samples[i] += held * (from - samples[i]);
        share = std::max (share - step, 0.0f);
    }
    last = samples[count - 1];
}
