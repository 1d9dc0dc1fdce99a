/*
 * Filters a signal through a ladder at four times the sample rate and mixes the output from the
 * ladder's five taps. A block is copied to lanes, checked for silence, then oversampled around
 * filter(), which is instantiated for each ladder variant. A second source and the filter's own
 * previous output are summed into a pitch modulation for every oversampled sample. update_param()
 * recomputes just the groups that changed; the self-FM low-pass needs the ladderRate that
 * do_reset() sets, so the reset comes first. Glides of the ladder and of the tap weights carry
 * over between blocks through members.
 */
#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/dyn/SilenceWatch.h"
#include "dsp/iir/Biquad.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"
#include "dsp/va/MoogLadderZdf.h"

#include <algorithm>
#include <array>
#include <numbers>

namespace afx::pi::moog1
{
namespace
{

using core::Vf32;
using dsp::va::MoogLadderZdf;
using param::Curve;

enum Param
{
    modeParam,
    variantParam,
    cutoffParam,
    resonanceParam,
    gainCompParam,
    fmOnParam,
    fmAmountParam,
    selfFmOnParam,
    selfFmAmountParam,
    selfFmCutoffParam
};

// Bits of the mask that update_param() receives, so each value is a power of two.
enum Group : unsigned
{
    modeGroup = 1,
    filterGroup = 2,
    fmGroup = 4
};

constexpr param::ParamDesc params[]{
    param::choice ("Mode\nMo", "LP4\nLP2\nBP4\nBP2\nHP4\nHP2\nN4\nN2\nN2X\nPK").in (modeGroup),
    param::choice ("Variant\nVar", "Standard\nQuantize\nFlip").in (modeGroup),
    param::frequency ("Cutoff frequency\nCutoff freq\nCutoff\nFreq\nF", param::MapLog{ 20, 20480 }, 20480, "%7.1f")
        .in (filterGroup),
    param::percentage ("Resonance\nReso\nR",
                       param::MapPiecewiseLinLog{ 0, { { 0.45, 0.9 }, { 0.75, 1.05 }, { 1, 1.5 } } }, 0)
        .in (filterGroup),
    param::amount ("DC gain compensation\nGain compensation\nGain comp\nGComp\nGC", 0.5).in (filterGroup),
    param::choice ("Side chain FM\nSideC FM\nScFM", "Off\nOn").in (fmGroup),
    param::gain ("Side chain FM amplitude\nSide chain FM amp\nSideC FM amp\nScFM amp\nScA",
                 param::MapPiecewiseLinLog{ 0, { { 0.5, 1 }, { 1, 10, Curve::logarithmic } } }, 0)
        .ramped()
        .in (fmGroup),
    param::choice ("Self-FM\nSelFM\nSlFM", "Off\nOn").in (fmGroup),
    param::gain ("Self-FM amplitude\nSelf-FM amp\nSelFM amp\nSlFM amp\nSlA",
                 param::MapPiecewiseLinLog{ 0, { { 0.5, 1 }, { 1, 100, Curve::logarithmic } } }, 0)
        .ramped()
        .in (fmGroup),
    param::frequency (
        "Self-FM low-pass filter frequency\nSelf-FM LPF frequency\nSelf-FM LPF freq\nSelFM LP freq\nSelFM freq\n"
        "SlFm freq\nSlF",
        param::MapLog{ 20, 20480 }, 20480)
        .in (fmGroup),
};

// ladderRate, the loop lengths and the size of the modulation buffer all depend on this; fmUp has
// its factor of 4 fixed in its type.
constexpr int oversampling = 4;

/** Share of each tap of the ladder in the output, one row for each mode. */
constexpr std::array<float, 5> weightTable[]{
    { 0, 0, 0, 0, 1 },                // LP4
    { 0, 0, 1, 0, 0 },                // LP2
    { 0, 0, 4, -8, 4 },               // BP4
    { 0, 2, -2, 0, 0 },               // BP2
    { 1, -4, 6, -4, 1 },              // HP4
    { 1, -2, 1, 0, 0 },               // HP2
    { 1, -4, 8, -8, 4 },              // N4
    { 1, -2, 2, 0, 0 },               // N2
    { 1, -4, 10.25f, -12.5f, 6.25f }, // N2X
    { 1, 0, 0, 0, 0 },                // PK
};

/** What each tap adds to the output. Glides from one mode to the next. */
class TapMix
{
public:
    // Starts from the present weights, not from the former mode's row, so a change in the middle
    // of a glide doesn't jump.
    void goTo (int modeToUse)
    {
        mode = modeToUse;
        former = weights;
        way = 0;
    }
    // Ends a glide at once, for moments when nothing is heard of it.
    void arrive()
    {
        weights = weightTable[mode];
        way = 1;
    }
    bool glides() const { return way < 1; }

