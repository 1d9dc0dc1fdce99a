#include "Measure.h"

#include <cmath>
#include <numeric>

namespace
{
/** Filters a copy of one channel. */
std::vector<float> filtered (const float* samples, int length, const juce::IIRCoefficients& coefficients)
{
    std::vector<float> result (samples, samples + length);
    juce::IIRFilter filter;
    filter.setCoefficients (coefficients);
    filter.processSamples (result.data(), length);
    return result;
}
} // namespace

double loudness (const juce::AudioBuffer<float>& audio)
{
    // ITU-R BS.1770: a shelf for the head, a high-pass for the ear.
    const juce::IIRCoefficients shelf (1.53512485958697, -2.69169618940638, 1.19839281085285, 1.0, -1.69065929318241,
                                       0.73248077421585);
    const juce::IIRCoefficients highPass (1.0, -2.0, 1.0, 1.0, -1.99004745483398, 0.99007225036621);

    double power = 0.0;
    const auto length = audio.getNumSamples();
    for (int channel = 0; channel < audio.getNumChannels(); ++channel)
    {
        const auto heard = filtered (filtered (audio.getReadPointer (channel), length, shelf).data(), length, highPass);
        power += std::inner_product (heard.begin(), heard.end(), heard.begin(), 0.0) / length;
    }
    return -0.691 + 10.0 * std::log10 (power + 1e-12);
}

std::vector<float> fingerprint (const juce::AudioBuffer<float>& audio)
{
    constexpr int stepLength = 6000; // a sixteenth at 120 beats a minute
    constexpr double rate = 48000.0;

    juce::AudioBuffer<float> mono (1, audio.getNumSamples());
    mono.copyFrom (0, 0, audio, 0, 0, audio.getNumSamples());
    mono.addFrom (0, 0, audio, audio.getNumChannels() - 1, 0, audio.getNumSamples());

    std::vector<float> result;
    for (double hz = 80.0; hz < 12000.0; hz *= 2.0)
    {
        const auto band = filtered (mono.getReadPointer (0), mono.getNumSamples(),
                                    juce::IIRCoefficients::makeBandPass (rate, hz, 1.4));
        for (int start = 0; start + stepLength <= mono.getNumSamples(); start += stepLength)
        {
            const auto* step = band.data() + start;
            const auto power = std::inner_product (step, step + stepLength, step, 0.0f) / stepLength;
            result.push_back (10.0f * std::log10 (power + 1e-7f)); // what is softer than -70 dB counts as silence
        }
    }
    return result;
}

double distance (const std::vector<float>& a, const std::vector<float>& b)
{
    return std::transform_reduce (a.begin(), a.end(), b.begin(), 0.0, std::plus<>(),
                                  [] (float x, float y) { return std::abs (x - y); })
           / static_cast<double> (a.size());
}
