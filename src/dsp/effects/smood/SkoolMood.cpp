/*
 * Sends the sound through four phase-shifting stages whose resistance follows a lamp driven by an
 * LFO, with one lane and one LFO per channel. update_param sets targets, and the block ramps
 * towards them. In each block the LFOs move on first, then shift() turns their values into light,
 * resistance and filter coefficients while it runs the stages and their feedback. Last, the wet
 * sound is levelled and the dry sound added.
 */
#include "dsp/afx/pi/cdsp/LfoParams.h"
#include "dsp/afx/pi/cdsp/Phaser.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/smood/PhaseStage.h"
#include "dsp/mix/Glide.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::smood
{
namespace
{

using core::Vf32;

// Follows the order of the rows in ownParams; the parameters of the LFO come after them.
enum Param
{
    speedParam,
    widthParam,
    depthParam,
    mixParam,
    feedbackParam,
    differenceParam,
    crossmixParam,
    panParam,
    firstLfoParam
};

enum Group : unsigned
{
    mainGroup = 1,
    differenceGroup = 2
};

constexpr param::ParamDesc ownParams[]{
    cdsp::lfoSpeed,
    param::percentage ("Width\nWd", param::TplLin{ 0, 1.4 }, 0.5).in (mainGroup),
    param::amount ("Depth\nDp", 0.15).in (mainGroup),
    cdsp::phaseMix,
    cdsp::phaserFeedback,
    param::angle ("Stereo difference\nWd", param::TplLin{ -0.5, 0.5 }, 0.25, "%+4.0f").in (differenceGroup),
    param::balance ("Channel crossmix\nChn crossmix\nChn Xmix\nChn X\nCx").ramped().in (mainGroup),
    { .names = "Stereo panning\nPanning\nPan",
      .map = param::TplPan{},
      .unit = "%",
      .rampTime = 0.01,
      .groups = mainGroup },
};

constexpr auto params = cdsp::withLfo (ownParams, 1);

/** A lamp that shines on a light-dependent resistor. Both take their time. The lanes are channels. */
class Photocell
{
public:
    void set_sample_freq (double sample_freq) { sampleTime = static_cast<float> (1 / sample_freq); }

    /** Returns the resistance in ohms for a lamp driven between 0 and 1. */
    Vf32 process_sample (Vf32 drive)
    {
        constexpr float lampTime = 0.012f; // seconds
        // Divided by the time constant plus one sample, the step stays below 1 at any sample rate,
        // so the lamp can't overshoot its drive.
        lamp += (drive - lamp) * (sampleTime / (lampTime + sampleTime));

        // The brighter it is, the faster it follows.
        const Vf32 z = -2.8903718f * light;
        // About 45 ms in the dark, and about 11 ms at a light of 0.5.
        const Vf32 time = ((0.0036670098f * z + 0.019365031f) * z + 0.044099417f) * z + 0.044954687f;
        // Settles where the light is half the lamp, so a full lamp leads to 0.5.
        light += (lamp - 2 * light) * (sampleTime / (time + sampleTime));

        // In the dark this gives 128782 / 0.257557, about 500000 ohms; at a light of 0.5 it gives
        // about 2700.
        const Vf32 t = 5.060138f * light;
        return (((-483.794f * t + 7939.76f) * t - 17615.6f) * t + 128782)
               / (((1.82899f * t + 2.12768f) * t + 1.21012f) * t + 0.257557f);
    }

    // Starts in the dark, at the highest resistance.
    void clear_buffers() { lamp = light = Vf32{}; }

private:
    float sampleTime = 0;
    Vf32 lamp{}, light{};
};

/** What a stage does to loud sounds; 0 stays 0. */
Vf32 saturate (Vf32 x)
{
    // Beyond -1 and 1 the output stands still, at about -0.88 and 0.99; the uneven limits bend the
    // two halves of a wave differently. At x = 0, v is 7.5 and the first term is 15/17, which the
    // last one cancels.
    const Vf32 v = core::clamp ((x + 1) * 7.5f, 0, 15);
    return (v - (1 - 1 / (v + 1))) * (2 / 15.0f) - 15 / 17.0f;
}

/** A phaser of the old school: a lamp moves its stages. */
class SkoolMood final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        photocell.set_sample_freq (rate);
        for (auto& stage : stages)
            stage.set_sample_freq (static_cast<float> (rate));
        for (auto& lfo : lfos)
            lfo.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & mainGroup)
        {
            // Halved because the LFO swings to both sides of the depth: for values from -1 to 1
            // the width is the whole swing.
            width = 0.5f * value (widthParam);
            depth = value (depthParam);
            feedback.end = value (feedbackParam);
            dry.end = 1 - value (mixParam);
            wet = wetLevel (value (mixParam), value (crossmixParam), value (panParam));
        }
        for (auto& lfo : lfos)
            cdsp::updateLfo (lfo, params, firstLfoParam, groups);
        // Comes after the update of the LFOs, since the second takes its phase from the first. It
        // is also needed when the phase of the LFOs is set, or the difference would be lost.
        if ((groups & differenceGroup) || (groups & cdsp::lfoPhaseGroup))
        {
            const double phase = lfos[0].get_phase() + value (differenceParam);
            // Brings the sum into one turn: 0.9 + 0.25 becomes 0.15, and 0.1 - 0.25 becomes 0.85.
            lfos[1].set_phase (phase - std::floor (phase));
        }
    }

    static dsp::mix::StereoLevel wetLevel (float mix, float cross, float pan)
    {
        // 1 in the middle, 0 at way = 1 and 16/11 at way = -1, so the side that is panned to gets
        // louder while the other fades.
        const auto side = [] (float way)
        { return (way * (3 / 11.0f) - 5 / 11.0f) * (way + 1) * (way + 1) * (way + 1) + 16 / 11.0f; };
        // A negative crossmix adds the other channel inverted; at -1 or 1 nothing of a channel's
        // own sound is left on its side.
        const float left = mix * side (pan), right = mix * side (-pan), own = 1 - std::abs (cross);
        return { own * left, cross * right, cross * left, own * right };
    }

    /** How strongly the LFOs drive their lamps. */
    Vf32 lampDrive() const
    {
        const auto drive = [this] (const dsp::ctrl::lfo::LfoModule& lfo)
        {
            const float x = std::clamp (static_cast<float> (lfo.get_val()) * width + depth, 0.0f, 1.0f);
            // Keeps 0 and 1 in place and lifts what lies between: 0.5 becomes 0.67.
            return ((0.453125f * x - 1.359375f) * x + 1.90625f) * x;
        };
        return Vf32{ drive (lfos[0]), drive (lfos[1]) };
    }

    void clear_buffers() override
    {
        for (auto& lfo : lfos)
            lfo.clear_buffers();
        photocell.clear_buffers();
        for (auto& stage : stages)
            stage.clear_buffers();
        fedBack = Vf32{};
    }

    void arrive() override
    {
        feedback.arrive();
        dry.arrive();
        // Without this, the next block would ramp from the old levels again.
        lastWet = wet;
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto src = info.stereoInput();
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, src, n);
        for (auto& lfo : lfos)
            lfo.tick (n);
        shift (signal, n);
        dsp::mix::copyFromLanes (info.dst_arr, signal, n);

        // With one output there is nothing to pan or cross, so the wet level is just the mix,
        // written as 1 minus the dry level.
        if (info.dst_arr.size() > 1)
            dsp::mix::copy_mat_2_2_vlrauto (info.dst_arr[0], info.dst_arr[1], info.dst_arr[0], info.dst_arr[1], n,
                                            lastWet, wet);
        else
            dsp::mix::scale_1_vlrauto (info.dst_arr[0], n, { 1 - dry.start, 1 - dry.end });
        for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
            dsp::mix::mix_1_1_vlrauto (info.dst_arr[c], src[c], n, dry);
    }

    void shift (Vf32 signal[], int n)
    {
        constexpr int samplesPerUpdate = 4; // the light moves slowly

        // Held for the whole block; the lamp and the cell smooth the steps between blocks.
        const Vf32 drive = lampDrive();
        auto chain = stages; // copies that the signal can't overlap stay in registers
        auto cell = photocell;
        Vf32 back = fedBack;
        for (int i = 0; i < n; ++i)
        {
            const Vf32 resistance = cell.process_sample (drive);
            // The first sample of a block is included, so even a block shorter than four samples
            // gets the present resistance.
            if (i % samplesPerUpdate == 0)
                for (auto& stage : chain)
                    stage.set_resistance (resistance);

            // The brighter the cell, the more leaks: about 0.009 at 2700 ohms, but 0.00005 at
            // 500000.
            const Vf32 loss = 25 / resistance;
            // Limits the sum, so that strong feedback can't grow without end.
            Vf32 x = saturate (signal[i] + back);
            for (auto& stage : chain)
                x = saturate (stage.process_sample (x, loss));
            // Taken from the shifted path of the last stage, without its direct sound, and heard
            // one sample later.
            back = chain.back().get_shifted() * (feedback.start + feedback.step (n) * static_cast<float> (i));
            signal[i] = x;
        }
        // The copies hold the state of the filters and the cell; unless it is written back, each
        // block would begin from old values.
        stages = chain;
        photocell = cell;
        fedBack = back;
    }

    std::array<dsp::ctrl::lfo::LfoModule, 2> lfos;
    float width = 0, depth = 0;
    Photocell photocell;
    // The capacitors in farads. The smaller one is, the higher the frequencies its stage shifts,
    // so the stages work in different ranges.
    std::array<PhaseStage, 4> stages{ PhaseStage (1.5e-8f), PhaseStage (2.2e-7f), PhaseStage (4.7e-10f),
                                      PhaseStage (4.7e-9f) };
    Vf32 fedBack{};
    dsp::mix::Glide feedback, dry;
    dsp::mix::StereoLevel wet{}, lastWet{};
};

} // namespace

extern const piapi::PluginDesc desc{ "smood", "Skool-Mood\nSklMood\nSMood", params, piapi::create<SkoolMood> };

} // namespace afx::pi::smood
