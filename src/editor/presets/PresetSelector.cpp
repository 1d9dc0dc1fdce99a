/*
 * Shows the current preset's name and turns clicks and typing into requests. Steps, rolls without
 * a key and menu choices change the shared PresetNavigator first and send a message to the parent
 * afterwards, so that the receiver finds the new preset already current. What a message can't
 * carry, a drawn preset or a typed name, is stored before sending and read back through an
 * accessor. The name editor lies over the whole strip while it is visible, and its visibility
 * alone is the naming state.
 */
#include "editor/presets/PresetSelector.h"

#include "editor/ComponentMessages.h"
#include "editor/HelpTopics.h"
#include "editor/presets/PresetMenu.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Typeface.h"

namespace
{
const juce::Colour nameColour (0xfff0f2f4), midiNameColour (0xffffc355);
const juce::Colour fieldColour (0xff15191d);

// Uses 13 units where 80% of the height has room for them, and 64% of the height once that is
// more. A field 16 high gives 12.8, one 20 high gives 13, one 30 high gives 19.2.
juce::Font nameFont (int fieldHeight)
{
    const auto height = (float) fieldHeight;
    return uiFont (juce::jmax (0.64f * height, juce::jmin (13.0f, 0.8f * height)));
}
} // namespace

PresetSelector::Die::Die()
    : IconButton (icons::die())
{
}

// The keys are polled here, so the result stays true under the pointer: a key pressed or let go
// without any mouse movement still changes the colour. Alt wins over Shift when both are down, as
// it does in roll.
bool PresetSelector::Die::advance (float seconds)
{
    const auto keys = juce::ModifierKeys::getCurrentModifiers();
    const auto wantsPart = isHovered() && (keys.isShiftDown() || keys.isAltDown());
    setAccent (juce::Colour (keys.isAltDown() ? 0xff8fd0ea : 0xffe08fe0));
    setOn (wantsPart);
    return IconButton::advance (seconds) || isHovered();
}

PresetSelector::PresetSelector (PresetNavigator& p)
    : presets (p)
    , previous (icons::previous())
    , next (icons::next())
{
    for (const auto& [button, topic] : std::initializer_list<std::pair<IconButton*, int>>{
             { &previous, helpTopic::previous }, { &next, helpTopic::next }, { &die, helpTopic::random } })
    {
        addAndMakeVisible (*button);
        // Leaving a button sends -1 in place of its topic. The number is copied into the lambda
        // because the list it comes from ends with the loop.
        button->onHover = [this, t = topic] (bool isOver) { sendHoverTopic (*this, isOver ? t : -1); };
    }
    previous.onClick = [this] (const auto&) { step (-1); };
    next.onClick = [this] (const auto&) { step (1); };
    die.onClick = [this] (const auto& keys) { roll (keys); };

    // Added hidden, since isNaming goes by visibility.
    addChildComponent (name_editor);
    name_editor.setJustification (juce::Justification::centred);
    name_editor.setIndents (4, 0); // else the name jumps down while it is typed
    name_editor.setColour (juce::TextEditor::backgroundColourId, fieldColour);
    name_editor.setColour (juce::TextEditor::textColourId, nameColour);
    name_editor.setColour (juce::TextEditor::highlightColourId, juce::Colour (0xff2f5f86));
    name_editor.setColour (juce::TextEditor::highlightedTextColourId, juce::Colours::white);
    name_editor.setColour (juce::TextEditor::focusedOutlineColourId, juce::Colour (0xff5aa7dc));
    name_editor.setColour (juce::CaretComponent::caretColourId, juce::Colours::white);
    name_editor.onReturnKey = [this] { User_entered_Text (name_editor.getText()); };
    name_editor.onEscapeKey = [this] { endNaming(); };
    name_editor.onFocusLost = [this] { endNaming(); };
}

void PresetSelector::setEdited (bool isEditedNow)
{
    if (std::exchange (edited, isEditedNow) != isEditedNow)
        repaint();
}

//======================================================================================================================
// Other presets

void PresetSelector::step (int way)
{
    // No message when the navigator has nowhere to go, so the same preset isn't loaded again for
    // nothing.
    if (presets.step (way))
        sendToParent (*this, componentMessage::presetChosen);
}

// Without Shift or Alt the roll changes the current preset, and a popup-menu click goes back
// through the earlier ones. With either key a preset is only drawn: the current one stays, and Alt
// asks for the shapes instead of the colour.
void PresetSelector::roll (const juce::ModifierKeys& keys)
{
    if (! keys.isShiftDown() && ! keys.isAltDown())
    {
        if (presets.random (keys.isPopupMenu() ? -1 : 1))
            sendToParent (*this, componentMessage::presetChosen);
        return;
    }
    if (const auto* preset = presets.draw())
    {
        // Filled before the message goes out, because its receiver reads it through drawn().
        draw = { preset->file, keys.isAltDown() };
        sendToParent (*this, componentMessage::partDrawn);
    }
}

