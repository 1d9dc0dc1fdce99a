#include "dsp/halfband/HalfBandDesigner.h"

#include <cmath>
#include <numbers>

namespace halfband
{

using std::numbers::pi;

// The poles of an elliptic half-band filter by the theta series in the nome q.
void HalfBandDesigner::compute_coefs_spec_order_tbw (std::span<double> coef_arr, double transition)
{
    const double k = std::pow (std::tan ((1 - 2 * transition) * pi / 4), 2);
    const double kk = std::pow (1 - k * k, 0.25);
    const double e = 0.5 * (1 - kk) / (1 + kk);
    const double e4 = std::pow (e, 4);
    const double q = e * (1 + e4 * (2 + e4 * (15 + 150 * e4)));
    const double order = 2.0 * static_cast<double> (coef_arr.size()) + 1;
    constexpr int terms = 24; // q stays below 1/2: further terms vanish beside the first

    for (std::size_t i = 0; i < coef_arr.size(); ++i)
    {
        const double angle = static_cast<double> (i + 1) * pi / order;
        double num = 0, den = 0.5;
        for (int m = 0; m < terms; ++m)
        {
            const double sign = m % 2 == 0 ? 1 : -1;
            num += sign * std::pow (q, m * (m + 1)) * std::sin ((2 * m + 1) * angle);
            if (m > 0)
                den += sign * std::pow (q, m * m) * std::cos (2 * m * angle);
        }

        const double w = std::pow (std::pow (q, 0.25) * num / den, 2);
        const double x = std::sqrt ((1 - w / k) * (1 - w * k)) / (1 + w);
        coef_arr[i] = (1 - x) / (1 + x);
    }
}

} // namespace halfband
