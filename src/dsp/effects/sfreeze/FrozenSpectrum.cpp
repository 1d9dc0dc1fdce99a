/*
 * Keeps a sound as a magnitude, a phase and a phase advance for each bin. After start(), two calls
 * of capture() measure them, then play() or pass() moves the phases on by one frame per call. The
 * advance is measured between two captured frames, so frames must be played at the same distance
 * as they were captured for the pitch to stay.
 */
#include "dsp/effects/sfreeze/FrozenSpectrum.h"

#include "dsp/core/FastMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace afx::pi::sfreeze
{
namespace
{

/** Brings a sum of phases back below a turn. Loops with it vectorise. */
float wrapped (float phase) { return phase - static_cast<float> (static_cast<int> (phase)); }

} // namespace

void FrozenSpectrum::set_size (int binCount)
{
    for (auto* values : { &magnitude, &advance, &phase })
        values->assign (static_cast<std::size_t> (binCount), 0.0f);
    stop();
}

void FrozenSpectrum::start()
{
    // A slot that captures or plays is left alone, so repeated calls don't disturb its sound.
    if (state == State::idle)
        state = State::first;
}

void FrozenSpectrum::capture (const Spectrum& frame)
{
    const auto binCount = magnitude.size();
    if (state == State::first)
    {
        std::copy_n (frame.re.begin(), binCount, advance.begin());
        std::copy_n (frame.im.begin(), binCount, phase.begin());
        state = State::second;
        return;
    }

    constexpr double turn = 2 * std::numbers::pi;
    for (std::size_t k = 0; k < binCount; ++k)
    {
        const double re = frame.re[k], im = frame.im[k], lastRe = advance[k], lastIm = phase[k];
        // The angle from the last value to this one: from (1, 0) to (0, 1) it is 0.25 turns, the
        // other way round -0.25, stored as 0.75. The last values are read first because the lines
        // below overwrite them.
        const double angle = std::atan2 (im * lastRe - re * lastIm, re * lastRe + im * lastIm) / turn;
        const auto level = static_cast<float> (std::hypot (re, im));
        const bool isSound = std::isfinite (angle) && std::isfinite (level);
        magnitude[k] = isSound ? level : 0;
        // wrapped() cuts towards 0 and needs a positive phase, hence the added turn. A bin that
        // isn't finite is silenced, or it would spoil each later frame.
        advance[k] = isSound ? wrapped (static_cast<float> (angle < 0 ? angle + 1 : angle)) : 0;
        const auto start = static_cast<float> (std::atan2 (im, re) / turn);
        phase[k] = isSound ? wrapped (start + 1) : 0;
    }
    state = State::playing;
}

void FrozenSpectrum::pass()
{
    for (std::size_t k = 1; k < magnitude.size(); ++k)
        phase[k] = wrapped (phase[k] + advance[k]);
}

void FrozenSpectrum::turn (float turns)
{
    for (auto& value : phase)
        value = wrapped (value + turns);
}

void FrozenSpectrum::play (Spectrum& sum, float gain)
{
    for (std::size_t k = 1; k < magnitude.size(); ++k)
    {
        phase[k] = wrapped (phase[k] + advance[k]);
        sum.re[k] += core::fastSine (wrapped (phase[k] + 0.25f)) * magnitude[k] * gain;
        sum.im[k] += core::fastSine (phase[k]) * magnitude[k] * gain;
    }
}

} // namespace afx::pi::sfreeze
