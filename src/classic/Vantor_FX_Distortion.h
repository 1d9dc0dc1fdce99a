#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "modulation/PAXE_SHAPE_Store.h"

#include <juce_dsp/juce_dsp.h>

#include <array>

/** A waveshaper that bends the sound by a drawn shape: the one that plays above its first parameter for it. Owned by
   its slot. Audio thread. */
class Vantor_FX_Distortion final : public EffectModule
{
public:
    Vantor_FX_Distortion();

    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { oversampling.reset(); }
    bool isActive() const override { return fade.isAudible(); }
    int drawnParameter() const override;

private:
    /** What a shape does to a sample: an odd function, folded back where the sound leaves the shape. */
    class Transfer
    {
    public:
        void draw (const PAXE_SHAPE_Store&, float strength);
        float operator() (float x) const noexcept;

    private:
        static constexpr int steps = 1024;      // of the shape's width
        std::array<float, steps + 2> heights{}; // one more than the shape has, for the last step
        float drive = 1.0f;                     // widths of the shape at full scale
    };

    /** Gains for each sample of the slice. */
    struct Gains
    {
        std::array<float, sliceSamples> dry, wet;
    };

    void follow (const DrawnShape&, float strength);
    void shape (StereoSpan audio, int count, const Gains&, bool oversampled) noexcept;
    void shape (float* samples, int count, int timesRate, const Gains&) const noexcept;

    // A new shape fades in over the old one.
    std::array<Transfer, 2> transfers;
    std::size_t active = 0;
    float crossFade = 1.0f; // 1: the active one alone
    float crossFadeStep = 0.0f;

    std::uint32_t shapeNumber = 0; // what the newest transfer was drawn from; 0: none yet
    float lastStrength = 0.0f;
    PAXE_SHAPE_Store blended;

    juce::dsp::Oversampling<float> oversampling;
    OnOffFade fade, shaperFade, oversamplingFade;
    SliceCopy input;
};
