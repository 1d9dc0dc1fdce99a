/*
 * Checks how PresetNavigator numbers presets, steps through them, picks by chance and keeps its
 * place, and how presetMenu groups a long list. The fixture hands nine invented entries to the
 * navigator through show(), which tests call again when the list should change. choose() stands
 * for a click in the menu: it turns an item number into a pick, and that pick also decides in
 * which section or pack step() and random() move afterwards.
 */
#include "editor/presets/PresetMenu.h"
#include "tables/SafeFile.h"

#include <gtest/gtest.h>

namespace
{
using Section = PresetNavigator::Section;

/** A list without files. */
struct Navigator : testing::Test
{
    static PresetInfo preset (const juce::String& name, const char* rank = "A00")
    {
        // What stands before the slash in a name is the pack, so it becomes a directory in the
        // path.
        return { name, rank, folder().getChildFile (name + ".txt").getFullPathName() };
    }
    static juce::File folder() { return juce::File ("/presets"); }

    // Members are initialised before this body runs, so infos and presets are both ready for
    // show().
    Navigator() { show (infos); }
    void show (const PresetInfos& list) { presets.setList (PresetList (list, folder())); }

    /** Picks what the menu's item stands for. */
    void choose (int item)
    {
        // Menu results start at 1, as 0 means that nothing was chosen, while codes start at 0. A
        // failed ASSERT leaves only this helper, so the test itself goes on.
        const auto pick = presets.pickOf (item - 1);
        ASSERT_TRUE (pick.has_value());
        presets.pick (*pick);
    }

    // Item numbers in the tests count on this order: index 2 is Beta/One and index 8 is Yours. A10
    // and A11 mark the user's presets, A11 the favourites among them.
    PresetInfos infos{ preset ("Alpha/One"),      preset ("Alpha/Two"),   preset ("Beta/One", "A11"),
                       preset ("Beta/Three"),     preset ("Beta/Two"),    preset ("INIT"),
                       preset ("INITial", "A10"), preset ("Mine", "A10"), preset ("Yours", "A11") };
    PresetNavigator presets{ folder() };
};
} // namespace

TEST_F (Navigator, NumbersItemsBySectionAndPack)
{
    // Packs start at 110000, 10000 apart, and count from their own first entry: 120003 - 1 =
    // 120002 is the third of the second pack.
    choose (120003);
    EXPECT_EQ (presets.relativeName(), "Beta/Two");
    EXPECT_EQ (presets.menuCode(), 120002);
    EXPECT_EQ (presets.sectionName(), "Beta");

    // Favourites keep their index in the whole list: 20002 is entry 2, not the third favourite.
    choose (20003);
    EXPECT_EQ (presets.relativeName(), "Beta/One");
    EXPECT_EQ (presets.menuCode(), 20002);

    // Among these, 9 is one past the last entry, 120003 one past Beta's three, and 130000 would
    // need a third pack.
    for (const auto code : { -1, 9, 30000, 119999, 120003, 130000, 20000004 })
        EXPECT_FALSE (presets.pickOf (code).has_value()) << code;
}

TEST_F (Navigator, StepsInsideTheListWhereThePresetWasPicked)
{
    const struct
    {
        int item;
        std::vector<const char*> next, previous;
    } cases[] = {
        { 1, { "Alpha/Two", "Beta/One" }, {} },
        { 110001, { "Alpha/Two" }, {} },    // the pack ends there
        { 10003, { "Mine", "Yours" }, {} }, // the user's, without what begins with INIT
        { 20009, {}, { "Beta/One" } },      // favourites
        { 9, {}, { "Mine", "INITial", "INIT", "Beta/Two" } },
    };
    for (const auto& [item, next, previous] : cases)
    {
        choose (item);
        for (const auto* name : next)
        {
            EXPECT_TRUE (presets.step (1));
            EXPECT_EQ (presets.relativeName(), name) << item;
        }
        for (const auto* name : previous)
        {
            EXPECT_TRUE (presets.step (-1));
            EXPECT_EQ (presets.relativeName(), name) << item;
        }
    }
    // Yours ends the whole list and Alpha/Two ends its pack. At an end step() returns false and
    // does not wrap round.
    choose (9);
    EXPECT_FALSE (presets.step (1));
    choose (110002);
    EXPECT_FALSE (presets.step (1));

    show ({ preset ("Alone/One"), preset ("INIT") });
    choose (110001);
    EXPECT_FALSE (presets.step (1)) << "to load it again would take back what was changed";
}

