/*
 * Mixes the input with the outputs of one or two phased voices. update_param only stores targets
 * or passes them on; do_process_block then derives the channel weights, runs the voices, filters
 * and saturates their outputs, and adds them to the dry sound. The voice outputs travel as the
 * four lanes of a vector, two for each voice, and route decides which lanes an output channel
 * hears. The weights glide from those of the last block, except in the first block after
 * clear_buffers.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/core/Vf32.h"
#include "dsp/effects/phase1/PhasedVoice.h"
#include "dsp/iir/Bilinear.h"
#include "dsp/iir/StateVariable.h"
#include "dsp/mix/Mix.h"

#include <utility>

namespace afx::pi::phase1
{
namespace
{

using core::Vf32;
using Show = param::HelperDispNum;

// The rows of params stand in this order, so a new entry needs its row at the same place.
enum Param
{
    speedParam,
    depthParam,
    feedbackParam,
    colourParam,
    mixParam,
    offsetParam,
    setParam,
    holdParam,
    bandFreqParam,
    bandQParam,
    directionParam,
    monoMixParam,
    stereoMixParam,
    delayParam,
    delayCoefParam
};

enum Group : unsigned
{
    voiceGroup = 1,
    bandGroup = 2,
    mixGroup = 4,
    delayGroup = 8
};

// It's also the lower end and the start of the selectivity parameter, so the filter is off until
// somebody turns it up.
constexpr double minQ = 0.1; // switches the filter off

constexpr param::ParamDesc params[]{
    param::frequency ("S\nSpd\nSpeed", param::MapLog{ 0.01, 100 }, 2, "%7.3f").in (voiceGroup),
    param::choice ("D\nDpt\nDepth", "4\n8\n16\n32").in (voiceGroup),
    param::percentage ("F\nFdbk\nFdbk Lvl\nFdbk Level\nFeedback Level", param::MapSat{ 0.995 }, 0).in (voiceGroup),
    { .names = "C\nCol\nFdbk Col\nFdbk Color\nFeedback Color",
      .map = param::TplLin{ 0, 1 },
      .unit = "%",
      .show = { "%3.0f", 360.0 },
      .groups = voiceGroup },
    param::percentage ("M\nMix\nPh Mix\nPhase Mix", param::MapS{ 0, 1 }, 0.5).in (mixGroup),
    { .names = "PO\nPh.Ofs\nOffset\nPhase Offset",
      .map = param::TplLin{ -1, 1 },
      .unit = "%",
      .show = { "%+5.0f", 360.0 },
      .groups = voiceGroup },
    param::angle ("P\nPh.Set\nPhase Set", param::TplLin{ 0, 1 }).in (voiceGroup),
    param::choice ("H\nHold", "Off\nOn").in (voiceGroup),
    param::frequency ("F\nFreq\nBPF F\nBPF Freq\nBand-Pass Filter Cutoff Frequency", param::MapLog{ 40, 10240 }, 640,
                      "%6.0f")
        .in (bandGroup),
    { .names = "Q\nBPF Q\nBPF Selectivity\nBand-Pass Filter Selectivity",
      .map = param::MapLog{ minQ, 10 },
      .show = { "%4.1f" },
      .start = minQ,
      .groups = bandGroup },
    param::choice ("Direction\nDir\nD", "Down\nUp").in (voiceGroup),
    param::choice ("Mono phase mix\nMono mix\nMono\nM", "Left\nMixed").in (mixGroup),
    param::choice ("Stereo phase mix\nStereo mix\nStereo\nS", "Spat mix\nSpat sep\nBi-mono").in (mixGroup),
    { .names = "All-pass delay\nAllP delay\nAP delay\nAP dly\nD",
      .map = param::TplLin{ 0, 0.001 },
      .unit = "us",
      .show = { "%4.0f", Show::Preset::micro },
      .groups = delayGroup },
    { .names = "All-pass coefficient\nAll-pass coef\nAllP coef\nAP coef\nC",
      .map = param::TplLin{ -0.5, 0.5 },
      .show = { "%+5.2f" },
      .start = -0.5,
      .groups = delayGroup },
};

// In the order of the choices of the stereo mix parameter, whose value is converted to this type.
enum StereoMix
{
    spatialMix, // one voice from both inputs
    spatialSeparate,
    biMono
};

/** Passes everything until it gets a selectivity. */
class BandPass
{
public:
    void set (double sample_freq, double hz, double q)
    {
        // The margin keeps a rounding error at the lower end of the range from switching the
        // filter on.
        isOn = q >= minQ + 0.001;
        damping = static_cast<float> (1 / q);
        filter.set (dsp::iir::k_prewarp (hz, sample_freq), damping);
    }

