/*
 * Plays looped waveforms at a tone's pitch, with one voice for each waveform and channel, and
 * crossfades when the tone picks another waveform. For each channel, render retunes the chosen
 * voice, has findRestarts mark the samples where the cycle begins anew, and adds up what the
 * voices play. apply then puts such a result on the audio. Sync state, fades and waveform levels
 * carry over from slice to slice, so slices must come in order.
 */
#include "classic/OscillatorBank.h"

#include "classic/OscillatorWaveforms.h"

#include <bit>
#include <cmath>
#include <utility>

OscillatorBank::OscillatorBank()
{
    for (const auto& waveform : OscillatorWaveform::all())
    {
        const resamp_mip::ResamplerFlt reader (waveform.cycle);
        const Voice voice{ reader, reader };
        waveforms.push_back ({ { voice, voice } });
    }
}

void OscillatorBank::prepare (double sampleRate, double syncFade) noexcept
{
    rate = sampleRate;
    fadeLength = static_cast<int> (syncFade * sampleRate / 44100.0);
    crossings = {};
}

// Bit i stands for a restart at sample i, so a slice may have at most 64 samples.
std::uint64_t OscillatorBank::findRestarts (Crossings& state, const float* sound, int count,
                                            const Tone& tone) const noexcept
{
    std::uint64_t restarts = tone.realigns ? 1 : 0;
    if (! tone.syncs)
        return restarts;

    for (int i = 0; i < count; ++i)
    {
        const auto last = std::exchange (state.last, sound[i]);
        if (state.holdOff > 0)
        {
            --state.holdOff;
        }
        else if (last < 0.0f && sound[i] >= 0.0f)
        {
            restarts |= std::uint64_t{ 1 } << i;
            // With a fade of 32 samples, the next 63 are passed over and a restart comes 64 later
            // at the earliest: the fade before it has ended.
            state.holdOff = 2 * fadeLength - 1;
        }
    }
    return restarts;
}

void OscillatorBank::Voice::play (float* out, int count, std::uint64_t restarts, const Tone& tone,
                                  int fadeSamples) noexcept
{
    for (int done = 0; done < count;)
    {
        if ((restarts >> done & 1) != 0)
        {
            interrupted = reader;
            reader.rewind_reader (tone.phase);
            fadeLeft = fadeSamples;
        }

        // Two shifts, because a single one by 64 would be undefined when `done` is 63. With
        // restarts at 0 and 20, the first part is 20 samples long.
        const auto later = restarts >> done >> 1;
        const auto length = later != 0 ? 1 + std::countr_zero (later) : count - done;
        reader.interpolate_block (out + done, length);
        if (const auto fading = std::min (length, fadeLeft); fading > 0)
        {
            std::array<float, sliceSamples> old;
            interrupted.interpolate_block (old.data(), fading);
            for (int i = 0; i < fading; ++i, --fadeLeft)
            {
                // A fade of 3 samples weighs the old sound by 3/4, 1/2 and 1/4.
                const auto weight = static_cast<float> (fadeLeft) / static_cast<float> (fadeSamples + 1);
                out[done + i] += weight * (old[static_cast<std::size_t> (i)] - out[done + i]);
            }
        }
        done += length;
    }
}

void OscillatorBank::render (StereoSpan out, StereoSpan sync, int count, const Tone& tone) noexcept
{
    float* const outputs[]{ out.left, out.right };
    const float* const syncs[]{ sync.left, sync.right };
    const auto step = static_cast<float> (50.0 / rate); // 20 ms from waveform to waveform

    for (std::size_t c = 0; c < 2; ++c)
    {
        constexpr double lowest = 0.01, highest = 1023.0; // samples of the cycle in one of ours
        const auto speed = std::clamp (tone.frequency * resamp_mip::MipMapFlt::length / rate, lowest, highest);
        // Pitch goes in as 65536 steps to the octave: twice the cycle's own speed is 65536.
        // Waveforms that fade out keep their last pitch.
        waveforms[tone.waveform].voices[c].reader.retune (
            static_cast<int> (std::lround (65536.0 * std::log2 (speed * tone.ratios[c]))));

        const auto restarts = findRestarts (crossings[c], syncs[c], count, tone);
        std::fill_n (outputs[c], count, 0.0f);
        for (std::size_t w = 0; w < waveforms.size(); ++w)
        {
            const auto target = w == tone.waveform ? 1.0f : 0.0f;
            auto level = waveforms[w].level;
            if (level == 0.0f && target == 0.0f)
                continue;

            std::array<float, sliceSamples> cycle;
            waveforms[w].voices[c].play (cycle.data(), count, restarts, tone, fadeLength);
            const auto mean = tone.use == Use::replaces ? OscillatorWaveform::all()[w].mean : 0.0f;
            for (int i = 0; i < count; ++i)
            {
                outputs[c][i] += level * (cycle[static_cast<std::size_t> (i)] - mean);
                // The last step is cut to what is left, so a level ends at exactly 0 and the
                // waveform is skipped from then on.
                level += std::clamp (target - level, -step, step);
            }
            // Both channels must start from the same level, so it is kept only after the second.
            if (c == 1)
                waveforms[w].level = level;
        }
    }
}

void OscillatorBank::apply (StereoSpan audio, StereoSpan oscillator, int count, Use use) noexcept
{
    for (int i = 0; i < count; ++i)
    {
        audio.left[i] = oscillator.left[i] * (use == Use::replaces ? 0.5f : audio.left[i]);
        audio.right[i] = oscillator.right[i] * (use == Use::replaces ? 0.5f : audio.right[i]);
    }
}
