/*
 * Tests the main window at two levels. MainWindow runs it without a processor: messages go in
 * through `receive`, and `sent` reads what it posts back. The tests on PluginWindow and
 * ShapeEditorWindow use the whole plugin, where `play` runs the engine and the editor follows it.
 * They look at elements, pictures, files and repaints to see that the window shows the engine's
 * state and leaves it alone when it should. Some write to the user's preferences folder.
 */
#include "bus/CommandIds.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "editor/ComponentMessages.h"
#include "editor/EditorSize.h"
#include "editor/widgets/OnScreen.h"
#include "editor/widgets/PAXE_VUMETER.h"
#include "tables/UserFolders.h"
#include "tests/editor/MessagePump.h"
#include "tests/editor/ShapeEditorWindow.h"
#include "tools/SongPlayHead.h"

#include <gtest/gtest.h>

namespace
{
/** A main window without a processor. */
struct MainWindow : testing::Test
{
    MainWindow() { main.setSize (1000, 300); }

    // Delivers a batch of one message and expects it to be marked as no longer live, which shows
    // that the window has dealt with it.
    void receive (COMMAND_POST message)
    {
        CommandList batch;
        batch.push_back (std::make_unique<COMMAND_POST> (std::move (message)));
        main.COMMAND_execute_GUI_POST (batch);
        EXPECT_FALSE (batch.front()->live);
    }

    /** The values that were sent since the last call. */
    template <NamedMessage T>
    std::vector<int> sent()
    {
        // The list is local, so messages of other types that are collected here are gone after the
        // call. Ask for the type you need first.
        CommandList posts;
        main.collectPosts (posts);
        std::vector<int> values;
        for (const auto& post : posts)
            if (const auto* content = contentOf<T> (*post))
                values.push_back (content->value);
        return values;
    }

    PAXE_GUI_MAIN main{ 4.0f };
};

/** Counts how often a component asks to be painted. */
struct RepaintCounter final : juce::CachedComponentImage
{
    void paint (juce::Graphics&) override {}
    // Returning true lets the repaint go on to the window as it would without a cached image, so
    // counting does not hold it back.
    bool invalidateAll() override { return ++count > 0; }
    bool invalidate (const juce::Rectangle<int>&) override { return ++count > 0; }
    void releaseResources() override {}
    int count = 0;
};
} // namespace

TEST_F (MainWindow, BarAndViewFitIntoAnySize)
{
    // The view is four times as wide as high: 1100 / 4 = 275, and 38 for the bar makes 313. At a
    // height of 333 the spare 20 are split, which moves both down by 10. At 1600 x 300 the height
    // sets the limit: 36 + 264 = 300, the width is 4 * 264 = 1056, and (1600 - 1056) / 2 = 272
    // stay free on each side.
    const struct
    {
        int width, height;
        juce::Rectangle<int> browser, view;
    } cases[] = {
        { 1100, 313, { 0, 0, 1100, 38 }, { 0, 38, 1100, 275 } },  // the window's own proportion
        { 1100, 333, { 0, 10, 1100, 38 }, { 0, 48, 1100, 275 } }, // taller
        { 1100, 913, { 0, 300, 1100, 38 }, { 0, 338, 1100, 275 } },
        { 1600, 300, { 272, 0, 1056, 36 }, { 272, 36, 1056, 264 } }, // wider
    };
    for (const auto& [width, height, bar, shown] : cases)
    {
        main.setSize (width, height);
        EXPECT_EQ (main.getBrowser().getBounds(), bar) << width << " x " << height;
        EXPECT_EQ (main.getView().getBounds(), shown) << width << " x " << height;
    }
    receive (named (viewMessage::Proportion{ 5.0f }));
    EXPECT_EQ (main.getView().getHeight(), main.getView().getWidth() / 5);
}

TEST_F (MainWindow, FillsEachSizeOfItsOwnProportion)
{
    for (int height = 200; height < 1200; ++height)
        for (const auto width : { height * editorSize::aspect (4.0f), height * editorSize::aspect (4.0f) + 0.5 })
        {
            main.setSize ((int) width, height);
            ASSERT_EQ (main.getBrowser().getBounds().getTopLeft(), juce::Point<int>());
            ASSERT_EQ (main.getBrowser().getWidth(), (int) width);
            ASSERT_EQ (main.getView().getBounds().getBottomRight(), juce::Point ((int) width, height));
        }
}

