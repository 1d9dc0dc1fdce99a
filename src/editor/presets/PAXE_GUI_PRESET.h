#pragma once

#include "bus/POST_COMMAND.h"

#include <juce_audio_basics/juce_audio_basics.h>
#include <juce_gui_basics/juce_gui_basics.h>

/** The strip above the main view: presets, meters, lock, MIDI learn, help and settings. Owned by the main window.
    Message thread.

    It talks to the engine through its outbox and to the window by component messages (postCommandMessage
    to its parent): 5092 about screen; 5094, 5095 MIDI learn off, on; 5097, 5098 help; 5099, 5100 settings; 5119 to 5123
    preset lock none, 1, 2, 3, user; 5140 and 5141 + topic what the pointer is over; 5268 repaint the view. */
class PAXE_GUI_PRESET final : public juce::Component, public POST_COMMAND
{
public:
    explicit PAXE_GUI_PRESET (juce::MidiKeyboardState&);

    /** What the engine says of presets, meters, undo and MIDI learn: 508 to 513, 528, 544, 564 and 565. The payload
       stays in the message, because the main view may take it afterwards. */
    void execute (const COMMAND_POST&);

    /** Moves its own messages and those of its children to the end of the list. */
    void collectPosts (CommandList& list) { fill_all_posts (list); }

    // What the window tells it.
    void setHostProcessing (bool);                    // false: no audio for a second
    void setFadeIn (float blackness);                 // 1 black to 0
    void setLock (int number);                        // 0 none, 1 to 3, 4 the user's locks
    void setEdited();                                 // a control was moved
    void showHelp (const juce::String& text, int id); // of what the pointer is over in the main view
    void setPackNames (const juce::StringArray&);     // "All Presets", then the packs; empty without packs
    void setPreference (int index, bool value);
    bool importPack (const juce::File&);

    void paint (juce::Graphics&) override;

private:
    juce::MidiKeyboardState& keyboard;
};
