/*
 * Turns each channel into pulses of constant height and fixed width, so the output follows the
 * cycles of the input but not its loudness. A 1500 Hz low-pass first weakens harmonics that would
 * add crossings, then one generator per channel makes the pulses, and a 30 Hz high-pass takes away
 * their offset. The generators keep their state from block to block.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"

namespace afx::pi::distpwm
{
namespace
{

using core::Vf32;

constexpr param::ParamDesc params[]{
    param::duration ("Pulse Width\nPulse W\nPW",
                     param::MapPiecewiseLinLog{ 2.5e-5, { { 0.5, 2.5e-4 }, { 1, 2.5e-3, param::Curve::logarithmic } } },
                     2.5e-4, "%6.2f"),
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
            // Ripple between the two thresholds can't start another pulse, because the input must
            // first get below the negative one.
            triggered = x >= -threshold;
        }
        else if (x > threshold)
        {
            triggered = true;
            // Here `previous` is at most the threshold, so the divisor is positive and the result
            // is above 0 and at most 1. At 0.25 a quarter of the sample is high, which gives -0.5
            // * level.
            sinceEdge = (x - threshold) / (x - previous);
            y = level * (2 * sinceEdge - 1);
        }

        if (const float late = sinceEdge - width; late > 1)
        {
            y = -level;
        }
        else if (late >= 0)
        {
            // The falling edge is shared out likewise: 0.25 late leaves half of the level.
            y += (-level - y) * late;
            // A float of 1e10 doesn't change when 1 is added, so the output rests at -level until
            // the next edge.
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
class DistoPwm final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        lowPass.set_freq (dsp::iir::k_prewarp (1500, rate));
        highPass.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp (30, rate)));
        return 0;
    }

    void update_param (unsigned) override { width = static_cast<float> (value<double> (0) * rate); }

    void clear_buffers() override
    {
        lowPass.clear_buffers();
        highPass.clear_buffers();
        generators = {};
    }

    void processLanes (Vf32 signal[], int n) override
    {
        lowPass.process_block (signal, signal, n);
        for (int i = 0; i < n; ++i)
            signal[i] = Vf32{ generators[0].process_sample (signal[i][0], width),
                              generators[1].process_sample (signal[i][1], width) };
        highPass.process_block (signal, signal, n);
    }

    float width = 0; // samples
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::low> lowPass;
    dsp::iir::OnePole<Vf32> highPass;
    std::array<PulseGenerator, piapi::maxChannels> generators;
};

} // namespace

extern const piapi::PluginDesc desc{ "distpwm", "Pulse Width Modulation distortion\nPWM distortion\nPWM disto", params,
                                     piapi::create<DistoPwm> };

} // namespace afx::pi::distpwm
