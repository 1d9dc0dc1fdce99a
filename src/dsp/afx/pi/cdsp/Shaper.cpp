/*
 * Distorts stereo blocks with one curve out of many. Most curves are plain functions of a sample,
 * computed here on whole vectors or looked up lane by lane in the shared tables; a few keep a
 * memory in the limiters or in `channels`. A block goes straight through `shape` unless the type
 * has changed: then it runs through both the old and the new curve, and the results are
 * crossfaded.
 */
#include "dsp/afx/pi/cdsp/Shaper.h"

#include "dsp/afx/pi/cdsp/ShaperBag.h"
#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/mix/Mix.h"

#include <bit>
#include <numbers>

namespace afx::pi::cdsp
{
namespace
{

using core::Vf32, core::Vi32;

// Some curves work on the parts of a floating-point number.
constexpr std::int32_t signBit = std::int32_t (0x80000000), exponentBits = 0x7f800000, mantissaBits = 0x007fffff;
constexpr int mantissaLength = 23;

/** Soft on the negative side, with a hard knee on the positive one. Flat at both ends. */
Vf32 asym1 (Vf32 x)
{
    // The offset of 0.2 moves the joint between the halves away from the origin; taking it off
    // again brings silence back to almost 0. The output runs from -0.7 to about 0.69.
    const Vf32 u = core::clamp (x + 0.2f, -1, 1);
    const Vf32 u2 = u * u, u4 = u2 * u2;
    return u + (u < 0.0f ? 0.5f * u2 : u4 * u4 * u * (-1 / 9.0f)) - 0.2f;
}

Vf32 prog3 (Vf32 x) { return x / (core::abs (x) + 1); }

/** Straight up to 0.5, then 1 - 0.25 / x. */
Vf32 sudden (Vf32 x)
{
    // The lower bound keeps h at 1 for small signals, which pass unchanged, and avoids a division
    // by 0. For x = 1, h is 0.5 and the result 0.75.
    const Vf32 h = 0.5f / core::max (core::abs (x), Vf32{} + 0.5f);
    return (2 - h) * h * x;
}

Vf32 hardclip (Vf32 x) { return core::clamp (x, -1, 1); }

Vf32 bitcrush (Vf32 x)
{
    // Leaves steps of 0.25: 0.3 becomes 1.2, rounds to 1 and returns as 0.25. The sum must be
    // evaluated as written; fast-math options could cancel the two rounders.
    constexpr float rounder = 12582912; // 1.5 * 2^23: adding it leaves no room for fractions
    return (4 * hardclip (x) + rounder - rounder) * 0.25f;
}

/** Halves the exponent: roughly a square root. */
Vf32 sqRoot (Vf32 x)
{
    const auto bits = std::bit_cast<Vi32> (x);
    // The shift copies the sign into bit 30, so the mask clears it there. The constant restores
    // half of the exponent's bias: 4 gives exactly 2, while 2 gives 1.5 instead of 1.41.
    const Vi32 half = ((bits >> 1) & ~0x40000000) + 0x1fc00000;
    // Zero, denormals and the smallest normal exponent give 0.
    return std::bit_cast<Vf32> ((bits & exponentBits) > 0x00800000 ? half : 0);
}

/** Halves the exponent and leaves the mantissa, so that the curve jumps. */
Vf32 belt (Vf32 x)
{
    const auto bits = std::bit_cast<Vi32> (x);
    const Vi32 exponent = (bits & exponentBits) >> mantissaLength;
    // 63 makes up for the halved bias. Just below 1 the input stays as it is, but 1 itself drops
    // to 0.5; the next jump upwards is at 4, from nearly 2 to 1.
    const Vi32 changed = (bits & (signBit | mantissaBits)) | (((exponent >> 1) + 63) << mantissaLength);
    return std::bit_cast<Vf32> (exponent > 1 ? changed : 0);
}

/** The belt, upside down in every second octave. */
Vf32 badMood (Vf32 x)
{
    // Moves the lowest exponent bit to the sign's place: 1.5 has the odd exponent 127 and becomes
    // -0.75, 3 has 128 and becomes 1.5.
    const Vi32 odd = (std::bit_cast<Vi32> (x) << (31 - mantissaLength)) & signBit;
    return std::bit_cast<Vf32> (std::bit_cast<Vi32> (belt (x)) ^ odd);
}

/** Bends each octave by itself: `bend` gets and returns a mantissa. */
template <typename Bend>
Vf32 bendMantissa (Vf32 x, Bend bend)
{
    const auto bits = std::bit_cast<Vi32> (x);
    return std::bit_cast<Vf32> ((bits & (signBit | exponentBits)) | bend (bits & mantissaBits));
}

Vf32 light1 (Vf32 x)
{
    // Squares the mantissa as a fraction: 1.5 becomes 1.25. Dropping 8 bits first keeps the square
    // within 31 bits.
    return bendMantissa (x, [] (Vi32 m) { return ((m >> 8) * (m >> 8)) >> 7; });
}

Vf32 light2 (Vf32 x)
{
    return bendMantissa (x,
                         [] (Vi32 m)
                         {
                             const Vi32 m15 = m >> 8;
                             const Vi32 hump = m15 - ((m15 * m15) >> 15);
                             // The hump is 0 at both ends of the octave, so these stay in place.
                             // The factor can't grow beyond 216: near a third of the octave the
                             // mantissa would turn negative and spoil the sign and exponent.
                             return m - 215 * ((hump * hump) >> 12);
                         });
}

Vf32 light3 (Vf32 x)
{
    // Without a mantissa only powers of two are left: 3 becomes 2 and -0.7 becomes -0.5.
    return bendMantissa (x, [] (Vi32) { return Vi32{}; });
}

} // namespace

// The first Shaper may have to wait until the tables are built.
Shaper::Shaper()
    : bag (ShaperBag::use())
{
}

void Shaper::set_sample_freq (double freq)
{
    constexpr double slewRate = 200 * std::numbers::pi; // the steepest slope of a full sine of 100 Hz

    limiter.set_time (freq, 0.001);
    slewLimiter.set_rate (slewRate, freq);
    for (auto& channel : channels)
    {
        channel.attract.set_sample_freq (freq);
        channel.randWalk.set_sample_freq (freq);
        channel.bounce.set_sample_freq (freq);
    }
}

void Shaper::process_block (Vf32 signal[], int nbr_spl)
{
    if (lastType == type)
    {
        shape (signal, nbr_spl, type);
        return;
    }

    std::array<Vf32, 4 * piapi::maxBlock> old;
    const int fade = std::min (nbr_spl, static_cast<int> (old.size()));
    // The copy has to come first, because `shape` overwrites the signal.
    std::copy_n (signal, fade, old.begin());
    shape (old.data(), fade, lastType);
    // Each memory belongs to a single type, so the two passes don't disturb each other's state.
    shape (signal, nbr_spl, type);
    dsp::mix::copy_xfade_2_1_vlrauto (signal, old.data(), signal, fade, { 0, 1 });
    lastType = type;
}

void Shaper::shape (Vf32 signal[], int nbr_spl, Type typeToUse)
{
    const auto each = [=] (auto curve)
    {
        for (int i = 0; i < nbr_spl; ++i)
            signal[i] = curve (signal[i]);
    };
    // For curves that take single floats. Lanes beyond the first two pass unchanged, whereas
    // `each` bends them all.
    const auto eachLane = [=] (auto curve)
    {
        for (int i = 0; i < nbr_spl; ++i)
        {
            Vf32 x = signal[i];
            for (int lane = 0; lane < lanes; ++lane)
                x[lane] = curve (x[lane], lane);
            signal[i] = x;
        }
    };
    const auto table = [=] (const ShaperBag::Table& curve) { eachLane ([&] (float x, int) { return curve (x); }); };
    const auto channel = [this] (int lane) -> Channel& { return channels[static_cast<std::size_t> (lane)]; };

    // Without a default, compilers can warn about a type that has no curve.
    switch (typeToUse)
    {
        case Type::arcsinh: return table (bag.asinh);
        case Type::arcsinhSteep: return table (bag.asinhSteep);
        case Type::asym1: return each (asym1);
        case Type::prog1: return table (bag.progClipper1);
        case Type::prog2: return table (bag.progClipper2);
        case Type::prog3: return each (prog3);
        case Type::sudden: return each (sudden);
        case Type::hardclip: return each (hardclip);
        case Type::puncher1: return table (bag.puncherB0);
        case Type::puncher2: return table (bag.puncherB1);
        case Type::puncher3: return table (bag.puncherA);
        case Type::overshoot: return table (bag.overshootAsym);
        case Type::bitcrush: return each (bitcrush);
        case Type::slewRate: return each ([this] (Vf32 x) { return slewLimiter.process_sample (x); });
        case Type::lopsided: return table (bag.lopsided);
        case Type::porridge: return limiter.process_block (signal, signal, nbr_spl);
        case Type::smartE1: return table (bag.smartE1);
        case Type::smartE2: return table (bag.smartE2);
        case Type::attract:
            return eachLane ([&] (float x, int lane) { return channel (lane).attract.process_sample (x); });
        case Type::randWalk:
            return eachLane ([&] (float x, int lane) { return channel (lane).randWalk.process_sample (bag.atan (x)); });
        case Type::sqRoot: return each (sqRoot);
        case Type::belt: return each (belt);
        case Type::badMood: return each (badMood);
        case Type::bounce:
            return eachLane ([&] (float x, int lane) { return bag.tanh (channel (lane).bounce.process_sample (x)); });
        case Type::light1: return each (light1);
        case Type::light2: return each (light2);
        case Type::light3: return each (light3);
        case Type::tanh: return table (bag.tanh);
        case Type::tanhLin: return table (bag.tanhLin);
        case Type::breakBase: return table (bag.breakBase);
        case Type::asym2: return table (bag.asym2);
    }
}

void Shaper::clear_buffers()
{
    // Drops a pending fade: the next block starts with the new type at once.
    lastType = type;
    limiter.clear_buffers();
    slewLimiter.clear_buffers();
    for (auto& channel : channels)
    {
        channel.attract.clear_buffers();
        channel.randWalk.clear_buffers();
        channel.bounce.clear_buffers();
    }
}

} // namespace afx::pi::cdsp
