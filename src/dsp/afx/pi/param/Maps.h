#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <initializer_list>
#include <string_view>
#include <variant>

/** The curves between a normalised value (0 to 1, what events carry) and a natural value (what the signal processing
    uses). Plain data, built at compile time in the tables of the effects. Any thread. */
namespace afx::pi::param
{

struct TplLin
{
    double min, max;

    double toNat (double x) const { return min + (max - min) * x; }
    double toNrm (double v) const { return (v - min) / (max - min); }
};

struct TplInt
{
    int min, max;

    double toNat (double x) const { return std::floor ((max - min) * x + 0.5) + min; }
    double toNrm (double v) const { return std::floor (v - min + 0.5) / (max - min); }
};

/** The texts of an enumeration, separated by line breaks, in the order of their values. */
struct Entries
{
    std::string_view texts;
    int count;

    constexpr Entries (const char* textsToUse)
        : texts (textsToUse)
        , count (1 + static_cast<int> (std::ranges::count (texts, '\n')))
    {
    }

    /** An index outside the list takes the nearest entry. */
    std::string_view operator[] (int index) const;
};

struct TplEnum
{
    Entries entries;

    double toNat (double x) const { return std::floor ((entries.count - 1) * x + 0.5); }
    double toNrm (double v) const { return std::floor (v + 0.5) / (entries.count - 1); }
};

/** An enumeration that may grow at its end without moving the normalised values of its present entries. */
struct TplEnumEvol
{
    Entries entries;

    double toNat (double x) const;
    double toNrm (double v) const;
};

/** -1 to 1, finer towards the sides. */
struct TplPan
{
    double toNat (double x) const;
    double toNrm (double v) const;
};

struct MapLog
{
    double min, max;

    double toNat (double x) const { return std::clamp (min * std::exp (x * std::log (max / min)), min, max); }
    double toNrm (double v) const { return std::log (v / min) / std::log (max / min); }
};

/** 4 at 0, 1 in the middle, 1/16 at 1. */
struct MapRatio
{
    double toNat (double x) const;
    double toNrm (double v) const;
};

/** Parabolic at both ends, steep in the middle. */
struct MapS
{
    double min, max;

    double toNat (double x) const;
    double toNrm (double v) const;
};

struct MapSq
{
    double min, max;

    double toNat (double x) const { return min + (max - min) * x * x; }
    double toNrm (double v) const { return std::sqrt ((v - min) / (max - min)); }
};

/** Exponential, but reaches 0. */
struct MapPseudoLog
{
    double max;
    double curvature = 8;

    double toNat (double x) const { return max * std::expm1 (curvature * x) / std::expm1 (curvature); }
    double toNrm (double v) const { return std::log1p (v / max * std::expm1 (curvature)) / curvature; }
};

/** Rises fast from 0 and saturates towards `max`. */
struct MapSat
{
    double max;

    double toNat (double x) const { return max * 1.5 * x / (x + 0.5); }
    double toNrm (double v) const { return 0.75 * max / (1.5 * max - v) - 0.5; }
};

/** The same to both sides: -max at 0, 0 in the middle. */
struct MapSatBipolar
{
    double max;

    double toNat (double x) const { return std::copysign (MapSat{ max }.toNat (2 * std::abs (x - 0.5)), x - 0.5); }
    double toNrm (double v) const { return 0.5 + std::copysign (0.5 * MapSat{ max }.toNrm (std::abs (v)), v); }
};

enum class Curve
{
    linear,
    logarithmic
};

/** `{ first, { { 0.5, 1 }, { 1, 10, Curve::logarithmic } } }`: `first` at 0, 1 at 0.5, 10 at 1. */
struct MapPiecewiseLinLog
{
    struct Segment
    {
        double endNrm = 0, endNat = 0;
        Curve curve = Curve::linear;
    };

    constexpr MapPiecewiseLinLog (double firstToUse, std::initializer_list<Segment> list)
        : first (firstToUse)
        , count (static_cast<int> (list.size()))
    {
        std::ranges::copy (list, segments.begin());
    }

    double toNat (double x) const;
    double toNrm (double v) const;

    double first;
    int count;
    std::array<Segment, 7> segments{};
};

/** `count` linear segments of equal width whose ends lie on an exponential curve. With `min` 0 the first one starts
    at 0 and each further end is `base` times the last. */
struct GenLog
{
    double min, max;
    int count;
    double base = 2;

    double toNat (double x) const;
    double toNrm (double v) const;

private:
    double end (int index) const;
};

using Map = std::variant<TplLin, TplInt, TplEnum, TplEnumEvol, TplPan, MapLog, MapRatio, MapS, MapSq, MapPseudoLog,
                         MapSat, MapSatBipolar, MapPiecewiseLinLog, GenLog>;

} // namespace afx::pi::param
