/*
 * Distorts a signal one sample at a time in one of three ways: very quiet input passes unchanged,
 * louder input is drawn towards plus or minus 1, and input of magnitude 2 or more starts a free
 * swing. The swing keeps its position and speed between samples, and its speed limit comes from a
 * running mean square that is updated in every state.
 */
#pragma once

#include "dsp/core/FastMath.h"
#include "dsp/dyn/EnvFollower.h"

#include <cmath>

namespace afx::dsp::shape
{

/** Pulls loud sounds towards a full level. From twice that level on, the output breaks free and swings by itself until
    it meets the input again. */
class DistAttract
{
public:
    void set_sample_freq (double freq)
    {
        constexpr double followerSeconds = 1;
        rate = static_cast<float> (44100 / freq);
        followerCoef = dyn::smoothingCoef (followerSeconds, freq);
    }

    float process_sample (float x)
    {
        meanSquare += (x * x - meanSquare) * followerCoef;
        if (attracting)
            swing (x);
        else if (std::abs (x) < quiet)
            output = x;
        else
            approach (x);
        return output;
    }

    void clear_buffers()
    {
        // `direction` can stay as it is, because `approach` sets it whenever a swing begins.
        meanSquare = output = speed = 0;
        attracting = false;
    }

private:
    static constexpr float quiet = 0.001f;
    static constexpr float threshold = 2;

    void approach (float x)
    {
        const float target = std::copysign (1.0f, x);
        const float own = 1 / (4 * std::abs (x) + 1); // what's left of the input itself
        // At rate 1 the output lands on the blend at once: x = 0.25 gives own = 0.5 and an output
        // of 0.625.
        output += (own * (x - output) + (1 - own) * (target - output)) * rate;
        if (std::abs (x) >= threshold)
        {
            attracting = true;
            direction = output >= 0 ? -1.0f : 1.0f;
            speed = 0;
        }
    }

    void swing (float x)
    {
        const float level = std::sqrt (meanSquare) + 1e-5f;
        // The small offset keeps the logarithm finite in silence. Up to a level of about 16 the
        // floor of rate / 256 applies; at 256 the limit is about 0.25 * 8 - 1 = 1.
        const float limit = std::max (rate / 256, 0.25f * core::fastLog2 (level) - 1);
        speed += std::copysign (0.0625f, threshold * direction - output) * rate;
        speed = std::clamp (speed, -limit, limit);
        output += speed * rate;
        if (direction * output > threshold)
            direction = -direction;
        // The swing ends only when the output is larger than the input yet below the threshold, so
        // it can't end while the input is at 2 or above.
        attracting = std::abs (output) <= std::abs (x) || std::abs (output) >= threshold;
    }

    float rate = 1; // relative to 44.1 kHz
    float followerCoef = 1;
    float meanSquare = 0;
    float output = 0, speed = 0, direction = 1;
    bool attracting = false;
};

} // namespace afx::dsp::shape
