#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/dyn/EnvFollower.h"

#include <cmath>

namespace afx::pi::cdsp
{

/** Turns a distorted signal down to the loudness of the sound it was made of. Takes up to two channels in lanes. */
class Density
{
public:
    void set_sample_freq (double freq)
    {
        for (auto* follower : { &input, &output })
            follower->set_times (freq, 0.001, 0.05);
    }

    void follow_input (const core::Vf32 signal[], int nbr_spl, std::size_t channels)
    {
        follow (input, signal, nbr_spl, channels);
    }
    void follow_output (const core::Vf32 signal[], int nbr_spl, std::size_t channels)
    {
        follow (output, signal, nbr_spl, channels);
    }

    /** What the output has to be multiplied with. A density of 1 leaves its level alone, 0 turns it down all the way,
        but not below the level `floor`. An input below the level `gate` is faded out. */
    float get_gain (float density, float floor, float gate = 0) const
    {
        const float levelIn = std::sqrt (input.get_level()), levelOut = std::sqrt (output.get_level());
        float gain = std::pow (std::min (1.0f, std::max (floor, levelIn) / levelOut), 1 - density);
        if (gate > levelIn)
            gain *= std::pow (levelIn / gate, 8.0f);
        return std::min (2 / levelOut, gain);
    }

    void clear_buffers()
    {
        input.clear_buffers();
        output.clear_buffers();
    }

private:
    static void follow (dsp::dyn::EnvFollower& follower, const core::Vf32 signal[], int nbr_spl, std::size_t channels)
    {
        constexpr float silence = 1e-30f; // keeps the ratio of two silences finite
        const float scale = 1 / static_cast<float> (channels);
        for (int i = 0; i < nbr_spl; ++i)
        {
            const core::Vf32 power = signal[i] * signal[i];
            follower.process_sample ((power[0] + power[1] + silence) * scale);
        }
    }

    dsp::dyn::EnvFollower input, output;
};

} // namespace afx::pi::cdsp
