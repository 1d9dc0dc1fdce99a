/*
 * Describes the controls of master_sg_list to the view, which gets copies and no access to the
 * nodes themselves. For one control makeElement joins its place, values and colours with the look
 * from lookOf, a shape from shapeOf and the label marks that marksOf caches. OPENGL_Send_FFX_Data
 * posts the whole list first and afterwards the scale and the label values that refer to it.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "chain/LabelMarks.h"

#include <algorithm>

namespace
{
/** How the view draws what a node shows as. */
struct Look
{
    // Compared with SG_GUI_SHOWS_AS of the node.
    int showsAs;
    int kind;
    int slot = -1; // by which labels hide and show it; -1: the node's own
};

// There is no row for 5, since its kind depends on the node's mode as well; lookOf handles it
// before it searches here.
constexpr Look looks[]{ { 0, FFX_Element::knob },
                        { 1, FFX_Element::knob },
                        { 2, FFX_Element::button },
                        { 3, FFX_Element::button },
                        { 4, FFX_Element::followShape },
                        { 6, FFX_Element::knob },
                        { 7, FFX_Element::back, 999 },
                        { 8, FFX_Element::front, 998 },
                        { 9, FFX_Element::plaque1, 997 },
                        { 10, FFX_Element::plaque2, 996 },
                        { 11, FFX_Element::special },
                        { 12, FFX_Element::superform1, 995 },
                        { 13, FFX_Element::superform2, 994 },
                        { 14, FFX_Element::superform3, 993 },
                        { 15, FFX_Element::special },
                        { 16, FFX_Element::superform4, 992 },
                        { 17, FFX_Element::superform5, 991 } };

constexpr int showsShape = 5, showsInput = 4;

// A node that copies its parent counts only when it shows as a shape. Shown as 4 it has no follow
// curve, and shapeOf gives null for it.
bool hasFollowCurve (const SG_Stored& props)
{
    return props.SG_MODE == sgMode::follow
           || (props.SG_MODE == sgMode::copyParent && props.SG_GUI_SHOWS_AS == showsShape);
}

Look lookOf (const SG_Stored& props)
{
    // The follow curve is asked for first, so a copying node gets the same look as a following
    // one. Only then does playing decide between the other two.
    if (props.SG_GUI_SHOWS_AS == showsShape)
        return { showsShape, hasFollowCurve (props)          ? FFX_Element::followShape
                             : props.SG_MODE == sgMode::play ? FFX_Element::playedShape
                                                             : FFX_Element::otherShape };

    const auto look = std::find_if (std::begin (looks), std::end (looks),
                                    [&] (auto& l) { return l.showsAs == props.SG_GUI_SHOWS_AS; });
    // A number without a row draws nothing, but still makes an element, so the list has as many
    // elements as there are controls.
    return look != std::end (looks) ? *look : Look{ -1, FFX_Element::nothing };
}

// Makes a store that belongs to the element alone, so the view can read it while the engine goes
// on changing the node. Null when the control shows no shape or its mode has none to show.
std::unique_ptr<PAXE_SHAPE_Store> shapeOf (const SG& control)
{
    const auto& props = control.SG_PROPS;
    if (props.SG_GUI_SHOWS_AS != showsShape && props.SG_GUI_SHOWS_AS != showsInput)
        return nullptr;
    if (hasFollowCurve (props))
        return std::make_unique<PAXE_SHAPE_Store> (control.get_Current_Follow_Curve());
    if (props.SG_MODE == sgMode::play)
        return std::make_unique<PAXE_SHAPE_Store> (control.get_Current_Morph_Mix());
    return nullptr;
}

