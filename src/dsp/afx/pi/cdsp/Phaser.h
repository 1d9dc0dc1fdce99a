/*
 * Constant rows for a phaser's parameter list: the mix starts at 0.5, the feedback at 0, and both
 * are ramped.
 */
#pragma once

#include "dsp/afx/pi/param/Rows.h"

/** Parameters that the phasers share. */
namespace afx::pi::cdsp
{

inline constexpr auto phaseMix = param::percentage ("Phase Mix\nPh Mix\nMix\nM", param::MapS{ 0, 1 }, 0.5).ramped();

inline constexpr auto phaserFeedback =
    param::percentage ("Feedback level\nFdbk level\nFeedback\nFdbk\nF", param::MapSatBipolar{ 0.995 }, 0, "%+6.1f")
        .ramped();

} // namespace afx::pi::cdsp
