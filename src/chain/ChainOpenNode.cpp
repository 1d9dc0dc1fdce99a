/*
 * Connects the one node that is open in the editor with the window. Edits come in, change the
 * node's properties and raise order_dirty, so that the next slice plans its nodes anew; messages
 * with shapes, positions and values go out through post. openNode holds the address, the sound and
 * what was sent last, and the functions find the node through openedNode, which gives null once
 * the editor is closed. While a node is open its morph is held on the nearest shape, until a new
 * morph value arrives or the editor is left.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "modulation/SG_Sync.h"
#include "modulation/ShapeMessages.h"
#include "tables/StepIndex.h"

namespace
{
float nearestShape (const SG& node, float value)
{
    // Goes from the position to a shape's index and back, which snaps the value to the exact
    // position of a shape.
    const auto count = static_cast<int> (node.SG_LFO_SHAPE.size());
    return shapeList::positionOf (shapeList::shapeAt (value, count), count);
}
} // namespace

SG* Engine_FX_Chain::openedNode() const { return openNode.isOpen ? get_SG (openNode.address) : nullptr; }

SG* Engine_FX_Chain::openedNode (const shapeMessage::Target& target)
{
    // An edit counts only if it was made for the sound and the node that are open now, so one that
    // arrives after a change of either is dropped. The number of an accepted edit is kept and goes
    // back to the window with the next NodeOpened.
    auto* node = openedNode();
    if (node == nullptr || target.sound != openNode.sound || target.node != node->address())
        return nullptr;
    openNode.lastEdit = target.edit;
    return node;
}

/** One hears the shape that one sees. MORPH itself stays where it is, until a hand, the host or another shape moves it.
 */
void Engine_FX_Chain::holdNearestShape (SG& node)
{
    auto& props = node.SG_PROPS;
    // heldMorphAt remembers where the morph really stood, heldMorph the shape shown in its place;
    // a negative heldMorph means that nothing is held.
    props.heldMorphAt = props.SGC_GUI_FOLLOW_OUT[sgc::morph];
    props.heldMorph = nearestShape (node, props.heldMorphAt);
}

bool Engine_FX_Chain::openNodeEditor (SG_Address address)
{
    // The former node is released first, even if the new address leads nowhere: after a failure no
    // editor is open.
    leaveNodeEditor();
    auto* node = get_SG (address);
    if (node == nullptr)
        return false;
    openNode.open (address);
    // A history is made once and stays with the node when the editor closes, so opening it again
    // finds the earlier steps.
    if (node->history == nullptr)
        node->history = std::make_shared<ShapeHistory>();

    holdNearestShape (*node);
    shapesChanged (*node);
    GUI_Update_ALL_Editor();
    return true;
}

void Engine_FX_Chain::leaveNodeEditor()
{
    if (! openNode.isOpen)
        return;
    // The grid and the hold are ended while openNode is still open, because openedNode gives null
    // after close().
    closeGrid (GridSession::Ending::left);
    if (auto* node = openedNode())
    {
        node->SG_PROPS.heldMorph = -1.0f;
        shapesChanged (*node);
    }
    openNode.close();
}

void Engine_FX_Chain::shapesChanged (SG& node)
{
    node.Update_Morph();
    node.Update_SG_LFO_SHAPE_MORPHED (nullptr, true);
    // The flags are raised after the morph has been recalculated; order_dirty stays up until
    // processNodes has run a slice with it.
    node.SG_PROPS.SG_ENGINE_UPDATED = node.SG_PROPS.SG_MORPH_REBUILD = true;
    order_dirty = true;
}

void Engine_FX_Chain::GUI_Update_ALL_Editor()
{
    const auto* node = openedNode();
    if (node == nullptr)
        return;
    // Scale and root note are sent only for a node whose label shows that it snaps; others get 0
    // for both.
    const auto keepsToScale = node->SG_PROPS.SG_FINAL_LABEL.contains ("SNAP:");
    post (named (shapeMessage::NodeOpened{ .node = *node,
                                           .sound = openNode.sound,
                                           .lastEdit = openNode.lastEdit,
                                           .scale = keepsToScale ? get_CALYTH_Scale() : 0,
                                           .rootNote = keepsToScale ? getRootNote() : 0,
                                           .split = node->SG_PROPS.SG_MODE == sgMode::follow ? view.screen_div_follow
                                                                                             : view.screen_div,
                                           .ownWhenGridIsDone = openNode.grid.ownWhenDone (node->SG_LFO_SHAPE) }));
}

//======================================================================================================================
// Components

void Engine_FX_Chain::GUI_Update_editor_set_shape_from_int (SG& node, int shape)
{
    SG_EDITOR_SGC_Set_Value_from_GUI_UP (
        node, sgc::morph, shapeList::positionOf (shape, static_cast<int> (node.SG_LFO_SHAPE.size())), false);
}

