#include "tables/UserLocks.h"

#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

#include <algorithm>
#include <atomic>

namespace
{
juce::File lockFile() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("userlock.txt"); }

/** For the audio thread. One file, one memory of it, however many instances there are. */
std::array<std::atomic<bool>, std::tuple_size_v<UserLocks>> lastKnown{};

void remember (const UserLocks& locks)
{
    for (size_t i = 0; i < locks.size(); ++i)
        lastKnown[i].store (locks[i], std::memory_order_relaxed);
}
} // namespace

UserLocks _QOLT_get_all_lock_user()
{
    UserLocks locks;
    const auto file = lockFile();
    if (! file.existsAsFile())
    {
        locks.fill (true);
        _QOLT_set_all_lock_user (locks);
        return locks;
    }
    const auto text = file.loadFileAsString().toStdString();
    for (size_t i = 0; i < locks.size(); ++i)
        locks[i] = i < text.size() && text[i] == '1';
    remember (locks);
    return locks;
}

bool _QOLT_set_all_lock_user (const UserLocks& locks)
{
    remember (locks);
    juce::String text;
    text.preallocateBytes (locks.size());
    for (const auto locked : locks)
        text << (locked ? '1' : '0');
    return replaceFileSafely (lockFile(), text);
}

bool isLockedByUser (int position)
{
    return juce::isPositiveAndBelow (position, static_cast<int> (lastKnown.size()))
           && lastKnown[static_cast<size_t> (position)].load (std::memory_order_relaxed);
}
