#pragma once

#include <benchmark/benchmark.h>

/** Shows what one stereo sample frame took, for a benchmark that plays so many in each iteration. 100 ns are 0.48 % of
    a core at 48 kHz. */
inline void showFrameTime (benchmark::State& state, int frames)
{
    // Inverted, the rate of frames is their time.
    state.counters["s/frame"] =
        benchmark::Counter (frames, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
