#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/dly/ForgettingLine.h"

#include <array>

/** A stereo echo of up to eight seconds. Its time glides, which bends the pitch like a tape's; one side can come sooner
    and repeat longer. Owned by its slot. Audio thread. */
class Vantor_FX_Delay final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override { empty(); }
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }

private:
    struct Side
    {
        afx::dsp::dly::ForgettingLine<float> line;
        double time = 0.0; // samples
        float feedback = 0.0f;
    };

    /** Replaces the samples by their echoes. `lead` is 0 for an equal side, 1 for one that comes in half the time. */
    void echo (Side&, float* samples, const EffectSlice&, float lead) noexcept;

    std::array<Side, 2> sides;
    float mix = 0.0f;
    int length = 0;         // samples in eight seconds
    float slewLimit = 0.0f; // of feedback and mix, for each sample
    bool starts = true;     // the next slice takes its settings at once

    OnOffFade fade;
    SliceCopy input;
};
