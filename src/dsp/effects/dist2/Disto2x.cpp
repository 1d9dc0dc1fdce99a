/*
 * Splits the signal into two bands, distorts the upper one in two DistoStages in series and mixes
 * the lower one back in. TransientAnalyser hears the whole signal before the split and steers a
 * gain ahead of the first stage. Density reads the upper band before that gain and works on it
 * again after the distortion, so its two calls enclose the stages. Parameters arrive in three
 * groups: one for the shared parts and one for each stage. do_reset has to come before
 * update_param, which computes the filters from the rate.
 */
#include "dsp/afx/pi/cdsp/Density.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/LaneEffect.h"
#include "dsp/core/FastMath.h"
#include "dsp/effects/dist2/DistoStage.h"
#include "dsp/effects/dist2/TransientAnalyser.h"
#include "dsp/iir/Biquad.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Mix.h"

#include <optional>

namespace afx::pi::dist2
{
namespace
{

using core::Vf32;

// The values index the rows of params. The five parameters of stage 1 take 4 to 8 and those of
// stage 2 take 9 to 13, so stageMixParam has to be 14. A new stage parameter moves it by two.
enum Param
{
    crossoverParam,
    inputLowPassParam,
    attackParam,
    sustainParam,
    stagesParam, // the parameters of both stages, see StageParam
    stageMixParam = 14,
    lowMixParam,
    densityParam,
    thresholdParam
};

// Offsets from the first parameter of a stage, in the order of stageParams.
enum StageParam
{
    highPassParam,
    biasParam,
    typeParam,
    gainParam,
    lowPassParam,
    stageParamCount
};

enum Group : unsigned
{
    generalGroup = 1,
    stage1Group = 2,
    stage2Group = 4
};

constexpr param::ParamDesc frontParams[]{
    param::frequency ("Crossover frequency\nCrossover freq\nCrossover\nXover", param::MapLog{ 5, 20480 }, 30),
    param::frequency ("Input low-pass filter cutoff frequency\nInput LPF frequency\nLPF freq\nLPF",
                      param::MapLog{ 20, 20480 }, 20480),
    param::gain ("Attack gain modifier\nAttack gain mod\nAttack gain\nAtk gain\nAtk G", param::MapLog{ 0.0625, 16 }, 1)
        .ramped(),
    param::gain ("Sustain gain modifier\nSustain gain mod\nSustain gain\nSus gain\nSus G", param::MapLog{ 0.0625, 16 },
                 1)
        .ramped(),
};

constexpr param::ParamDesc stageParams[]{
    param::frequency ("Stage %d input high-pass filter cutoff frequency\nStage %d input HPF frequency\n"
                      "Stage %d HPF cutoff frequency\nStage %d HPF frequency\nStage %d HPF freq\nStage %d HPF\nS%d HPF",
                      param::MapLog{ 3, 3000 }, 30, "%4.0f"),
    param::balance ("Stage %d bias\nS%d bias").ramped(),
    { .names = "Stage %d distortion type\nStage %d disto type\nStage %d type\nS%d type",
      .map = param::TplEnumEvol{ cdsp::Shaper::names } },
    param::gain ("Stage %d distortion gain\nStage %d gain\nS%d gain", param::MapLog{ 0.1, 1000 }, 1).ramped(),
    param::frequency ("Stage %d output low-pass filter cutoff frequency\nStage %d output LPF frequency\n"
                      "Stage %d LPF cutoff frequency\nStage %d LPF frequency\nStage %d LPF freq\nStage %d LPF\nS%d LPF",
                      param::MapLog{ 20, 20480 }, 20480),
};

constexpr param::ParamDesc backParams[]{
    param::percentage ("Stage 1-2 mix\nS12 mix", param::MapS{ 0, 1 }, 1).ramped(),
    param::percentage ("Low band mix\nLow mix\nL mix", param::MapS{ 0, 1 }, 0).ramped(),
    param::amount ("Density\nDens", 1).ramped(),
    param::gain ("Threshold\nThresh\nThr", param::MapPseudoLog{ 1 }, 0).ramped(),
};

// Joins the tables at compile time in the order of Param. Each stage row is copied by value, so
// both stages can set their own number and group on it.
constexpr auto params = []
{
    std::array<param::ParamDesc, std::size (frontParams) + 2 * std::size (stageParams) + std::size (backParams)> rows{};
    auto end = std::ranges::copy (frontParams, rows.begin()).out;
    for (int stage : { 1, 2 })
        for (auto row : stageParams)
        {
            row.number = stage;
            row.groups = stage == 1 ? stage1Group : stage2Group;
            *end++ = row;
        }
    std::ranges::copy (backParams, end);
    return rows;
}();

/** Splits a signal into two bands whose powers add up to its own. */
class BandSplitter
{
public:
    // Both chains are all-passes that share one corner. There the first turns the signal by half a
    // circle and the second by a quarter, so each band comes out at 0.707 of the input, which is
    // half the power.
    void set_freq (float hz, double sample_freq)
    {
        const float k = dsp::iir::k_prewarp_fast (hz, sample_freq);
        single.set_z_eq (dsp::iir::bilinear2<float> ({ 1, -1.5f, 1 }, { 1, 1.5f, 1 }, k));
        first.set_z_eq (dsp::iir::bilinear1<float> ({ 1, -1 }, { 1, 1 }, k));
        second.set_z_eq (dsp::iir::bilinear2<float> ({ 1, -0.5f, 1 }, { 1, 0.5f, 1 }, k));
    }

