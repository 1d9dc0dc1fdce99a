/*
 * Computes real transforms with a complex one of half the length: neighbouring samples are packed
 * as real and imaginary part, and the symmetry of real spectra lets the two halves be separated or
 * joined. Both directions fill `signal`, and `transform` then moves the data to and fro between
 * `signal` and `scratch`, so one object can't serve two calls at once. The sine and cosine tables
 * are shared by the objects of one length and only read once they're filled.
 */
#include "dsp/fft/RealFft.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace afx::dsp::fft
{

template <std::size_t length>
struct RealFftOf<length>::Tables
{
    Tables()
    {
        for (std::size_t i = 0; i < cosine.size(); ++i)
        {
            // Each angle is computed afresh in double, so rounding errors don't build up along the
            // table.
            const double angle = 2 * std::numbers::pi * static_cast<double> (i) / size;
            cosine[i] = static_cast<float> (std::cos (angle));
            sine[i] = static_cast<float> (std::sin (angle));
        }
    }

    std::array<float, length / 2 + 1> cosine, sine; // of half a turn
};

template <std::size_t length>
RealFftOf<length>::RealFftOf()
    : tables (
        []() -> const Tables&
        {
            // Filled once per length, by the first constructor call; another thread that arrives
            // meanwhile waits for it.
            static const Tables shared;
            return shared;
        }())
{
}

namespace
{

struct Butterfly
{
    float wr, wi; // the twiddle factor of the second output; the others are its powers

    /** Four points from `src`, so far apart, to four places in `dst`. */
    void operator() (float* const dst[2], const float* const src[2], std::size_t apart, std::size_t place) const
    {
        const float ar = src[0][0], ai = src[1][0], br = src[0][apart], bi = src[1][apart];
        const float cr = src[0][2 * apart], ci = src[1][2 * apart], dr = src[0][3 * apart], di = src[1][3 * apart];
        // The powers are computed because the cube would need table entries up to nearly 1.5 *
        // `bins`, past the end.
        const float w2r = wr * wr - wi * wi, w2i = 2 * wr * wi;
        const float w3r = wr * w2r - wi * w2i, w3i = wr * w2i + wi * w2r;

        const float sumR = ar + cr, sumI = ai + ci, differenceR = ar - cr, differenceI = ai - ci;
        // `turned` is i * (b - d): a quarter turn takes only a swap and a sign.
        const float sum2R = br + dr, sum2I = bi + di, turnedR = di - bi, turnedI = br - dr;
        dst[0][0] = sumR + sum2R;
        dst[1][0] = sumI + sum2I;

        const auto put = [=] (std::size_t index, float re, float im, float wRe, float wIm)
        {
            dst[0][index * place] = re * wRe - im * wIm;
            dst[1][index * place] = re * wIm + im * wRe;
        };
        put (1, differenceR - turnedR, differenceI - turnedI, wr, wi);
        put (2, sumR - sum2R, sumI - sum2I, w2r, w2i);
        put (3, differenceR + turnedR, differenceI + turnedI, w3r, w3i);
    }
};

} // namespace

// Stockham's order: each pass sorts a part of the result, and its inner loop runs over neighbours.
template <std::size_t length>
const typename RealFftOf<length>::Complex& RealFftOf<length>::transform()
{
    Complex *src = &signal, *dst = &scratch;
    constexpr std::size_t apart = bins / 4;
    std::size_t stride = 1;
    // 64 bins take the strides 1, 4 and 16 and leave at 64, complete. 2048 bins leave at 1024,
    // which calls for one more pass over pairs. After each swap `src` is the newest result.
    for (; stride <= apart; stride *= 4, std::swap (src, dst))
    {
        const auto run = [&] (std::size_t p, std::size_t q)
        {
            const std::size_t from = stride * p + q, to = stride * 4 * p + q;
            const float* const in[]{ (*src)[0].data() + from, (*src)[1].data() + from };
            float* const out[]{ (*dst)[0].data() + to, (*dst)[1].data() + to };
            // The tables divide a turn into `size` steps, twice `bins`, hence the 2. The minus
            // makes the transform a forward one.
            Butterfly{ tables.cosine[2 * stride * p], -tables.sine[2 * stride * p] }(out, in, apart, stride);
        };
        for (std::size_t p = 0; p < apart / stride; ++p)
            for (std::size_t q = 0; q < stride; ++q)
                run (p, q);
    }

    if (stride == bins)
        return *src;

    // In this last pass all twiddle factors are 1, so sums and differences are enough.
    constexpr std::size_t half = bins / 2;
    for (std::size_t part = 0; part < 2; ++part)
        for (std::size_t q = 0; q < half; ++q)
        {
            const float a = (*src)[part][q], b = (*src)[part][q + half];
            (*dst)[part][q] = a + b;
            (*dst)[part][q + half] = a - b;
        }
    return *dst;
}

template <std::size_t length>
void RealFftOf<length>::do_fft (Spectrum& dst, const float src[])
{
    for (std::size_t i = 0; i < bins; ++i)
    {
        signal[0][i] = src[2 * i];
        signal[1][i] = src[2 * i + 1];
    }
    const auto& [re, im] = transform();

    // Bin 0 stands apart because its mirror would lie past the end of `re`. For samples that are
    // all 1, both parts are `bins` here, so the first entry becomes `size` and the last 0.
    dst.re[0] = re[0] + im[0];
    dst.re[bins] = re[0] - im[0];
    dst.im[0] = dst.im[bins] = 0;
    for (std::size_t k = 1; k < bins; ++k)
    {
        // The spectra of the even and of the odd samples, twice each.
        const std::size_t mirror = bins - k;
        const float evenR = re[k] + re[mirror], evenI = im[k] - im[mirror];
        const float oddR = im[k] + im[mirror], oddI = re[mirror] - re[k];
        const float c = tables.cosine[k], s = tables.sine[k];
        // The odd samples come one sample later, so their spectrum is turned by c - i * s before
        // it joins the even one; the half undoes the doubling.
        dst.re[k] = 0.5f * (evenR + oddR * c + oddI * s);
        dst.im[k] = 0.5f * (evenI + oddI * c - oddR * s);
    }
}

template <std::size_t length>
void RealFftOf<length>::do_ifft (float dst[], const Spectrum& src)
{
    // With the parts swapped, the forward transform is the inverse one.
    auto& [im, re] = signal;
    // Starts at 0, unlike the forward loop: its mirror is `bins`, and a spectrum has that entry.
    for (std::size_t k = 0; k < bins; ++k)
    {
        const std::size_t mirror = bins - k;
        const float evenR = src.re[k] + src.re[mirror], evenI = src.im[k] - src.im[mirror];
        const float differenceR = src.re[k] - src.re[mirror], differenceI = src.im[k] + src.im[mirror];
        const float c = tables.cosine[k], s = tables.sine[k];
        const float oddR = differenceR * c - differenceI * s, oddI = differenceI * c + differenceR * s;
        // Even plus i times odd, without the half, so the total gain is `size` and not `bins`. If
        // only re[0] is set, to `size`, both parts are `size` at k = 0 and each sample comes out
        // as `size`.
        re[k] = evenR - oddI;
        im[k] = evenI + oddR;
    }

    const auto& result = transform();
    for (std::size_t i = 0; i < bins; ++i)
    {
        // The parts are still swapped, so the even samples lie in the second array.
        dst[2 * i] = result[1][i];
        dst[2 * i + 1] = result[0][i];
    }
}

// The member functions are defined here and not in the header, so a further length needs its own
// line to link.
template class RealFftOf<128>;
template class RealFftOf<4096>;
template class RealFftOf<131072>;

} // namespace afx::dsp::fft
