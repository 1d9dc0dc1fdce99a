#pragma once

#include <span>
#include <string_view>

/** The presets that come with the plug-in, each the whole text of its file. The build makes them from data/presets/. */
extern const std::span<const std::string_view> PRESET_BUNDLE_STRINGS;

/** Writes those that are missing into the Presets folder, each into the folder that its tag names; what is there stays
    as it is. Returns how many could not be written. Not for the audio thread. */
int Create_factory_presets_from_bundle (bool onlyInit);

/** Whether an earlier start was ended before all were there, or the disk was full: the next one goes on. */
bool areFactoryPresetsUnfinished();