void Engine_FX_Chain::SG_EDITOR_SGC_Set_Value_from_GUI_UP (SG& node, int component, float value, bool isHeld)
{
    if (! juce::isPositiveAndBelow (component, static_cast<int> (sgc::count)))
        return;

    auto& props = node.SG_PROPS;
    // Limited first, then snapped: a morph that is not held always lands on a shape, while a held
    // one may rest between two.
    value = clampUnit (value);
    if (component == sgc::morph && ! isHeld)
        value = nearestShape (node, value);
    props.setComponent (static_cast<size_t> (component), value);
    order_dirty = true;

    if (component == sgc::sync)
    {
        // The exchange stores the new step and compares it with the old one, so moving within the
        // same step does not cause a resync.
        const auto step = stepIndex (value, syncStep::last);
        if (std::exchange (props.SG_SYNC, step) != step)
            props.SG_RESYNC = true;
    }
    if (component != sgc::morph)
        return;

    // A new morph value ends the hold, or the node would go on showing the held shape.
    props.heldMorph = -1.0f;
    props.SG_MORPH_REBUILD = true;

    // The control behind it, if there is one, comes along; the window tells the host.
    auto* knob = get_PARENT_SG_move_this_one_auto (node);
    // Without a knob that moves this node, the control on level 0 that it is connected to is
    // moved, and the message carries -1 instead of a host index.
    if (auto* moved =
            knob != nullptr ? knob : get_SG ({ 0, props.CONNECTED_TO_PARENT_LV, props.CONNECTED_TO_PARENT_SG }))
        FX_SG_KNOB_SetValue (*moved, value, false);
    post (named (shapeMessage::MorphMoved{ node.address(), value, knob != nullptr ? knob->SG_PROPS.masterIndex : -1 }));
}

void Engine_FX_Chain::setModulator (int component, bool isOn)
{
    auto* node = openedNode();
    if (node == nullptr || ! juce::isPositiveAndBelow (component, static_cast<int> (sgc::count)))
        return;
    const auto c = static_cast<size_t> (component);
    auto& props = node->SG_PROPS;
    // SGC_P holds the modulator's number within its level, -1 for none. Asking for the state that
    // is already there changes nothing, so no second modulator is made.
    if ((props.SGC_P[c] != -1) == isOn)
        return;

    if (isOn)
    {
        const auto isOnLevel = [&] (const auto& other) { return other->SG_PROPS.ID_LV == props.ID_LV; };
        auto modulator = std::make_unique<SG>();
        auto& own = modulator->SG_PROPS;
        own.ID_RK = props.ID_RK;
        own.ID_LV = props.ID_LV;
        own.ID_FX = props.ID_FX;
        // Counted before the new node joins the list: with 0, 1 and 2 on this level the count is
        // 3, which is the next free number.
        own.ID_SG = static_cast<int> (std::ranges::count_if (sg_list, isOnLevel)); // they count from 0 without a gap
        own.SG_NAME = std::string (sgc::rows[c].name) + ":" + props.SG_NAME.c_str();
        own.SG_MODE = sgMode::follow;
        own.SG_SYNC = props.SG_SYNC;
        own.SG_GUI_POS_DEFAULT = sgc::rows[c].initial;
        // The modulator starts from the value that the component has now, so switching it on does
        // not make the value jump.
        own.SG_GUI_POS_CURRENT_IN = own.SG_GUI_POS_CURRENT_OUT = own.SG_GUI_POS_FOLLOW_OUT =
            c == sgc::in ? props.SG_GUI_POS_CURRENT_IN : props.SGC_GUI_CURRENT_IN[c];
        props.SGC_P[c] = own.ID_SG;
        sg_list.push_back (std::move (modulator));
    }
    else
    {
        props.SGC_P[c] = -1;
        props.isSetByHand[c] = true; // stays where it is
    }
    Rebuild_FX_and_send_to_GUI (true);
    // The address is taken again after the rebuild, so that openNode still leads to this node if
    // its numbers have changed.
    openNode.address = node->address();
    GUI_Update_ALL_Editor();
}

void Engine_FX_Chain::SG_EDITOR_SGC_Global_Update_to_GUI (bool force)
{
    auto* node = openedNode();
    if (node == nullptr)
        return;

    // Allowed here: the editor shows all of this.
    auto& props = node->SG_PROPS;
    // Each of the first calls after opening uses up one step of settling and holds the shape
    // nearest to the current position; after that the held shape no longer follows.
    if (openNode.settling > 0 && openNode.settling-- > 0 && props.heldMorph >= 0.0f)
        holdNearestShape (*node);
    const auto position = node->morphPosition();
    // The exchange stands before force, so a forced update also records the position and the next
    // call does not send it again.
    if (std::exchange (openNode.sentMorph, position) != position || force)
    {
        post (named (shapeMessage::MorphMoved{ openNode.address, position }));
        auto preview = sparePayload<shapeMessage::MorphPreview>();
        // A mix is calculated only between shapes. With a single shape, or exactly on one, the
        // preview goes out with isMix false, which tells the window that there is no mix.
        preview->value.isMix = node->SG_LFO_SHAPE.size() > 1 && position != nearestShape (*node, position);
        if (preview->value.isMix)
            preview->value.mix = node->Update_SG_LFO_SHAPE_MORPHED();
        post (named (std::move (preview)));
    }
    if (std::exchange (openNode.update.updated, false) || force)
    {
        const auto& follow = node->SG_PROPS.SGC_GUI_FOLLOW_OUT;
        post (named (shapeMessage::NodeValues{ openNode.address, openNode.update.in, openNode.update.out,
                                               follow[sgc::range], follow[sgc::offset] }));
    }
}
