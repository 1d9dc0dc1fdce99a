#pragma once

#include "bus/POST_COMMAND.h"
#include "chain/MidiMessages.h"
#include "chain/PresetMessages.h"
#include "chain/ViewMessages.h"
#include "editor/presets/PAXE_SETTINGS.h"
#include "editor/presets/PresetSelector.h"
#include "editor/presets/StripButtons.h"
#include "editor/widgets/PAXE_HELP.h"
#include "editor/widgets/PAXE_VUMETER.h"

#include <functional>

/** The preset browser: the strip above the main view with presets, meters, lock, MIDI learn, help and settings. Owned
    by the main window. Message thread.

    It talks to the engine through its outbox and to the window by component messages. What the user asks for comes to
    handleCommandMessage, from its children or from whoever drives it. Its concerns have source files of their own:
        PAXE_GUI_PRESET.cpp  the parts, their places and what they say
        PresetActions.cpp    load, save, move, star, delete
        PresetTransfer.cpp   packs, dropped presets and the factory's */
class PAXE_GUI_PRESET final : public juce::Component, public POST_COMMAND
{
public:
    PAXE_GUI_PRESET();

    /** What the engine says of presets, meters, undo and MIDI learn. The payload stays in the message, because the main
        view may take it afterwards. */
    void execute (COMMAND_POST&);

    /** Moves its own messages and those of its children to the end of the list. */
    void collectPosts (CommandList&);

    /** One step of meters and panels, for those who take pictures without a running timer. */
    void advance (float seconds);

    // What the window tells it.
    void setPresets (PresetInfos);                    // the list that the processor kept; empty: read the file
    void setDeviceName (const juce::String&);         // heads every preset file
    void setLock (int number);                        // 0 none, 1 to 3, 4 the user's locks
    void setEdited();                                 // a control was moved
    void showHelp (const juce::String& text, int id); // of what the pointer is over in the main view
    void setPackNames (const juce::StringArray&);     // "All Presets", then the packs; empty without packs
    void setPreference (int index, bool value);

    /** Has a preset pack unpacked. What came of it is said when it is done. */
    void importPack (const juce::File&);

    /** Copies a preset into the present pack, asking before it replaces one, and loads it. */
    void importPreset (const juce::File&);

    /** Marks the current preset, in its file as well, or takes the mark away. */
    void toggleFavourite();

    const juce::String& getDeviceName() const { return device_name; }
    const juce::StringArray& getPackNames() const { return move_folders; }

    /** The settings page lies over the main view, so the window gives it a parent there. */
    PAXE_SETTINGS& getSettingsPage() { return settings_page; }

    const PresetNavigator& getPresets() const { return presets; }

    void paint (juce::Graphics&) override;
    void resized() override;
    void handleCommandMessage (int) override;

private:
    // Presets
    void refreshList();
    void sayWhyNoPresets();
    void load_selected();
    void loadNow();
    void loadPart();
    void postPlace();
    void showFavourite (bool);
    void setFavourite (bool);
    void saveAs (const juce::File&);
    void saveTo (const juce::File&);
    void saveFailed (const juce::File&);
    bool isBusy (const juce::File&) const;
    void askToReplace (const juce::File&, std::function<void()> replace);
    void deletePreset();
    void exportPreset();
    void askToSave (const char* why);
    void openMoveMenu();
    void movePresetTo (const juce::File& folder);
    void toggleAutoSave();
    void Export_favorite_as_Pack();
    void exportPack (const juce::String& name);
    void askForFactoryPresets (bool restore);
    void factoryInstalled (int failures);
    void packImported (const presetPacks::Import&);

    // The other parts
    void showPreset (const presetMessage::ShownPreset&);
    void showState (const presetMessage::BrowserState&);
    void showMidiMap (const midiMessage::MidiMapChanged&);
    void cycleLock (const juce::ModifierKeys&);
    void clickMidiLearn (const juce::ModifierKeys&);
    void selectMeter (int mode);
    void openPanels (bool help, bool settings);
    void layOutPanels();
    bool advancePanels (float seconds);
    juce::String caption() const;

    PresetCacheManager cache;
    PresetNavigator presets;
    Dialogs dialogs{ *this };

    LogoButton logo;
    IconButton link_button, star_button, save_button, undo_button, redo_button;
    PresetSelector preset_selector{ presets };
    PAXE_VUMETER meter_in, meter_out;
    BypassNote bypass_note;
    LockButton lock_button;
    MidiButton midi_button;
    IconButton help_button;
    PAXE_PREFERENCE_SHOW settings_button;
    PAXE_HELP help_bar;
    PAXE_SETTINGS settings_page;

    juce::String device_name;
    juce::StringArray move_folders; // "All Presets", then the packs

    juce::File file_being_saved; // by the engine: until it answers, nobody else may touch that file

    int load_number = 0;     // of the last preset asked for: what the engine says of earlier ones is old
    bool is_loading = false; // until the engine answers to that number
    bool is_favorite = false;
    bool auto_save_session = false;
    int lock_state = 0;
    bool lock_active_at_load = false;
    bool keep_midi_learn = false; // controllers stay mapped when a preset loads
    bool has_midi_learn = false;  // there are some that the user may want to keep
    int meter_mode = 0;           // 1 the input alone, 2 the output alone
    bool help_open = false;       // it waits while the settings are open
    float help_open_fade = 0.0f;  // the bar lies over the meters only while it has something to say
    float help_silence = 0.0f;    // seconds without a word
    enum class Factory
    {
        idle,
        installing,
        restoring
    } factory = Factory::idle; // what the user waits for

    Animation panels{ [this] (float s) { return advancePanels (s); } };
};
