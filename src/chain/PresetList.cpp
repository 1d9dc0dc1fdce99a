/*
 * Builds the selector's list from the cached presets in one pass: each becomes an entry in the
 * given order, and one that lies in a folder also goes into the pack named after it. Packs refer
 * to entries by position, so reordering `entries` afterwards would break them. The two searches
 * return such positions too.
 */
#include "chain/PresetList.h"

#include "chain/PresetFile.h"

#include <algorithm>

bool PRESET_PACK::blind_add_preset (const juce::String& pack, const juce::String& preset, int entry)
{
    if (! packName.equalsIgnoreCase (pack))
        return false;
    if (std::none_of (presetNames.begin(), presetNames.end(),
                      [&] (const Preset& known) { return known.name.equalsIgnoreCase (preset); }))
        presetNames.push_back ({ preset, entry });
    // True also when the name is known already and nothing was added: it means that the pack is
    // the right one, which ends the search in PresetList's constructor.
    return true;
}

PresetList::PresetList (const PresetInfos& presets, const juce::File& presetsFolder)
{
    for (const auto& preset : presets)
    {
        const juce::File file (preset.path);
        const auto place = presetFile::nameOf (file, presetsFolder);
        // In "Bass/Deep/Sub" the last slash is at 9, so the folder is "Bass/Deep/"; without a
        // slash the index is -1 and the folder comes out empty.
        Entry entry{ file, place.substring (0, place.lastIndexOfChar ('/') + 1), file.getFileNameWithoutExtension(),
                     preset.rank };

        // The first folder is the pack, however deep the file lies.
        if (const auto packName = entry.folder.upToFirstOccurrenceOf ("/", false, false); packName.isNotEmpty())
        {
            const auto add = [&, position = static_cast<int> (entries.size())] (PRESET_PACK& pack)
            { return pack.blind_add_preset (packName, entry.name, position); };
            if (std::none_of (packs.begin(), packs.end(), add))
                add (packs.emplace_back (PRESET_PACK{ packName, {} }));
        }
        entries.push_back (std::move (entry));
    }
}

int PresetList::find (const juce::File& file) const
{
    const auto found = std::find_if (entries.begin(), entries.end(), [&] (const Entry& e) { return e.file == file; });
    return found != entries.end() ? static_cast<int> (found - entries.begin()) : -1;
}

int PresetList::find (const juce::String& relativeName) const
{
    const auto wanted = relativeName.trimCharactersAtStart ("/");
    const auto found =
        std::find_if (entries.begin(), entries.end(), [&] (const Entry& e) { return e.relativeName() == wanted; });
    return found != entries.end() ? static_cast<int> (found - entries.begin()) : -1;
}
