#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
/** Other presets mean other values throughout: undo starts afresh. */
void presetIsChosen (PAXEAudioProcessor& processor)
{
    processor.markProjectChanged();
    processor.parameterHistory.Clear();
    processor.post ({ .id = command::undoState, .i5 = -1 });
}

/** Without a fade: the preset leaves the controls of one lock set alone. */
void loadPart (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.files.run (
        [file = juce::File (message.text), lockMode = message.id == command::loadPreset ? 0 : 1]
        {
            return [preset = Engine_FX_Chain::readPreset (file), lockMode] (PAXEAudioProcessor& p)
            {
                p.chain.preset.lock_mode = lockMode;
                p.chain.Load_QOLT_Preset (preset, false); // Allowed here: the user asked for it.
                p.chain.preset.lock_mode = -1;
                p.soundChangesAtOnce();
                presetIsChosen (p);
            };
        });
}

void queuePreset (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.queuePreset (juce::File (message.text));
    presetIsChosen (processor);
}

/** The content is taken now; what follows may take a disk's time. */
void savePreset (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    const juce::File file (message.text.endsWithIgnoreCase (".txt") ? message.text : message.text + ".txt");
    const auto isInPack = message.f1 > 0.5f, isQuiet = message.i7 == 1;
    const auto folder = isInPack ? file.getParentDirectory().getFileName() + "/" : juce::String();
    const PresetTag tag{ folder + file.getFileNameWithoutExtension(),
                         PresetTag::rankWith ("A", message.i5 == 1, message.i6 == 1) };

    processor.files.run (
        [file, tag, isQuiet, content = processor.chain.getPresetContent(), device = processor.chain.preset.device_name]
        {
            juce::XmlElement root ("PRESET");
            content.fill_XML_PAXE_PRESET (root, 0, false);
            return [file, tag, isQuiet,
                    isSaved = Engine_FX_Chain::Save_QOLT_Preset (root, device, file, tag)] (PAXEAudioProcessor& p)
            {
                if (! isSaved)
                {
                    // An auto-save comes just before the next preset: what isn't saved must not be replaced. A copy for
                    // elsewhere holds nobody up.
                    const auto staysOn = ! isQuiet && p.cancelQueuedPreset();
                    if (staysOn)
                    {
                        p.chain.preset.name = tag.name;
                        p.chain.preset.star = true;
                    }
                    p.post ({ .id = command::presetSaveFailed, .i5 = staysOn, .text = file.getFullPathName() });
                }
                else if (! isQuiet)
                {
                    p.post ({ .id = command::presetSaved, .text = tag.name });
                    p.post ({ .id = command::presetPathSaved, .text = file.getFullPathName() });
                }
                p.refreshMidiPresets();
            };
        });
}

void keepPresetList (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (auto* list = payloadValue<PresetInfos> (message.object); list != nullptr && ! list->empty())
        processor.browser.presets.swap (*list);
    processor.refreshMidiPresets();
}

constexpr EngineCommand table[]{
    { command::refreshHostParameters, [] (PAXEAudioProcessor& p, COMMAND_POST&)
      { Engine_FX_Chain::tellHost (p.chain.HOST_PARAM_update_all_values_after_preset_Load (false)); } },
    { command::queuePresetLoad, queuePreset },
    { command::loadPreset, loadPart },
    { command::loadPresetLocked, loadPart },
    { command::loadPresetAtOnce, loadPart },
    { command::randomiseAndRefresh,
      [] (PAXEAudioProcessor& p, COMMAND_POST&)
      {
          p.chain.set_PRESET_direct_parameter_random();
          Engine_FX_Chain::tellHost (p.chain.HOST_PARAM_update_all_values_after_preset_Load (false));
      } },
    { command::savePreset, savePreset },
    { command::presetList, keepPresetList },
    { command::setPresetName, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.preset.name = m.text; } },
    { command::setHelpShown, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.browser.helpShown = m.i5 == 1; } },
    { command::setSettingsShown, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.browser.settingsShown = m.i5 == 1; } },
    { command::setMeterMode, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.browser.meterMode = m.i5; } },
    { command::setPresetEdited, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.preset.star = m.i5 == 1; } },
    { command::setFavourite, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.preset.favourite = m.i5 == 1; } },
    { command::randomiseParameters,
      [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.chain.set_PRESET_direct_parameter_random(); } },
    { command::installFactory, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.installFactoryPresets(); } },
    { command::setLockMode, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.preset.lock_mode = m.i5; } },
};
} // namespace

std::span<const EngineCommand> presetCommands() { return table; }
