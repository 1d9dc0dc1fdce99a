#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"

#include <array>

/** Six all-pass stages with feedback, beside the sound itself. It has no oscillator; the shape that moves "Position" is
    the sweep. Owned by its slot. Audio thread. */
class Vantor_FX_Phaser final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { sides = {}; }
    bool isActive() const override { return fade.isAudible(); }

private:
    struct Side
    {
        std::array<float, 6> stages{};
        float last = 0.0f; // what the last stage gave, which goes back to the first
        SteadyValue place, feedback;
    };

    /** Adds the shifted sound to the samples. `side` is 1 for the channel that "L/R" moves up, -1 for the other. */
    void shift (Side&, float* samples, const EffectSlice&, float side) const noexcept;

    std::array<Side, 2> sides;
    float lowest = 0.0f, highest = 0.0f; // corner of the stages, in halves of the sample rate

    OnOffFade fade;
    SlowCrossFade mix;
    SliceCopy input;
};
