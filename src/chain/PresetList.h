#pragma once

#include "chain/PresetCacheManager.h"

#include <vector>

/** The presets that share the first folder below the Presets folder. */
struct PRESET_PACK
{
    struct Preset
    {
        juce::String name; // of its file, without extension
        int entry = -1;    // in the list
    };

    juce::String packName;           // the folder's name
    std::vector<Preset> presetNames; // in the list's order

    /** Takes a preset when it belongs here; case doesn't matter. */
    bool blind_add_preset (const juce::String& pack, const juce::String& preset, int entry);
};

/** What the preset selector shows, made anew from the cache on every refresh. Message thread. */
struct PresetList
{
    struct Entry
    {
        juce::File file;
        juce::String folder; // below the Presets folder, with a "/" behind it; empty at its top
        juce::String name;   // of the file, without extension
        juce::String rank;

        /** Its place below the Presets folder, as presetFile::nameOf gives it. */
        juce::String relativeName() const { return folder + name; }

        /** The same with the rank behind it in brackets. */
        juce::String text() const { return relativeName() + "(" + rank + ")"; }
    };

    std::vector<Entry> entries;
    std::vector<PRESET_PACK> packs;

    PresetList() = default;
    PresetList (const PresetInfos&, const juce::File& presetsFolder);

    /** Positions in `entries`, -1: none. */
    int find (const juce::File&) const;
    int find (const juce::String& relativeName) const;
};
