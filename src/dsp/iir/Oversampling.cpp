/*
 * Raises a signal to four times its sample rate and brings it back through two half-band stages,
 * and works out the delay of that round trip. A design holds the coefficients; each up- or
 * downsampler loads them when constructed and carries its filter state from block to block. Going
 * up, `stage21` runs once and `stage42` twice per input sample; going down, `stage42` runs twice
 * and `stage21` last.
 */
#include "dsp/iir/Oversampling.h"

#include "dsp/core/Vf32.h"
#include "dsp/halfband/HalfBandDesigner.h"

#include <cmath>
#include <numbers>
#include <span>

namespace afx::dsp::iir
{
namespace
{

OversamplerDesign makeDesign (double transition42, double transition21)
{
    OversamplerDesign design;
    halfband::HalfBandDesigner::compute_coefs_spec_order_tbw (design.coef_42, transition42);
    halfband::HalfBandDesigner::compute_coefs_spec_order_tbw (design.coef_21, transition21);
    return design;
}

/** Delay of the chain with even indices, in samples of the lower rate; c is the cosine of twice the frequency. */
double groupDelay (std::span<const double> coefs, double c)
{
    double delay = 0;
    // Each coefficient stands for an all-pass section. A coefficient of 0 gives 2, a plain delay
    // of two samples; 0.5 with c = 1 gives 1.5 / 2.25, about 0.67.
    for (std::size_t i = 0; i < coefs.size(); i += 2)
        delay += 2 * (1 - coefs[i] * coefs[i]) / (1 + coefs[i] * coefs[i] + 2 * coefs[i] * c);
    return delay;
}

} // namespace

double OversamplerDesign::pairDelay (double sample_freq) const
{
    const double w = 2 * std::numbers::pi * 1000 / sample_freq;
    // 0.25 and 0.5 turn delays counted at four times and twice the base rate into base-rate
    // samples; the leading 2 covers both directions.
    return 2 * (0.25 * groupDelay (coef_42, std::cos (0.5 * w)) + 0.5 * groupDelay (coef_21, std::cos (w)));
}

int OversamplerDesign::latency (double sample_freq) const
{
    return static_cast<int> (std::lrint (pairDelay (sample_freq)));
}

const OversamplerDesign& designA()
{
    static const auto design = makeDesign (0.225513, 0.0159287);
    return design;
}

const OversamplerDesign& designB()
{
    static const auto design = makeDesign (0.255, 0.01);
    return design;
}

template <typename Sample>
OversamplerStages<Sample>::OversamplerStages (const OversamplerDesign& design)
{
    stage42.set_coefs (design.coef_42);
    stage21.set_coefs (design.coef_21);
}

template <typename Sample>
void OversamplerStages<Sample>::clear_buffers()
{
    stage42.clear_buffers();
    stage21.clear_buffers();
}

// `dst` must not start at `src`: four samples are written for each one read, so input still to
// come would be overwritten.
template <typename Sample>
void Upsampler4xSimd<Sample>::process_block (Sample dst[], const Sample src[], int nbr_spl)
{
    auto s = *this; // a copy that `dst` can't overlap stays in registers
    for (int i = 0; i < nbr_spl; ++i)
    {
        std::array<Sample, 2> twice{ src[i], src[i] };
        s.stage21.process (twice);
        for (const Sample& x : twice)
        {
            std::array<Sample, 2> pair{ x, x };
            s.stage42.process (pair);
            *dst++ = pair[0];
            *dst++ = pair[1];
        }
    }
    *this = s;
}

template <typename Sample>
void Downsampler4xSimd<Sample>::process_block (Sample dst[], const Sample src[], int nbr_spl)
{
    const auto half = [] (auto& stage, Sample earlier, Sample later) -> Sample
    {
        // The second branch gets the older sample, which supplies the offset of one sample between
        // the halves of the filter.
        std::array<Sample, 2> branches{ later, earlier };
        stage.process (branches);
        return 0.5f * (branches[0] + branches[1]);
    };

    auto s = *this;
    for (int i = 0; i < nbr_spl; ++i, src += 4)
    {
        const Sample earlier = half (s.stage42, src[0], src[1]);
        const Sample later = half (s.stage42, src[2], src[3]);
        dst[i] = half (s.stage21, earlier, later);
    }
    *this = s;
}

// The member templates are defined here and not in the header, so another sample type needs its
// own instantiations to link.
template class OversamplerStages<float>;
template class OversamplerStages<core::Vf32>;
template class Upsampler4xSimd<float>;
template class Upsampler4xSimd<core::Vf32>;
template class Downsampler4xSimd<float>;
template class Downsampler4xSimd<core::Vf32>;

} // namespace afx::dsp::iir
