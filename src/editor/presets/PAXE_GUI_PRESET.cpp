/*
 * Lays out and paints the preset strip and carries messages both ways between its parts, the
 * engine and the window. Engine messages enter through execute and change what the parts show.
 * Clicks become posts, which wait until collectPosts moves them out, or component messages, which
 * handleCommandMessage handles itself or passes to the parent. The meter mode and the two panel
 * flags are shared state: they steer the layout, and a change made by hand is posted to the
 * engine. The help bar is placed by layOutPanels, from the bounds that resized has set before.
 */
#include "editor/presets/PAXE_GUI_PRESET.h"

#include "chain/SettingMessages.h"
#include "editor/ComponentMessages.h"
#include "editor/HelpTopics.h"
#include "editor/ProductInfo.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Typeface.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

using namespace presetMessage;

namespace
{
const juce::Colour background (0xff0a0c0e);
const juce::Colour starColour (0xffffd24a);
constexpr float helpPatience = 1.5f; // seconds: it greets, and it stays on the way from one control to the next
} // namespace

PAXE_GUI_PRESET::PAXE_GUI_PRESET()
    : presets (cache.presetsFolder)
    , link_button (icons::globe())
    , star_button (icons::star (false))
    , save_button (icons::plus())
    , undo_button (icons::undo())
    , redo_button (icons::redo())
    , help_button (icons::question())
{
    using namespace componentMessage;

    // This obliges paint to cover the whole area, which its fillAll does.
    setOpaque (true);
    for (const auto& [part, topic] :
         std::initializer_list<std::pair<HoverPart*, int>>{ { &logo, helpTopic::about },
                                                            { &link_button, helpTopic::makersPage },
                                                            { &star_button, helpTopic::favourite },
                                                            { &preset_selector, helpTopic::presetList },
                                                            { &save_button, helpTopic::save },
                                                            { &undo_button, helpTopic::undo },
                                                            { &redo_button, helpTopic::redo },
                                                            { &meter_in, helpTopic::inputMeter },
                                                            { &meter_out, helpTopic::outputMeter },
                                                            { &lock_button, helpTopic::lock },
                                                            { &midi_button, helpTopic::midiLearn },
                                                            { &help_button, helpTopic::help },
                                                            { &settings_button, helpTopic::settings } })
    {
        addAndMakeVisible (*part);
        // The topic is copied into the handler, because the loop variable is gone when the pointer
        // arrives. Going through handleCommandMessage gives these parts the look for newly saved
        // presets that comes with a hover.
        part->onHover = [this, t = topic] (bool isOver) { handleCommandMessage (isOver ? hoverTopic + t : hoverEnd); };
    }
    addChildComponent (bypass_note);
    addChildComponent (help_bar);
    // With an empty address the button stays hidden, and paint then starts the caption at the
    // logo's right edge.
    link_button.setVisible (*productInfo::makersPage != 0);
    star_button.setAccent (starColour);
    // Both stay unavailable until the engine's first UndoState says that there is something to
    // undo or redo.
    undo_button.setAvailable (false);
    redo_button.setAvailable (false);

    logo.onClick = [this] (const auto& keys)
    {
        // Shift asks with restore false, Alt alone with restore true. With both held, Shift
        // decides.
        if (keys.isLeftButtonDown() && (keys.isShiftDown() || keys.isAltDown()))
            return askForFactoryPresets (! keys.isShiftDown());
        sendToParent (*this, componentMessage::toggleAbout);
    };
    link_button.onClick = [] (const auto& keys)
    {
        const auto isPlain = ! keys.isAnyModifierKeyDown() && ! keys.isRightButtonDown();
        productInfo::open (isPlain ? productInfo::makersPage : productInfo::videoPage);
    };
    star_button.onClick = [this] (const auto&) { toggleFavourite(); };
    save_button.onClick = [this] (const auto& keys)
    {
        // The order settles mixed input: a right click with Shift held moves the preset and does
        // not delete it, and Alt with Shift exports.
        handleCommandMessage (keys.isPopupMenu()   ? movePreset
                              : keys.isAltDown()   ? componentMessage::exportPreset
                              : keys.isShiftDown() ? componentMessage::deletePreset
                                                   : savePreset);
    };
    undo_button.onClick = [this] (const auto&) { post ({ .id = command::undoParameter }); };
    redo_button.onClick = [this] (const auto&) { post ({ .id = command::redoParameter }); };
    // From the shared view a click gives this meter all the room. In either single mode it leads
    // back to both, so the hidden meter can be reached again.
    meter_in.onClick = [this] { selectMeter (meter_mode == 0 ? 1 : 0); };
    meter_out.onClick = [this] { selectMeter (meter_mode == 0 ? 2 : 0); };
    lock_button.onClick = [this] (const auto& keys) { cycleLock (keys); };
    midi_button.onClick = [this] (const auto& keys) { clickMidiLearn (keys); };
    help_button.onClick = [this] (const auto&)
    {
        // Opening or closing help by hand closes the settings too, since the bar stays away while
        // they are open. After this call help_open holds the new value, on which the marker file
        // and the message below depend.
        openPanels (! help_open, false);
        // Only a hand decides for new instances: the windows of older ones may still show it.
        const auto marker = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("helpactive.txt");
        if (help_open)
            marker.create();
        else
            marker.deleteFile();
        sendToParent (*this, help_open ? helpOn : helpOff);
    };
    settings_button.onClick = [this] (const auto&)
    {
        // The argument is the opposite of the page's present state. The next line asks the page
        // again and so reports the new one. Help keeps its own flag and comes back when the
        // settings close.
        openPanels (help_open, ! settings_page.isOpen());
        sendToParent (*this, settings_page.isOpen() ? settingsOn : settingsOff);
    };
    settings_page.onHover = [this] (int topic) { sendHoverTopic (*this, topic); };
}

