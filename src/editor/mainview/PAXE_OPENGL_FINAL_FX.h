#pragma once

#include "bus/POST_COMMAND.h"
#include "chain/FFX_Element.h"
#include "chain/MidiMessages.h"
#include "chain/ViewMessages.h"
#include "editor/ShapeDrawing.h"
#include "editor/mainview/AboutScreen.h"
#include "editor/mainview/ArcLayer.h"
#include "editor/mainview/DropHint.h"
#include "editor/mainview/ElementGeometry.h"
#include "editor/mainview/HelpBar.h"
#include "editor/mainview/HostParameters.h"
#include "editor/mainview/ZoomWindow.h"
#include "editor/widgets/Dialogs.h"
#include "modulation/PAXE_SHAPE_Store.h"
#include "tables/UserLocks.h"

#include <array>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

struct VISUALIZER_for_WTS_Structure;

/** The main view: the whole effect chain as controls to play by hand. Owned by the main window. Message thread; while
    OpenGL is attached, paint runs on its thread under the message lock.

    The engine sends the list of controls and their changes, which the setters take in. Gestures become changes of host
    parameters and messages in the outbox. Each concern has its own source file:
        ViewModel.cpp      the list, its updates and what follows from them
        ViewScope.cpp      the sound behind the volume shape
        ViewGestures.cpp   mouse, wheel and the one way to set a value
        ViewMenus.cpp      menus and the user's locks
        ViewTimer.cpp      everything that fades
        ViewLayers.cpp     the cached picture of all controls
        ViewOverlays.cpp   what moves above it
        ViewPaint.cpp      the frame around both

    To its parent it sends the component messages valueEdited, hoverHelp, lockNone to leave the lock mode, and lockUser
    when the user's locks changed. */
class PAXE_OPENGL_FINAL_FX final : public juce::Component, public POST_COMMAND, private juce::Timer
{
public:
    PAXE_OPENGL_FINAL_FX();
    ~PAXE_OPENGL_FINAL_FX() override;

    static constexpr int maxElements = 256; // a list must hold fewer

    /** Null until the processor has its parameters; then for the view's whole life. */
    void setHostParameters (HostParameters*);

    //==================================================================================================================
    // What the engine says

    void set_FFX_List_And_Rebuilt_OPENGL (FFX_List);
    void set_FFX_UPDATE_OPENGL (const viewMessage::ElementMoved&);
    void setElementShape (int position, const PAXE_SHAPE_Store&);
    void set_FFX_UPDATE_VISUALIZER_OPENGL (const VISUALIZER_for_WTS_Structure&);
    void set_FFX_Label_Value (int position, const juce::String* text, bool startHold);
    void setElementVisible (int position, bool);
    void setHostValue (int position, float value, bool alsoOutputs); // taken over from the host when the window opens
    void setScale (int noteMask);
    void setTransport (bool hostStopped, bool followingHost);
    void setMidiMap (bool learning, MidiMap);
    void update_HIDE_SHOW_FFX();
    void update_VISUAL_DST_SRC();
    void redrawEverything();

    //==================================================================================================================
    // What the window says

    enum class Lock
    {
        none = -1,
        group1,
        group2,
        group3,
        user
    };
    void setLockMode (Lock);
    void endMidiLearn();
    void setHostProcessing (bool);
    void setBlackout (float level); // 1: black
    void setHelpTopic (int topic);  // -1: none
    void setSeveralPacks (bool several) { help.hasSeveralPacks = several; }
    void toggleAbout();
    void set_Preference (int id, bool value, bool notify);

    /** A file is dragged over the window: the number of an update, the name of a pack or of a preset; else -1 and
        empty. */
    void setDropHint (int update, const juce::String& pack, const juce::String& preset);

    /** Draws background and arc with OpenGL from now on; without it, or where there is none, they are painted. */
    void setOpenGl (bool attached);

    /** Called when a shape is to be edited, with the part of it to show, 0 to 1. Without it shapes only show. */
    std::function<void (int position, float from, float to)> onEditShape;

    /** What the pointer is over, for the strip's help bar. */
    const juce::String& hoverHelp() const { return hover_help; }
    int hoverElement() const { return hover_element; }

    //==================================================================================================================
    // Values

    enum class Change
    {
        set,   // inside a running gesture
        begin, // the host hears that a gesture begins
        end,
        click, // a whole gesture, with a step for undo
        follow // a whole gesture that the engine asked for: no step for undo
    };

