/*
 * Makes a stereo reverb from two halves joined in a ring: the sound leaving the second half goes
 * through a short loop line back to the first, and input joins before each half. The setters turn
 * their values into lengths, coefficients and steps that process_block uses later; many depend on
 * the sample rate, so set_sample_freq has to come before them. A block is cut into steps that the
 * shortest moving delay allows. In each step both halves run first, then the outputs read from the
 * memories of their lines. While frozen, measured loudness replaces the decay as loop gain.
 */
#include "dsp/effects/verb2/ReverbPlate.h"

#include "dsp/core/Hash.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace afx::pi::verb2
{
namespace
{

/** The delays were tuned in samples at this rate. */
constexpr double tuned (int samples) { return samples / 29761.0; }

// A step reads the loop before it writes to it, so this must not be less than the longest step,
// which updateStep limits to piapi::maxBlock.
constexpr int loopLength = piapi::maxBlock; // samples; the second half is shorter by them
constexpr double maxSize = 4;
constexpr double lowestCorner = 2.5; // Hz: hundreds of rounds leave the bass alone
// The room made in set_sample_freq and the upper limit in advance are the same sum of these
// values. Change both together, or a delay could reach past its memory.
constexpr double minModulated = 0.001, maxSweep = 0.03, randomDepth = 0.005; // seconds

struct HalfDelays
{
    double first, line1, second, line2;
};
// At size 1 they add up to 21589 tuned samples, about 0.725 seconds for a whole round. updateStep
// relies on the very first value being the shortest of the modulated delays.
constexpr HalfDelays halfDelays[]{ { tuned (672), tuned (4453), tuned (1800), tuned (3720) },
                                   { tuned (908), tuned (4217), tuned (2656), tuned (3163) } };

constexpr double diffuserDelays[]{ tuned (142), tuned (107), tuned (379), tuned (277) };

enum class Source
{
    line1,
    second,
    line2
};

/** Where the outputs listen: first in the other half, then in their own. */
struct Tap
{
    Source source;
    bool isOwnHalf;
    float gain;
    double delays[2]; // for each output
};
// These times do not follow the room size, as the taps read the memories directly.
constexpr Tap taps[]{
    { Source::line1, false, 1, { tuned (266), tuned (353) } },
    { Source::line1, false, 1, { tuned (2974), tuned (3627) } },
    { Source::second, false, -1, { tuned (1913), tuned (1228) } },
    { Source::line2, false, 1, { tuned (1996), tuned (2673) } },
    { Source::line2, true, -1, { tuned (1990), tuned (2111) } },
    { Source::second, true, -1, { tuned (187), tuned (335) } },
    { Source::line1, true, -1, { tuned (1066), tuned (121) } },
};

} // namespace

ReverbPlate::ReverbPlate()
{
    for (std::size_t i = 0; i < halves; ++i)
    {
        tank[i].firstModulation.delay = halfDelays[i].first;
        tank[i].secondModulation.delay = halfDelays[i].second;
    }
}

// Makes room for the largest size and the deepest movement at once, so later settings need no
// more. Line lengths, filter corners, saw steps and maxStep also depend on the rate but are worked
// out in the other setters, which must therefore run again after this.
void ReverbPlate::set_sample_freq (double sample_freq)
{
    rate = sample_freq;
    for (std::size_t i = 0; i < halves; ++i)
    {
        const auto room = [] (double delay) { return maxSize * delay + maxSweep + randomDepth; };
        const auto longest = [this] (double delay) { return static_cast<int> (std::ceil (maxSize * delay * rate)); };
        tank[i].first.set_size (rate, room (halfDelays[i].first));
        tank[i].second.set_size (rate, room (halfDelays[i].second));
        tank[i].line1.set_size (longest (halfDelays[i].line1));
        tank[i].line2.set_size (longest (halfDelays[i].line2));
    }
    for (auto& output : outputs)
        for (std::size_t i = 0; i < output.diffusers.size(); ++i)
            output.diffusers[i].set_size (rate, diffuserDelays[i]);
    loop.set_size (loopLength);
}

// An all-pass filter feeds on its own output, so a step must end before its shortest delay comes
// round. At size 1 without a pitch shift that is 672 / 29761 - 0.005, or about 0.0176 seconds.
void ReverbPlate::updateStep()
{
    const double shortest = std::max (minModulated, halfDelays[0].first * size - std::abs (sweepDepth) - randomDepth);
    maxStep = std::clamp (tank[0].first.memory().estimate_max_one_shot_proc_w_feedback (shortest), 1, piapi::maxBlock);
}

void ReverbPlate::Cuts::applyTo (cdsp::FadedChange<dsp::iir::Band<float>>& filter, double sampleRate) const
{
    if (low <= high)
        filter.change().set_pass (low / sampleRate, high / sampleRate);
    else
        filter.change().set_gap (low / sampleRate, high / sampleRate);
}

void ReverbPlate::set_output (double lowCutHz, double highCutHz, float diffusion)
{
    for (auto& output : outputs)
    {
        Cuts{ lowCutHz, highCutHz }.applyTo (output.filter, rate);
        for (std::size_t i = 0; i < output.diffusers.size(); ++i)
            output.diffusers[i].set_coef (diffusion * (i < 2 ? 0.7f : 0.5f));
    }
}

void ReverbPlate::set_tank (double lowCutHz, double highCutHz, float diffusion)
{
    // Kept apart from the filters, so that cuts set during a freeze take effect when it ends.
    dampingCuts = { lowCutHz, highCutHz };
    for (auto& half : tank)
    {
        half.first.set_coef (-0.75f * diffusion);
        half.second.set_coef (0.625f * diffusion);
    }
    updateDamping();
}

void ReverbPlate::set_freeze (bool shouldFreeze)
{
    // Only a real change starts the measurement anew; a repeated call leaves the level of the
    // first round in force.
    if (shouldFreeze != isFrozen)
        level = {};
    isFrozen = shouldFreeze;
    updateDamping();
}

void ReverbPlate::updateDamping()
{
    for (auto& half : tank)
        if (isFrozen) // a downward shift gathers what nobody hears
            half.damping.change().set_pass (lowestCorner / rate, 0.5);
        else
            dampingCuts.applyTo (half.damping, rate);
}

void ReverbPlate::set_room_size (double newSize)
{
    size = newSize;
    for (std::size_t i = 0; i < halves; ++i)
    {
        const auto length = [this] (double delay) { return static_cast<int> (std::nearbyint (delay * size * rate)); };
        tank[i].line1.set_length (length (halfDelays[i].line1));
        // The loop line already delays by loopLength, so the last line of the ring gives that much
        // back. With a very small room there may be less than that to give, and the length stops
        // at 0.
        tank[i].line2.set_length (i == 0 ? length (halfDelays[i].line2)
                                         : std::max (0, length (halfDelays[i].line2) - loopLength));
    }
    updateStep();
}

void ReverbPlate::set_pitch_shift (double octaves, Shift shift)
{
    // A delay that shrinks by a part of each second raises the pitch by that part. A deeper sweep takes longer, up to a
    // limit.
    const double change = std::exp2 (shift == Shift::multi ? octaves / 4 : octaves) - 1;
    // The saw runs over 2, so the delay changes by twice this depth in each period. One octave up
    // in a single shift gives a change of 1: the depth stops at -0.03 and the step grows by 0.5 /
    // 0.03, so the delay loses 0.06 seconds every 0.06 seconds and the pitch doubles.
    sweepDepth = std::clamp (-0.5 * change, -maxSweep, maxSweep);
    const double step = 2 / rate * std::max (1.0, std::abs (0.5 * change) / maxSweep);

    for (auto& half : tank)
        for (auto* modulation : { &half.firstModulation, &half.secondModulation })
            modulation->step = shift == Shift::multi ? step : 0;
    // Runs in both modes; in a single shift it is the only saw that moves.
    tank[1].secondModulation.step = step;
    updateStep();
}

/** The way of a delay during the next samples. */
Way ReverbPlate::advance (Modulation& modulation, int nbr_spl)
{
    const auto delay = [&] (double phase)
    {
        const double seconds = modulation.delay * size + phase * sweepDepth + modulation.value * randomDepth;
        return std::clamp (seconds, std::max (minModulated, tank[0].first.memory().get_min_delay_time()),
                           maxSize * modulation.delay + maxSweep + randomDepth);
    };

    // Works out where the delay stands now and after the block, then moves the state on. When the
    // saw ends, both points drop by 2, so the jump falls between two steps and not inside one:
    // from 0.9 with an advance of 0.2, the way goes from -1.1 to -0.9.
    double phase = modulation.phase;
    modulation.phase += modulation.step * nbr_spl;
    if (modulation.phase >= 1)
    {
        phase -= 2;
        modulation.phase -= 2;
    }
    const double start = delay (phase);

    modulation.value += modulation.slope * nbr_spl;
    modulation.untilTurn -= nbr_spl / rate;
    if (modulation.untilTurn <= 0)
    {
        constexpr double period = 1; // second
        // Scales the hash to -1 up to just below 1. The new slope heads there within one period
        // and first counts in the next call. All modulations draw from the same counter.
        const double target = core::hash (randomCount++) / 2147483648.0 - 1;
        modulation.slope = (target - modulation.value) / (period * rate);
        modulation.untilTurn += period;
    }
    return { start, delay (modulation.phase) };
}

// Works in place, and what is left in buf is the input of the next half. The loop gain acts twice
// here, thus four times a round.
void ReverbPlate::runHalf (Half& half, float buf[], int nbr_spl)
{
    const Way firstWay = advance (half.firstModulation, nbr_spl), secondWay = advance (half.secondModulation, nbr_spl);
    half.first.process_block (buf, nbr_spl, firstWay);
    half.line1.process_block (buf, nbr_spl);
    half.damping.process_block (buf, nbr_spl);
    dsp::mix::scale_1_vlrauto (buf, nbr_spl, loopGain);
    half.second.process_block (buf, nbr_spl, secondWay);
    half.line2.process_block (buf, nbr_spl);
    dsp::mix::scale_1_vlrauto (buf, nbr_spl, loopGain);
}

void ReverbPlate::collect (std::size_t output, float dst[], int nbr_spl) const
{
    std::fill_n (dst, nbr_spl, 0.0f);
    for (const auto& tap : taps)
    {
        const auto& half = tank[tap.isOwnHalf ? output : 1 - output];
        // Both halves have already written this step, so its first sample lies nbr_spl back in the
        // memory. The tap delay comes on top of that.
        const int delay = nbr_spl + static_cast<int> (std::nearbyint (tap.delays[output] * rate));
        float part[piapi::maxBlock];
        switch (tap.source)
        {
            case Source::line1: half.line1.memory().read_block (part, nbr_spl, delay); break;
            case Source::second: half.second.memory().read_block (part, nbr_spl, delay); break;
            case Source::line2: half.line2.memory().read_block (part, nbr_spl, delay); break;
        }
        dsp::mix::mix_1_1_v (dst, part, nbr_spl, tap.gain);
    }
}

/** Keeps a frozen sound at the level of its first round: a shift of its pitch makes it a little louder on each. */
void ReverbPlate::holdLevel (const float signal[], int nbr_spl)
{
    // Waits for a little more than one nominal round, so that the mean covers all of the
    // circulating sound.
    double length = loopLength / rate;
    for (const auto& half : halfDelays)
        length += size * (half.first + half.line1 + half.second + half.line2);

    level.energy += std::inner_product (signal, signal + nbr_spl, signal, 0.0);
    level.samples += nbr_spl;
    if (level.samples < length * rate)
        return;

    // Say the first round had a power of 1 and the second has 1.21. The gain becomes 1 / 1.21,
    // about 0.83: one factor of 1.1 for the excess, one for the next growth. If the third round is
    // back at 1, the gain settles at 0.83 * 1.1, about 0.91, which just cancels the growth.
    const double power = level.energy / level.samples;
    if (level.first < 0)
        level.first = level.last = power;
    // Takes off what it has too much, and what it will gain if the next round is like this one.
    const double gain = level.gain * std::sqrt (level.first * level.last) / power;
    level.gain = gain < 1 ? static_cast<float> (gain) : 1; // also for silence
    level.last = power;
    level.energy = 0;
    level.samples = 0;
}

void ReverbPlate::process_block (float* const dst[2], const float* const src[2], int nbr_spl)
{
    constexpr double inputFade = 0.01; // seconds
    const float inputTarget = isFrozen ? 0 : 1;
    // After a change the smaller of the old and new limits holds for one call: from 200 to 500
    // samples, this block still uses 200.
    const int longest = std::min (maxStep, std::exchange (lastMaxStep, maxStep)); // old delays still fade out
    for (int done = 0; done < nbr_spl;)
    {
        const int n = std::min (nbr_spl - done, longest);
        loopGain.end = isFrozen ? std::sqrt (std::sqrt (level.gain)) : decay; // four times a round
        // After 10 ms about 37 % of the way is left, however the block is cut into steps.
        if (inputGain.start != inputTarget)
            inputGain.end =
                inputTarget + (inputGain.start - inputTarget) * static_cast<float> (std::exp (-n / (inputFade * rate)));

        float signal[piapi::maxBlock];
        loop.read_block (signal, n, loopLength);
        for (std::size_t i = 0; i < halves; ++i)
        {
            // Inputs are crossed because collect takes its first taps from the opposite half:
            // output 0 listens to the second half, which gets input 0. Both inputs are read before
            // any output of this step is written.
            dsp::mix::mix_1_1_vlrauto (signal, src[1 - i] + done, n, inputGain);
            runHalf (tank[i], signal, n);
        }
        loop.write_block (signal, n);
        if (isFrozen)
            holdLevel (signal, n);
        // Both halves share these glides, so they may only arrive after the second one has run.
        loopGain.arrive();
        inputGain.arrive();

        for (std::size_t c = 0; c < outputs.size(); ++c)
        {
            float* const out = dst[c] + done;
            collect (c, out, n);
            for (std::size_t i = 0; i < outputs[c].diffusers.size(); ++i)
                outputs[c].diffusers[i].process_block (out, n, { diffuserDelays[i], diffuserDelays[i] });
            outputs[c].filter.process_block (out, n);
        }
        done += n;
    }
}

void ReverbPlate::flush_tank()
{
    for (auto& half : tank)
    {
        half.first.clear_buffers();
        half.second.clear_buffers();
        half.line1.clear_buffers();
        half.line2.clear_buffers();
        half.damping.clear_buffers();
    }
    for (auto& output : outputs)
    {
        for (auto& diffuser : output.diffusers)
            diffuser.clear_buffers();
        output.filter.clear_buffers();
    }
    loop.clear_buffers();
}

void ReverbPlate::clear_buffers()
{
    flush_tank();
    double part = 0; // each starts at another moment
    for (auto& half : tank)
        for (auto* modulation : { &half.firstModulation, &half.secondModulation })
        {
            // The four saws start at -1, -0.5, 0 and 0.5, and their random turns come after 1,
            // 0.75, 0.5 and 0.25 seconds. With the counter back at 0, the movement repeats
            // exactly.
            modulation->phase = 2 * part - 1;
            modulation->value = modulation->slope = 0;
            modulation->untilTurn = 1 - part;
            part += 0.25;
        }
    randomCount = 0;
    loopGain.end = isFrozen ? 1 : decay;
    inputGain.end = isFrozen ? 0 : 1;
    loopGain.arrive();
    inputGain.arrive();
}

} // namespace afx::pi::verb2
