#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/dyn/SilenceWatch.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::dist1
{
namespace
{

using core::Vf32;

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
    param::gain ("Distortion Gain\nGain", param::MapLog{ 0.1, 1000 }, 1).ramped().in (gainGroup),
    param::frequency (
        "Input high-pass filter cutoff frequency\nInput HPF Frequency\nHPF Cutoff Frequency\nHPF Frequency\n"
        "HPF Freq",
        param::MapLog{ 3, 3000 }, 30, "%4.0f")
        .ramped()
        .in (cutoffGroup),
    param::balance ("Bias", 0.3).ramped().in (biasGroup),
};

/** Soft on the negative side, with a hard knee on the positive one. Flat at both ends. */
Vf32 shape (Vf32 x)
{
    constexpr float limit = 0.125f, offset = 0.025f;
    constexpr float knee = 1864135.12f; // 1 / (9 limit^8): no slope at the limit

    const Vf32 e = core::clamp (x + offset, -limit, limit);
    const Vf32 e2 = e * e, e4 = e2 * e2;
    return e + (e < 0.0f ? 4 * e2 : -knee * e4 * e4 * e) - offset;
}

/** An asymmetric waveshaper at four times the sample rate, with a bias that follows the loudness of the signal. The
    channels run side by side in the lanes of one vector. */
class DistoSimple final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        constexpr float envelopeHz = 500;

        envelopeFilter.set_freq (dsp::iir::k_prewarp_fast (envelopeHz, rate));
        silence.set_sample_freq (rate);
        return dsp::iir::designA().latency (rate);
    }

    void update_param (unsigned groups) override
    {
        if (groups & gainGroup)
            gain = ramp (gainParam);
        if (groups & cutoffGroup)
            highPass.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp_fast (value (cutoffParam), rate)));
        if (groups & biasGroup)
            bias.end = 2 * value (biasParam);
    }

    void clear_buffers() override
    {
        highPass.clear_buffers();
        envelopeFilter.clear_buffers();
        oversampled.clear_buffers();
        silence.clear();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        if (silence.mayRest (signal, n))
        {
            std::fill_n (signal, n, Vf32{});
            bias.arrive();
            return;
        }

        Vf32 envelope[piapi::maxBlock];
        highPass.process_block (signal, signal, n);
        std::transform (signal, signal + n, envelope, [] (Vf32 x) { return core::abs (x); });
        envelopeFilter.process_block (envelope, envelope, n);
        dsp::mix::mix_1_1_vlrauto (signal, envelope, n, bias);
        dsp::mix::scale_1_vlrauto (signal, n, gain);
        bias.arrive();

        oversampled.process_block (
            signal, n, [] (Vf32 raised[], int count) { std::transform (raised, raised + count, raised, shape); });
        silence.listen (signal, n);
    }

    dsp::dyn::SilenceWatch silence{ 1e-8f }; // above what the shape makes of nothing
    dsp::iir::OnePole<Vf32> highPass;
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::low> envelopeFilter;
    cdsp::Oversampled oversampled;

    dsp::mix::Glide gain;
    dsp::mix::Glide bias; // goes on from its last value even through a reset
};

} // namespace

extern const piapi::PluginDesc desc{ "dist1", "Simple distortion\nSimple dist\nDist S", params,
                                     piapi::create<DistoSimple> };

} // namespace afx::pi::dist1
