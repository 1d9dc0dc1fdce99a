#pragma once

#include "dsp/afx/pi/ParamStateSet.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/ctrl/lfo/LfoModule.h"

/** The parameters of an effect that an LFO drives: speed comes first in its list, the others stand at the end. */
namespace afx::pi::cdsp
{

enum LfoParam
{
    waveformParam,
    holdParam,
    smoothingParam,
    chaosParam,
    phaseDistParam,
    phaseDistOffsetParam,
    signParam,
    polarityParam,
    variation1Param,
    variation2Param,
    phaseParam,
    lfoParamCount
};

/** The effects' own groups start with bit 0. */
enum LfoGroup : unsigned
{
    lfoSpeedGroup = 1 << 16,
    lfoShapeGroup = 1 << 17,
    lfoPhaseGroup = 1 << 18,
    lfoHoldGroup = 1 << 19,
    lfoTypeGroup = 1 << 20
};

inline constexpr auto lfoSpeed =
    param::frequency ("Sp\nSpd\nSpeed", param::MapLog{ 0.01, 100 }, 1, "%7.3f").in (lfoSpeedGroup);

inline constexpr param::ParamDesc lfoParams[lfoParamCount]{
    param::choice ("W\nWavef\nWaveform", "Sine\nTriangle\nSquare\nSaw\nParabola\nBiphase\nN-Phase\nVarislope\nNoise")
        .in (lfoTypeGroup),
    param::amount ("SnH\nSplHold\nSample & hold\nSample and hold").in (lfoHoldGroup),
    param::amount ("Sm\nSmooth\nSmoothing").in (lfoHoldGroup),
    param::amount ("C\nChaos\nChaos amt\nChaos amount").in (lfoShapeGroup),
    param::amount ("PDA\nPhDistA\nPhDistAmt\nPhase dist amt\nPhase dist amount\nPhase distortion amount", 0.5)
        .in (lfoShapeGroup),
    param::amount ("PDO\nPhDistO\nPhDistOfs\nPhase dist ofs\nPhase dist offset\nPhase distortion offset")
        .in (lfoShapeGroup),
    param::choice ("Si\nSign", "Normal\nInvert").in (lfoHoldGroup),
    param::choice ("Po\nPolar\nPolarity", "Bipolar\nUnipolar").in (lfoHoldGroup),
    param::amount ("V1\nVar 1\nVariation 1").in (lfoTypeGroup),
    param::amount ("V2\nVar 2\nVariation 2").in (lfoTypeGroup),
    param::angle ("PS\nPh set\nPhase set", param::TplLin{ 0, 1 }).in (lfoPhaseGroup),
};

/** An effect's own parameters and those of its LFO, which starts with this waveform. */
template <std::size_t count>
constexpr auto withLfo (const param::ParamDesc (&own)[count], int waveform)
{
    std::array<param::ParamDesc, count + lfoParamCount> rows{};
    std::ranges::copy (lfoParams, std::ranges::copy (own, rows.begin()).out);
    rows[count + waveformParam].start = waveform;
    return rows;
}

/** Hands over what changed; `first` is where the LFO's rows start. */
void updateLfo (dsp::ctrl::lfo::LfoModule&, const ParamStateSet&, int first, unsigned groups);

} // namespace afx::pi::cdsp
