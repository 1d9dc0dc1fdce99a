/*
 * Drives the preset strip of a real plugin window together with the engine and the files on disk,
 * and checks all three after each action. A test sends a command, a click or a dropped file,
 * answers the box that opens, and lets settle() carry the work through window, engine and file
 * jobs before it looks. Where the moment in between matters, it calls answerTopBox() and
 * pumpMessages() itself and settles later. AutoSaveSession adds three saved presets with known
 * output levels and a running auto-save session. The tests write to ~/Desktop and delete
 * ~/.local/share/Trash, so the home they run with must be able to lose both.
 */
#include "chain/PresetTag.h"
#include "editor/ComponentMessages.h"
#include "editor/HelpTopics.h"
#include "editor/mainview/ControlGeometry.h"
#include "tables/UserFolders.h"
#include "tests/FullDisk.h"
#include "tests/editor/Boxes.h"
#include "tests/editor/MouseEvents.h"
#include "tests/editor/PluginWindow.h"

#include <numeric>
#include <set>

namespace
{
// Searches depth first and returns the first match, or null. A child is tested before its own
// children, and the parent itself is not tested.
template <typename Type>
Type* findChild (juce::Component& parent)
{
    for (auto* child : parent.getChildren())
    {
        if (auto* found = dynamic_cast<Type*> (child))
            return found;
        if (auto* found = findChild<Type> (*child))
            return found;
    }
    return nullptr;
}

juce::File folder() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets(); }

/** The strip with everything behind it: the engine, its files and a desktop for the boxes. */
struct PresetStrip : PluginWindow
{
    // GTEST_SKIP returns from this function only, so a derived fixture has to ask IsSkipped()
    // before it goes on. The desktop folder is made because exports and dropped files lie there.
    void SetUp() override
    {
        if (! hasDisplay())
            GTEST_SKIP() << "no display";
        juce::File ("~/Desktop").createDirectory();
        open();
        settle();
    }

    // Asks the editor each time instead of keeping a reference, as a test may close the window and
    // open another.
    PAXE_GUI_PRESET& strip() { return editor->getMainWindow().getBrowser(); }
    const PresetNavigator& presets() { return strip().getPresets(); }

    /** Until the engine has done all work with files and the window has heard of it. */
    void settle()
    {
        // One round is not always enough: a message can start work in the engine, that can start a
        // job with files, and its result comes back as a message again.
        for (int i = 0; i < 3; ++i)
        {
            pumpMessages();
            play (3);
            processor.files.finishAll();
        }
        // Messages are pumped once more after the fade, so that the window also hears what the
        // engine did at its end.
        play (60); // a preset waits for its fade
        pumpMessages();
    }

    // A box that the command opens is still open on return and waits for answer().
    void ask (componentMessage::Id message)
    {
        strip().handleCommandMessage (message);
        settle();
    }

    // In most boxes here 1 agrees and 0 declines. In a menu the number is that of the item.
    void answer (int result)
    {
        answerTopBox (result);
        settle();
    }

    void click (juce::Component& part, int button = juce::ModifierKeys::leftButtonModifier, juce::Point<float> at = {})
    {
        // Calls mouseDown() directly and sends no release, so it works for parts that act on the
        // press. Position and press position are the same, with one click and no drag.
        const auto now = juce::Time::getCurrentTime();
        part.mouseDown ({ juce::Desktop::getInstance().getMainMouseSource(), at, juce::ModifierKeys (button), 0.0f,
                          0.0f, 0.0f, 0.0f, 0.0f, &part, &part, now, at, now, 1, false });
        settle();
    }

    void saveAs (const juce::String& name)
    {
        // The command puts a text field into the strip. The text is set without a change message,
        // and the return key's callback is called by hand. A question about an existing file, or a
        // complaint about the name, is left for the caller to answer.
        ask (componentMessage::savePreset);
        auto* field = findChild<juce::TextEditor> (strip());
        ASSERT_NE (field, nullptr);
        field->setText (name, false);
        field->onReturnKey();
        settle();
    }

    juce::String rankOf (const juce::File& file)
    {
        // A file without a tag gives "none", which differs from each rank that the tests expect.
        return PresetTag::of (file).value_or (PresetTag{ {}, "none" }).rank;
    }

    juce::String bodyOf (const juce::File& file)
    {
        // Keeps the text up to and including the last ":END" and drops the rest, where the rank
        // lies. So two bodies can be equal although one preset has a star and the other has none.
        // Without ":END" the whole text comes back.
        return file.loadFileAsString().upToLastOccurrenceOf (":END", true, false);
    }
};
} // namespace

