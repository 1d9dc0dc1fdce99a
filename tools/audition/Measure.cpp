/*
 * Puts numbers on how two sounds differ: level, spectral likeness and gaps. fingerprint turns the
 * sound into a vector of unit length, all frames of the middle first, then those of the side, with
 * one value per semitone in each frame. distance takes two such vectors of equal size and relies
 * on both that length and that layout. loudness and longestHole work on the samples directly.
 */
#include "Measure.h"

#include <juce_dsp/juce_dsp.h>

#include <algorithm>
#include <cmath>
#include <numeric>

namespace
{
constexpr int semitones = 90; // that a fingerprint tells apart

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
        // Mean squares of the channels add up, so a signal in two channels reads 3 dB more than in
        // one. The tiny term below keeps silence finite, near -121.
        power += std::inner_product (heard.begin(), heard.end(), heard.begin(), 0.0) / length;
    }
    return -0.691 + 10.0 * std::log10 (power + 1e-12);
}

std::vector<float> fingerprint (const juce::AudioBuffer<float>& audio)
{
    constexpr int order = 12, window = 1 << order;
    constexpr double rate = 48000.0, lowest = 60.0;
    const auto hop = audio.getNumSamples() / 192; // two hops: a 24th of a bar
    // At 120 bpm, 384000 samples give a hop of 2000 and 94 frames, and the last window still ends
    // inside the sound.
    const auto frames = (audio.getNumSamples() - window) / hop / 2;

    juce::dsp::FFT fft (order);
    juce::dsp::WindowingFunction<float> bell (window, juce::dsp::WindowingFunction<float>::hann);
    std::vector<float> result (static_cast<size_t> (2 * frames * semitones)), spectrum (2 * window);
    for (int i = 0; i < 4 * frames; ++i) // middle, then side
    {
        const auto side = i >= 2 * frames ? -0.5f : 0.5f;
        const auto start = i % (2 * frames) * hop;
        std::ranges::fill (spectrum, 0.0f);
        // In mono both reads hit the same channel, so the side cancels to zero.
        for (int k = 0; k < window; ++k)
            spectrum[static_cast<size_t> (k)] =
                0.5f * audio.getSample (0, start + k) + side * audio.getSample (audio.getNumChannels() - 1, start + k);
        bell.multiplyWithWindowingTable (spectrum.data(), window);
        fft.performFrequencyOnlyForwardTransform (spectrum.data(), true);
        auto* frame = result.data() + static_cast<ptrdiff_t> (i / 2) * semitones;
        // Bin 6 lies at 70.3 Hz, 2.75 semitones above the lowest, so a quarter of its power goes
        // to semitone 2 and the rest to 3. The upper limit keeps that neighbour inside the frame.
        for (int bin = 1; bin < window / 2; ++bin)
            if (const auto note = 12.0 * std::log2 (bin * rate / window / lowest); note >= 0.0 && note < semitones - 1)
            {
                const auto power = spectrum[static_cast<size_t> (bin)] * spectrum[static_cast<size_t> (bin)];
                const auto share = static_cast<float> (note - std::floor (note));
                frame[static_cast<int> (note)] += (1.0f - share) * power;
                frame[static_cast<int> (note) + 1] += share * power;
            }
    }

    // As an ear does: what is far softer than the rest is masked, and twice the power isn't twice as loud.
    const auto masked =
        std::accumulate (result.begin(), result.end(), 0.0f) / static_cast<float> (frames) / 12000.0f + 1e-9f;
    double length = 1e-12;
    for (auto& value : result)
    {
        // Subtracting the root of the floor maps silence to exactly zero.
        value = std::pow (value + masked, 0.25f) - std::pow (masked, 0.25f);
        length += value * value;
    }
    for (auto& value : result)
        value /= static_cast<float> (std::sqrt (length)); // louder isn't different
    return result;
}

double distance (const std::vector<float>& a, const std::vector<float>& b, int transposed)
{
    const auto shared = semitones - std::abs (transposed);
    float common = 0.0f;
    for (std::size_t frame = 0; frame < a.size(); frame += semitones)
    {
        // Semitone s of the first meets s + transposed of the second. With 12, only 78 semitones
        // overlap, and what falls outside counts as a difference.
        const auto* first = a.data() + frame + std::max (0, -transposed);
        common = std::transform_reduce (first, first + shared, b.data() + frame + std::max (0, transposed), common);
    }
    return 100.0 * std::sqrt (std::max (0.0f, 1.0f - common));
}

double longestHole (const juce::AudioBuffer<float>& heard, const juce::AudioBuffer<float>& played)
{
    const auto beat = heard.getNumSamples() / 16;
    int longest = 0, run = 0;
    for (int start = 0; start + beat <= heard.getNumSamples(); start += beat / 4)
    {
        const auto isHole = heard.getRMSLevel (0, start, beat) < 0.05f * played.getRMSLevel (0, start, beat);
        run = isHole ? run + 1 : 0;
        longest = std::max (longest, run);
    }
    // Windows last a beat and start a quarter beat apart, so 5 in a row span (5 + 3) / 4 = 2
    // beats.
    return longest > 0 ? (longest + 3) / 4.0 : 0.0;
}
