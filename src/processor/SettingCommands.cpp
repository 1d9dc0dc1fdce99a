/*
 * Pairs each settings message with a captureless function that applies it to the processor: view
 * states and the editor's height are plain assignments, while a preference is passed on together
 * with its folder.
 */
#include "chain/SettingMessages.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

using namespace settingMessage;

namespace
{
constexpr EngineCommand table[]{
    commandRow<SetPreference, [] (PAXEAudioProcessor& p, SetPreference& m)
               { p.set_QOLT_Preference (m.preference, m.isOn, m.folder); }>(),
    commandRow<SetHelpShown, [] (PAXEAudioProcessor& p, SetHelpShown& m) { p.browser.helpShown = m.value; }>(),
    commandRow<SetSettingsShown,
               [] (PAXEAudioProcessor& p, SetSettingsShown& m) { p.browser.settingsShown = m.value; }>(),
    commandRow<SetMeterMode, [] (PAXEAudioProcessor& p, SetMeterMode& m) { p.browser.meterMode = m.value; }>(),
    commandRow<SetEditorHeight, [] (PAXEAudioProcessor& p, SetEditorHeight& m) { p.editorHeight = m.value; }>(),
};
} // namespace

// The span points into static storage, so it outlives the call.
std::span<const EngineCommand> settingCommands() { return table; }
