/*
 * Bends phases and finishes waveforms for the oscillators.
 */
#include "dsp/ctrl/lfo/OscInterface.h"

#include <algorithm>

namespace afx::dsp::ctrl::lfo
{

double OscSettings::distort (double phase) const
{
    // Keeps both divisors below above 0.
    const double first = std::clamp (phase_dist, 0.0001, 0.9999);
    double position = phase - phase_dist_offset;
    position += position < 0;
    // With `phase_dist` 0.25 and no offset, phase 0.125 becomes 0.25 and 0.625 becomes 0.75.
    position = position < first ? position / (2 * first) : 1 - (1 - position) / (2 * (1 - first));
    position += phase_dist_offset;
    return position - (position >= 1);
}

double OscSettings::output (double wave) const
{
    if (sign)
        wave = -wave;
    return polarity ? 0.5 * (wave + 1) : wave;
}

} // namespace afx::dsp::ctrl::lfo
