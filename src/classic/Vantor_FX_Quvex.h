#pragma once

#include "classic/EffectModule.h"
#include "classic/QUVEX_for_quvex.h"
#include "classic/SliceMix.h"

#include <cstdint>

/** Turns the sound into a tone: at each trigger it cuts a loop from what it heard last, one period of a note long, and
    repeats it at that note. Owned by its slot. Audio thread. */
class Vantor_FX_Quvex final : public EffectModule
{
public:
    void prepare (double sampleRate) override { store.prepare (sampleRate); }
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { store.empty(); }
    bool isActive() const override { return fade.isAudible(); }

private:
    double chooseFrequency (const EffectSlice&, int triggerSample) noexcept;
    void addNoise (StereoSpan audio, int count, CurveView amount) noexcept;

    OnOffFade fade;
    SliceCopy input;
    QUVEX_for_quvex store;
    double heldFrequency = -1.0; // Hz, below 0: none yet
    std::uint32_t noiseState = 0x9e3779b9;
    bool isFirstSlice = true;
};
