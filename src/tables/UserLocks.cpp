#include "tables/UserLocks.h"

#include "tables/UserFolders.h"

#include <algorithm>

namespace
{
juce::File lockFile() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("userlock.txt"); }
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
    return locks;
}

bool _QOLT_set_all_lock_user (const UserLocks& locks)
{
    juce::String text;
    text.preallocateBytes (locks.size());
    for (const auto locked : locks)
        text << (locked ? '1' : '0');
    return lockFile().replaceWithText (text, false, false, nullptr);
}
