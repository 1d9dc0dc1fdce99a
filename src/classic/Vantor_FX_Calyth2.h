#pragma once

#include "classic/EffectModule.h"
#include "classic/OscillatorBank.h"
#include "classic/QUVEX_for_quvex.h"
#include "classic/SliceMix.h"

/** Calyth 2: makes a note of the sound, with an oscillator or with loops cut from it. Owned by its slot. Audio thread.
 */
class Vantor_FX_Calyth2 final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { store.empty(); }
    bool isActive() const override { return fade.isAudible(); }

private:
    void playNote (EffectSlice&, int mode);

    OscillatorBank oscillators;
    QUVEX_for_quvex store{ QUVEX_for_quvex::Start::zeroCrossing };
    NoiseBlend noise;
    SoftChange<int> mode;
    OnOffFade fade;
    SliceCopy input;
};
