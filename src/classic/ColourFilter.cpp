/*
 * Runs a resonant filter with a low and a high output and blends one of them with the dry sound.
 * Rates must be set before the colour, since the cutoff is computed from them. Gains glide over a
 * block, while the filter's coefficients change at once.
 */
#include "classic/ColourFilter.h"

#include <algorithm>

void ColourFilter::prepare (double sampleRate, double nominalRate) noexcept
{
    rate = static_cast<float> (sampleRate);
    nominal = static_cast<float> (nominalRate);
    empty();
}

void ColourFilter::setColour (float colour) noexcept
{
    // At most one gain is above 0: colour 0.25 gives half lows and half dry sound, 0.5 only dry
    // sound.
    lowGain.end = std::max (0.0f, 1.0f - 2.0f * colour);
    highGain.end = std::max (0.0f, 2.0f * colour - 1.0f);

    // At a nominal 44100 the cutoff runs from about 350 Hz at colour 0 to about 2330 Hz at 1.
    const auto place = 0.3f * colour + 0.19f;
    const auto cutoffHz = std::clamp (0.22f * nominal * place * place + 0.2f, 41.0f, 10000.0f);
    const auto t = 3.141f * std::min (0.5f * cutoffHz / rate, 0.25f);
    frequency = 2.0f * t * (1.0f + t * t * (0.00761f * t * t - 0.16605f)); // 2 sin (t)
    damping = std::min ({ 2.0f / frequency - 0.5f * frequency, 2.0f, 0.66251934f });
}

void ColourFilter::process (core::Vf32 audio[], int count) noexcept
{
    // The start values count too, so that a glide back to the middle is still played out.
    if (lowGain.start == 0.0f && lowGain.end == 0.0f && highGain.start == 0.0f && highGain.end == 0.0f)
        return;

    constexpr float saturation = 0.05f; // keeps a loud resonance in bounds
    const auto lowStep = lowGain.step (count), highStep = highGain.step (count);
    auto lowPart = lowGain.start, highPart = highGain.start;
    for (int i = 0; i < count; ++i)
    {
        const auto x = audio[i];
        low += frequency * band;
        const auto high = core::clamp (x, -1.0f, 1.0f) - damping * band - low;
        band += frequency * high - saturation * band * band * band;
        audio[i] = x * (1.0f - lowPart - highPart) + high * highPart + low * lowPart;
        lowPart += lowStep;
        highPart += highStep;
    }
    lowGain.arrive();
    highGain.arrive();
}
