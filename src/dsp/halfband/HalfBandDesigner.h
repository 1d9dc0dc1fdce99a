#pragma once

#include <span>

namespace halfband
{

/** Designs elliptic half-band low-pass filters made of two parallel chains of first-order all-pass sections: the
    coefficients with even index form one chain, the others the second. */
class HalfBandDesigner
{
public:
    /** Fills `coef_arr`. The transition band is given relative to the higher sample rate, between 0 and 0.5. */
    static void compute_coefs_spec_order_tbw (std::span<double> coef_arr, double transition);
};

} // namespace halfband
