/*
 * Gathers favourites into one folder and zips it, and unpacks such zips again. The export moves
 * files first, then packs whatever the folder holds, with the tags rewritten where they differ,
 * and reports the moves to the cache. The import checks the archive as a whole in its constructor;
 * after that, repeated calls of next() take the entries in small groups until it returns false.
 * Places decides for each preset whether it needs a new file, and under which number.
 */
#include "chain/PresetPacks.h"

#include "chain/PresetFile.h"
#include "chain/ZipEntry.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

#include <algorithm>
#include <map>
#include <set>

namespace presetPacks
{
namespace
{
const juce::String packMark{ "_PACK_" };
const juce::String ownPackMark{ "QOLT Calyth Pro_PACK_" };

juce::Array<juce::File> presetsIn (const juce::File& folder)
{
    // Sorted, so that the numbers given to equal names in an archive don't depend on the order in
    // which the disk lists its files.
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

/** "name", "name (2)", "name (3)" and so on. */
juce::File numbered (const juce::File& folder, const juce::String& name, int number)
{
    return childNamed (folder, (number > 1 ? name + " (" + juce::String (number) + ")" : name) + ".txt");
}

juce::File freeFile (const juce::File& folder, const juce::String& name)
{
    int number = 1;
    while (numbered (folder, name, number).exists())
        ++number;
    return numbered (folder, name, number);
}
} // namespace

juce::String cleanName (const juce::String& typed)
{
    // A full stop is not in the set, so "Vol. 2" leaves the filter as "Vol 2". Outer slashes and
    // spaces go before legalName, which may turn a slash into something else.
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
    const auto isFavourite = [] (const PresetInfo& preset) { return preset.rank[2] == '1'; };
    // Comes before anything is created or moved. A favourite that is in the folder already counts
    // twice, so the sum may be above the number packed.
    if (std::ranges::count_if (cache.presets, isFavourite) + presetsIn (folder).size() > mostZipEntries)
        return { ExportError::tooMany, {}, 0 };
    if (! folder.createDirectory())
        return { ExportError::noFolder, {}, 0 };

    Export result;
    for (const auto& preset : cache.presets)
    {
        if (! isFavourite (preset))
            continue;
        const juce::File source (preset.path);
        // Only a file directly in the folder stays put; a favourite from one of its sub-folders
        // moves up to the top.
        const auto inPlace = source.getParentDirectory() == folder;
        const auto destination = inPlace ? source : freeFile (folder, source.getFileNameWithoutExtension());
        if (movePresetFile (source, destination, packTag (source, name, destination.getFileNameWithoutExtension())))
            result.moves.emplace_back (source, destination);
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
            result.moves.emplace_back (file, file);
        }

        juce::MemoryBlock content;
        if (! file.loadFileAsData (content))
            continue;
        // A pack has no folders, so presets of the same name from sub-folders need another.
        auto storedName = presetName;
        // Case is ignored: with "Kick" stored, a "kick" goes in as "kick (2)".
        for (int number = 2; stored.contains (storedName, true); ++number)
            storedName = presetName + " (" + juce::String (number) + ")";
        stored.add (storedName);
        // The stream takes a copy, since `content` is gone after this turn while the zip is
        // written after the loop.
        zip.addEntry (new juce::MemoryInputStream (content, true), 9, storedName + ".txt",
                      file.getLastModificationTime());
    }
    // Waits until here because the first loop runs over the cache's own list. Comes before the zip
    // is written because the files have moved whether that succeeds or not.
    cache.movePresets (result.moves);

    juce::MemoryOutputStream archive;
    result.presets = stored.size();
    result.archive = target.getChildFile (legalName (deviceName + packMark + name) + ".zip");
    if (! zip.writeToStream (archive, nullptr)
        || ! replaceFileSafely (result.archive, archive.getData(), archive.getDataSize()))
        result.error = ExportError::archiveFailed;
    return result;
}

bool isPack (const juce::File& file) { return file.getFileNameWithoutExtension().containsIgnoreCase (ownPackMark); }

/** Where the presets of a pack go. Nobody's own preset has to make room for one; the same preset, whatever its marks,
    is where it belongs. Looks at each file once, however many presets share a name. */
class Unpacking::Places
{
public:
    explicit Places (juce::File target)
        : folder (std::move (target))
    {
    }

