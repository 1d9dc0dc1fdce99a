#include "classic/NotePitch.h"

#include "dsp/NoteFrequencies.h"

#include <algorithm>

double noteFrequency (double note) noexcept
{
    const auto whole = std::floor (note);
    const auto fraction = note - whole;
    const auto at = [] (double n) { return NOTE_TO_FREQ[static_cast<std::size_t> (std::clamp (n, 0.0, 127.0))]; };
    return (1.0 - fraction) * at (whole) + fraction * at (whole + 1.0);
}

double speedRatio (float control) noexcept
{
    const auto offset = 0.25 * (std::clamp (control, 0.0f, 1.0f) - 0.5);
    return offset >= 0.0 ? 1.0 + offset : 1.0 / (1.0 - offset);
}
