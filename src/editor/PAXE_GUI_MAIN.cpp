/*
 * Lays out the browser strip and the main view, puts the shape editor in their place while it is
 * open, and links them with the engine. Components send plain command ids to handleCommandMessage,
 * which acts on the window or posts a message; collectPosts later gathers the posts of all parts
 * in order. A shape is opened by posting a request, while showShapeEditor does the actual switch.
 * One timer runs the fade from black and keeps the layout right.
 */
#include "editor/PAXE_GUI_MAIN.h"

#include "editor/ComponentMessages.h"
#include "editor/EditorSize.h"
#include "editor/HelpTopics.h"
#include "editor/ProductInfo.h"
#include "tables/UserFolders.h"

namespace
{
constexpr int fadingMs = 5, restingMs = 25; // periods of the timer
// A full fade takes a third of a second. The window starts at 1.05, so it stays fully black for
// about 17 ms before it brightens.
constexpr float fadePerSecond = 3.0f;
constexpr auto packPrefix = "QOLT Calyth Pro_PACK_";
} // namespace

PAXE_GUI_MAIN::PAXE_GUI_MAIN (float proportion)
    : view_proportion (proportion)
{
    // An opaque component has to cover its whole area, which the black fill in paint does.
    setOpaque (true);
    addAndMakeVisible (view);
    addAndMakeVisible (browser);
    // With true the presses on nested children reach mouseDown as well; hitTest relies on knowing
    // the last one, wherever in the window it fell.
    addMouseListener (this, true);
    // The page belongs to the browser but is a child of the view, so it is placed and hidden along
    // with the view.
    view.addChildComponent (browser.getSettingsPage());
    view.onEditShape = [this] (int element, float from, float to) { openShape (element, { from, to }); };
    // The level stays the same; the call starts the timer and tells the view how dark it is.
    fadeFrom (fade);
}

void PAXE_GUI_MAIN::paint (juce::Graphics& g) { g.fillAll (juce::Colours::black); }

void PAXE_GUI_MAIN::paintOverChildren (juce::Graphics& g)
{
    if (showsShapeEditor())
        dropHint.draw (g, getLocalBounds());
    // Drawn last, so that the black covers the drop hint too.
    if (fade > 0.0f)
        g.fillAll (juce::Colours::black.withAlpha (juce::jmin (1.0f, fade)));
}

PAXE_GUI_MAIN::Layout PAXE_GUI_MAIN::layout() const
{
    auto area = editorSize::fitInto (getLocalBounds(), view_proportion);
    const auto width = area.getWidth();
    // A window of 1000 by 534 with a proportion of 2 gives the view the lower 500 pixels and
    // leaves 34 for the strip, below its limit of 1000 / 25 = 40.
    const auto viewArea = area.removeFromBottom ((int) ((float) width / view_proportion));
    return { viewArea, area.withHeight (juce::jmin (area.getHeight(), width / 25)) };
}

void PAXE_GUI_MAIN::resized()
{
    if (getWidth() <= 0 || getHeight() <= 0)
        return;
    const auto places = layout();
    view.setBounds (places.view);
    browser.setBounds (places.browser);
    if (shape_editor != nullptr)
        shape_editor->setBounds (places.view.getUnion (places.browser));
}

void PAXE_GUI_MAIN::mouseDown (const juce::MouseEvent& e)
{
    // The counter covers presses anywhere in the framework, so a later press outside this window
    // makes the two numbers differ.
    pressed = { e.eventComponent, juce::Desktop::getInstance().getMouseButtonClickCounter() };
}

/** The second press of a double click isn't for what the first one brought up, which may be dark still. A menu or a box
    that was pressed has gone when the window is asked in its place. */
bool PAXE_GUI_MAIN::hitTest (int x, int y)
{
    constexpr float sameSpot = 8.0f; // for the framework, too
    const auto& desktop = juce::Desktop::getInstance();
    const auto mouse = desktop.getMainMouseSource();
    const auto way =
        localPointToGlobal (juce::Point (x, y).toFloat()).getDistanceFrom (mouse.getLastMouseDownPosition());
    // Only a spot within 8 pixels of the last press is in doubt. Once the fade is over, a press
    // that was held long or dragged is no first half of a double click either.
    if (way > sameSpot || (mouse.isLongPressOrDrag() && fade <= 0.0f))
        return true;
    // If the first press opened the shape editor, the pressed part of the view no longer shows,
    // and the answer is false. That keeps the second press from the children as well, since the
    // framework asks the parent first.
    const auto isOurs = pressed.number == desktop.getMouseButtonClickCounter();
    return isOurs && pressed.part != nullptr && pressed.part->isShowing();
}

