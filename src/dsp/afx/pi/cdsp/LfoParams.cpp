/*
 * Passes an effect's LFO parameters on to its oscillator, but only those settings whose group bit
 * is set.
 */
#include "dsp/afx/pi/cdsp/LfoParams.h"

namespace afx::pi::cdsp
{

void updateLfo (dsp::ctrl::lfo::LfoModule& lfo, const ParamStateSet& params, int first, unsigned groups)
{
    using Type = dsp::ctrl::lfo::LfoModule::Type;
    constexpr Type types[]{ Type::sine,    Type::tri,    Type::square,    Type::saw,      Type::parabola,
                            Type::biphase, Type::nPhase, Type::varislope, Type::noiseFlt2 }; // as the waveforms

    const auto value = [&] (LfoParam index) { return params.get_val_end_nat (first + index); };

    // Speed stands at index 0 of the whole list, not at an offset from `first`. It must not be 0,
    // as the period is its inverse.
    if (groups & lfoSpeedGroup)
        lfo.set_period (1 / params.get_val_end_nat (0));
    if (groups & lfoShapeGroup)
    {
        lfo.set_chaos (value (chaosParam));
        lfo.set_phase_dist (value (phaseDistParam));
        lfo.set_phase_dist_offset (value (phaseDistOffsetParam));
    }
    if (groups & lfoPhaseGroup)
    {
        // A full turn is the same as none, so 1 becomes 0 and the phase stays below 1.
        const double phase = value (phaseParam);
        lfo.set_phase (phase < 1 ? phase : 0);
    }
    if (groups & lfoHoldGroup)
    {
        lfo.set_snh (value (holdParam));
        lfo.set_smooth (value (smoothingParam));
        lfo.set_sign (value (signParam) != 0);
        lfo.set_polarity (value (polarityParam) != 0);
    }
    if (groups & lfoTypeGroup)
    {
        // The value indexes `types` unchecked: a waveform added to the list needs an entry there.
        lfo.set_type (types[static_cast<int> (value (waveformParam))]);
        lfo.set_variation (0, value (variation1Param));
        lfo.set_variation (1, value (variation2Param));
    }
}

} // namespace afx::pi::cdsp