    Vf32 process_sample (const Vf32 taps[5], float step)
    {
        if (glides())
            advance (step);
        // With h for one stage, a row reads as a polynomial in h: HP4 is (1 - h)^4 = 1 - 4h + 6h^2
        // - 4h^3 + h^4. For h = 1 / (1 + s), N2X has the numerator (s^2 + 0.25) * (s^2 + 4), which
        // puts its notches an octave below and above the cutoff.
        Vf32 sum{};
        for (std::size_t i = 0; i < weights.size(); ++i)
            sum += weights[i] * taps[i];
        return sum;
    }

private:
    void advance (float step)
    {
        // The bound makes the last step land on 1, where glides() turns false.
        way = std::min (1.0f, way + step);
        // Smooth at both ends: a way of 0.25 gives 0.0625 * 2.5 = 0.156, and 1 gives 1.
        const float share = way * way * (3 - 2 * way);
        for (std::size_t i = 0; i < weights.size(); ++i)
            weights[i] = former[i] + share * (weightTable[mode][i] - former[i]);
    }

    int mode = 0;
    std::array<float, 5> weights = weightTable[0], former{};
    float way = 1; // from the former weights, at 0, to those of the mode
};

/** A transistor ladder at four times the sample rate, mixed from its taps. A second source and its own output can move
    its cutoff. The channels run side by side in the lanes of one vector. */
class MoogLpf final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        constexpr float blockerHz = 5;

