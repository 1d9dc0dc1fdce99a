/*
 * Tests presets on disk at three levels: the text of one preset, composed and parsed back; the
 * cache, a list that mirrors the presets folder; and packs, zip files that carry presets from one
 * folder to another. Each test starts from a wiped home, so what it finds there it has put there
 * itself. Disk and cache change separately: a saved file is unknown to the cache until a rebuild,
 * a catch-up or a call for that one file. Where a second cache object loads the list, it shows
 * what was really written rather than what the first one holds in memory. All tests share the one
 * home, so two of them must not run at the same time.
 */
#include "chain/PresetFile.h"
#include "chain/PresetList.h"
#include "chain/PresetPacks.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"
#include "tests/CpuTime.h"
#include "tests/FullDisk.h"

#include <gtest/gtest.h>
#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
// The heads of preset files and the names of packs begin with this. Several tests spell it out in
// their expected texts, so a change here has to be made there too.
const juce::String device{ "QOLT Calyth Pro" };

// The smallest document that parse() accepts, since a root without a child is error 9. The value
// lets a test tell which preset came back.
juce::XmlElement document (int value)
{
    juce::XmlElement root ("PRESET");
    root.createNewChildElement ("Preset_Data")->setAttribute ("value", value);
    return root;
}

/** A preset file around any archive entry. */
juce::String fileAround (const void* entry, size_t size, int level = 9)
{
    juce::ZipFile::Builder zip;
    // The builder owns the stream and reads it only in writeToStream(). The stream keeps a copy of
    // its own, so the caller's buffer needn't last.
    zip.addEntry (new juce::MemoryInputStream (entry, size, true), level, "x.xml", {});
    juce::MemoryOutputStream archive;
    zip.writeToStream (archive, nullptr);
    // Colons split the text into head, Base64 and tag. The tag here gives the name x and the rank
    // A00.
    return device + "_PRESET:" + juce::Base64::toBase64 (archive.getData(), archive.getDataSize()) + ":ENDx(A00)";
}

// Puts a number and a length before the XML, then hands the bytes to the overload above. The
// length leaves out the zero that writeString() adds: "PRESET" makes 4 + 4 + 6 + 1 = 15 bytes and
// the length says 6.
juce::String fileAround (const juce::String& xml)
{
    juce::MemoryOutputStream binary;
    binary.writeInt (0x21324356);
    binary.writeInt (static_cast<int> (xml.getNumBytesAsUTF8()));
    binary.writeString (xml);
    return fileAround (binary.getData(), binary.getDataSize());
}

// Runs an import to its end in one go. The result is read only after next() has returned false,
// when no step is left.
presetPacks::Import unpack (const juce::File& file)
{
    presetPacks::Unpacking pack (file);
    while (pack.next())
    {
    }
    return pack.result;
}

/** An empty home with a cache. */
struct PresetFiles : testing::Test
{
    PresetFiles()
    {
        // Wiped before the cache is made, so that it can't pick up what an earlier or aborted test
        // left. Nothing tidies up afterwards.
        userFolders::_get_path_QOLT().deleteRecursively();
        cache = std::make_unique<PresetCacheManager>();
    }

    juce::File folder() const { return cache->presetsFolder; }

    // Writes the file only; the cache isn't told. The tag gets the whole path but the preset's own
    // name is just the last part: "Pack/Lead" goes to Pack/Lead.txt under the name "Lead". The
    // default rank A10 is a user's preset that is no favourite.
    juce::File save (const juce::String& path, const juce::String& rank = "A10", int value = 0) const
    {
        const auto file = folder().getChildFile (path + ".txt");
        file.getParentDirectory().createDirectory();
        EXPECT_TRUE (replaceFileSafely (
            file, presetFile::compose (document (value), device, file.getFileNameWithoutExtension(), { path, rank })));
        return file;
    }

    // Reads the names from the list on disk, in the order they stand there, and not from
    // cache->presets, which is sorted differently. A file that holds no array gives no names.
    juce::StringArray namesInFile() const
    {
        juce::StringArray names;
        const auto list = juce::JSON::parse (cache->cacheFile);
        for (int i = 0; i < list.size(); ++i)
            names.add (list[i]["name"]);
        return names;
    }

