#pragma once

#include "classic/LibraryEffect.h"

/** The compressor. With its "limiter On" up it is a plain gain instead. Owned by its slot. Audio thread. */
class VX_Cpx final : public LibraryEffect
{
public:
    using LibraryEffect::LibraryEffect;

    /** The gain starts at 1 again. */
    void prepare (double sampleRate) override;

private:
    void processWet (EffectSlice&) override;

    float lastGainValue = -1.0f; // of the parameter
    float gain = 1.0f;
    float target = 1.0f;
    float step = 0.0f; // a sample
    int rampLength = 441;
    int remaining = 0; // samples until the target
};
