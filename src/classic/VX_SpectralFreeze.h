#pragma once

#include "classic/LibraryEffect.h"

/** Holds the spectrum of a moment, in up to four places. Each listens from the very sample on at which its switch goes
    on. Owned by its slot. Audio thread. */
class VX_SpectralFreeze final : public LibraryEffect
{
public:
    using LibraryEffect::LibraryEffect;

    /** In parts, since the library's effects take changes at the start of a run only. */
    void process (EffectSlice&) override;

private:
    void processWet (EffectSlice&) override;
};
