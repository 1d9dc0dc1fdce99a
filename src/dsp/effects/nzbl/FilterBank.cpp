/*
 * Splits two channels into eight octave bands with a tree of crossovers, four bands to a vector,
 * and tunes that tree. process_sample() halves the signal at 1000 Hz, then splits both halves
 * twice more side by side in the lanes. Since a crossover shifts the phase of what passes it,
 * every branch also runs through all-pass sections tuned like the crossovers it misses. reset()
 * has to tune the sections before the first sample.
 */
#include "dsp/effects/nzbl/FilterBank.h"

#include "dsp/iir/Bilinear.h"

namespace afx::pi::nzbl
{
namespace
{

dsp::iir::ZEq<float, 3> allPass (float k, float damping)
{
    return dsp::iir::bilinear2<float> ({ 1, -damping, 1 }, { 1, damping, 1 }, k);
}

/** Delay of an all-pass section in samples; w is the frequency in radians a sample. */
double groupDelay (const dsp::iir::ZEq<float, 3>& eq, double w)
{
    const double a1 = eq.a[1], a2 = eq.a[2];
    // Both coefficients at 0 leave a plain delay of two samples, and the formula gives 2 / 1.
    return (2 * (1 - a2 * a2) + 2 * a1 * (1 - a2) * std::cos (w))
           / (1 + a1 * a1 + a2 * a2 + 2 * a1 * (1 + a2) * std::cos (w) + 2 * a2 * std::cos (2 * w));
}

} // namespace

void AllPass::set (std::size_t lane, float k, float damping)
{
    const auto eq = allPass (k, damping);
    // The numerator is the denominator reversed, so these two coefficients describe the whole
    // section.
    a1[lane] = eq.a[1];
    a2[lane] = eq.a[2];
}

void Crossover::set (std::size_t lane, float k)
{
    wide.set (lane, k);
    narrow.set (lane, k, 0.5f);
    // Coefficient of a first-order all-pass that follows `narrow`. At the crossover frequency
    // `wide` yields -1 and this chain j, so half their sum has a magnitude of 0.707.
    a[lane] = (1 - k) / (1 + k);
}

double FilterBank::reset (double sample_freq)
{
    const auto k = [=] (double hz) { return dsp::iir::k_prewarp_fast (static_cast<float> (hz), sample_freq); };
    const auto tune = [&] (auto& section, double lowerHalf, double upperHalf)
    {
        for (std::size_t lane = 0; lane < 4; ++lane)
            section.set (lane, k (lane < 2 ? lowerHalf : upperHalf));
    };
    tune (middle, 1000, 1000);
    tune (quarters, 250, 4000);
    tune (outer, 125, 2000);
    tune (inner, 500, 8000);
    // Crossed over on purpose: the lower lanes get the frequencies that split the upper half, and
    // the other way round.
    tune (otherHalf[0], 4000, 250);
    tune (otherHalf[1], 2000, 125);
    tune (otherHalf[2], 8000, 500);
    tune (outerPhase, 125, 2000);
    tune (innerPhase, 500, 8000);

    double samples = 0;
    // The seven crossover frequencies, as each band passes all of them once. The delay varies with
    // frequency; 700 Hz stands for the whole range.
    for (double hz : { 125, 250, 500, 1000, 2000, 4000, 8000 })
        samples += groupDelay (allPass (k (hz), AllPass::wide), 2 * std::numbers::pi * 700 / sample_freq);
    return samples;
}

FilterBank::Bands FilterBank::process_sample (core::Vf32 x)
{
    const auto half = middle.process_sample (core::Vf32{ x[0], x[1], x[0], x[1] });
    // Lanes 0 and 1 keep the part below 1000 Hz, lanes 2 and 3 the part above.
    core::Vf32 halves{ half.low[0], half.low[1], half.high[2], half.high[3] };
    for (auto& section : otherHalf)
        halves = section.process_sample (halves);

    const auto quarter = quarters.process_sample (halves);
    const auto first = outer.process_sample (innerPhase.process_sample (quarter.low));
    const auto second = inner.process_sample (outerPhase.process_sample (quarter.high));
    // Entry g holds bands g and g + 4: first.low has the band below 125 Hz and the one from 1000
    // to 2000 Hz.
    return { first.low, first.high, second.low, second.high };
}

void FilterBank::clear_buffers()
{
    for (auto* crossover : { &middle, &quarters, &outer, &inner })
        crossover->clear_buffers();
    for (auto* section : { &otherHalf[0], &otherHalf[1], &otherHalf[2], &outerPhase, &innerPhase })
        section->clear_buffers();
}

} // namespace afx::pi::nzbl
