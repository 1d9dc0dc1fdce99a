#include "chain/FactoryPresets.h"

#include "chain/PresetTag.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

namespace
{
/** There from before the first preset until all are written. */
juce::File unfinishedMark()
{
    return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("installing.txt");
}

/** The file that a preset's tag names. */
juce::File placeOf (std::string_view preset, const juce::File& folder)
{
    const auto end = preset.substr (preset.rfind (":END"));
    const auto tag = PresetTag::of (juce::String::fromUTF8 (end.data(), static_cast<int> (end.size())));
    return folder.getChildFile (tag->name + ".txt");
}

/** Without waiting for the disk: they are many, and the first preset that the user picks waits for them. */
bool write (const juce::File& file, std::string_view preset)
{
    return replaceFileSafely (file, preset.data(), preset.size(), Wait::no);
}
} // namespace

int Create_factory_presets_from_bundle (bool onlyInit)
{
    if (! onlyInit)
        unfinishedMark().create();
    const auto folder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets();
    int failures = 0;
    for (const auto preset : PRESET_BUNDLE_STRINGS)
    {
        if (onlyInit && ! preset.ends_with (":ENDINIT(A00)")) // each new instance asks, so it must be quick
            continue;
        if (const auto file = placeOf (preset, folder); file.getSize() == 0 && ! write (file, preset))
            ++failures;
    }
    if (! onlyInit && failures == 0)
        unfinishedMark().deleteFile();
    return failures;
}

void mendFactoryPresets()
{
    const auto folder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets();
    for (const auto preset : PRESET_BUNDLE_STRINGS)
        if (const auto file = placeOf (preset, folder); file.getSize() == 0 && file.existsAsFile())
            write (file, preset);
}

bool areFactoryPresetsDue()
{
    const auto mark = unfinishedMark();
    if (! userFolders::_get_path_QOLT_CURRENT_PLUGIN().getChildFile ("Presets").isDirectory())
        mark.create();
    return mark.exists();
}
