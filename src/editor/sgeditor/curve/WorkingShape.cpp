/*
 * Keeps an editable copy of the node's selected shape and passes changes on as single undo steps.
 * An edit runs from begin through any number of sends to end or drop; what has been sent decides
 * whether a step is closed.
 */
#include "editor/sgeditor/curve/WorkingShape.h"

#include "editor/sgeditor/curve/BlockEdit.h"

bool sameCurve (const PAXE_SHAPE& a, const PAXE_SHAPE& b)
{
    // Compares just the stored part of a segment, so selection and highlights don't count as a
    // change.
    const auto asStored = [] (const PAXE_SHAPE_SEGMENT& s) -> const PAXE_SHAPE_SEGMENT_Store& { return s; };
    return a.LI == b.LI && a.ST == b.ST && a.SP == b.SP
           && std::ranges::equal (a.segments, b.segments, {}, asStored, asStored);
}

WorkingShape::WorkingShape (EditedNode& n, ShapeEditorFrame& f)
    : shape (PAXE_SHAPE_Store::ramp())
    , node (n)
    , frame (f)
{
}

void WorkingShape::toNode()
{
    if (const auto index = node.selected(); juce::isPositiveAndBelow (index, node.count()))
        node.sg.SG_LFO_SHAPE[static_cast<size_t> (index)].update_from_SHAPE (shape);
    frame.shapeEdited();
}

//======================================================================================================================

void WorkingShape::begin()
{
    before = shape;
    isSent = false;
}

bool WorkingShape::send()
{
    // The first send is measured against the shape at begin, later ones against what the node
    // holds. Without a begin nothing is sent.
    if (isSent ? sameCurve (PAXE_SHAPE (node.selectedShape()), shape) : ! before || sameCurve (*before, shape))
        return false;
    isSent = true;
    toNode();
    return true;
}

void WorkingShape::end()
{
    if (isSent || (before && ! sameCurve (*before, shape)))
    {
        repair();
        // Even if the repair leaves nothing new to send, the final shape goes out once more.
        if (! send())
            toNode();
    }
    drop();
}

void WorkingShape::drop()
{
    shape.Drag_Stop();
    before.reset();
    // Clearing the flag here keeps a second drop from closing another step.
    if (std::exchange (isSent, false))
        node.endStep();
}

void WorkingShape::repair()
{
    shape.Repare_in_case_lot_of_point_mess();
    removeEmptySegments (shape);
}

void WorkingShape::edit (const std::function<void (PAXE_SHAPE&)>& change)
{
    begin();
    change (shape);
    repair();
    send();
    drop();
}

bool WorkingShape::follow()
{
    PAXE_SHAPE fresh (node.selectedShape());
    // The node's shape is repaired before the comparison, as the one here was; otherwise a mere
    // repair would look like a change.
    fresh.Repare_in_case_lot_of_point_mess();
    if (sameCurve (fresh, shape)) // what is selected stays so
        return false;
    drop();
    shape = std::move (fresh);
    return true;
}
