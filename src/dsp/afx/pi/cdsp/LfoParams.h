#pragma once

#include "dsp/afx/pi/ParamStateSet.h"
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

inline constexpr param::ParamDesc lfoSpeed{ .names = "Sp\nSpd\nSpeed",
                                            .map = param::MapLog{ 0.01, 100 },
                                            .unit = "Hz",
                                            .show = { "%7.3f" },
                                            .start = 1,
                                            .groups = lfoSpeedGroup };

constexpr param::ParamDesc lfoAmount (std::string_view names, unsigned group, double start = 0)
{
    return { .names = names,
             .map = param::TplLin{ 0, 1 },
             .unit = "%",
             .show = { "%5.1f", param::HelperDispNum::Preset::percent },
             .start = start,
             .groups = group };
}

inline constexpr param::ParamDesc lfoParams[lfoParamCount]{
    { .names = "W\nWavef\nWaveform",
      .map = param::TplEnum{ "Sine\nTriangle\nSquare\nSaw\nParabola\nBiphase\nN-Phase\nVarislope\nNoise" },
      .groups = lfoTypeGroup },
    lfoAmount ("SnH\nSplHold\nSample & hold\nSample and hold", lfoHoldGroup),
    lfoAmount ("Sm\nSmooth\nSmoothing", lfoHoldGroup),
    lfoAmount ("C\nChaos\nChaos amt\nChaos amount", lfoShapeGroup),
    lfoAmount ("PDA\nPhDistA\nPhDistAmt\nPhase dist amt\nPhase dist amount\nPhase distortion amount", lfoShapeGroup,
               0.5),
    lfoAmount ("PDO\nPhDistO\nPhDistOfs\nPhase dist ofs\nPhase dist offset\nPhase distortion offset", lfoShapeGroup),
    { .names = "Si\nSign", .map = param::TplEnum{ "Normal\nInvert" }, .groups = lfoHoldGroup },
    { .names = "Po\nPolar\nPolarity", .map = param::TplEnum{ "Bipolar\nUnipolar" }, .groups = lfoHoldGroup },
    lfoAmount ("V1\nVar 1\nVariation 1", lfoTypeGroup),
    lfoAmount ("V2\nVar 2\nVariation 2", lfoTypeGroup),
    { .names = "PS\nPh set\nPhase set",
      .map = param::TplLin{ 0, 1 },
      .unit = "°",
      .show = { "%3.0f", 360.0 },
      .groups = lfoPhaseGroup },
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
