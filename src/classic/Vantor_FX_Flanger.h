#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/dly/ForgettingLine.h"

#include <array>

/** Flanger or chorus: a delay of 0.5 to 2.5 ms with feedback. It has no oscillator; the shape that moves "Position" is
    the sweep. Owned by its slot. Audio thread. */
class Vantor_FX_Flanger final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }

private:
    struct Side
    {
        afx::dsp::dly::ForgettingLine<float> line;
        float returned = 0.0f; // the last delayed sample, as loud as it goes back into the line
        SteadyValue place, feedback, polarity;
    };

    /** Replaces the samples by the delayed ones. `side` is 1 for the channel that "L/R" brings forward, -1 for the
        other. */
    void sweep (Side&, float* samples, const EffectSlice&, float side) const noexcept;

    std::array<Side, 2> sides;
    double shortest = 0.0, range = 0.0; // samples

    OnOffFade fade;
    SlowCrossFade mix;
    SliceCopy input;
};
