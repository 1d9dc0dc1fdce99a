#pragma once

#include "dsp/dly/DelayLineData.h"
#include "dsp/resamp/Interpolators.h"

namespace afx::dsp::dly
{

/** A delay line that is emptied in no time, however long it is: what was written before reads as silence. */
template <typename Sample>
class ForgettingLine
{
public:
    /** Makes room to look back `max_delay` samples. Silences the line. */
    void set_size (int max_delay)
    {
        longest = max_delay + neighbours;
        data.set_size (longest, neighbours);
        clear_buffers();
    }

    void push_sample (Sample x)
    {
        data.push_sample (x);
        known = std::min (known + 1, longest);
    }

    /** The sample written `delay` samples before the next one to be written. */
    Sample at (int delay) const { return delay <= known ? *data.at (delay) : Sample{}; }

    /** The same for a delay between two samples, from 2 on. */
    Sample between (double delay) const
    {
        const auto whole = static_cast<int> (delay);
        const auto before = static_cast<double> (whole) == delay ? whole : whole + 1;
        const auto fraction = static_cast<float> (before - delay);
        if (before < known)
            return resamp::InterpolatorHermite43::process_sample (data.at (before + 1), fraction);

        const Sample points[]{ at (before + 1), at (before), at (before - 1), at (before - 2) };
        return resamp::InterpolatorHermite43::process_sample (points, fraction);
    }

    void clear_buffers() { known = 0; }

private:
    static constexpr int neighbours = 3; // read in one go with a sample

    DelayLineData<Sample> data;
    int longest = 0;
    int known = 0; // samples since the line was emptied, up to the longest delay
};

} // namespace afx::dsp::dly