    // A pointer, because the cache may only be made once the constructor has wiped the home.
    std::unique_ptr<PresetCacheManager> cache;
};
} // namespace

TEST_F (PresetFiles, AnyNameComesBack)
{
    // Several of these look like the format's own marks: a colon, END, a rank in brackets. The
    // escaped one has letters outside ASCII.
    for (const auto* name : { "Bass", "Bass (2)", "A:B", "x", "\xc3\x89t\xc3\xa9", "END", "(A11)", "=C#3 Lead" })
    {
        SCOPED_TRACE (name);
        const auto wanted = juce::String::fromUTF8 (name);
        const auto text = presetFile::compose (document (7), device, wanted, { wanted, "A10" });
        EXPECT_TRUE (text.startsWith ("QOLT Calyth Pro_PRESET:") && ! text.containsAnyOf ("\r\n"));

        const auto tag = PresetTag::of (text);
        ASSERT_TRUE (tag);
        // A colon would split the tag, so compose() writes a dash for it: "A:B" comes back as
        // "A-B".
        EXPECT_EQ (tag->name, wanted.replaceCharacter (':', '-'));
        EXPECT_TRUE (tag->isUsers() && ! tag->isFavourite());

        const auto read = presetFile::parse (text);
        ASSERT_EQ (read.error, 0);
        EXPECT_EQ (presetFile::presetData (read.root.get())->getIntAttribute ("value"), 7);
    }

    // Files from before ":" was kept out of the tag, and files that hold their text twice.
    const auto text = presetFile::compose (document (7), device, "a", { "a", "A00" });
    // The tag becomes "a:b(A00)". Such a colon must still be read as part of the name, although
    // compose() no longer writes one.
    EXPECT_EQ (presetFile::parse (text.replace (":ENDa", ":ENDa:b")).error, 0);
    EXPECT_EQ (PresetTag::of (text.replace (":ENDa", ":ENDa:b"))->name, "a:b");
    EXPECT_EQ (presetFile::parse (text + text).error, 0);
    EXPECT_EQ (PresetTag::of (text + text)->name, "a");
}

TEST_F (PresetFiles, AMoveLosesNothingOnAFullDisk)
{
    const auto file = save ("Kept");
    const auto text = file.loadFileAsString();
    {
        // Lasts to the end of this block, so the file is read back after it has gone.
        const FullDisk full;
        // The move also gives the file a new tag. It is more than a rename and needs room for the
        // new text.
        EXPECT_FALSE (movePresetFile (file, folder().getChildFile ("Moved.txt"), { "Moved", "A10" }));
    }
    EXPECT_EQ (file.loadFileAsString(), text);
}

TEST_F (PresetFiles, TheFileIsAZipWithOneDocument)
{
    const auto text = presetFile::compose (document (1), device, "Bass", { "Bass", "A00" });
    EXPECT_TRUE (text.endsWith (":ENDBass(A00)"));
    juce::MemoryOutputStream archive;
    // The archive is what stands between the first colon and the second.
    ASSERT_TRUE (juce::Base64::convertFromBase64 (
        archive, text.fromFirstOccurrenceOf (":", false, false).upToFirstOccurrenceOf (":", false, false)));
    // Neither the stream nor the zip copies the data, so archive, stream and zip have to be
    // declared in this order and live equally long.
    juce::MemoryInputStream stream (archive.getData(), archive.getDataSize(), false);
    juce::ZipFile zip (stream);
    ASSERT_EQ (zip.getNumEntries(), 1);
    EXPECT_EQ (zip.getEntry (0)->filename, "Bass.xml");
    const std::unique_ptr<juce::InputStream> entry (zip.createStreamForEntry (0));
    EXPECT_EQ (entry->readInt(), 0x21324356);
}

