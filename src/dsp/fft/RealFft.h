#pragma once

#include <array>

namespace afx::dsp::fft
{

/** Turns 4096 samples into their spectrum and back. */
class RealFft
{
public:
    static constexpr int size = 4096;
    static constexpr int bins = size / 2; // and one more, for half the sample rate

    struct Spectrum
    {
        std::array<float, bins + 1> re{}, im{};
    };

    /** Comes before the first use on an audio thread: fills the tables that all objects share. */
    RealFft();

    void do_fft (Spectrum& dst, const float src[]);

    /** Undoes it, times `size`. */
    void do_ifft (float dst[], const Spectrum& src);

private:
    /** Even samples are the real parts, odd ones the imaginary parts. */
    using Complex = std::array<std::array<float, bins>, 2>;
    struct Tables;

    /** Works on `signal` and returns where the result is. */
    const Complex& transform();

    const Tables& tables;
    Complex signal{}, scratch{};
};

} // namespace afx::dsp::fft