    /** The one way to change a control. `before` is its value before the gesture, for undo.
        True: the control shows its value while it is touched. */
    bool Set_Parameter_from_GUI (int position, Change, float value, float before);
    bool Set_Parameter_from_GUI (int position, Change change, float value);

    /** Switches a master module on; the controls that need it wake up. */
    void Activate_Master (int module);

    const FFX_List& getElements() const { return elements; }
    bool isActive (int position) const { return controls[(size_t) position].isActive; }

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
    /** A control that a menu or box was opened for. The list may be another one when the answer comes. */
    struct Identity
    {
        int level = -1, index = -1;
    };

    //==================================================================================================================
    // ViewModel.cpp

    FFX_Element* element (int position) const;
    Identity identityOf (const FFX_Element& e) const { return { e.level, e.index }; }
    int find (Identity) const;
    int findLabel (const juce::String& part, bool (*kind) (int), int except = -1) const;
    void FFX_OR_repaint (int position, bool valueChanged = false);
    void update_ACTIVE_OR_SLAVE();
    void takeGlowSettings (const FFX_Element&);
    void updateHeard();
    void setDisplayShape (int position, const PAXE_SHAPE_Store&);
    bool dependsOn (int position, int module) const;

    FFX_List elements;
    HostParameters* hostParameters = nullptr;

    /** What the view knows of an element, besides what the engine says of it. Anew with each list. */
    struct Control
    {
        bool isActive = true;
        bool isHeard = false;      // a switch that is on, and not all of its amounts at 0
        std::uint32_t masters = 0; // bit k: active only while master module k is on

        std::vector<int> hides, shows; // positions of what it switches
        bool isHidden = false;
        bool hasSwitch = false, isSwitchedOn = false; // others show it: one of them is on

        std::optional<PAXE_SHAPE_Store> shape; // what it shows
        bool needsRedraw = false;
        float liveSeconds = 0.0f; // until a moved knob rests; 0: the cached picture shows it

        // Range, offset and shape knobs that work on a shape: kind 1, 2 and 3.
        int linkedTo = -1, linkGroup = -1, linkKind = -1;
        std::array<float, 4> linkValues{ -1.0f, -1.0f, -1.0f, -1.0f };
    };
    std::array<Control, maxElements> controls;

    struct MasterSwitch
    {
        int position = -1; // of its element, -1: none
        float value = 0.0f;
    };
    std::array<MasterSwitch, 32> masterSwitches; // by module

    //==================================================================================================================
    // ViewScope.cpp

    void VISUALIZER_Update_States();

    int input_scope = -1;        // the switch
    int display_selector = -1;   // one trace or two
    int visualiser_element = -1; // the shape that the sound is drawn behind
    int scope_mode = 0;
    juce::Colour scope_colour;
    SoundTrace trace;
    bool trace_enabled = false; // the host runs the plug-in
    bool cursor_show = true;    // the host plays
    bool cursor_hold = false;   // the window drives the engine itself

    //==================================================================================================================
    // ViewGestures.cpp

    juce::Point<float> viewSize() const { return { (float) getWidth(), (float) getHeight() }; }
    juce::Rectangle<float> pixelBox (int position) const;
    bool isUnder (int position, juce::Point<float>) const;
    int controlAt (juce::Point<float>) const;     // or the knob beside it: its corners step the value; -1: none
    int discreteSteps (const FFX_Element&) const; // 0: continuous
    bool wakeMasters (int position);
    void pressKnob (int position, const juce::MouseEvent&);
    bool pressForMidiLearn (int position, const juce::MouseEvent&);
    void pressButton (int position, const juce::MouseEvent&);
    void pressShape (int position, const juce::MouseEvent&);
    void dragKnob (juce::Point<float>);
    void endGestures();
    void clickValue (int position, float value);
    std::optional<float> sideStep (const FFX_Element&, bool left) const; // nothing: the knob has no steps of this kind
    void doubleClickKnob (int position, juce::Point<float>);
    void wheelKnob (int position, float delta);
    void setHoverHelp (const juce::String&);

    static constexpr float sideZone = 0.322f; // of a knob's width from its centre: what lies outside steps the value