TEST_F (MainWindow, ModesExcludeEachOther)
{
    using namespace componentMessage;
    using presetMessage::SetLockMode;
    (void) sent<SetLockMode>();
    // The values count from the first lock: lockNone + 1 sends 0, and lockNone itself sends -1,
    // which stands for no lock.
    for (int id : { lockNone + 1, lockNone + 2, lockNone + 3, (int) lockUser, (int) lockNone })
        main.handleCommandMessage (id);
    EXPECT_EQ (sent<SetLockMode>(), (std::vector{ 0, 1, 2, 3, -1 }));

    for (const auto id : { midiLearnOn, midiLearnOff, helpOn, settingsOn })
    {
        main.handleCommandMessage (id);
        // Each of the other modes ends the lock, even if none was set.
        EXPECT_EQ (sent<SetLockMode>(), std::vector{ -1 });
    }
    main.handleCommandMessage (midiLearnOn);
    // Only one value is left, although the loop above also switched learning on and off: the calls
    // for SetLockMode have taken those messages away.
    EXPECT_EQ (sent<midiMessage::SetMidiLearn>(), std::vector{ 1 });
}

TEST_F (MainWindow, HelpLiesOverTheMetersWhileItSpeaks)
{
    auto& strip = main.getBrowser();
    // Lets the given time pass in steps of a tenth of a second and returns the right edge of the
    // visible help, or 0 if there is none. The default of two seconds is long enough for help to
    // go away.
    const auto rightOfBar = [&] (float seconds = 2.0f)
    {
        for (; seconds > 0.0f; seconds -= 0.1f)
            strip.advance (0.1f);
        for (const auto* part : strip.getChildren())
            if (dynamic_cast<const PAXE_HELP*> (part) != nullptr && part->isVisible())
                return part->getRight();
        return 0;
    };
    const auto lock = std::ranges::find_if (strip.getChildren(), [] (const auto* part)
                                            { return dynamic_cast<const LockButton*> (part) != nullptr; });
    // Switches help on, but without a text nothing may cover the meters yet.
    receive (named (presetMessage::BrowserState{ .preset = { "INIT" }, .showsHelp = true }));
    EXPECT_EQ (rightOfBar(), 0);
    strip.showHelp ("What it does", 3);
    EXPECT_EQ (rightOfBar(), (*lock)->getX());
    strip.showHelp ({}, -1);
    EXPECT_GT (rightOfBar (0.5f), 0) << "on the way to the next control";
    EXPECT_EQ (rightOfBar(), 0);

    strip.showHelp ("What it does", 3);
    EXPECT_GT (rightOfBar(), 0);
    // Stands for a mouse button that is held down. This is global state of the framework, so it is
    // set back right after the call that reads it.
    juce::ModifierKeys::currentModifiers = juce::ModifierKeys::leftButtonModifier;
    strip.showHelp ({}, -1);
    juce::ModifierKeys::currentModifiers = {};
    EXPECT_EQ (rightOfBar (0.5f), 0) << "the hand on a control wants the meters";

    for (const auto* part : strip.getChildren())
        if (const auto* settings = dynamic_cast<const PAXE_PREFERENCE_SHOW*> (part))
            for (const auto isOpen : { true, false })
            {
                settings->onClick ({});
                strip.showHelp ("What it does", 3);
                EXPECT_EQ (rightOfBar() > 0, ! isOpen) << "it comes back after the settings";
            }
}

TEST_F (MainWindow, OnlyAHandDecidesWhetherNewInstancesShowHelp)
{
    const auto marker = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("helpactive.txt");
    // The existence of this file is the setting itself. A message that says help is shown must not
    // create it again.
    marker.deleteFile(); // switched off in another window
    receive (named (presetMessage::BrowserState{ .preset = { "INIT" }, .showsHelp = true }));
    EXPECT_FALSE (marker.exists());

    const auto& parts = main.getBrowser().getChildren();
    const auto settings = std::ranges::find_if (
        parts, [] (const auto* part) { return dynamic_cast<const PAXE_PREFERENCE_SHOW*> (part) != nullptr; });
    // Help has no type of its own to search for, so it is found as the child just before the
    // settings. The cast throws if that order changes and another kind of part stands there.
    const auto& help = dynamic_cast<const IconButton&> (**std::prev (settings));
    for (const auto isShown : { false, true })
    {
        // Help is on after the message, so the first click switches it off and the second on,
        // which leaves the file in place.
        help.onClick ({});
        EXPECT_EQ (marker.exists(), isShown);
    }
}

