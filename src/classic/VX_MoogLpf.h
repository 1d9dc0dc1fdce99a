#pragma once

#include "classic/LibraryEffect.h"

/** The ladder filter in ten modes, and an eleventh that shapes the level by a curve. A new mode fades in over one
    slice, after the old one faded out over another. Owned by its slot or by a filter effect. Audio thread. */
class VX_MoogLpf final : public LibraryEffect
{
public:
    /** The slot's parameters, in order. */
    enum Parameter : std::size_t
    {
        modeChoice,
        variant,
        cutoff,
        resonance,
        gainCompensation,
        sideChainOn,
        sideChainAmount,
        selfOn,
        selfAmount,
        selfLowPass,
        levelCurve, // of the eleventh mode
        dryWet,
        onSwitch,
        linearCutoff, // off: the cutoff follows a curve that gives the audible range more room
        numParameters
    };

    VX_MoogLpf();

    /** Nothing of the last sound is heard any more: the next slice takes its mode at once and fades in. */
    void rest() override { mode.rest(); }

    static constexpr int numModes = 11;

private:
    void processWet (EffectSlice&) override;
    void filter (EffectSlice&);

    SoftChange<int> mode;
    float lastCutoff = 0.0f; // at the end of the last slice
};
