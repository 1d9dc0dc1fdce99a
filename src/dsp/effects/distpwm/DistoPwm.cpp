#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Lanes.h"

namespace afx::pi::distpwm
{
namespace
{

using core::Vf32;
using Show = param::HelperDispNum;

constexpr param::ParamDesc params[]{
    { .names = "Pulse Width\nPulse W\nPW",
      .map = param::MapPiecewiseLinLog{ 2.5e-5, { { 0.5, 2.5e-4 }, { 1, 2.5e-3, param::Curve::logarithmic } } },
      .unit = "ms",
      .show = { "%6.2f", Show::Preset::milli },
      .start = 2.5e-4 },
};

/** Starts a pulse when its input rises through a threshold. The edges lie between the samples. */
class PulseGenerator
{
public:
    float process_sample (float x, float width)
    {
        constexpr float threshold = 1e-4f, level = 0.125f;

        float y = level;
        if (triggered)
        {
            triggered = x >= -threshold;
        }
        else if (x > threshold)
        {
            triggered = true;
            sinceEdge = (x - threshold) / (x - previous);
            y = level * (2 * sinceEdge - 1);
        }

        if (const float late = sinceEdge - width; late > 1)
        {
            y = -level;
        }
        else if (late >= 0)
        {
            y += (-level - y) * late;
            sinceEdge = over;
        }
        previous = x;
        sinceEdge += 1;
        return y;
    }

private:
    static constexpr float over = 1e10f;

    bool triggered = false; // until the input falls through the negative threshold
    float sinceEdge = 0;    // samples
    float previous = 0;
};

/** Replaces the signal by pulses of a fixed width, one for each of its cycles. */
class DistoPwm final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset (double sample_freq) override
    {
        rate = sample_freq;
        lowPass.set_freq (static_cast<float> (dsp::iir::k_prewarp (1500 / rate)));
        highPass.set_z_eq (dsp::iir::onePoleHighPass (static_cast<float> (dsp::iir::k_prewarp (30 / rate))));
        return 0;
    }

    void update_param (unsigned) override { width = static_cast<float> (params.get_val_tgt_nat (0) * rate); }

    void clear_buffers() override
    {
        lowPass.clear_buffers();
        highPass.clear_buffers();
        generators = {};
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, info.src_arr, info.nbr_spl);
        lowPass.process_block (signal, signal, info.nbr_spl);
        for (int i = 0; i < info.nbr_spl; ++i)
            signal[i] = Vf32{ generators[0].process_sample (signal[i][0], width),
                              generators[1].process_sample (signal[i][1], width) };
        highPass.process_block (signal, signal, info.nbr_spl);
        dsp::mix::copyFromLanes (info.dst_arr, signal, info.nbr_spl);
    }

    double rate = 44100;
    float width = 0; // samples
    dsp::iir::ButterworthOf<Vf32, dsp::iir::Pass::low> lowPass;
    dsp::iir::OnePoleOf<Vf32> highPass;
    std::array<PulseGenerator, piapi::maxChannels> generators;
};

} // namespace

extern const piapi::PluginDesc desc{ "distpwm", "Pulse Width Modulation distortion\nPWM distortion\nPWM disto", params,
                                     piapi::create<DistoPwm> };

} // namespace afx::pi::distpwm
