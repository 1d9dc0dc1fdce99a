#pragma once

#include <algorithm>

namespace afx::dsp::dyn
{

/** What a one-pole smoother adds of a difference in one sample, so that it takes `seconds` for most of the way. */
inline float smoothingCoef (double seconds, double sample_freq)
{
    return static_cast<float> (std::min (1.0, 1 / (seconds * sample_freq + 0.501)));
}

/** Follows a level, up and down at different speeds. */
class EnvFollower
{
public:
    void set_times (double sample_freq, double attack, double release)
    {
        attackCoef = smoothingCoef (attack, sample_freq);
        releaseCoef = smoothingCoef (release, sample_freq);
    }

    float process_sample (float x)
    {
        const float way = x - level;
        return level += way * (way >= 0 ? attackCoef : releaseCoef);
    }

    float get_level() const { return level; }
    void clear_buffers() { level = 0; }

private:
    float attackCoef = 1, releaseCoef = 1;
    float level = 0;
};

} // namespace afx::dsp::dyn