TEST_F (PresetStrip, SavesStarsMovesAndDeletes)
{
    const auto factory = presets().list().entries.size();
    EXPECT_GT (factory, 10u);

    // Only a name is typed, never a path, and "~" is no home.
    saveAs ("~a/b:c*?");
    // JUCE takes a path that begins with "~" for an absolute one and would look in a home
    // directory. The "./" in front keeps it inside the presets folder.
    const auto file = folder().getChildFile ("./~abc.txt");
    ASSERT_TRUE (file.existsAsFile());
    EXPECT_EQ (rankOf (file), "A10");
    EXPECT_EQ (presets().file(), file);
    EXPECT_EQ (presets().list().entries.size(), factory + 1);
    EXPECT_EQ (processor.chain.preset.name, "~abc");
    // The slash is taken out and nothing is left, so a box opens and the list stays as long as it
    // was.
    saveAs ("/");
    ASSERT_NE (topBox(), nullptr) << "too short";
    answer (1);
    EXPECT_EQ (presets().list().entries.size(), factory + 1);

    // Another sound under the same name: only when the user says so.
    const auto first = bodyOf (file);
    // The blocks played afterwards let the engine take the new value before it is saved.
    processor.chain.host_params[5]->param->setValueNotifyingHost (0.9f);
    play (20);
    saveAs ("~abc");
    answer (0);
    EXPECT_EQ (bodyOf (file), first);
    saveAs ("~abc");
    answer (1);
    const auto body = bodyOf (file);
    EXPECT_NE (body, first);

    // Star and move change the tag and nothing else.
    strip().toggleFavourite();
    settle();
    EXPECT_EQ (rankOf (file), "A11");
    EXPECT_EQ (presets().entry()->rank, "A11");
    EXPECT_TRUE (processor.chain.preset.favourite);
    ask (componentMessage::movePreset);
    // Read while the menu is open, as the names may change after the move. Item 2 is the second
    // name, hence index 1.
    const auto pack = folder().getChildFile (strip().getPackNames()[1]);
    answer (2);
    const auto moved = pack.getChildFile ("./~abc.txt");
    EXPECT_FALSE (file.exists());
    EXPECT_EQ (rankOf (moved), "A11");
    EXPECT_EQ (bodyOf (moved), body);
    EXPECT_EQ (presets().file(), moved);
    EXPECT_EQ (presets().sectionName(), pack.getFileName());
    EXPECT_EQ (processor.chain.preset.name, pack.getFileName() + "/~abc");

    // A saved preset loads as it was.
    EXPECT_TRUE (presets().entry() != nullptr);
    // Loads the file again from its new place, with the value that was stored before the star and
    // the move.
    ask (componentMessage::presetChosen);
    EXPECT_NEAR (processor.chain.host_params[5]->param->getValue(), 0.9f, 0.01f);

    ask (componentMessage::deletePreset);
    answer (0);
    EXPECT_TRUE (moved.existsAsFile());
    ask (componentMessage::deletePreset);
    answer (1);
    EXPECT_FALSE (moved.exists());
    // The trash folder of Linux desktops; a deleted preset is moved there and not erased.
    EXPECT_TRUE (juce::File ("~/.local/share/Trash/files/~abc.txt").existsAsFile());
    EXPECT_EQ (presets().list().entries.size(), factory);
}

TEST_F (PresetStrip, PacksTravel)
{
    saveAs ("First");
    strip().toggleFavourite();
    settle();
    saveAs ("Second"); // a favourite as well: it was made from one
    const auto body = bodyOf (folder().getChildFile ("Second.txt"));
    // The new pack takes the favourites, here First and Second. They move into its folder, lose
    // their star (A11 becomes A00) and are also zipped to the desktop. The signs "<" and ">" fall
    // out of the typed name.
    ask (componentMessage::exportPack);
    findChild<juce::TextEditor> (*topBox())->setText ("Travel <kit>", false);
    answer (1);

    const auto pack = folder().getChildFile ("Travel kit");
    const juce::File archive ("~/Desktop/QOLT Calyth Pro_PACK_Travel kit.zip");
    EXPECT_EQ (rankOf (pack.getChildFile ("First.txt")), "A00");
    EXPECT_EQ (presets().file(), pack.getChildFile ("Second.txt")) << "the current preset has moved";
    EXPECT_FALSE (processor.chain.preset.favourite);
    ASSERT_TRUE (archive.existsAsFile());
    const auto canMoveThere = [this]
    {
        // The strip looks for packs when the mouse comes over the save button's help topic, so
        // this message comes before the names are asked for. Otherwise the deleted folder below
        // could still be among them.
        editor->getMainWindow().handleCommandMessage (componentMessage::hoverTopic + (int) helpTopic::save);
        return strip().getPackNames().contains ("Travel kit");
    };
    EXPECT_TRUE (canMoveThere());

    pack.deleteRecursively();
    EXPECT_FALSE (canMoveThere());
    // With the folder gone, the files can only come back out of the archive.
    editor->filesDropped ({ archive.getFullPathName() }, 0, 0);
    settle();
    answer (1);
    EXPECT_EQ (bodyOf (pack.getChildFile ("Second.txt")), body);
    EXPECT_GE (presets().list().find (pack.getChildFile ("First.txt")), 0);
}

TEST_F (PresetStrip, FollowsItsPresetIntoAPackWithAnotherOfThatName)
{
    // Made without the strip, so that the pack already holds a Twin.txt when the favourite of the
    // same name is moved in. The newcomer has to become "Twin (2)", and both window and engine
    // have to follow it.
    const auto other = folder().getChildFile ("Twins/Twin.txt");
    other.getParentDirectory().createDirectory();
    folder().getChildFile ("INIT.txt").copyFileTo (other);
    saveAs ("Twin");
    strip().toggleFavourite();
    settle();

    ask (componentMessage::exportPack);
    findChild<juce::TextEditor> (*topBox())->setText ("Twins", false);
    answer (1);
    EXPECT_EQ (presets().name(), "Twin (2)");
    EXPECT_EQ (processor.chain.preset.file, presets().file()) << "an auto-save goes there";
}