TEST_F (MainWindow, NoMessageOfTheEngineIsTooStrange)
{
    FFX_List list;
    // The list has a gap at position 2, which has to be kept, so that later positions still fit
    // those of the engine.
    for (int i = 0; i < 5; ++i)
        list.push_back (i == 2 ? nullptr : std::make_unique<FFX_Element>());
    receive (named (viewMessage::ElementList{ std::move (list) }));
    EXPECT_EQ (main.getView().getElements().size(), 5u);

    // An ordinary element, the gap, the first position past the end, one far beyond it, and a
    // negative one.
    for (const auto element : { 0, 2, 5, 300, -7 })
    {
        receive (named (viewMessage::ElementMoved{ .element = element, .in = 1.0f }));
        receive (named (viewMessage::ElementShape{ element, PAXE_SHAPE_Store::ramp() }));
        receive (named (viewMessage::ElementVisible{ element, false }));
        receive (named (viewMessage::ElementLabel{ element, true, "text" }));
        receive (named (viewMessage::UndoState{ element, 1.0f }));
        receive (named (shapeMessage::MorphMoved{ .value = 1.0f, .knob = element }));
        receive (named (VISUALIZER_for_WTS_Structure{ .area = { element }, .points = { { 0.5f, 0.5f } } }));
    }
    // Sends each id without any content, so a handler must not count on finding some.
    for (int id = command::first; id <= command::importPack; ++id)
        if (id != command::presetHasNoFile) // a box needs a display
            receive ({ .id = id });
    EXPECT_EQ (main.getView().getElements().size(), 5u);
}

TEST_F (PluginWindow, ShowsTheChainAndFollowsIt)
{
    // The engine already runs before the window opens, so the window has to catch up with it.
    play (3);
    open();
    play (20);
    const auto& elements = editor->getMainWindow().getView().getElements();
    ASSERT_EQ (elements.size(), processor.chain.master_sg_list.size());

    const auto volume = std::ranges::find_if (elements, [] (auto& e) { return e->finalLabel.starts_with ("VOLUME"); });
    ASSERT_NE (volume, elements.end());
    const auto before = (*volume)->currentIn;
    play (40);
    EXPECT_NE ((*volume)->currentIn, before) << "the shape plays";

    const auto picture = editor->createComponentSnapshot (editor->getLocalBounds());
    EXPECT_EQ (picture.getWidth(), editor->getWidth());
}

TEST_F (PluginWindow, LightsEachKnobUpToWhereItStands)
{
    const auto& records = processor.chain.host_params;
    // Fetches the elements after playing, since the list may have been filled anew. A knob is
    // found by way of its parameter: the position in the host's records is the element's
    // `paramSlot`.
    const auto expectLit = [&] (const char* when, float value)
    {
        play (20);
        const auto& elements = editor->getMainWindow().getView().getElements();
        for (const auto* name : { "Output", "Dirt", "Crush", "Volume Range" })
        {
            const auto slot =
                std::ranges::find_if (records, [&] (auto& r) { return r->name == name; }) - records.begin();
            const auto knob = std::ranges::find_if (elements, [&] (auto& e) { return e->paramSlot == slot; });
            ASSERT_NE (knob, elements.end());
            EXPECT_NEAR ((*knob)->followOut, value, 1e-4f) << name << ' ' << when;
        }
    };
    const auto set = [&] (float value)
    {
        for (const auto& record : records)
            if (! record->is_choice)
                record->param->setValue (value);
    };

    set (0.6f);
    open();
    expectLit ("before the first block", 0.6f);

    // Saved while everything stands at 0.6, so that loading it after the move to 0.3 has something
    // to bring back.
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    set (0.3f);
    expectLit ("by the host", 0.3f);
    processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    expectLit ("after a project", 0.6f);
}