//======================================================================================================================
// What the engine says

void PAXE_GUI_PRESET::execute (COMMAND_POST& m)
{
    // Each payload is looked at in place and left in the message. A message of another kind gives
    // null here and falls through to the next test.
    if (const auto* level = contentOf<viewMessage::InputLevel> (m))
    {
        meter_in.raise (level->left, level->right);
        bypass_note.setVisible (level->isStopped);
    }
    if (const auto* level = contentOf<viewMessage::OutputLevel> (m))
        meter_out.raise (level->left, level->right);
    if (const auto* state = contentOf<viewMessage::UndoState> (m))
    {
        undo_button.setAvailable (state->undos > 0);
        redo_button.setAvailable (state->redos > 0);
    }

    // Answers to earlier requests are dropped. If presets 7 and 8 were asked for in quick
    // succession, the answer for 7 changes nothing and is_loading stays set until 8 arrives.
    if (const auto* on = contentOf<PresetIsOn> (m); on != nullptr && on->choice == load_number)
        showPreset (on->preset);
    if (const auto* state = contentOf<BrowserState> (m))
        showState (*state);
    if (const auto* saved = contentOf<PresetSaved> (m))
    {
        // The engine has finished with the file, so it is released before the list is built anew
        // with the saved preset in it.
        file_being_saved = juce::File();
        cache.addNewPreset (saved->file);
        refreshList();
    }
    if (const auto* failed = contentOf<PresetSaveFailed> (m))
        saveFailed (failed->file);
    if (const auto* installed = contentOf<FactoryInstalled> (m))
        factoryInstalled (installed->failures);
    if (const auto* imported = contentOf<PackImported> (m))
        packImported (imported->result);
    if (const auto* midi = contentOf<midiMessage::MidiMapChanged> (m))
        showMidiMap (*midi);

    // These messages carry no payload that matters here, so the id alone tells them apart.
    switch (m.id)
    {
        case command::presetHasNoFile:
            askToSave ("This preset has no file yet, please save it before loading another one.");
            break;
        case command::midiActivity: midi_button.showActivity(); break;
        default: break;
    }
}

void PAXE_GUI_PRESET::showPreset (const ShownPreset& preset)
{
    // Reached from a fresh answer and from a whole browser state, so either one ends the waiting.
    // The repaint is for the caption, which paint takes from the current section.
    is_loading = false;
    presets.pickReported (preset.name);
    preset_selector.setEdited (preset.isEdited);
    showFavourite (preset.isFavourite);
    repaint();
}

void PAXE_GUI_PRESET::showState (const BrowserState& state)
{
    showPreset (state.preset);
    // Set directly and not through selectMeter, which would post the engine's own value back to
    // it. The resized call at the end then gives the meters their places for this mode.
    meter_mode = state.meterMode;
    // The engine counts the locks from one lower: -1 becomes 0, no lock, and 3 becomes 4, the
    // user's locks.
    setLock (state.lockMode + 1);
    midi_button.setOn (state.learnsMidi);
    if (help_open != state.showsHelp || settings_page.isOpen() != state.showsSettings)
        openPanels (state.showsHelp, state.showsSettings);
    resized();
}

