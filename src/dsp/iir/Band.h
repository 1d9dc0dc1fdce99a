#pragma once

#include "dsp/iir/OnePole.h"

#include <algorithm>

namespace afx::dsp::iir
{

/** A first-order low cut and high cut. Passes its input through until it gets its corners. */
template <typename Sample>
class Band
{
public:
    /** Passes what lies between the corners. They are given relative to the sample rate. */
    void set_pass (double low, double high) { set (low, high, false); }

    /** Passes what lies outside them: the high corner is the lower one. */
    void set_gap (double low, double high) { set (low, high, true); }

    void set_through()
    {
        constexpr ZEq<float, 2> through{ { 1, 0 }, { 1, 0 } };
        highPass.set_z_eq (through);
        lowPass.set_z_eq (through);
        isGap = false;
    }

    /** Works in place. */
    void process_block (Sample buf[], int nbr_spl)
    {
        core::eachSample (*this, buf, buf, nbr_spl,
                          [gap = isGap] (Band& band, Sample x)
                          {
                              const Sample below = band.lowPass.process_sample (x);
                              return gap ? below + band.highPass.process_sample (x)
                                         : band.highPass.process_sample (below);
                          });
    }

    void clear_buffers()
    {
        highPass.clear_buffers();
        lowPass.clear_buffers();
    }

private:
    void set (double low, double high, bool gap)
    {
        constexpr double highest = 0.4999; // beyond it there is no corner
        highPass.set_z_eq (onePoleHighPass (static_cast<float> (k_prewarp (std::min (low, highest)))));
        lowPass.set_z_eq (onePoleLowPass (static_cast<float> (k_prewarp (std::min (high, highest)))));
        isGap = gap;
    }

    OnePole<Sample> highPass, lowPass;
    bool isGap = false;
};

} // namespace afx::dsp::iir