void PAXE_GUI_MAIN::timerCallback()
{
    const auto now = juce::Time::getMillisecondCounter();
    // Unsigned subtraction gives the right span even when the millisecond counter wraps round to
    // 0.
    const auto seconds = 0.001f * (float) (now - std::exchange (last_tick, now));

    // Bounds can differ from the layout without a change of the window's own size, so they are
    // compared at each tick.
    if (const auto places = layout(); view.getBounds() != places.view || browser.getBounds() != places.browser)
        resized();

    fadeBy (seconds);
}

void PAXE_GUI_MAIN::fadeBy (float seconds)
{
    if (fade > 0.0f)
        fadeFrom (juce::jmax (0.0f, fade - fadePerSecond * seconds));
    // The hint comes first in the condition so that its time runs on even while the shape editor
    // is hidden; only the repaint depends on the editor.
    if (dropHint.advance (seconds) && showsShapeEditor())
        repaint();
}

void PAXE_GUI_MAIN::advance (float seconds)
{
    fadeBy (seconds);
    view.advance (seconds);
    browser.advance (seconds);
}

void PAXE_GUI_MAIN::fadeFrom (float level)
{
    fade = level;
    // The timer goes on at the slower period after the fade, because the layout check and the drop
    // hint still need it.
    startTimer (level > 0.0f ? fadingMs : restingMs);
    view.setBlackout (juce::jmin (1.0f, level));
    repaint();
}

void PAXE_GUI_MAIN::collectPosts (CommandList& list)
{
    if (shape_editor != nullptr)
        shape_editor->collectPosts (list); // first: what was done there comes before it is left
    // The window's own posts follow the shape editor's, so LeaveNodeEditor, which is posted here,
    // comes after the edits it ends.
    fill_all_posts (list);
    view.fill_all_posts (list);
    browser.collectPosts (list);
}

void PAXE_GUI_MAIN::setPreference (int index, bool value, bool notify)
{
    view.set_Preference (index, value, notify);
    browser.setPreference (index, value);
    // Kept for a shape editor that is made later, which gets the whole set in showShapeEditor. The
    // index must lie below preference::count, as the array doesn't check it.
    preferences[(size_t) index] = value;
    if (shape_editor != nullptr)
        shape_editor->setPreference (index, value);
}

void PAXE_GUI_MAIN::setHostProcessing (bool processing) { view.setHostProcessing (processing); }

void PAXE_GUI_MAIN::setDropHint (int update, const juce::String& pack, const juce::String& preset)
{
    view.setDropHint (update, pack, preset);
    dropHint.show (update, pack, preset);
    repaint();
}

bool PAXE_GUI_MAIN::REFRESH_PRESET_PACK()
{
    pack_names.clear();
    for (const auto& folder :
         userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().findChildFiles (juce::File::findDirectories, false))
        pack_names.add (folder.getFileName());
    pack_names.sort (true);
    // Added after sorting so that it stays in front, and only if there are packs. The list
    // therefore has no entries or at least two: one pack gives two names and the result true.
    if (! pack_names.isEmpty())
        pack_names.insert (0, "All Presets");
    return pack_names.size() > 1;
}

void PAXE_GUI_MAIN::refreshPacks()
{
    // This call has to come first: it rebuilds pack_names, which the next line hands to the
    // browser.
    view.setSeveralPacks (REFRESH_PRESET_PACK());
    browser.setPackNames (pack_names);
}

//======================================================================================================================
// The shape editor

void PAXE_GUI_MAIN::openShape (int element, juce::Range<float> visible)
{
    // The element must exist, as neither the index nor the pointer is checked here. The post only
    // asks for the editor and doesn't show it.
    const auto* shape = view.getElements()[(size_t) element].get();
    post (named (shapeMessage::OpenNodeEditor{ { 0, shape->level, shape->index }, visible }));
}

/** Goes round the shapes that can be edited, as they stand side by side. */
void PAXE_GUI_MAIN::openNextShape()
{
    std::vector<std::pair<float, int>> shapes;
    const auto& elements = view.getElements();
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = elements[(size_t) i].get();
            e != nullptr && isShape (e->kind) && e->visible && e->props.allowEdit)
            shapes.emplace_back (e->x, i);
    if (shapes.empty())
        return;
    // Pairs sort by x first and then by element index, so shapes at the same x keep a fixed order.
    std::ranges::sort (shapes);
    const auto isOpen = [&] (const auto& shape)
    {
        const auto& e = *elements[(size_t) shape.second];
        return SG_Address{ 0, e.level, e.index } == shape_editor->getNode().sg.address();
    };
    // The remainder wraps the step round: with three shapes and the last one open, 2 + 1 = 3 leads
    // back to shape 0. The search needs a shape editor, which exists because only its onSwitch
    // leads here.
    const auto next = std::ranges::find_if (shapes, isOpen) - shapes.begin() + 1;
    openShape (shapes[(size_t) next % shapes.size()].second, { 0.0f, 1.0f });
}

