/*
 * Fills a block piece by piece, each read at a steady delay, along a straight glide or as a mix of
 * two delays. A requested delay waits until a piece begins that can take it up, then becomes a
 * glide or a cross-fade. Blocks count from the next sample to be written, so a caller reads a
 * block before it writes it.
 */
#include "dsp/dly/DelayLineReader.h"

#include "dsp/mix/Mix.h"

#include <cmath>

namespace afx::dsp::dly
{

void DelayLineReader::read_data (const DelayLine& line, float dst[], int nbr_spl)
{
    for (int done = 0; done < nbr_spl;)
    {
        // A glide can change course midway, as current is where it has got to; a cross-fade has to
        // finish, being between two places.
        if (request && (state != State::crossfade || position == 0))
            startTransition (line);

        int n = nbr_spl - done;
        if (state == State::steady)
        {
            line.read_block (dst + done, n, current, current, done);
            return;
        }

        n = std::min (n, length - position);
        const auto progress = [this] (int samples)
        { return static_cast<float> (samples) / static_cast<float> (length); };
        if (state == State::glide)
        {
            // A share of what is left, not of the whole: 100 of 1000 samples go 1/10 of the way,
            // the next 100 go 1/9 of the rest. The last piece lands on the target.
            const double next = std::lerp (current, target, static_cast<double> (n) / (length - position));
            line.read_block (dst + done, n, current, next, done);
            current = next;
        }
        else
        {
            std::array<float, 64> old;
            n = std::min (n, static_cast<int> (old.size()));
            line.read_block (old.data(), n, current, current, done);
            line.read_block (dst + done, n, target, target, done);
            mix::copy_xfade_2_1_vlrauto (dst + done, old.data(), dst + done, n,
                                         { progress (position), progress (position + n) });
        }

        done += n;
        position += n;
        if (request)
            request->transition = std::max (request->transition - n, 0);
        if (position == length)
        {
            state = State::steady;
            current = target;
        }
    }
}

void DelayLineReader::startTransition (const DelayLine& line)
{
    constexpr int crossfadeSamples = 256;
    constexpr double maxSpeed = 4;

    target = request->delay;
    length = request->transition;
    position = 0;
    request.reset();

    // Positive when the delay shrinks. 3000 samples less within 1000 read at speed 3 + 1 = 4 and
    // still glide; so do 5000 more, at -5 + 1 = -4, backwards.
    const double way = (current - target) * line.get_sample_freq();
    if (way == 0)
    {
        state = State::steady;
        return;
    }
    state = length > 0 && std::abs (way / length + 1) <= maxSpeed ? State::glide : State::crossfade;
    if (state == State::crossfade)
        length = crossfadeSamples;
}

double DelayLineReader::get_shortest_delay() const
{
    // A glide passes between both ends and a cross-fade reads both at once.
    const double shortest = state == State::steady ? current : std::min (current, target);
    return request ? std::min (shortest, request->delay) : shortest;
}

void DelayLineReader::clear_buffers (const DelayLine& line)
{
    const double latest = request ? request->delay : state == State::steady ? current : target;
    current = std::clamp (latest, line.get_min_delay_time(), line.get_max_delay_time());
    state = State::steady;
    request.reset();
}

} // namespace afx::dsp::dly
