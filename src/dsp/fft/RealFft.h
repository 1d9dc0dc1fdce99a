#pragma once

#include <array>

namespace afx::dsp::fft
{

/** Turns `length` samples, a power of two, into their spectrum and back. RealFft.cpp lists the lengths that there are.
 */
template <std::size_t length>
class RealFftOf
{
public:
    static constexpr int size = static_cast<int> (length);
    static constexpr int bins = size / 2; // and one more, for half the sample rate

    struct Spectrum
    {
        std::array<float, length / 2 + 1> re{}, im{};
    };

    /** Comes before the first use on an audio thread: fills the tables that all objects share. */
    RealFftOf();

    void do_fft (Spectrum& dst, const float src[]);

    /** Undoes it, times `size`. */
    void do_ifft (float dst[], const Spectrum& src);

private:
    /** Even samples are the real parts, odd ones the imaginary parts. */
    using Complex = std::array<std::array<float, length / 2>, 2>;
    struct Tables;

    /** Works on `signal` and returns where the result is. */
    const Complex& transform();

    const Tables& tables;
    Complex signal{}, scratch{};
};

using RealFft = RealFftOf<4096>;

} // namespace afx::dsp::fft
