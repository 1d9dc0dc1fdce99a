#pragma once

#include "classic/EffectModule.h"
#include "classic/LibraryEffect.h"
#include "classic/SliceMix.h"
#include "classic/VX_MoogLpf.h"

#include <array>

/** One filter with fifteen characters: a state-variable filter, the ladder's modes and two vowels. A distortion can
    stand before or behind it. Owned by its slot. Audio thread. */
class Vantor_FX_Filter final : public EffectModule
{
public:
    Vantor_FX_Filter();

    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override;
    bool isActive() const override { return fade.isAudible(); }

private:
    struct Way
    {
        int type = 0;
        bool distortsFirst = false;
        bool operator== (const Way&) const = default;
    };

    struct Setting
    {
        int type = -1; // none
        float cutoff = 0.0f, resonance = 0.0f;
        bool operator== (const Setting&) const = default;
    };

    struct Coefficients
    {
        double a1, a2, a3;    // of the integrators
        double in, band, low; // shares in the output
    };

    struct Channel
    {
        double integrator1 = 0.0, integrator2 = 0.0;
    };

    void filter (EffectSlice&, int type);
    void runStateVariable (EffectSlice&, int type) noexcept;
    void design (const Setting&) noexcept;
    static void run (float* samples, int count, Channel&, const Coefficients&) noexcept;
    void runLadder (EffectSlice&, int mode);
    void runVowel (EffectSlice&);
    void distort (EffectSlice&);

    OnOffFade fade;
    SliceCopy input;
    LateCopy dry;
    OnOffFade waiting; // of the dry sound, for the ladder
    double rate = 44100.0;

    SoftChange<Way> way;

    std::array<Channel, 2> channels;
    Setting setting;
    Coefficients coefficients{}; // of that setting
    int sinceLook = 0;           // samples since the controls were last read
    VX_MoogLpf ladder;
    LibraryEffect vowel;
    LibraryEffect distortion;
    float distortionMix = 0.0f; // the last one above 0
};
