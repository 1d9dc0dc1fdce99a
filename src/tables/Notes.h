#pragma once

#include <array>
#include <cmath>
#include <string_view>

/** Names of the pitch classes; 0 is C. Sharps only. */
inline constexpr std::array<std::string_view, 12> noteNames{ "C",  "C#", "D",  "D#", "E",  "F",
                                                             "F#", "G",  "G#", "A",  "A#", "B" };

/** Period in seconds of the note three octaves below each MIDI note: the note rates of the shape generators. */
inline const std::array<float, 128> all_Note_Second = []
{
    std::array<float, 128> periods{};
    for (int note = 0; note < 128; ++note)
        periods[static_cast<size_t> (note)] =
            8.0f * (1.0f / (13.75f * std::pow (2.0f, static_cast<float> (note - 9) / 12.0f)));
    return periods;
}();
