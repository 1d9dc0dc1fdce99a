#pragma once

#include "classic/EffectModule.h"
#include "classic/FreezeRecorder.h"
#include "classic/GlidingDelay.h"
#include "classic/SliceMix.h"

/** The chain's output stage: level, pan, polarity, a short delay and a recorder that freezes what comes in. The main
    one takes its dry sound from the plug-in's own input and tells the processor how to follow the host. Owned by its
    slot. Audio thread. */
class Vantor_FX_Volume_Pedal final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }
    bool wantsReadAhead() const override { return isMain && readsAhead; }

private:
    bool passShortcut (EffectSlice&, CurveView level) noexcept;
    void applyPolarity (StereoSpan audio, int count, bool inverted) noexcept;

    OnOffFade fade;
    SliceCopy input;
    GlidingDelay delay;
    FreezeRecorder recorder;
    float polarity = 1.0f; // glides between 1 and -1
    bool isMain = false;
    bool readsAhead = false;
};
