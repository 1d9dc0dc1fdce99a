/*
 * Converts between normalised and natural values for the curves that need more than a line. Each
 * toNrm undoes its toNat piece by piece, so a breakpoint or bend changed in one must change in the
 * other too. TplEnumEvol snaps to an entry, while the other maps are continuous. Nothing is
 * cached: each call works from the constants of the map alone.
 */
#include "dsp/afx/pi/param/Maps.h"

#include <bit>

namespace afx::pi::param
{

std::string_view Entries::operator[] (int index) const
{
    auto rest = texts;
    // The clamp also keeps the search valid: with `count` - 1 line breaks in the texts, each skip
    // finds one.
    for (int i = std::clamp (index, 0, count - 1); i > 0; --i)
        rest.remove_prefix (rest.find ('\n') + 1);
    return rest.substr (0, rest.find ('\n'));
}

// Entry 0 lies at 0 and entry 1 at 1. Each further entry halves a gap: 1/2, then 1/4 and 3/4, then the eighths.
double TplEnumEvol::toNrm (double v) const
{
    const int i = std::clamp (static_cast<int> (std::lround (v)), 0, entries.count - 1);
    if (i < 2)
        return i;

    const auto level = static_cast<int> (std::bit_floor (static_cast<unsigned> (i - 1)));
    // Entry 4 has level 2, hence (4 - 2 - 0.5) / 2 = 3/4.
    return (i - level - 0.5) / level;
}

double TplEnumEvol::toNat (double x) const
{
    const int count = entries.count;
    // The finest spacing in use: 4 entries need quarters, so the grid is 4. The test for fewer
    // than 3 keeps `count` - 2 from being zero or negative.
    const int grid = count < 3 ? 1 : static_cast<int> (std::bit_floor (static_cast<unsigned> (count - 2))) * 2;
    int point = static_cast<int> (std::lrint (std::clamp (x, 0.0, 1.0) * grid));

    if (point == 0 || count == 1)
        return 0;
    if (point == grid)
        return 1;

    // The point is an odd multiple of 1 / (2 level), and `level` entries share that spacing.
    const int shift = std::countr_zero (static_cast<unsigned> (point));
    const int level = grid >> (shift + 1);
    point >>= shift;
    const int entry = level + 1 + (point - 1) / 2;
    // A point whose entry doesn't exist yet falls back to the next coarser one. With 4 entries,
    // 0.75 asks for entry 4 and gets entry 2, the one at 1/2.
    return entry < count ? entry : level / 2 + 1 + (point - 1) / 4;
}

double TplPan::toNat (double x) const
{
    const double t = 2 * x - 1;
    const double side = std::abs (t);
    if (side <= 0.5625)
        return t;
    // The slope doubles from 0.5625 to 0.75 and is a quarter beyond. Both pieces give 0.9375 at
    // 0.75, which is why toNrm splits there.
    return std::copysign (side < 0.75 ? 2 * side - 0.5625 : 0.25 * side + 0.75, t);
}

double TplPan::toNrm (double v) const
{
    const double side = std::abs (v);
    if (side <= 0.5625)
        return 0.5 + 0.5 * v;
    return 0.5 + std::copysign (0.5 * (side < 0.9375 ? (side + 0.5625) / 2 : (side - 0.75) / 0.25), v);
}

double MapRatio::toNat (double x) const
{
    const double t = x - 0.5;
    // The bracket is 0 in the middle and 1 at both ends: 0 gives 2^2, 0.25 gives 2^0.5 and 1 gives
    // 2^-4.
    return std::exp2 ((t < 0 ? 2 : -4) * (0.375 / (0.75 - std::abs (t)) - 0.5));
}

double MapRatio::toNrm (double v) const
{
    const double bend = 0.75 - 0.375 / (std::log2 (v) / (v < 1 ? -4 : 2) + 0.5);
    return v < 1 ? 0.5 + bend : 0.5 - bend;
}

double MapS::toNat (double x) const { return min + (max - min) * (x < 0.5 ? 2 * x * x : (4 - 2 * x) * x - 1); }

double MapS::toNrm (double v) const
{
    const double s = (v - min) / (max - min);
    return s < 0.5 ? std::sqrt (s / 2) : 1 - std::sqrt ((1 - s) / 2);
}

double MapPiecewiseLinLog::toNat (double x) const
{
    double startNrm = 0;
    double startNat = first;
    for (int i = 0; i < count; ++i)
    {
        const auto& [endNrm, endNat, curve] = segments[static_cast<std::size_t> (i)];
        if (x <= endNrm)
        {
            const double t = (x - startNrm) / (endNrm - startNrm);
            // A logarithmic segment needs ends of the same sign, neither of them 0. From 1 to 10,
            // halfway gives 3.16.
            return curve == Curve::logarithmic ? startNat * std::pow (endNat / startNat, t)
                                               : std::lerp (startNat, endNat, t);
        }
        startNrm = endNrm;
        startNat = endNat;
    }
    return startNat;
}

double MapPiecewiseLinLog::toNrm (double v) const
{
    // The first segment decides the direction for all, so the natural ends must keep rising or
    // keep falling.
    const bool falls = segments[0].endNat < first;
    double startNrm = 0;
    double startNat = first;
    for (int i = 0; i < count; ++i)
    {
        const auto& [endNrm, endNat, curve] = segments[static_cast<std::size_t> (i)];
        if (falls ? v >= endNat : v <= endNat)
        {
            const double t = curve == Curve::logarithmic ? std::log (v / startNat) / std::log (endNat / startNat)
                                                         : (v - startNat) / (endNat - startNat);
            return std::lerp (startNrm, endNrm, t);
        }
        startNrm = endNrm;
        startNat = endNat;
    }
    return 1;
}

double GenLog::end (int index) const
{
    if (min > 0)
        return min * std::pow (max / min, static_cast<double> (index) / count);
    // With `max` 8, `count` 4 and `base` 2 the ends are 0, 1, 2, 4 and 8.
    return index == 0 ? 0 : max * std::pow (base, index - count);
}

double GenLog::toNat (double x) const
{
    const int i = std::clamp (static_cast<int> (x * count), 0, count - 1);
    // The clamp takes off what rounding in the powers may add beyond the range.
    return std::clamp (std::lerp (end (i), end (i + 1), x * count - i), min, max);
}

double GenLog::toNrm (double v) const
{
    int i = 0;
    while (i < count - 1 && v > end (i + 1))
        ++i;
    return (i + (v - end (i)) / (end (i + 1) - end (i))) / count;
}

} // namespace afx::pi::param
