#pragma once

#include "classic/MipMapFlt.h"

#include <vector>

/** The waveforms of all oscillators, in the order that presets know and the value texts name. */
struct OscillatorWaveform
{
    resamp_mip::MipMapFlt cycle;
    float mean; // its direct current

    static constexpr std::size_t count = 39;

    /** Those of the whole process. The first call makes them, which takes some milliseconds. */
    static const std::vector<OscillatorWaveform>& all();
};
