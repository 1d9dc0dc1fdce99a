#pragma once

#include "dsp/core/FastMath.h"
#include "dsp/core/Vf32.h"
#include "dsp/dyn/EnvFollower.h"

namespace afx::pi::dist3
{

/** The power supply of an amplifier for two channels: its rails ripple with the mains, sag under load and clip the
    signal. Each channel has a supply of its own. */
class Psu
{
public:
    /** The signal can take what a mains half-wave of the amplitude 1 / `load` delivers. */
    void update (double sample_freq, double mainsHz, float load)
    {
        amplitude = 1 / load;
        phaseStep = static_cast<std::uint32_t> (std::llround (mainsHz / sample_freq * 4294967296.0));
        smoothing = dsp::dyn::smoothingCoef (0.00006, sample_freq);
        drain = static_cast<float> (1 - std::exp2 (-2 * mainsHz / sample_freq)); // to one half in half a period
    }

    core::Vf32 process_sample (core::Vf32 x)
    {
        using core::Vf32;

        const float source = std::abs (core::fastSine (static_cast<float> (phase) / 4294967296.0f)) * amplitude;
        phase += phaseStep;

        // In the lanes: both channels at the positive rails, then at the negative ones.
        const Vf32 wanted{ x[0], x[1], -x[0], -x[1] };
        const auto charging = source > rail;
        const Vf32 filtered = stage + (source - stage) * smoothing;
        const Vf32 level = charging ? rail + (filtered - rail) * smoothing : rail;
        const Vf32 clipped = softClip (wanted, level);

        const Vf32 drained = level - core::max (clipped, Vf32{}) * drain;
        rail = charging ? level : drained;
        stage = charging ? filtered : clipped > 0.0f ? drained : stage;

        return Vf32{ x[0] > 0 ? clipped[0] : -clipped[2], x[1] > 0 ? clipped[1] : -clipped[3] };
    }

    void clear_buffers()
    {
        stage = rail = core::Vf32{};
        phase = 0;
    }

private:
    /** Straight up to 3/4 of the level, level from 5/4 of it on. */
    static core::Vf32 softClip (core::Vf32 x, core::Vf32 level)
    {
        const core::Vf32 missing = 1.25f * level - x;
        const core::Vf32 knee = level - missing * missing / level;
        return x <= 0.75f * level ? x : missing <= 0.0f ? level : knee;
    }

    float amplitude = 1;
    std::uint32_t phase = 0, phaseStep = 0; // of the mains; a full turn is 2^32
    float smoothing = 1;                    // while the source charges the rail
    float drain = 0;                        // what a unit of signal takes from the rail
    core::Vf32 stage{}, rail{};
};

} // namespace afx::pi::dist3