TEST_F (PluginWindow, MetersTellLeftFromRight)
{
    open();
    juce::MidiBuffer midi;
    for (int i = 0; i < 60; ++i)
    {
        // Made anew for each round, because processBlock writes its output into the same buffer.
        juce::AudioBuffer<float> block (2, 256);
        for (const auto& [channel, level] : { std::pair (0, 0.8f), { 1, 0.2f } })
            juce::FloatVectorOperations::fill (block.getWritePointer (channel), level, block.getNumSamples());
        processor.processBlock (block, midi);
        editor->tick();
    }
    auto& strip = editor->getMainWindow().getBrowser();
    strip.advance (0.01f);

    int meters = 0;
    for (auto* part : strip.getChildren())
        if (auto* meter = dynamic_cast<PAXE_VUMETER*> (part))
        {
            ++meters;
            const auto picture = meter->createComponentSnapshot (meter->getLocalBounds());
            // Measures a bar as the number of pixels from the left edge up to the first dark one.
            // The upper half of a meter shows the left channel and the lower half the right one.
            const auto barAt = [&] (int y)
            {
                int length = 0;
                while (length < picture.getWidth() && picture.getPixelAt (length, y).getBrightness() > 0.13f)
                    ++length;
                return (float) length;
            };
            const auto left = barAt (picture.getHeight() / 4), right = barAt (picture.getHeight() * 3 / 4);
            // The shorter bar must be long enough for the ratio below to mean something: 0.8 / 0.2
            // = 4, with room for whole pixels.
            EXPECT_GT (right, 2.0f);
            EXPECT_NEAR (left / right, 4.0f, 1.0f) << "meter " << meters;
        }
    // Without this the test would pass if no meter were found.
    EXPECT_EQ (meters, 2);
}

TEST_F (PluginWindow, APressOnADarkPanelLightsItUp)
{
    open();
    play (20);
    auto& view = editor->getMainWindow().getView();
    const auto& elements = view.getElements();
    // Elements are found by the start of their label; a label that is missing gives the size of
    // the list, which is no valid position.
    const auto positionOf = [&] (const char* label)
    {
        return (int) (std::ranges::find_if (elements, [=] (auto& e) { return e->finalLabel.starts_with (label); })
                      - elements.begin());
    };
    const auto shape = positionOf ("FILTER:MORPH"), toggle = positionOf ("FILTER:W(");
    // Four elements that sleep as long as the filter is off. The press goes to the first of them
    // only, and all four must wake.
    const std::array sleepers{ shape, positionOf ("+CUTOFF"), positionOf ("+AMOUNT"), positionOf ("*FILTER TYPE") };
    for (const auto position : sleepers)
        EXPECT_FALSE (view.isActive (position)) << elements[(size_t) position]->finalLabel;

    const auto& e = *elements[(size_t) shape];
    // Boxes are fractions of the view, so the centre is scaled by its size.
    const juce::Point at ((e.x + 0.5f * e.w) * (float) view.getWidth(), (e.y + 0.5f * e.h) * (float) view.getHeight());
    const auto now = juce::Time::getCurrentTime();
    view.mouseDown ({ juce::Desktop::getInstance().getMainMouseSource(), at, juce::ModifierKeys::leftButtonModifier,
                      0.0f, 0.0f, 0.0f, 0.0f, 0.0f, &view, &view, now, at, now, 1, false });
    pumpMessages();
    play (20);
    EXPECT_TRUE (processor.chain.preset.star) << "an edit like any other";
    EXPECT_EQ (elements[(size_t) toggle]->currentIn, 1.0f);
    for (const auto position : sleepers)
        EXPECT_TRUE (view.isActive (position)) << elements[(size_t) position]->finalLabel;
}

