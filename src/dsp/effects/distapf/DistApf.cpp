#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/Oversampling.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

#include <numbers>

namespace afx::pi::distapf
{
namespace
{

using core::Vf32;
using std::numbers::pi_v;
using Show = param::HelperDispNum;

enum Param
{
    gainParam,
    slewParam,
    oversamplingParam
};

constexpr param::ParamDesc params[]{
    { .names = "Gain\nG",
      .map = param::GenLog{ .min = 1, .max = 1024, .count = 10 },
      .unit = "db",
      .show = { "%5.1f", Show::Preset::decibels },
      .start = 1,
      .rampTime = 0.01 },
    { .names = "Slew rate limiting\nSlew rate limit\nSlew rate lim\nSlew rate\nSRL",
      .map = param::GenLog{ .min = 250, .max = 16000, .count = 6 },
      .unit = "Hz",
      .show = { "%5.0f" },
      .start = 2000 },
    { .names = "Oversampling rate\nOversampling\nOversamp\nOvrspl\nOvrs\nOS", .map = param::TplEnum{ "×1\n×4" } },
};

/** An all-pass filter whose frequency follows the signal itself: it distorts by phase alone. */
class DistApf final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset (double sample_freq) override
    {
        params.set_sample_freq (44100); // the gain's ramp lasts 441 samples at every rate
        rate = static_cast<float> (sample_freq);
        return 0;
    }

    void update_param (unsigned) override
    {
        oversampling = params.get_val_tgt_nat (oversamplingParam) == 0 ? 1 : 4;
        gainStart = static_cast<float> (params.get_val_beg_nat (gainParam));
        gainEnd = static_cast<float> (params.get_val_end_nat (gainParam));
        slewStep = static_cast<float> (params.get_val_end_nat (slewParam)) / (rate * static_cast<float> (oversampling));
    }

    void clear_buffers() override
    {
        slewed = x1 = y1 = Vf32{};
        up.clear_buffers();
        down.clear_buffers();
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        Vf32 block[piapi::maxBlock], signal[4 * piapi::maxBlock];

        dsp::mix::copyToLanes (block, info.src_arr, info.nbr_spl);
        if (oversampling == 1)
        {
            distort (block, info.nbr_spl);
        }
        else
        {
            up.process_block (signal, block, info.nbr_spl);
            distort (signal, 4 * info.nbr_spl);
            down.process_block (block, signal, info.nbr_spl);
        }
        dsp::mix::copyFromLanes (info.dst_arr, block, info.nbr_spl);
    }

    void distort (Vf32 signal[], int n)
    {
        // The filter turns at 11025 Hz, moved by up to half of 21050 Hz to either side.
        const float period = 1 / (rate * static_cast<float> (oversampling));
        const float scale = 21050 * pi_v<float> * period;
        const float offset = 11025 * pi_v<float> * period - pi_v<float> / 4;

        dsp::mix::ramp (n, gainStart, gainEnd,
                        [&] (int i, float gain)
                        {
                            const Vf32 x = signal[i];
                            slewed += core::clamp (core::clamp (x * gain, -0.5f, 0.5f) - slewed, -slewStep, slewStep);

                            // (tan (angle) - 1) / (tan (angle) + 1) is tan (angle - pi / 4), here as a polynomial.
                            const Vf32 w = slewed * scale + offset, w2 = w * w;
                            const Vf32 tangent = w * (1 + w2 * (0.3345f + w2 * (0.121f + w2 * 0.0884f)));
                            const Vf32 coef = core::clamp (tangent, -0.999f, 0.999f);
                            y1 = (coef * x + x1) - coef * y1;
                            x1 = x;
                            signal[i] = y1;
                        });
    }

    float rate = 0;
    int oversampling = 1;
    float gainStart = 1, gainEnd = 1;
    float slewStep = 0; // the most that the modulation moves in one sample
    Vf32 slewed{}, x1{}, y1{};
    dsp::iir::Upsampler4x<Vf32> up;
    dsp::iir::Downsampler4x<Vf32> down;
};

} // namespace

extern const piapi::PluginDesc desc{ "distapf",
                                     "All-pass filter distortion\nAll-pass distortion\nAll-pass dist\nAPF dist", params,
                                     piapi::create<DistApf> };

} // namespace afx::pi::distapf