TEST_F (PresetStrip, SaysWhatFailed)
{
    // What can't be written stays marked as edited.
    folder().getChildFile ("Blocked.txt/inside").createDirectory();
    saveAs ("Blocked");
    EXPECT_TRUE (processor.chain.preset.star);
    ASSERT_NE (topBox(), nullptr);
    answer (1);

    // A name that is too long is no full disk.
    const auto longest = juce::String::repeatedString ("n", 236);
    saveAs (longest);
    EXPECT_TRUE (folder().getChildFile (longest + ".txt").existsAsFile());
    saveAs (longest + "n");
    ASSERT_NE (topBox(), nullptr);
    answer (1);
    EXPECT_EQ (processor.chain.preset.name, longest);
    EXPECT_FALSE (processor.chain.preset.star);
    ask (componentMessage::deletePreset);
    answer (1);
    EXPECT_FALSE (folder().getChildFile (longest + ".txt").exists());

    // What can't go to the trash stays, and with it all presets.
    saveAs ("Kept");
    const juce::File trash ("~/.local/share/Trash");
    trash.deleteRecursively();
    // create() makes a plain file where the trash folder would be, so nothing can be moved into
    // it. The first box asks whether to delete, the second one tells of the failure.
    ASSERT_TRUE (trash.create() && trash.existsAsFile()) << "in the way";
    ask (componentMessage::deletePreset);
    answer (1);
    ASSERT_NE (topBox(), nullptr);
    answer (1);
    EXPECT_TRUE (folder().getChildFile ("Kept.txt").existsAsFile());
    trash.deleteFile();

    // Where no preset can be, there is no menu of them.
    const auto place = folder(), aside = place.getSiblingFile ("Aside");
    // The whole presets folder is moved aside and a plain file takes its place. Both steps are
    // undone at the end of the test, as later tests need the folder.
    ASSERT_TRUE (place.moveFileTo (aside) && place.create() && place.existsAsFile()) << "in the way";
    // With an empty list a click on the selector would first look for presets; as the folder is a
    // file, a message has to open in place of the menu.
    strip().setPresets ({});
    click (*findChild<PresetSelector> (strip()));
    EXPECT_NE (dynamic_cast<juce::AlertWindow*> (topBox()), nullptr);
    answer (1);
    place.deleteFile();
    aside.moveFileTo (place);
}

#if JUCE_LINUX
TEST_F (PresetStrip, LosesNothingOnAFullDisk)
{
    saveAs ("Kept");
    const auto file = folder().getChildFile ("Kept.txt");
    const auto text = file.loadFileAsString();

    // The trash lies on another disk, so that a file has to be copied there.
    const juce::File trash ("~/.local/share/Trash"), elsewhere ("/dev/shm/" + juce::Uuid().toString());
    // /dev/shm is a file system in memory on Linux, so a rename from the home directory can't
    // reach it and the content has to be copied. The link called "files" leads the trash there,
    // and the Uuid keeps separate runs apart.
    trash.deleteRecursively();
    trash.createDirectory();
    ASSERT_TRUE (elsewhere.createDirectory().wasOk()
                 && elsewhere.createSymbolicLink (trash.getChildFile ("files"), true));

    processor.chain.host_params[5]->param->setValueNotifyingHost (0.9f);
    play (20);
    {
        // The disk counts as full until the end of this block. Saving, starring and deleting are
        // tried in turn, and each one has to open a box that tells of the failure.
        const FullDisk full;
        saveAs ("Kept");
        // Agrees to replace Kept; the next box is the one about the failure.
        answer (1);
        ASSERT_NE (topBox(), nullptr);
        answer (1);
        EXPECT_TRUE (processor.chain.preset.star);
        strip().toggleFavourite();
        settle();
        ASSERT_NE (topBox(), nullptr);
        answer (1);
        EXPECT_FALSE (processor.chain.preset.favourite);
        ask (componentMessage::deletePreset);
        answer (1);
        ASSERT_NE (topBox(), nullptr);
        answer (1);
    }
    // Neither the failed save nor the failed star may have touched the file, so text and tag are
    // compared as a whole.
    EXPECT_EQ (file.loadFileAsString(), text);

    ask (componentMessage::deletePreset);
    answer (1);
    EXPECT_FALSE (file.exists());
    EXPECT_EQ (elsewhere.getChildFile ("Kept.txt").loadFileAsString(), text);
    // deleteRecursively() doesn't follow links by default, so it removes only the link, and the
    // folder behind it needs a call of its own.
    trash.deleteRecursively();
    elsewhere.deleteRecursively();
}
#endif

TEST_F (PresetStrip, AsksBeforeADroppedPresetReplacesOne)
{
    saveAs ("Dropped");
    const auto file = folder().getChildFile ("Dropped.txt");
    const auto mine = bodyOf (file);
    const juce::File dropped ("~/Desktop/Dropped.txt");
    // INIT's content under another name gives a body that differs from the one just saved.
    folder().getChildFile ("INIT.txt").copyFileTo (dropped);
    const juce::StringArray paths{ dropped.getFullPathName() };

    EXPECT_TRUE (editor->isInterestedInFileDrag (paths));
    editor->filesDropped (paths, 0, 0);
    answer (0);
    EXPECT_EQ (bodyOf (file), mine);
    editor->filesDropped (paths, 0, 0);
    answer (1);
    EXPECT_EQ (bodyOf (file), bodyOf (dropped));
    // The tag carries the name of the file and not the one that INIT's content came with.
    EXPECT_EQ (PresetTag::of (file)->name, "Dropped");
    EXPECT_EQ (presets().file(), file);

    // The pack of a project's preset may be on another computer.
    processor.chain.preset.name = "Elsewhere/Mine";
    processor.presetChanged = true;
    settle();
    editor->filesDropped (paths, 0, 0);
    settle();
    EXPECT_EQ (processor.chain.preset.name, "Elsewhere/Dropped");
}