TEST_F (PresetFiles, BrokenFilesSayWhatIsWrong)
{
    const auto good = presetFile::compose (document (1), device, "a", { "a", "A00" });
    // Each element's attribute holds "/>", so a search for that mark alone would take it for
    // closed. In truth this opens 20,000 levels and closes none.
    const auto nested = juce::String::repeatedString ("<a b=\"/>\">", 20'000);
    // The entity b would come to just eight letters, so size can't be the reason for the refusal.
    const juce::String bomb (
        "<!DOCTYPE PRESET [<!ENTITY a \"aaaa\"><!ENTITY b \"&a;&a;\">]><PRESET><D v=\"&b;\"/></PRESET>");
    // Zeros pack down to very little. The file stays short and only the unpacked size is too much.
    const juce::MemoryBlock huge (17 * 1024 * 1024, true);

    struct Case
    {
        const char* what;
        juce::String text;
        int error;
    };
    // The cases go from the outside in: end mark, Base64, archive, size of the entry, XML,
    // document. Each leaves the layers before its own intact, so the number tells which layer
    // refused. The head has 15 + 8 = 23 characters, which puts position 40 inside the Base64.
    // "AAAAA" is one letter more than a group of four. The 23 bytes of "PRESET, but no document"
    // go in without the number and length that the other overload writes.
    const Case cases[] = {
        { "no end mark", good.upToLastOccurrenceOf (":END", false, false), 2 },
        { "a letter that is none of Base64", good.replaceSection (40, 1, "!"), 3 },
        { "cut in the middle of a group", device + "_PRESET:AAAAA:ENDa(A00)", 3 },
        { "no archive", device + "_PRESET:AAAA:ENDa(A00)", 4 },
        { "nothing between the marks", device + "_PRESET::ENDa(A00)", 4 },
        { "an empty entry", fileAround (nullptr, 0), 7 },
        { "an entry of 17 MB", fileAround (huge.getData(), huge.getSize()), 7 },
        { "no binary XML", fileAround ("PRESET, but no document", 23), 8 },
        { "no XML", fileAround ("PRESET"), 8 },
        { "nested without an end", fileAround (nested), 8 },
        { "entities of its own", fileAround (bomb), 8 },
        { "a shape of 45,000 steps",
          fileAround ("<PRESET><a>" + juce::String::repeatedString ("<S a=\"1\"/>", 45'000) + "</a></PRESET>"), 8 },
        { "another document", fileAround ("<DFX><a/></DFX>"), 9 },
        { "a document without a child", fileAround ("<PRESET/>"), 9 },
        { "nine characters", "123456789", 11 },
    };
    for (const auto& [what, text, error] : cases)
    {
        SCOPED_TRACE (what);
        const auto read = presetFile::parse (text);
        EXPECT_EQ (read.error, error);
        EXPECT_EQ (read.root, nullptr);
    }
    // Reading from disk has an error of its own, for a path that is the folder itself as for one
    // where nothing is.
    EXPECT_EQ (presetFile::read (folder()).error, 10);
    EXPECT_EQ (presetFile::read (folder().getChildFile ("nothing.txt")).error, 10);
    // The counterpart to the cases above: a root in small letters, single quotes and a bare "<" in
    // a value are all accepted.
    EXPECT_EQ (presetFile::parse (fileAround ("<preset><a b='1' c=\"<\"/></preset>")).error, 0);
}

TEST_F (PresetFiles, DamagedArchivesNeverCrash)
{
    // A fixed seed, so a round that fails will fail again in the next run.
    juce::Random random (1);
    const auto good = presetFile::compose (document (1), device, "a", { "a", "A00" });
    juce::MemoryOutputStream archive;
    juce::Base64::convertFromBase64 (
        archive, good.fromFirstOccurrenceOf (":", false, false).upToFirstOccurrenceOf (":", false, false));
    for (int round = 0; round < 3000; ++round)
    {
        // A new copy in each round, or the damage would add up until nothing resembled an archive.
        juce::MemoryBlock damaged (archive.getData(), archive.getDataSize());
        // Changes one to four bytes: a start value of 1 gives one pass, a start value of 4 gives
        // four.
        for (int i = 1 + random.nextInt (4); --i >= 0;)
            damaged[random.nextInt (static_cast<int> (damaged.getSize()))] = static_cast<char> (random.nextInt (256));
        // Every third round also cuts the archive, to anything from nothing up to one byte less
        // than it was.
        if (round % 3 == 0)
            damaged.setSize (static_cast<size_t> (random.nextInt (static_cast<int> (damaged.getSize()))));
        const auto read = presetFile::parse (
            device + "_PRESET:" + juce::Base64::toBase64 (damaged.getData(), damaged.getSize()) + ":ENDa(A00)");
        // A new byte may happen to equal the old one, so a round can leave the archive whole.
        // Either outcome is fine as long as there is an error exactly when there is no document.
        EXPECT_EQ (read.root == nullptr, read.error != 0);
    }
}

TEST_F (PresetFiles, CacheKeepsItsTwoOrders)
{
    for (const auto* name :
         { "Bass 2", "Bass", "bass 10", "Bass (old)", "Bass 1", "INIT", "Init", "Pack/init", "Pack/Lead" })
        save (name);
    // This tag has a name but no rank, so it doesn't count as a tag. The file is still listed, as
    // "Unknown" with the rank F00.
    folder().getChildFile ("No tag.txt").replaceWithText ("HEAD:BODY:ENDname");

    cache->rebuildCacheFromDisk();
    const auto written = namesInFile();
    // One INIT heads the file while the other keeps its place among the rest. "Bass (old)" also
    // comes before "Bass" here; the list in memory has those two the other way round. Numbers
    // count as text in both, so 10 stands before 2.
    EXPECT_TRUE (written[0].endsWithIgnoreCase ("INIT"));
    EXPECT_EQ (written.joinIntoString (",", 1),
               "Bass (old),Bass,Bass 1,bass 10,Bass 2,Init,Pack/init,Pack/Lead,Unknown");
    EXPECT_EQ (cache->presets.back().rank, "F00");
    // INIT and Init are equal in this order, so either may come first.
    EXPECT_TRUE (std::is_sorted (cache->presets.begin(), cache->presets.end(),
                                 [] (const auto& a, const auto& b) { return a.name.compareIgnoreCase (b.name) < 0; }));

    // What is no list changes nothing.
    const auto count = cache->presets.size();
    // An object, a broken array and an empty file. The presets are still on disk, so reading the
    // folder anew would give the same count as keeping the list.
    for (const auto* text : { "{}", "[{", "" })
    {
        cache->cacheFile.replaceWithText (text);
        cache->loadCache();
        EXPECT_EQ (cache->presets.size(), count);
    }
}

TEST_F (PresetFiles, CacheFollowsEachChange)
{
    const auto file = save ("Bass", "A00");
    cache->rebuildCacheFromDisk();
    // Changes the file behind the cache's back: the list still says A00 until addNewPreset() reads
    // the tag again.
    save ("Bass", "A11");
    cache->addNewPreset (file);
    ASSERT_EQ (cache->presets.size(), 1u);
    EXPECT_EQ (cache->presets[0].rank, "A11") << "saved again over a listed preset";

    const auto moved = folder().getChildFile ("Live/Bass.txt");
    moved.getParentDirectory().createDirectory();
    // The file moves first and the cache hears of it afterwards, with the old and the new place as
    // a pair.
    ASSERT_TRUE (movePresetFile (file, moved, { "Live/Bass", "A00" }));
    cache->movePresets (std::array{ std::pair{ file, moved } });
    // Loads what movePresets() has written, so a change made only in memory would show up here.
    PresetCacheManager another;
    another.loadCache();
    ASSERT_EQ (another.presets.size(), 1u);
    EXPECT_EQ (another.presets[0].path, moved.getFullPathName());
    EXPECT_EQ (another.presets[0].name, "Live/Bass");
    EXPECT_EQ (presetFile::read (moved).error, 0);

    // Now two presets are listed, and the move puts one over the other. Both entries would end up
    // with the same path, so one has to go.
    cache->addNewPreset (save ("Bass"));
    ASSERT_TRUE (movePresetFile (file, moved, { "Live/Bass", "A00" }));
    cache->movePresets (std::array{ std::pair{ file, moved } });
    EXPECT_EQ (cache->presets.size(), 1u) << "it has replaced the other one";

    cache->removePreset (moved);
    EXPECT_TRUE (namesInFile().isEmpty());
}

TEST_F (PresetFiles, LinksLeadToOtherFoldersButNotToAllThereIs)
{
    save ("Live/Bass");
    const auto elsewhere = folder().getSiblingFile ("Elsewhere");
    elsewhere.createDirectory();
    folder().getChildFile ("Live/Bass.txt").copyFileTo (elsewhere.getChildFile ("Lead.txt"));
    // A link out of the presets folder to one beside it. Lead.txt has to be found this way.
    ASSERT_TRUE (elsewhere.createSymbolicLink (folder().getChildFile ("Shared"), true));
    // Inside the linked folder a link leads back to that same folder, so Shared/Round/Round would
    // never end.
    ASSERT_TRUE (elsewhere.createSymbolicLink (elsewhere.getChildFile ("Round"), true));
    for (const auto* name : { "Round", "Live/And round" })
        ASSERT_TRUE (folder().createSymbolicLink (folder().getChildFile (name), true));
    // Following this one or the next would mean searching a whole disk or home for presets.
    ASSERT_TRUE (juce::File ("/").createSymbolicLink (folder().getChildFile ("Computer"), true));
    ASSERT_TRUE (juce::File ("~").createSymbolicLink (folder().getChildFile ("Home"), true));
    ASSERT_TRUE (
        juce::File (folder().getChildFile ("Itself")).createSymbolicLink (folder().getChildFile ("Itself"), true));

    cache->rebuildCacheFromDisk();
    // Live/Bass and the Lead behind Shared, each once in spite of the circles.
    EXPECT_EQ (cache->presets.size(), 2u);
}

TEST_F (PresetFiles, CacheFindsWhatCameWithoutIt)
{
    cache->rebuildCacheFromDisk();
    const auto byHand = save (juce::String::fromUTF8 ("\xf0\x9f\x8e\xb9 \xf0\xa0\xae\xb7\xe7\x94\xb0")); // rare letters
    EXPECT_TRUE (cache->catchUp());
    PresetCacheManager another;
    another.loadCache();
    ASSERT_EQ (another.presets.size(), 1u);
    EXPECT_EQ (another.presets[0].path, byHand.getFullPathName());

    // The user's folders, copied to the home of somebody else.
    cache->cacheFile.replaceWithText (cache->cacheFile.loadFileAsString().replace (".config", "another"));
    // The list now names files under a folder that isn't the user's. The entry has to come out
    // with the true path all the same.
    another.loadCache();
    ASSERT_EQ (another.presets.size(), 1u);
    EXPECT_EQ (another.presets[0].path, byHand.getFullPathName());

    // The clock went an hour ahead when the list was written.
    another.cacheFile.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::hours (1));
    another.loadCache();
    // This file is older than the list by the clock, so looking only for files newer than the list
    // would miss it.
    save ("Lead");
    EXPECT_TRUE (another.catchUp());
    EXPECT_EQ (another.presets.size(), 2u);
}

TEST_F (PresetFiles, CacheIsReadAnewWhenItIsNone)
{
    save ("Bass");
    cache->rebuildCacheFromDisk();
    // A parser that calls itself for each bracket would run out of stack on this.
    const auto deep = juce::String::repeatedString ("[", 200'000);
    // Adds 5,000 folders, or 10,000 characters, to the path.
    const auto path = folder().getFullPathName() + juce::String::repeatedString ("/a", 5'000);
    // Each text is JSON at first sight but no usable list. The third and the fifth hide their
    // depth from a simple search that counts double quotes. In the third, one such quote stands
    // between single quotes, so the brackets after it seem to be inside a string. In the fifth,
    // the letter is U+2200, and in UTF-16 one of its two bytes is 0x22, the same as a double
    // quote.
    const std::pair<juce::String, bool> lists[]{ { deep, false },
                                                 { "[{\"name\":[[]]}]", false },
                                                 { "['\"'," + deep, false },
                                                 { "[{\"path\":\"" + path + "\"}]", false },
                                                 { juce::String (juce::CharPointer_UTF8 ("[\"\xe2\x88\x80\",")) + deep,
                                                   true } };
    for (const auto& [text, isUtf16] : lists)
    {
        cache->cacheFile.replaceWithText (text, isUtf16, isUtf16);
        // Emptied first, so the one preset found below can only come from this load.
        cache->presets.clear();
        cache->loadCache();
        ASSERT_EQ (cache->presets.size(), 1u);
        // The fourth text would also give one entry if it were believed, so the count alone proves
        // nothing there.
        EXPECT_NE (cache->presets[0].path, path);
    }
#if JUCE_LINUX
    cache->cacheFile.deleteFile();
    // Opening a pipe that nobody writes to would block for ever. The list had to be deleted first,
    // since mkfifo() fails where something already exists.
    ASSERT_EQ (mkfifo (cache->cacheFile.getFullPathName().toRawUTF8(), 0600), 0);
    cache->loadCache(); // waits for nobody
#endif
}

TEST_F (PresetFiles, ListGroupsPacksAndFindsByFile)
{
    save ("Bass");
    save ("My Pack/Lead", "A01");
    save ("my pack/Pad");
    save ("My Pack/Sub/Lead");
    save ("Other/Lead");
    cache->rebuildCacheFromDisk();
    // "My Pack" and "my pack" form one pack, and what lies in its subfolder counts towards it.
    // Bass, which lies in no folder, belongs to none.
    const PresetList list (cache->presets, cache->presetsFolder);

    ASSERT_EQ (list.packs.size(), 2u);
    EXPECT_EQ (list.packs[0].packName, "My Pack");
    ASSERT_EQ (list.packs[0].presetNames.size(), 2u) << "Lead once, Pad";
    const auto lead = list.packs[0].presetNames[0].entry;
    // Of the two called Lead, the one directly in the pack is shown, not the one in Sub.
    EXPECT_EQ (list.entries[static_cast<size_t> (lead)].text(), "My Pack/Lead(A01)");
    EXPECT_EQ (list.find (juce::String ("Other/Lead")), list.packs[1].presetNames[0].entry);
    EXPECT_EQ (list.find (juce::String ("/Other/Lead")), list.packs[1].presetNames[0].entry);
    EXPECT_EQ (list.find (juce::String ("Nowhere/Bass")), -1) << "another preset, which isn't here";
    // The Lead in Sub isn't shown under its pack, but its name and its file must still give the
    // same answer.
    EXPECT_EQ (list.find (juce::String ("My Pack/Sub/Lead")),
               list.find (folder().getChildFile ("My Pack/Sub/Lead.txt")));
    EXPECT_EQ (list.find (juce::String ("Bas")), -1);
    EXPECT_EQ (list.find (folder().getChildFile ("Other/Lead.txt")), list.packs[1].presetNames[0].entry);
}

TEST_F (PresetFiles, FavouritesTravelAsAPack)
{
    // A last digit of 1 in the rank marks a favourite, so the first two go into the pack. Both are
    // called Lead and will meet in one folder; the values 1, 2 and 3 tell the presets apart.
    save ("Lead", "B11", 1);
    save ("Other/Lead", "A01", 2);
    save ("Stays", "A10", 3);
    cache->rebuildCacheFromDisk();

    // Lies inside the wiped home, so the user's real desktop is never touched.
    const auto desktop = userFolders::_get_path_QOLT().getChildFile ("Desktop");
    for (const auto* name : { "/", " ", "", "\xc3\xa9" })
        EXPECT_EQ (presetPacks::exportFavourites (*cache, juce::String::fromUTF8 (name), device, desktop).error,
                   presetPacks::ExportError::noName);
    // A file where the folder should be makes the writing fail. The favourites must come through
    // that, since the next export still counts two.
    desktop.replaceWithText ("a file");
    EXPECT_EQ (presetPacks::exportFavourites (*cache, "Live", device, desktop).error,
               presetPacks::ExportError::archiveFailed);

    desktop.deleteFile();
    const auto pack = presetPacks::exportFavourites (*cache, "Live", device, desktop);
    EXPECT_EQ (pack.error, presetPacks::ExportError::none);
    EXPECT_EQ (pack.presets, 2);
    EXPECT_EQ (pack.archive.getFileName(), "QOLT Calyth Pro_PACK_Live.zip");
    EXPECT_EQ (cache->presets.size(), 3u);
    // An export leaves the presets where they are but takes the favourite mark off them.
    for (const auto& preset : cache->presets)
        EXPECT_TRUE (juce::File (preset.path).existsAsFile() && preset.rank[2] == '0') << preset.path;

    // On another machine.
    folder().deleteRecursively();
    PresetCacheManager fresh;
    const auto import = unpack (pack.archive);
    fresh.rebuildCacheFromDisk();
    EXPECT_EQ (import.error, 0);
    EXPECT_EQ (import.presets, 2);
    ASSERT_EQ (fresh.presets.size(), 2u);
    int values = 0;
    for (const auto& preset : fresh.presets)
    {
        // The pack's name becomes the folder. The second Lead needs a longer name there to stand
        // beside the first.
        EXPECT_TRUE (preset.name.startsWith ("Live/Lead"));
        const auto read = presetFile::read (preset.path);
        ASSERT_EQ (read.error, 0);
        // 1 + 2 makes 3, while one preset imported twice would make 2 or 4.
        values += presetFile::presetData (read.root.get())->getIntAttribute ("value");
    }
    EXPECT_EQ (values, 3) << "both, not one twice";

    // Once more: what is there stays, above all what the user made of it.
    const juce::File changed (fresh.presets[0].path);
    ASSERT_TRUE (replaceFileSafely (changed, presetFile::compose (document (9), device, "x", { "Live/x", "A11" })));
    // The first pass adds the pack's version of the changed preset, 2 + 1 = 3 files. The second
    // finds everything there and adds nothing. Both report two presets, new or not.
    for (int again = 0; again < 2; ++again)
    {
        EXPECT_EQ (unpack (pack.archive).presets, 2);
        fresh.rebuildCacheFromDisk();
        EXPECT_EQ (fresh.presets.size(), 3u) << "the pack's own comes back beside it, once";
        EXPECT_EQ (PresetTag::of (changed)->rank, "A11");
    }
}

TEST_F (PresetFiles, PacksOfOtherZipProgramsLoseNoPreset)
{
    // Names in a code page instead of UTF-8: two presets called "x" with an accent.
    juce::MemoryOutputStream archive;
    juce::ZipFile::Builder zip;
    for (const auto* name : { "Q1.txt", "Q2.txt" })
    {
        // name[1] is the code of the digit, 49 or 50, so the two presets differ in content.
        const auto text =
            presetFile::compose (document (name[1]), device, name, { juce::String ("Live/") + name, "A00" });
        zip.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), 9, name, {});
    }
    zip.writeToStream (archive, nullptr);
    std::string bytes (static_cast<const char*> (archive.getData()), archive.getDataSize());
    // Both names become the same two bytes, which aren't UTF-8. A zip holds each name twice,
    // before the data and in the list at the end, so every place is changed. Two bytes replace
    // two, which keeps all lengths and offsets valid.
    for (auto at = bytes.find ("Q"); at != std::string::npos; at = bytes.find ("Q", at))
        if (bytes.compare (at + 2, 4, ".txt") == 0)
            bytes.replace (at, 2, "\x86\xe9");
        else
            ++at;
    const auto file = userFolders::_get_path_QOLT().getChildFile ("QOLT Calyth Pro_PACK_Live.zip");
    ASSERT_TRUE (replaceFileSafely (file, bytes.data(), bytes.size()));
    EXPECT_EQ (unpack (file).error, 0);
    cache->rebuildCacheFromDisk();
    EXPECT_EQ (cache->presets.size(), 2u);

    // A zip has its list of entries at the end, so the first half comes without one.
    ASSERT_TRUE (replaceFileSafely (file, bytes.data(), bytes.size() / 2));
    EXPECT_NE (unpack (file).error, 0) << "a download that broke off";
}

namespace
{
/** A pack of files with any names. */
struct Packs : PresetFiles
{
    using Entry = std::pair<juce::String, juce::String>; // path, text

    void pack (const std::vector<Entry>& entries) const
    {
        juce::ZipFile::Builder zip;
        // These streams only point into the texts, so the entries must live until writeToStream()
        // has read them.
        for (const auto& [name, text] : entries)
            zip.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), false), 9, name, {});
        juce::MemoryOutputStream out;
        zip.writeToStream (out, nullptr);
        // ASSERT needs a method that returns void, and a failure leaves only this method, not the
        // test.
        ASSERT_TRUE (replaceFileSafely (archive, out.getData(), out.getDataSize()));
    }

    static juce::String preset (int value)
    {
        return presetFile::compose (document (value), device, "x", { "x", "A00" });
    }

    // What stands between "_PACK_" and ".zip" names the folder for the import, here "Evil".
    const juce::File archive = userFolders::_get_path_QOLT().getChildFile ("QOLT Calyth Pro_PACK_Evil.zip");
};
} // namespace

