#pragma once

#include "dsp/mix/Glide.h"

namespace afx::dsp::mix
{

/** A value that takes many blocks to its target, in a straight line. */
class Fade
{
public:
    explicit Fade (float start)
        : value{ start, start }
        , target (start)
    {
    }

    /** How long each way takes. One that is under way starts again from here. */
    void set_length (int samples)
    {
        if (samples == length)
            return;
        length = samples;
        step = (target - value.end) / static_cast<float> (length);
    }

    void set_target (float newTarget)
    {
        if (newTarget == target)
            return;
        target = newTarget;
        step = (target - value.end) / static_cast<float> (length);
    }

    /** Returns the value at both ends of the next samples. */
    const Glide& advance (int nbr_spl)
    {
        value.arrive();
        value.end += step * static_cast<float> (nbr_spl);
        if ((value.end - target) * step >= 0)
        {
            value.end = target;
            step = 0;
        }
        return value;
    }

    /** Arrives at once. */
    void clear_buffers()
    {
        value = { target, target };
        step = 0;
    }

private:
    Glide value;
    float target, step = 0;
    int length = 64;
};

} // namespace afx::dsp::mix
