#pragma once

#include "dsp/core/Vf32.h"
#include "dsp/dyn/LimiterRms.h"
#include "dsp/shape/DistAttract.h"
#include "dsp/shape/DistBounce.h"
#include "dsp/shape/DistRandWalk.h"
#include "dsp/shape/SlewLimiter.h"

#include <array>
#include <string_view>

namespace afx::pi::cdsp
{

struct ShaperBag;

/** A choice of distortions for a stereo signal in the first two lanes. Runs at an oversampled rate. */
class Shaper
{
public:
    enum class Type
    {
        arcsinh,
        asym1,
        prog1,
        prog2,
        prog3,
        sudden,
        hardclip,
        puncher1,
        puncher2,
        puncher3,
        overshoot,
        bitcrush,
        slewRate,
        lopsided,
        porridge,
        smartE1,
        smartE2,
        attract,
        randWalk,
        sqRoot,
        belt,
        badMood,
        bounce,
        light1,
        light2,
        light3,
        tanh,
        tanhLin,
        breakBase,
        asym2,
        arcsinhSteep // not in the list of names
    };

    /** The texts of an enumeration, in the order of the types. */
    static constexpr char names[] =
        "Arcsinh\nAsym 1\nProg 1\nProg 2\nProg 3\nSudden\nHardclip\nPuncher 1\nPuncher 2\n"
        "Puncher 3\nOvershoot\nBitcrush\nSlew rate\nLopsided\nPorridge\nSmartE 1\nSmartE 2\n"
        "Attract\nRandWalk\nSq Root\nBelt\nBad mood\nBounce\nLight 1\nLight 2\nLight 3\n"
        "Tanh\nTanh+lin\nBreak\nAsym 2";

    Shaper();

    void set_sample_freq (double);
    /** A new type fades in with the next block. */
    void set_type (Type newType) { type = newType; }

    void process_block (core::Vf32 signal[], int nbr_spl);

    void clear_buffers();

private:
    static constexpr int lanes = 2;

    void shape (core::Vf32 signal[], int nbr_spl, Type);

    /** One channel's share of the distortions with a memory. */
    struct Channel
    {
        dsp::shape::DistAttract attract;
        dsp::shape::DistRandWalk randWalk;
        dsp::shape::DistBounce bounce;
    };

    const ShaperBag& bag;
    Type type = Type::arcsinh, lastType = type;
    dsp::dyn::LimiterRms<core::Vf32> limiter;
    dsp::shape::SlewLimiter slewLimiter;
    std::array<Channel, lanes> channels;
};

} // namespace afx::pi::cdsp