TEST_F (Packs, WriteOnlyPresetsAndOnlyInsideTheirFolder)
{
    const auto text = preset (1);
    // The first six are presets under awkward names and arrive. The other four are passed over
    // without an error: two for their Mac names, one for its ending, one because its text is no
    // preset.
    pack ({ { "../../x.txt", text },
            { "a\\b.TXT", text },
            { "C:c.txt", text },
            { "~d.txt", text },
            { "/etc/e.txt", text },
            { "...txt", text },
            { "__MACOSX/f.txt", text },
            { "._g.txt", text },
            { "h.exe", text },
            { "Read me.txt", "Have fun!" } });
    const auto count = []
    { return userFolders::_get_path_QOLT().findChildFiles (juce::File::findFiles, true, "*.txt").size(); };
    const auto before = count();
    const auto result = unpack (archive);
    EXPECT_EQ (result.error, 0);
    EXPECT_EQ (result.presets, 6) << "the one whose name is all dots knows another";
    EXPECT_EQ (result.folder, folder().getChildFile ("Evil"));
    // Counts through the whole home, so a preset written beside the folder rather than in it would
    // show.
    EXPECT_EQ (count(), before + result.folder.getNumberOfChildFiles (juce::File::findFiles));

    // An empty entry fails the pack, unlike the text that was no preset above.
    pack ({ { "a.txt", text }, { "empty.txt", "" }, { "z.txt", text } });
    EXPECT_EQ (unpack (archive).error, 4);

    // The first leaves an empty name for the folder. The second leaves "..", which would be the
    // folder above. Both count as packs but can't be unpacked.
    for (const auto* name : { "QOLT Calyth Pro_PACK_.zip", "QOLT Calyth Pro_PACK_...zip" })
    {
        const auto nameless = archive.getSiblingFile (name);
        ASSERT_TRUE (archive.copyFileTo (nameless) && presetPacks::isPack (nameless));
        EXPECT_EQ (unpack (nameless).error, 2) << name;
    }
    EXPECT_FALSE (presetPacks::isPack (archive.getSiblingFile ("holiday.zip")));
}

