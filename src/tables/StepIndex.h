#pragma once

/** Which of the steps 0 to `last` a value from 0 to 1 selects: the nearest, halves upwards. `stepIndex (i / last,
    last)` is i. Not-a-number selects 0. */
inline int stepIndex (float value, int last) noexcept
{
    if (value >= 1.0f)
        return last;
    if (! (value > 0.0f) || last <= 0)
        return 0;

    const auto steps = static_cast<float> (last);
    const auto step = static_cast<int> ((value + 0.5f / steps) * steps);
    return step < last ? step : last;
}
