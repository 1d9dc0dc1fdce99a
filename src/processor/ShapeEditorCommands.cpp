/*
 * Carries out the shape editor's requests: a table pairs each message type with a function, and
 * wrappers find the open node from the message's target before that function runs. Changes that a
 * preset stores go through forPreset, which also marks preset and project as edited; plain
 * requests and the pencil mode use forOpenNode. Functions that add, delete or reorder shapes edit
 * the node's list first and then call showList, which moves the morph position and informs chain
 * and window. Chopping and optimising are handed to gridCurves as functions to run on the shapes.
 */
#include "modulation/SG_Sync.h"
#include "modulation/ShapeMessages.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"
#include "tables/StepIndex.h"
#include "units/UnitText.h"

#include <numeric>

// What the shape editor asks for. Allowed to allocate: the user's hand is behind each message.

namespace
{
using namespace shapeMessage;

/** Runs a change of the open node, unless it was meant for the sound before. */
template <typename T, void (*change) (Engine_FX_Chain&, SG&, T&)>
void forOpenNode (PAXEAudioProcessor& processor, T& message)
{
    // A null node means that the target does not fit what is open; the message is then dropped
    // without an answer.
    if (auto* node = processor.chain.openedNode (message.target))
        change (processor.chain, *node, message);
}

/** The same for what a preset holds. */
template <typename T, void (*change) (Engine_FX_Chain&, SG&, T&)>
void forPreset (PAXEAudioProcessor& processor, T& message)
{
    // Read before the change runs, so that the test below uses the sound that was open when the
    // message arrived.
    const auto sound = processor.chain.openNode.sound;
    forOpenNode<T, change> (processor, message);
    if (message.target.sound == sound)
    {
        processor.presetIsEdited();
        processor.markProjectChanged();
    }
}

bool hasShape (const SG& node, int shape)
{
    // With three shapes, 0 to 2 pass while -1 and 3 fail; in an empty list nothing passes.
    // Functions that index the list with a number from a message ask here first.
    return juce::isPositiveAndBelow (shape, static_cast<int> (node.SG_LFO_SHAPE.size()));
}

/** Plays and shows what became of the shapes: one step of undo. */
void showShapes (Engine_FX_Chain& chain, SG& node)
{
    // Strokes, speed changes and restored lists bypass this function, so they leave the count as
    // it is.
    ++node.shapeSteps;
    chain.shapesChanged (node);
    chain.GUI_Update_ALL_Editor();
}

/** The same with one of them selected. The window hears of MORPH last: undo leads back to the shape where it stood. */
void showList (Engine_FX_Chain& chain, SG& node, int selected)
{
    // The count is taken here, so the list must already have its new length: the morph position of
    // a shape depends on how many there are.
    const auto count = static_cast<int> (node.SG_LFO_SHAPE.size());
    node.SG_PROPS.setComponent (sgc::morph, shapeList::positionOf (selected, count));
    showShapes (chain, node);
    chain.GUI_Update_editor_set_shape_from_int (node, selected);
}

void flash (Engine_FX_Chain& chain, int shape) { chain.post (named (ShapeFlash{ shape })); }

//======================================================================================================================
// One shape

void updateShape (Engine_FX_Chain& chain, SG& node, UpdateShape& m)
{
    if (! hasShape (node, m.shape))
        return;
    auto& shape = node.SG_LFO_SHAPE[static_cast<size_t> (m.shape)];
    // These three fields are not the sender's to decide: two are carried over from the present
    // shape and one is cleared. This must come before the swap, after which `shape` holds the new
    // content.
    m.content.eS = shape.eS;
    m.content.awaited = 0;
    m.content.awaitedPoints = shape.awaitedPoints;
    std::swap (shape, m.content); // a stroke takes no memory: what it replaces goes home
    node.swapMorph (m.morph);
    // No full update of the editor here, unlike in showShapes: the stroke came from there.
    chain.shapesChanged (node);
}

void resendShape (Engine_FX_Chain& chain, SG& node, ResendShape& m)
{
    // The answer carries a copy of the shape, labelled with the node and edit of the request.
    // Nothing in the node changes, which is why the table runs this without marking the preset.
    if (hasShape (node, m.shape))
        chain.post (named (
            ShapeChanged{ m.target.node, m.target.edit, m.shape, node.SG_LFO_SHAPE[static_cast<size_t> (m.shape)] }));
}

void replaceShape (Engine_FX_Chain& chain, SG& node, ReplaceShape& m)
{
    if (! hasShape (node, m.shape))
        return;
    // A grid of 0 or less keeps the content as it was sent. The cut is made on the message's own
    // shape, before it moves into the node.
    if (m.grid > 0)
        m.content.chop_on_grid_keep_vertical (m.grid, fast_Bezier::shared());
    node.SG_LFO_SHAPE[static_cast<size_t> (m.shape)] = std::move (m.content);
    showShapes (chain, node);
    flash (chain, m.shape);
}

void setShapeSpeed (Engine_FX_Chain& chain, SG& node, SetShapeSpeed& m)
{
    if (! hasShape (node, m.shape))
        return;
    node.SG_LFO_SHAPE[static_cast<size_t> (m.shape)].SP = m.speed;
    chain.shapesChanged (node);
}

/** The control that morphs goes there. */
void selectShape (PAXEAudioProcessor& processor, SelectShape& m)
{
    auto* node = processor.chain.openedNode (m.target);
    if (node == nullptr || ! hasShape (*node, m.shape))
        return;
    // A reference, so that it shows the value after the call below; `before` is the copy to
    // compare with. Selecting a shape where the control already stands therefore leaves the preset
    // unedited.
    const auto& position = node->SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph];
    const auto before = position;
    processor.chain.GUI_Update_editor_set_shape_from_int (*node, m.shape);
    if (position != before)
        processor.presetIsEdited();
}

