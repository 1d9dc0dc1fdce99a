#pragma once

#include "dsp/halfband/PolyphasePair.h"

namespace afx::dsp::iir
{

/** Coefficients for four times the sample rate and back. */
struct OversamplerDesign
{
    std::array<double, 3> coef_42; // between 2x and 4x
    std::array<double, 8> coef_21; // between the base rate and 2x

    /** Samples at the base rate that a signal of 1 kHz needs up and down again. */
    double pairDelay (double sample_freq) const;
    /** The same as whole samples, which is what the effects report. */
    int latency (double sample_freq) const;
};

/** The design of most effects. */
const OversamplerDesign& designA();
/** Steeper towards the top of the band. */
const OversamplerDesign& designB();

/** The two half-band stages between a rate and its fourfold. */
template <typename Sample>
class OversamplerStages
{
public:
    explicit OversamplerStages (const OversamplerDesign& = designA());

    void clear_buffers();

protected:
    halfband::PolyphasePair<3, Sample> stage42;
    halfband::PolyphasePair<8, Sample> stage21;
};

/** Raises a signal to four times the sample rate. */
template <typename Sample>
class Upsampler4xSimd : public OversamplerStages<Sample>
{
public:
    using OversamplerStages<Sample>::OversamplerStages;

    /** Reads nbr_spl samples, writes 4 * nbr_spl. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl);
};

/** Brings a signal back from four times the sample rate. */
template <typename Sample>
class Downsampler4xSimd : public OversamplerStages<Sample>
{
public:
    using OversamplerStages<Sample>::OversamplerStages;

    /** Reads 4 * nbr_spl samples, writes nbr_spl. */
    void process_block (Sample dst[], const Sample src[], int nbr_spl);
};

} // namespace afx::dsp::iir
