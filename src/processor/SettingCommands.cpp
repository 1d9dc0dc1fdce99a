#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
constexpr EngineCommand table[]{
    { command::setPreference, [] (PAXEAudioProcessor& processor, COMMAND_POST& message)
      { processor.set_QOLT_Preference (message.i5, message.i6 == 1, message.text); } },
    { command::setEditorHeight,
      [] (PAXEAudioProcessor& processor, COMMAND_POST& message) { processor.editorHeight = message.i5; } },
};
} // namespace

std::span<const EngineCommand> settingCommands() { return table; }
