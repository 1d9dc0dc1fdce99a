/*
 * Turns cutoff and resonance into the ladder's coefficients and moves the running filter towards
 * them. `set_param` writes only `target`; the sound changes once `glide` and `advance`, or
 * `arrive`, carry that over to `coefs`.
 */
#include "dsp/va/MoogLadderZdf.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace afx::dsp::va
{

using std::numbers::pi;

void MoogLadderZdf::set_param (float cutoffHz, float reso, float gain_comp)
{
    constexpr double ringing = 4.00000048; // loop gain just above the one at which four stages ring for ever
    constexpr double binomial[]{ 4, 6, 4, 1 };

    // `reso` must not be negative, or the fourth root below is NaN.
    const double loop = ringing * reso;
    // The cap keeps the angle below a quarter turn, where the tangent would run off to infinity.
    const double angle = pi * std::min<double> (cutoffHz / sampleRate, 0.49);

    // Resonance moves the peak away from the cutoff; this moves it back.
    const double d = std::pow (loop, 0.25);
    // A loop gain of 0 or 4 gives 1, no correction; a loop gain of 1 gives about 0.77, which
    // raises g.
    const double correction = std::sqrt ((d - std::numbers::sqrt2) * d + 1);

    const double g = std::tan (angle) / correction;
    const double gPerOctave = (g * g + 1) * angle * std::numbers::ln2;
    const double h = 1 / (1 + g);
    const double gain = 1 - h;
    const double gain4 = gain * gain * gain * gain;
    const double pole = (g - 1) * h;

    const auto set = [this] (std::size_t index, double value) { target[index] = static_cast<float> (value); };
    set (tangent, g);
    set (tangentPerOctave, gPerOctave);
    set (stageGain, gain);
    set (stageGainPerOctave, h * gPerOctave);

    const double inputScale = -1 / (loop * gain4 + 1) / level;
    set (inputGain, inputScale);
    set (outputGain, level * (1 + gain_comp * std::min (ringing, loop)));
    double power = 1;
    for (std::size_t i = 0; i < 4; ++i)
    {
        power *= pole;
        const double input = -binomial[i] * loop * gain4;
        set (inputCoef + i, inputScale * input);
        set (outputCoef + i, inputScale * (input - binomial[i] * power) * loop * level);
    }
}

bool MoogLadderZdf::glide (int samples)
{
    // On false, `steps` still holds the previous glide, so `advance` must not be called. Repeated
    // adding can miss the target by rounding; `arrive` makes both equal, so this test holds next
    // time.
    if (coefs == target)
        return false;
    for (std::size_t i = 0; i < coefCount; ++i)
        steps[i] = (target[i] - coefs[i]) / static_cast<float> (samples);
    return true;
}

void MoogLadderZdf::clear_buffers()
{
    for (auto* states : { integrator, memory })
        std::fill_n (states, 4, Vf32{});
    std::fill_n (delayed, 3, Vf32{});
    prediction = Vf32{};
    arrive();
}

} // namespace afx::dsp::va
