#pragma once

#include "classic/EffectModule.h"
#include "classic/Seam.h"
#include "classic/SliceMix.h"

#include <array>
#include <cstdint>

/** Crushes the sound: one of sixteen transfer functions, fewer bits, a lower sample rate and a level. A stage of its
    own in front shifts the sound against the point where it clips. Owned by its slot. Audio thread. */
class Vantor_FX_BitRed final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override
    {
        channels = {};
        lastFunction = 0; // one that turns silence into direct current begins anew, or it would pop
        fade.rest();
    }
    bool isActive() const override { return fade.isAudible(); }

    static constexpr int numFunctions = 16;

    /** Applies transfer function 1 to 16 in place; any other number leaves the samples alone. Results lie in -1 to
        1. */
    static void Process_Math (float* samples, int function, int count) noexcept;

private:
    struct Settings;

    struct Held
    {
        float value = 0.0f;
        std::int64_t samplesLeft = 0; // 0: the next one takes its place
    };

    struct Channel
    {
        Held held;
        float lastIn = 0.0f, lastOut = 0.0f; // of the high-pass
        Seam seam;                           // between two functions
    };

    void shiftAgainstClipping (StereoSpan audio, int count, float target, bool takeBack) noexcept;
    void holdAnew() noexcept;
    void hold (float* samples, Held&, const SliceContext&, CurveView amount) const noexcept;
    void crush (float* samples, Channel&, const EffectSlice&, const Settings&) const noexcept;

    OnOffFade fade;
    SliceCopy input;
    std::array<Channel, 2> channels;
    double rate = 44100.0;
    int lastFunction = 0;
    float dcOffset = 0.5f; // -1 to 1, glides to its target
};
