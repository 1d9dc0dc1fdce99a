#pragma once

#include "editor/sgeditor/EscapeKey.h"
#include "editor/sgeditor/curve/PAXE_SG_EDITOR_CURVE_GL.h"
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD.h"
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD_SCREEN.h"
#include "editor/sgeditor/library/PAXE_SG_EDITOR_LOAD.h"
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS.h"

#include <array>
#include <functional>
#include <vector>

/** The shape editor: one node's shapes, large, over the whole window. It owns the node's copy and all parts, says which
   of them are seen, carries out what they ask of each other and speaks with the engine. Owned by the main window, from
   the first shape that is opened on. Message thread.

        PAXE_SG_EDITOR_COMMON.cpp   what is seen, what the engine says
        FrameEdits.cpp              what buttons do to the shapes */
class PAXE_SG_EDITOR_COMMON final : public juce::Component, private ShapeEditorFrame, private juce::Timer
{
public:
    PAXE_SG_EDITOR_COMMON();
    ~PAXE_SG_EDITOR_COMMON() override;

    // Set by the main window.
    std::function<void()> onClose;
    std::function<void()> onSwitch;

    /** Runs a message of the engine that is about the open node. False: it is somebody else's. */
    bool execute (COMMAND_POST&);

    void setPreference (int index, bool value);

    /** Moves what the parts posted to the end of the list. */
    void collectPosts (CommandList& list) { node.fill_all_posts (list); }

    const EditedNode& getNode() const { return node; }

    /** The window has put another view in front: nothing is held any more. */
    void leave();

    void chooseTool (ShapeTool, bool isHeld = false) override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    // ShapeEditorFrame
    void closeEditor() override;
    void switchNode() override;
    void openLibrary() override;
    void closeLibrary() override;
    void holdSnap (bool) override;
    void runFunction (ShapeFunction) override;
    void copy() override;
    void paste() override;
    void undo() override;
    void redo() override;
    void saveShape() override;
    void saveMorph() override;
    void shapeEdited() override;
    void nodeEdited() override;
    void openGrid (bool keepsShapes) override;
    void recallGrid() override;
    void refuseShape() override;
    void showHelp (const juce::String& title, const juce::String& line) override;
    void showSound (bool isShown) override { curve.showSound (isShown); }
    void showCaption (const juce::String& text) override { curve.showCaption (text); }
    void showSpan (std::optional<float> gridSteps) override { panel.showSpan (gridSteps); }
    Dialogs& boxes() override { return dialogs; }

    void timerCallback() override;
    void step (bool (EditedNode::*)());
    void save (const std::vector<PAXE_SHAPE_Store>&); // as one set
    void tellParts (void (ShapeEditorPart::*)());

    EditedNode node;
    Dialogs dialogs{ *this };
    PAXE_SG_EDITOR_CURVE_GL curve{ node, *this };
    PAXE_SG_EDITOR_PROPS panel{ node, *this };
    PAXE_SG_EDITOR_LOAD library{ node, *this };
    PAXE_SG_EDITOR_MESHMOD_SCREEN chooser{ node, *this };
    PAXE_SG_EDITOR_MESHMOD gridPanel{ node };
    const std::array<ShapeEditorPart*, 5> parts{ &curve, &panel, &library, &chooser, &gridPanel };

    ShapeFunctions functions;
    ShapeFunction last_function = ShapeFunction::smooth;
    std::uint32_t last_function_ms = 0;
    int strength = 0;

    EscapeKey escape_key{ *this, [this] { closeEditor(); } };

    bool shape_changed = false; // since the engine last took over what was drawn
    bool is_showing_load = false;
};
