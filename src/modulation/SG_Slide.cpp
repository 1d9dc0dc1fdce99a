/*
 * Moves a value towards its targets sample by sample, either along a straight ramp or as a mass
 * whose velocity carries over from slice to slice. The settings become steps per sample once, when
 * they change, and each run then applies them to every sample in turn.
 */
#include "modulation/SG_Slide.h"

#include <algorithm>
#include <cmath>

double SG_Slide::seconds (float setting) noexcept
{
    const auto square = static_cast<double> (setting) * static_cast<double> (setting);
    return 8.0 * square * square;
}

float SG_Slide::perSample (float setting, double sampleRate) noexcept
{
    // A setting of 0.5 takes 0.5 seconds, 22050 samples at 44100 Hz, so the step is 1/22050. Zero
    // samples give 1, a jump.
    const auto samples = static_cast<float> (sampleRate * seconds (setting));
    return samples > 0.0f ? std::min (1.0f, 1.0f / samples) : 1.0f;
}

void SG_Slide::set (float up, float down, float inertia, double sampleRate) noexcept
{
    const Settings fresh{ up, down, inertia, sampleRate };
    if (fresh == last)
        return;

    last = fresh;
    stepUp = perSample (up, sampleRate);
    stepDown = perSample (down, sampleRate);
    force = perSample (inertia, sampleRate);
}

float SG_Slide::next (float from, float target, bool stands) noexcept
{
    if (force >= 1.0f)
        return target > from ? std::min (target, from + stepUp) : std::max (target, from - stepDown);

    const auto distance = std::sqrt (std::abs (from - target));
    // The distance is a square root, so 0.0001 means 0.00000001 in the value. While targets still
    // move, the mass must keep its velocity even when it meets one.
    if (stands && distance <= 0.0001f && std::abs (velocity) <= 2.0f * force)
    {
        velocity = 0.0f;
        return target;
    }

    // Moves by the velocity of the sample before; the new one acts only in the next. Damping falls
    // from 1 at full distance to 0.9999 at the target, so the swing dies out.
    const auto value = std::clamp (from + velocity, 0.0f, 1.0f);
    const auto damping = std::min (1.0f, distance * 0.0001f + 0.9999f);
    if (target <= value)
        velocity = std::max (-stepDown, damping * (velocity - force * std::abs (velocity - stepDown)));
    else
        velocity = std::min (stepUp, damping * (velocity + force * std::abs (velocity - stepUp)));
    return value;
}

float SG_Slide::run (float* targets, int count, float from, bool stands) noexcept
{
    if (force >= 1.0f && stepUp >= 1.0f && stepDown >= 1.0f)
        return targets[count - 1];

    for (int i = 0; i < count; ++i)
        from = targets[i] = next (from, targets[i], stands);

    // Sample count is the first of the next slice, which computes it again, so its velocity must
    // not be kept. The array needs count + 1 entries.
    const auto velocityAtEnd = velocity;
    targets[count] = next (from, targets[count], stands);
    velocity = velocityAtEnd;
    return from;
}