//======================================================================================================================
// All shapes

// These take longer than a block may.

void chopShapes (PAXEAudioProcessor& processor, ChopShapes& m)
{
    const auto* node = processor.chain.openedNode (m.target);
    if (node == nullptr)
        return;
    // The function gets its own copies of the mode and the grid width, so it depends neither on
    // this message nor on later changes of the grid.
    processor.gridCurves.change (m.target.node,
                                 [how = m.how, cells = node->SG_PROPS.SG_GRID_X] (auto& shapes)
                                 {
                                     if (how != ChopShapes::How::onGrid)
                                         return shapeList::MSH_CHOP_OPTIMIZE (shapes, how == ChopShapes::How::allPoints,
                                                                              false);
                                     for (auto& shape : shapes)
                                         shape.chop_on_grid_keep_vertical (cells, fast_Bezier::shared());
                                 });
}

void optimiseShapes (PAXEAudioProcessor& processor, OptimiseShapes& m)
{
    // The node is looked up only to check the target; gridCurves is given its number, not the
    // pointer.
    if (processor.chain.openedNode (m.target) != nullptr)
        processor.gridCurves.change (m.target.node,
                                     [] (auto& shapes) { shapeList::MSH_CHOP_OPTIMIZE (shapes, false, true); });
}

void replaceAllShapes (Engine_FX_Chain& chain, SG& node, ReplaceAllShapes& m)
{
    // An empty list is ignored, so this message cannot leave the node without shapes.
    if (m.shapes.empty())
        return;
    // Only ever shortens: the smaller of both sizes is taken, and shapes beyond the limit are
    // dropped from the end.
    m.shapes.resize (std::min (m.shapes.size(), SG::maxShapes));
    node.SG_LFO_SHAPE = std::move (m.shapes);
    const auto count = static_cast<int> (node.SG_LFO_SHAPE.size());
    showList (chain, node, shapeList::selected (node));
    for (int i = 0; i < count; ++i)
        flash (chain, i);
}

void addShape (Engine_FX_Chain& chain, SG& node, AddShape& m)
{
    // With three shapes, `after` -1 gives place 0, 0 gives place 1, and 7 is limited to place 3,
    // the end.
    const auto place = juce::jlimit (0, static_cast<int> (node.SG_LFO_SHAPE.size()), m.after + 1);
    PAXE_SHAPE_Store shape;
    // Given a level, the new shape is one horizontal segment over the full width; otherwise it is
    // a copy of the selected shape. Should the selection lie outside the list, the shape stays as
    // constructed.
    if (m.flatLevel)
        shape.push_segment (segmentBetween ({ 0.0f, clampUnit (*m.flatLevel) }, { 1.0f, clampUnit (*m.flatLevel) }));
    else if (const auto selected = shapeList::selected (node); hasShape (node, selected))
        shape = node.SG_LFO_SHAPE[static_cast<size_t> (selected)];
    if (! shapeList::insert (node, std::move (shape), place))
        return;
    showList (chain, node, place);
    flash (chain, place);
}

