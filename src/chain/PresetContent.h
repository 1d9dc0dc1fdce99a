#pragma once

#include "modulation/SG.h"

#include <vector>

/** Everything that presets hold, copied from the chain in no time, so that whoever has more of it can write it down. */
struct PresetContent
{
    struct Node
    {
        int slot = -1;         // its number in presets
        bool hasShape = false; // its element in the main view is one of the shape modes
        SG_Record props;
        std::vector<PAXE_SHAPE_Store> shapes;
    };
    std::vector<Node> nodes; // in the main view's order

    // For the host's state only.
    juce::String name;
    bool star = false;
    bool favourite = false;
    int grid_value = 0;

    /** Appends "Preset_Data" to "PRESET". `stateForm`: for the host, with the preset's name and marks. */
    void fill_XML_PAXE_PRESET (juce::XmlElement& root, int editorHeight, bool stateForm) const;
};
