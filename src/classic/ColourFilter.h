#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/mix/Glide.h"

/** What a reverb hears of the sound: its lows, all of it or its highs. Owned by a reverb. Audio thread. */
class ColourFilter
{
public:
    /** Where lows and highs part follows the nominal rate, of which a high sample rate is a multiple. */
    void prepare (double sampleRate, double nominalRate) noexcept;

    /** Moves there during the next block. 0: lows, 0.5: everything, 1: highs. */
    void setColour (float) noexcept;

    void process (core::Vf32 audio[], int count) noexcept;
    void empty() noexcept { low = band = core::Vf32{}; }

private:
    float frequency = 0.0f, damping = 0.0f;
    float rate = 44100.0f, nominal = 44100.0f;
    afx::dsp::mix::Glide lowGain, highGain;
    core::Vf32 low{}, band{};
};
