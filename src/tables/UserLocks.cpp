#include "tables/UserLocks.h"

#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

#include <algorithm>
#include <atomic>
#include <mutex>

namespace
{
juce::File lockFile() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("userlock.txt"); }

/** For the audio thread. One file, one memory of it, however many instances there are. */
std::array<std::atomic<bool>, std::tuple_size_v<UserLocks>> lastKnown{};

/** Keeps the memory in step with the file when one instance reads it while another writes it. */
std::recursive_mutex fileMutex;

void remember (const UserLocks& locks)
{
    for (size_t i = 0; i < locks.size(); ++i)
        lastKnown[i].store (locks[i], std::memory_order_relaxed);
}
} // namespace

UserLocks _QOLT_get_all_lock_user()
{
    const std::scoped_lock lock (fileMutex);
    UserLocks locks;
    const auto file = lockFile();
    if (! isOrdinaryFile (file))
    {
        locks.fill (true);
        _QOLT_set_all_lock_user (locks);
        return locks;
    }
    const auto text = readText (file).toStdString();
    for (size_t i = 0; i < locks.size(); ++i)
        locks[i] = i < text.size() && text[i] == '1';
    remember (locks);
    return locks;
}

bool _QOLT_set_all_lock_user (const UserLocks& locks)
{
    const std::scoped_lock lock (fileMutex);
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
