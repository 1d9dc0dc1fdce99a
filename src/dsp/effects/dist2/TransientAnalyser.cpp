/*
 * Measures attack and decay with four envelopes that run side by side in the lanes of one vector.
 * Each follows the peaks, is smoothed once more, and is then compared with its neighbour.
 */
#include "dsp/effects/dist2/TransientAnalyser.h"

#include "dsp/core/FastMath.h"
#include "dsp/dyn/EnvFollower.h"

#include <cmath>

namespace afx::pi::dist2
{

using core::Vf32;

void TransientAnalyser::set_sample_freq (double sample_freq)
{
    trebleBoost.set_z_eq (dsp::iir::bilinear1 ({ 0.125f, 3 }, { 1, 1 }, dsp::iir::k_prewarp (2000, sample_freq)));

    const auto coef = [=] (double seconds) { return dsp::dyn::smoothingCoef (seconds, sample_freq); };
    // Lanes 0 and 1 differ only in attack time, lanes 2 and 3 only in release time, so each ratio
    // shows one of the two.
    attackCoefs = Vf32{ coef (0.0001), coef (0.015), coef (0.004), coef (0.004) };
    releaseCoefs = Vf32{ coef (0.015), coef (0.015), coef (0.15), coef (0.45) };
    holdSamples = static_cast<float> (std::rint (0.01 * sample_freq)); // half a period of 50 Hz
}

void TransientAnalyser::process_block (float attack[], float sustain[], const Vf32 src[], int nbr_spl)
{
    constexpr float silence = 1e-18f; // keeps the ratio of two silences finite
    const auto octaves = [] (float a, float b)
    { return std::max (0.0f, core::fastLog2 ((a + silence) / (b + silence))); };

    for (int i = 0; i < nbr_spl; ++i)
    {
        const Vf32 x = core::abs (trebleBoost.process_sample (src[i]));
        const Vf32 way = (x[0] + x[1]) * 0.5f - peak;
        const auto rising = way >= 0.0f;
        // Uses held before it is renewed below. At 44100 Hz a peak stands still for 441 samples
        // before it falls.
        peak += way * (rising ? attackCoefs : held == 0.0f ? releaseCoefs : Vf32{});
        held = rising ? Vf32{} + holdSamples : core::max (held - 1, Vf32{});
        smooth += (peak - smooth) * (peak < smooth ? releaseCoefs : attackCoefs);

        // A fast envelope of 0.4 over a slow one of 0.1 gives 2 octaves; a lower one gives 0.
        attack[i] = octaves (smooth[0], smooth[1]);
        sustain[i] = octaves (smooth[3], smooth[2]);
    }
}

void TransientAnalyser::clear_buffers()
{
    trebleBoost.clear_buffers();
    peak = smooth = held = Vf32{};
}

} // namespace afx::pi::dist2
