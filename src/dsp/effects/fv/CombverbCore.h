#pragma once

#include "dsp/dly/DelayLineData.h"
#include "dsp/mix/Glide.h"

#include "dsp/core/Vf32.h"

#include <array>

namespace afx::pi::fv
{

/** The room: eight combs side by side, then four all-pass filters in a row. Both channels run at once, in lanes 0 and 1
    of their vectors; the combs of the right one are a little longer. */
class CombverbCore
{
public:
    /** Whether the right channel's lines are a little longer, so that the room sounds wider than the sound in it. */
    enum class Tuning
    {
        spread,
        alike
    };

    /** Silences the room. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double, Tuning = Tuning::spread);

    /** How often 44.1 kHz fits into a sample rate, about: times in samples grow by it. */
    static int scaleAt (double sample_freq);

    /** How much of the sound comes back each time, and how much of it stays in the damping. Both glide there during the
        next block. */
    void set_feedback (float gain, float damping);

    void process_block (core::Vf32 buf[], int nbr_spl);

    void clear_buffers();

private:
    /** Two combs for each channel: left, right, left, right. */
    struct Combs
    {
        std::array<int, 4> delays{};
        dsp::dly::DelayLineData<core::Vf32> line;
        core::Vf32 damped{};
    };

    struct AllPass
    {
        int delay = 0;
        dsp::dly::DelayLineData<core::Vf32> line;
    };

    std::array<Combs, 4> combs;
    std::array<AllPass, 4> allPasses;
    dsp::mix::Glide feedback, damping;
};

} // namespace afx::pi::fv
