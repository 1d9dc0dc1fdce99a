#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/Biquad.h"
#include "dsp/mix/Lanes.h"

namespace afx::pi::dtone1
{
namespace
{

using core::Vf32;
using Show = param::HelperDispNum;

enum Param
{
    toneParam,
    midBoostParam,
    midFreqParam
};

constexpr param::ParamDesc params[]{
    { .names = "Tone",
      .map = param::TplLin{ 0, 1 },
      .unit = "%",
      .show = { "%5.1f", Show::Preset::percent },
      .start = 0.5,
      .rampTime = 0.01 },
    { .names = "Mid Boost\nMid",
      .map = param::TplLin{ -1, 1 },
      .unit = "%",
      .show = { "%+6.1f", Show::Preset::percent },
      .rampTime = 0.01 },
    { .names = "Mid Frequency\nMid Freq\nMidF",
      .map = param::MapLog{ 300, 1200 },
      .unit = "Hz",
      .show = { "%4.0f" },
      .start = 530,
      .rampTime = 0.01 },
};

/** The tone control of a fuzz pedal, transformed from its analogue circuit. */
class DistTone final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset (double sample_freq) override
    {
        rate = static_cast<float> (sample_freq);
        return 0;
    }

    void update_param (unsigned) override
    {
        const auto tone = static_cast<float> (params.get_val_end_nat (toneParam));
        const auto boost = static_cast<float> (params.get_val_end_nat (midBoostParam));
        const auto midHz = static_cast<float> (params.get_val_end_nat (midFreqParam));

        // The products of the circuit's parts. Treble is the tapered position of the tone knob.
        const float treble = (1.48f - 0.48f * tone) * tone;
        const float mid = 0.4f + 0.6f * boost;
        filter.set_z_eq (dsp::iir::bilinear2<float> (
            { 40000 * (1 - treble) + 13600, 1026.08f * (1 - treble) + 4598.7041f * (2 * mid + 1),
              1143.01575f * treble },
            { 33600, 12645.5459f * (1 - 0.5f * mid), 819.2734375f }, dsp::iir::k_prewarp_fast (midHz / rate)));
    }

    void clear_buffers() override { filter.clear_buffers(); }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, info.src_arr, info.nbr_spl);
        filter.process_block (signal, signal, info.nbr_spl);
        dsp::mix::copyFromLanes (info.dst_arr, signal, info.nbr_spl);
    }

    float rate = 44100;
    dsp::iir::BiquadOf<Vf32> filter;
};

} // namespace

extern const piapi::PluginDesc desc{ "dtone1", "Distortion Tone Stage\nDistortion Tone\nDist Tone", params,
                                     piapi::create<DistTone> };

} // namespace afx::pi::dtone1
