#pragma once

#include <array>
#include <cmath>

/** Frequency in hertz of each MIDI note in equal temperament, with note 69 at 440 Hz. */
inline const std::array<double, 128> NOTE_TO_FREQ = []
{
    std::array<double, 128> frequencies{};
    for (int note = 0; note < 128; ++note)
        frequencies[static_cast<size_t> (note)] = 13.75 * std::pow (2.0, (note - 9) / 12.0);
    return frequencies;
}();