TEST_F (PresetStrip, TakesOnlyFilesThatItKnows)
{
    const juce::File desktop ("~/Desktop");
    const struct
    {
        const char *name, *text;
        // Archives are judged by their names, with case: 150 is taken, 100 and 200 are not, and a
        // pack called "B" is too short. A text file is judged by how its content begins.
        bool isWanted;
    } cases[] = {
        { "QOLT Calyth Pro_UPDATE_150.zip", "", true },
        { "QOLT Calyth Pro_UPDATE_100.zip", "", false },
        { "QOLT Calyth Pro_UPDATE_200.zip", "", false },
        { "qolt calyth pro_UPDATE_150.zip", "", false },
        { "QOLT Calyth Pro_PACK_Bass.zip", "", true },
        { "QOLT Calyth Pro_PACK_B.zip", "", false },
        { "Mine.txt", "QOLT Calyth Pro_PRESET:x", true },
        { "Other.txt", "Another_PRESET:x", false },
        { "Notes.txt", "", false },
        { "Groove.mid", "", true },
        { "Sound.wav", "", false },
    };
    for (const auto& [name, text, isWanted] : cases)
    {
        const auto file = desktop.getChildFile (name);
        file.replaceWithText (text);
        EXPECT_EQ (editor->isInterestedInFileDrag ({ file.getFullPathName() }), isWanted) << name;
        // Two files at once are refused even when each alone would be taken.
        EXPECT_FALSE (editor->isInterestedInFileDrag ({ file.getFullPathName(), file.getFullPathName() }));
        file.deleteFile();
        // The name alone doesn't do: the file has to exist.
        EXPECT_FALSE (editor->isInterestedInFileDrag ({ file.getFullPathName() }));
    }
}

TEST_F (PresetStrip, TakesAPresetAfterARefusedFileFellOnTheSamePlace)
{
    const juce::File desktop ("~/Desktop");
    const auto notes = desktop.getChildFile ("Notes.txt"), mine = desktop.getChildFile ("Fallen.txt");
    notes.replaceWithText ("milk, eggs");
    folder().getChildFile ("INIT.txt").copyFileTo (mine);
    // Gives the editor a native window of its own, since getPeer() is needed to send drags the way
    // the system does.
    editor->addToDesktop (0);
    editor->setVisible (true);

    for (const auto& file : { notes, mine })
    {
        juce::ComponentPeer::DragInfo drag;
        drag.files.add (file.getFullPathName());
        // Both files go to the same point on purpose. JUCE asks for interest anew when the
        // component under the mouse changes, so a refusal of the notes could otherwise also hold
        // for the preset.
        drag.position = editor->getLocalBounds().getCentre();
        editor->getPeer()->handleDragMove (drag);
        editor->getPeer()->handleDragDrop (drag);
        settle();
    }
    EXPECT_EQ (presets().name(), "Fallen");
}

namespace
{
/** An auto-save session. The output level stands for the sound. */
struct AutoSaveSession : PresetStrip
{
    // The presets are saved before the session starts, so that each file holds exactly its level:
    // 0.2, 0.4 and 0.6. Choosing Mine comes last and gives each test the same start.
    void SetUp() override
    {
        PresetStrip::SetUp();
        if (IsSkipped())
            return;
        save ("Mine", 0.2f);
        save ("Next", 0.4f);
        save ("=C3 Lead", 0.6f);
        processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
        settle();
        startSession();
        choose ("Mine");
    }

    void TearDown() override
    {
        // The files would otherwise show up in the lists of later tests. Elsewhere is made by one
        // test only, and deleting a file that isn't there does no harm.
        processor.set_QOLT_Preference (preference::midiLoadsPresets, false, {});
        for (const auto* name : { "Mine", "Next", "=C3 Lead", "Elsewhere" })
            fileOf (name).deleteFile();
        settle();
    }

    static juce::File fileOf (const juce::String& name) { return folder().getChildFile (name + ".txt"); }
    juce::RangedAudioParameter& output() { return *processor.chain.host_params[0]->param; }

    /** As the window does, not the host, whose word would count for more than a preset's. */
    void set (float level)
    {
        processor.chain.host_params[0]->moveTo (level);
        play (20);
    }

    void save (const juce::String& name, float level)
    {
        // The level has to be in the engine before the file is written.
        set (level);
        saveAs (name);
    }

    void startSession()
    {
        ask (componentMessage::autoSaveSession);
        answer (1);
    }

    /** From the menu, which is asked for first when the list is empty. It closes by itself soon: no window of the tests
        has the keyboard. */
    void pick (const juce::String& name)
    {
        // Opens the menu, whose items count from 1 where the list counts from 0. Only one step is
        // played, so on return the new preset is shown while the old one still sounds.
        strip().handleCommandMessage (componentMessage::presetsMissing);
        answerTopBox (presets().list().find (name) + 1);
        play (1);
    }

