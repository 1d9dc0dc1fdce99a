/*
 * Follows each channel's level with an instant rise and one fall per block, and notes the first
 * sample at which the louder channel passes the threshold. The spectral mode adds to each sample
 * how much the spectrum is changing around it. Levels carry over from block to block, so blocks
 * must come in order.
 */
#include "classic/DazDetector.h"

#include <algorithm>
#include <cmath>

DazDetector::Finding DazDetector::listen (const Block& block, const Settings& settings)
{
    const auto [gate, trigger, decay, isSpectral] = settings;
    const auto fallOf = [&] (float level)
    {
        // The spectral fall is the same at any level: about 0.078 a block at decay 0.5. The other
        // one shrinks as the level does.
        return isSpectral ? (2.0f * (1.0f - decay) + 0.015f) * 0.0768f
                          : (2.0f * (1.0f - decay) + 0.05f) * (0.1f + level) * 0.02048f;
    };
    const auto threshold = isSpectral ? gate : 0.5f * (gate + trigger);
    const auto changes = isSpectral ? findChanges (block) : Changes{};
    const auto scale = isSpectral ? 0.01f : 1.0f;

    for (auto& level : levels)
        level = std::max (0.0f, level - fallOf (level));

    Finding result;
    for (std::size_t i = 0; i < blockLength; ++i)
    {
        constexpr std::size_t samplesPerChange = 17;
        // Fifteen changes of 17 samples cover 255 of the 256; the modulo gives the last sample
        // change 0 instead of reading past the end.
        const auto change = changes[i / samplesPerChange % numChanges];
        for (std::size_t channel = 0; channel < levels.size(); ++channel)
            levels[channel] = std::max (levels[channel], scale * (std::abs (block[channel][i]) + change));

        // A level left over from the block before can pass as well, and then the onset is 0.
        if (! result.isOpen && std::max (levels[0], levels[1]) > threshold)
        {
            result.isOpen = true;
            result.onset = i;
        }
    }

    for (auto& level : levels)
        level = std::min (1.0f, level);
    result.level = std::max (levels[0], levels[1]);
    return result;
}

DazDetector::Changes DazDetector::findChanges (const Block& block)
{
    Changes changes;
    for (std::size_t step = 0; step < numChanges; ++step)
    {
        // The difference of two spectra is the spectrum of the difference.
        std::array<float, window> difference;
        for (std::size_t i = 0; i < window; ++i)
        {
            // The last step starts at 112, so its later window ends at sample 247, still inside
            // the block.
            const auto at = step * windowStep + i, next = at + windowStep;
            difference[i] = 0.5f * (block[0][next] + block[1][next] - block[0][at] - block[1][at]);
        }
        fft.do_fft (spectrum, difference.data());

        changes[step] = 0.0f;
        for (std::size_t bin = 0; bin < window / 2; ++bin)
            changes[step] += std::sqrt (spectrum.re[bin] * spectrum.re[bin] + spectrum.im[bin] * spectrum.im[bin]);
    }
    return changes;
}
