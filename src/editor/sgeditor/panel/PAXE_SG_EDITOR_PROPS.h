#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_BUTTON.h"
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS_LABEL.h"
#include "editor/sgeditor/panel/PAXE_SG_KNOB.h"
#include "editor/sgeditor/tiles/PAXE_ARRAY.h"
#include "editor/widgets/PAXE_HELP.h"

#include <memory>
#include <vector>

/** The panel beside the curve: its tools, the shapes of the node and the morph between them. Owned by the frame;
   message thread.

    PanelButtons.cpp has the table of all buttons with what they do. */
class PAXE_SG_EDITOR_PROPS final : public juce::Component, public ShapeEditorPart, private juce::Timer
{
public:
    PAXE_SG_EDITOR_PROPS (EditedNode&, ShapeEditorFrame&);
    ~PAXE_SG_EDITOR_PROPS() override;

    void showTool (ShapeTool);
    void showHelp (const juce::String& title, const juce::String& line);
    void showValue (const juce::String& text); // of a knob that moves
    void showSpan (std::optional<float> gridSteps);
    void setPreference (int index, bool value);

    /** Lights up one shape of the list, or all in a colour. */
    void flashShape (int shape);
    void flashAll (juce::Colour);

    /** The grid's own controls. They take the place of the tools while the selected shape is the grid's. */
    void setGridPanel (juce::Component&);

    void nodeChanged() override;
    void morphMoved() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    /** What a button shows of the node. */
    enum class Shows
    {
        nothing,
        tool,
        snap,
        gridX,
        gridY,
        link
    };

    /** What a button does in place of what its title says. */
    struct Otherwise
    {
        enum class While
        {
            never,
            shiftIsHeld,
            stampIsInHand // the attack or the decay pencil
        } when = While::never;
        const char* title = "";
    };

    struct ButtonRow
    {
        Icon (*icon)(); // null: a text
        int row;        // of the tools, from the top
        float from, to; // parts of their width
        const char *title, *line;
        void (*press) (PAXE_SG_EDITOR_PROPS&, const juce::ModifierKeys&); // with the click's own keys
        Otherwise otherwise{};
        Shows shows = Shows::nothing;
        ShapeTool tool{};
    };
    static const std::vector<ButtonRow> buttonRows;

    // What the buttons do
    using Keys = juce::ModifierKeys;
    template <ShapeTool>
    static void choose (PAXE_SG_EDITOR_PROPS&, const Keys&);
    template <ShapeFunction>
    static void run (PAXE_SG_EDITOR_PROPS&, const Keys&);
    void simplify (const Keys&);
    void alignShapes (const Keys&);
    void stepGrid (bool isX, bool up, bool isFine);
    void setGrid (bool isX, int value);
    void toggleLink();
    void toggleSnap();
    void cycleMorphMode();
    void addShape (const juce::ModifierKeys&);

    // The shapes
    void openDeleteMenu (int shape);
    void askToDelete (int shape, int item);

    void refreshButtons();
    void showParts();
    bool isGridShown() const { return grid_panel != nullptr && node.isGridMade(); }
    juce::Rectangle<int> header() const;
    juce::Rectangle<int> toolArea() const;
    void help (bool isOver, const char* title, const char* line);
    void showAimed();
    void timerCallback() override;
    void holdKey (bool isDown, bool& wasDown, ShapeTool);

    EditedNode& node;
    ShapeEditorFrame& frame;

    std::vector<std::unique_ptr<PAXE_SG_EDITOR_BUTTON>> buttons; // as in the table
    PAXE_SG_EDITOR_BUTTON mode_button{ {} };
    IconButton add_shape_button, close_box, echo_button;
    PAXE_SG_KNOB morph_knob;
    PAXE_HELP help_bar{ PAXE_HELP::Place::panel };
    PAXE_SG_EDITOR_PROPS_LABEL value_label;
    PAXE_ARRAY shape_manager{ node, frame };
    juce::Component* grid_panel = nullptr;

    const ButtonRow* aimed = nullptr; // under the pointer
    ShapeTool shown_tool = ShapeTool::points;
    bool shift_held = false, alt_held = false, command_held = false;
    bool header_hover = false;
    std::optional<float> shown_span; // in place of the node's name

    /** What the panel's own drawing shows of the node. Its parts look after theirs. */
    struct Drawn
    {
        juce::String name;
        juce::Colour accent;
        bool isGrid = false, hasEcho = false, hasMorph = false;
        bool operator== (const Drawn&) const = default;
    } drawn;
    bool wheel_reversed = false;
    float wheel_accumulator = 0.0f; // turns not yet made into steps
};

/** The next number of grid cells, which musicians count in; `isFine`: the next of all. Goes round at 2 and 64. */
int nextGridStep (int cells, bool up, bool isFine);
