#include "editor/sgeditor/curve/WorkingShape.h"

#include "editor/sgeditor/curve/BlockEdit.h"

bool sameCurve (const PAXE_SHAPE& a, const PAXE_SHAPE& b)
{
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

PAXE_SHAPE WorkingShape::fromNode() const
{
    PAXE_SHAPE fresh (node.selectedShape());
    fresh.Repare_in_case_lot_of_point_mess();
    return fresh;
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
    if (before)
    {
        if (sameCurve (*before, shape))
            return false;
        if (std::exchange (left, std::nullopt))
        {
            history.Clear();
            owner = { node.selected(), node.count() };
        }
        history.AddPrevValue (*std::exchange (before, std::nullopt));
        frame.editBegins();
    }
    else if (! isSent || sameCurve (PAXE_SHAPE (node.selectedShape()), shape))
    {
        return false;
    }
    isSent = true;
    toNode();
    return true;
}

void WorkingShape::end()
{
    if (isSent || (before && ! sameCurve (*before, shape)))
    {
        repair();
        if (! send())
            toNode();
        if (const auto* last = history.nextUndo(); last != nullptr && sameCurve (*last, shape))
            history.forgetLast(); // back where it began
    }
    drop();
}

void WorkingShape::drop()
{
    shape.Drag_Stop();
    before.reset();
    isSent = false;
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

//======================================================================================================================

bool WorkingShape::undo()
{
    if (left || ! history.Undo (shape))
        return false;
    restored();
    return true;
}

bool WorkingShape::redo()
{
    if (left || ! history.Redo (shape))
        return false;
    restored();
    return true;
}

void WorkingShape::restored()
{
    for (auto& s : shape.segments)
    {
        s.clearSelection();
        s.point_highlight = s.end_highlight = 1.0f;
    }
    toNode();
}

bool WorkingShape::follow (News news)
{
    if (news != News::opened && node.isGridMade()) // the grid composes; what it leaves behind comes next
        return false;
    const Place place{ node.selected(), node.count() };
    auto fresh = fromNode();
    const auto isSame = sameCurve (fresh, shape);

    if (news == News::opened && ! node.isOpen())
        return false; // closed: the steps wait for the same shape
    if (news == News::opened && node.isResumed() && ! left && place == owner && isSame)
    {
        // goes on where the hand left it
    }
    else if (news == News::opened)
    {
        history.Clear();
        left.reset();
        owner = place;
    }
    else if (left)
    {
        if (place == owner && sameCurve (fresh, *left))
            left.reset();
    }
    else if (place != owner)
    {
        // The same shape may have moved in the list. A copy of it beside the original is another one.
        const auto isCopy = place.count > owner.count && place.shape != owner.shape
                            && sameCurve (PAXE_SHAPE (node.shape (owner.shape)), shape);
        if (news == News::list && isSame && ! isCopy)
            owner = place;
        else
            left = shape;
    }
    else if (! isSame)
    {
        // Replaced by the library or a command on all shapes: a step like any other, unless it was one taken back.
        if (const auto* last = history.nextUndo(); last != nullptr && sameCurve (*last, fresh))
            history.Undo (shape);
        else
            history.AddPrevValue (shape);
    }

    if (isSame && news != News::opened) // what is selected stays so
        return false;
    drop();
    shape = std::move (fresh);
    return true;
}