void PAXE_GUI_MAIN::showShapeEditor (bool shown)
{
    if (shown && shape_editor == nullptr)
    {
        shape_editor = std::make_unique<PAXE_SG_EDITOR_COMMON>();
        shape_editor->onClose = [this]
        {
            // Posted before the editor is hidden; the window switches back at once and doesn't
            // wait for an answer.
            post (named (shapeMessage::LeaveNodeEditor{}));
            showShapeEditor (false);
        };
        shape_editor->onSwitch = [this] { openNextShape(); };
        for (int i = 0; i < preference::count; ++i)
            shape_editor->setPreference (i, preferences[(size_t) i]);
        addChildComponent (*shape_editor);
        // The new editor has missed all earlier layouts and gets its bounds here.
        resized();
    }
    // Asking for the state that already holds must not start another fade.
    if (shape_editor == nullptr || shape_editor->isVisible() == shown)
        return;
    // The editor is left while it is still visible, before the view takes its place.
    if (! shown)
        shape_editor->leave();
    shape_editor->setVisible (shown);
    view.setVisible (! shown);
    browser.setVisible (! shown);
    fadeFrom (1.0f);
}

//======================================================================================================================
// What the components say

void PAXE_GUI_MAIN::handleCommandMessage (int id)
{
    using namespace componentMessage;
    using Lock = PAXE_OPENGL_FINAL_FX::Lock;

    // Hover ids form one block, so the topic is found by subtraction and needs no case of its own.
    if (id >= hoverEnd && id <= hoverTopicLast)
        return handleHover (id - hoverTopic);

    switch (id)
    {
        case valueEdited:
            browser.setEdited();
            post (named (presetMessage::SetPresetEdited{ true }));
            break;
        case shapeChosen: fadeFrom (1.0f); break;
        case hoverHelp: browser.showHelp (view.hoverHelp(), view.hoverElement()); break;
        case makersPage: productInfo::open (productInfo::makersPage); break;
        case videoPage: productInfo::open (productInfo::videoPage); break;
        case componentMessage::choosePacks: choosePacks(); break;
        case componentMessage::toggleAbout: view.toggleAbout(); break;
        case midiLearnOff:
        case midiLearnOn:
            post (named (midiMessage::SetMidiLearn{ id == midiLearnOn }));
            leaveModes();
            break;
        case helpOff:
        case helpOn:
        case settingsOff:
        case settingsOn:
            post (named (midiMessage::SetMidiLearn{ false }));
            leaveModes();
            break;
        case lockNone:
        case lockNone + 1:
        case lockNone + 2:
        case lockNone + 3:
        // The ids lie one above the lock values: lockNone gives -1 and lockNone + 1 gives 0.
        case lockUser: chooseLock ((Lock) (id - lockNone - 1)); break;
        case repaintView: view.repaint(); break;
        default: break;
    }
}

void PAXE_GUI_MAIN::chooseLock (PAXE_OPENGL_FINAL_FX::Lock lock)
{
    if (lock != PAXE_OPENGL_FINAL_FX::Lock::none)
        view.endMidiLearn();
    view.setLockMode (lock);
    // The browser counts from 0 for no lock, hence the shift by one; the message to the engine
    // carries the unshifted value.
    browser.setLock ((int) lock + 1);
    post (named (presetMessage::SetLockMode{ (int) lock }));
    post (named (midiMessage::SetMidiLearn{ false }));
}

void PAXE_GUI_MAIN::leaveModes()
{
    // Sends the engine the same -1 that chooseLock sends for lockNone, so view, browser and engine
    // drop the lock together.
    post (named (presetMessage::SetLockMode{ -1 }));
    view.setLockMode (PAXE_OPENGL_FINAL_FX::Lock::none);
    browser.setLock (0);
}

void PAXE_GUI_MAIN::handleHover (int topic)
{
    if (topic == helpTopic::save)
        refreshPacks(); // they come and go with imports, exports and the user's own tidying
    // Only a change of topic reaches the view, while the packs above are listed again at each
    // hover message for the save button.
    if (std::exchange (hover_topic, topic) != topic)
        view.setHelpTopic (topic);
}

void PAXE_GUI_MAIN::choosePacks()
{
    dialogs.chooseFiles (juce::translate ("Load Packs"),
                         juce::File::getSpecialLocation (juce::File::userDesktopDirectory), "*.zip",
                         juce::FileBrowserComponent::openMode | juce::FileBrowserComponent::canSelectFiles
                             | juce::FileBrowserComponent::canSelectMultipleItems,
                         [this] (const juce::Array<juce::File>& files)
                         {
                             for (const auto& file : files)
                             {
                                 const auto name = file.getFileName();
                                 // The dialog's filter lets any zip through, so the name is
                                 // checked again. The 6 stands for ".zip" and a pack name of at
                                 // least two characters, the same minimum as for a dropped pack.
                                 if (file.existsAsFile() && name.startsWith (packPrefix) && name.endsWith (".zip")
                                     && name.length() >= juce::String (packPrefix).length() + 6)
                                     browser.importPack (file);
                             }
                         });
}
