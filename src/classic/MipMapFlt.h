#pragma once

#include <algorithm>
#include <array>
#include <vector>

namespace resamp_mip
{
/** One cycle of a waveform, and the same again with ever fewer samples and harmonics, for ever higher notes. Never
    changes once it is made, so that every reader shares it. */
class MipMapFlt
{
public:
    static constexpr int length = 1024; // samples of the whole cycle
    static constexpr int numLevels = 12;

    explicit MipMapFlt (const std::array<float, length>& cycle);

    static constexpr int lengthOf (int level) noexcept { return std::max (1, length >> level); }

    /** The first sample of a level, each of which has half as many as the one before. The cycle goes on around it, as
        far as the interpolation reaches. */
    const float* level (int index) const noexcept { return levels[static_cast<std::size_t> (index)].data() + reach; }

    static constexpr int reach = 12; // samples in front of a level and behind it

private:
    std::array<std::vector<float>, numLevels> levels;
};
} // namespace resamp_mip
