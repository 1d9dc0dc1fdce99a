#pragma once

#include "classic/LibraryEffect.h"

/** A gate for each of eight bands, with solos. On a host with four channels, the other two get what it takes away.
   Owned by its slot. Audio thread. */
class Vantor_FX_Noise_Bleach final : public LibraryEffect
{
public:
    Vantor_FX_Noise_Bleach();

    void process (EffectSlice&) override;

private:
    void processWet (EffectSlice&) override;

    float thirdGain = 0.0f; // of the other two channels while the gate doesn't fill them; glides to the mix
};
