/*
 * Adds a passing deviation to a steady phase. `tick` alternates between a pause, in which `step`
 * is 0, and a bump, in which `position` runs from -1 to 1; `startBump` draws the bump's length,
 * shape and direction.
 */
#include "dsp/ctrl/lfo/PhaseGenChaos.h"

#include <cmath>

namespace afx::dsp::ctrl::lfo
{

void PhaseGen::tick (int nbr_spl)
{
    phase += step * nbr_spl;
    phase -= std::floor (phase);
}

void PhaseGenChaos::set_speed (double sample_freq, double period)
{
    steady.step = 1 / (period * sample_freq);
    // Two thirds of a period: 29400 samples for one of 44100.
    pause = pauseLeft = std::round (2 / (3 * steady.step));
}

void PhaseGenChaos::set_chaos (double amount)
{
    // Amounts below 1/256 round down to off, which also drops a bump under way.
    level = static_cast<int> (amount * 256);
    if (level <= 0)
        step = deviation = 0;
}

void PhaseGenChaos::tick (int nbr_spl)
{
    steady.tick (nbr_spl);
    if (level <= 0)
        return;

    if (step == 0)
    {
        pauseLeft -= nbr_spl;
        if (pauseLeft > 0)
            return;
        startBump();
    }

    position += step * nbr_spl;
    if (position > 1)
    {
        // A bell ends at 0 and a step at a whole cycle, which `get_phase` wraps away, so this
        // reset makes no jump.
        step = deviation = 0;
        pauseLeft = pause;
        return;
    }
    const double rest = 1 - position * position;
    deviation =
        shape == Shape::bell ? rest * rest * amplitude : std::copysign (0.25 * position * (2 + rest) + 0.5, amplitude);
}

void PhaseGenChaos::startBump()
{
    const auto chance = [this] { return static_cast<double> (random()) / 2147483648.0; };

    const double w = chance();
    // w = 0.5 gives about 0.99, so roughly half of the bumps are shorter than a period.
    const double periods = ((2.1875 * w + 1.25) * w + 0.3125) * w + 0.25; // that the bump lasts: 0.25 to 4
    step = 2 * steady.step / periods;
    position = -1;

    // Level 64 makes about a quarter of the bumps steps.
    shape = static_cast<int> (random() % 256) < level ? Shape::step : Shape::bell;
    amplitude = shape == Shape::bell ? std::pow (chance(), 2) : 1;
    // A short step only ever goes forwards.
    if ((shape == Shape::bell || periods >= 1) && random() % 2 == 1)
        amplitude = -amplitude;
}

double PhaseGenChaos::get_phase() const
{
    const double phase = steady.phase + deviation;
    // Also lifts negative sums: -0.25 becomes 0.75.
    return phase - std::floor (phase);
}

void PhaseGenChaos::clear_buffers()
{
    step = deviation = 0;
    pauseLeft = pause;
    random.seed();
}

} // namespace afx::dsp::ctrl::lfo
