#include "chain/ENGINE_FX_CHAIN.h"
#include "tables/StepIndex.h"
#include "units/UnitText.h"

namespace
{
constexpr int syncSteps = 9;

/** Whether an unchanged text goes out again: on ten calls, then twice in every 41, for views that opened meanwhile. */
bool repeatsLabel (int& repeats)
{
    constexpr int always = 10, pauseEnd = 48;
    const auto count = repeats++;
    if (count > pauseEnd)
        repeats = always - 1;
    return count < always || count > pauseEnd;
}

/** The morph position of the shape that a value comes nearest to. */
float nearestShape (const SG& node, float value)
{
    const auto last = static_cast<int> (node.SG_LFO_SHAPE.size()) - 1;
    if (last < 1)
        return last == 0 ? 1.0f : 0.0f;
    return static_cast<float> (stepIndex (value, last)) / static_cast<float> (last);
}

COMMAND_POST messageFor (command::Id id, const SG_Stored& props)
{
    return { .id = id, .i1 = props.ID_RK, .i2 = props.ID_LV, .i3 = props.ID_FX, .i4 = props.ID_SG };
}
} // namespace

int Engine_FX_Chain::unitOf (const SG_Stored& props)
{
    constexpr std::array units{ 7, 0, 1, 2, 3, 7, 7, 7, 7, 7 }; // seconds, bars, notes; else percent
    if (props.SG_SYNC <= 0)
        return props.SG_UNIT;
    return props.SG_SYNC < static_cast<int> (units.size()) ? units[static_cast<size_t> (props.SG_SYNC)] : units[1];
}

void Engine_FX_Chain::Send_Label_Value_for_this_sg (SG& sg, bool flag)
{
    auto& props = sg.SG_PROPS;
    const auto* source = tellsOtherValue (props)
                             ? get_SG (0, props.CONNECTED_TO_CHILD_FX_LABEL_LV, props.CONNECTED_TO_CHILD_FX_LABEL_FX,
                                       props.CONNECTED_TO_CHILD_FX_LABEL_SG)
                             : nullptr;
    const auto value = (source != nullptr ? *source : sg).SG_PROPS.SG_GUI_POS_CURRENT_IN;
    const auto unit = unitOf (props);

    if (unit == props.sentLabelUnit && value == props.sentLabelValue)
    {
        if (! repeatsLabel (props.labelRepeats))
            return;
    }
    props.sentLabelUnit = unit;
    props.sentLabelValue = value;

    if (! props.SG_IS_CONNECTED_TO_MASTER && ! props.SG_IS_MASTER)
        return;

    juce::String text;
    UNIT_get_LABEL (false, text, unit, value);
    FX_SG_MASTER_KNOB_send_Label_Value_to_GUI (props.ID_RK, props.ID_LV, props.ID_FX, props.ID_SG, &text, flag);
}

void Engine_FX_Chain::FX_SG_MASTER_KNOB_send_Label_Value_to_GUI (int rack, int level, int slot, int index,
                                                                 const juce::String* text, bool flag)
{
    const auto position = getMasterPosition (rack, level, slot, index);
    if (position < 0)
        return;

    auto message = messageFor (command::elementLabel, master_sg_list[static_cast<size_t> (position)]->SG_PROPS);
    message.i5 = position;
    message.i6 = flag;
    if (text != nullptr)
        message.text = *text;
    post (std::move (message));
}

void Engine_FX_Chain::FX_SG_KNOB_SetValue (int rack, int level, int slot, int index, float value, int kind, bool flag)
{
    constexpr int labelOnly = 2, valueWithoutText = 6;

    auto* sg = get_SG (rack, level, slot, index);
    if (sg == nullptr)
        return;

    auto& props = sg->SG_PROPS;
    if (kind == labelOnly || kind == valueWithoutText)
    {
        if (props.SG_IS_CONNECTED_TO_MASTER)
            FX_SG_MASTER_KNOB_send_Label_Value_to_GUI (rack, level, slot, index, nullptr, flag);
        if (kind == valueWithoutText && props.SG_GUI_POS_CURRENT_IN != value)
        {
            props.SG_GUI_POS_CURRENT_IN = value;
            order_dirty = true;
        }
        return;
    }

    if (props.SG_GUI_POS_CURRENT_IN == value && ! props.gestureActive)
        return;

    order_dirty = true;
    props.SG_GUI_POS_CURRENT_IN = value;
    if (tellsOtherValue (props))
        Send_Label_Value_for_this_sg (*sg, flag);
}

