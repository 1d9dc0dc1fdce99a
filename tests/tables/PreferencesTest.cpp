/*
 * Runs the stored preferences, the lock file and the folder getters against real files on disk.
 * The fixture deletes the whole tree before a test, and the first call to folder() builds it
 * again. The tests then put texts, folders or pipes where a setting is kept and check what read
 * and write make of them. They share that one tree, so two of them must not run at the same time.
 */
#include "tables/Preferences.h"
#include "tables/UserFolders.h"
#include "tables/UserLocks.h"
#include "tests/FullDisk.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace
{
/** Starts each test as the first start on a machine. */
struct Preferences : testing::Test
{
    void SetUp() override { userFolders::_get_path_QOLT().deleteRecursively(); }

    // The index must be that of a row, from 0 to count - 1. Calling folder() on the way also makes
    // sure that the parent folder is there.
    juce::File fileOf (int index) const
    {
        return folder().getChildFile (juce::String (preference::rows[static_cast<size_t> (index)].file.data()));
    }
    static juce::File folder() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences(); }

    const juce::String desktop = juce::File::getSpecialLocation (juce::File::userDesktopDirectory).getFullPathName();
};
} // namespace

TEST_F (Preferences, FirstCallBuildsTheFolders)
{
    const auto preferences = folder();
    const auto maker = userFolders::_get_path_QOLT();
    EXPECT_EQ (preferences, maker.getChildFile ("QOLT Calyth Pro/Preferences"));
    const auto marker = preferences.getChildFile ("helpactive.txt");
    EXPECT_EQ (marker.loadFileAsString(), marker.getFullPathName());

    // The folders still stand when folder() is called again, so this is no first start and the
    // deleted marker must stay away.
    marker.deleteFile();
    folder();
    EXPECT_FALSE (marker.exists()) << "written on the first start only";
    EXPECT_TRUE (userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().isDirectory());
}

TEST_F (Preferences, LocksFollowTheFileThatAnotherHostHasWritten)
{
    // SetUp only deletes files, so the locks get a known start here before the file changes behind
    // the program's back.
    _QOLT_set_all_lock_user ({});
    // One character stands for one lock: "01" leaves lock 0 off and turns lock 1 on.
    folder().getChildFile ("userlock.txt").replaceWithText ("01");
    EXPECT_TRUE (_QOLT_get_all_lock_user()[1]);
    EXPECT_TRUE (isLockedByUser (1)) << "the audio thread has heard of it";
    EXPECT_FALSE (isLockedByUser (0));
}

TEST_F (Preferences, OnlyTheExactTextIsOn)
{
    for (int index = 0; index < preference::count; ++index)
    {
        SCOPED_TRACE (index);
        const auto startsOn = preference::rows[static_cast<size_t> (index)].startsOn;
        EXPECT_EQ (preference::read (folder(), index), startsOn);
        // This row keeps a path instead of ON or OFF, so it has a test of its own.
        if (index == preference::exportFolder)
            continue;

        // A file that exists but holds another text reads as off, even in a row that starts on:
        // the default is for a setting that can't be read.
        for (const auto* text : { "OFF", "on", "ON\n", "" })
        {
            // The null line ending keeps JUCE from turning "\n" into "\r\n", so the file holds
            // just the text given.
            fileOf (index).replaceWithText (text, false, false, nullptr);
            EXPECT_FALSE (preference::read (folder(), index)) << text;
        }
        for (const auto value : { true, false })
        {
            EXPECT_EQ (preference::write (folder(), index, value), value);
            EXPECT_EQ (preference::read (folder(), index), value);
            EXPECT_EQ (fileOf (index).getSize(), value ? 2 : 3);
        }

        // A folder in place of the file makes it impossible to store the setting. Writing the
        // opposite of the default tells the two results apart: write returns what was asked for,
        // read falls back to the default.
        fileOf (index).deleteFile();
        fileOf (index).createDirectory();
        EXPECT_EQ (preference::write (folder(), index, ! startsOn), ! startsOn) << "holds although it can't be kept";
        EXPECT_EQ (preference::read (folder(), index), startsOn);
        EXPECT_TRUE (fileOf (index).isDirectory());
    }
    EXPECT_FALSE (preference::read (folder(), -1));
    EXPECT_FALSE (preference::read (folder(), preference::count));
    EXPECT_FALSE (preference::write (folder(), preference::count, true));
}

TEST_F (Preferences, ExportFolderAlwaysExists)
{
    constexpr auto index = preference::exportFolder;
    const auto chosen = userFolders::_get_path_QOLT().getChildFile (juce::CharPointer_UTF8 ("T\xc3\xb6ne"));
    chosen.createDirectory();

    // The bool doesn't decide the result in this row. False with an existing folder gives true,
    // and true with a bad path, further down, gives false.
    EXPECT_TRUE (preference::write (folder(), index, false, chosen.getFullPathName()));
    EXPECT_TRUE (preference::read (folder(), index));
    EXPECT_EQ (_get_QOLT_Preference_text (index), chosen.getFullPathName());

    chosen.deleteRecursively();
    EXPECT_EQ (_get_QOLT_Preference_text (index), desktop);

    // A plain file now has the name of the chosen folder, so the path exists but is no folder.
    // After each refused path the file holds the desktop's path.
    chosen.replaceWithText ("a file");
    for (const auto& path : { chosen.getFullPathName(), juce::String(), juce::String ("relative") })
    {
        EXPECT_FALSE (preference::write (folder(), index, true, path)) << path;
        EXPECT_FALSE (preference::read (folder(), index));
        EXPECT_EQ (fileOf (index).loadFileAsString(), desktop);
    }
    EXPECT_EQ (_get_QOLT_Preference_text (preference::fullGraphics), juce::String());
}

TEST_F (Preferences, KeepTheirValueOnAFullDisk)
{
    ASSERT_TRUE (preference::write (folder(), preference::showClicks, true));

    {
        const FullDisk full;
        preference::write (folder(), preference::showClicks, false);
    }

    EXPECT_TRUE (preference::read (folder(), preference::showClicks));
    // A third file besides the two marks is the setting itself, so a failed write must leave no
    // half-written file behind.
    EXPECT_EQ (folder().getNumberOfChildFiles (juce::File::findFiles), 3)
        << "two marks of the first start, and the setting";
}

#if ! JUCE_WINDOWS
TEST_F (Preferences, WaitForNoPipe)
{
    for (int index = 0; index < preference::count; ++index)
    {
        // Opening a pipe to read blocks until somebody writes, and nobody does here. A read that
        // doesn't look at the kind of file first would hang the test.
        ASSERT_EQ (mkfifo (fileOf (index).getFullPathName().toRawUTF8(), 0600), 0);
        EXPECT_EQ (preference::read (folder(), index), preference::rows[static_cast<size_t> (index)].startsOn);
    }
    EXPECT_EQ (_get_QOLT_Preference_text (preference::exportFolder), desktop);
    ASSERT_EQ (mkfifo (folder().getChildFile ("userlock.txt").getFullPathName().toRawUTF8(), 0600), 0);
    EXPECT_TRUE (_QOLT_get_all_lock_user()[0]);
}
#endif
