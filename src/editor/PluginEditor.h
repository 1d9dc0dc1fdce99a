#pragma once

#include "editor/ChainParameters.h"
#include "editor/FileDrops.h"
#include "editor/PAXE_GUI_MAIN.h"
#include "processor/EditorLink.h"
#include "processor/PluginProcessor.h"

/** The window that the host opens. A thin shell round the main window: it settles the size, ties the components to the
    processor and gives them a tick every few milliseconds. Owned by the host; message thread. */
class PAXEAudioProcessorEditor final : public juce::AudioProcessorEditor,
                                       public juce::FileDragAndDropTarget,
                                       private juce::Timer
{
public:
    explicit PAXEAudioProcessorEditor (PAXEAudioProcessor&);
    ~PAXEAudioProcessorEditor() override;

    /** Messages both ways, and whatever follows from them. The timer calls it; tests do it by hand. */
    void tick();

    PAXE_GUI_MAIN& getMainWindow() { return main; }

    /** Takes the keys that lead a Telvor slot, and no others. */
    bool keyPressed (const juce::KeyPress&) override;

    void paint (juce::Graphics&) override {}
    void resized() override { main.setBounds (getLocalBounds()); }
    void mouseUp (const juce::MouseEvent&) override { has_clicked = true; }

    bool isInterestedInFileDrag (const juce::StringArray& files) override;
    void fileDragEnter (const juce::StringArray& files, int, int) override { drops.enter (files); }
    void fileDragExit (const juce::StringArray&) override { drops.leave(); }
    void filesDropped (const juce::StringArray& files, int, int) override { drops.drop (files); }

private:
    void timerCallback() override { tick(); }
    void watchKeys();
    void leaveKeyboard();
    void takeHostValues();
    void reportHeight();

    PAXEAudioProcessor& processor;
    juce::ComponentBoundsConstrainer constrainer;
    ChainParameters parameters;
    PAXE_GUI_MAIN main;
    FileDrops drops{ main };
    EditorLink link;             // closes before the components that it feeds
    bool takes_keyboard = false; // once the window is on the screen
    bool has_clicked = false;    // and so has the keyboard, wanted or not
    bool host_values_taken = false;
    int reported_height = -1;
};