    // Unlike pick(), waits until the fade is over and the auto-save is written.
    void choose (const juce::String& name)
    {
        pick (name);
        settle();
    }

    void turn (float level)
    {
        // Tells the window that a control was edited before the level moves. A plain set() leaves
        // this out.
        editor->getMainWindow().handleCommandMessage (componentMessage::valueEdited);
        set (level);
    }

    /** What a preset's file says of the output. */
    float levelIn (const juce::String& name)
    {
        const auto& nodes = processor.chain.sg_list;
        // The node called Output knows its place in a preset: that number plus 1 names the
        // element, "PR" and the number. Its PA attribute holds the level times 100000, so 0.21 is
        // stored as 21000.
        const auto node =
            std::ranges::find (nodes, "Output", [] (const auto& n) { return n->SG_PROPS.SG_NAME.view(); });
        const auto preset = presetFile::read (fileOf (name));
        const auto* data = presetFile::presetData (preset.root.get());
        const auto* control =
            data != nullptr ? data->getChildByName ("PR" + juce::String ((*node)->SG_PROPS.SG_VPG[PAXE_VPG_PRESET] + 1))
                            : nullptr;
        // No level is -1, so a file that can't be read fails each comparison.
        return control != nullptr ? static_cast<float> (control->getIntAttribute ("PA")) / 100000.0f : -1.0f;
    }
};
} // namespace

TEST_F (AutoSaveSession, SavesWhereTheSoundCameFrom)
{
    // Leaving Mine writes 0.21 into its file, and the output then takes the 0.4 of Next.
    turn (0.21f);
    choose ("Next");
    EXPECT_NEAR (levelIn ("Mine"), 0.21f, 1e-4f);
    EXPECT_NEAR (output().getValue(), 0.4f, 1e-4f);

    // A note calls another preset while Mine is on.
    choose ("Mine");
    juce::AudioBuffer<float> block (2, 256);
    juce::MidiBuffer midi;
    // Note 60 loads the preset whose name begins with "=C3". The window didn't choose it, so this
    // shows that auto-save follows the engine's preset: 0.61 goes to the lead, and Mine keeps
    // 0.21.
    midi.addEvent (juce::MidiMessage::noteOn (2, 60, 1.0f), 0);
    processor.processBlock (block, midi);
    settle();
    EXPECT_EQ (presets().name(), "=C3 Lead");
    turn (0.61f);
    choose ("Next");
    EXPECT_NEAR (levelIn ("Mine"), 0.21f, 1e-4f);
    EXPECT_NEAR (levelIn ("=C3 Lead"), 0.61f, 1e-4f);

    // A sound that came with a project has no file, whatever its name: a preset of that name may be another one.
    choose ("Mine");
    juce::MemoryBlock project;
    // Taken while Mine is on, so the project brings back that name but no file to save to.
    processor.getStateInformation (project);
    choose ("Next");
    processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    settle();
    EXPECT_EQ (presets().name(), "Mine");
    turn (0.9f);
    choose ("Next");
    // The change to Next is held back: the sound stays at 0.9 and Mine's file at 0.21. Only after
    // saving under a new name does the next choice go through.
    ASSERT_NE (topBox(), nullptr);
    EXPECT_EQ (topBox()->getName(), "Please save first");
    EXPECT_EQ (presets().name(), "Mine");
    EXPECT_NEAR (output().getValue(), 0.9f, 1e-4f);
    EXPECT_NEAR (levelIn ("Mine"), 0.21f, 1e-4f);
    answer (1);
    saveAs ("Elsewhere");
    choose ("Next");
    EXPECT_NEAR (levelIn ("Elsewhere"), 0.9f, 1e-4f);
    EXPECT_NEAR (levelIn ("Next"), 0.4f, 1e-4f);
}

TEST_F (AutoSaveSession, LosesNothingThatWasOnBefore)
{
    // The window opens with a preset on, and its file goes somewhere else.
    editor.reset();
    open();
    settle();
    startSession();
    turn (0.22f);
    choose ("Next");
    EXPECT_NEAR (levelIn ("Mine"), 0.22f, 1e-4f);

    turn (0.42f);
    // The edited preset has lost its file, and auto-save has to write it anew.
    fileOf ("Next").deleteFile();
    choose ("Mine");
    EXPECT_NEAR (levelIn ("Next"), 0.42f, 1e-4f) << "as a new file";
}

TEST_F (AutoSaveSession, KeepsEachSoundWhileTheNextOneLoads)
{
    // pick() doesn't settle, so Next is already shown while Mine still sounds. The 0.23 is
    // therefore an edit of Mine and must not land in Next.
    pick ("Next");
    turn (0.23f); // Mine sounds until the fade is over
    // Proves the premise: had the fade ended already, the output would be 0.4.
    ASSERT_NEAR (output().getValue(), 0.23f, 1e-4f);
    choose ("=C3 Lead");
    EXPECT_NEAR (levelIn ("Mine"), 0.23f, 1e-4f);
    EXPECT_NEAR (levelIn ("Next"), 0.4f, 1e-4f);
    EXPECT_NEAR (output().getValue(), 0.6f, 1e-4f);
}

