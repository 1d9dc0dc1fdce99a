/*
 * Synthesizes the test material from formulas, without any files. Each sound is a function of time
 * that rendered calls once per sample, in order, and then scales to a common level. That order
 * matters, since drums and voice carry noise or phase from one sample to the next. makeTestSounds
 * renders the three parts with the same beat, so their lengths agree, and sums them into the mix.
 */
#include "TestSounds.h"

namespace
{
struct Stereo
{
    float left, right;
};
using Voice = std::function<Stereo (double seconds)>;

/** Four bars. */
juce::AudioBuffer<float> rendered (const Voice& voice, double beat, float level)
{
    const auto length = juce::roundToInt (16.0 * beat * testRate);
    juce::AudioBuffer<float> audio (2, length);
    for (int i = 0; i < length; ++i)
    {
        const auto sample = voice (i / testRate);
        audio.setSample (0, i, sample.left);
        audio.setSample (1, i, sample.right);
    }
    // One gain for both channels, taken from the left alone, keeps the stereo balance. The left
    // must not be silent, or this divides by zero.
    audio.applyGain (level / audio.getRMSLevel (0, 0, length));
    return audio;
}

float sine (double cycles) { return static_cast<float> (std::sin (juce::MathConstants<double>::twoPi * cycles)); }
float decay (double seconds, double time) { return static_cast<float> (std::exp (-seconds / time)); }

/** Seconds since the last hit of a pattern of sixteenths, "x...x..."; a large number before the first. */
double sinceHit (const char* pattern, double seconds, double beat)
{
    // At 120 bpm a sixteenth lasts 0.125 s. For the snare at 0.6 s this is step 4, which is a hit
    // that began at 0.5 s, so the result is 0.1. Patterns need 16 characters, as the index wraps
    // there, and the search stops at step 0 so that it never goes negative.
    const auto step = static_cast<int> (seconds / (beat / 4.0));
    for (int back = 0; back < 16 && back <= step; ++back)
        if (pattern[(step - back) % 16] == 'x')
            return seconds - (step - back) * beat / 4.0;
    return 100.0;
}

juce::AudioBuffer<float> drums (double beat)
{
    // The fixed seed makes the noise the same on every call.
    juce::Random noise (1);
    float lastNoise = 0.0f;
    return rendered (
        [&] (double t) -> Stereo
        {
            const auto white = 2.0f * noise.nextFloat() - 1.0f;
            // The difference of neighbouring noise samples weakens the lows, which leaves the hiss
            // of the hat.
            const auto bright = white - std::exchange (lastNoise, white);
            const auto kick = sinceHit ("x.....x.x.......", t, beat);
            const auto snare = sinceHit ("....x.......x..x", t, beat);
            const auto hat = sinceHit ("x.x.x.x.x.x.x.xx", t, beat);
            // The slope of the kick's phase is its pitch: 48 + 200 * exp (-kick / 0.03) Hz, so it
            // drops from 248 to 48 Hz.
            const auto middle = sine (48.0 * kick + 6.0 * (1.0 - std::exp (-kick / 0.03))) * decay (kick, 0.14)
                                + (0.35f * sine (190.0 * snare) + 0.4f * white) * decay (snare, 0.08);
            const auto side = 0.2f * bright * decay (hat, 0.025);
            return { middle + side, middle + 0.7f * side };
        },
        beat, 0.1f);
}

juce::AudioBuffer<float> chord (double beat)
{
    return rendered (
        [] (double t) -> Stereo
        {
            const auto saws = [t] (double detune)
            {
                float sum = 0.0f;
                // Harmonics at 1 / n make a saw. Ending them at 9 kHz keeps them far below half
                // the sample rate, so nothing aliases.
                for (const auto hz : { 110.0, 164.81, 220.0, 277.18, 329.63 })
                    for (int harmonic = 1; harmonic * hz < 9000.0; ++harmonic)
                        sum += sine (harmonic * hz * detune * t) / static_cast<float> (harmonic);
                return sum;
            };
            // The 110 Hz note becomes 110.11 Hz on the left and 109.89 on the right, so the
            // channels drift apart slowly and the side isn't empty.
            return { saws (1.001), saws (0.999) };
        },
        beat, 0.1f);
}

/** Partials of a sung note, shaped by three formants that move from vowel to vowel. */
juce::AudioBuffer<float> voice (double beat)
{
    constexpr std::array<std::array<double, 3>, 4> vowels{
        { { 750, 1200, 2600 }, { 400, 2000, 2700 }, { 300, 2300, 3000 }, { 420, 850, 2500 } }
    };
    double phase = 0.0;
    return rendered (
        [&] (double t) -> Stereo
        {
            // Nobody sings quite on the beat.
            constexpr std::array<double, 8> melody{ 196, 220, 261.6, 220, 174.6, 196, 164.8, 196 };
            const auto sung = t + 0.1;
            const auto syllable = static_cast<size_t> (sung / beat) % melody.size();
            const auto hz = melody[syllable] * (1.0 + 0.008 * sine (5.5 * t));
            // The vibrato changes the pitch all the time, so the phase is summed up sample by
            // sample; hz * t would jump.
            phase += hz / testRate;
            float sum = 0.0f;
            for (int harmonic = 1; harmonic * hz < 6000.0; ++harmonic)
            {
                double gain = 0.0;
                // Each formant is a bell that falls to half at 0.1 * formant + 40 Hz from its
                // centre, 115 Hz for the one at 750. Dividing by the formant makes higher ones
                // softer.
                for (const auto formant : vowels[syllable % vowels.size()])
                    gain += 1.0 / (1.0 + std::pow ((harmonic * hz - formant) / (0.1 * formant + 40.0), 2)) / formant;
                sum += static_cast<float> (gain) * sine (harmonic * phase);
            }
            const auto inside = std::fmod (sung, beat);
            // Fades of 30 ms in and 80 ms out reach zero where the syllable changes, which hides
            // the jump in pitch and vowel.
            const auto loudness = static_cast<float> (std::min ({ inside / 0.03, (beat - inside) / 0.08, 1.0 }));
            return { sum * loudness, sum * loudness };
        },
        beat, 0.1f);
}
} // namespace

std::array<TestSound, 4> makeTestSounds (double bpm)
{
    const auto beat = 60.0 / bpm;
    const auto beats = drums (beat), harmony = chord (beat), melody = voice (beat);
    auto mix = beats;
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < mix.getNumSamples(); ++i)
            mix.setSample (channel, i,
                           std::tanh (beats.getSample (channel, i) + harmony.getSample (channel, i)
                                      + melody.getSample (channel, i)));
    // The tanh has bent the peaks and changed the level, so the mix is scaled again to match its
    // parts.
    mix.applyGain (0.1f / mix.getRMSLevel (0, 0, mix.getNumSamples()));
    return { { { "drums", beats }, { "chord", harmony }, { "voice", melody }, { "mix", mix } } };
}
