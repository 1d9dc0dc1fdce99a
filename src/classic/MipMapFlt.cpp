/*
 * Builds the levels of a waveform from the longest to the shortest. Each pass stores the current
 * cycle with a margin on both sides, then filters it and keeps every second sample for the next
 * pass. The low-pass takes out the harmonics that fewer samples can't hold; they would fold back
 * as wrong tones. Reads wrap round the cycle, so a level has no seam.
 */
#include "classic/MipMapFlt.h"

#include <numeric>
#include <span>

namespace resamp_mip
{
namespace
{
/** The right half of a symmetric low-pass at a quarter of the sample rate. */
constexpr std::array halfBand{ 0.490027398f,      0.317638278f,     0.0099089304f,   -0.104101896f,   -0.00971955061f,
                               0.0603716038f,     0.00941137411f,   -0.040958669f,   -0.00899368711f, 0.0297180638f,
                               0.00847959146f,    -0.0222596601f,   -0.00788475666f, 0.0169035196f,   0.00722661009f,
                               -0.0128699616f,    -0.00652481196f,  0.0097469613f,   0.00579846138f,  -0.007294029f,
                               -0.00506745791f,   0.00535836117f,   0.00434704544f,  -0.00383823435f, -0.00365774706f,
                               0.00265527656f,    0.00300989207f,   -0.00175019354f, -0.00241732271f, 0.00107646675f,
                               0.00188637408f,    -0.00059035985f,  -0.00142733171f, 0.000261862966f, 0.00104300713f,
                               -0.0000563844842f, -0.000764161872f, -0.00005207707f, 0.000732183864f, 0.000652681338f,
                               0.000199161252f };

std::vector<float> halved (std::span<const float> cycle)
{
    const auto length = static_cast<int> (cycle.size());
    // The second remainder lifts negative places: -3 in a cycle of 8 becomes 5. The filter reaches
    // 40 samples each way and goes round short cycles several times.
    const auto at = [&] (int i) { return cycle[static_cast<std::size_t> (((i % length) + length) % length)]; };

    // Whatever the rounding of the filter, each level is as loud as the one before.
    constexpr auto gain = 1.0f / (2.0f * std::accumulate (halfBand.begin(), halfBand.end(), 0.0f) - halfBand[0]);

    // 1024 samples reach 1 after ten halvings; the level after that stays at 1 instead of being
    // empty.
    std::vector<float> result (std::max<std::size_t> (1, cycle.size() / 2));
    for (std::size_t i = 0; i < result.size(); ++i)
    {
        const auto centre = 2 * static_cast<int> (i);
        result[i] = halfBand[0] * at (centre);
        for (int k = 1; k < static_cast<int> (halfBand.size()); ++k)
            result[i] += halfBand[static_cast<std::size_t> (k)] * (at (centre - k) + at (centre + k));
        result[i] *= gain;
    }
    return result;
}
} // namespace

MipMapFlt::MipMapFlt (const std::array<float, length>& cycle)
{
    std::vector<float> samples (cycle.begin(), cycle.end());
    for (auto& level : levels)
    {
        const auto size = static_cast<int> (samples.size());
        // `reach * size` keeps the place from going negative, even for a cycle of one sample: -12
        // + 12 is 0.
        for (int i = -reach; i < size + reach; ++i)
            level.push_back (samples[static_cast<std::size_t> ((i + reach * size) % size)]);
        samples = halved (samples);
    }
}
} // namespace resamp_mip
