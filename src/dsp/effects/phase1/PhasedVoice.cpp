/*
 * Runs one channel of the phaser: a short all-pass delay, a network that splits the sound into two
 * signals, and a rotation that turns these into two outputs. process_block picks how to split, and
 * turn calls that split for each sample, rotates the result and computes the feedback for the next
 * sample. The delay chain and the depth fade from old to new within one block, while angles and
 * feedback glide. The sweep position, the last settings and the feedback carry over between
 * blocks.
 */
#include "dsp/effects/phase1/PhasedVoice.h"

#include "dsp/core/Phasor.h"
#include "dsp/mix/Glide.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace afx::pi::phase1
{

// A delay of 2.3 samples takes three filters, and the last one gets a part of 0.3. With a
// coefficient of 0 its own becomes 0.7, as 1 would pass the sound on unchanged. The memory limits
// the count, so set_size has to come first.
void AllPass1pChain::set_delay (float samples, float coef)
{
    // Keeps rounding from adding a filter: 3.0005 samples still need three, not four.
    constexpr float negligible = 0.001f;
    const auto sections =
        std::min (static_cast<std::size_t> (std::ceil (std::max (0.0f, samples - negligible))), memory.size() - 1);
    // New filters start with what the last one gave, so that a constant passes on without a step.
    if (sections > count)
        std::fill (memory.begin() + static_cast<std::ptrdiff_t> (count) + 1,
                   memory.begin() + static_cast<std::ptrdiff_t> (sections) + 1, memory[count]);
    count = sections;

    const float part = std::min (1.0f, samples - static_cast<float> (count) + 1);
    mainCoef = coef;
    lastCoef = std::lerp (coef < 0 ? -1.0f : 1.0f, coef, part);
}

void PhasedVoice::set_sample_freq (double sample_freq)
{
    constexpr double maxDelay = 0.001;
    // 44100 Hz gives 45 filters. Both chains get the same size, so that set_delay can copy one
    // into the other without allocating.
    for (auto* each : { &chain, &lastChain })
        each->set_size (static_cast<int> (std::ceil (sample_freq * maxDelay)));
}

void PhasedVoice::set_delay (float samples, float coef)
{
    // Only the first change since the last block saves the chain. Later ones mustn't replace it,
    // or the fade would start from a chain that nobody has heard.
    if (! std::exchange (hasNewChain, true))
        lastChain = chain;
    chain.set_delay (samples, coef);
}

template <typename Operation>
void PhasedVoice::withNetwork (int depth, Operation operation)
{
    switch (depth)
    {
        case 0: operation (smallest); break;
        case 1: operation (small); break;
        case 2: operation (large); break;
        default: operation (largest); break;
    }
}

void PhasedVoice::process_block (float* const dst[2], const float src[], int nbr_spl, const Settings& settings)
{
    // The first block after a clear has nothing to glide from.
    if (std::exchange (isSteady, false))
        last = settings;

    if (last.depth == settings.depth && ! hasNewChain)
    {
        withNetwork (settings.depth,
                     [&] (auto& network)
                     {
                         turn (dst, src, nbr_spl, settings,
                               [&] (int, float& a, float& b, float x)
                               { network.process_sample (a, b, chain.process_sample (x)); });
                     });
        return;
    }

    // Both ways of splitting the sound at once: the new one fades in.
    turn (dst, src, nbr_spl, settings,
          [&] (int i, float& a, float& b, float x)
          {
              const float position = static_cast<float> (i) / static_cast<float> (nbr_spl);
              const float old = hasNewChain ? lastChain.process_sample (x) : 0;
              x = chain.process_sample (x);
              if (hasNewChain)
                  x = std::lerp (old, x, position);
              withNetwork (settings.depth, [&] (auto& network) { network.process_sample (a, b, x); });
              if (last.depth == settings.depth)
                  return;
              // The old network gets the same input as the new one. Whatever the new one still
              // holds from earlier use comes in at a weight of 0.
              float lastA = 0, lastB = 0;
              withNetwork (last.depth, [&] (auto& network) { network.process_sample (lastA, lastB, x); });
              a = std::lerp (lastA, a, position);
              b = std::lerp (lastB, b, position);
          });
    hasNewChain = false;
    last.depth = settings.depth;
}

template <typename Split>
void PhasedVoice::turn (float* const dst[2], const float src[], int nbr_spl, const Settings& settings, Split split)
{
    constexpr double full = 2 * std::numbers::pi;
    const double start = sweep + last.angle;
    // The change of angle is spread over the block: a quarter turn in 100 samples adds 0.0025
    // turns to each step.
    const double step = settings.speed + (settings.angle - last.angle) / nbr_spl;
    core::Phasor phasor (full * start, full * step);
    core::Phasor coloured (full * (start + last.colour), full * (step + (settings.colour - last.colour) / nbr_spl));
    const dsp::mix::Glide feedback{ last.feedback, settings.feedback };
    const float feedbackStep = feedback.step (nbr_spl);

    float back = fedBack;
    for (int i = 0; i < nbr_spl; ++i, phasor.advance(), coloured.advance())
    {
        float a, b;
        split (i, a, b, src[i] + back);
        a *= phasor.cosine();
        b *= phasor.sine();
        dst[0][i] = a + b;
        dst[1][i] = a - b;

        // Loud feedback saturates at 1, where the curve is level.
        const float level = feedback.start + feedbackStep * static_cast<float> (i);
        // At the limit of 1.5 the curve gives 1.5 - 3.375 * 4 / 27 = 1, so what comes back stays
        // between -1 and 1.
        const float u = std::clamp ((coloured.cosine() * b + src[i] + a) * level, -1.5f, 1.5f);
        back = u - u * u * u * (4 / 27.0f);
    }
    fedBack = back;

    // Whole turns make no difference, so 0.7 may become -0.3, and the number stays small however
    // long the sweep runs. The angle isn't included, since each block adds it anew.
    sweep = std::remainder (sweep + settings.speed * nbr_spl, 1);
    // The depth stays the old one here; process_block sets it once its fade is over.
    const int depth = last.depth;
    last = settings;
    last.depth = depth;
}

void PhasedVoice::clear_buffers()
{
    smallest.clear_buffers();
    small.clear_buffers();
    large.clear_buffers();
    largest.clear_buffers();
    // lastChain can keep its content: without a new chain nothing reads it, and set_delay
    // overwrites it before the next fade.
    chain.clear_buffers();
    hasNewChain = false;
    fedBack = 0;
    isSteady = true;
}

} // namespace afx::pi::phase1
