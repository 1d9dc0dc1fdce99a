/*
 * Models an amplifier whose bias moves with the loudness of its input or of its own output. Each
 * sub-block is filtered, measured for its bias, driven, distorted at four times the rate, made up
 * in level and filtered again. distort holds the nonlinear part: slew limiting, the working point,
 * one or two shapers, and the power supply. With feedback on, the measure comes from the delay
 * line past, which limits how long a sub-block may be. do_reset has to come before update_param,
 * which uses both rates.
 */
#include "dsp/afx/pi/cdsp/Drive.h"
#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/cdsp/Shaper.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/dly/DelayLineData.h"
#include "dsp/effects/dist3/Psu.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::dist3
{
namespace
{

using cdsp::Shaper;
using core::Vf32;

// The values index the rows of params, so both must keep the same order.
enum Param
{
    highPassParam,
    gainParam,
    slewInParam,
    classParam,
    biasStaticParam,
    biasDynamicParam,
    biasLowPassParam,
    biasSourceParam,
    typeParam,
    slewOutParam,
    supplyParam,
    supplyLoadParam,
    supplyFreqParam,
    lowPassParam
};

enum Group : unsigned
{
    driveGroup = 1,
    biasGroup = 2,
    supplyGroup = 4,
    outputGroup = 8
};

/** The slew-rate limiters work outside the shaper here, so it's no type of its own. */
constexpr auto typeNames = []
{
    // Cuts the name out of the list at compile time and copies what stands before and after it.
    // The spare character stays 0 and ends the string. If the name is missing from the list, the
    // evaluation leaves its bounds and doesn't compile.
    constexpr std::string_view all = Shaper::names, leftOut = "Slew rate\n";
    std::array<char, all.size() - leftOut.size() + 1> text{};
    const auto* found = std::search (all.begin(), all.end(), leftOut.begin(), leftOut.end());
    std::copy (found + leftOut.size(), all.end(), std::copy (all.begin(), found, text.begin()));
    return text;
}();

// Maps a position in typeNames to the shaper's own type. Positions from that of slewRate on move
// up by one to make good the name left out, and position 0 has a type of its own.
Shaper::Type shaperType (int index)
{
    if (index == 0)
        return Shaper::Type::arcsinhSteep;
    return static_cast<Shaper::Type> (index + (index >= static_cast<int> (Shaper::Type::slewRate)));
}

constexpr param::ParamDesc params[]{
    param::frequency (
        "Input high-pass filter cutoff frequency\nInput HPF frequency\nHPF cutoff frequency\nHPF frequency\n"
        "HPF freq\nHPF",
        param::MapLog{ 3, 3000 }, 30, "%4.0f")
        .ramped()
        .in (driveGroup),
    param::gain ("Distortion gain\nDist gain\nGain",
                 param::MapPiecewiseLinLog{
                     0.015625, { { 0.2, 1, param::Curve::logarithmic }, { 1, 1024, param::Curve::logarithmic } } },
                 1)
        .ramped()
        .in (driveGroup),
    param::frequency ("Slew rate limiting, input\nSlew rate limit in\nSlew rate lim in\nSlew rate in\nSRLI",
                      param::GenLog{ .min = 250, .max = 64000, .count = 8 }, 64000)
        .ramped()
        .in (driveGroup),
    param::choice ("Class\nCla", "A\nB").in (driveGroup),
    param::amount ("Bias, static\nBias stat\nBSta").ramped().in (biasGroup),
    param::amount ("Bias, dynamic\nBias dyn\nBDyn").ramped().in (biasGroup),
    param::frequency (
        "Bias low-pass filter cutoff frequency\nBias LPF cutoff frequency\nBias LPF frequency\nBias LPF freq\n"
        "Bias LPF\nBLpf",
        param::MapLog{ 1, 1024 }, 512, "%6.1f")
        .ramped()
        .in (biasGroup),
    param::choice ("Bias source\nBias src\nBSrc", "Direct\nFeedback").in (biasGroup),
    { .names = "Distortion type\nDist type\nType",
      .map = param::TplEnumEvol{ typeNames.data() },
      .groups = driveGroup },
    param::frequency ("Slew rate limiting, output\nSlew rate limit, out\nSlew rate lim, out\nSlew rate out\nSRLO",
                      param::GenLog{ .min = 250, .max = 16000, .count = 6 }, 16000)
        .ramped()
        .in (outputGroup),
    param::choice ("PSU overload\nPSU ovrld\nPSU ovr\nPsuO", "Off\nOn").in (supplyGroup),
    param::percentage ("PSU load amount\nPSU load\nPsuL", param::GenLog{ .min = 0.1, .max = 10, .count = 4 }, 1,
                       "%4.0f")
        .ramped()
        .in (supplyGroup),
    param::frequency ("PSU frequency\nPSU freq\nPsuF", param::MapLog{ 27.5, 110 }, 55, "%5.1f")
        .ramped()
        .in (supplyGroup),
    param::frequency ("Low-pass filter cutoff frequency\nLPF cutoff frequency\nLPF frequency\nLPF freq\nLPF",
                      param::MapLog{ 20, 20480 }, 20480)
        .ramped()
        .in (outputGroup),
};

/** Nothing below the knee around 0, then the signal itself. */
Vf32 rectify (Vf32 x)
{
    // A parabola joins the two parts from -1/16 to 1/16, with slope 0 at the lower end and 1 at
    // the upper. At 0 it gives 1/64, at 1/16 it gives 1/16. For any x, rectify (x) - rectify (-x)
    // is x again, so two halves without bias add up to the signal.
    constexpr float knee = 1 / 16.0f;
    const Vf32 above = core::max (x + knee, Vf32{});
    return above < 2 * knee ? above * above / (4 * knee) : x;
}

/** An amplifier stage: the signal moves its own working point, in class A or push-pull, and may overload the power
    supply. */
class Dist3 final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        constexpr float subsonicHz = 5, workingPointHz = 10;

        oversampledRate = 4 * rate;
        for (auto* filter : { &subsonicIn, &subsonicOut })
            filter->set_z_eq (dsp::iir::onePoleHighPass (prewarp (subsonicHz)));
        workingPointFilter.set_freq (prewarp (workingPointHz));
        for (auto& shaper : shapers)
            shaper.set_sample_freq (oversampledRate);
        // The delay line needs to reach back by just the one fixed delay.
        past.set_size (feedbackDelay);
        return dsp::iir::designA().latency (rate);
    }

    void update_param (unsigned groups) override
    {
        if (groups & driveGroup)
        {
            // Set first, because the shelf below depends on where the gain is going.
            gain = ramp (gainParam);
            // The louder it gets, the less bass goes in.
            const float bass = 1 / std::max (1.0f, cdsp::headroom * gain.end);
            // The shelf passes treble unchanged and scales bass by the inverse of the drive. With
            // a drive of 4 the deepest bass goes in at 0.25 and reaches the shaper at about its
            // original level.
            shelf.set_z_eq (dsp::iir::bilinear1<float> ({ bass, 1 }, { 1, 1 }, prewarp (value (highPassParam))));
            slewIn.set_rate (value (slewInParam), oversampledRate);
            pushPull = value<bool> (classParam);
            for (auto& shaper : shapers)
                shaper.set_type (shaperType (value<int> (typeParam)));
        }
        if (groups & biasGroup)
        {
            biasStatic = ramp (biasStaticParam);
            biasDynamic = ramp (biasDynamicParam);
            levelFilter.set_freq (prewarp (value (biasLowPassParam)));
            feedback = value<bool> (biasSourceParam);
        }
        if (groups & supplyGroup)
        {
            // Only the end is set: the ramp starts from the last state, so switching the supply
            // fades instead of clicking.
            overload.end = value (supplyParam);
            supply.update (oversampledRate, value (supplyFreqParam), value (supplyLoadParam));
        }
        if (groups & outputGroup)
        {
            slewOut.set_rate (value (slewOutParam), oversampledRate);
            lowPass.set_z_eq (dsp::iir::onePoleLowPass (prewarp (value (lowPassParam))));
        }
    }

    float prewarp (float hz) const { return dsp::iir::k_prewarp_fast (hz, rate); }

    void clear_buffers() override
    {
        // A braced list holds pointers of one type, so the one-pole filters have a loop of their
        // own and the Butterworth filters are cleared singly.
        for (auto* filter : { &shelf, &subsonicIn, &lowPass, &subsonicOut })
            filter->clear_buffers();
        levelFilter.clear_buffers();
        workingPointFilter.clear_buffers();
        for (auto* limiter : { &slewIn, &slewOut })
            limiter->clear_buffers();
        for (auto& shaper : shapers)
            shaper.clear_buffers();
        oversampled.clear_buffers();
        supply.clear_buffers();
        past.clear_buffers();
        bias = Vf32{};
        // Nothing sounds yet that a fade would have to protect, so the switch takes its new place
        // at once.
        overload.arrive();
    }

    void processLanes (Vf32 signal[], int n) override
    {
        // The filters at 5 Hz would keep a faulty sample for seconds.
        std::transform (signal, signal + n, signal, [] (Vf32 x) { return core::clamp (x, -100, 100); });

        // Feedback needs the output of the sub-block before. Ramps end with the first one.
        const int longest = feedback ? feedbackDelay : piapi::maxBlock;
        // With feedback, 40 samples go as 16, 16 and 8. The glides arrive after the first round,
        // or each later sub-block would repeat the whole ramp.
        for (int i = 0; i < n; i += longest)
        {
            processSubBlock (signal + i, std::min (longest, n - i));
            for (auto* glide : { &gain, &biasStatic, &biasDynamic, &overload })
                glide->arrive();
        }
    }

    void processSubBlock (Vf32 signal[], int n)
    {
        Vf32 level[piapi::maxBlock];

        shelf.process_block (signal, signal, n);
        subsonicIn.process_block (signal, signal, n);

        // Reads what was written feedbackDelay samples ago. A sub-block longer than that would ask
        // for output that doesn't exist yet.
        if (feedback)
            past.read_block (level, n, feedbackDelay);
        else
            std::copy_n (signal, n, level);
        std::transform (level, level + n, level, [] (Vf32 x) { return core::abs (x); });
        levelFilter.process_block (level, level, n);
        // Both ends of the ramp are converted, so the bias follows the gain while it is still
        // moving.
        dsp::mix::scale_1_vlrauto (
            level, n, { levelToBias (biasDynamic.start, gain.start), levelToBias (biasDynamic.end, gain.end) });
        dsp::mix::ramp (n, biasStatic, [&] (int i, float x) { level[i] += x; });

        dsp::mix::scale_1_vlrauto (signal, n, cdsp::headroom * gain);
        // The callback goes by n and not by the raised count, since level holds one bias for four
        // raised samples.
        oversampled.process_block (signal, n, [&] (Vf32 raised[], int) { distort (raised, level, n); });

        dsp::mix::scale_1_vlrauto (signal, n, gain.through (cdsp::makeUpGain));
        // Stored with the make-up gain but ahead of the output filters, so those stay outside the
        // feedback loop.
        if (feedback)
            past.write_block (signal, n);
        lowPass.process_block (signal, signal, n);
        subsonicOut.process_block (signal, signal, n);
    }

    /** The shaped part, at four times the rate. The bias comes at the base rate and moves on in straight lines. */
    void distort (Vf32 signal[], const Vf32 biases[], int n)
    {
        Vf32 other[4 * piapi::maxBlock];

        for (int i = 0; i < n; ++i)
        {
            // A bias going from 0 to 1 takes the values 0.25, 0.5, 0.75 and 1 within one base
            // sample.
            const Vf32 step = (biases[i] - bias) * 0.25f;
            for (int k = 4 * i; k < 4 * i + 4; ++k)
            {
                bias += step;
                // The high-pass comes after the slew limiter and removes any slow offset, so the
                // bias alone sets the working point.
                const Vf32 x = workingPointFilter.process_sample (slewIn.process_sample (signal[k]));
                signal[k] = bias + x;
                // The mirrored signal, used only in push-pull, where a second device carries the
                // negative half.
                other[k] = bias - x;
            }
            // Replaces the sum of four steps with the exact value, so rounding errors can't pile
            // up.
            bias = biases[i];
        }

        // Each half keeps only what lies above its knee and goes through a shaper of its own,
        // because the shapers keep state. A positive bias makes the halves overlap, a negative one
        // opens a gap around 0 where little or nothing passes.
        if (pushPull)
        {
            std::transform (signal, signal + 4 * n, signal, rectify);
            std::transform (other, other + 4 * n, other, [] (Vf32 x) { return -rectify (x); });
            shapers[0].process_block (other, 4 * n);
            shapers[1].process_block (signal, 4 * n);
            dsp::mix::mix_1_1 (signal, other, 4 * n);
        }
        else
        {
            shapers[0].process_block (signal, 4 * n);
        }

        for (int i = 0; i < 4 * n; ++i)
            signal[i] = slewOut.process_sample (signal[i]);
        // Skips the supply only if it is off at both ends of the ramp, so a fade-out is still
        // heard to its end.
        if (overload.start != 0 || overload.end != 0)
            dsp::mix::ramp (4 * n, overload,
                            [&] (int i, float x) { signal[i] += (supply.process_sample (signal[i]) - signal[i]) * x; });
    }

    // Both the delay of the feedback and the longest sub-block that can use it, in samples at the
    // base rate.
    static constexpr int feedbackDelay = 16;

    /** How far the loudness moves the working point. */
    float levelToBias (float amount, float drive) const
    {
        // Negative, so for a positive amount loud passages pull the halves of the push-pull apart.
        if (pushPull)
            return -amount * cdsp::headroom * drive;
        // The direct level is measured before the drive is applied, so the drive is multiplied in
        // here. The fed-back level already comes from the driven output and takes a fixed factor:
        // an amount of 0.5 gives -8.
        return amount * (feedback ? -16 : -4 * cdsp::headroom * drive);
    }

    double oversampledRate = 4 * 44100;
    dsp::mix::Glide gain, biasStatic, biasDynamic;
    dsp::mix::Glide overload; // 0 or 1, of the power supply
    bool pushPull = false, feedback = false;

    dsp::iir::OnePole<Vf32> shelf, subsonicIn, lowPass, subsonicOut;
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::low> levelFilter;
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::high> workingPointFilter; // oversampled
    dsp::shape::SlewLimiter slewIn, slewOut;
    cdsp::Oversampled oversampled;
    std::array<Shaper, 2> shapers; // the second one for the positive half in push-pull
    Psu supply;
    dsp::dly::DelayLineData<Vf32> past;
    // Carries over between blocks, so that distort can start its next line from where the last one
    // ended.
    Vf32 bias{}; // at the last sample
};

} // namespace

extern const piapi::PluginDesc desc{ "dist3", "Distortion 3\nDistort 3\nDisto 3\nDist 3\nD3", params,
                                     piapi::create<Dist3> };

} // namespace afx::pi::dist3
