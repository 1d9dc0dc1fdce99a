#pragma once

#include "dsp/halfband/HalfBandDesigner.h"
#include "dsp/halfband/PolyphasePair.h"

namespace halfband
{

/** Turns a signal into two with equal level, the first a quarter period ahead of the second over almost the whole band.
    A narrower transition brings the quarter period closer to both ends of the band and needs more coefficients; their
    number is a multiple of 4. */
template <std::size_t size, typename Sample = float>
class PhaseHalfPi
{
    static_assert (size % 4 == 0, "the signs of the sections cancel in pairs");

public:
    explicit PhaseHalfPi (double transition)
    {
        std::array<double, size> coefs;
        HalfBandDesigner::compute_coefs_spec_order_tbw (coefs, transition);
        for (double& coef : coefs)
            coef = -coef; // mirrors the half-band filter's poles to the imaginary axis
        for (auto& set : sets)
            set.set_coefs (coefs);
    }

    /** Both outputs come two samples late, so that a feedback loop can use them. */
    void process_sample (Sample& out_0, Sample& out_1, Sample input)
    {
        auto& held = delay[phase];
        out_0 = held[0];
        out_1 = held[1];
        held = { input, previous };
        sets[phase].process (held);
        previous = input;
        phase = 1 - phase;
    }

    void clear_buffers()
    {
        for (auto& set : sets)
            set.clear_buffers();
        delay = {};
        previous = Sample{};
        phase = 0;
    }

private:
    std::array<PolyphasePair<size, Sample>, 2> sets; // for even and odd samples
    std::array<std::array<Sample, 2>, 2> delay{};
    Sample previous{};
    std::size_t phase = 0;
};

} // namespace halfband