    bool drag_active = false; // a knob is held
    int drag_element = -1;
    int release_element = -1;
    bool drag_pending = false; // pressed, not moved yet: the host has heard nothing
    bool drag_fine = false;
    int drag_steps = 0;
    float drag_start = 0.0f;  // value that the pointer's way counts from
    float drag_before = 0.0f; // value for undo
    juce::Point<float> press_pos;
    juce::Point<float> press_screen_pos;
    bool pointer_hidden = false;
    int momentary_button = -1;
    std::optional<std::pair<int, float>> wheel_sum; // a stepped knob collects small turns

    int hover_element = -1;
    juce::Rectangle<float> hover_cell; // the switch or cell that a press would choose
    juce::Rectangle<float> cellAt (int position, juce::Point<float>) const;
    void hoverCell (juce::Rectangle<float>);
    bool hover_active = false;
    float hover_time = 0.0f;
    juce::String hover_help;
    int edit_hover_element = -1; // the shape under the pointer
    bool menu_button_hover = false;
    bool wheel_active = false;
    int wheel_element = -1;

    /** The two knobs behind a shape's range, and how the shape stands in its box. */
    struct RangeLink
    {
        int group = -1;
        int range = -1, offset = -1; // positions, -1: none
        float rangeValue = 1.0f, offsetValue = 0.5f;

        float top() const { return offsetValue * (1.0f - rangeValue) + rangeValue; }
        float bottom() const { return juce::jlimit (0.0f, 1.0f, top() - rangeValue); }
    };
    RangeLink rangeLink (int position) const;
    ShapeBand bandOf (int position) const;
    void pressRange (int position, RangeHandle, const RangeLink&);
    void dragRange (juce::Point<float>);
    void endRangeDrag();
    void setRange (const RangeLink&, float range, float offset);
    void doubleClickRange (RangeHandle, const RangeLink&);

    struct RangeDrag
    {
        int shape = -1;
        RangeHandle handle = RangeHandle::none;
        RangeLink link; // as it was at the press
        bool begun = false;
    };
    std::optional<RangeDrag> range_drag;
    int range_hover_group = -1;
    RangeHandle range_hover = RangeHandle::none;

    //==================================================================================================================
    // ViewMenus.cpp

    struct MorphMenu
    {
        Identity shape;
        Identity knob;
        PAXE_SHAPE_Store display;
        float position = 0.0f;
        int count = 0;
        bool retime = false;
        bool ranged = false;
    };
    void openLockMenu();
    void chooseFromLockMenu (int id);
    void openMorphMenu (int shape, int knob);
    void openValueMenu (int knob);
    void chooseFromMorphMenu (const MorphMenu&, int id);
    void startWithMorph (const MorphMenu&, bool ranged);
    void editShape (COMMAND_POST);
    void applyLocks (const UserLocks&);
    void toggleUserLock (int position);
    void readUserLocks();

    Dialogs dialogs{ *this };
    Lock lock_mode = Lock::none;
    std::array<float, 4> lock_fade{};
    UserLocks user_lock{};
    bool user_lock_reload = true;

    //==================================================================================================================
    // ViewTimer.cpp

    void timerCallback() override;
    void advanceElements (float seconds);
    void advanceRangeHandles (float seconds);
    void publishArc (float seconds);
    void forgetPointer();

    std::uint32_t last_pass = 0;
    int list_request_count = 0;
    bool all_dirty_soon = false;

    float press_glow = 0.0f, hover_glow = 0.0f, glow_pulse = 1.0f, glow_phase = 0.0f;
    float edit_hover_fade = 0.0f, edit_hover_fade_2 = 0.0f;
    float activate_flash = 0.0f;
    float wheel_fade = 0.0f;
    int note_mask = 0; // the scale: bit k is k semitones above the root

    /** How bright the handles of a range are. */
    struct RangeLight
    {
        float top = 0.0f, bottom = 0.0f; // its edges
        float grip = 0.0f, held = 0.0f;  // the grip under the pointer, and in the hand
    };
    std::array<RangeLight, 2> rangeLights; // by group

    /** An arrowhead that lights up beside a knob: a double click there steps on. */
    struct SideFlash
    {
        float level = 0.0f;
        bool left = false;
        juce::Point<float> centre; // of the knob
        float size = 0.0f;         // width of its box
    };
    SideFlash click_flash, hover_flash;
    bool side_hover = false;

