#include "dsp/afx/pi/cdsp/LfoParams.h"
#include "dsp/afx/pi/cdsp/Tremolo.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Lanes.h"

namespace afx::pi::tremh
{
namespace
{

using core::Vf32;
using Show = param::HelperDispNum;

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

/** From one side to the other. */
constexpr param::ParamDesc balance (std::string_view names, double start)
{
    return { .names = names,
             .map = param::TplLin{ -1, 1 },
             .unit = "%",
             .show = { "%+6.1f", Show::Preset::percent },
             .start = start,
             .rampTime = 0.01,
             .groups = toneGroup };
}

constexpr param::ParamDesc ownParams[]{
    cdsp::tremoloSpeed (5, cdsp::lfoSpeedGroup),
    cdsp::tremoloAmount (1, gainGroup),
    balance ("Bass", 1),
    balance ("Treb\nTreble", -1),
    { .names = "Cut\nCutoff\nCutoff freq\nCutoff frequency",
      .map = param::MapLog{ 750, 3000 },
      .unit = "Hz",
      .show = { "%4.0f" },
      .start = 1500,
      .groups = toneGroup },
    cdsp::tremoloSaturation (gainGroup),
    cdsp::tremoloBias (gainGroup),
    balance ("To\nTone", 0),
    { .names = "St\nStereo",
      .map = param::TplLin{ 0, 1 },
      .unit = "%",
      .show = { "%5.1f", Show::Preset::percent },
      .rampTime = 0.01,
      .groups = toneGroup },
};

constexpr auto params = []
{
    auto rows = cdsp::withLfo (ownParams, 0);
    rows[std::size (ownParams) + cdsp::holdParam].names = "SnH\nSplHold\nSample & Hold\nSample And Hold";
    return rows;
}();

/** Moves the volume of the bass and of the treble, each in its own direction. */
class HarmTrem final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    /** A channel in each lane. */
    struct Gains
    {
        Vf32 low{}, high{};
    };

    int do_reset (double sample_freq) override
    {
        rate = static_cast<float> (sample_freq);
        lfo.set_sample_freq (sample_freq);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        const auto end = [this] (Param index) { return static_cast<float> (params.get_val_end_nat (index)); };

        if (groups & gainGroup)
            curve = { .amount = end (amountParam), .bias = end (biasParam), .saturation = end (saturationParam) };
        if (groups & toneGroup)
        {
            bass = end (bassParam);
            treble = end (trebleParam);
            tone = end (toneParam);
            stereo = end (stereoParam);
            crossover.set_z_eq (dsp::iir::onePoleLowPass (dsp::iir::k_prewarp_fast (end (cutoffParam) / rate)));
        }
        cdsp::updateLfo (lfo, params, firstLfoParam, groups);
    }

    Gains computeGains() const
    {
        const auto x = static_cast<float> (lfo.get_val());
        const float up = curve (x), down = curve (-x);
        const Vf32 inPhase{ up, std::lerp (up, down, stereo) }, opposite{ down, std::lerp (down, up, stereo) };

        const auto moved = [&] (float way) { return 1 + std::abs (way) * ((way > 0 ? inPhase : opposite) - 1); };
        const auto kept = [] (float cut) { return cut > 0 ? (2 * cut - 3) * cut * cut + 1 : 1; };
        return { moved (bass) * kept (tone), moved (treble) * kept (-tone) };
    }

    void clear_buffers() override
    {
        lfo.clear_buffers();
        crossover.clear_buffers();
        gains = computeGains();
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const float* const src[]{ info.src_arr.front(), info.src_arr.back() }; // one input feeds both channels
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, src, n);

        lfo.tick (n);
        const Gains next = computeGains();
        const float scale = 1 / static_cast<float> (n);
        const Gains step{ (next.low - gains.low) * scale, (next.high - gains.high) * scale };
        auto lowPass = crossover;
        for (int i = 0; i < n; ++i)
        {
            const auto position = static_cast<float> (i);
            const Vf32 low = lowPass.process_sample (signal[i]);
            signal[i] =
                low * (gains.low + step.low * position) + (signal[i] - low) * (gains.high + step.high * position);
        }
        crossover = lowPass;
        gains = next;

        dsp::mix::copyFromLanes (info.dst_arr, signal, n);
    }

    float rate = 0;
    cdsp::TremoloCurve curve;
    float bass = 0, treble = 0, tone = 0, stereo = 0;
    dsp::ctrl::lfo::LfoModule lfo;
    dsp::iir::OnePoleOf<Vf32> crossover;
    Gains gains; // where the last block left them
};

} // namespace

extern const piapi::PluginDesc desc{ "harmotremo", "Harmonic Tremolo\nHarmo Tremolo\nHarm Trem\nHTrem", params,
                                     piapi::create<HarmTrem> };

} // namespace afx::pi::tremh
