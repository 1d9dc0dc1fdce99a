#pragma once

#include "dsp/afx/pi/param/Rows.h"

#include <numbers>

/** Parameters that the freezes share: a switch and a gain for each of four slots, then what is common to them. */
namespace afx::pi::cdsp
{

inline constexpr int freezeSlots = 4;

enum FreezeParam
{
    freezeParam, // of the first slot
    freezeGainParam,
    crossfadeParam = 2 * freezeSlots,
    crossfadeGainParam,
    dryModeParam,
    freezeOwnParams // where those of one freeze alone start
};

enum class DryMode
{
    mix,
    cut, // while a slot plays
    mute
};

/** One group for each slot, then the common one. */
inline constexpr unsigned freezeSlotGroup = 1, freezeCommonGroup = 1 << freezeSlots;

constexpr param::ParamDesc freezeGain (std::string_view names, double start)
{
    return param::gain (names, param::GenLog{ .min = 0, .max = 2, .count = 10, .base = std::numbers::sqrt2 }, start)
        .in (freezeCommonGroup);
}

/** The rows of a whole effect. */
template <std::size_t ownCount>
constexpr auto withFreezeSlots (const param::ParamDesc (&own)[ownCount])
{
    std::array<param::ParamDesc, freezeOwnParams + ownCount> rows{};
    for (int slot = 0; slot < freezeSlots; ++slot)
    {
        const auto index = static_cast<std::size_t> (2 * slot);
        rows[index] = param::choice ("Slot %d freeze\nS%d freeze\nS%d frz\nS%dF", "Off\nOn");
        rows[index + 1] = freezeGain ("Slot %d gain\nS%d gain\nS%dG", 1);
        for (auto* row : { &rows[index], &rows[index + 1] })
        {
            row->number = slot;
            row->groups = freezeSlotGroup << slot;
        }
    }
    rows[crossfadeParam] = { .names = "Crossfade\nXFade\nXFd",
                             .map = param::TplLin{ 0, freezeSlots },
                             .show = { "%5.1f", param::HelperDispNum::Preset::percent },
                             .groups = freezeCommonGroup };
    rows[crossfadeGainParam] = freezeGain ("Crossfade gain\nXFade gain\nXfd gain\nXfG", 0);
    rows[dryModeParam] = param::choice ("Dry mode\nDMode\nDrM", "Mix\nCut\nMute").in (freezeCommonGroup);
    std::ranges::copy (own, rows.begin() + freezeOwnParams);
    return rows;
}

} // namespace afx::pi::cdsp