    bool midi_learn = false;
    int midi_learn_hover = -1;
    int midi_learn_target = -1;
    float midi_learn_text = 0.0f, midi_learn_fade = 0.0f, midi_learn_phase = 0.0f;
    MidiMap midi_map_rows;

    //==================================================================================================================
    // ViewLayers.cpp

    enum Layer : size_t // what a redraw request names
    {
        background,
        shapeFrames,
        shapeCurves,
        texts,
        onceMore, // another repaint
        lockMarks
    };

    void FFX_OR_render (juce::Graphics&);
    void prepareImages (float scale);
    void collectDamage();
    void addDamage (juce::Rectangle<float>);
    juce::Rectangle<float> damageBox (int position) const;
    juce::Rectangle<float> textBox (const FFX_Element&, bool value) const;
    void drawBackground();
    void drawName (juce::Graphics&, const FFX_Element&, juce::Colour);
    void drawCellTexts (juce::Graphics&, const FFX_Element&);
    void drawShapeFrame (juce::Graphics&, int position);
    void drawDecibelScale (juce::Graphics&, juce::Rectangle<float>);
    void drawRangeEdges (juce::Graphics&, int position, const ShapeBand&);
    void drawShapeCurve (juce::Graphics&, int position);
    void drawButton (juce::Graphics&, int position);
    void drawSwitch (juce::Graphics&, int position);
    void lightUp (juce::Graphics&, const FFX_Element&, juce::Rectangle<float> cell, float light, bool isHeard) const;
    void drawKnob (juce::Graphics&, int position);
    void drawRestingKnob (juce::Graphics&, int position);
    void drawNameOnTop (juce::Graphics&, int position);
    void drawValue (juce::Graphics&, int position);
    void drawLockMark (juce::Graphics&, int position);
    static constexpr int pitchLevel = 35; // where shapes show the lines of the scale
    juce::Colour captionColour (juce::Colour) const;

    std::array<bool, 6> LAYER_REDRAW{};
    juce::Image background_image;    // in the view's pixels
    juce::Image composite_image;     // everything that rests
    juce::Image dot_image;           // the glow of a playing point
    juce::RectangleList<int> damage; // parts of the composite to draw again
    juce::Point<int> layer_size{ -1, -1 };
    float layer_scale = 1.0f; // pixels of the screen for each of the view

    //==================================================================================================================
    // ViewOverlays.cpp

    void drawOverlays (juce::Graphics&);
    void drawValueBar (juce::Graphics&, int position);
    void drawEditHover (juce::Graphics&, int position);
    void drawTrace (juce::Graphics&, int position);
    void drawPlayCursor (juce::Graphics&, int position);
    void drawFollowDots (juce::Graphics&, int position);
    void drawActivateFlash (juce::Graphics&);
    void drawSideFlash (juce::Graphics&, const SideFlash&, bool clicked);
    void drawMidiLearn (juce::Graphics&);
    void drawRangeGrip (juce::Graphics&, int position);
    void drawMidiMap (juce::Graphics&);
    void drawMidiSocket (juce::Graphics&, float alpha);
    void prepareMidiMask();
    juce::Path controlOutline (int position) const;

    juce::Image midi_learn_mask;
    std::array<float, 64> panel{}; // look of the panel that flashes with a master module
    juce::Colour panel_colour;

    //==================================================================================================================
    // ViewPaint.cpp

    juce::Rectangle<int> controlsArea() const; // left of it lie only the background and the arc
    void FFX_OR_paint (juce::Graphics&);
    juce::Rectangle<int> soundWayArea() const; // the names at the left edge
    void drawSoundWay (juce::Graphics&);

    float blackout = 0.0f;
    ZoomWindow zoom{ *this };
    DropHint dropHint;
    HelpBar help;
    AboutScreen about{ *this };

    ArcSettings arc;                    // what the arc at the left is drawn from
    std::array<int, 10> arc_elements{}; // controls that move it, by the digit in their labels; -1: none
    float arc_age = 1.0f;               // seconds since it was drawn
    ArcPainter arc_painter;
    std::unique_ptr<OpenGlLayer> open_gl;

    // Preferences.
    bool show_animation = true, show_follow_dots = true, fast_animation = false, half_glow = false;
    bool contrasted_labels = false, hide_cursor = false, rclick_menu = true;
    bool wheel_knobs = false, wheel_invert = false, wheel_opens_editor = false;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (PAXE_OPENGL_FINAL_FX)
};
