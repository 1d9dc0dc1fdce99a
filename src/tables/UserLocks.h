#pragma once

#include <array>
#include <juce_core/juce_core.h>

/** The controls that the user keeps safe from presets: one flag for each position of the main view's list. Kept in
    "userlock.txt" in the Preferences folder, shared by all instances. */
using UserLocks = std::array<bool, 256>;

/** Without a file everything is locked, and the file is made. Not for the audio thread. */
UserLocks _QOLT_get_all_lock_user();

/** False: the file could not be written and is as it was. */
bool _QOLT_set_all_lock_user (const UserLocks&);

/** The same for one position without a look at the file: as it was last read or written here. Any thread. */
bool isLockedByUser (int position);
