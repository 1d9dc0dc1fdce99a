#pragma once

#include <complex>

namespace core
{

/** A point that turns on the unit circle. Starts afresh with each block, so that no rounding adds up. */
class Phasor
{
public:
    /** Angles in radians; `step` is per sample. */
    Phasor (double start, double step)
        : point (std::polar (1.0, start))
        , turn (std::polar (1.0, step))
    {
    }

    float cosine() const { return point.real(); }
    float sine() const { return point.imag(); }

    void advance()
    {
        const float x = point.real(), y = point.imag(); // the product of std::complex looks for infinities
        point = { x * turn.real() - y * turn.imag(), x * turn.imag() + y * turn.real() };
    }

private:
    std::complex<float> point, turn;
};

} // namespace core
