/*
 * Turns preset files into checked XML documents and back, and finds such files on disk. read()
 * loads a file, hands its text to parse() and adds file, name and favourite mark. parse() takes
 * off Base64, zip and binary XML one after another and stops at the first layer that fails, with
 * that layer's number; compose() puts the same layers on in reverse. findIn() and latestChange()
 * share one bounded walk through the folders.
 */
#include "chain/PresetFile.h"

#include "chain/ZipEntry.h"
#include "tables/SafeFile.h"
#include "tables/SafeXml.h"
#include "tables/UserFolders.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <filesystem>
#include <set>

namespace presetFile
{
namespace
{
// Why a preset can't be loaded. The user is told the number.
enum Error : int
{
    noEndMark = 2,
    noBase64 = 3,
    emptyArchive = 4,
    noFirstEntry = 5,
    entryDoesNotOpen = 6,
    nothingInEntry = 7,
    noDocument = 8,
    noPreset = 9,
    noFile = 10,
    tooShort = 11,
};

constexpr int shortestText = 10;

Document failure (Error error) { return { nullptr, error }; }

/** A folder and those below it, the near ones first. A link is followed once, and never to where it would meet itself
   or this folder again: "/" holds all there is. */
std::vector<juce::File> foldersFrom (const juce::File& top)
{
    constexpr size_t most = 500; // a link may lead to a whole disk
    const auto realPlace = [] (const juce::File& folder)
    {
        std::error_code error;
        const auto path = std::filesystem::canonical (folder.getFullPathName().toStdString(), error);
        return juce::File (path.string());
    };
    const auto start = realPlace (top);
    std::set<juce::File> followed;
    const auto leadsElsewhere = [&] (const juce::File& link)
    {
        const auto end = realPlace (link);
        // The insertion stands last, so that only links which pass the other tests are remembered.
        // From /a/Presets, a link to /a or to /a/Presets/X is refused, one to /b is followed, and
        // a second one to /b is not.
        return end != start && ! end.isAChildOf (start) && ! start.isAChildOf (end) && followed.insert (end).second;
    };

    std::vector folders{ top };
    // Goes by index because push_back may move the vector's elements during the loop; a folder
    // added here gets its own turn later.
    for (size_t i = 0; i < folders.size(); ++i)
        for (const auto& folder :
             folders[i].findChildFiles (juce::File::findDirectories | juce::File::ignoreHiddenFiles, false))
            if (folders.size() < most && (! folder.isSymbolicLink() || leadsElsewhere (folder)))
                folders.push_back (folder);
    return folders;
}
} // namespace

const juce::XmlElement* presetData (const juce::XmlElement* root)
{
    return root != nullptr && root->getTagName().equalsIgnoreCase ("PRESET") ? root->getFirstChildElement() : nullptr;
}

juce::Array<juce::File> findIn (const juce::File& folder, const juce::String& pattern)
{
    juce::Array<juce::File> files;
    for (const auto& place : foldersFrom (folder))
        place.findChildFiles (files, juce::File::findFiles | juce::File::ignoreHiddenFiles, false, pattern);
    files.removeIf ([] (const juce::File& file) { return ! isOrdinaryFile (file); });
    return files;
}

juce::Time latestChange (const juce::File& folder)
{
    // Asks the folders alone, not the files: a folder's own time moves when an entry comes or
    // goes, while a file rewritten in place leaves it as it was.
    juce::Time latest;
    for (const auto& place : foldersFrom (folder))
        latest = std::max (latest, place.getLastModificationTime());
    return latest;
}

Document read (const juce::File& file)
{
    if (! isOrdinaryFile (file))
        return failure (noFile);
    const auto content = readFile (file, largestFile);
    if (! content)
        return failure (noBase64);
    const auto text = textOf (*content);
    auto document = parse (text);
    // Filled in after a failed parse too, so that the number comes with the file it belongs to;
    // the two early returns above carry the number alone.
    document.file = file;
    document.name = nameOf (file, userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets());
    if (const auto tag = PresetTag::of (text))
        document.favourite = tag->isFavourite();
    return document;
}

juce::String nameOf (const juce::File& file, const juce::File& presetsFolder)
{
    const auto isThere = file.isAChildOf (presetsFolder);
    return (isThere ? file.getRelativePathFrom (presetsFolder).replaceCharacter ('\\', '/') : file.getFileName())
        .upToLastOccurrenceOf (".", false, false);
}

juce::File fileOf (const juce::String& name, const juce::File& presetsFolder)
{
    const auto place = placeIn (presetsFolder, name);
    // The extension is appended, not exchanged: a place called "Bass 1.5" gives "Bass 1.5.txt",
    // not "Bass 1.txt". If the place is the folder itself, appending would name a file beside the
    // folder, hence the fixed name inside it.
    return place == presetsFolder ? presetsFolder.getChildFile ("Untitled.txt")
                                  : place.getSiblingFile (place.getFileName() + ".txt");
}

Document parse (const juce::String& text)
{
    if (text.length() < shortestText)
        return failure (tooShort);
    if (! text.contains (":END"))
        return failure (noEndMark);

    const auto body = text.fromFirstOccurrenceOf (":", false, false).upToFirstOccurrenceOf (":", false, false);
    juce::MemoryOutputStream archive;
    if (! juce::Base64::convertFromBase64 (archive, body))
        return failure (noBase64);

    // The stream doesn't copy the bytes and the zip only refers to the stream, so both have to
    // outlive the zip; the order of declaration sees to that.
    juce::MemoryInputStream stream (archive.getData(), archive.getDataSize(), false);
    juce::ZipFile zip (stream);
    if (zip.getNumEntries() == 0)
        return failure (emptyArchive);
    if (zip.getEntry (0) == nullptr)
        return failure (noFirstEntry);
    const auto entry = readZipEntry (zip, 0);
    if (! entry)
        return failure (entryDoesNotOpen);
    if (entry->isEmpty())
        return failure (nothingInEntry);

    auto root = documentFromBinary (entry->getData(), entry->getSize());
    if (root == nullptr)
        return failure (noDocument);
    if (presetData (root.get()) == nullptr)
        return failure (noPreset);
    return { std::move (root), 0 };
}

juce::String compose (const juce::XmlElement& root, const juce::String& deviceName, const juce::String& name,
                      const PresetTag& tag)
{
    juce::MemoryBlock document;
    juce::AudioProcessor::copyXmlToBinary (root, document);

    juce::ZipFile::Builder zip;
    const juce::Time anyTime (2000, 0, 1, 0, 0); // so that the same preset gives the same file
    // The builder owns the stream and reads it in writeToStream. The stream only points into
    // `document`, which has to live until then.
    zip.addEntry (new juce::MemoryInputStream (document, false), 9, name + ".xml", anyTime);
    juce::MemoryOutputStream archive;
    zip.writeToStream (archive, nullptr);

    // parse() takes the Base64 from between the first two colons, so the device name must not
    // contain one.
    return deviceName + "_PRESET:" + juce::Base64::toBase64 (archive.getData(), archive.getDataSize()) + ":END"
           + tag.toString();
}
} // namespace presetFile
