#pragma once

#include "classic/EffectModule.h"

#include <algorithm>

/** An instrument in place of the slot's sound. None of its voices has a source, so it is silent. Owned by its slot.
    Audio thread. */
class Kremb_VOICE final : public EffectModule
{
public:
    void prepare (double) override {}
    void process (EffectSlice& slice) override
    {
        std::fill_n (slice.audio.left, slice.count(), 0.0f);
        std::fill_n (slice.audio.right, slice.count(), 0.0f);
    }
    void clear() override {}
    void empty() override {}
    bool isActive() const override { return false; }
};
