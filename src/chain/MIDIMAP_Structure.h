#pragma once

#include <vector>

/** One row of the MIDI map: this controller on this channel moves that host parameter. */
struct MIDIMAP_Structure
{
    static constexpr int pitchBend = 130;
    static constexpr int channelPressure = 131;

    int channel = 0;    // 1 to 16
    int controller = 0; // 0 to 127, pitchBend or channelPressure
    int host_param_index = -1;
};

using MidiMap = std::vector<MIDIMAP_Structure>;
