#include "chain/PresetCacheManager.h"

#include "chain/PresetFile.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

#include <algorithm>

namespace
{
/** The order of the cache file: a name without a number counts as numbered 0. */
juce::String fileNameKey (const juce::File& file)
{
    const auto name = file.getFileNameWithoutExtension();
    return name.getLastCharacters (9).getTrailingIntValue() == 0 ? name + " 0" : name;
}

/** A list of objects has two levels; the framework's reader follows any number of them by recursion. It also takes
    apostrophes for quotes, which its writer never uses. */
bool isNested (std::string_view json)
{
    auto isQuoted = false;
    auto depth = 0;
    for (size_t i = 0; i < json.size(); ++i)
        switch (json[i])
        {
            case '\\': ++i; break;
            case '"': isQuoted = ! isQuoted; break;
            case '\'':
                if (! isQuoted)
                    return true;
                break;
            case '[':
            case '{':
                if (! isQuoted && ++depth > 2)
                    return true;
                break;
            case ']':
            case '}': depth -= ! isQuoted; break;
            default: break;
        }
    return false;
}
} // namespace

PresetInfo PresetInfo::fromVar (const juce::var& value)
{
    // JSON writes a rare letter as two halves, which the framework's reader leaves apart.
    const auto text = [&value] (const char* member) { return juce::String (value[member].toString().toUTF16()); };
    const auto rank = text ("rank");
    return { text ("name"), rank.length() == 3 ? rank : juce::String ("F00"), text ("path") };
}

juce::var PresetInfo::toVar() const
{
    auto* object = new juce::DynamicObject;
    juce::var value (object);
    object->setProperty ("name", name);
    object->setProperty ("rank", rank);
    object->setProperty ("path", path);
    return value;
}

PresetCacheManager::PresetCacheManager()
    : cacheFile (userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("presets_cache.json"))
    , presetsFolder (userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets())
{
}

bool PresetCacheManager::catchUp()
{
    // Presets are copied by hand as well, and a window may close before it hears of one that it saved.
    // A clock that was set back makes everything look older than the list.
    const auto written = cacheFile.getLastModificationTime();
    if (presetFile::latestChange (presetsFolder) >= written || written > juce::Time::getCurrentTime())
    {
        rebuildCacheFromDisk();
        return true;
    }
    return readOthersChanges();
}

bool PresetCacheManager::readOthersChanges()
{
    if (! cacheFile.existsAsFile() || cacheFile.getLastModificationTime() == lastSeen)
        return false;
    loadCache();
    return true;
}

void PresetCacheManager::loadCache()
{
    lastSeen = cacheFile.getLastModificationTime();
    constexpr size_t largestList = 16 * 1024 * 1024;
    const auto content = readFile (cacheFile, largestList);
    if (! content)
        return;
    const auto text = textOf (*content);
    if (isNested (text.toRawUTF8())) // not the bytes: they may be UTF-16
        return rebuildCacheFromDisk();
    const auto list = juce::JSON::parse (text);
    if (! list.isArray())
        return;
    presets.clear();
    for (const auto& entry : *list.getArray())
        presets.push_back (PresetInfo::fromVar (entry));
    sortPresetsByName();

    constexpr int longestPath = 4096; // of any system; the framework climbs each by recursion
    const auto isElsewhere = [folder = presetsFolder.getFullPathName()] (const PresetInfo& preset)
    { return ! preset.path.startsWith (folder) || preset.path.length() > longestPath; };
    if (std::ranges::any_of (presets, isElsewhere)) // the file came along from another computer
        rebuildCacheFromDisk();
}

void PresetCacheManager::saveCache()
{
    juce::Array<juce::var> list;
    for (const auto& preset : presets)
        list.add (preset.toVar());
    // A cache that can't be written is read anew from the preset files one day.
    replaceFileSafely (cacheFile, juce::JSON::toString (juce::var (std::move (list))));
    lastSeen = cacheFile.getLastModificationTime();
    sortPresetsByName();
    listChanged = true;
}

void PresetCacheManager::rebuildCacheFromDisk()
{
    struct Found
    {
        juce::String key;
        juce::File file;
    };
    std::vector<Found> found;
    juce::File init;
    for (const auto& file : presetFile::findIn (presetsFolder))
    {
        if (file == presetsFolder.getChildFile ("INIT.txt")) // "Init" beside it is the user's own
            init = file;
        else
            found.push_back ({ fileNameKey (file), file });
    }
    std::sort (found.begin(), found.end(),
               [] (const Found& a, const Found& b)
               {
                   const auto order = a.key.compareIgnoreCase (b.key);
                   return order != 0 ? order < 0 : a.file < b.file;
               });

    presets.clear();
    if (init != juce::File())
        presets.push_back (parsePresetMetadata (init));
    for (const auto& [key, file] : found)
        presets.push_back (parsePresetMetadata (file));
    saveCache();
}

void PresetCacheManager::addNewPreset (const juce::File& file)
{
    readOthersChanges();
    forget (file);
    presets.push_back (parsePresetMetadata (file));
    saveCache();
}

void PresetCacheManager::removePreset (const juce::File& file)
{
    readOthersChanges();
    const auto before = presets.size();
    forget (file);
    if (presets.size() != before)
        saveCache();
}

void PresetCacheManager::movePresets (std::span<const std::pair<juce::File, juce::File>> moves)
{
    if (moves.empty())
        return;
    readOthersChanges();
    for (const auto& [from, to] : moves)
    {
        forget (from);
        forget (to);
        presets.push_back (parsePresetMetadata (to));
    }
    saveCache();
}

void PresetCacheManager::sortPresetsByName()
{
    std::sort (presets.begin(), presets.end(),
               [] (const PresetInfo& a, const PresetInfo& b)
               {
                   const auto order = a.name.compareIgnoreCase (b.name);
                   return order != 0 ? order < 0 : a.path < b.path;
               });
}

PresetInfo PresetCacheManager::parsePresetMetadata (const juce::File& file)
{
    const auto tag = PresetTag::of (file);
    return tag ? PresetInfo{ tag->name, tag->rank, file.getFullPathName() }
               : PresetInfo{ "Unknown", "F00", file.getFullPathName() };
}

void PresetCacheManager::forget (const juce::File& file)
{
    std::erase_if (presets, [path = file.getFullPathName()] (const PresetInfo& p) { return p.path == path; });
}
