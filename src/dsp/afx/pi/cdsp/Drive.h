#pragma once

#include <algorithm>

/** The gains around a distortion curve. Curves bend at 1; signals stay well below. */
namespace afx::pi::cdsp
{

inline constexpr float headroom = 8;

/** What follows a curve that got `headroom * gain`: a gain above 1 makes the signal louder, one below 1 only less
    distorted. */
inline float makeUpGain (float gain) { return 1 / (headroom * std::min (gain, 1.0f)); }

} // namespace afx::pi::cdsp
