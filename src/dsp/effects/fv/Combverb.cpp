/*
 * Surrounds CombverbCore with the gains and filters of a complete reverb. The input is turned down
 * and sent through the room and then the cut filter, in lanes; the two wet sides are split up
 * again and mixed with the dry sound into each output. update_param() sets targets for the gains,
 * which glide there during a block. Freezing uses the same path: it shuts the input and makes the
 * room's feedback lossless.
 */
#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/fv/CombverbCore.h"
#include "dsp/iir/Band.h"
#include "dsp/mix/Lanes.h"
#include "dsp/mix/Mix.h"

namespace afx::pi::fv
{
namespace
{

using core::Vf32;

enum Param
{
    reflectivityParam,
    dampingParam,
    wetParam,
    dryParam,
    widthParam,
    modeParam,
    lowCutParam,
    highCutParam
};

enum Group : unsigned
{
    mixGroup = 1,
    filterGroup = 2,
    reverbGroup = 4
};

constexpr param::ParamDesc params[]{
    param::percentage ("Reflectivity\nReflect\nRf", param::MapSat{ 0.995 }, 0.75).in (reverbGroup),
    param::percentage ("Damping\nDamp\nD", param::MapSat{ 0.995 }, 0.5).in (reverbGroup),
    param::gain ("Level Wet\nLvl Wet\nWet\nWL", param::MapPseudoLog{ 4 }, 0.5).in (mixGroup),
    param::gain ("Level Dry\nLvl Dry\nDry\nDL", param::MapPseudoLog{ 1 }, 0.75).in (mixGroup),
    param::amount ("Width\nW", 0.5).in (mixGroup),
    param::choice ("Mode\nM", "Normal\nFreeze").in (reverbGroup),
    param::frequency ("Low Cut\nLow C\nLC", param::MapLog{ 20, 4000 }, 20).in (filterGroup),
    param::frequency ("High Cut\nHigh C\nHC", param::MapLog{ 500, 20000 }, 20000).in (filterGroup),
};

/** A reverb of combs and all-pass filters, whose tail can be frozen. */
class Combverb final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset() override
    {
        room.set_sample_freq (rate);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        if (groups & mixGroup)
        {
            // The two wet gains always add up to `wet`. A width setting of 0 gives half of it to
            // each, 0.5 gives 0.75 and 0.25 of it, and 1 keeps each side of the room on its own
            // channel.
            const float wet = 1.5f * value (wetParam), width = 0.5f * value (widthParam);
            dry.end = value (dryParam);
            direct.end = (0.5f + width) * wet;
            crossed.end = (0.5f - width) * wet;
        }
        if (groups & filterGroup)
        {
            const double low = value<double> (lowCutParam), high = value<double> (highCutParam);
            // With both cuts at the outer ends of their ranges the filter lets the sound through.
            // The small margins let a value count as the end even if rounding has moved it a
            // little.
            if (low > 20.02 || high < 19980)
                filter.change().set_pass (low / rate, high / rate);
            else
                filter.change().set_through();
        }
        if (groups & reverbGroup)
        {
            const bool isFrozen = value<bool> (modeParam);
            // Eight combs add up for each channel. At a reflectivity of 0.75 each raises a steady
            // level by 1 / (1 - 0.75) = 4, so 0.03 * 32 = 0.96 brings their sum back to about 1.
            input.end = isFrozen ? 0 : 0.03f;
            // Full feedback without damping returns what the combs hold unchanged, and the closed
            // input adds nothing to it.
            if (isFrozen)
                room.set_feedback (1, 0);
            else
                room.set_feedback (value (reflectivityParam), std::min (0.99f, value (dampingParam)));
        }
    }

    void clear_buffers() override
    {
        room.clear_buffers();
        filter.clear_buffers();
    }

    // The room isn't listed because it settles its own glides after each block. Those of the
    // output are read once per channel and so have to wait until both are done.
    void arrive() override
    {
        for (auto* glide : { &input, &dry, &direct, &crossed })
            glide->arrive();
    }

    bool writesAllOutputs() const override { return true; }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto src = info.stereoInput();
        Vf32 signal[piapi::maxBlock];
        dsp::mix::copyToLanes (signal, src, n);
        // Works on the copy in lanes, so the dry sound keeps its level and still passes while the
        // tail is frozen.
        dsp::mix::scale_1_vlrauto (signal, n, input);
        room.process_block (signal, n);
        filter.process_block (signal, n);

        // Kept apart from the outputs, since each output may take from both sides.
        float wet[2][piapi::maxBlock];
        float* const sides[]{ wet[0], wet[1] };
        dsp::mix::copyFromLanes (sides, signal, n);
        for (std::size_t c = 0; c < info.dst_arr.size(); ++c)
        {
            float* const dst = info.dst_arr[c];
            // Overwrites the output, so it has to come before the two lines that add to it.
            dsp::mix::copy_1_1_vlrauto (dst, src[c], n, dry);
            dsp::mix::mix_1_1_vlrauto (dst, wet[c], n, direct);
            // A single output hears the left side of the room and nothing of the right one.
            if (info.dst_arr.size() > 1)
                dsp::mix::mix_1_1_vlrauto (dst, wet[1 - c], n, crossed);
        }
    }

    CombverbCore room;
    cdsp::FadedChange<dsp::iir::Band<Vf32>> filter;
    dsp::mix::Glide input, dry;
    dsp::mix::Glide direct, crossed; // how loud each side of the room is on its own channel and on the other one
};

} // namespace

extern const piapi::PluginDesc desc{ "combverb", "Combverb", params, piapi::create<Combverb> };

} // namespace afx::pi::fv
