/*
 * Makes a flanger or chorus for up to two outputs from a single input. A block is raised to four
 * times the rate if oversampling is on, sent through one FlanchoChn for each output, crossfaded
 * with the dry sound and brought back down. update_param() hands the channels just the settings
 * whose group has changed. The oversampling choice isn't passed on there: do_process_block()
 * compares it with the running ratio and switches between two blocks, of which the first fades out
 * and the second fades in.
 */
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/flancho/FlanchoChn.h"
#include "dsp/iir/Oversampling.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

#include <utility>

namespace afx::pi::flancho
{
namespace
{

using core::Vf32;

// In the order of the rows of `params`, since value() finds a setting by this number.
enum Param
{
    speedParam,
    depthParam,
    delayParam,
    feedbackParam,
    waveformParam,
    shapeParam,
    voicesParam,
    phaseParam,
    mixParam,
    mixModeParam,
    oversamplingParam
};

// Bits, so that one call of update_param() can carry several changes. The phase has a bit of its
// own because set_phase() overwrites the running phases of the LFOs, which a change of speed or
// depth must not do.
enum Group : unsigned
{
    speedGroup = 1,
    delayGroup = 2,
    waveformGroup = 4,
    voicesGroup = 8,
    phaseGroup = 16,
    mixGroup = 32
};

constexpr param::ParamDesc params[]{
    param::frequency ("Speed",
                      param::MapPiecewiseLinLog{
                          0.01, { { 0.75, 10, param::Curve::logarithmic }, { 1, 1000, param::Curve::logarithmic } } },
                      0.5, "%7.3f")
        .in (speedGroup),
    param::percentage ("D\nDpt\nDepth", param::TplLin{ 0, 1 }, 0.5, "%5.2f").in (delayGroup),
    param::duration ("D\nDly\nDelay", param::MapLog{ 0.0002, 0.04 }, 0.004, "%5.2f").in (delayGroup),
    param::percentage ("F\nFdbk\nFeedback", param::MapSatBipolar{ 0.995 }, 0, "%+6.1f").in (delayGroup),
    param::choice ("T\nWf.T\nWaveform\nWaveform type", "Sine\nTriangle\nParabola\nInv.para\nRamp up\nRamp down\nRandom")
        .in (waveformGroup),
    param::balance ("S\nWf.S\nShape\nWaveform shape").in (waveformGroup),
    { .names = "#\nVc#\nNumber of voices",
      .map = param::TplInt{ 1, FlanchoChn::maxVoices },
      .show = { "%1.0f" },
      .start = 1,
      .groups = voicesGroup },
    param::angle ("P\nPh.Set\nPhase set", param::TplLin{ 0, 1 }).in (phaseGroup),
    param::percentage ("M\nMix", param::MapS{ 0, 1 }, 0.5).in (mixGroup),
    param::choice ("M\nMix\nMix Mode", "Add\nSub").in (voicesGroup),
    param::choice ("O\nOvr\nOvrspl\nOversamp\nOversampling\nOversampling rate", "×1\n×4").in (mixGroup),
};

/** Mixes a sound with copies of it whose delay swings. Both channels hear the left input. */
class Flancho final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        setOversampling (true); // makes all the room that's ever needed
        setOversampling (isOversamplingWanted());
        return 0;
    }

    bool isOversamplingWanted() const { return value<bool> (oversamplingParam); }

    // Sets the rate of all that runs between the two resamplers and silences it. Linear
    // interpolation does at four times the rate, where the sound fills just the lowest quarter of
    // the band; the plain rate needs the Hermite curve.
    void setOversampling (bool on)
    {
        ratio = on ? 4 : 1;
        for (auto& channel : channels)
            channel.set_sample_freq (ratio * rate,
                                     on ? dsp::dly::Interpolation::linear : dsp::dly::Interpolation::hermite);
        up.clear_buffers();
        down.clear_buffers();
    }

