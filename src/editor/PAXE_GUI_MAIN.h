#pragma once

#include "editor/mainview/DropHint.h"
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"
#include "editor/presets/PAXE_GUI_PRESET.h"
#include "editor/sgeditor/PAXE_SG_EDITOR_COMMON.h"
#include "editor/widgets/Dialogs.h"
#include "tables/Preferences.h"

#include <array>
#include <memory>

/** The component that fills the editor: the preset browser and, below it, the main view, or the shape editor over both.
   It lays them out, fades the window in, and passes on what the engine and the components say. Owned by the editor;
   message thread. */
class PAXE_GUI_MAIN final : public juce::Component, public POST_COMMAND, private juce::Timer
{
public:
    explicit PAXE_GUI_MAIN (float viewProportion);

    /** Runs the engine's messages on the components. A payload that a component keeps is taken out of its message. */
    void COMMAND_execute_GUI_POST (CommandList&);

    /** Moves what the window and its components posted to the end of the list. */
    void collectPosts (CommandList&);

    void setPreference (int index, bool value, bool notify);
    void setHostProcessing (bool);

    /** What a file would do that is dragged over the window, see DropHint. */
    void setDropHint (int update, const juce::String& pack, const juce::String& preset);

    /** Lists the preset packs. False: there is none. */
    bool REFRESH_PRESET_PACK();

    /** One step of the fade from black and of the view's fades, for those who take pictures without a running timer. */
    void advance (float seconds);

    PAXE_OPENGL_FINAL_FX& getView() { return view; }
    PAXE_GUI_PRESET& getBrowser() { return browser; }
    PAXE_SG_EDITOR_COMMON* getShapeEditor() { return shape_editor.get(); } // null: no shape was opened yet

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    bool hitTest (int x, int y) override;
    void handleCommandMessage (int) override;

private:
    struct Layout
    {
        juce::Rectangle<int> view, browser;
    };
    Layout layout() const;
    void timerCallback() override;
    void fadeFrom (float level);
    void fadeBy (float seconds);
    bool showsShapeEditor() const { return shape_editor != nullptr && shape_editor->isVisible(); }
    void chooseLock (PAXE_OPENGL_FINAL_FX::Lock);
    void leaveModes();
    void choosePacks();
    void handleHover (int topic);
    void refreshPacks();
    void execute (COMMAND_POST&);
    void openShape (int element, juce::Range<float> visible);
    void openNextShape();
    void showShapeEditor (bool);

    struct Press
    {
        juce::Component::SafePointer<juce::Component> part;
        int number = 0; // of all that the framework has seen
    };

    PAXE_OPENGL_FINAL_FX view;
    PAXE_GUI_PRESET browser;
    std::unique_ptr<PAXE_SG_EDITOR_COMMON> shape_editor; // none before the first shape is opened
    std::array<bool, preference::count> preferences{};
    Dialogs dialogs{ *this };
    juce::StringArray pack_names; // "All Presets", then the packs
    float view_proportion;        // width / height of the main view
    float fade = 1.05f;           // black above the window
    DropHint dropHint;            // above the shape editor; the view draws its own
    Press pressed;                // the last one, on whatever part of the window
    std::uint32_t last_tick = juce::Time::getMillisecondCounter();
    int hover_topic = -1;
};
