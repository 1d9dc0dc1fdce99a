#pragma once

#include "editor/sgeditor/EditedNode.h"
#include "editor/widgets/Dialogs.h"
#include "modulation/ShapeFunctions.h"

/** What the shape editor is made of and how its parts speak to each other. Message thread throughout.

        PAXE_SG_EDITOR_COMMON           the frame: owns all others, says who is seen, carries out what they ask
          PAXE_SG_EDITOR_CURVE_GL       the curve, drawn by hand
          PAXE_SG_EDITOR_PROPS          the panel beside it: tools, shapes of the node, MORPH
          PAXE_SG_EDITOR_LOAD           the library of shapes, over everything
          PAXE_SG_EDITOR_MESHMOD_SCREEN the grid's chooser, in the curve's place
          PAXE_SG_EDITOR_MESHMOD        where in the grid the shape comes from, in the place of the panel's tools

    The parts don't know each other. All know the node (EditedNode), hear of its changes (ShapeEditorPart) and ask the
   frame for what concerns others (ShapeEditorFrame). */

/** The tools for the curve. The numbers are saved with a node. */
enum class ShapeTool
{
    points = 0,
    line = 1,
    decay = 2,
    attack = 3,
    step = 4,
    block = 5
};

/** What a part hears. It reads the rest from the node. */
struct ShapeEditorPart
{
    virtual ~ShapeEditorPart() = default;

    /** Another node, or another sound: gestures end without a trace, what was selected is forgotten. */
    virtual void nodeOpened() {}

    /** Shapes, their number and order, or settings changed. */
    virtual void nodeChanged() {}

    /** MORPH moved, and with it perhaps the selected shape. */
    virtual void morphMoved() {}

    /** What the node plays, many times a second. */
    virtual void valuesArrived (const shapeMessage::NodeValues&) {}
};

/** What a part asks for. */
struct ShapeEditorFrame
{
    virtual ~ShapeEditorFrame() = default;

    virtual void closeEditor() = 0;
    virtual void switchNode() = 0; // VOLUME, PITCH, FILTER, and round again
    virtual void openLibrary() = 0;
    virtual void closeLibrary() = 0;

    /** Panel and curve both follow. `isHeld`: only for as long as a key is down. */
    virtual void chooseTool (ShapeTool, bool isHeld = false) = 0;
    virtual void holdSnap (bool) = 0; // Shift: snaps whatever the node's setting says

    // The curve's edits. All but copy leave an undo step.
    virtual void runFunction (ShapeFunction) = 0;
    virtual void copy() = 0;
    virtual void paste() = 0;
    virtual void undo() = 0; // what was done last, on one shape or on all
    virtual void redo() = 0;

    /** Into the library; says when it fails. */
    virtual void saveShape() = 0;
    virtual void saveMorph() = 0;

    /** The selected shape was edited by hand and stands in the node: the engine hears it, everybody shows it. */
    virtual void shapeEdited() = 0;

    /** A part changed the node otherwise, and told the engine: everybody shows it. */
    virtual void nodeEdited() = 0;

    /** Opens the grid, which composes shapes. `keepsShapes`: beside the present ones. */
    virtual void openGrid (bool keepsShapes) = 0;
    virtual void recallGrid() = 0;

    /** The node holds as many shapes as it can. */
    virtual void refuseShape() = 0;

    /** In the panel's help line. An empty title: nothing is under the pointer any more. */
    virtual void showHelp (const juce::String& title, const juce::String& line) = 0;

    /** The sound behind the curve, of nodes that have one. */
    virtual void showSound (bool) {}

    /** Large across the curve: what the button under the pointer does to it. Empty: ends it. */
    virtual void showCaption (const juce::String&) {}

    /** In the panel's title: the steps of the grid that the hand drags a block across. None: the node's name again. */
    virtual void showSpan (std::optional<float>) {}

    virtual Dialogs& boxes() = 0;
};
