#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/iir/OnePole.h"

namespace afx::pi::dist2
{

/** Tells how much a sound is in its attack and how much in its decay, both in octaves of level. It compares a fast
    envelope with a slow one, and a long one with a short one. */
class TransientAnalyser
{
public:
    void set_sample_freq (double);

    void process_block (float attack[], float sustain[], const core::Vf32 src[], int nbr_spl);

    void clear_buffers();

private:
    dsp::iir::OnePole<core::Vf32> trebleBoost;

    // One envelope in each lane.
    core::Vf32 attackCoefs{}, releaseCoefs{};
    core::Vf32 peak{}, smooth{};
    core::Vf32 held{}; // samples until the peak may fall
    float holdSamples = 0;
};

} // namespace afx::pi::dist2
