#pragma once

#include "dsp/ctrl/lfo/Oscillators.h"

#include <variant>

namespace afx::dsp::ctrl::lfo
{

/** A slow oscillator with a choice of waveforms, then sample and hold, then smoothing. Its owner moves it on by a block
    and reads one value for it. The setters may come in any order and survive a change of the waveform; none
    allocates. */
class LfoModule
{
public:
    enum class Type
    {
        sine,      // starts at 0 and rises
        tri,       // -1 at both ends
        square,    // -1, then 1
        saw,       // rises
        parabola,  // -1 at both ends
        nPhase,    // a sine that jumps between 2 to 8 phases (variation 1), 1 to 256 times a period (variation 0)
        biphase,   // a sine that jumps between 2 phases; variation 1 is their distance
        varislope, // falls until variation 0, then rises; variation 1 turns it into a square
        noiseFlt1,
        noiseFlt2 // smoother
    };

    LfoModule();

    void set_sample_freq (double);
    void set_period (double seconds);
    void set_type (Type);
    void set_chaos (double amount);
    void set_phase_dist (double firstHalf);
    void set_phase_dist_offset (double phase);
    void set_sign (bool inverted);
    void set_polarity (bool unipolar);
    void set_variation (int index, double value);

    /** Holds each value for this part of a period; 0 is off. */
    void set_snh (double ratio);
    /** Smooths over this part of a period; 0 is off. */
    void set_smooth (double ratio);

    void set_phase (double phase);

    void tick (int nbr_spl);
    double get_val() const;
    double get_phase() const { return osc().get_phase(); }

    /** Starts chance, hold and smoothing anew. The phase stays. */
    void clear_buffers();

private:
    OscInterface& osc();
    const OscInterface& osc() const;

    template <typename Value>
    void change (Value& setting, Value value);
    void updateStages();
    double held() const { return snhStep > 0 ? heldValue : osc().get_val(); }
    void run (int nbr_spl);

    OscSettings settings;
    Type type = Type::sine;
    std::variant<OscShape, OscNPhase, OscNoiseFlt> storage;

    double snh = 0, smooth = 0; // in periods
    double snhStep = 0;         // per sample; 0 when off
    double snhPhase = 0;
    double heldValue = 0;
    double smoothDecay = 0; // log2 of what one sample leaves of a difference; 0 when off
    std::array<double, 3> smoothed{};
};

} // namespace afx::dsp::ctrl::lfo