/** They belong to the window: so the framework also keeps the press elsewhere in it that closes them. */
TEST_F (PluginWindow, HasMenusOfItsSize)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
        GTEST_SKIP() << "no display";
    open();
    play (20);
    auto& view = editor->getMainWindow().getView();
    const auto& elements = view.getElements();
    const auto volume = std::ranges::find_if (elements, [] (auto& e) { return e->finalLabel.starts_with ("VOLUME:"); });
    // In the view's own coordinates, which stay the same when the editor is scaled, so one point
    // serves both rounds.
    const auto at = scaledTo (boxOf (**volume), view.getLocalBounds().toFloat().getBottomRight()).getCentre();
    juce::Component host;
    host.addAndMakeVisible (*editor);
    host.addToDesktop (0);
    for (const auto scale : { 1.0f, 2.0f })
    {
        editor->setScaleFactor (scale);
        view.mouseDown (mouseEventOn (view, at, at, juce::ModifierKeys::rightButtonModifier));
        auto* menu = juce::ModalComponentManager::getInstance()->getModalComponent (0);
        ASSERT_NE (menu, nullptr);
        EXPECT_EQ (menu->getDesktopScaleFactor(), scale);
        // Closes the menu, and the pump lets that happen before the next round looks for the modal
        // component in front.
        menu->exitModalState (0);
        pumpMessages();
    }
}

/** The host unmaps its own window, and the framework hears nothing of it. Open menus close then. */
TEST_F (PluginWindow, KnowsWhenTheHostHidesIt)
{
    if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
        GTEST_SKIP() << "no display";
    open();
    juce::Component host;
    host.setSize (editor->getWidth(), editor->getHeight());
    host.addToDesktop (0);
    host.setVisible (true);
    // The editor becomes a native child of the host's window, not a child component of it. That is
    // why the framework still says below that it is showing after the host has been hidden.
    editor->addToDesktop (0, host.getWindowHandle());
    editor->setVisible (true);
    EXPECT_TRUE (isOnScreen (editor->getMainWindow()));
    host.setVisible (false);
    EXPECT_TRUE (editor->isShowing());
    EXPECT_FALSE (isOnScreen (editor->getMainWindow()));
}

TEST_F (PluginWindow, OpensWithEverythingAwakeThatTheHostSwitchedOn)
{
    // Switched on before the window exists, so the panel has to be awake from the start and not
    // through a change that the window sees.
    for (auto* parameter : processor.getParameters())
        if (parameter->getName (100) == "Filter On")
            parameter->setValueNotifyingHost (1.0f);
    open();
    play (20);
    const auto& view = editor->getMainWindow().getView();
    for (size_t i = 0; i < view.getElements().size(); ++i)
        if (const auto& label = view.getElements()[i]->finalLabel; label.starts_with ("FILTER:MORPH"))
        {
            EXPECT_TRUE (view.isActive ((int) i));
        }
}

TEST_F (PluginWindow, OpensAndClosesAsOftenAsOneLikes)
{
    for (int i = 0; i < 20; ++i)
    {
        open();
        // Closes after 0, 1, 2 or 3 blocks, so also before the engine has run even once with the
        // window open.
        play (i % 4);
        editor.reset();
        EXPECT_FALSE (processor.editorOpen);
        // The engine must also run on without a window.
        play (1);
    }
}

TEST_F (ShapeEditorWindow, SaysWhatADraggedPresetWouldDo)
{
    auto& window = editor->getMainWindow();
    const auto brightness = [&]
    {
        // A whole second lets the fade end before the picture is taken.
        window.advance (1.0f);
        // A pixel near the corner, dark in the normal window and bright while the drop hint lies
        // over it.
        return editor->createComponentSnapshot (editor->getLocalBounds()).getPixelAt (3, 3).getBrightness();
    };
    const auto preset = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().getChildFile ("INIT.txt");
    EXPECT_LT (brightness(), 0.2f);
    editor->fileDragEnter ({ preset.getFullPathName() }, 0, 0);
    EXPECT_GT (brightness(), 0.9f);
    editor->fileDragExit ({});
    EXPECT_LT (brightness(), 0.2f);
}

TEST_F (ShapeEditorWindow, RestsWithTheSong)
{
    SongPlayHead song (48000.0);
    processor.setPlayHead (&song);
    auto& repaints = *new RepaintCounter;
    editor->getMainWindow().setCachedComponentImage (&repaints); // owns it from now on
    // Expects repaints while the song plays, so that the later zero means rest and not a counter
    // that is out of use. After the stop, 400 blocks go by uncounted, and in the next 100 not a
    // single repaint may come.
    const auto expectRest = [&] (const char* what)
    {
        song.playing = true;
        repaints.count = 0;
        play (100);
        EXPECT_GT (repaints.count, 0) << what;

        song.playing = false;
        play (400); // lights fade out
        repaints.count = 0;
        play (100);
        EXPECT_EQ (repaints.count, 0) << what;
    };
    expectRest ("a shape");
    // Leaves the shape editor, so the second round measures the main view.
    frame->onClose();
    expectRest ("the main view");
    editor->getMainWindow().setCachedComponentImage (nullptr); // it counts into this function
    // The song is local and ends with this function, before the processor does.
    processor.setPlayHead (nullptr);
}

