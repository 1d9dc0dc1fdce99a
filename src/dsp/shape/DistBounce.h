#pragma once

#include <algorithm>

namespace afx::dsp::shape
{

/** A ball on the waveform: the signal throws it up, then it falls and bounces. */
class DistBounce
{
public:
    void set_sample_freq (double freq)
    {
        gravity = static_cast<float> (2.5e6 / (freq * freq));
        maxSpeed = static_cast<float> (2000 / freq);
    }

    float process_sample (float x)
    {
        constexpr float ceiling = 20; // above the signal

        position += speed;
        const float way = x - previous;
        previous = x;
        if (position >= x && position <= x + ceiling)
        {
            speed = std::min (maxSpeed, speed - gravity);
            return position;
        }
        position = position < x ? x : x + ceiling;
        speed = std::min (std::max (maxSpeed, way), way + 0.5f * (way - speed) - gravity);
        return position;
    }

    void clear_buffers() { position = speed = previous = 0; }

private:
    float gravity = 0, maxSpeed = 0; // per sample
    float position = 0, speed = 0, previous = 0;
};

} // namespace afx::dsp::shape
