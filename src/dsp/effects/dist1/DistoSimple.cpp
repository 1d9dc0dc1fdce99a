#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/Biquad.h"
#include "dsp/iir/OnePole.h"
#include "dsp/iir/Oversampling.h"
#include "dsp/mix/Mix.h"

#include <numbers>

namespace afx::pi::dist1
{
namespace
{

using Show = param::HelperDispNum;

enum Param
{
    gainParam,
    cutoffParam,
    biasParam
};

enum Group : unsigned
{
    gainGroup = 1,
    cutoffGroup = 2,
    biasGroup = 4
};

constexpr param::ParamDesc params[]{
    { .names = "Distortion Gain\nGain",
      .map = param::MapLog{ 0.1, 1000 },
      .unit = "dB",
      .show = { "%+5.1f", Show::Preset::decibels },
      .start = 1,
      .rampTime = 0.01,
      .groups = gainGroup },
    { .names = "Input high-pass filter cutoff frequency\nInput HPF Frequency\nHPF Cutoff Frequency\nHPF Frequency\n"
               "HPF Freq",
      .map = param::MapLog{ 3, 3000 },
      .unit = "Hz",
      .show = { "%4.0f" },
      .start = 30,
      .rampTime = 0.01,
      .groups = cutoffGroup },
    { .names = "Bias",
      .map = param::TplLin{ -1, 1 },
      .unit = "%",
      .show = { "%+6.1f", Show::Preset::percent },
      .start = 0.3,
      .rampTime = 0.01,
      .groups = biasGroup },
};

/** Soft on the negative side, with a hard knee on the positive one. Flat at both ends. */
float shape (float x)
{
    constexpr float limit = 0.125f, offset = 0.025f;
    constexpr float knee = 1864135.12f; // 1 / (9 limit^8): no slope at the limit

    const float e = std::clamp (x + offset, -limit, limit);
    const float e2 = e * e, e4 = e2 * e2;
    return e + (e < 0 ? 4 * e2 : -knee * e4 * e4 * e) - offset;
}

/** An asymmetric waveshaper at four times the sample rate, with a bias that follows the loudness of the signal. */
class DistoSimple final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset (double sample_freq) override
    {
        constexpr float envelopeHz = 500;

        rate = static_cast<float> (sample_freq);
        const auto lowPass = dsp::iir::bilinear2<float> ({ 1, 0, 0 }, { 1, std::numbers::sqrt2_v<float>, 1 },
                                                         dsp::iir::k_prewarp_fast (envelopeHz / rate));
        for (auto& channel : channels)
            channel.envelope.set_z_eq (lowPass);
        return dsp::iir::designA().latency (sample_freq);
    }

    void update_param (unsigned groups) override
    {
        if (groups & gainGroup)
        {
            gainStart = static_cast<float> (params.get_val_beg_nat (gainParam));
            gainEnd = static_cast<float> (params.get_val_end_nat (gainParam));
        }
        if (groups & cutoffGroup)
        {
            const auto cutoffHz = static_cast<float> (params.get_val_end_nat (cutoffParam));
            const auto highPass =
                dsp::iir::bilinear1<float> ({ 0, 1 }, { 1, 1 }, dsp::iir::k_prewarp_fast (cutoffHz / rate));
            for (auto& channel : channels)
                channel.highPass.set_z_eq (highPass);
        }
        if (groups & biasGroup)
            biasEnd = static_cast<float> (2 * params.get_val_end_nat (biasParam));
    }

    void clear_buffers() override
    {
        for (auto& channel : channels)
        {
            channel.highPass.clear_buffers();
            channel.envelope.clear_buffers();
            channel.up.clear_buffers();
            channel.down.clear_buffers();
        }
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        float signal[piapi::maxBlock], envelope[piapi::maxBlock], oversampled[4 * piapi::maxBlock];

        for (std::size_t c = 0; c < std::min (info.src_arr.size(), info.dst_arr.size()); ++c)
        {
            auto& channel = channels[c];
            channel.highPass.process_block (signal, info.src_arr[c], n);
            for (int i = 0; i < n; ++i)
                envelope[i] = std::abs (signal[i]);
            channel.envelope.process_block (envelope, envelope, n);
            dsp::mix::mix_1_1_vlrauto (signal, envelope, n, bias, biasEnd);
            dsp::mix::scale_1_vlrauto (signal, n, gainStart, gainEnd);

            channel.up.process_block (oversampled, signal, n);
            for (int i = 0; i < 4 * n; ++i)
                oversampled[i] = shape (oversampled[i]);
            channel.down.process_block (info.dst_arr[c], oversampled, n);
        }
        bias = biasEnd;
    }

    struct Channel
    {
        dsp::iir::OnePole highPass;
        dsp::iir::Biquad envelope;
        dsp::iir::Upsampler4xSimd up;
        dsp::iir::Downsampler4xSimd down;
    };

    std::array<Channel, piapi::maxChannels> channels;
    float rate = 0;
    float gainStart = 0, gainEnd = 0;
    float bias = 0; // at the start of the next block: it glides on even through a reset
    float biasEnd = 0;
};

} // namespace

extern const piapi::PluginDesc desc{ "dist1", "Simple distortion\nSimple dist\nDist S", params,
                                     piapi::create<DistoSimple> };

} // namespace afx::pi::dist1