    void process_block (Vf32 low[], Vf32 high[], const Vf32 src[], int n)
    {
        // Two all-pass chains, in phase at the bottom of the band and opposite at its top.
        for (int i = 0; i < n; ++i)
        {
            // Halved, so that the sum of two chains in phase has the level of the input. Since low
            // + high is 2 * a, the bands add up to an all-passed signal: its level is flat, but
            // its phase is not that of the source.
            const Vf32 half = 0.5f * src[i];
            const Vf32 a = single.process_sample (half);
            const Vf32 b = second.process_sample (first.process_sample (half));
            low[i] = a + b;
            high[i] = a - b;
        }
    }

    void clear_buffers()
    {
        single.clear_buffers();
        first.clear_buffers();
        second.clear_buffers();
    }

private:
    dsp::iir::Biquad<Vf32> single, second;
    dsp::iir::OnePole<Vf32> first;
};

/** Distorts the upper band with two stages in series, louder in attacks or decays as asked, and mixes it with the
    untouched lower band. */
class Disto2x final : public piapi::LaneEffect
{
public:
    using LaneEffect::LaneEffect;

private:
    int do_reset() override
    {
        constexpr float blockerHz = 30;

        dcBlocker.set_z_eq (dsp::iir::onePoleHighPass (dsp::iir::k_prewarp_fast (blockerHz, rate)));
        analyser.set_sample_freq (rate);
        density.set_sample_freq (rate);

        double latency = 0;
        // The stages are in series, so their delays add up. The sum is rounded once at the end to
        // keep the fractions.
        for (auto& stage : stages)
            latency += stage.reset (rate);
        return static_cast<int> (std::lrint (latency));
    }

    void update_param (unsigned groups) override
    {
        if (groups & generalGroup)
        {
            // The copy takes the filter states along with the old coefficients, so the old
            // crossover can run on without a jump while split fades it out. It must be made before
            // set_freq.
            lastSplitter = splitter;
            splitter.set_freq (value (crossoverParam), rate);
            inputLowPass.set_freq (dsp::iir::k_prewarp_fast (value (inputLowPassParam), rate));
            // Gains become exponents here, so that processLanes can multiply them by octaves: 2
            // gives 1, 0.0625 gives -4.
            attackOctaves = core::fastLog2 (value (attackParam));
            sustainOctaves = core::fastLog2 (value (sustainParam));
            density.update ({ .density = value (densityParam), .floor = value (thresholdParam) });
        }
        if (groups & stage1Group)
            updateStage (0);
        if (groups & stage2Group)
            updateStage (1);
    }

