/*
 * Runs the grid on the shapes of the open node: MSH_Activate starts a session with them, and
 * closeGrid puts the session's result in their place. closeGridIn works out the same kind of
 * result for a preset but writes it into the preset's copy, so the session can go on. Both get it
 * from gridResult, which needs an open node.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "modulation/GridMessages.h"

namespace field = grid::field;

namespace
{
constexpr int rateClasses = 25;

GridRequest cellsOf (const PAXE_SHAPE_Store& shape)
{
    const auto& eS = shape.eS;
    return { eS[field::style], eS[field::variation], eS[field::morph], eS[field::level] };
}
} // namespace

void Engine_FX_Chain::MSH_Activate (bool keepsShapes, int bpm)
{
    auto* node = openedNode();
    // The first shape is read below, so there must be one. A session that is already open isn't
    // started over.
    if (node == nullptr || node->SG_LFO_SHAPE.empty() || openNode.grid.isOpen())
        return;

    const auto former = cellsOf (node->SG_LFO_SHAPE.front());
    // A first shape with level 0 holds no cells to return to, and an empty request is sent
    // instead. It is read before the session gets the shapes.
    post (named (gridMessage::RecallPoint{ former.level != 0 ? former : GridRequest{} }));

    const auto rate = clampUnit (node->SG_PROPS.SGC_GUI_CURRENT_IN[sgc::rate]);
    // A rate from 0 to 1 becomes a class from 1 to 25: 0.5 gives 12 + 1 = 13.
    openNode.grid.open (node->SG_LFO_SHAPE, { .heard = node->currentMix(),
                                              .keepsOwn = keepsShapes,
                                              .bpm = bpm,
                                              .rateClass = juce::roundToInt (rate * (rateClasses - 1)) + 1 });
    shapesChanged (*node);
    GUI_Update_ALL_Editor();
}

GridSession::Result Engine_FX_Chain::gridResult (GridSession::Ending ending, GridPoints points) const
{
    // Uses the node without a check, so callers test it first. With aligns_grid off, the wish to
    // align is overruled.
    return openNode.grid.resultOf (ending, openedNode()->SG_LFO_SHAPE, aligns_grid ? points : GridPoints::leave);
}

bool Engine_FX_Chain::closeGrid (GridSession::Ending ending, GridPoints points)
{
    auto& session = openNode.grid;
    auto* node = openedNode();
    if (! session.isOpen() || node == nullptr)
        return false;

    auto result = gridResult (ending, points);
    // The result is taken before this, while the session still has what it is made from.
    session.close();
    node->SG_LFO_SHAPE = std::move (result.shapes);
    awaits_grid = true;
    if (! result.isOwn)
    {
        ++node->shapeSteps;
        // Selects the last shape: of three shapes, number 2.
        GUI_Update_editor_set_shape_from_int (*node, static_cast<int> (node->SG_LFO_SHAPE.size()) - 1);
    }
    shapesChanged (*node);
    // Whoever leaves gets no full update of the editor, only the changed shapes.
    if (ending != GridSession::Ending::left)
        GUI_Update_ALL_Editor();
    return ! result.isOwn;
}

/** Stored is what closing the editor would leave, while the grid goes on. */
void Engine_FX_Chain::closeGridIn (PresetContent& content) const
{
    const auto* node = openedNode();
    if (node == nullptr || ! openNode.grid.isOpen())
        return;

    const auto result = gridResult (GridSession::Ending::left, GridPoints::alignNeighbours);
    content.star |= ! result.isOwn;
    const auto* knob = get_PARENT_SG_move_this_one_auto (*node);
    for (auto& stored : content.nodes)
    {
        // The preset holds copies, so a node is recognised by level and index together, not by its
        // address.
        const auto is = [&stored] (const SG& other)
        { return stored.props.ID_LV == other.SG_PROPS.ID_LV && stored.props.ID_SG == other.SG_PROPS.ID_SG; };
        if (is (*node))
            stored.shapes = result.shapes;
        else if (knob != nullptr && is (*knob) && ! result.isOwn)
            stored.props.SG_GUI_POS_CURRENT_IN = 1.0f; // selects what was found last
    }
}

bool Engine_FX_Chain::isGridBroken()
{
    auto* node = openedNode();
    // A closed grid or a missing node counts as not broken.
    return openNode.grid.isOpen() && node != nullptr && ! openNode.grid.hasWorkingShape (node->SG_LFO_SHAPE);
}

void Engine_FX_Chain::showGridShapes (bool isNews)
{
    const auto* node = openedNode();
    if (node == nullptr || node->SG_LFO_SHAPE.empty())
        return;
    const auto last = static_cast<int> (node->SG_LFO_SHAPE.size()) - 1;
    // A mere change sends the last shape alone. News costs a full update, and then the shape
    // flashes.
    if (! isNews)
        return post (
            named (shapeMessage::ShapeChanged{ openNode.address, openNode.lastEdit, last, node->SG_LFO_SHAPE.back() }));
    GUI_Update_ALL_Editor();
    post (named (shapeMessage::ShapeFlash{ last }));
}