TEST_F (PluginWindow, ReportsAndRemembersItsHeightOnce)
{
    open();
    editor->setSize (1400, 520);
    editor->tick();
    play (2);
    EXPECT_EQ (processor.editorHeight, 520);
    const auto file = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("last_resized_H.txt");
    EXPECT_EQ (file.loadFileAsString(), "520\r\n");
    // Removed so that a second write would show: a tick without a new height must not bring it
    // back.
    file.deleteFile();
    editor->tick();
    EXPECT_FALSE (file.exists());
}

TEST_F (PluginWindow, TakesThePageKeysForATelvorSlotAlone)
{
    const juce::KeyPress pageDown (juce::KeyPress::pageDownKey), space (juce::KeyPress::spaceKey);
    open();
    EXPECT_FALSE (editor->keyPressed (pageDown));
    editor.reset();

    // The same key that was turned down before is taken once the chain holds this slot, while the
    // space bar stays with the host.
    const auto telvor = juce::parseXML (R"(<FX><PGUI SHO="1"/><FXC><FXCHAIN A="1"><FX0 D="9"/></FXCHAIN></FXC></FX>)");
    processor.chain.load_XML_PAXE_FX (telvor.get());
    // The rebuild follows the load, and both come before open(), so the new window starts with
    // this chain.
    processor.chain.Rebuild_FX_and_send_to_GUI (false);
    open();
    EXPECT_FALSE (editor->keyPressed (space));
    EXPECT_TRUE (editor->keyPressed (pageDown));
    EXPECT_TRUE (processor.pageDownHeld);
    editor->tick();
    EXPECT_FALSE (processor.pageDownHeld) << "another window has the keyboard";
}

TEST_F (PluginWindow, GoesThroughTheShapesAndLeavesEverythingAsItWas)
{
    open();
    // Lets the start settle first, as the saved state is compared byte by byte at the end.
    play (60);
    juce::MemoryBlock before, after;
    processor.getStateInformation (before);

    // The name of the node in the visible shape editor, or an empty string when the main view is
    // shown.
    const auto shown = [this]
    {
        const auto* shapes = editor->getMainWindow().getShapeEditor();
        return shapes != nullptr && shapes->isVisible() ? shapes->getNode().name() : juce::String();
    };
    const auto& elements = editor->getMainWindow().getView().getElements();
    // Goes by position and looks each element up again, since the list can have gaps and opening
    // an editor may change it.
    for (int i = 0; i < (int) elements.size(); ++i)
        if (elements[(size_t) i] != nullptr && isShape (elements[(size_t) i]->kind))
        {
            editor->getMainWindow().getView().onEditShape (i, 0.0f, 1.0f);
            play (40);
            // A label starts with the node's name and a colon, which shows that the editor opened
            // on the element that was asked for.
            EXPECT_TRUE (juce::String (elements[(size_t) i]->finalLabel).startsWith (shown() + ":")) << shown();
        }
    const auto last = shown();
    // Makes sure that some editor was open, as otherwise the comparison after reopening would hold
    // for two empty names.
    ASSERT_NE (last, "");

    // The host closes the window, and opens it again: the shape is still there.
    editor.reset();
    play (5);
    open();
    play (5);
    EXPECT_EQ (shown(), last);
    editor->getMainWindow().getShapeEditor()->onClose();
    play (40);
    EXPECT_EQ (shown(), "");
    EXPECT_TRUE (editor->getMainWindow().getView().isVisible());

    processor.getStateInformation (after);
    // Looking at shapes is not an edit: neither the project nor the mark of a changed preset may
    // show it.
    EXPECT_EQ (before, after);
    EXPECT_FALSE (processor.chain.preset.star);
}
