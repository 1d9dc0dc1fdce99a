#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/dyn/EnvFollower.h"
#include "dsp/mix/Mix.h"

#include <cmath>
#include <optional>

namespace afx::pi::cdsp
{

/** Turns a distorted signal down to the loudness of the sound it was made of. The lanes are the channels. */
class Density
{
public:
    struct Settings
    {
        float density = 1; // 1 leaves the level alone, 0 turns it down all the way
        float floor = 0;   // but not below this level
        float gate = 0;    // below this level of the input the output fades out
    };

    void set_sample_freq (double freq)
    {
        for (auto* follower : { &input, &output })
            follower->set_times (freq, 0.001, 0.05);
    }

    void update (const Settings& changed) { settings = changed; }

    void read_input (const core::Vf32 signal[], int nbr_spl)
    {
        if (active())
            follow (input, signal, nbr_spl);
    }

    void process_output (core::Vf32 signal[], int nbr_spl)
    {
        float newGain = 1;
        if (active())
        {
            follow (output, signal, nbr_spl);
            newGain = computeGain();
        }
        dsp::mix::scale_1_vlrauto (signal, nbr_spl, { gain.value_or (newGain), newGain });
        gain = newGain;
    }

    void clear_buffers()
    {
        input.clear_buffers();
        output.clear_buffers();
        gain.reset();
    }

private:
    bool active() const { return settings.density < 1 || settings.gate > 0; }

    static void follow (dsp::dyn::EnvFollower& follower, const core::Vf32 signal[], int nbr_spl)
    {
        constexpr float silence = 1e-30f; // keeps the ratio of two silences finite
        for (int i = 0; i < nbr_spl; ++i)
        {
            const core::Vf32 power = signal[i] * signal[i];
            follower.process_sample ((power[0] + power[1] + silence) * 0.5f);
        }
    }

    float computeGain() const
    {
        const float levelIn = std::sqrt (input.get_level()), levelOut = std::sqrt (output.get_level());
        float x = std::pow (std::min (1.0f, std::max (settings.floor, levelIn) / levelOut), 1 - settings.density);
        if (settings.gate > levelIn)
            x *= std::pow (levelIn / settings.gate, 8.0f);
        return std::min (2 / levelOut, x);
    }

    Settings settings;
    dsp::dyn::EnvFollower input, output; // mean squares
    std::optional<float> gain;           // at the end of the last block
};

} // namespace afx::pi::cdsp
