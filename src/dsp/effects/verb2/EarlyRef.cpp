/*
 * Makes single echoes by reading a delay line at several places. Taps::generate draws a pattern of
 * positions and gains, and set_taps puts it to use behind a predelay. process_block writes the new
 * sound, then has read gather the delayed sound and the sum of its echoes. After a change of
 * pattern it reads both the old and the new one and crossfades them. set_sample_freq has to size
 * the line first.
 */
#include "dsp/effects/verb2/EarlyRef.h"

#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/core/Hash.h"
#include "dsp/mix/Mix.h"

#include <cmath>

namespace afx::pi::verb2
{

EarlyRef::Taps EarlyRef::Taps::generate (unsigned variant, int count, double duration, double lastGain)
{
    constexpr double scale = 1 / 4294967296.0;
    constexpr unsigned spread = 4321, gainVariant = 276544;
    constexpr double minSpacing = 0.1;

    Taps result;
    result.count = std::min (count, maxTaps);
    std::array<double, maxTaps> ends{}; // of the spaces before each tap
    double end = 0;
    // Each space is a random part plus minSpacing, so that taps don't fall together. Dividing by
    // the sum later puts the last tap exactly at the duration, and another duration only stretches
    // the pattern.
    for (int i = 0; i < result.count; ++i)
        ends[static_cast<std::size_t> (i)] = end +=
            core::hash (variant + spread * static_cast<unsigned> (i)) * scale + minSpacing;

    // The more taps, the quieter each: 16 give 1 / (1 + 0.5) = 0.67. The logarithm needs a
    // lastGain above 0; with 0.1, the decay alone leaves 0.32 half way.
    const double norm = 1 / (1 + std::sqrt (result.count / 64.0)), decay = std::log (lastGain);
    for (int i = 0; i < result.count; ++i)
    {
        const double way = ends[static_cast<std::size_t> (i)] / end;
        // Lies between -1 and 1, so some echoes are inverted.
        const double gain = 2 * scale * core::hash (variant + gainVariant + spread * static_cast<unsigned> (i)) - 1;
        result.taps[static_cast<std::size_t> (i)] = { static_cast<int> (std::nearbyint (way * duration)),
                                                      static_cast<float> (gain * norm * std::exp (decay * way)) };
    }
    return result;
}

void EarlyRef::Taps::approach (const Taps& other, float part)
{
    // Includes the unused taps, which generate leaves at 0, while the count stays as it is. A part
    // of 0.25 moves position 100 to 125 when the other is 200.
    for (std::size_t i = 0; i < taps.size(); ++i)
    {
        const auto position =
            std::lerp (static_cast<float> (taps[i].position), static_cast<float> (other.taps[i].position), part);
        taps[i] = { static_cast<int> (std::nearbyint (position)), std::lerp (taps[i].gain, other.taps[i].gain, part) };
    }
}

void EarlyRef::set_sample_freq (double sample_freq)
{
    line.set_size (static_cast<int> (std::ceil ((maxPredelay + maxDuration) * sample_freq)) + piapi::maxBlock,
                   piapi::maxBlock);
}

void EarlyRef::set_taps (const Taps& taps, int predelaySamples)
{
    // On a second change before the next block, the pattern that was last heard stays the one to
    // fade out; the one between never sounded.
    if (! leaving)
        leaving = pattern;
    pattern = { taps, predelaySamples };
}

void EarlyRef::process_block (float delayed[], float reflections[], const float src[], int nbr_spl)
{
    // Comes before the reads, as with a short predelay they reach into this very block.
    line.write_block (src, nbr_spl);
    read (delayed, reflections, nbr_spl, pattern);
    if (! leaving)
        return;

    float lastDelayed[piapi::maxBlock], lastReflections[piapi::maxBlock];
    read (lastDelayed, lastReflections, nbr_spl, *leaving);
    dsp::mix::copy_xfade_2_1_vlrauto (delayed, lastDelayed, delayed, nbr_spl, { 0, 1 });
    dsp::mix::copy_xfade_2_1_vlrauto (reflections, lastReflections, reflections, nbr_spl, { 0, 1 });
    leaving.reset();
}

void EarlyRef::read (float delayed[], float reflections[], int nbr_spl, const Pattern& from) const
{
    const int start = nbr_spl + from.predelay;
    std::copy_n (line.at (start), nbr_spl, delayed);
    std::fill_n (reflections, nbr_spl, 0.0f);
    for (int i = 0; i < from.taps.count; ++i)
    {
        const auto& tap = from.taps.taps[static_cast<std::size_t> (i)];
        dsp::mix::mix_1_1_v (reflections, line.at (start + tap.position), nbr_spl, tap.gain);
    }
}

void EarlyRef::clear_buffers()
{
    line.clear_buffers();
    // The line is empty, so there's no old sound to fade out.
    leaving.reset();
}

} // namespace afx::pi::verb2