TEST_F (AutoSaveSession, LeavesTheStartOfEveryInstanceAlone)
{
    const auto init = bodyOf (fileOf ("INIT"));
    choose ("INIT");
    // The edit is dropped without a question: INIT's file stays as it was, and Mine loads with its
    // 0.2.
    turn (0.3f);
    choose ("Mine");
    EXPECT_EQ (bodyOf (fileOf ("INIT")), init);
    EXPECT_NEAR (output().getValue(), 0.2f, 1e-4f);
}

TEST_F (PresetStrip, KeepsWhatItCouldNotAutoSave)
{
    saveAs ("Another");
    saveAs ("Draft");
    ask (componentMessage::autoSaveSession);
    answer (1);
    auto& output = *processor.chain.host_params[0]->param;
    // The order matters: the engine gets the value, then the window hears of an edit, and the tick
    // with the pump lets it act on that before the preset changes.
    output.setValueNotifyingHost (0.25f);
    play (20);
    editor->getMainWindow().handleCommandMessage (componentMessage::valueEdited);
    editor->tick();
    pumpMessages();

    const auto file = folder().getChildFile ("Draft.txt");
    // The selector's first child is the button for the previous preset. Its callback is called by
    // hand, and only messages are pumped, so the window moves on before the old sound has been
    // saved.
    dynamic_cast<IconButton&> (*findChild<PresetSelector> (strip())->getChildComponent (0)).onClick ({}); // previous
    pumpMessages();
    ASSERT_NE (presets().file(), file);
    file.deleteFile();
    // Makes Draft.txt a directory with something in it, so the pending auto-save can't write
    // there.
    file.getChildFile ("in the way").createDirectory();
    settle();

    // The window had already moved on. After the failure it has to return to Draft, with the sound
    // still at 0.25 and marked as edited.
    EXPECT_NE (topBox(), nullptr);
    EXPECT_NEAR (output.getValue(), 0.25f, 1e-4f);
    EXPECT_EQ (presets().file(), file);
    EXPECT_EQ (processor.chain.preset.name, "Draft");
    EXPECT_TRUE (processor.chain.preset.star);
}

TEST_F (PresetStrip, LoadsTheNextPresetAlthoughAnExportFailed)
{
    saveAs ("Next");
    saveAs ("Shown");
    const juce::File target ("~/Desktop/Shown.txt");
    // A directory with content lies where the exported file should go.
    target.getChildFile ("in the way").createDirectory();

    ask (componentMessage::exportPreset);
    // Not answer(), which would settle: the next preset has to be asked for while the export is
    // still under way.
    answerTopBox (1);
    pumpMessages();
    dynamic_cast<IconButton&> (*findChild<PresetSelector> (strip())->getChildComponent (0)).onClick ({}); // previous
    const auto next = presets().file();
    settle();

    EXPECT_NE (topBox(), nullptr) << "the export failed";
    // Unlike a failed auto-save, a failed export loses no sound, so the window must not go back.
    EXPECT_EQ (presets().file(), next);
    EXPECT_FALSE (processor.chain.preset.star);
    target.deleteRecursively();
}

TEST_F (PresetStrip, LocksAndLearnsOneAtATime)
{
    auto& lock = *findChild<LockButton> (strip());
    auto& midi = *findChild<MidiButton> (strip());
    const auto mode = [this] { return processor.chain.preset.lock_mode; };
    // Left clicks go round through five modes, with -1 between 3 and 0. A right click goes
    // straight to 3 from any place, here from 0.
    for (const auto expected : { 0, 1, 2, 3, -1, 0 })
    {
        click (lock);
        EXPECT_EQ (mode(), expected);
    }
    click (lock, juce::ModifierKeys::rightButtonModifier);
    EXPECT_EQ (mode(), 3) << "the user's own";

    click (midi);
    EXPECT_TRUE (processor.midiLearn);
    // Learning switches the lock off, and a click on the lock ends learning, so the two are not on
    // together.
    EXPECT_EQ (mode(), -1);
    click (lock);
    EXPECT_FALSE (processor.midiLearn);
    click (midi, juce::ModifierKeys::rightButtonModifier);
    EXPECT_TRUE (processor.chain.midi.keep_learned);
}

TEST_F (PresetStrip, TeachesAControlAControllerThatTheProjectKeeps)
{
    auto& midi = *findChild<MidiButton> (strip());
    auto& view = editor->getMainWindow().getView();
    // Sends controller 21 on channel 4 straight to a plugin. It takes the plugin as an argument so
    // that the reopened one below gets the same event.
    const auto turn = [] (PAXEAudioProcessor& plugin, int value)
    {
        juce::AudioBuffer<float> block (2, 256);
        block.clear();
        juce::MidiBuffer events;
        events.addEvent (juce::MidiMessage::controllerEvent (4, 21, value), 0);
        plugin.processBlock (block, events);
    };
    const auto& records = processor.chain.host_params;
    const auto dirt =
        std::ranges::find_if (records, [] (const auto& r) { return r->name == "Dirt"; }) - records.begin();

    // First learning is switched on, then the control is clicked, then the controller moves: that
    // links the two. The second click on the button ends learning, so the later value only turns
    // the control.
    click (midi);
    const auto control = std::ranges::find (view.getElements(), dirt, [] (const auto& e) { return e->paramSlot; });
    const auto size = view.getLocalBounds().toFloat().getBottomRight();
    // The box is scaled to the view's present size, and its centre is sure to hit the control.
    click (view, juce::ModifierKeys::leftButtonModifier, scaledTo (boxOf (**control), size).getCentre());
    turn (processor, 10);
    settle();
    click (midi);
    turn (processor, 64);
    // The tolerance rules out plain 64 / 127, which is about 0.5039.
    EXPECT_NEAR (records[static_cast<size_t> (dirt)]->param->getValue(), 0.5f, 1e-4f);

    juce::MemoryBlock project;
    processor.getStateInformation (project);
    // A second plugin that has learned nothing itself. It can only know the controller from the
    // project's data.
    PAXEAudioProcessor reopened;
    reopened.prepareToPlay (48000.0, 256);
    reopened.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    turn (reopened, 127);
    EXPECT_EQ (reopened.chain.host_params[static_cast<size_t> (dirt)]->param->getValue(), 1.0f);
}

