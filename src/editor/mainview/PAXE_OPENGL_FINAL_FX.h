#pragma once

#include "editor/mainview/AboutScreen.h"
#include "editor/mainview/Arc.h"
#include "editor/mainview/ButtonGestures.h"
#include "editor/mainview/DropHint.h"
#include "editor/mainview/HelpBar.h"
#include "editor/mainview/Hover.h"
#include "editor/mainview/MidiLearn.h"
#include "editor/mainview/PlayMarks.h"
#include "editor/mainview/RestingPicture.h"
#include "editor/mainview/Scope.h"
#include "editor/mainview/ShapeGestures.h"

/** The main view: the whole effect chain as controls to play by hand. Owned by the main window. Message thread; while
    OpenGL is attached, paint runs on its thread under the message lock.

    It joins its parts and does little itself: it takes in what the engine and the window say, gives each mouse event to
    the part that it is for, lets time pass for all, and paints them one above the other. A part may touch what it
    holds: a const Controls to look at, ControlValues to change them.

    To its parent it sends the component messages valueEdited, hoverHelp, lockNone to leave the lock mode, and lockUser
    when the user's locks changed. */
class PAXE_OPENGL_FINAL_FX final : public juce::Component, public POST_COMMAND, private juce::Timer
{
public:
    PAXE_OPENGL_FINAL_FX();
    ~PAXE_OPENGL_FINAL_FX() override;

    /** Null until the processor has its parameters; then for the view's whole life. */
    void setHostParameters (HostParameters* p) { values.host = p; }

    //==================================================================================================================
    // What the engine says

    void set_FFX_List_And_Rebuilt_OPENGL (FFX_List);
    void set_FFX_UPDATE_OPENGL (const viewMessage::ElementMoved&);
    void setElementShape (int position, const PAXE_SHAPE_Store& shape) { controls.setShape (position, shape); }
    void set_FFX_UPDATE_VISUALIZER_OPENGL (const VISUALIZER_for_WTS_Structure& record) { scope.add (record); }
    void set_FFX_Label_Value (int position, const juce::String* text, bool startHold)
    {
        controls.setValueText (position, text, startHold);
    }
    void setElementVisible (int position, bool);
    void setHostValue (int position, float value, bool alsoOutputs)
    {
        controls.setHostValue (position, value, alsoOutputs);
    }
    void setScale (int noteMask);
    void setTransport (bool hostStopped, bool followingHost);
    void setMidiMap (bool learning, MidiMap);
    void update_HIDE_SHOW_FFX() { controls.updateAwake(); }
    void redrawEverything() { picture.redrawEverything(); }

    //==================================================================================================================
    // What the window says

    using Lock = Locks::Mode;
    void setLockMode (Lock);
    void endMidiLearn();
    void setHostProcessing (bool);
    void setBlackout (float level); // 1: black
    void setHelpTopic (int topic);
    void setSeveralPacks (bool several) { help.hasSeveralPacks = several; }
    void toggleAbout();
    void set_Preference (int id, bool value, bool notify);
    void setDropHint (int update, const juce::String& pack, const juce::String& preset);

    /** Draws background and arc with OpenGL from now on; without it, or where there is none, they are painted. */
    void setOpenGl (bool attached) { arc.setOpenGl (attached); }

    ShapeGestures::Edit onEditShape;

    /** What the pointer is over, for the strip's help bar. */
    const juce::String& hoverHelp() const { return hover.getHelp(); }
    int hoverElement() const { return hover.getControl(); }

    //==================================================================================================================
    // Values

    using Change = ControlValues::Change;
    bool Set_Parameter_from_GUI (int position, Change change, float value)
    {
        return values.set (position, change, value);
    }

    const FFX_List& getElements() const { return controls.getList(); }
    bool isActive (int position) const { return controls.at (position)->isActive; }

    /** One pass of the timer, which tests run by hand. */
    void pass (float seconds);

    /** The part of it that moves everything that fades. */
    void advance (float seconds);

    //==================================================================================================================
    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent& e) override { mouseMove (e); }
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    void timerCallback() override;
    void FFX_OR_paint (juce::Graphics&);
    void drawOverlays (juce::Graphics&);
    void pointAt (int control, int knobBeside, juce::Point<float>);
    bool isHolding() const { return knobs.isHolding() || shapes.isHolding(); }
    void endGestures();

    // Each part knows only some of those before it. First what there is, and the one way to change it:
    Preferences preferences{};
    Transport transport;
    Controls controls;
    ControlValues values{ controls, *this, *this };
    ControlMenus menus{ *this, controls, values, *this, preferences };

    // What a hand does:
    Locks locks{ *this, controls };
    MidiLearn midiLearn{ *this, controls, *this };
    Hover hover{ *this, controls };
    KnobGestures knobs{ controls, values, menus, locks, preferences };
    ButtonGestures buttons{ *this, controls, values };
    ShapeGestures shapes{ *this, controls, values, menus, preferences, onEditShape };

    // How it looks, from the back to the front:
    ControlPainter painter{ controls, knobs, shapes, preferences };
    RestingPicture picture{ *this, controls, painter, locks };
    PlayMarks marks{ controls, transport, preferences };
    Scope scope{ *this, controls, *this };

    DropHint dropHint;
    HelpBar help;
    AboutScreen about{ *this };
    Dialogs dialogs{ *this };
    float blackout = 0.0f;
    int passes = 0;
    std::uint32_t lastPass = 0;
    Arc arc{ *this, controls, transport, preferences }; // goes first: its OpenGL thread paints the others

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (PAXE_OPENGL_FINAL_FX)
};