void appendShape (Engine_FX_Chain& chain, SG& node, AppendShape& m)
{
    const auto place = static_cast<int> (node.SG_LFO_SHAPE.size());
    if (! shapeList::insert (node, std::move (m.content), place))
        return;
    showList (chain, node, place);
    flash (chain, place);
}

void deleteShapes (Engine_FX_Chain& chain, SG& node, DeleteShapes& m)
{
    auto selected = shapeList::selected (node);
    // Highest first: removing a shape moves those behind it down, so the lower numbers still to
    // come stay right.
    std::ranges::sort (m.shapes, std::ranges::greater());
    auto isChanged = false;
    for (const auto shape : m.shapes)
        if (shapeList::remove (node, shape))
        {
            isChanged = true;
            // Keeps the selection on the same shape. With 3 selected and 1 and 4 to delete, 4
            // changes nothing and 1 brings it to 2. If the selected shape itself goes, the number
            // stays and means the one that followed.
            selected -= shape < selected;
        }
    if (! isChanged)
        return;
    showList (chain, node, selected);
}

void restoreShapes (Engine_FX_Chain& chain, SG& node, RestoreShapes& m)
{
    if (m.shapes.empty())
        return;
    // Must be worked out before the swap, as it compares the incoming list with the one in the
    // node. If length and selection agree, the morph control is left where it is, even between two
    // shapes.
    const auto isShown = m.shapes.size() == node.SG_LFO_SHAPE.size() && m.selected == shapeList::selected (node);
    std::swap (node.SG_LFO_SHAPE, m.shapes);
    if (! isShown)
        chain.GUI_Update_editor_set_shape_from_int (node, m.selected);
    chain.shapesChanged (node);
}

void reorderShapes (Engine_FX_Chain& chain, SG& node, ReorderShapes& m)
{
    // A refused order leaves the window untouched. Otherwise the selection is read after the
    // reordering.
    if (! shapeList::reorder (node, m.order))
        return;
    showList (chain, node, shapeList::selected (node));
}

//======================================================================================================================
// Settings

constexpr int mostGridSteps = 64;

template <int SG_Stored::*setting, typename T>
void set (Engine_FX_Chain&, SG& node, T& m)
{
    // Stores the value as it comes, without limits. For the grid link this means that switching it
    // on leaves both grids as they are until one of them is next set.
    node.SG_PROPS.*setting = m.value;
}

template <int SG_Stored::*setting, int SG_Stored::*other, typename T>
void setGrid (Engine_FX_Chain&, SG& node, T& m)
{
    auto& props = node.SG_PROPS;
    // The linked grid takes the limited value, not the one sent: 100 sets both to 64, and 0 sets
    // both to 1.
    props.*setting = juce::jlimit (1, mostGridSteps, m.value);
    if (props.SG_GRID_XY_LINK == 1)
        props.*other = props.*setting;
}

void setMorphMode (Engine_FX_Chain& chain, SG& node, SetMorphMode& m)
{
    // Limited to the modes 0 to 2. Unlike the grid settings, this one is reported to the chain, as
    // a change of the shapes is.
    node.SG_PROPS.SG_SHAPE_MORPH_MODE = juce::jlimit (0, 2, m.value);
    chain.shapesChanged (node);
}

void moveComponent (Engine_FX_Chain& chain, SG& node, MoveComponent& m)
{
    // The number also indexes the rows below, so it is checked before anything is set.
    if (! juce::isPositiveAndBelow (m.component, static_cast<int> (sgc::count)))
        return;
    chain.SG_EDITOR_SGC_Set_Value_from_GUI_UP (node, m.component, m.value, true);

    const auto& row = sgc::rows[static_cast<size_t> (m.component)];
    juce::String value;
    // A negative unit in the row means that the unit depends on the node's sync setting, so it is
    // looked up at each move.
    UNIT_get_LABEL (false, value, row.unit >= 0 ? row.unit : syncStep::unitOf (node.SG_PROPS.SG_SYNC), m.value);
    chain.post (named (InfoLabel{ row.caption.data() + value }));
}

void setComponent (Engine_FX_Chain& chain, SG& node, SetComponent& m)
{
    chain.SG_EDITOR_SGC_Set_Value_from_GUI_UP (node, m.component, m.value, false);
}

