#pragma once

#include "editor/presets/PresetNavigator.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The menu of all presets, by section and pack, and of what else one does with them. Message thread.

    A preset's item is PresetNavigator::menuCode + 1. These are the others: */
namespace presetMenu
{
enum Item : int
{
    autoSave = 99998,
    exportPack = 99999,
    videoPage = 20000001,
    importPacks = 20000003,
    reveal = 20000005,
    letters = 20000010,
    midiDefault = 20000013
};

/** `withExtras` adds what is for those who look for it: packs and sessions. */
void fill (juce::PopupMenu&, const PresetNavigator&, bool withExtras);

/** Switches between one long list of all presets and one for each letter. */
void toggleLetters (const PresetNavigator&);

/** Shows the user where the presets are. */
void revealFolder();

/** Whether the present MIDI map is to be the default of new instances, from now on. */
void toggleMidiDefault();
} // namespace presetMenu
