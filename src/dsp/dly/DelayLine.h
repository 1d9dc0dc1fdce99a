#pragma once

#include "dsp/dly/DelayLineData.h"

namespace afx::dsp::dly
{

enum class Interpolation
{
    hermite, // 4 points
    linear   // cheaper, for oversampled signals
};

/** A delay that can be read between samples and whose length may glide. Delays are in seconds. */
class DelayLine
{
public:
    /** Silences the line. Allocates only when it needs more room than ever before. */
    void set_size (double sample_freq, double max_delay, Interpolation = Interpolation::hermite);

    double get_sample_freq() const { return rate; }
    double get_min_delay_time() const;
    double get_max_delay_time() const { return maxDelay; }

    /** How many samples can be read at this delay before the first of them is written: the block length of a feedback
        loop. */
    int estimate_max_one_shot_proc_w_feedback (double delay) const;

    void write_block (const float src[], int nbr_spl) { data.write_block (src, nbr_spl); }

    /** The delay glides from `dly_beg` towards `dly_end`. Position 0 is the next sample to be written; for a block that
        is already written it's negative. */
    void read_block (float dst[], int nbr_spl, double dly_beg, double dly_end, int pos_in_block) const;

    /** Whole samples, as they were written. The first one lies `delay` samples before the next to be written. */
    void read_block (float dst[], int nbr_spl, int delay) const { data.read_block (dst, nbr_spl, delay); }

    void clear_buffers() { data.clear_buffers(); }

private:
    /** `start` counts samples from the next one to be written. */
    template <typename Interpolator>
    void read (float dst[], int nbr_spl, double start, double speed) const;

    DelayLineData<float> data;
    double rate = 44100;
    double maxDelay = 0;
    Interpolation interpolation = Interpolation::hermite;
};

} // namespace afx::dsp::dly
