/*
 * Copies, scales and adds blocks of floats under a constant gain or a linear ramp. Ramps with
 * equal ends go to the constant kernels, which keeps their exact treatment of a gain of 0.
 */
#include "dsp/mix/Mix.h"

#include <algorithm>

namespace afx::dsp::mix
{

void scale_1_v (float buf[], int n, float gain) { copy_1_1_v (buf, buf, n, gain); }

void scale_1_vlrauto (float buf[], int n, float start, float end) { copy_1_1_vlrauto (buf, buf, n, start, end); }

void copy_1_1_v (float dst[], const float src[], int n, float gain)
{
    if (gain == 0)
        std::fill_n (dst, n, 0.0f);
    else if (gain != 1)
        std::transform (src, src + n, dst, [gain] (float x) { return x * gain; });
    else if (dst != src)
        std::copy_n (src, n, dst);
}

void copy_1_1_vlrauto (float dst[], const float src[], int n, float start, float end)
{
    if (start == end)
        return copy_1_1_v (dst, src, n, start);

    // Each gain is computed from the index, so rounding doesn't pile up along the block. From 0 to
    // 1 over 4 samples the gains are 0, 0.25, 0.5 and 0.75.
    const float step = (end - start) / static_cast<float> (n);
    for (int i = 0; i < n; ++i)
        dst[i] = src[i] * (start + step * static_cast<float> (i));
}

void mix_1_1_v (float dst[], const float src[], int n, float gain)
{
    // Multiplying would not do here: NaN or infinity times 0 is NaN and would spoil `dst`.
    if (gain == 0)
        return;
    for (int i = 0; i < n; ++i)
        dst[i] += src[i] * gain;
}

void mix_1_1_vlrauto (float dst[], const float src[], int n, float start, float end)
{
    if (start == end)
        return mix_1_1_v (dst, src, n, start);

    const float step = (end - start) / static_cast<float> (n);
    for (int i = 0; i < n; ++i)
        dst[i] += src[i] * (start + step * static_cast<float> (i));
}

} // namespace afx::dsp::mix
