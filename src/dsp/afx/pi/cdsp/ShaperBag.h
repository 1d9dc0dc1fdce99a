#pragma once

#include "dsp/shape/FncFiniteAsym.h"

#include <cmath>
#include <numbers>

namespace afx::pi::cdsp
{

/** Curves for the tables below. All pass through the origin, most of them with a slope of 1. */
namespace curves
{

using std::numbers::pi;

inline double wsAtan (double x) { return std::atan (0.5 * pi * x) * 2 / pi; }
inline double wsAsinhSteep (double x) { return std::asinh (4 * x) / 4; }

inline double wsProgClipper1 (double x)
{
    const double bend = 8 * x * x * x / std::pow (1 + std::abs (2 * x), 5);
    return 0.5 * std::tanh (x / 4) + 0.5 * wsAtan (1.75 * x) - 2 * bend;
}

inline double wsProgClipper2 (double x) { return 0.75 * std::tanh (x / 10) + 0.25 * wsAtan (3.9 * x); }

/** A sine that slows down with the level and comes to rest at an extreme. */
template <int turns>
double wsPuncherB (double x)
{
    constexpr double limit = 20;
    const double full = std::log1p (limit);
    const double k = ((2 * turns + 3) * pi / 2 / full - 1) / full;
    const double level = std::log1p (std::min (std::abs (x), limit));
    return std::copysign (1.0, x) * std::sin (level * (1 + k * level));
}

inline double wsPuncherA (double x) { return std::sin (std::clamp (x, -2.5 * pi, 2.5 * pi)); }

inline double wsOvershootAsym (double x)
{
    const double up = std::exp (x - 1), down = std::exp (-x);
    return (up - down + 1 - std::exp (-1.0)) / (up + down);
}

inline double wsLopsided (double x)
{
    return std::copysign (std::abs (1 - std::cos (x) * std::exp (-std::abs (x))), x);
}

/** Upside down around 0 until it crosses at 0.86. */
template <int b>
double wsSmartE (double x)
{
    constexpr double crossing = 0.86;
    const double level = std::abs (x);
    return b * x * (level - crossing) / (b * x * x - (1 + crossing) * level + 1);
}

/** Straight up to a level, then the function. */
inline double linearFirst (double x, double level, double (*function) (double))
{
    const double line = std::clamp (x, -level, level);
    return line + (1 - level) * function ((x - line) / (1 - level));
}

inline double wsTanhLin (double x) { return linearFirst (x, 0.5, std::tanh); }

inline double wsBreakBase (double x)
{
    return linearFirst (x, 0.75, [] (double y) { return 0.5 * (y / (1 + std::abs (y)) + std::tanh (y)); });
}

inline double wsAsym2 (double x)
{
    const double u = x * 2 / 3;
    const double a = 1 + std::exp (-0.75 * std::sqrt (std::abs (u)));
    return std::exp (u) * (std::exp (u) - std::exp (-a * u)) / (std::exp (2 * u) + 1);
}

} // namespace curves

/** The tabulated curves of the distortions. Read-only, so that all effects share one bank on any thread. */
struct ShaperBag
{
    using Table = dsp::shape::FncFiniteAsym;

    /** The first call builds the tables. */
    static const ShaperBag& use()
    {
        static const ShaperBag instance;
        return instance;
    }

    Table tanh{ std::tanh, -8, 8, 4 };
    Table atan{ curves::wsAtan, -20, 20, 2 };
    Table asinh{ std::asinh, -256, 256, 1 };
    Table asinhSteep{ curves::wsAsinhSteep, -20, 20, 2 };
    Table progClipper1{ curves::wsProgClipper1, -20, 20, 2 };
    Table progClipper2{ curves::wsProgClipper2, -20, 20, 2 };
    Table puncherB0{ curves::wsPuncherB<0>, -20, 20, 2 };
    Table puncherB1{ curves::wsPuncherB<1>, -20, 20, 2 };
    Table puncherA{ curves::wsPuncherA, -8, 8, 4 };
    Table overshootAsym{ curves::wsOvershootAsym, -8, 8, 4 };
    Table lopsided{ curves::wsLopsided, -8, 8, 4 };
    Table smartE1{ curves::wsSmartE<1>, -16, 16, 4 };
    Table smartE2{ curves::wsSmartE<2>, -8, 8, 4 };
    Table tanhLin{ curves::wsTanhLin, -8, 8, 4 };
    Table breakBase{ curves::wsBreakBase, -8, 8, 4 };
    Table asym2{ curves::wsAsym2, -256, 8, 2 };
};

} // namespace afx::pi::cdsp
