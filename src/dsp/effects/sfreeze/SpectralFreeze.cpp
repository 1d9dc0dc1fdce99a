/*
 * Turns the parameters into starts and stops of the slots and into settings for the filter, then
 * runs the channels one after the other with the same tools. Gains and settings are read when a
 * channel plays its next frame, so a change is heard from there on, blended in by the overlap.
 * Sound has to be counted before the channels run, because they decide by it whether a frame is
 * full.
 */
#include "dsp/effects/sfreeze/SpectralFreeze.h"

#include <algorithm>

namespace afx::pi::sfreeze
{
namespace
{

enum Param
{
    // The order has to match the rows of ownParams, which follow the shared parameters.
    phasingParam = cdsp::freezeOwnParams,
    crystaliseParam,
    radiusParam
};

// The largest radius equals the silent margin that SpectrumFilter keeps around its levels; a
// larger one would read outside its array.
constexpr param::ParamDesc ownParams[]{
    param::frequency ("Phasing speed\nPhasing spd\nPhasing\nPhase\nPha",
                      param::MapPiecewiseLinLog{ 0,
                                                 { { 0.1, 0.01 },
                                                   { 0.5, 1, param::Curve::logarithmic },
                                                   { 0.9, 10, param::Curve::logarithmic },
                                                   { 1, 20 } } },
                      0, "%6.3f")
        .in (cdsp::freezeCommonGroup),
    param::amount ("Crystalise amount\nCrystalise amt\nCrystalise\nCrystal\nCryst\nCr").in (cdsp::freezeCommonGroup),
    { .names = "Crystalise radius",
      .map = param::TplInt{ 1, 16 },
      .unit = "bins",
      .show = { "%.0f" },
      .start = 16,
      .groups = cdsp::freezeCommonGroup },
};

constexpr auto params = cdsp::withFreezeSlots (ownParams);

} // namespace

int SpectralFreeze::do_reset()
{
    constexpr double highestHz = 20000;
    constexpr int bins = dsp::fft::RealFft::bins;
    // Bin k lies at k * rate / size. With a size of 4096 at 44100 Hz, 20000 Hz falls on 1857.6,
    // which gives 1858 bins. At low rates the number of existing bins is the limit.
    tools.binCount = static_cast<int> (std::min<double> (bins, std::ceil (highestHz * dsp::fft::RealFft::size / rate)));
    for (auto& channel : channels)
        channel.set_size (tools.binCount);
    return 0;
}

void SpectralFreeze::update_param (unsigned groups)
{
    const auto normalised = [this] (int index) { return static_cast<float> (params.get_val_end (index)); };

    float gainSum = 0;
    for (int i = 0; i < cdsp::freezeSlots; ++i)
    {
        const auto slot = static_cast<std::size_t> (i);
        // Summed before slots without a change are skipped, since the level below depends on the
        // gains of all slots.
        gainSum += normalised (2 * i + cdsp::freezeGainParam);
        if ((groups & (cdsp::freezeSlotGroup << i)) == 0)
            continue;
        tools.gains[slot] = value (2 * i + cdsp::freezeGainParam);
        for (auto& channel : channels)
            if (value<bool> (2 * i + cdsp::freezeParam))
                channel.slots[slot].start();
            else
                channel.slots[slot].stop();
    }

    // The parameters named after a cross-fade and a phasing set the thinning and the fixed level.
    auto& settings = tools.settings;
    settings.crystalise = value (crystaliseParam);
    settings.radius = value<int> (radiusParam);
    settings.thinning = normalised (cdsp::crossfadeParam);
    constexpr int maxSpacing = 15;
    const float spacing = normalised (cdsp::crossfadeGainParam);
    // Adding 1/30 before multiplying by 15 adds a half, so the cast rounds: 0.42 gives 6.8 and
    // thus 6. A value below 1/30 gives 0, which turns the thinning off.
    settings.spacing = spacing > 0 ? std::min (maxSpacing, static_cast<int> ((spacing + 1 / 30.0f) * maxSpacing)) : 0;

    settings.isLevelFixed = value<cdsp::DryMode> (cdsp::dryModeParam) == cdsp::DryMode::mute;
    if (settings.isLevelFixed)
    {
        // The filter measures the spectrum and brings it to this level, so the corrections below
        // aren't needed. A setting of 0.5 gives 0.25.
        settings.level = normalised (phasingParam) * normalised (phasingParam);
        return;
    }
    // Quiet slots, and what was taken away, are made up for.
    settings.level = 2 / std::clamp (gainSum, 0.5f, 2.0f) * std::clamp (2 * settings.crystalise, 1.0f, 2.0f);
    if (settings.spacing > 0)
        settings.level *= settings.thinning * static_cast<float> (settings.spacing) * 0.15f + 1;
}

void SpectralFreeze::clear_buffers()
{
    for (auto& channel : channels)
        channel.clear_buffers();
    tools.heard = 0;
}

/** After a reset the slots wait for sound: half a frame would play at half its level for ever. */
void SpectralFreeze::countSound (const piapi::ProcInfo& info)
{
    // A channel subtracts up to a block from the count, so this cap still leaves a full frame. It
    // also keeps the count from overflowing.
    constexpr int enough = FreezeTools::frameLength + piapi::maxBlock;
    // Once there was sound, whole blocks count, even silent ones. Until then each channel is
    // searched only up to the earliest sound found so far: first sounds at 40 and 10 in a block of
    // 64 add 54.
    int start = tools.heard > 0 ? 0 : info.nbr_spl;
    for (const float* src : info.src_arr)
        start = static_cast<int> (std::find_if (src, src + start, [] (float x) { return x != 0; }) - src);
    tools.heard = std::min (tools.heard + info.nbr_spl - start, enough);
}

void SpectralFreeze::do_process_block (const piapi::ProcInfo& info)
{
    countSound (info);
    for (std::size_t c = 0; c < info.channelCount(); ++c)
        channels[c].process_block (info.dst_arr[c], info.src_arr[c], info.nbr_spl, tools);

    if (info.signalOut != nullptr)
        *info.signalOut = std::ranges::any_of (channels[0].slots, &FrozenSpectrum::plays) ? 1.0f : 0.0f;
}

bool SpectralFreeze::plays (int slot) const
{
    return std::ranges::all_of (channels, [index = static_cast<std::size_t> (slot)] (const FreezeChannel& channel)
                                { return channel.slots[index].plays(); });
}

void SpectralFreeze::set_all_bins_from_master (const SpectralFreeze& master, int slot)
{
    // `slot` should play in `master`: while it captures, its phases hold parts of a spectrum,
    // which takeSlot would turn as if they were phases. Gains and filter settings stay those of
    // this object.
    const auto index = static_cast<std::size_t> (slot);
    for (std::size_t c = 0; c < channels.size(); ++c)
        channels[c].takeSlot (master.channels[c], index);
}

extern const piapi::PluginDesc desc{ "specfreeze", "Spectral freeze\nSpec freeze\nSpeFrz", params,
                                     piapi::create<SpectralFreeze> };

} // namespace afx::pi::sfreeze
