/*
 * Fills a node's properties from the constant row of its effect type. Type and index are checked
 * before anything is written, because the row lookup and startMode index the parameters with the
 * same number.
 */
#include "engine/SlotParameter.h"

#include "engine/EffectTypes.h"
#include "modulation/SG.h"

void SG_Init_param (SG& node, int effectType, int parameter)
{
    const auto* type = effectTypes::find (effectType);
    if (type == nullptr || parameter < 0 || parameter >= static_cast<int> (type->parameters.size()))
        return;

    const auto& row = type->parameters[static_cast<size_t> (parameter)];
    auto& props = node.SG_PROPS;

    // The length is passed along because a string_view need not end in a zero.
    juce::String name (row.name.data(), row.name.size());
    name << juce::translate (":");
    _GET_FX_NAME (name, effectType);
    props.SG_NAME = name.toRawUTF8();

    props.ID_SG = parameter;
    props.SG_MODE = effectTypes::startMode (*type, parameter);
    props.SG_ON_SWITCH = parameter == type->onSwitch;
    props.isDryWet = parameter == type->dryWet;

    if (effectTypes::hasEffect (*type))
    {
        props.SG_GUI_SHOWS_AS = row.kind;
        props.SG_UNIT = row.unit;
    }
    // Has to follow the block above. For a type without an effect it takes over the look that the
    // node came with.
    props.SG_GUI_SHOWS_IS = props.SG_GUI_SHOWS_AS;
    props.SG_GUI_SHOWS_AS_FORCED = -1;

    props.SG_GUI_POS_DEFAULT = row.start;
    props.SG_GUI_POS_CURRENT_IN = row.start;
    props.SG_GUI_POS_CURRENT_OUT = row.start;
    props.SG_GUI_POS_FOLLOW_OUT = row.start;

    const auto place = effectTypes::placeOf (*type, parameter);
    props.SG_GUI_X = place.x;
    props.SG_GUI_Y = place.y;
    props.SG_GUI_W = place.width;
    props.SG_GUI_H = place.height;
}
