#pragma once

#include "classic/LibraryEffect.h"

/** The plate reverb. It starts from an empty tank when it is switched on, and a jump in the song empties it as well.
    Owned by its slot. Audio thread. */
class VX_Platitude final : public LibraryEffect
{
public:
    using LibraryEffect::LibraryEffect;

    void clear() override { empty(); }

private:
    void rest() override { empty(); }
};
