/*
 * Checks the building blocks of the effects one at a time: parameter ramps, mixing, faded changes,
 * half-band design, oversampling and recursive filters. Probe derives from the plug-in base class
 * and reports what that does with its parameters in a block. The other tests feed in constants,
 * impulses or sines, whose right result can be worked out by hand, and compare within a tolerance
 * or exactly.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/halfband/HalfBandDesigner.h"
#include "dsp/halfband/PhaseHalfPi.h"
#include "dsp/iir/Biquad.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/iir/OnePole.h"
#include "dsp/iir/Oversampling.h"
#include "dsp/mix/Mix.h"

#include <gtest/gtest.h>
#include <limits>
#include <vector>

using namespace afx;

namespace
{

constexpr float notANumber = std::numeric_limits<float>::quiet_NaN();

/** An effect without sound that tells how its parameters move. */
class Probe final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

    // These are the indices of the rows below, so both must keep the same order.
    enum
    {
        ramped,
        direct
    };
    // A ramp of 0.01 s is 441 samples at 44100 Hz. The groups are bits, 1 and 2, so that changes
    // of both parameters can be told apart in one number.
    static constexpr pi::param::ParamDesc rows[]{
        { .names = "Ramped", .map = pi::param::TplLin{ 0, 1 }, .rampTime = 0.01, .groups = 1 },
        { .names = "Direct", .map = pi::param::TplLin{ 0, 1 }, .groups = 2 },
    };

    struct Block
    {
        double start, end; // of the ramped parameter
        unsigned groups;
    };

    Block run (std::vector<piapi::EventTs> events = {})
    {
        float in[64]{}, out[64];
        const float* const src[]{ in };
        float* const dst[]{ out };
        // Cleared before processing, so the result holds only the groups reported during this
        // block.
        groups = 0;
        process_block ({ .dst_arr = dst, .src_arr = src, .nbr_spl = 64, .evt_arr = events });
        return { params.get_val_beg_nat (ramped), params.get_val_end_nat (ramped), groups };
    }

private:
    // Collects the bits with OR, so that several calls within a block add up.
    void update_param (unsigned changed) override { groups |= changed; }
    void clear_buffers() override {}
    void do_process_block (const piapi::ProcInfo&) override {}

    unsigned groups = 0;
};

TEST (PluginInterface, RampsItsParameters)
{
    const piapi::PluginDesc desc{ "probe", "Probe", Probe::rows, nullptr };
    Probe probe (desc);
    probe.reset (44100);

    auto block = probe.run ({ { .index = Probe::ramped, .val = 0.5f } });
    EXPECT_EQ (block.start, 0.5) << "the first block after a reset jumps";

    probe.reset (44100);
    // The first block after a reset jumps, which puts the parameter at 0 as a known start for the
    // ramp.
    probe.run ({ { .index = Probe::ramped, .val = 0 } });
    for (int i = 0; i < 7; ++i)
    {
        block = probe.run (i == 0 ? std::vector<piapi::EventTs>{ { .index = Probe::ramped, .val = 1 } }
                                  : std::vector<piapi::EventTs>{});
        EXPECT_NEAR (block.start, i * 64 / 441.0, 1e-12);
        // A block covers 64/441 of the way. Six blocks reach 384/441 = 0.871, and the seventh
        // would pass the target at 448/441, so it must stop at 1.
        EXPECT_NEAR (block.end, std::min (1.0, (i + 1) * 64 / 441.0), 1e-12);
        EXPECT_EQ (block.groups, 1u);
    }
    EXPECT_EQ (block.end, 1);
    EXPECT_EQ (probe.run().groups, 1u) << "once more, to end the last ramp";
    EXPECT_EQ (probe.run().groups, 0u) << "at rest";

    EXPECT_EQ (probe.run ({ { .index = Probe::direct, .val = 1 } }).groups, 2u);
    // The value is the same as before, yet the event still has to report its group.
    EXPECT_EQ (probe.run ({ { .index = Probe::direct, .val = 1 } }).groups, 2u);
    EXPECT_EQ (probe.run().groups, 0u);

    // A nearer target in the same direction keeps the faster ramp; a state event ends it.
    probe.run ({ { .index = Probe::ramped, .val = 0 } });
    block = probe.run ({ { .index = Probe::ramped, .val = 0.5f } });
    // Two blocks at the old speed lead to 1 - 128/441 = 0.710. A fresh ramp from 0.855 to 0.5 over
    // 441 samples would have come only to 0.803.
    EXPECT_NEAR (block.end, 1 - 128 / 441.0, 1e-12);
    EXPECT_EQ (probe.get_param_val (Probe::ramped), 0.5) << "the target, not the ramp";
    block = probe.run ({ { .type = piapi::EventTs::Type::state, .steady = true } });
    EXPECT_EQ (block.start, 0.5);
    EXPECT_EQ (block.end, 0.5);
}

