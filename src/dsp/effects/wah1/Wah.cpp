#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/iir/StateVariable.h"
#include "dsp/mix/Glide.h"

namespace afx::pi::wah1
{
namespace
{

using core::Vf32;

enum Param
{
    frequencyParam,
    selectivityParam
};

constexpr param::ParamDesc params[]{
    { .names = "Frequency\nFreq",
      .map = param::MapLog{ 120, 3840 },
      .unit = "Hz",
      .show = { "%6.1f" },
      .start = 678.8225099390856, // in the middle
      .rampTime = 0.01 },
    { .names = "Selectivity\nQ", .map = param::MapLog{ 1, 32 }, .show = { "%4.1f" }, .start = 5, .rampTime = 0.01 },
};

/** One resonance that a pedal would move. */
class Wah final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    void update_param (unsigned) override
    {
        const float freq = value (frequencyParam), q = value (selectivityParam);

        // The damping falls towards 70 Hz, as the resonance gets narrower.
        const float width = (freq - 70) / freq;
        high.end = 0.0005f * freq / q;
        band.end = 0.0015f * freq;
        filter.set (dsp::iir::k_prewarp_fast (freq, rate), 2 * high.end * width * width);
    }

    void clear_buffers() override { filter.clear_buffers(); }

    void arrive() override
    {
        high.arrive();
        band.arrive();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        const float bandStep = band.step (n), highStep = high.step (n);
        auto f = filter; // a copy that the signal can't overlap stays in registers
        for (int i = 0; i < n; ++i)
        {
            const auto position = static_cast<float> (i);
            const auto out = f.process_sample (signal[i]);
            signal[i] = out.band * (band.start + bandStep * position) + out.high * (high.start + highStep * position);
        }
        filter = f;
    }

    dsp::mix::Glide band, high; // gains of the filter's outputs
    dsp::iir::StateVariable<Vf32> filter;
};

} // namespace

extern const piapi::PluginDesc desc{ "wah1", "Wah-wah", params, piapi::create<Wah> };

} // namespace afx::pi::wah1
