/*
 * Sorts a dragged file into update, pack, preset or MIDI file by its name, and for a preset by its
 * first words too, then acts on the drop. Hovering, entering and dropping each run the recognition
 * afresh, so no result is kept between them. Packs and presets go to the browser; an update is
 * unpacked here into the Updates folder, and a notice tells how it ended.
 */
#include "editor/FileDrops.h"

#include "chain/ZipEntry.h"
#include "editor/PAXE_GUI_MAIN.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

namespace
{
constexpr int shortestName = 2;

/** What stands between the two ends of a text; empty when it has other ends. */
juce::String between (const juce::String& text, const juce::String& start, const char* end)
{
    return text.startsWith (start) && text.endsWith (end)
               ? text.substring (start.length()).upToLastOccurrenceOf (end, false, false)
               : juce::String();
}

/** Whether a file begins as this device's presets do. Any text may be dragged by, however long, so only its first words
    are read. */
bool isPresetOf (const juce::File& file, const juce::String& device)
{
    constexpr int firstWords = 4096;
    juce::FileInputStream in (file);
    juce::MemoryBlock start;
    // Without the marker, upToFirstOccurrenceOf returns the whole text, which then matches only if
    // it is nothing but the device name.
    return in.openedOk() && in.readIntoMemoryBlock (start, firstWords) > 0
           && textOf (start).upToFirstOccurrenceOf ("_PRESET:", false, false) == device;
}

/** Unpacks an update, unless one of its files is damaged, a link, or meant for another folder. */
bool unpack (const juce::File& archive, const juce::File& folder)
{
    juce::ZipFile zip (archiveToOpen (archive));
    if (! isModest (zip))
        return false;
    // The entries are all read and checked in memory before the first is written, so a damaged one
    // leaves the folder as it was.
    std::vector<std::pair<juce::File, juce::MemoryBlock>> files;
    for (int i = 0; i < zip.getNumEntries(); ++i)
    {
        const auto& entry = *zip.getEntry (i);
        const auto path = pathOf (entry);
        if (path.endsWithChar ('/'))
            continue; // a folder: it comes with its files
        const auto file = placeIn (folder, path);
        auto content = readZipEntry (zip, i);
        // The size check catches content that came out shorter or longer than the archive's
        // directory says.
        if (path.isEmpty() || file != childNamed (folder, path) || entry.isSymbolicLink || ! content
            || static_cast<juce::int64> (content->getSize()) != entry.uncompressedSize)
            return false;
        files.emplace_back (file, std::move (*content));
    }
    // An archive that holds only folders counts as a failure, and all_of stops at the first file
    // that can't be written.
    return ! files.empty()
           && std::ranges::all_of (
               files, [] (const auto& f)
               { return replaceFileSafely (f.first, f.second.getData(), f.second.getSize(), Wait::no); });
}
} // namespace

FileDrops::Item FileDrops::recognise (const juce::StringArray& paths) const
{
    Item item;
    if (paths.size() != 1 || ! juce::File::isAbsolutePath (paths[0]))
        return item;
    item.file = juce::File (paths[0]);
    if (! isOrdinaryFile (item.file))
        return item;

    const auto name = item.file.getFileName();
    // Numbers from 101 to 199 pass: a name ending in UPDATE_150.zip gives 150, while
    // UPDATE_100.zip is no update.
    if (const auto number = between (name, "QOLT Calyth Pro_UPDATE_", ".zip").getIntValue();
        number > 100 && number < 200)
        item.update = number;
    else if (const auto pack = between (name, "QOLT Calyth Pro_PACK_", ".zip"); pack.length() >= shortestName)
        item.pack = pack;
    else if (const auto preset = between (name, {}, ".txt"); preset.length() >= shortestName)
    {
        // Shift insists.
        if (juce::ModifierKeys::getCurrentModifiersRealtime().isShiftDown()
            || isPresetOf (item.file, main.getBrowser().getDeviceName()))
            item.preset = preset;
    }
    else
        item.isMidi = name.endsWith (".mid");
    return item;
}

bool FileDrops::isInterested (const juce::StringArray& paths) const { return recognise (paths).isWanted(); }

void FileDrops::enter (const juce::StringArray& paths)
{
    const auto item = recognise (paths);
    main.setDropHint (item.update, item.pack, item.preset);
}

void FileDrops::leave() { main.setDropHint (-1, {}, {}); }

void FileDrops::drop (const juce::StringArray& paths)
{
    leave();
    // Shift is read again here, so for a preset the state of the key at the drop counts, not the
    // one while hovering.
    const auto item = recognise (paths);
    if (item.update >= 0)
        installUpdate (item.file);
    else if (item.pack.isNotEmpty())
        main.getBrowser().importPack (item.file);
    else if (item.preset.isNotEmpty())
        main.getBrowser().importPreset (item.file);
}

void FileDrops::installUpdate (const juce::File& archive)
{
    const auto folder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Updates();
    if (! folder.isDirectory() || ! unpack (archive, folder))
        return dialogs.notice (
            juce::translate ("Couldn't Install update"),
            juce::translate ("Update couldn't be Installed (could not write file), Please check your "
                             "permissions."));

    juce::String text;
    // QOLT Calyth Pro_UPDATE_150.zip may bring QOLT Calyth Pro_UPDATE_150_ReadMe.txt. Its text is
    // shown once and the file removed; without it the notice has only its title.
    const auto readme = folder.getChildFile (archive.getFileNameWithoutExtension() + "_ReadMe.txt");
    if (readme.existsAsFile())
    {
        text = readme.loadFileAsString()
               + juce::translate ("\n\nPlease save and reload your project to apply changes.\n\n");
        readme.deleteFile();
    }
    dialogs.notice (juce::translate ("New update Successfully installed"), text);
}
