/*
 * Runs one distortion stage: filter, bias, drive, shape, make up, filter. The bias follows the
 * loudness, taken from the high-passed signal. reset must come before update, which computes its
 * filters from the stored rate.
 */
#include "dsp/effects/dist2/DistoStage.h"

#include "dsp/afx/pi/cdsp/Drive.h"
#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::dist2
{

using core::Vf32;

double DistoStage::reset (double sample_freq)
{
    constexpr float envelopeHz = 500;

    rate = sample_freq;
    envelopeFilter.set_freq (dsp::iir::k_prewarp_fast (envelopeHz, rate));
    // The shaper runs inside the oversampled part.
    shaper.set_sample_freq (4 * sample_freq);
    return dsp::iir::designA().pairDelay (sample_freq);
}

void DistoStage::update (const Settings& changed)
{
    settings = changed;
    highPass.set_freq (dsp::iir::k_prewarp_fast (settings.highPassHz, rate));
    lowPass.set_freq (dsp::iir::k_prewarp_fast (settings.lowPassHz, rate));
    shaper.set_type (settings.type);
}

void DistoStage::process_block (Vf32 dst[], const Vf32 src[], int nbr_spl)
{
    Vf32 envelope[piapi::maxBlock];

    // Only this step reads src; the rest works on dst, which is why both may be the same.
    highPass.process_block (dst, src, nbr_spl);
    std::transform (dst, dst + nbr_spl, envelope, [] (Vf32 x) { return core::abs (x); });
    envelopeFilter.process_block (envelope, envelope, nbr_spl);
    // At a bias of 0.5 the whole envelope is added, at a negative one it is subtracted.
    dsp::mix::mix_1_1_vlrauto (dst, envelope, nbr_spl, 2 * settings.bias);
    dsp::mix::scale_1_vlrauto (dst, nbr_spl, cdsp::headroom * settings.gain);

    oversampled.process_block (dst, nbr_spl,
                               [this] (Vf32 raised[], int count) { shaper.process_block (raised, count); });

    dsp::mix::scale_1_vlrauto (dst, nbr_spl, settings.gain.through (cdsp::makeUpGain));
    lowPass.process_block (dst, dst, nbr_spl);
}

void DistoStage::clear_buffers()
{
    highPass.clear_buffers();
    lowPass.clear_buffers();
    envelopeFilter.clear_buffers();
    oversampled.clear_buffers();
    shaper.clear_buffers();
}

} // namespace afx::pi::dist2
