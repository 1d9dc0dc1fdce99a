/*
 * Checks that shapes kept as numbered XML files in one folder can be listed as sets, rated,
 * trashed, sorted, saved and read back. Each test works in a folder that the fixture creates
 * before it and deletes after it. Tests put files there by hand or through save, let list group
 * them into sets, and compare names, counts or the shapes that read returns.
 */
#include "modulation/ShapeSets.h"
#include "modulation/FactoryShapes.h"
#include "modulation/SG.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"
#include "tests/FullDisk.h"

#include <gtest/gtest.h>
#include <thread>

using namespace shapeSets;

namespace
{
struct ShapeSets : testing::Test
{
    ShapeSets() { folder.createDirectory(); }
    ~ShapeSets() override { folder.deleteRecursively(); }

    juce::File file (const juce::String& name) const { return childNamed (folder, name); }
    void write (const juce::String& name, const char* text = "") const { file (name).replaceWithText (text); }

    static PAXE_SHAPE_Store shape (int number)
    {
        PAXE_SHAPE_Store made;
        _fill_factory_shape (made, number);
        return made;
    }

    // Gives one string per set, in the order of list: the name of its first file and its count, so
    // Foo_0.xml with Foo_1.xml becomes "Foo_0 2".
    juce::StringArray names() const
    {
        juce::StringArray all;
        for (const auto& set : list (folder))
            all.add (set.first.getFileNameWithoutExtension() + " " + juce::String (set.count()));
        return all;
    }

    juce::File folder = userFolders::_get_path_QOLT_SHAPES().getChildFile ("Test");
};
} // namespace

TEST_F (ShapeSets, AreFilesWithOneNameAndRisingNumbers)
{
    // A set starts at _0 and runs on while the next number is there. Foo_10 is not counted because
    // Foo_2 is absent, Bar_1 has no Bar_0 before it, and the last two names are incomplete.
    for (const auto* name :
         { "Foo_0.xml", "Foo_1.xml", "Foo_10.xml", "Bar_1.xml", "Baz_0.xml", "10_0.xml", "~_0.xml", "_.xml", "0.xml" })
        write (name);
    file ("Dir_0.xml").createDirectory();
    EXPECT_EQ (names(), (juce::StringArray{ "10_0 1", "Baz_0 1", "Foo_0 2", "~_0 1" }));

    auto foo = list (folder)[2];
    EXPECT_TRUE (rate (foo, 3));
    EXPECT_EQ (file ("Foo_0.txt").loadFileAsString(), "3");
    EXPECT_EQ (list (folder)[2].rating, 3);
    {
        // Writing fails while this object exists, so rate has to return false and leave the old
        // rating of 3 in the set, the same as in the file.
        const FullDisk disk;
        EXPECT_FALSE (rate (foo, 5));
    }
    EXPECT_EQ (foo.rating, 3);
    // Rating 0 removes the text file instead of writing a 0 into it.
    EXPECT_TRUE (rate (foo, 0));
    EXPECT_FALSE (file ("Foo_0.txt").exists());

    rate (foo, 4);
    EXPECT_TRUE (trash (foo));
    EXPECT_EQ (names(), (juce::StringArray{ "10_0 1", "Baz_0 1", "~_0 1" }));
    EXPECT_FALSE (file ("Foo_0.txt").exists());
}

TEST_F (ShapeSets, StandInTheOrderThatOneLikes)
{
    struct Row
    {
        const char* name;
        int shapes, age, rating;
    };
    for (const auto& row : { Row{ "A", 3, 20, 0 }, { "B", 1, 30, 5 }, { "C", 2, 10, 2 } })
    {
        for (int i = 0; i < row.shapes; ++i)
            write (row.name + juce::String ("_") + juce::String (i) + ".xml");
        // The age goes onto the first file only after the shape files are written, since writing
        // would set its time anew. The largest age is the oldest set, here B with 30 minutes.
        file (row.name + juce::String ("_0.xml"))
            .setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::minutes (row.age));
        write (row.name + juce::String ("_0.txt"), juce::String (row.rating).toRawUTF8());
    }
    // Expected are the first letters in sorted order: B has 1 shape, C 2 and A 3, so lessShapes
    // gives BCA. The unknown order 7 leaves the sets by name and is still stored and read back as
    // 7.
    for (const auto& [order, expected] : { std::pair ((int) newest, "CAB"),
                                           { oldest, "BAC" },
                                           { favourite, "BCA" },
                                           { lessShapes, "BCA" },
                                           { moreShapes, "ACB" },
                                           { 7, "ABC" } })
    {
        auto sets = list (folder);
        sort (sets, order);
        juce::String found;
        for (const auto& set : sets)
            found << set.first.getFileName().substring (0, 1);
        EXPECT_EQ (found, expected) << order;
        writeOrder (order);
        EXPECT_EQ (readOrder(), order);
    }
}

