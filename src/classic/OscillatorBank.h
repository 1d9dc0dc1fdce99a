#pragma once

#include "classic/EffectModule.h"
#include "classic/ResamplerFlt.h"

#include <array>
#include <cstdint>
#include <vector>

/** A stereo oscillator with 39 waveforms, of which a new one fades in over the last. It can start its cycle again with
   each wave of another sound. Owned by an effect. Audio thread, except construction. */
class OscillatorBank
{
public:
    static constexpr int lastWaveform = 38;

    OscillatorBank();

    /** `syncFade` is how long an interrupted cycle goes on beneath the new one, in samples at 44.1 kHz. */
    void prepare (double sampleRate, double syncFade) noexcept;

    /** What becomes of the sound it is for. */
    enum class Use
    {
        multiplies,
        replaces // at half level and without the waveform's direct current
    };

    struct Tone
    {
        Use use = Use::multiplies;
        std::size_t waveform = 0;
        double frequency = 440.0;                 // Hz
        std::array<double, 2> ratios{ 1.0, 1.0 }; // of each channel's frequency to the note's
        bool syncs = false;
        float phase = 0.0f;    // where a cycle starts again, 0 to 1
        bool realigns = false; // both channels start again now
    };

    /** `sync` is the sound whose rising zero crossings start the cycle again. */
    void render (StereoSpan out, StereoSpan sync, int count, const Tone&) noexcept;

    static void apply (StereoSpan audio, StereoSpan oscillator, int count, Use) noexcept;

private:
    /** One channel of a waveform. */
    struct Voice
    {
        resamp_mip::ResamplerFlt reader, interrupted;
        int fadeLeft = 0; // samples that the interrupted cycle still has

        /** Bit i of `restarts`: the cycle starts again at sample i. */
        void play (float* out, int count, std::uint64_t restarts, const Tone&, int fadeSamples) noexcept;
    };
    struct Waveform
    {
        std::array<Voice, 2> voices;
        float level = 0.0f;
    };
    struct Crossings
    {
        float last = 0.0f;
        int holdOff = 0; // samples in which no crossing counts
    };

    std::uint64_t findRestarts (Crossings&, const float* sound, int count, const Tone&) const noexcept;

    std::vector<Waveform> waveforms;
    std::array<Crossings, 2> crossings;
    double rate = 44100.0;
    int fadeLength = 32; // of an interrupted cycle, in samples
};
