/*
 * Stores new control values and turns values into label texts for the view. FX_SG_KNOB_SetValue
 * has the running order planned anew and, where a label tells another node's value, calls
 * Send_Label_Value_for_this_sg, which holds back most unchanged texts.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "modulation/SG_Sync.h"
#include "tables/StepIndex.h"
#include "units/UnitText.h"

namespace
{
/** Whether an unchanged text goes out again: on ten calls, then twice in every 41, for views that opened meanwhile. */
bool repeatsLabel (int& repeats)
{
    constexpr int always = 10, pauseEnd = 48;
    // Counting from 0, calls 0 to 9 answer true and 10 to 48 false. Call 49 answers true and sets
    // the counter to 9, so the next one is true too.
    const auto count = repeats++;
    if (count > pauseEnd)
        repeats = always - 1;
    return count < always || count > pauseEnd;
}
} // namespace

int Engine_FX_Chain::unitOf (const SG_Stored& props)
{
    return props.SG_SYNC > 0 ? syncStep::unitOf (props.SG_SYNC) : props.SG_UNIT;
}

void Engine_FX_Chain::Send_Label_Value_for_this_sg (SG& sg, bool showsNow)
{
    auto& props = sg.SG_PROPS;
    const auto* source = tellsOtherValue (props)
                             ? get_SG (0, props.CONNECTED_TO_CHILD_FX_LABEL_LV, props.CONNECTED_TO_CHILD_FX_LABEL_FX,
                                       props.CONNECTED_TO_CHILD_FX_LABEL_SG)
                             : nullptr;
    // If the other node isn't found, the control's own value is told.
    const auto value = (source != nullptr ? *source : sg).SG_PROPS.SG_GUI_POS_CURRENT_IN;
    const auto unit = unitOf (props);

    if (unit == props.sentLabelUnit && value == props.sentLabelValue)
    {
        if (! repeatsLabel (props.labelRepeats))
            return;
    }
    props.sentLabelUnit = unit;
    props.sentLabelValue = value;

    if (props.masterIndex < 0)
        return;

    juce::String text;
    UNIT_get_LABEL (false, text, unit, value);
    post (named (viewMessage::ElementLabel{ props.masterIndex, showsNow, text }));
}

void Engine_FX_Chain::FX_SG_KNOB_SetValue (SG& sg, float value, bool showsNow)
{
    auto& props = sg.SG_PROPS;
    // Stores the value in any case, but an equal one causes no new planning.
    if (std::exchange (props.SG_GUI_POS_CURRENT_IN, value) == value)
        return;

    order_dirty = true;
    if (tellsOtherValue (props))
        Send_Label_Value_for_this_sg (sg, showsNow);
}
