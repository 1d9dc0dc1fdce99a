/*
 * Builds table rows at compile time, pairing a map in natural units with the format and unit that
 * show it. The scaling lies in the text alone: maps, `start` and the signal processing keep
 * fractions, linear gains, seconds and turns. Rows refer to their texts without copying them, so
 * names and formats must outlive the row, as literals do.
 */
#pragma once

#include "dsp/afx/pi/param/ParamDesc.h"

/** The usual kinds of parameters. `start` is a natural value; ParamDesc adds a ramp and a group. */
namespace afx::pi::param
{

constexpr ParamDesc choice (std::string_view names, Entries entries, double start = 0)
{
    return { .names = names, .map = TplEnum{ entries }, .start = start };
}

// Takes a TplInt and not just any Map, because ParamDesc rounds to whole numbers for that type
// alone.
constexpr ParamDesc count (std::string_view names, const TplInt& range, double start)
{
    return { .names = names, .map = range, .show = { "%.0f" }, .start = start };
}

// Both the range and `start` are fractions: 0.5 shows as 50.0.
constexpr ParamDesc percentage (std::string_view names, const Map& map, double start, std::string_view format = "%5.1f")
{
    return {
        .names = names, .map = map, .unit = "%", .show = { format, HelperDispNum::Preset::percent }, .start = start
    };
}

/** 0 to 100 %. */
constexpr ParamDesc amount (std::string_view names, double start = 0)
{
    return percentage (names, TplLin{ 0, 1 }, start);
}

/** -100 to 100 %. */
constexpr ParamDesc balance (std::string_view names, double start = 0)
{
    // The width of 6 holds "-100.0", so the sign and all digits line up.
    return percentage (names, TplLin{ -1, 1 }, start, "%+6.1f");
}

/** A linear gain, shown in decibels. */
constexpr ParamDesc gain (std::string_view names, const Map& map, double start, std::string_view format = "%+5.1f")
{
    // A gain of 1 shows as +0.0 and 0.5 as -6.0.
    return {
        .names = names, .map = map, .unit = "dB", .show = { format, HelperDispNum::Preset::decibels }, .start = start
    };
}

constexpr ParamDesc frequency (std::string_view names, const Map& map, double start, std::string_view format = "%5.0f")
{
    return { .names = names, .map = map, .unit = "Hz", .show = { format }, .start = start };
}

/** Seconds, shown in milliseconds. */
constexpr ParamDesc duration (std::string_view names, const Map& map, double start, std::string_view format = "%5.1f")
{
    // A `start` of 0.01 shows as 10.0.
    return {
        .names = names, .map = map, .unit = "ms", .show = { format, HelperDispNum::Preset::milli }, .start = start
    };
}

/** Turns, shown in degrees. */
constexpr ParamDesc angle (std::string_view names, const TplLin& range, double start = 0,
                           std::string_view format = "%3.0f")
{
    // A quarter turn, 0.25, shows as 90.
    return { .names = names, .map = range, .unit = "°", .show = { format, 360.0 }, .start = start };
}

} // namespace afx::pi::param
