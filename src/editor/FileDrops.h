#pragma once

#include "editor/PAXE_GUI_MAIN.h"
#include "editor/widgets/Dialogs.h"

/** Files dragged onto the window: which ones it takes, the hint while they hover, and what follows when they are
    dropped. Owned by the editor; message thread. */
class FileDrops
{
public:
    explicit FileDrops (PAXE_GUI_MAIN& window)
        : main (window)
    {
    }

    bool isInterested (const juce::StringArray& paths) const;
    void enter (const juce::StringArray& paths);
    void leave();
    void drop (const juce::StringArray& paths);

private:
    /** One file and what its name and its first words make it; at most one of these is set. */
    struct Item
    {
        juce::File file;
        int update = -1; // its number
        juce::String pack, preset;
        bool isMidi = false;

        bool isWanted() const { return update >= 0 || pack.isNotEmpty() || preset.isNotEmpty() || isMidi; }
    };
    Item recognise (const juce::StringArray& paths) const;
    void installUpdate (const juce::File&);

    PAXE_GUI_MAIN& main;
    Dialogs dialogs{ main };
};