TEST_F (Navigator, ChanceStaysInTheListAndGoesBackTheSameWay)
{
    choose (120001);
    for (int i = 0; i < 50; ++i)
    {
        const auto before = presets.file();
        ASSERT_TRUE (presets.random (1));
        EXPECT_NE (presets.file(), before);
        EXPECT_EQ (presets.pack(), "Beta");
    }

    PresetInfos many;
    for (int i = 0; i < 500; ++i)
        many.push_back (preset ("Preset " + juce::String (i)));
    show (many);
    choose (1);
    std::vector<juce::File> way;
    for (int i = 0; i < 499; ++i)
    {
        presets.random (1);
        EXPECT_EQ (std::ranges::count (way, presets.file()), 0) << i; // each has its turn
        way.push_back (presets.file());
    }
    // way[498] is the present file, so the first step back must give way[497] and the last one
    // way[0].
    for (int i = 498; --i >= 0;)
    {
        presets.random (-1);
        EXPECT_EQ (presets.file(), way[(size_t) i]);
    }
}

TEST_F (Navigator, KeepsItsPresetWhileTheListChanges)
{
    choose (120001); // One, of which there are two
    // Every index moves up by one: the old index 2 would now be Alpha/Two.
    infos.insert (infos.begin(), preset ("Aardvark"));
    show (infos);
    EXPECT_EQ (presets.relativeName(), "Beta/One");
    EXPECT_EQ (presets.entry()->rank, "A11");

    // A deleted one leaves its place, from which one goes on.
    EXPECT_TRUE (presets.step (1));
    std::erase_if (infos, [] (const PresetInfo& info) { return info.name == "Beta/Three"; });
    show (infos);
    EXPECT_EQ (presets.entry(), nullptr);
    EXPECT_TRUE (presets.step (1));
    EXPECT_EQ (presets.relativeName(), "Beta/Two");
}

TEST_F (Navigator, TakesTheEnginesWordForItsPreset)
{
    const struct
    {
        const char *reported, *name, *section;
    } cases[] = {
        { "Beta/One", "Beta/One", "Beta" },
        { "Mine", "Mine", "All Presets" },
        { "Alpha/One", "Alpha/One", "Alpha" },
        { "One", "One", "All Presets" }, // neither pack's
        { "Their Pack/Mine", "Their Pack/Mine", "All Presets" },
        { "New", "New", "All Presets" }, // not saved yet
        { "../../etc/passwd", "etc/passwd", "All Presets" },
        { "/etc/hosts", "etc/hosts", "All Presets" },
        { "~root/x/..", "root/x", "All Presets" },
        { "", "root/x", "All Presets" },
        { "..", "Untitled", "All Presets" },
    };
    for (const auto& [reported, name, section] : cases)
    {
        // The rows build on each other: an empty report keeps root/x from the row before, while
        // ".." leaves no name at all and becomes Untitled.
        presets.pickReported (reported);
        EXPECT_EQ (presets.relativeName(), name) << reported;
        EXPECT_EQ (presets.sectionName(), section) << reported;
        EXPECT_TRUE (presets.file().isAChildOf (folder()));
        EXPECT_EQ (presets.entry() != nullptr, presets.list().find (juce::String (reported)) >= 0) << reported;
    }

    // That is 1,200,000 bytes in UTF-8, so the name has to be cut for the file to be possible.
    presets.pickReported (juce::String::repeatedString (juce::String::fromUTF8 ("\xf0\x9f\x8e\xb9"), 300'000));
    EXPECT_FALSE (isNameTooLong (presets.file()));
}

TEST_F (Navigator, GroupsLongListsByLetter)
{
    const auto allPresets = [this]
    {
        juce::PopupMenu menu;
        presetMenu::fill (menu, presets, false);
        // The iterator stands before the first item until next() is called. That first item holds
        // the submenu of all presets.
        juce::PopupMenu::MenuItemIterator items (menu);
        items.next();
        return items.getItem().subMenu->getNumItems();
    };
    EXPECT_EQ (allPresets(), 9);

    PresetInfos many{ preset ("INIT") };
    // INIT is there already, so the loop adds Preset 1 to Preset 1400.
    while (many.size() < 1401)
        many.push_back (preset ("Preset " + juce::String (many.size())));
    show (many);
    EXPECT_EQ (allPresets(), 27) << "INIT and 26 letters";
    presetMenu::toggleLetters (presets);
    EXPECT_EQ (allPresets(), 27) << "too many for one list";

    many.resize (300);
    show (many);
    EXPECT_EQ (allPresets(), 27) << "from the first start on";
    // With 300 entries the switch has an effect: one flat list of 300, then letters again.
    presetMenu::toggleLetters (presets);
    EXPECT_EQ (allPresets(), 300);
    presetMenu::toggleLetters (presets);
    EXPECT_EQ (allPresets(), 27);
}
