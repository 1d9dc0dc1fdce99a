/*
 * Converts between a rate from 0 to 1 and a length in seconds, in the unit that the sync step
 * selects. Bars and notes come from tables, so a length turns into the rate of the nearest entry.
 * Free rates follow a fourth power, which spreads the short lengths over more of the range.
 */
#include "modulation/SG_Sync.h"

#include "tables/BarMultiples.h"
#include "tables/Notes.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr double shortest = 0.001, range = 7.999; // seconds, of a free rate

double fourthPower (float x)
{
    const auto square = static_cast<double> (x) * static_cast<double> (x);
    return square * square;
}

/** 0 to 1 for the entry nearest to a value, the lower one when two are as near. */
template <typename Table>
float nearestEntry (const Table& table, double value)
{
    const auto isNearer = [value] (auto a, auto b)
    { return std::abs (static_cast<double> (a) - value) < std::abs (static_cast<double> (b) - value); };
    const auto entry = std::min_element (table.begin(), table.end(), isNearer) - table.begin();
    // The index over the last index: entry 2 of 5 gives 0.5. The table needs at least two entries,
    // or this divides by zero.
    return static_cast<float> (entry) / static_cast<float> (table.size() - 1);
}
} // namespace

double SYNC_Translate_01_to_Real_Second (float rate, int sync, double barSeconds) noexcept
{
    switch (sync)
    {
        case syncStep::bar:
            return mult_values[static_cast<std::size_t> (stepIndex (rate, static_cast<int> (mult_values.size()) - 1))]
                   * barSeconds;
        // Here the rate sets a frequency, so a higher one gives a shorter length: 8 seconds at 0,
        // 1 ms at 1. The bar length plays no part.
        case syncStep::midiShot: return 1.0 / (fourthPower (rate) * 999.875 + 0.125);
        case syncStep::note:
            return static_cast<double> (all_Note_Second[static_cast<std::size_t> (
                stepIndex (rate, static_cast<int> (all_Note_Second.size()) - 1))]);
        // Rate 0.5 gives 0.0625 * 7.999 + 0.001, about 0.501 seconds.
        default: return fourthPower (rate) * range + shortest;
    }
}

float SYNC_Translate_Real_Second_to_01 (double seconds, int sync, double barSeconds) noexcept
{
    switch (sync)
    {
        case syncStep::bar:
        case syncStep::midiShot: return nearestEntry (mult_values, seconds / barSeconds);
        case syncStep::note: return nearestEntry (all_Note_Second, seconds);
        default:
            // Two square roots undo the fourth power. Without the clamp, lengths below 1 ms would
            // give NaN.
            return static_cast<float> (std::sqrt (std::sqrt (std::clamp ((seconds - shortest) / range, 0.0, 1.0))));
    }
}
