#include "dsp/iir/Oversampling.h"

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
    for (std::size_t i = 0; i < coefs.size(); i += 2)
        delay += 2 * (1 - coefs[i] * coefs[i]) / (1 + coefs[i] * coefs[i] + 2 * coefs[i] * c);
    return delay;
}

} // namespace

double OversamplerDesign::pairDelay (double sample_freq) const
{
    const double w = 2 * std::numbers::pi * 1000 / sample_freq;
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

Upsampler4xSimd::Upsampler4xSimd (const OversamplerDesign& design)
{
    stage42.set_coefs (design.coef_42);
    stage21.set_coefs (design.coef_21);
}

void Upsampler4xSimd::process_block (float dst[], const float src[], int nbr_spl)
{
    auto s = *this; // a copy that `dst` can't overlap stays in registers
    for (int i = 0; i < nbr_spl; ++i)
    {
        std::array twice{ src[i], src[i] };
        s.stage21.process (twice);
        for (float x : twice)
        {
            std::array pair{ x, x };
            s.stage42.process (pair);
            *dst++ = pair[0];
            *dst++ = pair[1];
        }
    }
    *this = s;
}

void Upsampler4xSimd::clear_buffers()
{
    stage42.clear_buffers();
    stage21.clear_buffers();
}

Downsampler4xSimd::Downsampler4xSimd (const OversamplerDesign& design)
{
    stage42.set_coefs (design.coef_42);
    stage21.set_coefs (design.coef_21);
}

void Downsampler4xSimd::process_block (float dst[], const float src[], int nbr_spl)
{
    auto s = *this;
    const auto half = [] (auto& stage, float earlier, float later)
    {
        std::array branches{ later, earlier };
        stage.process (branches);
        return 0.5f * (branches[0] + branches[1]);
    };
    for (int i = 0; i < nbr_spl; ++i, src += 4)
    {
        const float earlier = half (s.stage42, src[0], src[1]);
        const float later = half (s.stage42, src[2], src[3]);
        dst[i] = half (s.stage21, earlier, later);
    }
    *this = s;
}

void Downsampler4xSimd::clear_buffers()
{
    stage42.clear_buffers();
    stage21.clear_buffers();
}

} // namespace afx::dsp::iir
