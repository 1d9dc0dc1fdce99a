#include "chain/FactoryPresets.h"

#include "chain/PresetTag.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

namespace
{
/** There from the first preset to the last. */
juce::File unfinishedMark()
{
    return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("installing.txt");
}
} // namespace

bool areFactoryPresetsUnfinished() { return unfinishedMark().exists(); }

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
        const auto text = juce::String::fromUTF8 (preset.data(), static_cast<int> (preset.size()));
        const auto tag = PresetTag::of (text);
        if (! tag)
            continue;
        const auto file = folder.getChildFile (tag->name + ".txt");
        if (file.getSize() > 0) // a power cut leaves empty ones
            continue;
        // The first preset that the user picks waits for all of these.
        if (! file.getParentDirectory().createDirectory() || ! replaceFileSafely (file, text, Wait::no))
            ++failures;
    }
    if (! onlyInit && failures == 0)
        unfinishedMark().deleteFile();
    return failures;
}
