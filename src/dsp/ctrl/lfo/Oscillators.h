#pragma once

#include "dsp/ctrl/lfo/OscInterface.h"
#include "dsp/ctrl/lfo/PhaseGenChaos.h"

/** The oscillators that an LfoModule chooses from. */
namespace afx::dsp::ctrl::lfo
{

/** A waveform read at a phase that may stray. */
class OscShape final : public OscInterface
{
public:
    /** -1 to 1, from a phase between 0 and 1. */
    using Wave = double (*) (double phase, const OscSettings&);

    explicit OscShape (Wave waveToUse)
        : wave (waveToUse)
    {
    }

    void update (const OscSettings&) override;
    void set_phase (double phase) override { generator.set_phase (phase); }
    void tick (int nbr_spl) override { generator.tick (nbr_spl); }
    double get_val() const override;
    double get_phase() const override { return generator.get_phase(); }
    void clear_buffers() override { generator.clear_buffers(); }

private:
    Wave wave;
    PhaseGenChaos generator;
    OscSettings settings{ .sample_freq = 0 }; // none yet
};

/** A sine whose phase jumps between evenly spaced places, at a speed of its own. */
class OscNPhase final : public OscInterface
{
public:
    enum class Mode
    {
        nPhase, // 2 to 8 places
        biphase // 2 places, their distance is a setting
    };

    explicit OscNPhase (Mode modeToUse)
        : mode (modeToUse)
    {
    }

    void update (const OscSettings&) override;
    void set_phase (double phase) override;
    void tick (int nbr_spl) override;
    double get_val() const override;
    double get_phase() const override { return generator.phase; }

private:
    Mode mode;
    PhaseGen generator;
    OscSettings settings;
    int places = 2;
    double distance = 0; // from place to place, in cycles
    double jumpsPerPeriod = 1;
    double place = 0; // 0 to `places`; the whole part counts
};

/** Noise through a low-pass filter at the LFO's rate. Knows neither sign nor polarity. */
class OscNoiseFlt final : public OscInterface
{
public:
    /** The order of the filter is 1 or 2. */
    explicit OscNoiseFlt (int orderToUse)
        : order (orderToUse)
    {
    }

    void update (const OscSettings&) override;
    void set_phase (double phase) override { generator.phase = phase; }
    void tick (int nbr_spl) override;
    double get_val() const override;
    double get_phase() const override { return generator.phase; }
    void clear_buffers() override;

private:
    int order;
    PhaseGen generator; // only to report a phase
    std::minstd_rand random;
    int interval = 64; // samples from one value to the next
    int counter = 0;
    double coef = 0, gain = 1;
    std::array<double, 2> stages{};
};

} // namespace afx::dsp::ctrl::lfo
