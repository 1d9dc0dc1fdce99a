#pragma once

#include <algorithm>
#include <span>

/** Block kernels, named after their channel layout, inputs_outputs, and their gain: none, constant (v) or a ramp
   (vlrauto). A ramp starts at its first gain and stops one step short of its last one, where the next block goes on. In
   the kernels of one gain a gain of exactly 0 writes zeros, or adds nothing, even over NaN, and a gain of exactly 1
   copies bit for bit. Blocks have at least one sample. An input may be the output itself; other overlaps are not
   allowed. Samples are floats, or vectors with a channel in each lane. For plain copies and fills there is the standard
   library. */
namespace afx::dsp::mix
{

/** Calls `op (i, gain)` for each sample of a ramp. */
template <typename Op>
void ramp (int n, float start, float end, Op op)
{
    const float step = (end - start) / static_cast<float> (n);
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
void copy_1_1_vlrauto (Sample dst[], const Sample src[], int n, float start, float end)
{
    if (start == end)
        copy_1_1_v (dst, src, n, start);
    else
        ramp (n, start, end, [=] (int i, float gain) { dst[i] = src[i] * gain; });
}

template <typename Sample>
void scale_1_v (Sample buf[], int n, float gain)
{
    copy_1_1_v (buf, buf, n, gain);
}

template <typename Sample>
void scale_1_vlrauto (Sample buf[], int n, float start, float end)
{
    copy_1_1_vlrauto (buf, buf, n, start, end);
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
void mix_1_1_vlrauto (Sample dst[], const Sample src[], int n, float start, float end)
{
    if (start == end)
        mix_1_1_v (dst, src, n, start);
    else
        ramp (n, start, end, [=] (int i, float gain) { dst[i] += src[i] * gain; });
}

/** The sum of two inputs. */
template <typename Sample>
void copy_2_1 (Sample dst[], const Sample src1[], const Sample src2[], int n)
{
    for (int i = 0; i < n; ++i)
        dst[i] = src1[i] + src2[i];
}

template <typename Sample>
void mix_2_1 (Sample dst[], const Sample src1[], const Sample src2[], int n)
{
    for (int i = 0; i < n; ++i)
        dst[i] += src1[i] + src2[i];
}

/** Fades between two inputs: position 0 is the first one, 1 the second. */
template <typename Sample>
void copy_xfade_2_1_vlrauto (Sample dst[], const Sample src1[], const Sample src2[], int n, float start, float end)
{
    ramp (n, start, end, [=] (int i, float position) { dst[i] = src1[i] + (src2[i] - src1[i]) * position; });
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

inline void mix_mat_2_2_v (float dst1[], float dst2[], const float src1[], const float src2[], int n,
                           const StereoLevel& level)
{
    for (int i = 0; i < n; ++i)
    {
        const float left = src1[i], right = src2[i];
        dst1[i] += left * level.ll + right * level.rl;
        dst2[i] += left * level.lr + right * level.rr;
    }
}

/** The power of all channels together, each sample times `gain`. */
inline void sum_square_n_1_v (float dst[], std::span<const float* const> src, int n, float gain)
{
    std::fill_n (dst, n, 0.0f);
    for (const float* channel : src)
        for (int i = 0; i < n; ++i)
            dst[i] += channel[i] * channel[i] * gain;
}

} // namespace afx::dsp::mix
