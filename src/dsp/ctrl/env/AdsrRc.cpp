/*
 * Runs the envelope as an asymptote plus a distance `x` that shrinks by a constant factor per
 * sample. `start` sets both from the present value and works out how many samples the segment
 * needs; `process_block` counts them down, and `finishSegments` moves on when none are left.
 * Setters go through `update`, which starts a running segment again from where it stands, so the
 * output stays continuous.
 */
#include "dsp/ctrl/env/AdsrRc.h"

#include <algorithm>
#include <cmath>

namespace afx::dsp::ctrl::env
{

AdsrRc::AdsrRc()
{
    // From 0 the attack aims at 1.5, so `x` shrinks from 1.5 to 0.5 in just `time`, and the value
    // is then 1.
    curves[attack] = { .time = 0.005, .target = 1, .threshold = 0.5, .start = 1.5 };
    curves[decay] = { .time = 0.05, .target = 0.75, .threshold = 0.01, .start = 1 };
    curves[release] = { .time = 0.1, .target = 0, .threshold = 0.01, .start = 1 };
    set_sample_freq (44100);
}

void AdsrRc::set_sample_freq (float hz)
{
    sampleRate = hz;
    for (auto segment : { attack, decay, release })
        update (segment);
}

void AdsrRc::set_atk_time (float seconds) { setTime (attack, seconds); }
void AdsrRc::set_dcy_time (float seconds) { setTime (decay, seconds); }
void AdsrRc::set_rls_time (float seconds) { setTime (release, seconds); }

void AdsrRc::set_sus_lvl (float level)
{
    // NaN fails the comparison and becomes 0 too.
    curves[decay].target = level > 0 ? std::min (level, 1.0f) : 0;
    // Sustain only holds a value, so a new level is reached by another decay, which can also rise.
    if (current == sustain)
        start (decay);
    else
        update (decay);
    finishSegments();
}

void AdsrRc::note_on()
{
    start (attack);
    finishSegments();
}

void AdsrRc::note_off()
{
    if (current == idle || current == release)
        return;
    start (release);
    finishSegments();
}

void AdsrRc::process_block (float dst[], int n)
{
    while (n > 0)
    {
        if (current == idle || current == sustain)
        {
            std::fill_n (dst, n, static_cast<float> (value()));
            return;
        }

        // Stops at the end of the segment or of the block, so a segment can change at any sample
        // within a block.
        const int count = std::min (remaining, n);
        const double multiplier = curves[current].multiplier;
        for (int i = 0; i < count; ++i)
        {
            dst[i] = static_cast<float> (asymptote + x);
            x *= multiplier;
        }
        remaining -= count;
        dst += count;
        n -= count;
        finishSegments();
    }
}

/** Leaves the present value where it is and aims past the segment's target. */
void AdsrRc::start (Segment segment)
{
    constexpr double closeEnough = 0.05; // an attack this near to its end is skipped

    const auto& [time, target, threshold, startDistance, multiplier] = curves[segment];
    const double v = value();
    const double distance = std::abs (v - target);

    current = segment;
    // The aim lies beyond the target as seen from the value: a decay from 1 to 0.75 aims at 0.74,
    // so `x` starts at 0.26 and the segment ends when it has shrunk to 0.01.
    asymptote = target + std::copysign (threshold, target - v);
    x = v - asymptote;
    remaining = distance <= std::min (closeEnough, threshold)
                    ? 0
                    : static_cast<int> (std::ceil (std::log (threshold / std::abs (x)) / std::log (multiplier)));
}

void AdsrRc::finishSegments()
{
    // A loop, as segments may have no length: at value 1 with a sustain level of 1, attack and
    // decay both end in one call.
    while (remaining <= 0 && current != idle && current != sustain)
    {
        if (current == attack)
        {
            start (decay);
            continue;
        }
        // Has to come before `x` is cleared, since `value` reads it. Idle is exactly 0, whatever
        // the release left.
        asymptote = current == decay ? value() : 0;
        x = 0;
        current = current == decay ? sustain : idle;
    }
}

void AdsrRc::update (Segment segment)
{
    auto& curve = curves[segment];
    // At least one sample, so that a time of 0 doesn't divide by 0.
    const double samples = std::max (1.0, curve.time * sampleRate);
    curve.multiplier = std::pow (curve.threshold / curve.start, 1 / samples);
    if (current != segment)
        return;

    start (segment);
    if (segment == decay && remaining > 0)
        remaining = static_cast<int> (std::lrint (samples)); // a decay that is changed gets its full length again
    finishSegments();
}

void AdsrRc::setTime (Segment segment, float seconds)
{
    curves[segment].time = std::max (0.0f, seconds);
    update (segment);
}

} // namespace afx::dsp::ctrl::env
