#pragma once

#include <array>
#include <juce_core/juce_core.h>

/** The controls that the user keeps safe from presets: one flag for each position of the main view's list. Kept in
    "userlock.txt" in the Preferences folder, shared by all instances. Not for the audio thread, except while a preset is
    read behind its fade. */
using UserLocks = std::array<bool, 256>;

/** Without a file everything is locked, and the file is made. */
UserLocks _QOLT_get_all_lock_user();

/** False: the file could not be written and is as it was. */
bool _QOLT_set_all_lock_user (const UserLocks&);
