/*
 * Carries out the edits that the buttons ask for. Functions and paste change the selected shape
 * through the curve, over the range that the curve reports. Copy and paste meet in one clipboard
 * file, so nothing of a copied part is kept in the frame. Undo and redo go through the node
 * instead, and all parts are told afterwards. Saving hands stored shapes to the set folder that
 * belongs to the node's mode.
 */
#include "editor/sgeditor/PAXE_SG_EDITOR_COMMON.h"

#include "modulation/ShapeSets.h"
#include "tables/UserFolders.h"

// What the panel's buttons do to the shapes.

void PAXE_SG_EDITOR_COMMON::runFunction (ShapeFunction function)
{
    constexpr std::uint32_t rowMs = 1300; // presses this close together smooth harder and harder
    // The counter is an unsigned 32-bit number, so the difference below stays right when it wraps
    // round to zero.
    const auto now = juce::Time::getMillisecondCounter();
    const auto isInRow = (function == ShapeFunction::smooth || function == ShapeFunction::simplify)
                         && function == last_function && now - last_function_ms < rowMs;
    // Smooth pressed at 0, 1000 and 2000 ms runs with strength 0, 1 and 2. Another press at 3300
    // ms starts at 0 again, as 1300 is not below the limit. Any other function in between also
    // ends the row.
    strength = isInRow ? strength + 1 : 0;
    last_function = function;
    last_function_ms = now;

    const auto& props = node.sg.SG_PROPS;
    const auto shift = juce::ModifierKeys::currentModifiers.isShiftDown();
    ShapeFunctions::Settings settings{ .range = curve.range(),
                                       .gridX = props.SG_GRID_X,
                                       .gridY = props.SG_GRID_Y,
                                       .snaps = props.SG_GRID_SNAP == 1,
                                       .rollsOnGrid = shift,
                                       .strength = strength,
                                       .rate = props.SGC_GUI_CURRENT_IN[sgc::rate],
                                       .sync = props.SGC_GUI_CURRENT_IN[sgc::sync] };
    // Other tools leave the stamp at its default. Shift counts twice here: it sets rollsOnGrid
    // above and lets the stamp take either flank.
    if (const auto tool = curve.tool(); tool == ShapeTool::attack || tool == ShapeTool::decay)
    {
        using Flank = ShapeFunctions::Stamp::Flank;
        const auto flank = tool == ShapeTool::attack ? Flank::attack : Flank::decay;
        settings.stamp = { shift ? Flank::either : flank, curve.stampCurve() };
    }
    // The lambda holds references to locals, so it may only be run during this call.
    curve.edit ([&] (PAXE_SHAPE& shape) { functions.Global_Functions (shape, function, settings); });
}

//======================================================================================================================
// The clipboard is a file, so that other instances and programs of the maker can paste from it.

void PAXE_SG_EDITOR_COMMON::copy()
{
    const auto range = curve.range();
    // A copy, so that the cuts at both ends of the range leave the curve's own shape as it is.
    auto whole = curve.shape();
    for (const auto x : { range.getStart(), range.getEnd() })
        whole.Chop_Segment (x, fast_Bezier::shared());
    const auto part = whole.copyOfRange (range.getStart(), range.getEnd());
    const auto file = userFolders::_get_path_QOLT_SHAPES().getChildFile ("Clipboard.xml");
    // Without a part nothing is written, and the clipboard file keeps what it held.
    if (! part)
        return;
    if (SG::Save_Shape_to_Path (file, PAXE_SHAPE_Store (*part)))
        curve.flash (range);
    else
        dialogs.notice (juce::translate ("Not copied"),
                        juce::translate ("This file could not be written:") + "\n" + file.getFullPathName());
}

void PAXE_SG_EDITOR_COMMON::paste()
{
    const auto copied = SG::Load_Current_Shape_from_Clipboard();
    if (! copied)
        return;
    const auto range = curve.range();
    curve.edit (
        [&] (PAXE_SHAPE& shape)
        {
            // The target is cut at the same two places that the new part will fill, before
            // anything goes in.
            for (const auto x : { range.getStart(), range.getEnd() })
                shape.Chop_Segment (x, fast_Bezier::shared());
            shape.insert_shape_STEP_no_repare (PAXE_SHAPE (*copied), range.getStart(), range.getEnd(), true);
        });
    curve.flash (range);
}

//======================================================================================================================

void PAXE_SG_EDITOR_COMMON::undo()
{
    // A running gesture has to be closed first, so that the history is not stepped in the middle
    // of a stroke.
    curve.endGesture();
    step (&EditedNode::undo);
}

void PAXE_SG_EDITOR_COMMON::redo()
{
    curve.endGesture();
    step (&EditedNode::redo);
}

void PAXE_SG_EDITOR_COMMON::step (bool (EditedNode::*way)())
{
    // The parts are told even if there was no step to take; the curve gets the result and can show
    // the difference.
    const auto isDone = (node.*way)();
    tellParts (&ShapeEditorPart::nodeChanged);
    curve.showStep (isDone);
}

//======================================================================================================================

void PAXE_SG_EDITOR_COMMON::saveShape() { save ({ node.selectedShape() }); }
void PAXE_SG_EDITOR_COMMON::saveMorph() { save (node.sg.SG_LFO_SHAPE); }

void PAXE_SG_EDITOR_COMMON::save (const std::vector<PAXE_SHAPE_Store>& shapes)
{
    const auto folder = shapeSets::folderFor (node.sg.SG_PROPS.SG_MODE);
    if (! shapeSets::save (folder, shapes))
        return dialogs.notice (juce::translate ("Not saved"), juce::translate ("This folder could not be written to:")
                                                                  + "\n" + folder.getFullPathName());
    curve.flash ({ 0.0f, 1.0f });
    // A set of one lights up just the selected shape; a set of several lights up the whole list.
    for (int i = 0; i < node.count(); ++i)
        if (shapes.size() > 1 || i == node.selected())
            panel.flashShape (i);
}
