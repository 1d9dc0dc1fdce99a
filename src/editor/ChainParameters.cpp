#include "editor/ChainParameters.h"

juce::StringArray ChainParameters::choices (int slot) const
{
    const auto* choice = record (slot).choice_param;
    return choice != nullptr ? choice->choices : juce::StringArray();
}

void ChainParameters::beginGesture (int slot)
{
    record (slot).gesture_active = true;
    record (slot).param->beginChangeGesture();
}

void ChainParameters::setValue (int slot, float value)
{
    // A choice takes only its own values; hosts need not hear of the others.
    auto& parameter = *record (slot).param;
    const auto exact = parameter.convertTo0to1 (parameter.convertFrom0to1 (value));
    if (parameter.getValue() == exact)
        return;
    record (slot).own_value = exact; // the engine must not take it for a move of the host's
    parameter.setValueNotifyingHost (exact);
}

void ChainParameters::endGesture (int slot)
{
    record (slot).param->endChangeGesture();
    record (slot).gesture_active = false;
}