    void updateStage (int index)
    {
        // For index 1 this is 4 + 5 = 9, so the second stage finds its gain at 12.
        const int first = stagesParam + index * stageParamCount;
        stages[static_cast<std::size_t> (index)].update ({ .highPassHz = value (first + highPassParam),
                                                           .lowPassHz = value (first + lowPassParam),
                                                           .type = value<cdsp::Shaper::Type> (first + typeParam),
                                                           .bias = ramp (first + biasParam),
                                                           .gain = ramp (first + gainParam) });
    }

    void clear_buffers() override
    {
        analyser.clear_buffers();
        splitter.clear_buffers();
        // With the signal history gone there is nothing left to fade from.
        lastSplitter.reset();
        inputLowPass.clear_buffers();
        for (auto& stage : stages)
            stage.clear_buffers();
        dcBlocker.clear_buffers();
        density.clear_buffers();
    }

    void processLanes (Vf32 high[], int n) override
    {
        Vf32 low[piapi::maxBlock], twice[piapi::maxBlock];
        float attack[piapi::maxBlock], sustain[piapi::maxBlock];
        // Must run before split, which overwrites the full signal in high with the upper band.
        analyser.process_block (attack, sustain, high, n);
        split (low, high, n);
        density.read_input (high, n);

        inputLowPass.process_block (high, high, n);
        // Each measure acts as a power of its gain. With an attack gain of 2 (1 octave) and a
        // measured attack of 1.5 octaves, the factor is 2^1.5, about 2.8. The measure is capped at
        // 3 octaves, or at the setting where that is higher: at a gain of 16 up to 4 octaves
        // count, for a factor of at most 2^16.
        if (attackOctaves != 0 || sustainOctaves != 0)
            for (int i = 0; i < n; ++i)
                high[i] *= core::fastExp2 (std::min (attack[i], std::max (3.0f, attackOctaves)) * attackOctaves
                                           + std::min (sustain[i], std::max (3.0f, sustainOctaves)) * sustainOctaves);

        stages[0].process_block (high, high, n);
        // The second stage writes to its own buffer, because the mix below still needs the output
        // of the first: 0 keeps the first stage alone, 1 takes both in series.
        stages[1].process_block (twice, high, n);
        dsp::mix::copy_xfade_2_1_vlrauto (high, high, twice, n, ramp (stageMixParam));
        dcBlocker.process_block (high, high, n);

        density.process_output (high, n);

        dsp::mix::copy_xfade_2_1_vlrauto (high, high, low, n, ramp (lowMixParam));
    }

    /** Leaves the upper band in `high`. A new crossover fades in. */
    void split (Vf32 low[], Vf32 high[], int n)
    {
        Vf32 lastLow[piapi::maxBlock], lastHigh[piapi::maxBlock];
        // Has to read high before the new splitter replaces it in place.
        if (lastSplitter)
            lastSplitter->process_block (lastLow, lastHigh, high, n);
        splitter.process_block (low, high, high, n);
        if (! lastSplitter)
            return;
        // Goes from the old band to the new one within this single block, after which the old
        // splitter is dropped.
        dsp::mix::copy_xfade_2_1_vlrauto (low, lastLow, low, n, { 0, 1 });
        dsp::mix::copy_xfade_2_1_vlrauto (high, lastHigh, high, n, { 0, 1 });
        lastSplitter.reset();
    }

    float attackOctaves = 0, sustainOctaves = 0; // log2 of the gains

    TransientAnalyser analyser;
    BandSplitter splitter;
    std::optional<BandSplitter> lastSplitter;
    dsp::iir::Butterworth<Vf32, dsp::iir::Pass::low> inputLowPass;
    std::array<DistoStage, 2> stages;
    dsp::iir::OnePole<Vf32> dcBlocker;
    cdsp::Density density;
};

} // namespace

extern const piapi::PluginDesc desc{ "dist2", "Double distortion\nDouble dist\nDist2x", params,
                                     piapi::create<Disto2x> };

} // namespace afx::pi::dist2
