#pragma once

#include "chain/PresetFile.h"
#include <vector>

/** The presets that notes and program changes on MIDI channel 2 load: files in the Presets folder named "=C#3 Name.txt"
    (note 61) or "=25 Name.txt" (program 25). Read ahead, so that a note only has to apply one. Owned by the processor;
    the engine's thread. */
class MidiPresetTable
{
public:
    static constexpr size_t maxPresets = 64;

    struct Row
    {
        juce::File file;
        int note = -1; // at most one of the two is set, 0 to 127
        int program = -1;
        presetFile::Document preset{};
    };

    /** Reads the folder and its subfolders; not for the audio thread. Of more than maxPresets files the first found
        count. */
    void ACTIVATOR_STORE_ALL_TEXTS (const juce::File& presetsFolder);

    /** In the order found; several may share a key. */
    const std::vector<Row>& rows() const noexcept { return presets; }

private:
    std::vector<Row> presets;
};
