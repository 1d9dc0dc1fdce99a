#pragma once

#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "editor/sgeditor/curve/CurveDrawing.h"
#include "editor/sgeditor/curve/CurveGesture.h"
#include "editor/widgets/Animation.h"

#include <functional>
#include <memory>
#include <optional>

/** The selected shape of the open node, to be drawn by hand. Owned by the frame; message thread.

        CurveState     what is edited, how much of it is shown, with which tool
        CurveAim       what a press would do where the pointer is
        CurveGesture   what the hand does from a press to its release
        CurveDrawing   all that is seen

    This class joins them: it turns events into gestures and tells the drawing what changed. */
class PAXE_SG_EDITOR_CURVE_GL final : public juce::Component, public ShapeEditorPart
{
public:
    PAXE_SG_EDITOR_CURVE_GL (EditedNode&, ShapeEditorFrame&);

    //==================================================================================================================
    // Edits by buttons. Each is one step of undo and ends what the hand holds.

    void edit (const std::function<void (PAXE_SHAPE&)>&);

    /** What such an edit is about: the selected block, else the whole shape. */
    juce::Range<float> range() const { return state.hasBlock() ? state.block : CurveWindow::whole; }

    const PAXE_SHAPE& shape() const { return state.working.shape; }
    ShapeTool tool() const { return state.tool; }

    /** How the flanks of attack and decay are bent: (0.5, 0.5) is straight. */
    juce::Point<float> stampCurve() const { return state.pencil.curve; }

    /** A step was undone or redone, and its points light up; or there was none. */
    void showStep (bool isDone);

    /** Lights up what was copied, pasted or saved. */
    void flash (juce::Range<float>);

    /** Large across the canvas, for as long as it isn't empty: what the button under the pointer does. */
    void showCaption (const juce::String&);
    void flashCaption (const juce::String&); // for as long as it takes to read

    //==================================================================================================================

    void setTool (ShapeTool);
    void holdSnap (bool);
    void setPreference (int index, bool value);

    /** Shows what plays in place of the shape, while MORPH stands between two; none: ends it. */
    void showPreview (const std::optional<PAXE_SHAPE_Store>&);

    /** Shows a part of x, from the main view: zooming out of it may close the editor. */
    void showRange (juce::Range<float>);

    void showSound (bool);

    /** Takes what the engine recorded behind the shape. */
    void addSound (const VISUALIZER_for_WTS_Structure&);

    juce::Range<float> shownRange() const { return state.window.range(); }

    /** A gesture runs. */
    bool isHeld() const { return gesture != nullptr; }

    /** The only way out of it. */
    void endGesture();

    /** One step of all that moves, for tests and pictures; a timer does it else. */
    bool advance (float seconds);

    void nodeOpened() override;
    void nodeChanged() override;
    void morphMoved() override;
    void valuesArrived (const shapeMessage::NodeValues&) override;

    void resized() override;
    void visibilityChanged() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    CurvePointer pointerAt (const juce::MouseEvent&);
    void aim (juce::Point<float> pixel, juce::ModifierKeys);
    void showAim (Aim);
    juce::String captionFor (Aim) const;
    void tellAim();
    void press (const CurvePointer&);
    std::optional<float> spanInHand() const;

    void placeSound();
    void follow();
    void readSettings();
    void shapeChanged();
    void shapeMoved();
    void windowChanged();
    void openWindow (juce::Range<float>);
    void closeWindow();
    void showStartMenu();
    void resetStart (bool withCurve);
    bool fadePoints (float seconds);

    EditedNode& node;
    ShapeEditorFrame& frame;
    bool sound_shown = true;
    CurveState state{ node, frame };
    CurveDrawing drawing{ state };
    std::unique_ptr<CurveGesture> gesture;
    Animation animation{ [this] (float s) { return advance (s); } };

    ShapeTool next_tool = ShapeTool::points; // chosen, perhaps while another one is in use
    bool is_snap_held = false;
    bool was_pressed = false; // else the second press of a double click isn't for the curve
    bool wheel_is_inverted = false, wheel_closes_editor = false;
    bool opened_zoomed = false;
    static constexpr float restingWheel = 0.5f;
    float wheel_sum = restingWheel; // beyond 0 and 1 it zooms
    float furthest = 0.0f;          // that the pointer was from where it was pressed
    std::uint32_t hand_moved_ms = 0;
    juce::Range<float> block_before_click;
    std::optional<juce::Point<float>> hand; // while it is over the curve
    Aim shown_aim = Aim::nothing;
    ScopeArea sound_area; // where the engine was told to record for
};
