#pragma once

#include <juce_core/juce_core.h>
#include <span>
#include <utility>
#include <vector>

/** One preset of the browser's list. */
struct PresetInfo
{
    juce::String name; // as its tag gives it, with the folder and "/" in front
    juce::String rank; // see PresetTag; "F00" for a file without a tag
    juce::String path; // the full path of its ".txt"

    static PresetInfo fromVar (const juce::var&);
    juce::var toVar() const;
};

using PresetInfos = std::vector<PresetInfo>;

/** The list of all presets, kept in "presets_cache.json" so that opening the window reads one file instead of all.
    Owned by the preset browser. Message thread. Always sorted by name in memory. */
class PresetCacheManager
{
public:
    /** Reads nothing yet. */
    PresetCacheManager();

    /** Looks whether other instances or the user changed anything since. True: the list was read again. */
    bool catchUp();

    void loadCache();
    void saveCache();
    void rebuildCacheFromDisk();

    /** A preset file appeared, or changed: its entry is read again. */
    void addNewPreset (const juce::File&);
    void removePreset (const juce::File&);

    /** Preset files moved, each from the first to the second place. */
    void movePresets (std::span<const std::pair<juce::File, juce::File>> moves);

    void sortPresetsByName();

    static PresetInfo parsePresetMetadata (const juce::File&);

    bool listChanged = false; // written to disk, but not yet handed to the engine
    const juce::File cacheFile;
    const juce::File presetsFolder;
    PresetInfos presets;

private:
    bool readOthersChanges();
    void forget (const juce::File&);

    juce::Time lastSeen; // the file's time when it was read or written last
};