TEST_F (PresetStrip, StoresAndShowsTwelvePreferences)
{
    const auto preferences = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences();
    // Reads all preferences from their folder and not from the toggles, so the comparison shows
    // what was really stored.
    const auto values = [&]
    {
        std::vector<bool> result;
        for (int i = 0; i < preference::count; ++i)
            result.push_back (preference::read (preferences, i));
        return result;
    };
    int shown = 0;
    for (auto* child : strip().getSettingsPage().getChildren())
    {
        // The page also has children that are hidden at this time; they are not clicked or
        // counted.
        if (! child->isVisible())
            continue;
        ++shown;
        const auto& toggle = dynamic_cast<PAXE_SG_SELECTOR&> (*child);
        const auto wasOn = toggle.isOn();
        const auto before = values();
        for (const auto isOn : { ! wasOn, wasOn })
        {
            click (*child);
            EXPECT_EQ (toggle.isOn(), isOn);
            const auto now = values();
            const auto changes =
                std::inner_product (now.begin(), now.end(), before.begin(), 0, std::plus(), std::not_equal_to());
            EXPECT_EQ (changes, isOn != wasOn ? 1 : 0);
        }
    }
    EXPECT_EQ (shown, 12);
}

TEST_F (PresetStrip, EachPartHasAHelpOfItsOwn)
{
    // Stands in for the main window and keeps the last command that the strip sends to its parent.
    // It is declared before the strip, so the strip is destroyed first.
    struct Owner final : juce::Component
    {
        void handleCommandMessage (int id) override { last = id; }
        int last = 0;
    } owner;
    PAXE_GUI_PRESET alone;
    owner.addAndMakeVisible (alone);

    std::set<int> topics;
    // A std::function, because the lambda has to call itself for the children of each child.
    const std::function<void (juce::Component&)> visit = [&] (auto& parent)
    {
        for (auto* child : parent.getChildren())
        {
            visit (*child);
            if (dynamic_cast<HoverPart*> (child) == nullptr)
                continue;
            child->mouseEnter (mouseEventOn (*child, {}, {}, 0));
            pumpMessages();
            // insert() says false for a number that is already in the set, so two parts with the
            // same help fail here.
            EXPECT_TRUE (topics.insert (owner.last).second);
            child->mouseExit (mouseEventOn (*child, {}, {}, 0));
            pumpMessages();
            EXPECT_EQ (owner.last, componentMessage::hoverEnd);
        }
    };
    visit (alone);
    EXPECT_EQ (topics.size(), 16u);
}

TEST_F (PresetStrip, DrawsItselfInEveryState)
{
    using namespace componentMessage;
    auto& main = editor->getMainWindow();
    // Sent directly and answered without settling; the loop below settles after each message.
    strip().handleCommandMessage (autoSaveSession);
    answerTopBox (1);
    for (const auto width : { 400, 660, 2000 })
    {
        editor->setSize (width, width / 3);
        for (const auto message : { lockNone + 2, (int) lockUser, (int) midiLearnOn })
        {
            main.handleCommandMessage (message);
            settle();
            // Moves the animations on by a whole step, so the picture shows the new state and not
            // the way to it.
            main.advance (1.0f);
            EXPECT_EQ (editor->createComponentSnapshot (editor->getLocalBounds()).getWidth(), width);
        }
        // Puts a state into the strip without asking the engine, so combinations can be drawn that
        // would take many steps to reach. This one also opens the settings page.
        auto state = named (presetMessage::BrowserState{ { "=C3 x", true, true }, true, true, 1, -1, false });
        strip().execute (state);
        strip().showHelp ("What it does", 3);
        main.advance (1.0f);
        EXPECT_TRUE (strip().getSettingsPage().isVisible());
        (void) editor->createComponentSnapshot (editor->getLocalBounds());
        auto init = named (presetMessage::BrowserState{ .preset = { "INIT" } });
        strip().execute (init);
    }

    strip().handleCommandMessage (presetsMissing);
    ASSERT_NE (topBox(), nullptr);
    const auto menu = topBox()->createComponentSnapshot (topBox()->getLocalBounds());
    EXPECT_GT (menu.getHeight(), 100);
    // Closes the menu without a choice.
    answerTopBox (0);
}

