#pragma once

#include <span>
#include <string_view>

/** The presets that come with the plug-in, each the whole text of its file. The build makes them from data/presets/. */
extern const std::span<const std::string_view> PRESET_BUNDLE_STRINGS;

// None of these is for the audio thread.

/** Writes those that are missing into the Presets folder, each into the folder that its tag names; what is there stays
    as it is. Returns how many could not be written. */
int Create_factory_presets_from_bundle (bool onlyInit);

/** Writes those again that a power cut has emptied. What the user deleted stays deleted. */
void mendFactoryPresets();

/** Whether to write them all: the Presets folder is missing, or the start that began with them was ended too soon or
    found the disk full. To be asked before anybody makes that folder. */
bool areFactoryPresetsDue();
