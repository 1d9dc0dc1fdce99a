#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/OnePole.h"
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
    param::frequency ("Slew rate limiting\nSlew rate limit\nSlew rate lim\nSlew rate\nSRL",
                      param::GenLog{ .min = 250, .max = 16000, .count = 6 }, 2000),
    param::choice ("Oversampling rate\nOversampling\nOversamp\nOvrspl\nOvrs\nOS", "×1\n×4"),
};

/** An all-pass filter whose frequency follows the signal itself: it distorts by phase alone. */
class DistApf final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        params.set_sample_freq (44100); // the gain's ramp lasts 441 samples at every rate
        constexpr float blockerHz = 5;
        dcBlocker.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp_fast (blockerHz, rate)));
        return 0;
    }

    void update_param (unsigned) override
    {
        oversampling = value<bool> (oversamplingParam) ? 4 : 1;
        gain = ramp (gainParam);
        slewPerSample = value (slewParam) / static_cast<float> (rate);
    }

    void clear_buffers() override
    {
        memory = {};
        oversampled.clear_buffers();
        dcBlocker.clear_buffers();
    }

    void arrive() override { lastOversampling = oversampling; }

    void processLanes (Vf32 signal[], int n) override
    {
        if (lastOversampling == oversampling)
            process (signal, n, oversampling);
        else
            changeRatio (signal, n);
        dcBlocker.process_block (signal, signal, n);
    }

    /** Another ratio fades in. */
    void changeRatio (Vf32 signal[], int n)
    {
        Vf32 old[piapi::maxBlock];
        std::copy_n (signal, n, old);
        const auto held = memory;
        process (old, n, lastOversampling);
        memory = held;
        process (signal, n, oversampling);
        dsp::mix::copy_xfade_2_1_vlrauto (signal, old, signal, n, { 0, 1 });
    }

    void process (Vf32 block[], int n, int ratio)
    {
        const auto step = [=, this] (Vf32 signal[], int count) { distort (signal, count, ratio); };
        if (ratio == 1)
            step (block, n);
        else
            oversampled.process_block (block, n, step);
    }

    void distort (Vf32 signal[], int n, int ratio)
    {
        // The filter turns at 11025 Hz, moved by up to half of 21050 Hz to either side.
        const float period = 1 / (static_cast<float> (rate) * static_cast<float> (ratio));
        const float slewStep = slewPerSample / static_cast<float> (ratio);
        auto past = memory; // a copy that `signal` can't overlap stays in registers
        const float scale = 21050 * pi_v<float> * period;
        const float offset = 11025 * pi_v<float> * period - pi_v<float> / 4;

        dsp::mix::ramp (n, gain,
                        [&] (int i, float g)
                        {
                            const Vf32 x = signal[i];
                            past.slewed +=
                                core::clamp (core::clamp (x * g, -0.5f, 0.5f) - past.slewed, -slewStep, slewStep);

                            // (tan (angle) - 1) / (tan (angle) + 1) is tan (angle - pi / 4), here as a polynomial.
                            const Vf32 w = past.slewed * scale + offset, w2 = w * w;
                            const Vf32 tangent = w * (1 + w2 * (0.3345f + w2 * (0.121f + w2 * 0.0884f)));
                            const Vf32 coef = core::clamp (tangent, -0.999f, 0.999f);
                            past.y1 = (coef * x + past.x1) - coef * past.y1;
                            past.x1 = x;
                            signal[i] = past.y1;
                        });
        memory = past;
    }

    int oversampling = 1, lastOversampling = 1;
    dsp::mix::Glide gain;
    float slewPerSample = 0; // the most that the modulation moves in one sample of the base rate

    struct Memory
    {
        Vf32 slewed{}, x1{}, y1{};
    };
    Memory memory;
    cdsp::Oversampled oversampled;
    dsp::iir::OnePole<Vf32> dcBlocker; // what turns with the sound's halves leaves an offset
};

} // namespace

extern const piapi::PluginDesc desc{ "distapf",
                                     "All-pass filter distortion\nAll-pass distortion\nAll-pass dist\nAPF dist", params,
                                     piapi::create<DistApf> };

} // namespace afx::pi::distapf
