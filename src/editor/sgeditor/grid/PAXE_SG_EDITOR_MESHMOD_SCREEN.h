#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/sgeditor/grid/GridArt.h"
#include "editor/sgeditor/grid/HiveView.h"
#include "modulation/GridMessages.h"

#include <array>
#include <optional>
#include <vector>

/** The chooser of the grid, which takes the place of the curve while the grid shapes the node: one hive of cells on one
    of three levels. Pointing at a cell plays it, a click keeps it. It changes nothing itself: it asks the engine and
    shows the node that comes back. Owned by the frame; message thread.

    ChooserInput.cpp has what hand and wheel do. */
class PAXE_SG_EDITOR_MESHMOD_SCREEN final : public juce::Component, public ShapeEditorPart
{
public:
    PAXE_SG_EDITOR_MESHMOD_SCREEN (EditedNode&, ShapeEditorFrame&);

    void nodeOpened() override;
    void nodeChanged() override;

    /** Heights, in this component, of the panel's rows and of the curve that sounds. */
    void setLinks (std::array<float, 3> levels, float curve);

    // What the engine says.
    void setRecallPoint (const GridRequest&); // the choice before the present one
    void showRate (const gridMessage::RateNotice&);

    /** Opens the grid where a choice was made before, or where the selected shape comes from. */
    void MSH_Recall (bool useRecallPoint);

    /** One step of all that takes time, but for the hive's, for tests; a timer does it else. */
    bool advance (float seconds);

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent&) override {}
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;
    void modifierKeysChanged (const juce::ModifierKeys&) override;

private:
    enum class Part
    {
        none,
        back,
        recall,
        hive,
        trace,
        help,
        done
    };

    /** A button that explains itself in the title. */
    struct Tool final : IconButton
    {
        Tool (PAXE_SG_EDITOR_MESHMOD_SCREEN&, Part, Icon drawing);
        void hoverChanged() override;
        void paint (juce::Graphics&) override;
        void mouseMove (const juce::MouseEvent&) override;
        void mouseDown (const juce::MouseEvent&) override;
        PAXE_SG_EDITOR_MESHMOD_SCREEN& screen;
        const Part part;
    };

    struct Hint
    {
        gridArt::Gesture gesture;
        juce::String words;
    };

    const std::array<int, 22>& notes() const { return node.selectedShape().eS; }
    int level() const;                     // 0 to 2
    int cellOf (int ofLevel) const;        // the node's
    int cellAt (juce::Point<float>) const; // of the present hive; -1: none
    using Own = GridSession::Own;
    bool isCancel() const;
    juce::String outcome() const;
    static bool isPlain (const juce::ModifierKeys&);
    void click (Part, const juce::ModifierKeys&);
    void pointAt (juce::Point<float>);
    void preview (int cell, bool isPointedAt);
    void sendPreview();
    void refuse();
    void leave (bool isCancelled, const juce::ModifierKeys&);
    void refreshTools();
    juce::String title() const;
    std::vector<Hint> hints() const;
    void paintHints (juce::Graphics&) const;

    EditedNode& node;
    ShapeEditorFrame& frame;

    HiveView hive;
    Tool back, recallTool, hiveTool, trace, help, done;
    Part hovered = Part::none;
    juce::Point<int> openedAt; // where the pointer was: a button that came below it has not been asked
    bool helpOn, traceOn;
    bool modifierHeld = false;
    bool hiveWasStepped = false;
    juce::Point<float> hand{ -1.0f, -1.0f }; // outside while it is elsewhere

    GridRequest recallPoint;
    float wheel = 0.5f; // a step is due outside 0 to 1

    std::optional<gridMessage::HoverCell> pendingPreview;
    float previewPause = 0.0f; // seconds until the next one may go

    juce::String notice; // in place of the title
    float noticeFade = 0.0f, splash = 0.0f;

    std::array<int, 22> shown{}; // notes() at the last change
    Animation animation{ [this] (float s) { return advance (s); } };
};
