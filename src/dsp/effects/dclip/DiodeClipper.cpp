/*
 * Drives a signal into a model of two opposed diodes across a capacitor. Each block is scaled by
 * the gain and raised in rate, passes PreClipper and then DiodeStage, comes back to the base rate,
 * gets a make-up gain and loses its DC offset. DiodeStage solves its circuit equation directly for
 * each sample with wrightOmega and keeps one state value per lane. do_reset prepares what depends
 * on the sample rate and reports the delay, and update_param turns the parameters into
 * coefficients.
 */
#include "dsp/afx/pi/cdsp/Drive.h"
#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/FastMath.h"
#include "dsp/effects/dclip/PreClipper.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Mix.h"

#include <numbers>

namespace afx::pi::dclip
{
namespace
{

using core::Vf32;

// The values index the rows of params, so both must keep the same order.
enum Param
{
    gainParam,
    cutoffParam,
    shapeParam,
    preclipParam
};

constexpr param::ParamDesc params[]{
    param::gain ("Distortion gain\nDist gain\nGain\nG", param::MapLog{ 0.1, 1000 }, 1).ramped(),
    param::frequency ("Low-pass filter cutoff frequency\nLPF cutoff frequency\nLPF frequency\nLPF freq\nLPF",
                      param::MapLog{ 20, 20480 }, 20480),
    param::choice ("Shape\nShp", "Sym-H\nAsym-H\nSym-S\nAsym-S"),
    param::gain ("Preclip level\nPreclip lvl\nPreclip\nPCl", param::GenLog{ .min = 1, .max = 100, .count = 8 }, 100),
};

struct Diode
{
    float saturationCurrent; // A
    float emission;          // coefficient
};

/** The diodes for both directions of each shape. */
constexpr struct
{
    // The shape parameter indexes these rows, so they follow the order of its names. The diodes of
    // a row differ only in the two asymmetric shapes.
    Diode positive, negative;
} shapes[]{
    { { 1e-16f, 1 / 0.725f }, { 1e-16f, 1 / 0.725f } },
    { { 1e-16f, 1 / 0.725f }, { 1e-7f, 4 / 0.725f } },
    { { 8e-6f, 10 / 0.725f }, { 8e-6f, 10 / 0.725f } },
    { { 5e-6f, 10 / 0.725f }, { 1e-5f, 20 / 0.725f } },
};

/** The w with w + ln w = x, for x above -126. */
Vf32 wrightOmega (Vf32 x)
{
    // Every lane computes all three branches, so the max keeps the logarithm's argument at 1 or
    // more even where another branch is taken.
    const Vf32 logarithm = core::fastLog2 (core::max (x, Vf32{} + 1)) * std::numbers::ln2_v<float>;
    const Vf32 polynomial = (-1.31429313e-3f * x + 4.77593131e-2f) * (x * x) + (0.36319527f * x + 0.631318331f);
    const Vf32 w = x >= 8.0f ? x - logarithm : x > -3.34145951f ? polynomial : 0;

    // One step of Newton's method. The division doesn't wait for the exponential.
    const Vf32 scale = 1 / (1 + w);
    // The slope of w - e^(x - w) is 1 + e^(x - w), which equals 1 + w at the solution, hence the
    // scale. For x = 1 the polynomial gives 1.041 and this step 1.001, where 1 is exact. A start
    // from 0 ends at e^x, which is close for very negative x.
    return w - (w - core::fastExp2 ((x - w) * std::numbers::log2e_v<float>)) * scale;
}

/** A resistor, a capacitor and two diodes across it. */
class DiodeStage
{
public:
    void update (double sample_freq, double cutoffHz, std::size_t shape)
    {
        constexpr double ohms = 2200, thermalVolts = 0.026;

        // The capacitor is integrated with the trapezoidal rule. At a sample_freq of 176400 and a
        // cutoff of 20480 Hz, rc is 7.77e-6 s and gamma 0.267.
        const double rc = 1 / (2 * std::numbers::pi * cutoffHz);
        const double gamma = 1 / (1 + 2 * sample_freq * rc);
        inputScale = static_cast<float> (1 / rc);
        voltage = static_cast<float> (rc * gamma);
        stateScale = static_cast<float> (4 * sample_freq);

        // leak, bend and slope take the sign of the direction, but offset needs the positive ratio
        // for its logarithm. That lets process_sample use one formula for both diodes.
        const auto side = [=] (const Diode& diode, double sign) -> Side
        {
            const double leak = gamma * ohms * diode.saturationCurrent, bend = thermalVolts * diode.emission;
            return { .leak = static_cast<float> (sign * leak),
                     .bend = static_cast<float> (sign * bend),
                     .slope = static_cast<float> (sign * rc * gamma / bend),
                     .offset = static_cast<float> (leak / bend + std::log (leak / bend)) };
        };
        positive = side (shapes[shape].positive, 1);
        negative = side (shapes[shape].negative, -1);
    }

