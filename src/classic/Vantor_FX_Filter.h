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

    /** Two integrators, which all of its types share. */
    struct StateVariable
    {
        std::array<Channel, 2> channels;
        Setting setting;
        Coefficients coefficients{}; // of that setting
    };

    void start (int firstType) noexcept;
    void filter (EffectSlice&, int wantedType);
    void forget (int type) noexcept;
    void run (EffectSlice&, int type);
    void runStateVariable (EffectSlice&, int type) noexcept;
    void design (const Setting&) noexcept;
    static void run (float* samples, int count, Channel&, const Coefficients&) noexcept;
    void runLadder (EffectSlice&, int mode);
    void runVowel (EffectSlice&);
    void distort (EffectSlice&, bool isWanted);

    OnOffFade fade{ OnOffFade::Shape::soft };
    SliceCopy input;
    LateCopy lateInput;
    OnOffFade waiting; // of the dry sound, for the ladder
    double rate = 44100.0;

    int type = 0, formerType = 0;
    OnOffFade takeover{ OnOffFade::Shape::soft }; // of the one from the other

    StateVariable stateVariable;
    VX_MoogLpf ladder;
    LibraryEffect vowel;
    LibraryEffect distortion;
    bool distortsFirst = false; // before the filter
    float distortionMix = 0.0f; // the last one above 0
};
