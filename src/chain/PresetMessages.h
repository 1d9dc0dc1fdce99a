#pragma once

#include "bus/CommandIds.h"
#include "bus/NamedMessage.h"
#include "chain/PresetPacks.h"

/** What the preset browser and the engine tell each other. */
namespace presetMessage
{
//======================================================================================================================
// Engine to editor

/** The preset that sounds, as it's shown. */
struct ShownPreset
{
    juce::String name{};
    bool isEdited = false, isFavourite = false;
};

/** Answers each choice, also when the old preset stays on. */
struct PresetIsOn
{
    static constexpr int id = command::presetIsOn;
    ShownPreset preset{};
    int choice = 0; // the last one that the engine has heard of
};

/** All that the browser shows: for a new window, and when the host restores its own preset. */
struct BrowserState
{
    static constexpr int id = command::browserState;
    ShownPreset preset{};
    bool showsHelp = false, showsSettings = false;
    int meterMode = 0;
    int lockMode = -1; // see SetLockMode
    bool learnsMidi = false;
};

struct PresetLoadFailed
{
    static constexpr int id = command::presetLoadFailed;
    int error = 0; // see PresetFile.cpp; 0: it is the sound of the host's project
};

struct PresetSaved
{
    static constexpr int id = command::presetSaved;
    juce::File file{};
};

struct PresetSaveFailed
{
    static constexpr int id = command::presetSaveFailed;
    juce::File file{};
};

/** The preset files changed: read them again. */
struct FactoryInstalled
{
    static constexpr int id = command::factoryInstalled;
    int failures = 0; // files that could not be written
};

struct PackImported
{
    static constexpr int id = command::packImported;
    presetPacks::Import result{};
};

//======================================================================================================================
// Editor to engine

/** The user's choice, loaded behind a fade. Answered by PresetIsOn. */
struct QueuePreset
{
    static constexpr int id = command::queuePreset;
    juce::File file{};
    int choice = 0; // counted by the window
};

/** At once, and only what a lock leaves free. */
struct LoadPresetPart
{
    static constexpr int id = command::loadPresetPart;
    juce::File file{};
    int lockMode = 0; // see SetLockMode
};

struct SavePreset
{
    static constexpr int id = command::savePreset;
    juce::File file{};
    bool isFavourite = false;
    bool isCopy = false; // for elsewhere: the present preset keeps its own file
};

/** The present preset's file lies elsewhere, or nowhere any more. */
struct PresetFileMoved
{
    static constexpr int id = command::presetFileMoved;
    juce::File file{};
};

struct ImportPack
{
    static constexpr int id = command::importPack;
    juce::File file{};
};

/** The browser's list, kept for the next window. */
struct KeepPresetList
{
    static constexpr int id = command::keepPresetList;
    PresetInfos presets{};
};

using SetPresetEdited = ValueMessage<command::setPresetEdited, bool>; // the window shows it already
using SetFavourite = ValueMessage<command::setFavourite, bool>;
using SetLockMode = ValueMessage<command::setLockMode, int>; // -1 none, 0 to 2 lock sets, 3 the user's locks

/** Until it ends, or the window closes, an edited preset is saved before another one replaces it. */
using SetAutoSaveSession = ValueMessage<command::setAutoSaveSession, bool>;
} // namespace presetMessage