void PresetSelector::show_preset_menu()
{
    if (presets.list().entries.empty())
        return;
    CustomPopupMenu popup;
    presetMenu::fill (popup.menu, presets, juce::ModifierKeys::getCurrentModifiers().isAnyModifierKeyDown());
    // The list may change while the menu is open; the answer counts for what the user saw.
    popup.showBelow (*this, getLocalBounds(), [this, shown = presets] (int item) { chooseFromMenu (item, shown); });
}

// The number is decoded by shown, the copy made when the menu opened, but the pick goes to
// presets, the live navigator.
void PresetSelector::chooseFromMenu (int item, const PresetNavigator& shown)
{
    using namespace componentMessage;
    switch (item)
    {
        case presetMenu::videoPage: return sendToParent (*this, videoPage);
        case presetMenu::importPacks: return sendToParent (*this, choosePacks);
        case presetMenu::exportPack: return sendToParent (*this, exportPack);
        case presetMenu::autoSave: return sendToParent (*this, autoSaveSession);
        case presetMenu::reveal: return presetMenu::revealFolder();
        case presetMenu::letters: return presetMenu::toggleLetters (shown);
        case presetMenu::midiDefault: presetMenu::toggleMidiDefault(); return sendToParent (*this, midiDefaultChanged);
        default: break;
    }
    // Menu items are one above the navigator's codes, as the first preset of the first section has
    // code 0. Item 20006 is code 20005: section 2, the favourites, position 5.
    if (const auto pick = shown.pickOf (item - 1))
    {
        presets.pick (*pick);
        sendToParent (*this, presetChosen);
    }
}

//======================================================================================================================
// A new name

void PresetSelector::Set_Edit_Name_For_Save()
{
    name_editor.setText (presets.name(), false);
    name_editor.setVisible (true);
    // The editor has to be visible by now, since a hidden component can't take the keyboard focus.
    name_editor.selectAll();
    name_editor.grabKeyboardFocus();
    getParentComponent()->repaint();
}

void PresetSelector::endNaming()
{
    // Hiding the editor takes its focus away, which calls this again through onFocusLost. The
    // editor counts as hidden by then, so the second call ends here.
    if (! isNaming())
        return;
    name_editor.setVisible (false);
    if (auto* parent = getParentComponent())
        parent->repaint();
}

// Cleans the text into a file name: " .My:Lead? " loses the colon and the question mark, then the
// blank and dot in front and the blank at the end, and becomes "MyLead". The editor closes first,
// so it is gone when the parent or the notice takes over.
void PresetSelector::User_entered_Text (const juce::String& text)
{
    endNaming();
    // A dot in front would hide the file.
    entered_name = text.removeCharacters ("\\/:*?|<>\"").trimCharactersAtStart (" .").trimEnd();
    // A text of nothing but dots, blanks and forbidden characters is empty by now and ends in the
    // notice.
    if (entered_name.isNotEmpty())
        return sendToParent (*this, componentMessage::presetNamed);
    dialogs.notice (juce::translate ("Preset Name too Short"),
                    juce::translate ("Preset Name is too short. Please enter at least 1 character."));
}

//======================================================================================================================

void PresetSelector::resized()
{
    auto area = getLocalBounds();
    name_editor.setBounds (area);
    name_editor.applyFontToAllText (nameFont (getHeight()));
    // The sides follow the height: at 24 the two arrows are 18 wide each and the die is 24 square.
    // The name gets what is left between them.
    const auto side = getHeight();
    previous.setBounds (area.removeFromLeft (side * 3 / 4));
    next.setBounds (area.removeFromLeft (side * 3 / 4));
    die.setBounds (area.removeFromRight (side));
}

void PresetSelector::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (0.5f);
    g.setColour (fieldColour.brighter (isHovered() ? 0.08f : 0.0f));
    g.fillRoundedRectangle (area, 3.0f);
    g.setColour (juce::Colours::white.withAlpha (isHovered() ? 0.28f : 0.14f));
    g.drawRoundedRectangle (area, 3.0f, 1.0f);

    const auto name = presets.name();
    const auto text = edited ? "* " + name + " *" : name;
    const auto room = getLocalBounds().withLeft (next.getRight()).withRight (die.getX());
    auto font = nameFont (getHeight());
    const auto width = font.getStringWidthFloat (text);
    // A name too wide for its room shrinks in proportion, but not below 9: at height 16 a text of
    // 200 in a room of 150 is drawn at 12.
    font.setHeight (juce::jmax (9.0f, font.getHeight() * juce::jmin (1.0f, (float) room.getWidth() / width)));
    g.setFont (font);
    // Asks the name and not the text, which begins with "* " once the preset is edited.
    g.setColour (name.startsWithChar ('=') ? midiNameColour : nameColour);
    g.drawText (text, room, juce::Justification::centred);
}

void PresetSelector::mouseDown (const juce::MouseEvent&)
{
    if (presets.list().entries.empty())
        sendToParent (*this, componentMessage::presetsMissing);
    else
        show_preset_menu();
}