        ladderRate = static_cast<float> (rate) * oversampling;
        ladder.set_sample_freq (ladderRate);
        // The watch sees blocks before and after oversampling, so it runs at the plain rate,
        // unlike the filters next to it.
        silence.set_sample_freq (rate);
        dcBlocker.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp_fast (blockerHz, ladderRate)));
        // Has to name the design that `oversampled` is built with, or the reported latency would
        // be wrong.
        return dsp::iir::designB().latency (rate);
    }

    void update_param (unsigned groups) override
    {
        if (groups & modeGroup)
        {
            // The variant shares this group, so the comparison keeps a change of variant from
            // restarting the glide.
            if (const auto wanted = value<int> (modeParam); wanted != mode)
                tapMix.goTo (mode = wanted);
            variant = value<MoogLadderZdf::Variant> (variantParam);
        }
        if (groups & filterGroup)
        {
            ladder.set_param (value (cutoffParam), value (resonanceParam), value (gainCompParam));
            // From here on the output may go on without any input, so a silent input is no reason
            // to rest.
            ringsByItself = value (resonanceParam) >= 1;
        }
        if (groups & fmGroup)
        {
            constexpr float octaves = 8; // that a full-scale signal moves the cutoff at an amplitude of 0 dB

            fmOn = value<bool> (fmOnParam);
            // An amplitude of 0.5 makes a full-scale signal move the cutoff by 4 octaves.
            fmAmount = octaves * ramp (fmAmountParam);
            selfFmOn = value<bool> (selfFmOnParam);
            // The modulated loop reads this even when just the side chain is on, so it can't keep
            // an old amount while self-FM is off.
            selfFmAmount = selfFmOn ? octaves * ramp (selfFmAmountParam) : dsp::mix::Glide{};

            // A second-order Butterworth section. Two in a row are 6 dB down at the chosen
            // frequency.
            const auto lowPass =
                dsp::iir::bilinear2<float> ({ 1, 0, 0 }, { 1, std::numbers::sqrt2_v<float>, 1 },
                                            dsp::iir::k_prewarp_fast (value (selfFmCutoffParam), ladderRate));
            for (auto& section : selfFmLowPass)
                section.set_z_eq (lowPass);
        }
    }

    void clear_buffers() override
    {
        oversampled.clear_buffers();
        fmUp.clear_buffers();
        ladder.clear_buffers();
        dcBlocker.clear_buffers();
        for (auto& section : selfFmLowPass)
            section.clear_buffers();
        last = Vf32{};
        // The delays are empty now, so there's no old sound to glide from.
        tapMix.arrive();
        silence.clear();
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        Vf32 block[piapi::maxBlock];
        dsp::mix::copyToLanes (block, info.src_arr, n);
        // The watch is asked first, so it gets to see the input even while the ladder rings by
        // itself.
        if (silence.mayRest (block, n) && ! ringsByItself)
        {
            // Glides end during a rest, so that the next sound starts with the current settings.
            ladder.arrive();
            tapMix.arrive();
            for (float* dst : info.dst_arr)
                std::fill_n (dst, n, 0.0f);
            return;
        }

        oversampled.process_block (block, n,
                                   [&] (Vf32 signal[], int)
                                   {
                                       using enum MoogLadderZdf::Variant;
                                       switch (variant)
                                       {
                                           case standard: return filter<standard> (signal, info);
                                           case quantize: return filter<quantize> (signal, info);
                                           case flip: return filter<flip> (signal, info);
                                       }
                                   });
        // Listens to the filtered block, so that the tail of the ladder counts too and not just
        // the input.
        silence.listen (block, n);
        dsp::mix::copyFromLanes (info.dst_arr, block, n);
    }

    template <MoogLadderZdf::Variant variantToUse>
    void filter (Vf32 signal[], const piapi::ProcInfo& info)
    {
        const int n = info.nbr_spl * oversampling;
        // Has to come before the copy below, which takes the glide along.
        const bool isMoving = ladder.glide (n);

        auto l = ladder; // copies that `signal` can't overlap stay in registers
        auto blocker = dcBlocker;
        auto mix = tapMix;
        // Shared loop of the three cases. `step` reads signal[i] before the result replaces it, so
        // the filter works in place, and the DC blocker sits behind the taps.
        const auto run = [&] (auto step)
        {
            for (int i = 0; i < n; ++i)
            {
                if (isMoving)
                    l.advance();
                signal[i] = blocker.process_sample (step (i));
            }
        };

        constexpr float modeSeconds = 0.004f; // from one mode to another
        // At 48000 Hz the ladder runs at 192000 Hz, so a change of mode takes 768 steps.
        const float modeStep = 1 / (modeSeconds * ladderRate);
        if (fmOn || selfFmOn)
        {
            Vf32 fm[oversampling * piapi::maxBlock];
            modulation (fm, info);

            auto lowPass = selfFmLowPass;
            const float step = selfFmAmount.step (n);
            run (
                [&] (int i)
                {
                    // The sample before in this buffer is already the output behind the DC
                    // blocker; `last` supplies it across the border between blocks.
                    const Vf32 heard = i > 0 ? signal[i - 1] : last;
                    const Vf32 own = heard * (selfFmAmount.start + step * static_cast<float> (i));
                    const Vf32 self = lowPass[1].process_sample (lowPass[0].process_sample (own));
                    Vf32 taps[5];
                    // The low-passed output moves the cutoff by at most one octave either way,
                    // however high its amount; the side chain is added without that limit.
                    l.process_sample_pitch_mod<variantToUse> (signal[i], core::clamp (self, -1, 1) + fm[i], taps);
                    return mix.process_sample (taps, modeStep);
                });
            // Needs a block of at least one sample.
            last = signal[n - 1];
            // Written back here, as the other cases leave these sections alone.
            selfFmLowPass = lowPass;
        }
        else if (mode == 0 && ! tapMix.glides())
            run ([&] (int i) { return l.process_sample<variantToUse> (signal[i]); });
        else
            run (
                [&] (int i)
                {
                    Vf32 taps[5];
                    l.process_sample_pitch_mod<variantToUse> (signal[i], Vf32{}, taps);
                    return mix.process_sample (taps, modeStep);
                });
        // The state went into the copies, so without these assignments the next block would start
        // from old delays.
        ladder = l;
        ladder.arrive();
        dcBlocker = blocker;
        tapMix = mix;

        // Self-FM then starts from silence when it's switched on again, not from a stale sample.
        if (! selfFmOn)
            last = Vf32{};
    }

    /** The second source in octaves. */
    void modulation (Vf32 fm[], const piapi::ProcInfo& info)
    {
        const int n = info.nbr_spl * oversampling;
        // The caller adds fm[] to its own modulation, so it must be filled even without a source.
        if (! fmOn || info.fmSrc.empty())
        {
            std::fill_n (fm, n, Vf32{});
            return;
        }

        Vf32 block[piapi::maxBlock];
        dsp::mix::copyToLanes (block, info.fmSrc, info.nbr_spl);
        fmUp.process_block (fm, block, info.nbr_spl);
        // Scales after the upsampling, so the ramp moves with every oversampled sample.
        dsp::mix::scale_1_vlrauto (fm, n, fmAmount);
    }

    float ladderRate = 0;
    int mode = 0;
    TapMix tapMix;
    MoogLadderZdf::Variant variant = MoogLadderZdf::Variant::standard;
    bool fmOn = false, selfFmOn = false;
    dsp::mix::Glide fmAmount, selfFmAmount; // octaves for a full-scale signal

    bool ringsByItself = false;
    dsp::dyn::SilenceWatch silence{ 3e-10f }; // the ladder is played softly: 34 dB more are heard
    cdsp::Oversampled oversampled{ dsp::iir::designB() };
    dsp::iir::Upsampler4xSimd<Vf32> fmUp{ dsp::iir::designB() };
    MoogLadderZdf ladder;
    dsp::iir::OnePole<Vf32> dcBlocker;
    std::array<dsp::iir::Biquad<Vf32>, 2> selfFmLowPass;
    Vf32 last{}; // output sample that the self-modulation hears
};

} // namespace

extern const piapi::PluginDesc desc{ "moog1", "Moog filter\nMoog flt\nMoogF", params, piapi::create<MoogLpf> };

} // namespace afx::pi::moog1
