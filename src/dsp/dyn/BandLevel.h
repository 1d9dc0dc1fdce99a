#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/dyn/EnvFollower.h"

#include <numbers>

namespace afx::dsp::dyn
{

/** Follows the mean square of a frequency band, a block at a time. Each lane is a band of its own. */
class BandLevel
{
public:
    /** The lower the band reaches, the longer it takes to tell its level. */
    void set_band (std::size_t lane, double sample_freq, double lowestHz)
    {
        const double seconds = 8 / (std::numbers::pi * lowestHz);
        attackCoef[lane] = smoothingCoef (std::max (0.005, seconds), sample_freq);
        releaseCoef[lane] = smoothingCoef (std::max (0.05, seconds), sample_freq);
    }

    /** Returns the level at the end of the block. */
    core::Vf32 process_block (const core::Vf32 band[], int nbr_spl)
    {
        core::Vf32 sum{};
        for (int i = 0; i < nbr_spl; ++i)
            sum += band[i] * band[i];

        const core::Vf32 way = sum / static_cast<float> (nbr_spl) - level;
        core::Vf32 stays = core::Vf32{} + 1; // of the way, after all samples
        core::Vf32 power = 1 - (way >= 0 ? attackCoef : releaseCoef);
        for (int n = nbr_spl; n > 0; n >>= 1, power *= power)
            if (n & 1)
                stays *= power;
        return level += way * (1 - stays);
    }

    void clear_buffers() { level = core::Vf32{}; }

private:
    core::Vf32 attackCoef{}, releaseCoef{};
    core::Vf32 level{};
};

/** How much of a band is noise, from its mean square: all of it up to the threshold, nothing from 26 dB above. */
inline core::Vf32 noiseShare (core::Vf32 meanSquare, core::Vf32 threshold)
{
    constexpr float ratio = 20;       // between the two ends
    constexpr float silence = 1e-30f; // without a threshold there is no noise, not even in silence
    const core::Vf32 closeness =
        threshold / core::max (core::max (core::sqrt (meanSquare), threshold), core::Vf32{} + silence);
    return core::max ((closeness * ratio - 1) / (ratio - 1), core::Vf32{});
}

} // namespace afx::dsp::dyn
