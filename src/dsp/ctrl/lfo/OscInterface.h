#pragma once

#include <array>

namespace afx::dsp::ctrl::lfo
{

/** What an oscillator is told. Its owner keeps the settings, so that they outlive a change of the waveform. */
struct OscSettings
{
    double sample_freq = 44100;
    double period = 1;            // seconds
    double chaos = 0;             // 0 to 1: how wild the phase strays
    double phase_dist = 0.5;      // part of the cycle that the first half of the waveform takes
    double phase_dist_offset = 0; // where that part starts, in cycles
    bool sign = false;            // upside down
    bool polarity = false;        // 0 to 1 in place of -1 to 1
    std::array<double, 2> variation{};

    /** Bends a phase as phase_dist and its offset ask. */
    double distort (double phase) const;
    /** A waveform between -1 and 1 with its sign and polarity. */
    double output (double wave) const;
};

/** The oscillator inside an LfoModule. It moves on by whole blocks and is read once for each. */
class OscInterface
{
public:
    virtual ~OscInterface() = default;

    /** Takes over settings that changed. The phase stays. */
    virtual void update (const OscSettings&) = 0;

    virtual void set_phase (double phase) = 0;
    virtual void tick (int nbr_spl) = 0;
    virtual double get_val() const = 0;
    virtual double get_phase() const = 0;

    /** Starts chance anew. The phase stays. */
    virtual void clear_buffers() {}
};

} // namespace afx::dsp::ctrl::lfo