TEST (Mix, TreatsGainsOfZeroAndOneExactly)
{
    const std::vector<float> src{ notANumber, 0.1f, -0.3f };
    std::vector<float> dst{ 1, 2, 3 };

    // The source starts with NaN, and NaN times 0 is still NaN. A gain of zero must therefore
    // leave the source out instead of multiplying by it.
    dsp::mix::mix_1_1_vlrauto (dst.data(), src.data(), 3, { 0, 0 });
    EXPECT_EQ (dst, (std::vector<float>{ 1, 2, 3 }));
    // Negative zero has to count as zero too, and copying with it must overwrite the old contents
    // with silence.
    dsp::mix::copy_1_1_vlrauto (dst.data(), src.data(), 3, { -0.0f, 0 });
    EXPECT_EQ (dst, (std::vector<float>{ 0, 0, 0 }));
    dsp::mix::copy_1_1_v (dst.data(), src.data(), 3, 1);
    // Looks at the third value, because a NaN never equals itself.
    EXPECT_EQ (dst[2], src[2]);
}

TEST (Mix, StopsItsRampsOneStepShort)
{
    std::vector<float> dst{ 1, 1, 1, 1 };
    // The gain rises by 0.5 / 4 = 0.125 a sample and ends at 0.375. The end value itself belongs
    // to the first sample of the next block, so that joined ramps don't repeat a value.
    dsp::mix::scale_1_vlrauto (dst.data(), 4, { 0, 0.5f });
    EXPECT_EQ (dst, (std::vector<float>{ 0, 0.125f, 0.25f, 0.375f }));

    const std::vector<float> left{ 1, 1 }, right{ 10, 10 };
    std::vector<float> out1 (2), out2 (2);
    // The matrix goes from straight through to swapped. The second of two samples is halfway, 0.5
    // * 1 + 0.5 * 10 = 5.5 on both sides.
    dsp::mix::copy_mat_2_2_vlrauto (out1.data(), out2.data(), left.data(), right.data(), 2, { 1, 0, 0, 1 },
                                    { 0, 1, 1, 0 });
    EXPECT_EQ (out1, (std::vector<float>{ 1, 5.5f }));
    EXPECT_EQ (out2, (std::vector<float>{ 10, 5.5f }));
}

TEST (FadedChange, StartsFromWhatWasHeard)
{
    struct Gain
    {
        void process_block (float buf[], int n) { dsp::mix::scale_1_v (buf, n, value); }
        void clear_buffers() {}
        float value = 1;
    };
    pi::cdsp::FadedChange<Gain> gain;
    // Two changes before a block must still fade from the gain of 1 that was last in use. The
    // first sample is therefore 1 and the second halfway to 5, (1 + 5) / 2 = 3.
    gain.change().value = 3; // never heard
    gain.change().value = 5;
    float block[]{ 1, 1 };
    gain.process_block (block, 2);
    EXPECT_EQ (block[0], 1);
    EXPECT_EQ (block[1], 3);
}

TEST (HalfBandDesigner, GivesTheKnownCoefficients)
{
    // The length of the expected list sets how many coefficients are designed.
    const auto expectCoefs = [] (double transition, const std::vector<double>& expected)
    {
        std::vector<double> coefs (expected.size());
        halfband::HalfBandDesigner::compute_coefs_spec_order_tbw (coefs, transition);
        for (std::size_t i = 0; i < expected.size(); ++i)
            EXPECT_NEAR (coefs[i], expected[i], 1e-7) << i;
    };
    expectCoefs (0.225513, { 0.07513467, 0.2986769, 0.6959737 });
    expectCoefs (0.0159287,
                 { 0.06366906, 0.2252635, 0.4221554, 0.6024487, 0.7435712, 0.8454717, 0.9181926, 0.9742531 });
    expectCoefs (0.01, { 0.07711508, 0.2659685, 0.4820706, 0.6651042, 0.7968205, 0.8841015, 0.9412514, 0.9820054 });
}

TEST (Oversampling, KeepsAConstantAndItsDelay)
{
    for (const auto* design : { &dsp::iir::designA(), &dsp::iir::designB() })
    {
        dsp::iir::Upsampler4xSimd<float> up (*design);
        dsp::iir::Downsampler4xSimd<float> down (*design);
        std::vector<float> signal (2000, 0.7f), raised (8000);
        // Both calls count samples at the low rate: 2000 here stand for 8000 raised ones. Only the
        // end of the signal is compared, when the filters have settled on the constant.
        up.process_block (raised.data(), signal.data(), 2000);
        down.process_block (signal.data(), raised.data(), 2000);
        for (std::size_t i = 7990; i < 8000; ++i)
            EXPECT_NEAR (raised[i], 0.7f, 5e-6);
        EXPECT_NEAR (signal.back(), 0.7f, 5e-6);
    }
    EXPECT_NEAR (dsp::iir::designA().pairDelay (44100), 3.9999991, 1e-7);
    EXPECT_NEAR (dsp::iir::designB().pairDelay (48000), 3.7645536, 1e-7);
}