TEST_F (ShapeSets, ComeBackAsTheyWereKept)
{
    auto fast = shape (4);
    fast.SP = 2.0f;
    EXPECT_TRUE (save (folder, { shape (0), fast, PAXE_SHAPE_Store() }));
    EXPECT_TRUE (save (folder, { shape (11) })) << "within the same second";
    auto sets = list (folder);
    ASSERT_EQ (sets.size(), 2u);
    sort (sets, moreShapes);
    const auto shapes = read (sets[0]);
    ASSERT_EQ (shapes.size(), 3u);
    EXPECT_EQ (shapes[0].segments.size(), shape (0).segments.size());
    EXPECT_EQ (shapes[1].SP, 2.0f);
    // A shape saved without segments comes back with one.
    EXPECT_EQ (shapes[2].segments.size(), 1u);
    EXPECT_EQ (read (sets[1])[0].segments.front().Y1, 1.0f);

    // Both failing saves below must leave this number of files, so a set that breaks off may not
    // leave its finished files behind.
    const auto before = folder.getNumberOfChildFiles (juce::File::findFiles);
    PAXE_SHAPE_Store large;
    for (int i = 0; i < 1000; ++i)
        large.push_segment (shape (0).segments.front());
    {
        const FullDisk disk (10'000); // too little for the large one; the small one is written before it
        EXPECT_FALSE (save (folder, { large, shape (0) }));
    }
    EXPECT_FALSE (save (file ("missing/folder"), { shape (0) }));
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFiles), before);
}

TEST_F (ShapeSets, NeverMixWithThoseOfAnotherInstance)
{
    constexpr int instances = 8, each = 6;
    std::vector<std::thread> savers;
    for (int i = 0; i < instances; ++i)
        savers.emplace_back (
            [this, i]
            {
                auto own = PAXE_SHAPE_Store::ramp();
                // SP equals the number of shapes in the set: the saver with i = 2 writes three
                // shapes with SP 3. Files from two savers in one set would break that match below.
                own.SP = static_cast<float> (1 + i);
                for (int n = 0; n < each; ++n)
                    EXPECT_TRUE (save (folder, std::vector<PAXE_SHAPE_Store> (static_cast<size_t> (1 + i), own)));
            });
    for (auto& saver : savers)
        saver.join();
    const auto sets = list (folder);
    EXPECT_EQ (sets.size(), static_cast<size_t> (instances * each));
    for (const auto& set : sets)
    {
        const auto shapes = read (set);
        ASSERT_FALSE (shapes.empty());
        EXPECT_EQ (shapes.size(), static_cast<size_t> (shapes.front().SP));
        EXPECT_TRUE (std::ranges::all_of (shapes, [&] (const auto& s) { return s.SP == shapes.front().SP; }));
    }
    EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findDirectories), 0);
}

TEST_F (ShapeSets, LeaveOutWhatIsNoShape)
{
    const auto binary = [this] (const juce::String& name, const juce::String& xml)
    {
        juce::MemoryOutputStream data;
        data.writeInt (0x21324356);
        data.writeInt ((int) xml.getNumBytesAsUTF8());
        data.writeString (xml);
        file (name).replaceWithData (data.getData(), data.getDataSize());
    };
    SG::Save_Shape_to_Path (file ("Mix_0.xml"), shape (4));
    write ("Mix_1.xml", "damaged");
    binary ("Mix_2.xml", juce::String::repeatedString ("<a>", 200000));
    binary ("Mix_3.xml", "<OneShape/>");
    file ("Mix_4.xml").replaceWithData (std::string (32 * 1024 * 1024, ' ').data(), 32 * 1024 * 1024);
    SG::Save_Shape_to_Path (file ("Mix_5.xml"), shape (11));
    const auto sets = list (folder);
    ASSERT_EQ (sets.size(), 1u);
    // count goes by files and includes the four that cannot be read, while read skips them, so the
    // shape of Mix_5 comes second after that of Mix_0.
    EXPECT_EQ (sets[0].count(), 6);
    const auto shapes = read (sets[0]);
    ASSERT_EQ (shapes.size(), 2u);
    EXPECT_EQ (shapes[1].segments.front().Y1, 1.0f);
}
