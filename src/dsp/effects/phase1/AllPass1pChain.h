#pragma once

#include <vector>

namespace afx::pi::phase1
{

/** First-order all-pass filters in a row: a short delay that differs from frequency to frequency. */
class AllPass1pChain
{
public:
    /** Allocates only when it needs more room than ever before. */
    void set_size (int maxSections) { memory.assign (static_cast<std::size_t> (maxSections) + 1, 0.0f); }

    /** One filter per sample of delay; the last one is a partial one. */
    void set_delay (float samples, float coef);

    float process_sample (float x)
    {
        float previous = memory[0];
        memory[0] = x;
        for (std::size_t i = 1; i <= count; ++i)
        {
            const float coef = i == count ? lastCoef : mainCoef;
            x = coef * x + (previous - coef * memory[i]); // the input comes last: it's late
            previous = memory[i];
            memory[i] = x;
        }
        return x;
    }

    void clear_buffers() { std::fill (memory.begin(), memory.end(), 0.0f); }

private:
    std::vector<float> memory = std::vector<float> (1); // the last input, then the last output of each filter
    std::size_t count = 0;
    float mainCoef = 0, lastCoef = 0;
};

} // namespace afx::pi::phase1
