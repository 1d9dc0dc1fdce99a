#pragma once

#include "dsp/core/Vf32.h"

namespace afx::pi::dclip
{

/** Clips a stereo signal at a level without the harshness of a sharp corner: where the signal crosses the level between
    two samples, it adds what the corner is short of a band-limited one. The output is three samples late. */
class PreClipper
{
public:
    static constexpr int latency = 3;

    void set_level (float newLevel) { level = newLevel; }

    core::Vf32 process_sample (core::Vf32 x)
    {
        // A parabola through the last three inputs never rises more than a quarter above them.
        const core::Vf32 loudest = core::max (core::abs (x), core::max (core::abs (x1), core::abs (x2))) * 1.25f;

        w0 = core::clamp (x, -level, level);
        for (int lane = 0; lane < 2; ++lane)
            if (loudest[lane] > level)
                roundCorners (x[lane], lane);

        const core::Vf32 y = w3;
        w3 = w2, w2 = w1, w1 = w0;
        x2 = x1, x1 = x;
        return y;
    }

    void clear_buffers() { x1 = x2 = w0 = w1 = w2 = w3 = core::Vf32{}; }

private:
    void roundCorners (float x, int lane);
    void addCorner (float position, float slope, int lane);

    float level = 1;
    core::Vf32 x1{}, x2{};             // previous inputs
    core::Vf32 w0{}, w1{}, w2{}, w3{}; // clipped samples, the newest first
};

} // namespace afx::pi::dclip
