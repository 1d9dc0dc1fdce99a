#pragma once

#include <cmath>
#include <cstdint>

#ifdef __SSE__
#include <xmmintrin.h>
#endif

namespace core
{

/** Four floats that the processor handles at once; the usual operators work lane by lane, also with a single float on
    one side. Filters are templates on their sample type, so the same code runs one channel or several side by side. */
using Vf32 = float __attribute__ ((vector_size (16)));
using Vi32 = std::int32_t __attribute__ ((vector_size (16)));

// GCC takes the general form apart into four instructions once a bound is constant: the ladder runs a quarter slower.
#ifdef __SSE__
inline Vf32 min (Vf32 a, Vf32 b) { return _mm_min_ps (a, b); }
inline Vf32 max (Vf32 a, Vf32 b) { return _mm_max_ps (a, b); }
inline Vf32 sqrt (Vf32 x) { return _mm_sqrt_ps (x); }
#else
inline Vf32 min (Vf32 a, Vf32 b) { return a < b ? a : b; }
inline Vf32 max (Vf32 a, Vf32 b) { return a > b ? a : b; }
inline Vf32 sqrt (Vf32 x) { return { std::sqrt (x[0]), std::sqrt (x[1]), std::sqrt (x[2]), std::sqrt (x[3]) }; }
#endif

inline Vf32 clamp (Vf32 x, float low, float high) { return min (max (x, Vf32{} + low), Vf32{} + high); }

inline Vf32 abs (Vf32 x) { return reinterpret_cast<Vf32> (reinterpret_cast<Vi32> (x) & 0x7fffffff); }

} // namespace core
