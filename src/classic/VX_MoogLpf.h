#pragma once

#include "classic/LibraryEffect.h"

/** The ladder filter in ten modes, and an eleventh that shapes the level by a curve. Owned by its slot or by a filter
    effect. Audio thread. */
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

    static constexpr int numModes = 11;

    void processWet (EffectSlice&) override;
    void rest() override { forget(); }
    void empty() override
    {
        LibraryEffect::empty();
        filtering.rest();
    }

private:
    void filter (EffectSlice&);

    int mode = 0;                                  // of the filter
    OnOffFade filtering{ OnOffFade::Shape::soft }; // off: the level is shaped
};