void PAXE_GUI_PRESET::showMidiMap (const midiMessage::MidiMapChanged& midi)
{
    // The engine has the last word: this replaces what clickMidiLearn showed on the button ahead
    // of the answer.
    midi_button.setOn (midi.isLearning);
    midi_button.setMapped (! midi.map.empty());
    keep_midi_learn = midi.isKept;
    midi_button.setKept (keep_midi_learn);
    has_midi_learn = midi.hasLearned;
}

void PAXE_GUI_PRESET::collectPosts (CommandList& list)
{
    // Taking the flag and clearing it in one step posts the list once per change. It must come
    // before the outbox is emptied below, or the list would wait for the next collection.
    if (std::exchange (cache.listChanged, false))
        post (named (KeepPresetList{ cache.presets }));
    fill_all_posts (list);
    settings_page.fill_all_posts (list);
}

//======================================================================================================================
// What the window says

void PAXE_GUI_PRESET::setPresets (PresetInfos known)
{
    // The cheapest source comes first: the list handed over, then what catchUp can bring in, and a
    // full rebuild from disk when that reports nothing.
    if (! known.empty())
        cache.presets = std::move (known);
    else if (! cache.catchUp())
        cache.rebuildCacheFromDisk();
    refreshList();
}

void PAXE_GUI_PRESET::setDeviceName (const juce::String& name) { device_name = name; }

void PAXE_GUI_PRESET::setLock (int number)
{
    // cycleLock does not touch this number. It asks the window for a lock, and the state changes
    // when the window calls back here.
    lock_state = number;
    lock_button.setLock (number);
}

void PAXE_GUI_PRESET::setEdited() { preset_selector.setEdited (true); }

