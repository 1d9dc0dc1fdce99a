/*
 * Computes the reverb sample by sample, with the combs of both channels packed into vectors. Each
 * sample goes into all combs, the delayed sounds are summed for each channel, and the sum passes
 * the all-pass stages one after another. The feedback and damping set between blocks are reached
 * in a straight line over the next one, after which process_block() settles them itself.
 */
#include "dsp/effects/fv/CombverbCore.h"

#include <cmath>

namespace afx::pi::fv
{

using core::Vf32;

// 48 kHz gives 1 and 96 kHz gives 2. 16 kHz would round to 0 and is lifted to 1, as delays of 0
// samples would be useless.
int CombverbCore::scaleAt (double sample_freq)
{
    return std::max (1, static_cast<int> (std::nearbyint (sample_freq / 44100)));
}

void CombverbCore::set_sample_freq (double sample_freq, Tuning tuning)
{
    // In samples at 44.1 kHz. Whole multiples of them keep their ratios.
    constexpr int combDelays[]{ 1116, 1188, 1277, 1356, 1422, 1491, 1557, 1617 };
    constexpr int allPassDelays[]{ 556, 441, 341, 225 };
    const int spread = tuning == Tuning::spread ? 23 : 0;
    const int scale = scaleAt (sample_freq);

    for (std::size_t i = 0; i < combs.size(); ++i)
    {
        const int first = combDelays[2 * i] * scale, second = combDelays[2 * i + 1] * scale;
        // The first group gets 1116, 1139, 1188 and 1211 at 44.1 kHz. The last entry is the
        // longest of each group, so it can set the size of the shared line.
        combs[i].delays = { first, first + spread * scale, second, second + spread * scale };
        combs[i].line.set_size (combs[i].delays.back());
    }
    for (std::size_t i = 0; i < allPasses.size(); ++i)
    {
        allPasses[i].delay = allPassDelays[i] * scale;
        allPasses[i].line.set_size (allPasses[i].delay);
    }
}

void CombverbCore::set_feedback (float gain, float newDamping)
{
    // The damping filter raises a steady level by 1 / (1 - newDamping), which this factor makes up
    // for: 0.75 and 0.5 give 0.375 / 0.5 = 0.75. With a gain of up to 1, feedback and damping add
    // up to 1 at most, even halfway through a glide.
    feedback.end = gain * (1 - newDamping);
    damping.end = newDamping;
}

void CombverbCore::process_block (Vf32 buf[], int nbr_spl)
{
    const float feedbackStep = feedback.step (nbr_spl), dampingStep = damping.step (nbr_spl);
    for (int i = 0; i < nbr_spl; ++i)
    {
        const float gain = feedback.start + feedbackStep * static_cast<float> (i);
        const float held = damping.start + dampingStep * static_cast<float> (i);
        const Vf32 in{ buf[i][0], buf[i][1], buf[i][0], buf[i][1] };

        Vf32 sum{};
        for (auto& comb : combs)
        {
            // Each lane reads at its own delay, and before the line moves on by push_sample().
            const auto past = [&comb] (std::size_t lane) { return (*comb.line.at (comb.delays[lane]))[lane]; };
            const Vf32 y{ past (0), past (1), past (2), past (3) };
            comb.damped = comb.damped * held + y * gain;
            comb.line.push_sample (in + comb.damped);
            sum += y;
        }

        Vf32 x{ sum[0] + sum[2], sum[1] + sum[3] };
        for (auto& allPass : allPasses)
        {
            const Vf32 z = *allPass.line.at (allPass.delay);
            // Each trip halves the echo. A steady x builds up to 2x in the line, so z - x gives x
            // again.
            allPass.line.push_sample (z * 0.5f + x);
            x = z - x;
        }
        buf[i] = x;
    }
    feedback.arrive();
    damping.arrive();
}

void CombverbCore::clear_buffers()
{
    for (auto& comb : combs)
    {
        comb.line.clear_buffers();
        comb.damped = Vf32{};
    }
    for (auto& allPass : allPasses)
        allPass.line.clear_buffers();
    feedback.arrive();
    damping.arrive();
}

} // namespace afx::pi::fv