//======================================================================================================================
// Opening and closing

void openNodeEditor (PAXEAudioProcessor& processor, OpenNodeEditor& m)
{
    auto& chain = processor.chain;
    // Comes before the opening, while the node that the grid session belongs to is still the open
    // one.
    processor.gridCurves.endGrid (GridSession::Ending::left);
    // The range is posted only if the node did open and less than the whole curve is visible: 0.25
    // to 1 is sent, 0 to 1 is not.
    if (chain.openNodeEditor (m.node) && (m.visible.getStart() > 0.0f || m.visible.getEnd() < 1.0f))
        chain.post (named (CurveRange{ m.visible }));
}

void leaveNodeEditor (PAXEAudioProcessor& processor, LeaveNodeEditor&)
{
    // With no node open, nothing is ended, resent or posted, so a repeated request does no harm.
    if (! processor.chain.openNode.isOpen)
        return;
    processor.gridCurves.endGrid (GridSession::Ending::left);
    processor.chain.leaveNodeEditor();
    processor.resendNodes();
    processor.post ({ .id = command::closeNodeEditor });
}

// Rows with a bare function take the processor itself, since they need more than the node or
// decide on their own whether the preset was edited.
constexpr EngineCommand table[]{
    commandRow<OpenNodeEditor, openNodeEditor>(),
    commandRow<LeaveNodeEditor, leaveNodeEditor>(),
    commandRow<RequestNode,
               forOpenNode<RequestNode, [] (Engine_FX_Chain& c, SG&, RequestNode&) { c.GUI_Update_ALL_Editor(); }>>(),

    commandRow<UpdateShape, forPreset<UpdateShape, updateShape>>(),
    commandRow<ResendShape, forOpenNode<ResendShape, resendShape>>(),
    commandRow<ReplaceShape, forPreset<ReplaceShape, replaceShape>>(),
    commandRow<SetShapeSpeed, forPreset<SetShapeSpeed, setShapeSpeed>>(),
    commandRow<SelectShape, selectShape>(),

    commandRow<ChopShapes, chopShapes>(),
    commandRow<OptimiseShapes, optimiseShapes>(),
    commandRow<ReplaceAllShapes, forPreset<ReplaceAllShapes, replaceAllShapes>>(),
    commandRow<AddShape, forPreset<AddShape, addShape>>(),
    commandRow<AppendShape, forPreset<AppendShape, appendShape>>(),
    commandRow<DeleteShapes, forPreset<DeleteShapes, deleteShapes>>(),
    commandRow<RestoreShapes,
               [] (PAXEAudioProcessor& p, RestoreShapes& m)
               {
                   // Done before the list is swapped, and even if the target then turns out not to
                   // fit.
                   p.gridCurves.forgetChanges();
                   forPreset<RestoreShapes, restoreShapes> (p, m);
               }>(),
    commandRow<ReorderShapes, forPreset<ReorderShapes, reorderShapes>>(),

    commandRow<SetPencilMode, forOpenNode<SetPencilMode, set<&SG_Stored::SG_PENCIL_MODE>>>(),
    commandRow<SetGridX, forPreset<SetGridX, setGrid<&SG_Stored::SG_GRID_X, &SG_Stored::SG_GRID_Y>>>(),
    commandRow<SetGridY, forPreset<SetGridY, setGrid<&SG_Stored::SG_GRID_Y, &SG_Stored::SG_GRID_X>>>(),
    commandRow<SetGridLink, forPreset<SetGridLink, set<&SG_Stored::SG_GRID_XY_LINK>>>(),
    commandRow<SetGridSnap, forPreset<SetGridSnap, set<&SG_Stored::SG_GRID_SNAP>>>(),
    commandRow<SetMorphMode, forPreset<SetMorphMode, setMorphMode>>(),
    commandRow<MoveComponent, forPreset<MoveComponent, moveComponent>>(),
    commandRow<SetComponent, forPreset<SetComponent, setComponent>>(),
    commandRow<SetModulator, forPreset<SetModulator, [] (Engine_FX_Chain& c, SG&, SetModulator& m)
                                       { c.setModulator (m.component, m.isOn); }>>(),
};
} // namespace

// The table is constant and static, so the span stays valid after the call.
std::span<const EngineCommand> shapeEditorCommands() { return table; }