    // While it's off, the sound passes unchanged and the filter doesn't run.
    void process_block (Vf32 buf[], int n)
    {
        if (isOn)
            for (int i = 0; i < n; ++i)
                buf[i] = filter.process_sample (buf[i]).band * damping;
    }

    void clear_buffers() { filter.clear_buffers(); }

private:
    bool isOn = false;
    float damping = 1;
    dsp::iir::StateVariable<Vf32> filter;
};

/** Sweeps notches through the sound by shifting its frequencies a little. */
class Phaser final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        // Has to come before the delay is set: a voice without this memory has room for no filter
        // at all and would cut any delay down to nothing.
        for (auto& voice : voices)
            voice.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & voiceGroup)
        {
            // In turns per sample: 2 Hz at 48000 Hz is about 0.00004. Hold stops the sweep where
            // it is, because the voices keep the position, and the direction only changes the
            // sign.
            const double speed = value<bool> (holdParam) ? 0 : value<double> (speedParam) / rate;
            settings = { .speed = value<bool> (directionParam) ? -speed : speed,
                         .angle = value<double> (offsetParam) + value<double> (setParam),
                         .colour = value<double> (colourParam),
                         .feedback = value (feedbackParam),
                         .depth = value<int> (depthParam) };
        }
        if (groups & bandGroup)
            band.change().set (rate, value<double> (bandFreqParam), value<double> (bandQParam));
        if (groups & mixGroup)
        {
            mix = value (mixParam);
            isMonoMixed = value<bool> (monoMixParam);
            stereoMix = value<StereoMix> (stereoMixParam);
        }
        // The parameter is in seconds: its maximum of 0.001 makes 48 samples at 48000 Hz. A longer
        // range would also need a larger maxDelay in PhasedVoice::set_sample_freq, which limits
        // the number of filters.
        if (groups & delayGroup)
            for (auto& voice : voices)
                voice.set_delay (static_cast<float> (value<double> (delayParam) * rate), value (delayCoefParam));
    }

    void clear_buffers() override
    {
        for (auto& voice : voices)
            voice.clear_buffers();
        band.clear_buffers();
        isSteady = true;
    }

    /** How much of each voice output an output channel gets: both of the first voice, both of the second. */
    Vf32 route (bool isLeft, std::size_t inputs, std::size_t outputs) const
    {
        // The first voice gives a + b and a - b, so both together leave 2 * a, and the first alone
        // keeps both parts.
        if (outputs == 1)
            return isMonoMixed ? Vf32{ 1, 1 } : Vf32{ 1 };
        // With a single input the first voice serves both channels. They differ only if the mono
        // mix is on: then the right one gets the second output.
        if (stereoMix == biMono && inputs == 1)
            return isMonoMixed && ! isLeft ? Vf32{ 0, 1 } : Vf32{ 1 };
        if (stereoMix == biMono)
        {
            // The weights add up to 2 in either case. The right channel uses the same ones, moved
            // to the lanes of the second voice.
            const Vf32 both = isMonoMixed ? Vf32{ 1, 1 } : Vf32{ 2 };
            return isLeft ? both : Vf32{ 0, 0, both[0], both[1] };
        }
        if (isLeft)
            return Vf32{ 1 };
        // The left channel hears the first output of the first voice. The right one hears a second
        // output: that of the second voice if the inputs are separate, otherwise that of the first
        // voice.
        return stereoMix == spatialSeparate && inputs > 1 ? Vf32{ 0, 0, 0, 1 } : Vf32{ 0, 1 };
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto inputs = info.src_arr.size(), outputs = info.dst_arr.size();

        // Only the spatial mix sends the second input into the first voice. Wet and dry weights
        // are complementary: a mix of 0.3 leaves 0.7 of the dry sound.
        Mix next{ .dry = 1 - mix, .downmix = stereoMix == spatialMix && inputs > 1 ? 0.5f : 0.0f };
        for (std::size_t c = 0; c < outputs; ++c)
            next.wet[c] = route (c == 0, inputs, outputs) * mix;
        if (std::exchange (isSteady, false))
            last = next;

        // The voices have read the inputs before any output is written, and the filter and the
        // curve below touch only the wet sound.
        Vf32 wet[piapi::maxBlock];
        runVoices (wet, info, next);
        band.process_block (wet, n);

        for (int i = 0; i < n; ++i)
        {
            // Level at its ends, -2.5 and 1.
            const Vf32 x = core::clamp (wet[i], -5, 2);
            // At least one of the two is 0 in each lane, so each half gets its own curve: 1
            // becomes 1 - 0.25 = 0.75, but -1 becomes -1 + 0.1 = -0.9.
            const Vf32 below = core::min (x, Vf32{}), above = core::max (x, Vf32{});
            wet[i] = x + below * below * 0.1f - above * above * 0.25f;
        }

        for (std::size_t c = 0; c < outputs; ++c)
        {
            float* const dst = info.dst_arr[c];
            // This overwrites the output, so it has to come before the loop that adds the wet
            // sound. If there are fewer inputs than outputs, each output gets the first input.
            dsp::mix::copy_1_1_vlrauto (dst, info.src_arr[inputs < outputs ? 0 : c], n, { last.dry, next.dry });
            const Vf32 step = (next.wet[c] - last.wet[c]) / static_cast<float> (n);
            for (int i = 0; i < n; ++i)
            {
                const Vf32 parts = wet[i] * (last.wet[c] + step * static_cast<float> (i));
                dst[i] += (parts[0] + parts[1]) + (parts[2] + parts[3]);
            }
        }
        // Not earlier: runVoices and the loops above still need the old weights to glide from.
        last = next;
    }

    // The state that glides from block to block. route gives the lanes of the second voice to the
    // right channel alone, so it's enough to look at wet[1].
    struct Mix
    {
        float dry = 1;
        float downmix = 0;         // of the second input into the first voice
        std::array<Vf32, 2> wet{}; // see route

        /** Whether anybody hears the second voice. */
        bool hasSecondVoice() const { return wet[1][2] != 0 || wet[1][3] != 0; }
    };

    void runVoices (Vf32 wet[], const piapi::ProcInfo& info, const Mix& next)
    {
        const int n = info.nbr_spl;
        float outputs[4][piapi::maxBlock];

        float input[piapi::maxBlock];
        const auto [left, right] = info.stereoInput();
        dsp::mix::copy_xfade_2_1_vlrauto (input, left, right, n, { last.downmix, next.downmix });
        float* const first[]{ outputs[0], outputs[1] };
        voices[0].process_block (first, input, n, settings);

        // Both ends of the glide count: a voice that has just lost its weight still has to run
        // while it fades out.
        if (! last.hasSecondVoice() && ! next.hasSecondVoice())
        {
            // The other two lanes become 0.
            for (int i = 0; i < n; ++i)
                wet[i] = Vf32{ outputs[0][i], outputs[1][i] };
            return;
        }
        float* const second[]{ outputs[2], outputs[3] };
        voices[1].process_block (second, right, n, settings);
        for (int i = 0; i < n; ++i)
            wet[i] = Vf32{ outputs[0][i], outputs[1][i], outputs[2][i], outputs[3][i] };
    }

    std::array<PhasedVoice, 2> voices;
    PhasedVoice::Settings settings;
    cdsp::FadedChange<BandPass> band;

    float mix = 0;
    bool isMonoMixed = false;
    StereoMix stereoMix = spatialMix;
    Mix last; // at the end of the last block
    bool isSteady = true;
};

} // namespace

extern const piapi::PluginDesc desc{ "phaser1", "Phaser HT", params, piapi::create<Phaser> };

} // namespace afx::pi::phase1
