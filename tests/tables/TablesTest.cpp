/*
 * Compares fixed lookup tables with known values and, on Linux, checks what moveToTrash leaves in
 * the desktop's trash folder: the file itself and a note that says where it came from.
 */
#include "dsp/NoteFrequencies.h"
#include "tables/Base62.h"
#include "tables/Notes.h"
#include "tables/Trash.h"
#include <gtest/gtest.h>

TEST (Tables, DigitsOfBase62)
{
    EXPECT_EQ (charset_base62.find ('a'), 0u);
    EXPECT_EQ (charset_base62.find ('Z'), 51u);
    EXPECT_EQ (charset_base62.find ('9'), 61u);
    EXPECT_EQ (charset_base62.find ('-'), std::string_view::npos);
}

#if JUCE_LINUX
TEST (Trash, LetsTheDesktopBringFilesBack)
{
    const juce::File home ("~"), trash = home.getChildFile (".local/share/Trash");
    const auto file = home.getChildFile (juce::String::fromUTF8 ("\xc3\x89t\xc3\xa9 50% #1.txt"));
    // The text serves as content and as the expected suffix. The first file still lies in the
    // trash when the second of the same name arrives, so that one becomes " (2)". The trash must
    // hold no such file beforehand.
    for (const auto* place : { "", " (2)" })
    {
        file.replaceWithText (place);
        ASSERT_TRUE (moveToTrash (file));
        EXPECT_FALSE (file.exists());
        const auto name = file.getFileNameWithoutExtension() + place + ".txt";
        EXPECT_EQ (trash.getChildFile ("files").getChildFile (name).loadFileAsString(), place);
        juce::StringArray note;
        note.addLines (trash.getChildFile ("info").getChildFile (name + ".trashinfo").loadFileAsString());
        ASSERT_GE (note.size(), 3);
        EXPECT_EQ (note[0], "[Trash Info]");
        EXPECT_EQ (juce::URL::removeEscapeChars (note[1]), "Path=" + file.getFullPathName());
        // The path is stored with escapes, since a bare space or # would not be valid in a URL.
        EXPECT_FALSE (note[1].containsAnyOf (" #")) << note[1];
        EXPECT_TRUE (note[2].startsWith ("DeletionDate=20"));
    }
}
#endif

TEST (Tables, NotesAreInTune)
{
    EXPECT_EQ (NOTE_TO_FREQ[69], 440.0);
    EXPECT_EQ (NOTE_TO_FREQ[9], 13.75);
    EXPECT_EQ (NOTE_TO_FREQ[0], 8.175798915643707);
    EXPECT_EQ (NOTE_TO_FREQ[127], 12543.853951415984);
    EXPECT_EQ (all_Note_Second[105], 1.0f / 440.0f);
    EXPECT_EQ (all_Note_Second[0], 0.9784977f);
    EXPECT_EQ (all_Note_Second[127], 0.00063776266f);
    // An entry is 8 divided by the note's frequency. Note 105 has 3520 Hz, and 8 / 3520 is the 1 /
    // 440 expected above.
    for (size_t note = 0; note < 128; ++note)
        EXPECT_NEAR (all_Note_Second[note] * NOTE_TO_FREQ[note], 8.0, 8e-6);
    EXPECT_EQ (noteNames[10], "A#");
}
