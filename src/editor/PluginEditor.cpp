#include "editor/PluginEditor.h"
#include "editor/HostKeyboard.h"

#include "chain/SettingMessages.h"
#include "editor/EditorSize.h"
#include "tables/Preferences.h"
#include "tables/UserFolders.h"

namespace
{
constexpr int tickMs = 3; // soon enough for the eye, and a third of the wake-ups of the finest timer

/** Width of the display with the highest usable area. */
int displayWidth()
{
    constexpr int least = 400;
    juce::Rectangle<int> tallest;
    for (const auto& display : juce::Desktop::getInstance().getDisplays().displays)
        if (display.userArea.getHeight() > tallest.getHeight())
            tallest = display.userArea;
    return juce::jmax (least, tallest.getWidth());
}

/** The list that the last window left with the processor. */
PresetInfos keptPresets (PAXEAudioProcessor& processor)
{
    const juce::ScopedLock lock (processor.getCallbackLock());
    return processor.browser.presets;
}

/** An effect that is led by keys of the computer's keyboard. */
bool hasTelvorSlot (const Engine_FX_Chain& chain)
{
    constexpr int telvor = 9;
    for (int i = 0; const auto* slot = chain.getSlot (i); ++i)
        if (slot->type() == telvor)
            return true;
    return false;
}
} // namespace

PAXEAudioProcessorEditor::PAXEAudioProcessorEditor (PAXEAudioProcessor& p)
    : AudioProcessorEditor (p)
    , processor (p)
    , parameters (p.chain.host_params)
    , main (p.chain.view.proportion)
    , link (p)
{
    link.execute = [this] (CommandList& batch) { main.COMMAND_execute_GUI_POST (batch); };
    link.gather = [this] (CommandList& list) { main.collectPosts (list); };
    addAndMakeVisible (main);
    main.getView().setHostParameters (&parameters);
    main.getBrowser().setDeviceName (p.chain.preset.device_name);
    main.getBrowser().setPresets (keptPresets (p));

    const auto preferences = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences();
    for (int i = 0; i < preference::count; ++i)
        main.setPreference (i, preference::read (preferences, i), false);
    main.getView().setOpenGl (preference::read (preferences, preference::openGl));

    const auto proportion = p.chain.view.proportion;
    const auto smallest = editorSize::smallest (proportion);
    constrainer.setMinimumOnscreenAmounts (1, 1, 1, 1);
    constrainer.setMinimumSize (smallest.x, smallest.y);
    constrainer.setFixedAspectRatio (editorSize::aspect (proportion));
    setConstrainer (&constrainer);
    setResizable (true, true);
    resizableCorner->setAlpha (0.35f); // it lies above the lowest controls

    takes_keyboard = hasTelvorSlot (p.chain);
    setWantsKeyboardFocus (takes_keyboard);

    addMouseListener (this, true);
    const auto size = editorSize::initial (displayWidth(), proportion, editorSize::loadHeight());
    setSize (size.x, size.y);
    startTimer (tickMs);
}

PAXEAudioProcessorEditor::~PAXEAudioProcessorEditor()
{
    stopTimer();
    processor.pageUpHeld = processor.pageDownHeld = false;
    // A control that is held lets the host's parameter go before the last messages leave.
    main.getView().setVisible (false);
    setConstrainer (nullptr);
}

/** Linux lets even files fall that were refused. The framework then takes this place for one that wants none, and would
    not ask for the next ones: it has to hear that the refused ones have left. */
bool PAXEAudioProcessorEditor::isInterestedInFileDrag (const juce::StringArray& files)
{
    if (drops.isInterested (files))
        return true;
    juce::MessageManager::callAsync (
        [window = juce::Component::SafePointer<juce::Component> (this)]
        {
            if (auto* peer = window != nullptr ? window->getPeer() : nullptr)
                peer->handleDragExit ({});
        });
    return false;
}

void PAXEAudioProcessorEditor::tick()
{
    main.setHostProcessing (link.tick());
    watchKeys();
    leaveKeyboard();
    takeHostValues();
    reportHeight();
}

/** Not while someone types or answers a box, and not in the middle of a drag. */
void PAXEAudioProcessorEditor::leaveKeyboard()
{
    if (! has_clicked || getWantsKeyboardFocus() || juce::Component::getNumCurrentlyModalComponents() > 0
        || juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown()
        || dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent()) != nullptr)
        return;
    has_clicked = false;
    returnKeyboardToHost (*this);
}

bool PAXEAudioProcessorEditor::keyPressed (const juce::KeyPress& key)
{
    const auto isPageUp = key.isKeyCode (juce::KeyPress::pageUpKey);
    if (! getWantsKeyboardFocus() || ! (isPageUp || key.isKeyCode (juce::KeyPress::pageDownKey)))
        return false;
    (isPageUp ? processor.pageUpHeld : processor.pageDownHeld) = true;
    return true;
}

/** A key that is let go while another window has the keyboard is never seen to rise: without the keyboard both are up.
 */
void PAXEAudioProcessorEditor::watchKeys()
{
    if (! getWantsKeyboardFocus())
        return;

    // A frame around the editor that gets the keyboard hands it on.
    if ((takes_keyboard && isShowing()) || getTopLevelComponent()->hasKeyboardFocus (false))
    {
        takes_keyboard = false;
        grabKeyboardFocus();
    }
    const auto isHeld = [this] (int key)
    { return hasKeyboardFocus (true) && juce::KeyPress::isKeyCurrentlyDown (key); };
    if (processor.pageUpHeld && ! isHeld (juce::KeyPress::pageUpKey))
        processor.pageUpHeld = false;
    if (processor.pageDownHeld && ! isHeld (juce::KeyPress::pageDownKey))
        processor.pageDownHeld = false;
}

void PAXEAudioProcessorEditor::takeHostValues()
{
    auto& view = main.getView();
    const auto& elements = view.getElements();
    if (host_values_taken || elements.empty())
        return;
    host_values_taken = true;
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = elements[(size_t) i].get();
            e != nullptr && e->paramSlot >= 0 && e->paramSlot < parameters.size())
            if (! parameters.isHeld (e->paramSlot))
                view.setHostValue (i, parameters.value (e->paramSlot), parameters.isChoice (e->paramSlot));
}

void PAXEAudioProcessorEditor::reportHeight()
{
    const auto height = editorSize::fitInto (getLocalBounds(), processor.chain.view.proportion).getHeight();
    if (std::exchange (reported_height, height) == height)
        return;
    main.post (named (settingMessage::SetEditorHeight{ height }));
    editorSize::saveHeight (height);
}

juce::AudioProcessorEditor* createEditor (PAXEAudioProcessor& processor)
{
    auto editor = std::make_unique<PAXEAudioProcessorEditor> (processor);
    processor.greetEditor();
    editor->tick();
    return editor.release();
}
