#pragma once

#include "dsp/effects/sfreeze/FrozenSpectrum.h"

namespace afx::pi::sfreeze
{

/** What happens to the sum of all frozen sounds, frequency by frequency. */
class SpectrumFilter
{
public:
    struct Settings
    {
        float crystalise = 0; // 0 to 1: keeps only what is louder than its neighbours
        int radius = 1;       // how many on each side count
        float thinning = 0;   // 0 to 1: takes away all but some
        int spacing = 0;      // how many lie between two that stay; 0 switches the thinning off
        float level = 1;
        bool isLevelFixed = false; // `level` is what comes out, however loud the sound is
    };

    /** Works on the bins from 1 to below `binCount`. */
    void process (Spectrum&, int binCount, const Settings&);

private:
    static constexpr int maxRadius = 16;

    void crystalise (Spectrum&, int binCount, const Settings&);

    std::array<float, dsp::fft::RealFft::bins + 2 * maxRadius> power{}; // silence on both sides
};

} // namespace afx::pi::sfreeze