std::unique_ptr<FFX_Element> makeElement (const SG& control, const FFX_Props& marks, float viewProportion)
{
    const auto& props = control.SG_PROPS;
    const auto look = lookOf (props);
    auto element = std::make_unique<FFX_Element>();

    element->level = props.ID_LV;
    element->index = props.ID_SG;
    element->paramSlot = props.hostParamIndex;
    element->kind = look.kind;
    // The large numbers of the table take the place of the node's own slot: plaque1 gets 997,
    // whereas a knob has -1 there and gets its SG_VPG entry.
    element->vpgPreset = look.slot >= 0 ? look.slot : props.SG_VPG[PAXE_VPG_PRESET];
    element->lockGroup = props.SG_VPG[PAXE_VPG_LOCK];
    element->unit = Engine_FX_Chain::unitOf (props);

    // Excluded nodes are placed by their own rectangle, the others by the master one. All four
    // values have to come from the same set.
    element->x = props.isExcluded ? props.SG_GUI_X : props.SG_MASTER_GUI_X;
    element->y = props.isExcluded ? props.SG_GUI_Y : props.SG_MASTER_GUI_Y;
    element->w = props.isExcluded ? props.SG_GUI_W : props.SG_MASTER_GUI_W;
    element->h = props.isExcluded ? props.SG_GUI_H : props.SG_MASTER_GUI_H;
    element->gridX = props.SG_GRID_X;
    element->gridY = props.SG_GRID_Y;
    element->labelPosX = props.SG_MASTER_FINAL_LABEL_X;
    element->labelPosY = props.SG_MASTER_FINAL_LABEL_Y;
    element->labelSize = props.SG_MASTER_FINAL_LABEL_HSIZE;
    element->valuePosX = props.SG_MASTER_FINAL_UNIT_X;
    element->valuePosY = props.SG_MASTER_FINAL_UNIT_Y;
    element->valueSize = props.SG_MASTER_FINAL_UNIT_HSIZE;
    element->proportion = viewProportion;
    element->visible = props.isVisible;
    element->colours = props.SG_COLOR_;
    element->guiParams = props.FFX_PARAM;

    element->currentIn = props.SG_GUI_POS_CURRENT_IN;
    element->currentOut = props.SG_GUI_POS_CURRENT_OUT;
    element->followOut = props.SG_GUI_POS_FOLLOW_OUT;
    element->defaultValue = props.SG_GUI_POS_DEFAULT;
    element->shapeCount = static_cast<int> (control.SG_LFO_SHAPE.size());

    element->finalLabel = props.SG_FINAL_LABEL.view();
    // Only marks the element as having such a value. The same test in OPENGL_Send_FFX_Data picks
    // the controls whose value is sent after the list.
    if (Engine_FX_Chain::tellsOtherValue (props))
        element->toldValue.emplace();
    element->props = marks;
    element->shape = shapeOf (control);
    return element;
}
} // namespace

const FFX_Props& Engine_FX_Chain::marksOf (const SG& control)
{
    const auto label = control.SG_PROPS.SG_FINAL_LABEL.view();
    // The label itself is the key: controls with equal labels share an entry, and a label that
    // changes simply finds or makes another one. So no entry ever has to be renewed.
    auto known = label_marks.find (label);
    if (known == label_marks.end())
        known = label_marks.emplace (label, readLabelMarks (label)).first;
    return known->second;
}

void Engine_FX_Chain::OPENGL_Send_FFX_Data()
{
    FFX_List elements;
    elements.reserve (master_sg_list.size());
    for (const auto* control : master_sg_list)
        elements.push_back (makeElement (*control, marksOf (*control), view.proportion));

    // The list takes the elements along, and nothing here can use them afterwards.
    post (named (viewMessage::ElementList{ std::move (elements) }));
    post (named (viewMessage::Scale{ get_CALYTH_Scale(), getRootNote() }));
    midi.map_changed = true; // a new window knows none

    // Comes after the list because messages arrive in the order of posting, and a value is of use
    // only once its element is there.
    for (auto* control : master_sg_list)
        if (tellsOtherValue (control->SG_PROPS))
            Send_Label_Value_for_this_sg (*control, false);
}
