#pragma once

#include <cmath>

/** Which of the steps 0 to `last` a value from 0 to 1 picks: value × last, rounded to the nearest, halves up.
    Lists, whole numbers and every choice that is read from a parameter's curve agree through this one rule. Any thread.
 */
inline int stepIndex (float value, int last) noexcept
{
    if (! (value > 0) || last <= 0) // not a number counts as 0
        return 0;
    if (value >= 1)
        return last;

    const auto halfStep = 1.0f / static_cast<float> (2 * last);
    const auto index = static_cast<int> (std::floor ((value + halfStep) * static_cast<float> (last)));
    return index < last ? index : last;
}
