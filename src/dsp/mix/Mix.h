#pragma once

#include "dsp/mix/Glide.h"

#include <algorithm>

/** Block kernels, named after their channel layout, inputs_outputs, and their gain: none, constant (v) or a ramp
    (vlrauto). A ramp starts at its first gain and stops one step short of its last one, where the next block goes on.
    In the kernels of one gain a gain of exactly 0 writes zeros, or adds nothing, even over NaN, and a gain of exactly 1
    copies bit for bit. Blocks have at least one sample. An input may be the output itself; other overlaps are not
    allowed. Samples are floats, or vectors with a channel in each lane. For plain copies and fills there is the
    standard library. */
namespace afx::dsp::mix
{

/** Calls `op (i, value)` for each sample of a ramp. */
template <typename Op>
void ramp (int n, const Glide& value, Op op)
{
    const float start = value.start, step = value.step (n);
    for (int i = 0; i < n; ++i)
        op (i, start + step * static_cast<float> (i));
}

template <typename Sample>
void copy_1_1_v (Sample dst[], const Sample src[], int n, float gain)
{
    if (gain == 0)
        std::fill_n (dst, n, Sample{});
    else if (gain != 1)
        for (int i = 0; i < n; ++i)
            dst[i] = src[i] * gain;
    else if (dst != src)
        std::copy_n (src, n, dst);
}

template <typename Sample>
void copy_1_1_vlrauto (Sample dst[], const Sample src[], int n, const Glide& gain)
{
    if (gain.start == gain.end)
        copy_1_1_v (dst, src, n, gain.start);
    else
        ramp (n, gain, [=] (int i, float g) { dst[i] = src[i] * g; });
}

template <typename Sample>
void scale_1_v (Sample buf[], int n, float gain)
{
    copy_1_1_v (buf, buf, n, gain);
}

template <typename Sample>
void scale_1_vlrauto (Sample buf[], int n, const Glide& gain)
{
    copy_1_1_vlrauto (buf, buf, n, gain);
}

template <typename Sample>
void mix_1_1 (Sample dst[], const Sample src[], int n)
{
    for (int i = 0; i < n; ++i)
        dst[i] += src[i];
}

template <typename Sample>
void mix_1_1_v (Sample dst[], const Sample src[], int n, float gain)
{
    if (gain == 1)
        mix_1_1 (dst, src, n);
    else if (gain != 0)
        for (int i = 0; i < n; ++i)
            dst[i] += src[i] * gain;
}

template <typename Sample>
void mix_1_1_vlrauto (Sample dst[], const Sample src[], int n, const Glide& gain)
{
    if (gain.start == gain.end)
        mix_1_1_v (dst, src, n, gain.start);
    else
        ramp (n, gain, [=] (int i, float g) { dst[i] += src[i] * g; });
}

/** Fades between two inputs: position 0 is the first one, 1 the second. */
template <typename Sample>
void copy_xfade_2_1_vlrauto (Sample dst[], const Sample src1[], const Sample src2[], int n, const Glide& position)
{
    ramp (n, position, [=] (int i, float p) { dst[i] = src1[i] + (src2[i] - src1[i]) * p; });
}

/** Weights from each input to each output. */
struct StereoLevel
{
    float ll, lr, rl, rr;
};

inline void copy_mat_2_2_vlrauto (float dst1[], float dst2[], const float src1[], const float src2[], int n,
                                  const StereoLevel& start, const StereoLevel& end)
{
    const float scale = 1 / static_cast<float> (n);
    const StereoLevel step{ (end.ll - start.ll) * scale, (end.lr - start.lr) * scale, (end.rl - start.rl) * scale,
                            (end.rr - start.rr) * scale };
    for (int i = 0; i < n; ++i)
    {
        const auto x = static_cast<float> (i);
        const float left = src1[i], right = src2[i];
        dst1[i] = left * (start.ll + step.ll * x) + right * (start.rl + step.rl * x);
        dst2[i] = left * (start.lr + step.lr * x) + right * (start.rr + step.rr * x);
    }
}

} // namespace afx::dsp::mix