    void process_block (Vf32 signal[], int n)
    {
        core::eachSample (*this, signal, signal, n, [] (DiodeStage& s, Vf32 x) { return s.process_sample (x); });
    }

    void clear_buffers() { state = Vf32{}; }

private:
    /** The diode that conducts in one direction. */
    struct Side
    {
        float leak, bend;
        float slope, offset; // from the voltage to what the diode's equation is solved for
    };

    Vf32 process_sample (Vf32 x)
    {
        const Vf32 v = x * inputScale - state;
        const auto select = [down = v < 0.0f, this] (float Side::*value)
        { return down ? Vf32{} + negative.*value : Vf32{} + positive.*value; };

        // With p = v * voltage, this solves out = p - leak * (e^(out / bend) - 1). Setting w =
        // leak / bend * e^(out / bend) gives w + ln w = (p + leak) / bend + ln (leak / bend), and
        // then out = p + leak - bend * w. At v = 0, w is leak / bend and the output is 0.
        const Vf32 taken = select (&Side::bend) * wrightOmega (v * select (&Side::slope) + select (&Side::offset));
        const Vf32 y = v * voltage + select (&Side::leak);
        // Equals -stateScale * out - state, so it needs the finished output and must follow the
        // diode's solution.
        state = (-stateScale * y - state) + stateScale * taken;
        return y - taken;
    }

    float inputScale = 1, voltage = 1, stateScale = 1;
    Side positive{}, negative{};
    Vf32 state{}; // of the capacitor
};

/** A diode clipper at four times the sample rate, behind a clipper for the loudest sounds. */
class DiodeClipper final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        constexpr float blockerHz = 5;

        dcBlocker.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp_fast (blockerHz, rate)));
        // The pre-clipper's three samples pass at the raised rate, so they count as 0.75 of a
        // sample here.
        return static_cast<int> (std::lrint (dsp::iir::designB().pairDelay (rate) + PreClipper::latency / 4.0));
    }

    void update_param (unsigned) override
    {
        gain = ramp (gainParam);
        // The diodes run inside the oversampled part, so their coefficients need four times the
        // rate.
        diodes.update (4 * rate, value<double> (cutoffParam), value<std::size_t> (shapeParam));
        preClipper.set_level (value (preclipParam));
    }

    void clear_buffers() override
    {
        oversampled.clear_buffers();
        diodes.clear_buffers();
        dcBlocker.clear_buffers();
        preClipper.clear_buffers();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        dsp::mix::scale_1_vlrauto (signal, n, cdsp::headroom * gain);
        oversampled.process_block (signal, n,
                                   [this] (Vf32 raised[], int count)
                                   {
                                       for (int i = 0; i < count; ++i)
                                           raised[i] = preClipper.process_sample (raised[i]);
                                       diodes.process_block (raised, count);
                                   });
        dsp::mix::scale_1_vlrauto (signal, n, gain.through (cdsp::makeUpGain));
        // Shapes with unequal diodes shift the mean of the signal, which is removed here.
        dcBlocker.process_block (signal, signal, n);
    }

    dsp::mix::Glide gain;
    cdsp::Oversampled oversampled{ dsp::iir::designB() };
    PreClipper preClipper;
    DiodeStage diodes;
    dsp::iir::OnePole<Vf32> dcBlocker;
};

} // namespace

extern const piapi::PluginDesc desc{ "dclip", "Diode clipper\nDiode clip\nD. clip\nDClip", params,
                                     piapi::create<DiodeClipper> };

} // namespace afx::pi::dclip
