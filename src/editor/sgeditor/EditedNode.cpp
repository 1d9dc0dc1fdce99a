/*
 * Keeps the editor's copy of one node in step with the engine while the user changes it. An answer
 * counts only if it fits the open node and, where it carries shapes, the latest edit. What had to
 * be ignored is mostly remembered in behind, and askAgain fetches the node anew. Finished steps
 * and answers go into the node's shape history, except for shapes made by the grid, and restore
 * brings an earlier list back and sends it out.
 */
#include "editor/sgeditor/EditedNode.h"

#include "editor/sgeditor/LevelColour.h"
#include "modulation/GridSession.h"
#include "tables/ControlSettings.h"

namespace
{
/** After a step: the shape that changed by it, else the one that was selected before. When the list itself is another
    one, what was selected then. */
int shapeToShow (const ShapeHistory::Shapes& before, int selected, const ShapeHistory::Shapes& now, int selectedThen)
{
    const auto isBack = [&] (const auto& shape) { return std::ranges::find (before, shape) == before.end(); };
    const auto last = static_cast<int> (now.size()) - 1;
    // Another length, or no shape in common, means another list. Otherwise, with A, B, C before,
    // A, D, C now and 0 selected, D is the one that changed and 1 is shown.
    if (now.size() != before.size() || std::ranges::all_of (now, isBack))
        return juce::jlimit (0, last, selectedThen);
    if (selected <= last && isBack (now[static_cast<size_t> (selected)]))
        return selected;
    auto found = std::ranges::find_if (now, isBack);
    // No shape is new when the step only changed the order, so the selected one is followed: from
    // A, B, C to B, A, C, selection 0 becomes 1.
    if (found == now.end())
        found = std::ranges::find (now, before[static_cast<size_t> (selected)]);
    return found != now.end() ? static_cast<int> (found - now.begin()) : juce::jmin (selected, last);
}
} // namespace

const PAXE_SHAPE_Store& EditedNode::shape (int index) const
{
    // Stands in for an index out of range. It is static because a reference to it is returned.
    static const auto none = PAXE_SHAPE_Store::ramp();
    return juce::isPositiveAndBelow (index, count()) ? sg.SG_LFO_SHAPE[static_cast<size_t> (index)] : none;
}

juce::String EditedNode::name() const
{
    // "+*Cutoff:2" gives "Cutoff"; a label without a colon is kept to its end.
    return juce::String::fromUTF8 (sg.SG_PROPS.SG_FINAL_LABEL.c_str())
        .trimCharactersAtStart ("+*")
        .upToFirstOccurrenceOf (":", false, false);
}

juce::Colour EditedNode::accent() const
{
    const juce::Colour line (sg.SG_PROPS.SG_COLOR_[controlColour::line]);
    // A fully transparent line colour counts as not set and gives way to the colour of the level.
    return line.isTransparent() ? juce::Colour (_get_Level_Color (sg.SG_PROPS.SG_COLOR_DEFAULT))
                                : line.withAlpha (1.0f);
}

bool EditedNode::hasMark (const char* mark) const { return sg.SG_PROPS.SG_FINAL_LABEL.contains (mark); }

EditedNode::Stand EditedNode::stand() const { return { address.level, address.index, sound, count() }; }

EditedNode::News EditedNode::take (shapeMessage::NodeOpened& m, bool isHeld)
{
    const auto isNew = ! isOpen() || m.sound != sound;
    // An answer for the same sound that doesn't know the latest edit would undo it on the screen.
    // It is dropped, and behind notes that a newer one is needed.
    if (! isNew && m.lastEdit != edits)
    {
        behind = true;
        return News::nothing;
    }
    // While the morph is held, its value here wins over the engine's. The copy then differs from
    // the engine's, which is why behind is set from this below.
    const auto keepsMorph = isHeld && ! isNew;
    if (keepsMorph)
        m.node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph];
    // Has to come before sg is replaced, as it stores the selection in the history that sg still
    // holds.
    if (! isNew)
        noteSelected();
    sg = std::move (m.node);
    address = sg.address();
    noteAnswer();
    sound = m.sound;
    scale = m.scale;
    rootNote = m.rootNote;
    split = m.split;
    ownWhenGridIsDone = m.ownWhenGridIsDone;
    behind = keepsMorph;
    return isNew ? News::opened : News::changed;
}

bool EditedNode::take (const shapeMessage::MorphMoved& m, bool isHeld)
{
    if (! isOpen() || m.node != sg.address())
        return false;
    // Only ever sets the mark: a value ignored earlier stays noted until a new node or askAgain
    // clears it.
    behind |= isHeld;
    if (! isHeld)
        sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = m.value;
    return ! isHeld;
}

bool EditedNode::take (shapeMessage::ShapeChanged& m)
{
    if (! isOpen() || m.node != sg.address() || ! juce::isPositiveAndBelow (m.shape, count()) || m.lastEdit != edits)
        return false;
    sg.SG_LFO_SHAPE[static_cast<size_t> (m.shape)] = std::move (m.content);
    noteAnswer();
    return true;
}

void EditedNode::sendSelected()
{
    shapeMessage::UpdateShape message{ .shape = selected(), .content = selectedShape() };
    // Only one shape travels, but the morph data is made from the whole list.
    message.morph.update (sg.SG_LFO_SHAPE);
    send (std::move (message));
}

void EditedNode::endStep()
{
    noteSelected();
    if (sg.history != nullptr && ! isGridMade())
        sg.history->note (sg.SG_LFO_SHAPE, true);
}

void EditedNode::noteAnswer()
{
    if (sg.history != nullptr && ! isGridMade())
        sg.history->noteAnswer (sg.SG_LFO_SHAPE, sg.shapeSteps);
}

void EditedNode::noteSelected()
{
    if (sg.history != nullptr && ! isGridMade())
        sg.history->select (selected());
}

bool EditedNode::restore (std::optional<ShapeHistory::Shapes> shapes)
{
    if (! shapes)
        return false;
    completeGridShapes (*shapes); // the engine won't come back to them
    // Compares the old list with the new one, so it must run before the old one is overwritten.
    const auto was = selected(), shown = shapeToShow (sg.SG_LFO_SHAPE, was, *shapes, sg.history->selected());
    // The morph jumps only if another shape is to be shown or the list has another length.
    // Otherwise it stays exactly where the user left it.
    if (shapes->size() != sg.SG_LFO_SHAPE.size() || shown != was)
        sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = shapeList::positionOf (shown, static_cast<int> (shapes->size()));
    sg.SG_LFO_SHAPE = std::move (*shapes);
    sg.history->note (sg.SG_LFO_SHAPE, false);
    send (shapeMessage::RestoreShapes{ .shapes = sg.SG_LFO_SHAPE, .selected = shown });
    return true;
}

void EditedNode::askAgain()
{
    behind = false;
    ask (shapeMessage::RequestNode{});
}
