/*
 * Keeps each preference in a small text file of its own, named by its row in the table. Switches
 * are stored as ON or OFF, whereas the export folder is stored as a path and counts as on when
 * that differs from the desktop.
 */
#include "tables/Preferences.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

namespace preference
{
namespace
{
juce::File fileOf (const juce::File& folder, int index)
{
    // The index is not checked here; callers do that first.
    const auto name = rows[static_cast<size_t> (index)].file;
    return folder.getChildFile (juce::String::fromUTF8 (name.data(), static_cast<int> (name.size())));
}

juce::String desktop() { return juce::File::getSpecialLocation (juce::File::userDesktopDirectory).getFullPathName(); }

/** Only an absolute path can name a folder; the framework asserts on any other. */
bool isFolder (const juce::String& path)
{
    return juce::File::isAbsolutePath (path) && juce::File (path).isDirectory();
}
} // namespace

bool read (const juce::File& preferencesFolder, int index)
{
    if (! juce::isPositiveAndBelow (index, count))
        return false;
    const auto file = fileOf (preferencesFolder, index);
    // Without an ordinary file, the row's default applies.
    if (! isOrdinaryFile (file))
        return rows[static_cast<size_t> (index)].startsOn;
    const auto text = readText (file);
    // Anything but exactly ON reads as off, even lower case.
    return index == exportFolder ? ! text.equalsIgnoreCase (desktop()) : text == "ON";
}

bool write (const juce::File& preferencesFolder, int index, bool value, const juce::String& folder)
{
    if (! juce::isPositiveAndBelow (index, count))
        return false;
    juce::String text (value ? "ON" : "OFF");
    if (index == exportFolder)
    {
        // For this entry the caller's value is ignored: a usable folder decides, and otherwise the
        // desktop is stored.
        value = isFolder (folder);
        text = value ? folder : desktop();
    }

    const auto file = fileOf (preferencesFolder, index);
    if (file.isDirectory())
        return value;

    replaceFileSafely (file, text);
    return value;
}
} // namespace preference

juce::String _get_QOLT_Preference_text (int index)
{
    if (index != preference::exportFolder)
        return {};
    const auto file = preference::fileOf (userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences(), index);
    const auto text = readText (file);
    // Checked again on reading, as the folder may have vanished since it was stored.
    return preference::isFolder (text) ? text : preference::desktop();
}
