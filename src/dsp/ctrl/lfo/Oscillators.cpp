/*
 * Turns settings into speeds and coefficients in `update`, moves on in `tick` and gives a value in
 * `get_val`. The shaped and the jumping oscillator compute their waveform only when read, from the
 * phase they have reached; the noise runs its filter in `tick`, and reading it only picks a stage
 * and clamps it.
 */
#include "dsp/ctrl/lfo/Oscillators.h"

#include "dsp/core/FastMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace afx::dsp::ctrl::lfo
{

void OscShape::update (const OscSettings& changed)
{
    // `set_speed` restarts the pause between bumps, so a change of any other setting mustn't call
    // it.
    if (changed.sample_freq != settings.sample_freq || changed.period != settings.period)
        generator.set_speed (changed.sample_freq, changed.period);
    generator.set_chaos (changed.chaos);
    settings = changed;
}

double OscShape::get_val() const { return settings.output (wave (settings.distort (generator.get_phase()), settings)); }

void OscNPhase::update (const OscSettings& changed)
{
    const bool biphase = mode == Mode::biphase;
    settings = changed;
    // Variation 1 at 0, 0.5 and 1 gives 2, 5 and 8 places.
    places = biphase ? 2 : static_cast<int> (std::lround (6 * settings.variation[1] + 2));
    distance = biphase ? settings.variation[1] : 1.0 / places;
    jumpsPerPeriod = std::exp2 (8 * settings.variation[0]);
    // In nPhase mode the sine itself moves on by only one place's distance in a period; the jumps
    // do the rest.
    generator.step = (biphase ? 1 : 1.0 / places) / (settings.sample_freq * settings.period);
}

void OscNPhase::set_phase (double phase)
{
    generator.phase = phase;
    place = std::fmod (places * jumpsPerPeriod * phase, places);
}

void OscNPhase::tick (int nbr_spl)
{
    generator.tick (nbr_spl);
    place = std::fmod (place + nbr_spl * jumpsPerPeriod / (settings.sample_freq * settings.period), places);
}

double OscNPhase::get_val() const
{
    // With 4 places, a `place` of 2.7 adds 2 * 0.25, half a cycle.
    const double phase = std::floor (place) * distance + generator.phase;
    return settings.output (core::fastSine (static_cast<float> (settings.distort (phase - std::floor (phase)))));
}

void OscNoiseFlt::update (const OscSettings& settings)
{
    generator.step = 1 / (settings.sample_freq * settings.period);
    // A power of two that keeps the values at about 512 to 1024 a second: 64 samples at 44100 Hz,
    // 128 at 96000 Hz.
    interval = 1 << std::max (0, static_cast<int> (std::lround (std::log2 (settings.sample_freq) - 9.5)));

    const double cutoff = std::min (0.4375, interval * generator.step);      // relative to the rate of the values
    const double c = 2 * std::pow (std::sin (std::numbers::pi * cutoff), 2); // 1 - cos (w), also for the slowest w
    // Puts the half-power point of a one-pole low-pass at the cutoff.
    coef = std::sqrt (c * (c + 2)) - c;
    gain = std::sqrt (0.5 / cutoff);
}

void OscNoiseFlt::tick (int nbr_spl)
{
    generator.tick (nbr_spl);
    // The remainder carries over, so the block size doesn't change the rate: at interval 64, a
    // counter of 40 and a block of 100 make two values and leave 12.
    for (counter += nbr_spl; counter >= interval; counter -= interval)
    {
        double x = gain * std::uniform_real_distribution<double> (-1, 1) (random);
        for (double& stage : stages)
            x = stage += (x - stage) * coef;
    }
}

// The gain keeps the loudness at every speed, so a rare peak goes beyond the range.
double OscNoiseFlt::get_val() const { return std::clamp (stages[static_cast<std::size_t> (order - 1)], -1.0, 1.0); }

void OscNoiseFlt::clear_buffers()
{
    stages = {};
    counter = 0;
    // Back to the default seed, so the same noise follows each time.
    random.seed();
}

} // namespace afx::dsp::ctrl::lfo
