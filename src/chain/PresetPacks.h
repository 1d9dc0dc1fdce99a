#pragma once

#include "chain/PresetCacheManager.h"

#include <memory>

/** Packs: the presets of one folder, passed on as a zip. The dialogs are the browser's. */
namespace presetPacks
{
/** A typed pack name as it is used: what a pack may not hold is taken out, what no file name may hold becomes "-".
    Empty: there is nothing left to name a pack with. */
juce::String cleanName (const juce::String& typed);

enum class ExportError
{
    none,
    noName,
    tooMany,       // for one pack; nothing has changed
    noFolder,      // the pack's folder can't be created
    notAllMoved,   // some favourites stayed where they were; the others are packed
    archiveFailed, // the presets are in the pack, but the zip could not be written
};

struct Export
{
    ExportError error = ExportError::none;
    juce::File archive;
    int presets = 0;                                        // in the archive
    std::vector<std::pair<juce::File, juce::File>> moves{}; // into the pack; what was there already stays in its place
};

/** Moves all favourites into the pack's folder, where they are favourites no more, and writes everything in that folder
    to deviceName + "_PACK_" + name + ".zip" in `target`. The cache follows each move. Message thread. */
Export exportFavourites (PresetCacheManager&, const juce::String& name, const juce::String& deviceName,
                         const juce::File& target);

/** Whether the file's name says that it is a pack. */
bool isPack (const juce::File&);

struct Import
{
    int error = 0; // 2 no folder, 3 no stream, 4 nothing to read or too much, 5 not written
    int presets = 0;
    juce::String name;
    juce::File folder;
};

/** Unpacks the presets of a pack into its folder, where nothing is replaced. A large one takes seconds, so that it is
    done in parts: the engine's worker has presets to load between them. */
class Unpacking
{
public:
    explicit Unpacking (const juce::File& pack);
    ~Unpacking();

    /** Takes the next few files. False: it is over. */
    bool next();

    Import result;

private:
    class Places;
    int take (int entryNumber); // returns an error of Import

    juce::ZipFile zip;
    std::unique_ptr<Places> places;
    int position = 0;
};
} // namespace presetPacks
