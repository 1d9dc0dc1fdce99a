#pragma once

#include "editor/presets/PresetNavigator.h"
#include "editor/widgets/Dialogs.h"
#include "editor/widgets/IconButton.h"

/** The current preset's name between the ways to another one: previous, next, by chance, and the menu of all. Also
    where a new name is typed. Owned by the preset browser, which it tells what the user wants. Message thread. */
class PresetSelector final : public HoverPart
{
public:
    explicit PresetSelector (PresetNavigator&);

    /** The sound is no longer as the preset has it. */
    void setEdited (bool);
    bool isEdited() const { return edited; }

    /** Lets the user type a name for the preset; presetNamed follows. */
    void Set_Edit_Name_For_Save();
    bool isNaming() const { return name_editor.isVisible(); }
    const juce::String& enteredName() const { return entered_name; }

    void show_preset_menu();

    /** The preset of partDrawn, and whether its shapes are wanted rather than its colour. */
    struct Draw
    {
        juce::File file;
        bool wantsShapes = false;
    };
    const Draw& drawn() const { return draw; }

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    /** The die takes on another colour while a key asks for only a part of a preset. */
    struct Die final : IconButton
    {
        Die();
        bool advance (float seconds) override;
    };

    void step (int way);
    void roll (const juce::ModifierKeys&);
    void chooseFromMenu (int item, const PresetNavigator& shown);
    void User_entered_Text (const juce::String&);
    void endNaming();

    PresetNavigator& presets;
    Dialogs dialogs{ *this };
    IconButton previous, next;
    Die die;
    juce::TextEditor name_editor; // visible while a name is typed
    juce::String entered_name;
    Draw draw;
    bool edited = false;
};