void PAXE_GUI_PRESET::showHelp (const juce::String& text, int id)
{
    if (! help_open)
        return;
    // An empty text goes with the id -1, so that no topic stays attached to a bar without words.
    help_bar.set_Current_Help (text, text.isEmpty() ? -1 : id);
    // This takes effect when the text is empty: advancePanels then finds the patience used up and
    // closes the bar without the usual 1.5 seconds. With a text in the bar, the next step sets the
    // silence back to zero.
    if (juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
        help_silence = helpPatience; // the hand that turns a control wants the meters at once
    panels.start();
}

void PAXE_GUI_PRESET::setPackNames (const juce::StringArray& names) { move_folders = names; }
void PAXE_GUI_PRESET::setPreference (int index, bool value) { settings_page.setPreference (index, value); }

//======================================================================================================================
// What the user asks for

void PAXE_GUI_PRESET::handleCommandMessage (int id)
{
    using namespace componentMessage;
    if (id >= hoverEnd && id <= hoverTopicLast)
    {
        // The pointer comes near: time to see what other instances saved.
        if (id != hoverEnd && cache.catchUp())
            refreshList();
        return sendHoverTopic (*this, id - hoverTopic);
    }

    switch (id)
    {
        case presetChosen: load_selected(); break;
        case partDrawn: loadPart(); break;
        case presetsMissing:
            // Rebuilding comes first, because presets may have been put in the folder meanwhile.
            // The user gets the menu if any turn up and an explanation if none do.
            cache.rebuildCacheFromDisk();
            refreshList();
            if (presets.list().entries.empty())
                sayWhyNoPresets();
            else
                preset_selector.show_preset_menu();
            break;
        case componentMessage::exportPack: Export_favorite_as_Pack(); break;
        case autoSaveSession: toggleAutoSave(); break;
        case midiDefaultChanged: post ({ .id = command::refreshMidiDefault }); break;
        case savePreset: preset_selector.Set_Edit_Name_For_Save(); break;
        case movePreset: openMoveMenu(); break;
        case presetNamed:
            // The new file lands beside the current preset, in the same pack folder.
            saveAs (childNamed (presets.file().getParentDirectory(), preset_selector.enteredName() + ".txt"));
            break;
        case componentMessage::exportPreset: exportPreset(); break;
        case componentMessage::deletePreset: deletePreset(); break;
        // Messages that mean nothing to the strip go on to the window, so its children can send
        // both kinds here.
        default: sendToParent (*this, (Id) id); break;
    }
}

void PAXE_GUI_PRESET::cycleLock (const juce::ModifierKeys& keys)
{
    constexpr int users = 4;
    // Plain clicks walk through 0, 1, 2, 3, 4 and back to 0. While lock_active_at_load is set, a
    // plain click on an even state goes to 0 instead, so 1 leads to 2 and 2 to 0, and the flag is
    // cleared there. A right click jumps to 4 from any other state, and from 4 to 0.
    const auto off = lock_state == users || (lock_active_at_load && lock_state % 2 == 0 && ! keys.isPopupMenu());
    const auto next = off ? 0 : keys.isPopupMenu() ? users : lock_state + 1;
    if (next == 0)
        lock_active_at_load = false;
    // Needs the five lock messages to have consecutive ids, in the order of the lock numbers.
    sendToParent (*this, (componentMessage::Id) (componentMessage::lockNone + next));
}

void PAXE_GUI_PRESET::clickMidiLearn (const juce::ModifierKeys& keys)
{
    // Any modifier or the right button switches whether mappings are kept, which goes straight to
    // the engine. A plain click switches learning, which goes to the window.
    if (keys.isAnyModifierKeyDown() || keys.isRightButtonDown())
    {
        keep_midi_learn = ! keep_midi_learn;
        midi_button.setKept (keep_midi_learn);
        return post (named (midiMessage::KeepMidiBindings{ keep_midi_learn }));
    }
    midi_button.setOn (! midi_button.isOn());
    sendToParent (*this, midi_button.isOn() ? componentMessage::midiLearnOn : componentMessage::midiLearnOff);
}

void PAXE_GUI_PRESET::selectMeter (int mode)
{
    meter_mode = mode;
    post (named (settingMessage::SetMeterMode{ mode }));
    // The mode decides the bounds and visibility of both meters. The repaint is needed as well,
    // because paint draws their labels on the strip itself.
    resized();
    repaint();
}

//======================================================================================================================
// Panels

void PAXE_GUI_PRESET::openPanels (bool help, bool settings)
{
    // The exchange stores the new flag and compares the old one, so the engine hears of real
    // changes alone and repeated calls do no harm.
    if (std::exchange (help_open, help) != help)
    {
        post (named (settingMessage::SetHelpShown{ help }));
        if (help)
        {
            // With the count at zero the greeting has the full patience before the bar closes
            // again.
            help_silence = 0.0f;
            help_bar.greet();
        }
    }
    if (settings_page.isOpen() != settings)
    {
        post (named (settingMessage::SetSettingsShown{ settings }));
        settings_page.setOpen (settings);
    }
    help_button.setOn (help);
    settings_button.setOn (settings);
    // The bar does not jump: the animation calls advancePanels, which moves the fade step by step
    // towards the new state.
    panels.start();
}

bool PAXE_GUI_PRESET::advancePanels (float seconds)
{
    // Silence grows while the bar is empty and starts again from zero with each text. Steps of 0.5
    // seconds without a word reach the limit of 1.5 at the third, and the bar begins to close.
    help_silence = help_bar.hasText() ? 0.0f : help_silence + seconds;
    const auto isWanted = help_open && ! settings_page.isOpen() && help_silence < helpPatience;
    const auto moved = follow (help_open_fade, isWanted, 4.9f, seconds);
    if (moved)
        layOutPanels();
    // Tells the animation whether it must go on. An open but empty bar still needs steps to count
    // its silence. One with text rests once it is fully open, which is why showHelp starts the
    // animation again.
    return moved || (isWanted && ! help_bar.hasText());
}

void PAXE_GUI_PRESET::advance (float seconds)
{
    advancePanels (seconds);
    settings_page.advance (seconds);
    meter_in.advance (seconds);
    meter_out.advance (seconds);
}

//======================================================================================================================
// Places

void PAXE_GUI_PRESET::resized()
{
    const auto height = getHeight();
    // Without any area there is nothing to share out, and the parts keep their former bounds.
    if (getWidth() < 1 || height < 1)
        return;
    // Shares are of the width, so the left side scales with the window. At 1000 pixels the link
    // ends at 110 and the star starts at 179, which leaves 69 for the caption.
    const auto at = [this] (float share) { return juce::roundToInt (share * (float) getWidth()); };

    logo.setBounds (at (0.01f), 0, at (0.082f), height);
    link_button.setBounds (at (0.09f), 0, at (0.02f), height);
    star_button.setBounds (at (0.179f), 0, at (0.024f), height);
    preset_selector.setBounds (at (0.208f), at (0.004f), at (0.225f), height - 2 * at (0.004f));
    save_button.setBounds (at (0.436f), 0, height, height);
    undo_button.setBounds (save_button.getRight(), 0, height, height);
    redo_button.setBounds (undo_button.getRight(), 0, height, height);

    auto right = getLocalBounds();
    // Each button cuts a square off the right end, so the settings come to lie outermost and the
    // lock innermost. The lock's left edge is later the right end of the help bar.
    for (auto* button :
         std::initializer_list<juce::Component*>{ &settings_button, &help_button, &midi_button, &lock_button })
        button->setBounds (right.removeFromRight (height));

    // Four thin bars, unless one meter has all the room.
    const auto meters = right.withLeft (redo_button.getRight() + juce::jmax (20, height))
                            .withTrimmedRight (height / 4)
                            .reduced (0, height / 5);
    // At a height of 60 the meters have 36 pixels, from 12 to 48. The gap is 5 and each half 15,
    // so the input covers 12 to 27 and the output 33 to 48. The pixel lost in rounding widens the
    // gap.
    const auto gap = juce::jmax (1, height / 12), half = (meters.getHeight() - gap) / 2;
    meter_in.setBounds (meter_mode == 1 ? meters : meters.withHeight (half));
    meter_out.setBounds (meter_mode == 2 ? meters : meters.withTop (meters.getBottom() - half));
    bypass_note.setBounds (meters);
    meter_in.setVisible (meter_mode != 2);
    meter_out.setVisible (meter_mode != 1);
    meter_in.setSelected (meter_mode == 1);
    meter_out.setSelected (meter_mode == 2);
    // Last, because it reads the new edges of the lock and redo buttons.
    layOutPanels();
}

void PAXE_GUI_PRESET::layOutPanels()
{
    // Fast at first, slow at the end.
    const auto right = lock_button.getX();
    const auto left = redo_button.getRight() + getHeight() / 4;
    // The root makes the start fast: a quarter of the fade already shows half the width. The bar
    // grows leftwards from the lock button, and at zero it is hidden.
    const auto shown = juce::roundToInt (std::sqrt (help_open_fade) * (float) (right - left));
    help_bar.setBounds (right - shown, 0, shown, getHeight());
    help_bar.setVisible (shown > 0);

    constexpr int leastWidth = 620, leastHeight = 66; // for words that one can read
    // A strip of 1400 gives a page of 700, one of 1000 gives 620, and one of 500 gives 500, since
    // the page may not be wider than the strip.
    const auto width = juce::jlimit (1, getWidth(), juce::jmax (leastWidth, getWidth() / 2));
    const auto place = juce::Rectangle (getWidth() - width, 0, width, juce::jmax (leastHeight, getHeight()));
    settings_page.setPlace (place);
}

juce::String PAXE_GUI_PRESET::caption() const
{
    return preset_selector.isNaming() ? juce::translate ("ENTER PRESET NAME") : presets.sectionName();
}

void PAXE_GUI_PRESET::paint (juce::Graphics& g)
{
    g.fillAll (background);
    const auto height = (float) getHeight();
    const auto left = link_button.isVisible() ? link_button.getRight() : logo.getRight();

    g.setColour (juce::Colour (0xff8a929a));
    g.setFont (uiFont (juce::jlimit (9.0f, 20.0f, 0.34f * height)));
    // The caption ends at the star, on up to two lines, and may be squeezed to 0.8 of its width
    // before it is cut.
    g.drawFittedText (caption(), getLocalBounds().withLeft (left).withRight (star_button.getX()),
                      juce::Justification::centredRight, 2, 0.8f);

    g.setFont (uiFont (juce::jlimit (8.0f, 14.0f, 0.27f * height)));
    const auto label = [&] (const PAXE_VUMETER& meter, const char* text)
    {
        // A hidden meter keeps its old bounds, so without this test its label would be drawn
        // beside the other one. The 3 extra pixels above and below give the letters room next to a
        // thin bar.
        if (meter.isVisible())
            g.drawText (
                juce::translate (text),
                meter.getBounds().expanded (0, 3).withRight (meter.getX() - 5).withLeft (redo_button.getRight()),
                juce::Justification::centredRight, false);
    };
    label (meter_in, "In");
    label (meter_out, "Out");

    if (auto_save_session)
    {
        g.setColour (juce::Colour (0xffd0453c));
        // One pixel out with a line of two, the frame lies just outside the selector. Further in,
        // the selector would cover it, since children are painted after their parent.
        g.drawRoundedRectangle (preset_selector.getBounds().toFloat().expanded (1.0f), 4.0f, 2.0f);
    }
}
