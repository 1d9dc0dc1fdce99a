#pragma once

#include "classic/EffectModule.h"
#include "classic/QUVEX_for_quvex.h"
#include "classic/SliceMix.h"

#include <span>

/** Turns the sound into a tone: at each trigger it cuts a loop from what it heard last, one period of a note long, and
    repeats it at that note. Owned by its slot. Audio thread. */
class Vantor_FX_Quvex final : public EffectModule
{
public:
    void prepare (double sampleRate) override { store.prepare (sampleRate); }
    void process (EffectSlice&) override;
    void clear() override { isNewSound = true; }
    void empty() override
    {
        store.empty();
        fade.rest();
        heldFrequency = -1.0f;
        isSongNew = true;
    }
    void goOn() override { isSongNew = true; } // the first loops are cut from what was heard before
    bool isActive() const override { return fade.isAudible(); }

private:
    /** The note's frequency in hertz throughout the slice. */
    CurveView followPitch (const EffectSlice&, std::span<float, sliceSamples> frequencies) noexcept;

    OnOffFade fade;
    OnOffFade rise; // of the loops out of silence, when the song begins
    SliceCopy silence;
    SliceCopy input;
    NoiseBlend noiseBlend;
    QUVEX_for_quvex store;
    float heldFrequency = -1.0f; // Hz, below 0: none yet
    bool isSongNew = false;
    bool isNewSound = false; // a preset has come, perhaps with another note
    bool isOutdated = false; // the present loop has missed a trigger
};
