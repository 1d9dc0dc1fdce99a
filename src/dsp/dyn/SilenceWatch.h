#pragma once

#include "dsp/core/Vf32.h"

namespace afx::dsp::dyn
{

/** Tells an effect when it may rest: silence has come in and gone out for so long that nothing is left in it. For
   effects that neither make sound by themselves nor hold it back for longer. Two channels, each in a lane. */
class SilenceWatch
{
public:
    /** Peaks below `level` are silence. */
    explicit SilenceWatch (float levelToUse)
        : level (levelToUse)
    {
    }

    void set_sample_freq (double hz) { enough = static_cast<int> (seconds * hz); }

    /** Call first with each block's input. @return whether the effect may rest and put out zeros */
    bool mayRest (const core::Vf32 in[], int n)
    {
        hearsSilence = isSilent (in, n);
        return hearsSilence && silentSamples > enough;
    }

    /** Call last with the output, unless the effect rests. */
    void listen (const core::Vf32 out[], int n)
    {
        if (! hearsSilence || ! isSilent (out, n))
            silentSamples = 0;
        else if (silentSamples <= enough)
            silentSamples += n;
    }

    void clear() { silentSamples = 0; }

private:
    static constexpr double seconds = 0.05; // a cycle of the lowest tone

    bool isSilent (const core::Vf32 signal[], int n) const
    {
        core::Vf32 peak{};
        for (int i = 0; i < n; ++i)
            peak = core::max (peak, core::abs (signal[i]));
        return peak[0] < level && peak[1] < level;
    }

    const float level;
    int enough = 0, silentSamples = 0;
    bool hearsSilence = false;
};

} // namespace afx::dsp::dyn
