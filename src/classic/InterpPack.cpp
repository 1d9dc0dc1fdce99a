#include "classic/InterpPack.h"

#include <cmath>
#include <numbers>

namespace resamp_mip
{
namespace
{
/** Modified Bessel function of the first kind, order 0. */
double bessel (double x)
{
    double sum = 1.0, term = 1.0;
    for (int k = 1; term > 1.0e-12 * sum; ++k)
    {
        term *= x * x / (4.0 * k * k);
        sum += term;
    }
    return sum;
}

/** Sinc under a Kaiser window. `reach` is where the window ends, in samples. */
double kernel (double x, double cutoff, double reach)
{
    constexpr double beta = 6.0; // images 60 to 70 dB down
    if (std::abs (x) >= reach)
        return 0.0;
    const auto angle = std::numbers::pi * cutoff * x;
    const auto sinc = x == 0.0 ? 1.0 : std::sin (angle) / angle;
    return cutoff * sinc * bessel (beta * std::sqrt (1.0 - x * x / (reach * reach))) / bessel (beta);
}
} // namespace

template <int taps>
InterpFlt<taps>::InterpFlt (double cutoff)
{
    constexpr double reach = taps / 2;
    for (std::size_t p = 0; p < phases.size(); ++p)
        for (std::size_t tap = 0; tap < taps; ++tap)
        {
            // Distance from the tap to the place that is read.
            const auto distance = [&] (std::size_t phase)
            { return static_cast<double> (phase) / 64.0 + reach - 1.0 - static_cast<double> (tap); };
            const auto weight = kernel (distance (p), cutoff, reach);
            phases[p].start[tap / 4][tap % 4] = static_cast<float> (weight);
            phases[p].change[tap / 4][tap % 4] = static_cast<float> (kernel (distance (p + 1), cutoff, reach) - weight);
        }
}

template class InterpFlt<24>;
template class InterpFlt<12>;

const InterpPack& InterpPack::shared()
{
    static const InterpPack pack;
    return pack;
}
} // namespace resamp_mip
