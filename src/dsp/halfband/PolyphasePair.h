#pragma once

#include <array>
#include <cstddef>

namespace halfband
{

/** The two all-pass chains of a half-band filter with `size` coefficients. */
template <std::size_t size, typename Sample = float>
class PolyphasePair
{
public:
    void set_coefs (const std::array<double, size>& source)
    {
        for (std::size_t i = 0; i < size; ++i)
            coefs[i] = static_cast<float> (source[i]);
    }

    /** Sends `branches[0]` through the sections with even index and `branches[1]` through those with odd index. */
    void process (std::array<Sample, 2>& branches)
    {
        for (std::size_t i = 0; i < size; ++i)
        {
            Sample& x = branches[i % 2];
            const Sample y = coefs[i] * (x - memory[i + 2]) + memory[i];
            memory[i] = x;
            x = y;
        }
        memory[size] = branches[size % 2];
        memory[size + 1] = branches[(size + 1) % 2];
    }

    void clear_buffers() { memory = {}; }

private:
    std::array<float, size> coefs{};
    std::array<Sample, size + 2> memory{}; // previous input of each section: the output of the one two before
};

} // namespace halfband
