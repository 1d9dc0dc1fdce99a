#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/halfband/HalfBandDesigner.h"

#include <array>

namespace halfband
{

/** Turns a signal into two with equal level, the first a quarter period ahead of the second over almost the whole band.
    A narrower transition brings the quarter period closer to both ends of the band and needs more coefficients; their
    number is a multiple of 4. */
template <std::size_t size>
class PhaseHalfPi
{
    static_assert (size % 4 == 0, "the signs of the sections cancel in pairs");

public:
    explicit PhaseHalfPi (double transition)
    {
        std::array<double, size> design;
        HalfBandDesigner::compute_coefs_spec_order_tbw (design, transition);
        for (std::size_t i = 0; i < size; ++i)
            coefs[i / 4][i % 4] = static_cast<float> (design[i]);
    }

    /** Both outputs come two samples late. */
    void process_sample (float& out_0, float& out_1, float input)
    {
        // Each output passes two chains of sections, one after the other with two samples between them, so that a
        // vector runs all four chains at once. Every section looks two samples back: even and odd ones never meet.
        auto& memory = memories[phase];
        core::Vf32 x{ input, previous, memory[stages][0], memory[stages][1] };
        for (std::size_t i = 0; i < stages; ++i)
        {
            const core::Vf32 y = coefs[i] * (x + memory[i + 1]) - memory[i];
            memory[i] = x;
            x = y;
        }
        memory[stages] = x;

        out_0 = x[2];
        out_1 = x[3];
        previous = input;
        phase = 1 - phase;
    }

    void clear_buffers()
    {
        memories = {};
        previous = 0;
        phase = 0;
    }

private:
    static constexpr std::size_t stages = size / 4;

    std::array<core::Vf32, stages> coefs{};
    std::array<std::array<core::Vf32, stages + 1>, 2> memories{}; // the last input of each stage, then the last output
    float previous = 0;
    std::size_t phase = 0;
};

} // namespace halfband
