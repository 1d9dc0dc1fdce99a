#pragma once

#include "classic/ColourFilter.h"
#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/effects/fv/CombverbCore.h"

/** A reverb of combs and all-passes behind a colour filter. Owned by its slot. Audio thread. */
class Vantor_FX_Combverb final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override { empty(); }
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }

private:
    ColourFilter colour;
    afx::pi::fv::CombverbCore room;
    afx::dsp::mix::Glide level;

    OnOffFade fade;
    SliceCopy input;
};
