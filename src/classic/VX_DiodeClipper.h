#pragma once

#include "classic/LibraryEffect.h"

/** The diode clipper. Never hears more than full scale, and has a level of its own behind it. Owned by its slot. Audio
    thread. */
class VX_DiodeClipper final : public LibraryEffect
{
public:
    using LibraryEffect::LibraryEffect;

private:
    void prepareInput (StereoSpan audio, int count) override;
    void processWet (EffectSlice&) override;
};