    /** A new file, which the caller writes; none when the preset is there. */
    std::optional<juce::File> find (const juce::String& name, const juce::String& text)
    {
        // Say Kick.txt exists with another sound: that sound is noted, `next` goes to 2, and if
        // "Kick (2).txt" is free it is returned and `next` becomes 3. A later "KICK" with the same
        // sound then gets no file. The new sound counts as known from here on, so the caller has
        // to write the file it is given.
        auto& known = names[name.toLowerCase()];
        auto file = numbered (folder, name, known.next);
        for (; file.exists(); file = numbered (folder, name, ++known.next))
            if (const auto content = readFile (file, presetFile::largestFile))
                known.sounds.insert (soundOf (textOf (*content)));
        if (! known.sounds.insert (soundOf (text)).second)
            return {};
        ++known.next;
        return file;
    }

private:
    struct Name
    {
        int next = 1; // the first number that may be free
        std::set<juce::int64> sounds;
    };

    static juce::int64 soundOf (const juce::String& text)
    {
        // Compares the packed text without its tag, so the same document zipped in another way
        // counts as another sound.
        return text.upToLastOccurrenceOf (":END", false, false).hashCode64();
    }

    const juce::File folder;
    std::map<juce::String, Name> names;
};

//======================================================================================================================

Unpacking::Unpacking (const juce::File& pack)
    : zip (archiveToOpen (pack))
{
    constexpr int emptyArchive = 22; // bytes; a larger one without entries was cut short
    result.name = legalName (pack.getFileNameWithoutExtension().replace (ownPackMark, {}));
    result.folder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().getChildFile (result.name);
    // The name is tested first, since an empty one would make the Presets folder itself the
    // target. The folder is created last, so that a refused pack leaves none behind.
    if (result.name.isEmpty())
        result.error = 2;
    else if (zip.getNumEntries() == 0 && pack.getSize() != emptyArchive)
        result.error = 3;
    else if (! isModest (zip))
        result.error = 4;
    else if (! result.folder.createDirectory())
        result.error = 2;
    places = std::make_unique<Places> (result.folder);
}

// Stands here because unique_ptr needs the full type of Places to delete it, and the header only
// declares it.
Unpacking::~Unpacking() = default;

bool Unpacking::next()
{
    constexpr int atOnce = 8; // some 50 ms on a slow disk
    // Skipped entries count as well: 20 entries take three calls, up to positions 8, 16 and 20,
    // and the third returns false. After an error nothing more is taken, but presets already
    // written stay.
    for (int i = 0; i < atOnce && result.error == 0 && position < zip.getNumEntries(); ++i)
        result.error = take (position++);
    return result.error == 0 && position < zip.getNumEntries();
}

int Unpacking::take (int entryNumber)
{
    const auto path = pathOf (*zip.getEntry (entryNumber));
    const auto fileName = path.substring (path.lastIndexOfChar ('/') + 1);
    const auto isText = fileName.endsWithIgnoreCase (".txt");
    const auto isReadable = path.isNotEmpty() && ! fileName.containsChar ('?'); // else the preset itself knows its name
    if (fileName.startsWith ("._") || path.containsIgnoreCase ("__MACOSX") || (isReadable && ! isText))
        return 0;

    const auto entry = readZipEntry (zip, entryNumber);
    if (isText && (! entry || entry->isEmpty()))
        return entry ? 4 : 3;
    const auto text = entry ? textOf (*entry) : juce::String();
    if (presetFile::parse (text).root == nullptr)
        return 0; // a word from the maker, for instance

    const auto tag = PresetTag::of (text);
    auto presetName = isReadable || ! tag ? legalName (fileName.dropLastCharacters (4)) : juce::String();
    if (presetName.isEmpty() && tag)
        presetName = legalName (tag->name.fromLastOccurrenceOf ("/", false, false));
    if (presetName.isEmpty())
        return 0;
    const auto place = places->find (presetName, text);
    // Writes the entry's own bytes, not the decoded text. `entry` is set here, since without it
    // the text would be empty and parse() would have failed. No place means that the preset is
    // there already; it still counts below.
    if (place && ! replaceFileSafely (*place, entry->getData(), entry->getSize()))
        return 5;
    ++result.presets;
    return 0;
}
} // namespace presetPacks
