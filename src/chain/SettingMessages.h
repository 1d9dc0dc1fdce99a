#pragma once

#include "bus/CommandIds.h"
#include "bus/NamedMessage.h"

/** What the window has the engine remember, for all instances or for its next opening. */
namespace settingMessage
{
/** Answered by PreferenceChanged when its file is written. */
struct SetPreference
{
    static constexpr int id = command::setPreference;
    int preference = 0; // see tables/Preferences.h
    bool isOn = false;
    juce::String folder{}; // for preference::exportFolder
};

struct PreferenceChanged
{
    static constexpr int id = command::preferenceChanged;
    int preference = 0;
    bool isOn = false;
};

using SetHelpShown = ValueMessage<command::setHelpShown, bool>;
using SetSettingsShown = ValueMessage<command::setSettingsShown, bool>;
using SetMeterMode = ValueMessage<command::setMeterMode, int>; // 0 both, 1 the input alone, 2 the output alone
using SetEditorHeight = ValueMessage<command::setEditorHeight, int>;
} // namespace settingMessage
