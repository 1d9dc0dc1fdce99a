#pragma once

#include "dsp/core/Vf32.h"

#include <array>

namespace afx::pi::nzbl
{

/** Second-order all-pass filter with a frequency and a damping of its own in each lane. */
class AllPass
{
public:
    static constexpr float wide = 1.5f; // damping that a crossover leaves on its sum

    /** Takes the frequency constant of iir/Bilinear.h. */
    void set (std::size_t lane, float k, float damping = wide);

    core::Vf32 process_sample (core::Vf32 x)
    {
        const core::Vf32 y = a2 * (x - y2) + a1 * (x1 - y1) + x2;
        x2 = x1, x1 = x;
        y2 = y1, y1 = y;
        return y;
    }

    void clear_buffers() { x1 = x2 = y1 = y2 = core::Vf32{}; }

private:
    core::Vf32 a1{}, a2{};
    core::Vf32 x1{}, x2{}, y1{}, y2{};
};

/** Splits each lane at a frequency of its own. Both outputs are 3 dB down there, and their sum is an all-pass filter of
    the input. */
class Crossover
{
public:
    struct Outputs
    {
        core::Vf32 low, high;
    };

    void set (std::size_t lane, float k);

    Outputs process_sample (core::Vf32 x)
    {
        const core::Vf32 second = wide.process_sample (x), inner = narrow.process_sample (x);
        const core::Vf32 third = a * (inner - third1) + inner1;
        inner1 = inner;
        third1 = third;
        return { 0.5f * (second + third), 0.5f * (second - third) };
    }

    void clear_buffers()
    {
        wide.clear_buffers();
        narrow.clear_buffers();
        inner1 = third1 = core::Vf32{};
    }

private:
    AllPass wide, narrow;
    core::Vf32 a{};
    core::Vf32 inner1{}, third1{};
};

/** Splits two channels into eight bands, an octave each between 125 and 8000 Hz. All bands together are an all-pass
    filter of the input. */
class FilterBank
{
public:
    static constexpr int bandCount = 8;

    /** Four bands below 1000 Hz in lanes 0 and 1, one for each channel, and the four above in lanes 2 and 3. */
    using Bands = std::array<core::Vf32, bandCount / 2>;

    static constexpr std::size_t lane (int band, std::size_t channel)
    {
        return (band < bandCount / 2 ? 0 : 2) + channel;
    }

    /** Returns the delay in samples. */
    double reset (double sample_freq);

    /** Takes a channel in each of the first two lanes. */
    Bands process_sample (core::Vf32 x);

    void clear_buffers();

private:
    Crossover middle;                 // at 1000 Hz
    Crossover quarters;               // at 250 and 4000 Hz
    Crossover outer;                  // at 125 and 2000 Hz
    Crossover inner;                  // at 500 and 8000 Hz
    std::array<AllPass, 3> otherHalf; // the phase that the other half gets from its three crossovers
    AllPass outerPhase, innerPhase;   // the same for the other quarter
};

} // namespace afx::pi::nzbl
