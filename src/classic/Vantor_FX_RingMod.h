#pragma once

#include "classic/EffectModule.h"
#include "classic/OscillatorBank.h"
#include "classic/QUVEX_for_quvex.h"
#include "classic/SliceMix.h"
#include "dsp/mix/Glide.h"

#include <array>

/** Ring and amplitude modulation: an oscillator on a note multiplies the sound or takes its place. The note can glide,
   and the level of the sound can bend it. Owned by its slot. Audio thread. */
class Vantor_FX_RingMod final : public EffectModule
{
public:
    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { store.empty(); }
    bool isActive() const override { return fade.isAudible(); }

private:
    /** The note that a piece of the slice ends with. */
    static double noteAt (const EffectSlice&, int mode, int start, int end) noexcept;
    static std::array<double, 2> ratiosAt (const EffectSlice&, int end) noexcept;
    void glideTo (double note, const EffectSlice&, int count) noexcept;
    void oscillate (EffectSlice&, int mode) noexcept;

    double rate = 44100.0;
    double frequency = 0.0; // Hz, on its way to that of the note; 0: none yet
    float lastSpread = 0.5f;
    afx::dsp::mix::Glide gain;

    OscillatorBank oscillators;
    QUVEX_for_quvex store{ QUVEX_for_quvex::Start::zeroCrossing };
    SoftChange<int> mode;
    OnOffFade fade;
    SliceCopy input;
};