    void update_param (unsigned groups) override
    {
        if (groups & mixGroup)
            mix.end = value (mixParam);
        for (std::size_t c = 0; c < channels.size(); ++c)
        {
            auto& channel = channels[c];
            if (groups & speedGroup)
                channel.set_period (1 / value<double> (speedParam));
            if (groups & delayGroup)
            {
                // The second channel swings by three quarters of the depth. With a delay of 4 ms
                // and a depth of 0.5 the first one moves between 2 and 6 ms, the second between
                // 2.5 and 5.5 ms.
                channel.set_delay (value<double> (delayParam), value<double> (depthParam) * (c == 0 ? 1 : 0.75));
                channel.set_feedback (value (feedbackParam));
            }
            if (groups & waveformGroup)
                channel.set_waveform (value<FlanchoChn::Waveform> (waveformParam), value<double> (shapeParam));
            // Has to follow the delay and the waveform, because a newly started voice jumps
            // straight to a place worked out from both. The mix mode shares this group as it is no
            // more than the sign of the voices' gains.
            if (groups & voicesGroup)
                channel.set_voices (value<int> (voicesParam), value<bool> (mixModeParam) ? -1.0f : 1.0f);
            if (groups & phaseGroup)
                channel.set_phase (std::min (value<double> (phaseParam), 0.999));
        }
    }

    void clear_buffers() override
    {
        for (auto& channel : channels)
            channel.clear_buffers();
        up.clear_buffers();
        down.clear_buffers();
    }

    // The channels settle their own glides at the end of their process_block(). This one is read
    // once for each output, so it must not arrive between them.
    void arrive() override { mix.arrive(); }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const bool isOversampled = ratio > 1;

        // A change of the rate silences all buffers, so the output fades out before it and the input fades in after it.
        const bool isChanging = isOversampled != isOversamplingWanted();

        // Room for a full block at four times the rate; at the plain rate the first n samples are
        // used.
        float dry[4 * piapi::maxBlock], wet[2][4 * piapi::maxBlock];
        if (isOversampled)
            up.process_block (dry, info.src_arr.front(), n);
        else
            std::copy_n (info.src_arr.front(), n, dry);
        // Reads the flag that the last block left and stores the one of this block. If the choice
        // flips back at once, the same block fades in here and out again below.
        if (std::exchange (hasChanged, isChanging))
            dsp::mix::scale_1_vlrauto (dry, ratio * n, { 0, 1 });
        for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
        {
            channels[c].process_block (wet[c], dry, ratio * n);
            dsp::mix::copy_xfade_2_1_vlrauto (wet[c], dry, wet[c], ratio * n, mix);
        }

        if (isOversampled)
        {
            // With a single output both pointers name the same side, so both lanes get a signal.
            const float* const src[]{ wet[0], wet[info.dst_arr.size() - 1] };
            Vf32 signal[4 * piapi::maxBlock];
            dsp::mix::copyToLanes (signal, src, ratio * n);
            down.process_block (signal, signal, n);
            dsp::mix::copyFromLanes (info.dst_arr, signal, n);
        }
        else
            for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
                std::copy_n (wet[c], n, info.dst_arr[c]);

        if (isChanging)
        {
            for (float* dst : info.dst_arr)
                dsp::mix::scale_1_vlrauto (dst, n, { 1, 0 });
            // Comes last, because it clears the channels and both resamplers, which this block
            // still needed at the old ratio.
            setOversampling (! isOversampled);
        }
    }

    int ratio = 1; // of the channels' rate to the effect's
    // The second channel runs a quarter of a cycle ahead.
    std::array<FlanchoChn, 2> channels{ FlanchoChn (0), FlanchoChn (0.25) };
    dsp::iir::Upsampler4xSimd<float> up;
    dsp::iir::Downsampler4xSimd<Vf32> down;
    bool hasChanged = false; // the ratio, after the last block
    dsp::mix::Glide mix;
};

} // namespace

extern const piapi::PluginDesc desc{ "flancho", "FlanCho", params, piapi::create<Flancho> };

} // namespace afx::pi::flancho
