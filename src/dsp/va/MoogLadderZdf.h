#pragma once

#include "dsp/core/Vf32.h"

#include <array>
#include <cstddef>

namespace afx::dsp::va
{

/** A four-stage transistor ladder whose feedback has no delay: the part of it that depends on past samples is predicted
    by the linear response of the stages. Every stage saturates. Runs one channel in each lane, because a single channel
    is one long chain of dependent steps. The output has the opposite sign of the input. */
class MoogLadderZdf
{
public:
    using Vf32 = core::Vf32;

    /** What happens to the feedback. */
    enum class Variant
    {
        standard,
        quantize, // rounded to halves
        flip      // inverted from 1/4 to 1/2
    };

    void set_sample_freq (float hz) { sampleRate = hz; } // set_param has to follow

    /** `reso` is the gain of the loop: it rings by itself from 1 on. `gain_comp`, 0 to 1, gives back the level that
        resonance takes from low frequencies. Takes effect with the next glide. */
    void set_param (float cutoffHz, float reso, float gain_comp);

    /** Spreads what was set over so many samples. Returns whether there is anything to do: then `advance` comes before
        each of them. */
    bool glide (int samples);
    void advance()
    {
        for (std::size_t i = 0; i < coefCount; ++i)
            coefs[i] += steps[i];
    }
    /** Ends the glide, or jumps to what was set. */
    void arrive() { coefs = target; }

    void clear_buffers();

    /** At the cutoff that was set. */
    template <Variant variant>
    Vf32 process_sample (Vf32 x)
    {
        Vf32 taps[5];
        tick<variant> (x, Vf32{} + coefs[stageGain], Vf32{} + coefs[tangent], taps);
        return taps[4];
    }

    /** With the cutoff moved by `pitch` octaves. `taps` gets what enters the first stage and leaves each of the
        four. */
    template <Variant variant>
    void process_sample_pitch_mod (Vf32 x, Vf32 pitch, Vf32 taps[5])
    {
        tick<variant> (x, core::clamp (coefs[stageGain] + coefs[stageGainPerOctave] * pitch, 0, stageGainMax),
                       core::clamp (coefs[tangent] + coefs[tangentPerOctave] * pitch, 0, tangentMax), taps);
    }

private:
    enum Coef : std::size_t
    {
        tangent, // of half the cutoff's angle
        tangentPerOctave,
        stageGain,
        stageGainPerOctave,
        inputGain,
        outputGain,
        inputCoef, // four each: what the input and the last stage add to the prediction
        outputCoef = inputCoef + 4,
        coefCount = outputCoef + 4
    };
    using Coefs = std::array<float, coefCount>;

    static constexpr float level = 0.125f; // of the signal at which the stages work

    /** Linear up to 0.5, then a parabola that ends flat at 1. In two parts: each stage waits for the one before it,
       which is what the ladder's time goes into, and a gain of both is ready sooner than one of their difference. */
    struct Saturated
    {
        explicit Saturated (Vf32 x)
            : limited (core::clamp (x, -1.5f, 1.5f))
            , bent (limited - core::clamp (x, -0.5f, 0.5f))
        {
        }
        Vf32 value() const { return limited - 0.5f * bent * core::abs (bent); }

        Vf32 limited, bent;
    };

    template <Variant variant>
    static Vf32 shapeFeedback (Vf32 x)
    {
        if constexpr (variant == Variant::quantize)
        {
            constexpr float rounder = 1.5f * (1 << 23) / 2; // a float of this size has no digits below 1/2
            return (x + rounder) - rounder;
        }
        if constexpr (variant == Variant::flip)
            return ((core::abs (x) >= 0.25f) & (core::abs (x) < 0.5f)) ? -x : x;
        return x;
    }

    template <Variant variant>
    void tick (Vf32 x, Vf32 gain, Vf32 integratorGain, Vf32 taps[5])
    {
        const Vf32 halfGain = 0.5f * gain;
        Saturated last (coefs[inputGain] * x + shapeFeedback<variant> (prediction));
        taps[0] = last.value();

        Vf32 y{};
        for (std::size_t i = 0; i < 4; ++i)
        {
            const Vf32 known = memory[i] * gain; // ready before the last stage is
            y = ((integrator[i] + known) + last.limited * gain) - halfGain * last.bent * core::abs (last.bent);
            last = Saturated (y);
            taps[i + 1] = last.value();
            integrator[i] = y + known + taps[i] * gain;
            memory[i] = integratorGain * (taps[i + 1] - taps[i]) - taps[i + 1];
        }

        const float *in = &coefs[inputCoef], *out = &coefs[outputCoef];
        prediction = (delayed[0] + in[0] * x) + out[0] * y;
        delayed[0] = delayed[1] + in[1] * x + out[1] * y;
        delayed[1] = delayed[2] + in[2] * x + out[2] * y;
        delayed[2] = in[3] * x + out[3] * y;

        for (std::size_t i = 0; i < 4; ++i)
            taps[i] *= coefs[outputGain];
        taps[4] = y * coefs[outputGain];
    }

    float sampleRate = 44100;

    // Modulation stops at 0.15 of the sample rate.
    static constexpr float tangentMax = 0.509525449f; // tan (0.15 pi)
    static constexpr float stageGainMax = tangentMax / (1 + tangentMax);

    Coefs coefs{}, target{}, steps{};

    Vf32 integrator[4]{};
    Vf32 memory[4]{};
    Vf32 prediction{};
    Vf32 delayed[3]{};
};

} // namespace afx::dsp::va
