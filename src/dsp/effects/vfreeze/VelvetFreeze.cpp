/*
 * Freezes the passing sound into slots that go on playing it as a texture of grains. Each block
 * first goes into a history, from which a slot that was switched on takes its grain once enough
 * sound has come in. Then the dry sound is written to the output, and the slots add theirs on top.
 * Parameter changes only set flags and targets; the capture itself happens in the next block that
 * can serve it.
 */
#include "dsp/afx/pi/cdsp/FreezeParams.h"
#include "dsp/afx/pi/param/Rows.h"
#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/vfreeze/VelvetSlot.h"
#include "dsp/mix/Fade.h"
#include "dsp/mix/Mix.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace afx::pi::vfreeze
{
namespace
{

using cdsp::DryMode;

// Indices into the full table, so they must follow the order of ownParams.
enum Param
{
    grainSizeParam = cdsp::freezeOwnParams,
    densityParam
};

constexpr double maxGrain = 0.5; // seconds

constexpr param::ParamDesc ownParams[]{
    param::duration ("Grain size\nGr size\nGSz", param::GenLog{ .min = 0.03125, .max = maxGrain, .count = 4 }, 0.25,
                     "%3.0f")
        .in (cdsp::freezeCommonGroup),
    { .names = "Density\nDens\nDns",
      .map = param::GenLog{ .min = 4, .max = 64, .count = 4 },
      .show = { "%4.1f" },
      .start = 32,
      .groups = cdsp::freezeCommonGroup },
};

constexpr auto params = cdsp::withFreezeSlots (ownParams);

/** Turns the present sound into a lasting texture, in up to four slots. */
class VelvetFreeze final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    struct Slot
    {
        VelvetSlot texture;
        // Set by update_param, cleared by the capture or when the slot is switched off.
        bool mustCapture = false; // as soon as there is a grain of sound
        float gain = 1;
    };

    int do_reset() override
    {
        // At 44100 Hz this is 22050 samples. History and slots get the same room, so the longest
        // grain fits both.
        const int longest = static_cast<int> (std::ceil (maxGrain * rate));
        for (auto& line : history)
            line.set_size (longest);
        for (auto& slot : slots)
            slot.texture.set_sample_freq (rate, longest);
        return 0;
    }

    void update_param (unsigned groups) override
    {
        for (int i = 0; i < cdsp::freezeSlots; ++i)
            if (groups & (cdsp::freezeSlotGroup << i))
            {
                auto& slot = slots[static_cast<std::size_t> (i)];
                slot.gain = value (2 * i + cdsp::freezeGainParam);
                const bool isOn = value<bool> (2 * i + cdsp::freezeParam);
                // A playing slot keeps its grain when only its gain moves, as both parameters
                // share a group. Switching off also cancels a capture that still waits.
                slot.mustCapture = isOn && ! slot.texture.plays();
                if (! isOn)
                    slot.texture.stop();
            }

        if (groups & cdsp::freezeCommonGroup)
        {
            crossfade = value (cdsp::crossfadeParam);
            crossfadeGain = value (cdsp::crossfadeGainParam);
            dryMode = value<DryMode> (cdsp::dryModeParam);
            // Counts for the next capture; slots that play keep the length they were captured
            // with. The density reaches them at once.
            grainLength = static_cast<int> (std::nearbyint (value (grainSizeParam) * rate));
            dry.set_length ((grainLength + 1) / 2);
            for (auto& slot : slots)
                slot.texture.set_density (value (densityParam));
        }
    }

    void clear_buffers() override
    {
        for (auto& line : history)
            line.clear_buffers();
        // The history is empty now, so a waiting capture has to gather a full grain again.
        heard = 0;
        for (auto& slot : slots)
            slot.texture.clear_buffers();
        dry.clear_buffers();
    }

    /** The slots lie on a circle. One gets more the nearer the cross-fade is to it. */
    float boost (int slot) const
    {
        // With four slots and a cross-fade of 3.75, slot 0 is 3.75 away one way but 0.25 the
        // other. It gets about 0.97 and slot 3 about 0.24; the squares add up to nearly 1, which
        // keeps the power even between neighbours.
        const float way = std::abs (crossfade - static_cast<float> (slot));
        const float distance = std::min (way, cdsp::freezeSlots - way);
        if (distance >= 1)
            return 0;
        const float u = 1 - distance, v = distance * u;
        const float root = u + 0.975f * v + 1.51f * v * v;
        return root * root;
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        const int n = info.nbr_spl;
        const auto channels = info.channelCount();
        // Comes first, so that a capture in this block includes its sound.
        for (std::size_t c = 0; c < channels; ++c)
            history[c].write_block (info.src_arr[c], n);

        const auto isSilent = [n] (const float* src)
        { return std::all_of (src, src + n, [] (float x) { return x == 0; }); };
        // Exact zeros before the first sound do not count, but later pauses do. The limit is the
        // longest grain, which is all a capture can ask for.
        if (heard > 0 || ! std::ranges::all_of (info.src_arr, isSilent))
            heard = std::min (heard + n, static_cast<int> (std::ceil (maxGrain * rate)));

        bool isPlaying = false;
        for (auto& slot : slots)
        {
            // A grain of 0.25 seconds at 44100 Hz waits for 11025 samples, so it is not filled up
            // with the emptiness before the sound.
            if (slot.mustCapture && heard >= grainLength)
            {
                slot.texture.capture (history, grainLength);
                slot.mustCapture = false;
            }
            isPlaying |= slot.texture.plays();
        }

        // Looks at the slots after the captures, so in cut mode the dry sound stays until a
        // texture really plays.
        dry.set_target (dryMode == DryMode::mute || (dryMode == DryMode::cut && isPlaying) ? 0 : 1);
        const auto gain = dry.advance (n).through (dryGain);
        for (std::size_t c = 0; c < channels; ++c)
            dsp::mix::copy_1_1_vlrauto (info.dst_arr[c], info.src_arr[c], n, gain);

        // A slot just switched off still counts as sounding for one block, in which it fades out.
        for (int i = 0; i < cdsp::freezeSlots; ++i)
            if (auto& slot = slots[static_cast<std::size_t> (i)]; slot.texture.sounds())
                slot.texture.process_block (info.dst_arr.first (channels), n, slot.gain + crossfadeGain * boost (i));
    }

    static float dryGain (float position)
    {
        // Rises fast and flattens: a position of 0.4 already gives 0.75, and from 0.8 on the gain
        // is 1.
        const float missing = std::max (0.0f, 1 - 1.25f * position);
        return 1 - missing * missing;
    }

    VelvetSlot::Channels history;
    int heard = 0; // samples since the first sound; up to the longest grain
    std::array<Slot, cdsp::freezeSlots> slots;

    int grainLength = 0;
    float crossfade = 0, crossfadeGain = 0;
    DryMode dryMode = DryMode::mix;
    dsp::mix::Fade dry{ 1 };
};

} // namespace

extern const piapi::PluginDesc desc{ "velvetfreeze", "Velvet freeze\nVelv freeze\nVelFrz", params,
                                     piapi::create<VelvetFreeze> };

} // namespace afx::pi::vfreeze