TEST_F (Packs, HoldNoMoreThanAPackMay)
{
    // A refusal has to be quick and leave no folder behind, not even one with the first few
    // presets in it.
    const auto refuses = [this]
    {
        const CpuTime time;
        const auto result = unpack (archive);
        EXPECT_LT (time.milliseconds(), 1000.0);
        return result.error == 4 && ! result.folder.exists();
    };
    std::vector<Entry> entries;
    // Each text is smaller than the 17 MB entry refused elsewhere, so it is the sum that goes too
    // far.
    const auto plain = juce::String::repeatedString ("x", 15 * 1024 * 1024);
    for (int i = 0; i < 6; ++i)
        entries.emplace_back (juce::String (i) + ".txt", plain);
    pack (entries);
    EXPECT_TRUE (refuses()) << "90 MB of plain text";

    entries.clear();
    for (int i = 0; i < 2000; ++i)
        entries.emplace_back ("Lead.txt", juce::String (i));
    pack (entries);
    EXPECT_TRUE (refuses()) << "2000 entries";

    pack ({ { "Lead.txt", preset (1) } });
    {
        // Opens the finished pack and writes a second end record far behind it. The block closes
        // the stream, so everything is on disk before the import.
        juce::FileOutputStream out (archive);
        out.setPosition (juce::int64{ 1 } << 40);                   // nearly all of it a hole
        // The half words of 0x10001 are two ones: the number of entries on this disk and in all.
        // With the short below, the record has its 22 bytes.
        for (const auto number : { 0x06054b50, 0, 0x10001, 51, 0 }) // one file, listed at the very start
            out.writeInt (number);
        out.writeShort (0);
    }
    EXPECT_EQ (unpack (archive).error, 3);

    entries.clear();
    // Three hundred presets share one name, so each needs a file name of its own. The second
    // import has to recognise every one of them.
    for (int i = 0; i < 300; ++i)
        entries.emplace_back ("Lead.txt", preset (i));
    pack (entries);
    for (int again = 0; again < 2; ++again)
    {
        const auto result = unpack (archive);
        EXPECT_EQ (result.presets, 300);
        EXPECT_EQ (result.folder.getNumberOfChildFiles (juce::File::findFiles), 300) << "each once";
    }
}
