#pragma once

/** Block kernels, named after their channel layout: inputs_outputs. A gain of exactly 0 writes zeros, or adds nothing,
    even over NaN; a gain of exactly 1 copies bit for bit. A ramp starts at its first gain and stops one step short of
    its last, where the next block goes on. Any buffer may be both input and output, overlaps are not allowed. */
namespace afx::dsp::mix
{

void scale_1_v (float buf[], int n, float gain);
void scale_1_vlrauto (float buf[], int n, float start, float end);

void copy_1_1_v (float dst[], const float src[], int n, float gain);
void copy_1_1_vlrauto (float dst[], const float src[], int n, float start, float end);

void mix_1_1_v (float dst[], const float src[], int n, float gain);
void mix_1_1_vlrauto (float dst[], const float src[], int n, float start, float end);

} // namespace afx::dsp::mix
