#include "chain/PresetPacks.h"

#include "chain/PresetFile.h"
#include "chain/ZipEntry.h"
#include "tables/SafeFile.h"

namespace presetPacks
{
namespace
{
const juce::String packMark{ "_PACK_" };
const juce::String ownPackMark{ "QOLT Calyth Pro_PACK_" };

/** A name that stands for one file in one folder on every system, whatever was asked for. */
juce::String legalName (juce::String name)
{
    for (int c = 1; c < 32; ++c)
        name = name.removeCharacters (juce::String::charToString (static_cast<juce::juce_wchar> (c)));
    name = name.replaceCharacters ("/\\:*?\"<>|", "---------");
    return name.trim().trimCharactersAtStart ("~ ").trimCharactersAtEnd (". ");
}

juce::Array<juce::File> presetsIn (const juce::File& folder)
{
    auto files = presetFile::findIn (folder);
    files.sort();
    return files;
}

/** The tag of a preset in a pack: neither the user's nor a favourite. */
PresetTag packTag (const juce::File& source, const juce::String& pack, const juce::String& name)
{
    const auto old = PresetTag::of (source);
    return { pack + "/" + name, PresetTag::rankWith (old ? old->rank : juce::String(), false, false) };
}

/** The first of "name", "name (2)", "name (3)" and so on that isn't taken. */
template <typename IsTaken>
juce::File freeFile (const juce::File& folder, const juce::String& name, IsTaken isTaken)
{
    auto file = childNamed (folder, name + ".txt");
    for (int number = 2; isTaken (file); ++number)
        file = childNamed (folder, name + " (" + juce::String (number) + ").txt");
    return file;
}

/** Where a preset from a pack goes. Nobody's own preset has to make room for it; the same preset, whatever its marks,
    is where it belongs. */
juce::File placeFor (const juce::String& text, const juce::File& folder, const juce::String& name)
{
    const auto sound = [] (const juce::String& preset) { return preset.upToLastOccurrenceOf (":END", false, false); };
    return freeFile (folder, name,
                     [&] (const juce::File& file)
                     { return file.exists() && sound (file.loadFileAsString()) != sound (text); });
}
} // namespace

juce::String cleanName (const juce::String& typed)
{
    return legalName (typed
                          .retainCharacters (" abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789"
                                             ",?;:/+=*-()_&'$%#\"")
                          .trimCharactersAtStart (" /")
                          .trimCharactersAtEnd (" /"));
}

Export exportFavourites (PresetCacheManager& cache, const juce::String& typedName, const juce::String& deviceName,
                         const juce::File& target)
{
    const auto name = cleanName (typedName);
    if (name.isEmpty())
        return { ExportError::noName, {}, 0 };
    const auto folder = cache.presetsFolder.getChildFile (name);
    if (! folder.createDirectory())
        return { ExportError::noFolder, {}, 0 };

    Export result;
    std::vector<std::pair<juce::File, juce::File>> moves;
    for (const auto& preset : cache.presets)
    {
        if (preset.rank[2] != '1')
            continue;
        const juce::File source (preset.path);
        const auto inPlace = source.getParentDirectory() == folder;
        const auto destination = inPlace ? source
                                         : freeFile (folder, source.getFileNameWithoutExtension(),
                                                     [] (const juce::File& file) { return file.exists(); });
        if (movePresetFile (source, destination, packTag (source, name, destination.getFileNameWithoutExtension())))
            moves.emplace_back (source, destination);
        else
            result.error = ExportError::notAllMoved;
    }

    juce::ZipFile::Builder zip;
    juce::StringArray stored;
    for (const auto& file : presetsIn (folder))
    {
        const auto presetName = file.getFileNameWithoutExtension();
        const auto tag = packTag (file, name, presetName);
        const auto old = PresetTag::of (file);
        if (! old || old->toString() != tag.toString())
        {
            if (! movePresetFile (file, file, tag))
                continue; // no preset, or not ours to write
            moves.emplace_back (file, file);
        }

        juce::MemoryBlock content;
        if (! file.loadFileAsData (content))
            continue;
        // A pack has no folders, so presets of the same name from sub-folders need another.
        auto storedName = presetName;
        for (int number = 2; stored.contains (storedName, true); ++number)
            storedName = presetName + " (" + juce::String (number) + ")";
        stored.add (storedName);
        zip.addEntry (new juce::MemoryInputStream (content, true), 9, storedName + ".txt",
                      file.getLastModificationTime());
    }
    cache.movePresets (moves);

    juce::MemoryOutputStream archive;
    result.presets = stored.size();
    result.archive = target.getChildFile (legalName (deviceName + packMark + name) + ".zip");
    target.createDirectory(); // not everybody has a desktop
    if (! zip.writeToStream (archive, nullptr)
        || ! replaceFileSafely (result.archive, archive.getData(), archive.getDataSize()))
        result.error = ExportError::archiveFailed;
    return result;
}

bool isPack (const juce::File& file) { return file.getFileNameWithoutExtension().containsIgnoreCase (ownPackMark); }

Import importPack (PresetCacheManager& cache, const juce::File& file)
{
    Import result;
    result.name = legalName (file.getFileNameWithoutExtension().replace (ownPackMark, {}));
    result.folder = cache.presetsFolder.getChildFile (result.name);
    const auto failed = [&result] (int error)
    {
        result.error = error;
        return result;
    };
    if (result.name.isEmpty() || ! result.folder.createDirectory())
        return failed (2);

    juce::ZipFile zip (file);
    constexpr int emptyArchive = 22; // bytes; a larger one without entries was cut short
    if (zip.getNumEntries() == 0 && file.getSize() > emptyArchive)
        return failed (3);
    for (int i = 0; i < zip.getNumEntries(); ++i)
    {
        const auto path = zip.getEntry (i)->filename;
        const auto fileName = path.substring (path.lastIndexOfAnyOf ("/\\") + 1);
        const auto isText = fileName.endsWithIgnoreCase (".txt");
        // Some programs write letters in a code page that can't be made out. The preset itself knows its name.
        const auto isReadable =
            path.isNotEmpty() && static_cast<size_t> (fileName.length()) == fileName.getNumBytesAsUTF8();
        if (fileName.startsWith ("._") || path.containsIgnoreCase ("__MACOSX") || (isReadable && ! isText))
            continue;

        const auto entry = readZipEntry (zip, i);
        const auto text = entry ? entry->toString() : juce::String();
        const auto tag = PresetTag::of (text);
        if (! isText && ! tag)
            continue;
        if (! entry)
            return failed (3);
        if (entry->isEmpty())
            return failed (4);

        auto presetName = isReadable || ! tag ? legalName (fileName.dropLastCharacters (4)) : juce::String();
        if (presetName.isEmpty() && tag)
            presetName = legalName (tag->name.fromLastOccurrenceOf ("/", false, false));
        if (presetName.isEmpty())
            continue;
        const auto place = placeFor (text, result.folder, presetName);
        if (! place.exists() && ! replaceFileSafely (place, entry->getData(), entry->getSize()))
            return failed (5);
        ++result.presets;
    }
    cache.rebuildCacheFromDisk();
    return result;
}
} // namespace presetPacks
