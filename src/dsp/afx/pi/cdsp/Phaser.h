#pragma once

#include "dsp/afx/pi/param/ParamDesc.h"

/** Parameters that the phasers share. */
namespace afx::pi::cdsp
{

inline constexpr param::ParamDesc phaseMix{ .names = "Phase Mix\nPh Mix\nMix\nM",
                                            .map = param::MapS{ 0, 1 },
                                            .unit = "%",
                                            .show = { "%5.1f", param::HelperDispNum::Preset::percent },
                                            .start = 0.5,
                                            .rampTime = 0.01 };

inline constexpr param::ParamDesc phaserFeedback{ .names = "Feedback level\nFdbk level\nFeedback\nFdbk\nF",
                                                  .map = param::MapSatBipolar{ 0.995 },
                                                  .unit = "%",
                                                  .show = { "%+6.1f", param::HelperDispNum::Preset::percent },
                                                  .rampTime = 0.01 };

} // namespace afx::pi::cdsp
