/*
 * Reads a block at a delay that glides evenly from one time to another. Times in seconds become a
 * start position and a speed in samples, where negative positions lie in the past; `read` then
 * interpolates at each position, with a faster path for a delay that doesn't move. The limits on
 * delay and block length follow from how far the chosen interpolator reaches ahead, so `set_size`
 * has to come first.
 */
#include "dsp/dly/DelayLine.h"

#include "dsp/resamp/Interpolators.h"

#include <cmath>
#include <cstdint>

namespace afx::dsp::dly
{
namespace
{

using resamp::InterpolatorHermite43;
using resamp::InterpolatorLerp;

/** Samples that an interpolator needs from its point on. */
int reach (Interpolation interpolation)
{
    return interpolation == Interpolation::hermite
               ? InterpolatorHermite43::impulseLength - InterpolatorHermite43::groupDelay
               : InterpolatorLerp::impulseLength - InterpolatorLerp::groupDelay;
}

} // namespace

void DelayLine::set_size (double sample_freq, double max_delay, Interpolation interpolationToUse)
{
    rate = sample_freq;
    maxDelay = max_delay;
    interpolation = interpolationToUse;

    constexpr int margin = InterpolatorHermite43::impulseLength;
    data.set_size (static_cast<int> (std::ceil (maxDelay * rate)) + margin, margin);
}

double DelayLine::get_min_delay_time() const { return (reach (interpolation) + 1) / rate; }

int DelayLine::estimate_max_one_shot_proc_w_feedback (double delay) const
{
    // With feedback, a block can't read what it has yet to write, so the delay less the
    // interpolator's reach bounds its length.
    return static_cast<int> (std::floor (delay * rate - reach (interpolation)));
}

void DelayLine::read_block (float dst[], int nbr_spl, double dly_beg, double dly_end, int pos_in_block) const
{
    const double start = pos_in_block - dly_beg * rate;
    // At 48000 Hz, a delay that shrinks from 0.01 to 0.009 s over 480 samples gives 1 + 48 / 480 =
    // 1.1. Equal delays give exactly 1, which `read` tests for.
    const double speed = 1 + (dly_beg - dly_end) * rate / nbr_spl;
    if (interpolation == Interpolation::hermite)
        read<InterpolatorHermite43> (dst, nbr_spl, start, speed);
    else
        read<InterpolatorLerp> (dst, nbr_spl, start, speed);
}

template <typename Interpolator>
void DelayLine::read (float dst[], int nbr_spl, double start, double speed) const
{
    constexpr double one = 4294967296.0; // the lower 32 bits are the fraction: no rounding adds up
    auto position = static_cast<std::int64_t> ((start - Interpolator::groupDelay) * one);
    const auto step = static_cast<std::int64_t> (speed * one);
    // The shift rounds down, also below 0: position -480.25 gives delay 481 and fraction 0.75, so
    // the fraction always counts forwards in time.
    const auto delayAt = [] (std::int64_t place) { return -static_cast<int> (place >> 32); };
    const auto fractionAt = [] (std::int64_t place)
    { return static_cast<float> (static_cast<std::uint32_t> (place)) * static_cast<float> (1 / one); };

    if (speed == 1) // a delay at rest: the loop vectorises
    {
        // Short runs let the copy live in a fixed array on the stack; the neighbours give the last
        // output of a run its full set of inputs.
        constexpr int maxRun = 64, neighbours = Interpolator::impulseLength - 1; // samples
        const float fraction = fractionAt (position);
        for (int done = 0; done < nbr_spl; done += maxRun)
        {
            const int run = std::min (maxRun, nbr_spl - done);
            std::array<float, static_cast<std::size_t> (maxRun + neighbours)> x;
            // `position` stays put in this path, so later runs move forwards by taking `done` off
            // the delay.
            data.read_block (x.data(), run + neighbours, delayAt (position) - done);
            for (int i = 0; i < run; ++i)
                dst[done + i] = Interpolator::process_sample (x.data() + i, fraction);
        }
        return;
    }

    // While the delay moves, whole part and fraction change from sample to sample, so each output
    // looks up its own place.
    for (int i = 0; i < nbr_spl; ++i, position += step)
        dst[i] = Interpolator::process_sample (data.at (delayAt (position)), fractionAt (position));
}

} // namespace afx::dsp::dly