//======================================================================================================================
// The node open in the shape editor

void Engine_FX_Chain::Enable_SG_EDITOR_SGC_Prop (bool open, int rack, int level, int index)
{
    editor_sg.open = open;
    editor_sg.address = { rack, level, index };
    morph_source_changes.fill (0);
}

void Engine_FX_Chain::SG_EDITOR_SGC_Set_Value_from_GUI_UP (SG& sg, int component, float value)
{
    if (! editor_sg.open || ! editor_sg.address.names (sg) || component < 0
        || component >= static_cast<int> (sgc::count))
        return;

    auto& props = sg.SG_PROPS;
    props.setComponent (static_cast<size_t> (component), value);
    order_dirty = true;

    if (component == sgc::sync)
    {
        const auto step = stepIndex (value, syncSteps);
        if (std::exchange (props.SG_SYNC, step) != step)
            sync_changed = true;
        return;
    }
    if (component != sgc::morph)
        return;

    if (std::exchange (editor_sg.component_state, false))
    {
        editor_sg.component_value = -1.0f;
        if (sg.SG_LFO_SHAPE.size() > 1)
            value = nearestShape (sg, value);
        props.setComponent (sgc::morph, value);

        auto message = messageFor (command::morphValues, props);
        message.f1 = value;
        post (std::move (message));
        post ({ .id = command::endMorphPreviewToo });
    }

    if (props.SG_MODE != sgMode::follow && props.SG_MODE != sgMode::play)
        return;
    if (props.CONNECTED_TO_PARENT_SG != -1)
        FX_SG_KNOB_SetValue (0, props.CONNECTED_TO_PARENT_LV, 0, props.CONNECTED_TO_PARENT_SG, value, 0, false);
    if (props.SGC_P[sgc::morph] != -1)
        if (const auto* knob = get_PARENT_SG_move_this_one_auto (props.ID_RK, props.ID_LV, props.ID_FX, props.ID_SG))
            FX_SG_KNOB_SetValue (0, knob->SG_PROPS.ID_LV, 0, knob->SG_PROPS.ID_SG, value, 0, false);
}

void Engine_FX_Chain::SG_EDITOR_SGC_Global_Update_to_GUI (int rack, int level, int index, bool force)
{
    auto* sg = editor_sg.open && level >= 0 ? get_SG (rack, level, 0, index) : nullptr;
    if (sg == nullptr)
        return;

    auto& props = sg->SG_PROPS;
    if (editor_sg.component_state || force)
    {
        const auto morph = props.SGC_GUI_FOLLOW_OUT[sgc::morph];
        const auto nearest = nearestShape (*sg, morph);
        if (std::exchange (editor_sg.component_value, morph) != morph)
        {
            auto values = messageFor (command::morphValues, props);
            values.f1 = nearest;
            post (std::move (values));

            auto preview = messageFor (command::morphPreview, props);
            preview.f1 = ! editor_sg.component_state && morph == nearest ? 1.0f : 0.0f;
            auto shape = sparePayload<PAXE_SHAPE_Store>();
            shape->value = sg->Update_SG_LFO_SHAPE_MORPHED();
            preview.object = std::move (shape);
            post (std::move (preview));
        }
        props.SG_MORPH_REBUILD = false;
    }

    if (std::exchange (editor_update.updated, false) || force)
    {
        editor_update.component_value = props.SGC_GUI_CURRENT_IN;
        auto message = messageFor (command::nodeValues, props);
        auto values = sparePayload<SG_EDITOR_SGC_FOR_GUI_UPDATE>();
        values->value = editor_update;
        message.object = std::move (values);
        post (std::move (message));
    }
}
