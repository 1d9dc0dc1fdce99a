/*
 * Passes the main view's edits on to the parameter records. A record is marked as held before its
 * gesture begins and released after it ends, so code called by either notification still finds it
 * held.
 */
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

void ChainParameters::setValue (int slot, float value) { record (slot).moveTo (value); }

void ChainParameters::endGesture (int slot)
{
    record (slot).param->endChangeGesture();
    record (slot).gesture_active = false;
}