TEST_F (PresetStrip, BringsTheFactorysPresetsBack)
{
    auto& logo = *findChild<LogoButton> (strip());
    const auto lost = folder().getChildFile ("INIT.txt"), mine = folder().getChildFile ("Mine.txt");
    constexpr int left = juce::ModifierKeys::leftButtonModifier;
    saveAs ("Mine");
    // Counted with Mine and INIT both there, so the same number after installing shows that one
    // came back and the other wasn't lost.
    const auto all = presets().list().entries.size();

    // Installing brings what is missing and leaves the rest alone.
    lost.deleteFile();
    click (logo, left | juce::ModifierKeys::shiftModifier);
    answer (0);
    EXPECT_FALSE (lost.exists());
    click (logo, left | juce::ModifierKeys::shiftModifier);
    answer (1);
    ASSERT_NE (topBox(), nullptr) << "says that it is done";
    answer (1);
    EXPECT_TRUE (lost.existsAsFile());
    EXPECT_EQ (presets().list().entries.size(), all);

    // Restoring leaves the factory's alone, and the user's in the trash.
    click (logo, left | juce::ModifierKeys::altModifier);
    answer (0);
    EXPECT_TRUE (mine.existsAsFile());
    click (logo, left | juce::ModifierKeys::altModifier);
    answer (1);
    ASSERT_NE (topBox(), nullptr);
    answer (1);
    EXPECT_GE (presets().list().find (lost), 0);
    EXPECT_LT (presets().list().find (mine), 0);
    // The old folder goes to the trash as a whole, which is why Mine lies under Presets there.
    EXPECT_TRUE (juce::File ("~/.local/share/Trash/files/Presets/Mine.txt").existsAsFile());
}

TEST_F (PresetStrip, SaysWhetherAnUpdateIsInstalled)
{
    const auto updates = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Updates();
    const juce::File archive ("~/Desktop/QOLT Calyth Pro_UPDATE_150.zip"), outside ("~/outside");
    const auto readme = archive.getFileNameWithoutExtension() + "_ReadMe.txt";
    // Writes the content under the archive's name, drops it and returns the title of the box that
    // tells the result, or an empty string if there is none. The title is read before the answer,
    // which closes the box.
    const auto drop = [&] (juce::MemoryBlock content)
    {
        archive.replaceWithData (content.getData(), content.getSize());
        editor->filesDropped ({ archive.getFullPathName() }, 0, 0);
        const juce::String title = topBox() != nullptr ? topBox()->getName() : juce::String();
        answer (1);
        return title;
    };
    const auto pack = [] (juce::ZipFile::Builder& zip)
    {
        juce::MemoryOutputStream out;
        zip.writeToStream (out, nullptr);
        return out.getMemoryBlock();
    };
    // The stream keeps its own copy of the text, as it is read only when the archive is packed,
    // and the builder owns the stream.
    const auto add = [] (juce::ZipFile::Builder& zip, const juce::String& name, const juce::String& text)
    { zip.addEntry (new juce::MemoryInputStream (text.toRawUTF8(), text.getNumBytesAsUTF8(), true), 9, name, {}); };

    juce::ZipFile::Builder sound;
    add (sound, readme, "What is new");
    add (sound, "sub/data.xml", juce::String::repeatedString ("<data/>", 1000));
    const auto accented = juce::String::fromUTF8 ("\xc3\x89t\xc3\xa9.xml");
    add (sound, accented, "<summer/>");
    const auto whole = pack (sound);
    EXPECT_EQ (drop (whole), "New update Successfully installed");
    EXPECT_TRUE (updates.getChildFile (accented).existsAsFile());
    // "<data/>" has 7 characters, and 1000 of them make 7000 bytes. The ReadMe is shown or skipped
    // but isn't installed with the rest.
    EXPECT_EQ (updates.getChildFile ("sub/data.xml").getSize(), 7000);
    EXPECT_FALSE (updates.getChildFile (readme).exists());

    // A disk that is full leaves files too short in the same way.
    auto damaged = whole;
    const std::string_view bytes (static_cast<const char*> (whole.getData()), whole.getSize());
    // The first "data.xml" stands in the entry's own header, right before its packed data.
    // Skipping the 8 letters of the name and writing 8 bytes of 0xff spoils the data, while the
    // archive's directory at the end stays readable.
    std::memset (static_cast<char*> (damaged.getData()) + bytes.find ("data.xml") + 8, 0xff, 8);
    EXPECT_EQ (drop (damaged), "Couldn't Install update");
    EXPECT_EQ (drop ({ readme.toRawUTF8(), readme.getNumBytesAsUTF8() }), "Couldn't Install update");

    // Nothing is written outside the folder, not even through a link.
    const juce::File link ("~/Desktop/link");
    // The target has to exist when the link is added, so that it is stored as a link. It is
    // deleted after packing: if it were there again later, something would have been written
    // through the link.
    ASSERT_TRUE (outside.create() && outside.createSymbolicLink (link, true));
    juce::ZipFile::Builder linked;
    linked.addFile (link, 9, "data.txt");
    // The same name twice: the link comes first, then a text that would be written to where the
    // link leads.
    add (linked, "data.txt", "text");
    const auto trap = pack (linked);
    outside.deleteFile();
    EXPECT_EQ (drop (trap), "Couldn't Install update");
    EXPECT_FALSE (outside.exists());

    juce::ZipFile::Builder homeless;
    // JUCE takes a name that begins with "~" for an absolute path, so this entry names no place in
    // the updates folder, and the whole update is refused.
    add (homeless, "~" + juce::String::repeatedString ("x", 200), "text");
    EXPECT_EQ (drop (pack (homeless)), "Couldn't Install update");
}
