#pragma once

#include "dsp/dly/RingBufVectorizer.h"

#include <bit>
#include <vector>

namespace afx::dsp::dly
{

/** The samples behind a delay: a ring whose length is a power of two, then a copy of its first samples, so that a few
    neighbours can be read in one go from any place. */
template <typename Sample>
class DelayLineData
{
public:
    /** Makes room to look back `max_delay` samples, of which `tail` can be read in one go. Silences the line. Smaller
        sizes than before allocate nothing. */
    void set_size (int max_delay, int tail = 0)
    {
        tailLength = tail;
        length = static_cast<int> (std::bit_ceil (static_cast<unsigned> (std::max (max_delay, tail) + 1)));
        ring.assign (static_cast<std::size_t> (length + tail), Sample{});
        write = 0;
    }

    void push_sample (Sample x)
    {
        ring[static_cast<std::size_t> (write)] = x;
        if (write < tailLength)
            ring[static_cast<std::size_t> (write + length)] = x;
        write = (write + 1) & (length - 1);
    }

    void write_block (const Sample src[], int nbr_spl)
    {
        RingBufVectorizer<1> runs (length, nbr_spl, { write });
        for (; runs.run() > 0; src += runs.run(), runs.next())
        {
            std::copy_n (src, runs.run(), ring.begin() + runs[0]);
            if (runs[0] < tailLength)
                std::copy_n (src, std::min (runs.run(), tailLength - runs[0]), ring.begin() + length + runs[0]);
        }
        write = runs[0];
    }

    /** The first sample is the one written `delay` samples before the next one to be written. */
    void read_block (Sample dst[], int nbr_spl, int delay) const
    {
        RingBufVectorizer<1> runs (length, nbr_spl, { (write - delay) & (length - 1) });
        for (; runs.run() > 0; dst += runs.run(), runs.next())
            std::copy_n (ring.begin() + runs[0], runs.run(), dst);
    }

    /** The sample written `delay` samples before the next one to be written, and `tail` more after it. */
    const Sample* at (int delay) const { return ring.data() + ((write - delay) & (length - 1)); }

    void clear_buffers()
    {
        std::fill (ring.begin(), ring.end(), Sample{});
        write = 0;
    }

private:
    std::vector<Sample> ring = std::vector<Sample> (1);
    int length = 1;
    int tailLength = 0;
    int write = 0;
};

} // namespace afx::dsp::dly
