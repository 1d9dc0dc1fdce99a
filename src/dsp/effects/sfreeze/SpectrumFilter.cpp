/*
 * Shapes the summed spectrum of one frame before it is turned back into sound. It first weakens
 * bins that don't stand out, then thins out what lies between regular places, and sets the level
 * last, so that a fixed level is measured on what remains. Bin 0 is left as it is.
 */
#include "dsp/effects/sfreeze/SpectrumFilter.h"

#include <algorithm>
#include <cmath>

namespace afx::pi::sfreeze
{
namespace
{

void scale (Spectrum& spectrum, int binCount, float gain)
{
    for (std::size_t k = 1; k < static_cast<std::size_t> (binCount); ++k)
    {
        spectrum.re[k] *= gain;
        spectrum.im[k] *= gain;
    }
}

/** The gain that brings a spectrum to a level. */
float normalisation (const Spectrum& spectrum, int binCount, float level)
{
    double sum = 0;
    for (std::size_t k = 1; k < static_cast<std::size_t> (binCount); ++k)
        sum += spectrum.re[k] * spectrum.re[k] + spectrum.im[k] * spectrum.im[k];
    // Silence has no level to bring up, and the division below would fail.
    if (sum == 0)
        return 1;

    // A root mean square of 0.0035 at level 1 gets a gain of 2. The limit keeps a nearly silent
    // spectrum from being blown up. The mean covers the bins above `binCount` too, as silence.
    constexpr double fullLevel = 0.007, maxGain = 160;
    return static_cast<float> (std::min (maxGain, fullLevel * level / std::sqrt (sum / (dsp::fft::RealFft::bins - 1))));
}

} // namespace

void SpectrumFilter::process (Spectrum& spectrum, int binCount, const Settings& settings)
{
    constexpr float inaudible = 0.001f;
    if (settings.crystalise >= inaudible)
        crystalise (spectrum, binCount, settings);

    if (settings.thinning > 0 && settings.spacing > 0)
    {
        const float gain = (1 - settings.thinning) * (1 - settings.thinning);
        for (int k = 1, next = 1; k < binCount; ++k)
        {
            if (k == next)
            {
                next += settings.spacing + 2;
                continue;
            }
            spectrum.re[static_cast<std::size_t> (k)] *= gain;
            spectrum.im[static_cast<std::size_t> (k)] *= gain;
        }
    }

    const float gain = settings.isLevelFixed ? normalisation (spectrum, binCount, settings.level) : settings.level;
    if (gain != 1)
        scale (spectrum, binCount, gain);
}

void SpectrumFilter::crystalise (Spectrum& spectrum, int binCount, const Settings& settings)
{
    // Lets indices from -16 on be read, so bins near the edge need no special case. All levels are
    // taken before a bin is changed, so that the result doesn't depend on the order.
    float* const level = power.data() + maxRadius;
    for (int k = 1; k < binCount; ++k)
    {
        const auto i = static_cast<std::size_t> (k);
        level[k] = spectrum.re[i] * spectrum.re[i] + spectrum.im[i] * spectrum.im[i];
    }
    // An earlier call with more bins may have left levels here.
    std::fill_n (level + binCount, maxRadius, 0.0f);

    const float amount = settings.crystalise;
    // At amount 0.5 and radius 16 this is 0.34375 * 33 = 11.3. A bin with 12 quieter neighbours
    // stays whole, one with 10 gets a gain of 0.25 and one with 9 vanishes. At amount 1 a bin
    // above all 32 neighbours misses 0.5 and keeps half.
    const float needed = amount * (0.625f * amount + 0.375f) * static_cast<float> (2 * settings.radius + 1);
    for (int k = 1; k < binCount; ++k)
    {
        // Neighbours on each side up to the first louder one.
        int quieter = 0;
        for (int side : { -1, 1 })
            for (int i = 1; i <= settings.radius && level[k + side * i] <= level[k]; ++i)
                ++quieter;

        const float missing = 0.5f * (needed - static_cast<float> (quieter));
        if (missing <= 0)
            continue;
        const float gain = missing < 1 ? 1 - (3 - 2 * missing) * missing * missing : 0;
        spectrum.re[static_cast<std::size_t> (k)] *= gain;
        spectrum.im[static_cast<std::size_t> (k)] *= gain;
    }
}

} // namespace afx::pi::sfreeze
