/*
 * Turns notes and tuning controls into frequencies and speeds, with out-of-range input held at the
 * ends.
 */
#include "classic/NotePitch.h"

#include "dsp/NoteFrequencies.h"

#include <algorithm>

double noteFrequency (double note) noexcept
{
    const auto inside = std::clamp (note, 0.0, 127.0);
    const auto below = std::min (static_cast<std::size_t> (inside), NOTE_TO_FREQ.size() - 2);
    return NOTE_TO_FREQ[below]
           + (inside - static_cast<double> (below)) * (NOTE_TO_FREQ[below + 1] - NOTE_TO_FREQ[below]);
}

double speedRatio (float control) noexcept
{
    const auto offset = 0.25 * (std::clamp (control, 0.0f, 1.0f) - 0.5);
    // The two sides are reciprocal: 1 gives 1.125, 0 gives 1 / 1.125, about 0.889.
    return offset >= 0.0 ? 1.0 + offset : 1.0 / (1.0 - offset);
}
