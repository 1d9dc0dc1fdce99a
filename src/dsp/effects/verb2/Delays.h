#pragma once

#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/dly/DelayLine.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Mix.h"

#include <cmath>

/** The delays of the plate. They work in place, on blocks of at most piapi::maxBlock samples. */
namespace afx::pi::verb2
{

/** Where a delay stands at both ends of a block, in seconds. */
struct Way
{
    double start, end;
};

/** All-pass around a delay that may move. Where its way doesn't go on from the last one, the old way fades out. */
class DelayAllPass
{
public:
    void set_size (double sample_freq, double maxDelay) { line.set_size (sample_freq, maxDelay); }
    void set_coef (float newCoef) { coef.end = newCoef; }

    /** The way keeps at least `nbr_spl` samples and get_min_delay_time. */
    void process_block (float buf[], int nbr_spl, const Way& way)
    {
        float delayed[piapi::maxBlock], stored[piapi::maxBlock];
        line.read_block (delayed, nbr_spl, way.start, way.end, 0);
        constexpr double gap = 1e-9; // more than rounding
        if (std::abs (way.start - last) > gap)
        {
            float old[piapi::maxBlock];
            line.read_block (old, nbr_spl, last, last, 0);
            dsp::mix::copy_xfade_2_1_vlrauto (delayed, old, delayed, nbr_spl, { 0, 1 });
        }
        last = way.end;

        dsp::mix::ramp (nbr_spl, coef,
                        [&] (int i, float c)
                        {
                            stored[i] = buf[i] - c * delayed[i];
                            buf[i] = delayed[i] + c * stored[i];
                        });
        coef.arrive();
        line.write_block (stored, nbr_spl);
    }

    const dsp::dly::DelayLine& memory() const { return line; }

    void clear_buffers()
    {
        line.clear_buffers();
        coef.arrive();
    }

private:
    dsp::dly::DelayLine line;
    double last = 0;
    dsp::mix::Glide coef;
};

/** Whole samples. A new length fades in during a block. */
class Delay
{
public:
    void set_size (int maxDelay) { line.set_size (maxDelay + piapi::maxBlock); }
    void set_length (int samples) { length = samples; }

    void process_block (float buf[], int nbr_spl)
    {
        line.write_block (buf, nbr_spl);
        line.read_block (buf, nbr_spl, nbr_spl + length);
        if (lastLength == length)
            return;

        float old[piapi::maxBlock];
        line.read_block (old, nbr_spl, nbr_spl + lastLength);
        dsp::mix::copy_xfade_2_1_vlrauto (buf, old, buf, nbr_spl, { 0, 1 });
        lastLength = length;
    }

    const dsp::dly::DelayLineData<float>& memory() const { return line; }

    void clear_buffers()
    {
        line.clear_buffers();
        lastLength = length;
    }

private:
    dsp::dly::DelayLineData<float> line;
    int length = 0, lastLength = 0;
};

} // namespace afx::pi::verb2
