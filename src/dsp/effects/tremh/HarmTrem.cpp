/*
 * Splits the sound into lows and highs with a one-pole filter and gives each band its own moving
 * gain. The LFO advances once per block, computeGains turns its value into gains for both bands
 * and both channels, and processLanes goes in a straight line from the gains at the block's start
 * to those at its end. arrive then makes the end the next start, so it has to follow each block.
 */
#include "dsp/afx/pi/cdsp/LfoParams.h"
#include "dsp/afx/pi/cdsp/Tremolo.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/OnePole.h"

namespace afx::pi::tremh
{
namespace
{

using core::Vf32;

// The own rows come first, in the order of ownParams. The LFO's rows follow them, so firstLfoParam
// has to equal the number of own rows.
enum Param
{
    speedParam,
    amountParam,
    bassParam,
    trebleParam,
    cutoffParam,
    saturationParam,
    biasParam,
    toneParam,
    stereoParam,
    firstLfoParam
};

enum Group : unsigned
{
    gainGroup = 1,
    toneGroup = 2
};

constexpr param::ParamDesc ownParams[]{
    cdsp::tremoloSpeed (5).in (cdsp::lfoSpeedGroup),
    cdsp::tremoloAmount (1).in (gainGroup),
    param::balance ("Bass", 1).ramped().in (toneGroup),
    param::balance ("Treb\nTreble", -1).ramped().in (toneGroup),
    param::frequency ("Cut\nCutoff\nCutoff freq\nCutoff frequency", param::MapLog{ 750, 3000 }, 1500, "%4.0f")
        .in (toneGroup),
    cdsp::tremoloSaturation.in (gainGroup),
    cdsp::tremoloBias.in (gainGroup),
    param::balance ("To\nTone").ramped().in (toneGroup),
    param::amount ("St\nStereo").ramped().in (toneGroup),
};

constexpr auto params = []
{
    auto rows = cdsp::withLfo (ownParams, 0);
    rows[std::size (ownParams) + cdsp::holdParam].names = "SnH\nSplHold\nSample & Hold\nSample And Hold";
    return rows;
}();

/** Moves the volume of the bass and of the treble, each in its own direction. */
class HarmTrem final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    /** A channel in each lane. */
    struct Gains
    {
        Vf32 low{}, high{};
    };

    int do_reset() override
    {
        lfo.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & gainGroup)
            curve = { .amount = value (amountParam), .bias = value (biasParam), .saturation = value (saturationParam) };
        if (groups & toneGroup)
        {
            bass = value (bassParam);
            treble = value (trebleParam);
            tone = value (toneParam);
            stereo = value (stereoParam);
            crossover.set_z_eq (dsp::iir::onePoleLowPass (dsp::iir::k_prewarp_fast (value (cutoffParam), rate)));
        }
        cdsp::updateLfo (lfo, params, firstLfoParam, groups);
    }

    Gains computeGains() const
    {
        const auto x = static_cast<float> (lfo.get_val());
        const float up = curve (x), down = curve (-x);
        // The first lane is left, the second right. Stereo 0 gives both the same gain, 1 gives the
        // right channel the opposite of the left, and 0.5 gives it the mean of the two.
        const Vf32 inPhase{ up, std::lerp (up, down, stereo) }, opposite{ down, std::lerp (down, up, stereo) };

        // The sign of way picks the direction and its size the depth: at 0 the gain stays 1. With
        // -0.5 and an opposite gain of 0.6 it is 1 + 0.5 * -0.4 = 0.8.
        const auto moved = [&] (float way) { return 1 + std::abs (way) * ((way > 0 ? inPhase : opposite) - 1); };
        // Falls smoothly from 1 at 0 to 0 at 1, and is flat at both ends: 0.5 gives -2 * 0.25 + 1
        // = 0.5. A positive tone thus lowers the bass and a negative one the treble, while the
        // other band keeps its level.
        const auto kept = [] (float cut) { return cut > 0 ? (2 * cut - 3) * cut * cut + 1 : 1; };
        return { moved (bass) * kept (tone), moved (treble) * kept (-tone) };
    }

    void clear_buffers() override
    {
        lfo.clear_buffers();
        crossover.clear_buffers();
        // Needs the LFO cleared first, so that arrive starts from the gains of its first value.
        next = computeGains();
    }

    void arrive() override { gains = next; }

    bool writesAllOutputs() const override { return true; }

    void processLanes (Vf32 signal[], int n) override
    {
        lfo.tick (n);
        next = computeGains();
        const float scale = 1 / static_cast<float> (n);
        // The block's last sample stays one step short of next, which is where the following block
        // begins.
        const Gains step{ (next.low - gains.low) * scale, (next.high - gains.high) * scale };
        auto lowPass = crossover;
        for (int i = 0; i < n; ++i)
        {
            const auto position = static_cast<float> (i);
            const Vf32 low = lowPass.process_sample (signal[i]);
            // The highs are what the low-pass leaves over, so with both gains at 1 the input comes
            // back unchanged.
            signal[i] =
                low * (gains.low + step.low * position) + (signal[i] - low) * (gains.high + step.high * position);
        }
        // The filter's state ran on in the copy; without this the next block would go on from an
        // old state.
        crossover = lowPass;
    }

    cdsp::TremoloCurve curve;
    float bass = 0, treble = 0, tone = 0, stereo = 0;
    dsp::ctrl::lfo::LfoModule lfo;
    dsp::iir::OnePole<Vf32> crossover;
    Gains gains, next; // at both ends of the block
};

} // namespace

extern const piapi::PluginDesc desc{ "harmotremo", "Harmonic Tremolo\nHarmo Tremolo\nHarm Trem\nHTrem", params,
                                     piapi::create<HarmTrem> };

} // namespace afx::pi::tremh
