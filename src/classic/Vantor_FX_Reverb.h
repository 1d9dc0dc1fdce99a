#pragma once

#include "classic/ColourFilter.h"
#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/dly/ForgettingLine.h"

#include <array>

/** MegaVerb: four long all-passes and a cluster of echoes for each channel, behind a colour filter. Another size or
    other random values make another room, which starts empty. Owned by its slot. Audio thread. */
class Vantor_FX_Reverb final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override { empty(); }
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }

private:
    struct AllPass
    {
        int delay = 1;
        afx::dsp::dly::ForgettingLine<float> line;
    };

    struct Channel
    {
        std::array<AllPass, 4> allPasses;
        afx::dsp::dly::ForgettingLine<float> echoes;
    };

    /** What the lengths of the all-passes come from, 0 to 1. */
    struct Shape
    {
        float size = 0.5f;
        std::array<float, 2> left{}, right{}; // random values

        bool operator== (const Shape&) const = default;
    };

    void build() noexcept;
    void reverberate (Channel&, float* samples, int count) const noexcept;

    std::array<Channel, 2> channels;
    std::array<int, 8> echoTimes{}; // samples
    int scale = 1;                  // of all times, so that the room is as large at high rates
    SoftChange<Shape> shape;

    ColourFilter colour;
    OnOffFade fade;
    SliceCopy input;
};
