/*
 * Passes an oscillator's value through an optional hold and an optional three-stage smoother. Each
 * setter stores its value, then hands the settings to the oscillator in `storage` and derives the
 * per-sample rates of both stages again. `tick` moves everything on in one or two runs, split
 * where the hold takes a value, and `get_val` reads the last stage that is on. A rate of 0 marks a
 * stage as off.
 */
#include "dsp/ctrl/lfo/LfoModule.h"

#include "dsp/core/FastMath.h"

#include <algorithm>
#include <cmath>

namespace afx::dsp::ctrl::lfo
{
namespace
{

// These share one signature so that OscShape can hold any of them as a pointer; only `varislope`
// reads the settings.
double sine (double phase, const OscSettings&) { return core::fastSine (static_cast<float> (phase)); }
double tri (double phase, const OscSettings&) { return 1 - 4 * std::abs (phase - 0.5); }
double square (double phase, const OscSettings&) { return phase < 0.5 ? -1 : 1; }
double saw (double phase, const OscSettings&) { return 2 * phase - 1; }
double parabola (double phase, const OscSettings&) { return 1 - 2 * (2 * phase - 1) * (2 * phase - 1); }

double varislope (double phase, const OscSettings& settings)
{
    // With turn 0.25 and squareness 0.5 the height is 1: the wave falls from 1 to 0, jumps to -1
    // at phase 0.25 and rises to 0. At squareness 1 the height is 0, which leaves 1 before the
    // turn and -1 after it.
    const auto& [turn, squareness] = settings.variation;
    const double height = 2 * (1 - squareness);
    return phase < turn ? 1 - height * phase / turn : height * (phase - turn) / (1 - turn) - 1;
}

} // namespace

LfoModule::LfoModule()
    : storage (std::in_place_type<OscShape>, sine)
{
    // A new oscillator has no speed until its first update.
    osc().update (settings);
}

OscInterface& LfoModule::osc()
{
    // The reference ends with the next `emplace` in `set_type`, so it is fetched anew for each use
    // and never stored.
    return std::visit ([] (OscInterface& chosen) -> OscInterface& { return chosen; }, storage);
}

const OscInterface& LfoModule::osc() const
{
    return std::visit ([] (const OscInterface& chosen) -> const OscInterface& { return chosen; }, storage);
}

template <typename Value>
void LfoModule::change (Value& setting, Value value)
{
    // `setting` refers to a member that the two calls below read, so it is stored first. Both
    // stages are measured in periods, so a new period or sample rate changes their rates too.
    setting = value;
    osc().update (settings);
    updateStages();
}

void LfoModule::set_sample_freq (double freq) { change (settings.sample_freq, freq); }
void LfoModule::set_period (double seconds) { change (settings.period, seconds); }
void LfoModule::set_chaos (double amount) { change (settings.chaos, amount); }
void LfoModule::set_phase_dist (double firstHalf) { change (settings.phase_dist, firstHalf); }
void LfoModule::set_phase_dist_offset (double phase) { change (settings.phase_dist_offset, phase); }
void LfoModule::set_sign (bool inverted) { change (settings.sign, inverted); }
void LfoModule::set_polarity (bool unipolar) { change (settings.polarity, unipolar); }
void LfoModule::set_snh (double ratio) { change (snh, ratio); }
void LfoModule::set_smooth (double ratio) { change (smooth, ratio); }

void LfoModule::set_variation (int index, double value)
{
    change (settings.variation[static_cast<std::size_t> (index)], value);
}

void LfoModule::set_type (Type newType)
{
    if (newType == type)
        return;

    // Read before `emplace` destroys the old oscillator.
    const double phase = osc().get_phase();
    type = newType;
    switch (type)
    {
        case Type::sine: storage.emplace<OscShape> (sine); break;
        case Type::tri: storage.emplace<OscShape> (tri); break;
        case Type::square: storage.emplace<OscShape> (square); break;
        case Type::saw: storage.emplace<OscShape> (saw); break;
        case Type::parabola: storage.emplace<OscShape> (parabola); break;
        case Type::nPhase: storage.emplace<OscNPhase> (OscNPhase::Mode::nPhase); break;
        case Type::biphase: storage.emplace<OscNPhase> (OscNPhase::Mode::biphase); break;
        case Type::varislope: storage.emplace<OscShape> (varislope); break;
        case Type::noiseFlt1: storage.emplace<OscNoiseFlt> (1); break;
        case Type::noiseFlt2: storage.emplace<OscNoiseFlt> (2); break;
    }
    // The update comes first: OscNPhase works out its place from the phase with values that
    // `update` derives.
    osc().update (settings);
    set_phase (phase);
}

void LfoModule::set_phase (double phase)
{
    osc().set_phase (phase);
    snhPhase = phase;
    heldValue = osc().get_val();
}

void LfoModule::updateStages()
{
    constexpr double least = 1e-6;
    const double periodSamples = settings.period * settings.sample_freq;

    // When the hold is switched on it takes the present value, as `heldValue` may be old. The test
    // needs the previous `snhStep`, so it comes before the new one.
    if (snh > least && snhStep == 0)
        heldValue = osc().get_val();
    snhStep = snh > least ? 1 / (snh * periodSamples) : 0;

    // Starts the smoother at its input, so that it doesn't glide in from old values. `held`
    // depends on `snhStep`, which therefore has to be up to date here.
    if (smooth > 0 && smoothDecay == 0)
        smoothed.fill (held());
    // After 3/7 of the smoothing time each stage has 2^-5.75, about 2 %, of a constant difference
    // left.
    smoothDecay = smooth > 0 ? -5.75 / (smooth * periodSamples * 3 / 7 + 0.1) : 0;
}

void LfoModule::tick (int nbr_spl)
{
    // A value is taken in the middle of the block when its time comes there; of several, the last one counts.
    int first = nbr_spl;
    // From hold phase 0.5 with a step of 0.01, 64 samples lead to 1.14: the runs are 50 and 14
    // samples long. When the hold is off and its phase is below 1, `end` is 0 and nothing is
    // divided by the step.
    if (const double end = std::floor (snhPhase + nbr_spl * snhStep); end >= 1)
        first = std::min (nbr_spl, static_cast<int> (std::ceil ((end - snhPhase) / snhStep)));

    run (first);
    if (first < nbr_spl)
        run (nbr_spl - first);
}

void LfoModule::run (int nbr_spl)
{
    osc().tick (nbr_spl);

    if (smoothDecay < 0)
    {
        // The share of the difference that the whole run covers: an exponent of -1 gives one half.
        // This comes before the hold takes a new value, so the run glides towards the one that was
        // held during it.
        const double way = 1 - std::exp2 (smoothDecay * nbr_spl);
        double target = held();
        for (double& stage : smoothed)
            target = stage += (target - stage) * way;
    }
    if (snhStep > 0)
    {
        snhPhase += nbr_spl * snhStep;
        if (snhPhase >= 1)
        {
            snhPhase -= std::floor (snhPhase);
            heldValue = osc().get_val();
        }
    }
}

double LfoModule::get_val() const { return smoothDecay < 0 ? smoothed.back() : held(); }

void LfoModule::clear_buffers()
{
    // The oscillator goes first, since the hold and the smoother restart from its value.
    osc().clear_buffers();
    snhPhase = 0;
    heldValue = osc().get_val();
    smoothed.fill (heldValue);
}

} // namespace afx::dsp::ctrl::lfo
