#pragma once

#include "dsp/core/FastMath.h"

#include <random>

namespace afx::dsp::shape
{

/** Draws straight lines of random length, each towards the mean of the input along the one before. */
class DistRandWalk
{
public:
    void set_sample_freq (double freq) { meanLength = static_cast<float> (freq / 2300); }

    float process_sample (float x)
    {
        sum += x;
        output += step;
        if (++position >= length)
            startLine();
        return output;
    }

    void clear_buffers()
    {
        sum = output = step = 0;
        position = 0;
        length = 1;
        random.seed();
    }

private:
    void startLine()
    {
        // Four even numbers between -0.5 and 0.5 add up to nearly a normal distribution.
        float octaves = 0;
        for (int i = 0; i < 4; ++i)
            octaves += static_cast<float> (random() >> 15) / 65536 - 0.5f;

        const float mean = sum / static_cast<float> (length);
        length = static_cast<int> (std::ceil (core::fastExp2 (octaves) * meanLength));
        step = (mean - output) / static_cast<float> (length);
        sum = 0;
        position = 0;
    }

    std::minstd_rand random;
    float meanLength = 20; // samples
    float sum = 0, output = 0, step = 0;
    int position = 0, length = 1;
};

} // namespace afx::dsp::shape
