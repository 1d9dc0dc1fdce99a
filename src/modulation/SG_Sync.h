#pragma once

#include "tables/UnitIds.h"
#include <array>

/** Steps of the Sync component: what a Rate from 0 to 1 means. The others are free: 1 ms to 8 s, as in seconds. */
namespace syncStep
{
constexpr int last = 9;
constexpr int seconds = 1;
constexpr int bar = 2;
constexpr int midiShot = 3; // in bars too, and runs on while the song stands still
constexpr int note = 4;

/** The unit that a Rate is told in. */
constexpr int unitOf (int step)
{
    constexpr std::array units{ unit::percent, unit::seconds, unit::bars, unit::midiShotBars, unit::note };
    return step > 0 && step <= note ? units[static_cast<std::size_t> (step)] : unit::percent;
}
} // namespace syncStep

/** Length in seconds that a rate stands for. */
double SYNC_Translate_01_to_Real_Second (float rate, int sync, double barSeconds) noexcept;

/** The rate that comes nearest to a length. In midiShot it is looked for among the bars. */
float SYNC_Translate_Real_Second_to_01 (double seconds, int sync, double barSeconds) noexcept;