TEST (PhaseHalfPi, KeepsAQuarterPeriodBetweenItsOutputs)
{
    halfband::PhaseHalfPi<8> network (0.001);
    for (double x : { 0.005, 0.125, 0.3, 0.49 })
    {
        double re[2]{}, im[2]{};
        for (int i = 0; i < 20000; ++i)
        {
            const double angle = 2 * std::numbers::pi * x * i;
            float out[2];
            network.process_sample (out[0], out[1], static_cast<float> (std::sin (angle)));
            // The first 10000 samples let the network settle. The other 10000 hold whole periods
            // of all four frequencies, and as a squared sine averages 1/2, dividing by 5000 gives
            // an amplitude of 1.
            for (int k = 0; k < 2 && i >= 10000; ++k)
            {
                re[k] += out[k] * std::sin (angle) / 5000;
                im[k] += out[k] * std::cos (angle) / 5000;
            }
        }
        EXPECT_NEAR (std::hypot (re[0], im[0]), 1, 0.001) << x;
        EXPECT_NEAR (std::hypot (re[1], im[1]), 1, 0.001) << x;
        // With both amplitudes at 1 this is the sine of the second phase minus the first. A value
        // of -1 means that the second output is a quarter period behind.
        EXPECT_NEAR (re[0] * im[1] - im[0] * re[1], -1, 0.01) << "the first one leads at " << x;
    }
}

TEST (Bilinear, PutsCornersWhereTheyBelong)
{
    // The fast version may be off by 0.2 percent up to 0.2 of the sample rate and by 1.1 percent
    // at 0.45.
    for (float x : { 0.001f, 0.1f, 0.2f, 0.45f })
        EXPECT_NEAR (dsp::iir::k_prewarp_fast (x) / dsp::iir::k_prewarp (x), 1, x > 0.2f ? 0.011 : 0.002);

    // The power of an impulse response at the corner of a Butterworth filter is 1/2.
    const double x = 0.1, k = dsp::iir::k_prewarp (x);
    // Sums the impulse response against a cosine and a sine at x, which gives the squared gain at
    // that one frequency. It starts from a filter at rest, so a filter is measured once.
    const auto power = [=] (auto& filter)
    {
        double re = 0, im = 0;
        for (int i = 0; i < 400; ++i)
        {
            const double y = filter.process_sample (i == 0 ? 1.0f : 0.0f);
            re += y * std::cos (2 * std::numbers::pi * x * i);
            im += y * std::sin (2 * std::numbers::pi * x * i);
        }
        return re * re + im * im;
    };
    dsp::iir::OnePole<float> highPass;
    // The coefficients run from the constant upwards, so this is s / (1 + s). At the corner s = j,
    // and its squared size is 1/2.
    highPass.set_z_eq (dsp::iir::bilinear1<float> ({ 0, 1 }, { 1, 1 }, static_cast<float> (k)));
    EXPECT_NEAR (power (highPass), 0.5, 1e-4);
    dsp::iir::Biquad<double> lowPass;
    // This is 1 / (1 + sqrt(2) s + s^2). At s = j the 1 and the s^2 cancel, which leaves 1 / 2 as
    // the squared size.
    lowPass.set_z_eq (dsp::iir::bilinear2<double> ({ 1, 0, 0 }, { 1, std::numbers::sqrt2, 1 }, k));
    EXPECT_NEAR (power (lowPass), 0.5, 1e-4);
}

TEST (Butterworth, StaysExactFarBelowTheSampleRate)
{
    // One period is 192000 / 3 = 64000 samples.
    constexpr double x = 3 / 192000.0;
    dsp::iir::Butterworth<float, dsp::iir::Pass::low> low;
    dsp::iir::Butterworth<float, dsp::iir::Pass::high> high;
    low.set_freq (static_cast<float> (dsp::iir::k_prewarp (x)));
    high.set_freq (static_cast<float> (dsp::iir::k_prewarp (x)));

    double lowPower = 0, highPower = 0;
    for (int i = 0; i < 10 * 64000; ++i) // ten periods, the last five count
    {
        const auto in = static_cast<float> (std::sin (2 * std::numbers::pi * x * i));
        const double l = low.process_sample (in), h = high.process_sample (in);
        // A full sine has a power of 1/2, so its squares over five periods sum to 5 * 32000.
        // Dividing by that makes an unchanged sine 1 and one at the corner 0.5.
        lowPower += i < 5 * 64000 ? 0 : l * l / (5 * 32000);
        highPower += i < 5 * 64000 ? 0 : h * h / (5 * 32000);
    }
    EXPECT_NEAR (lowPower, 0.5, 0.002);
    EXPECT_NEAR (highPower, 0.5, 0.002);
}

} // namespace
