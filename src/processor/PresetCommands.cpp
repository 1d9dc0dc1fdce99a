#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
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
                const auto favourite = p.chain.preset.favourite;
                p.chain.preset.lock_mode = lockMode;
                const auto isLoaded = p.chain.Load_QOLT_Preset (preset, false); // Allowed here: the user asked for it.
                p.chain.preset.lock_mode = -1;
                if (isLoaded)
                {
                    p.chain.preset.favourite = favourite;
                    p.chain.preset.star = true;
                    p.soundChangesAtOnce();
                    p.forgetHistory();
                    p.markProjectChanged();
                }
                p.postPreset();
            };
        });
}

/** The content is taken now; what follows may take a disk's time. Quiet: a copy for elsewhere. */
void save (PAXEAudioProcessor& processor, const juce::File& file, const PresetTag& tag, bool isQuiet)
{
    if (! isQuiet)
    {
        processor.chain.preset.file = file;
        processor.chain.preset.name = tag.name;
        processor.chain.preset.star = false;
    }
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
                    if (! isQuiet && p.chain.preset.file == file)
                    {
                        p.cancelQueuedPreset();
                        p.chain.preset.star = true;
                        p.postPreset();
                    }
                    p.post ({ .id = command::presetSaveFailed, .text = file.getFullPathName() });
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

void savePreset (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    const juce::File file (message.text.endsWithIgnoreCase (".txt") ? message.text : message.text + ".txt");
    const auto isInPack = message.f1 > 0.5f;
    const auto folder = isInPack ? file.getParentDirectory().getFileName() + "/" : juce::String();
    save (processor, file,
          { folder + file.getFileNameWithoutExtension(),
            PresetTag::rankWith ("A", message.i5 == 1, message.i6 == 1) },
          message.i7 == 1);
}

void queuePreset (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.windowsChoice = message.i7;
    const auto current = processor.chain.preset;
    const auto isInit = current.name.equalsIgnoreCase ("INIT"); // what each new instance starts with
    if (message.i6 == 1 && current.star && ! isInit)
    {
        if (current.file == juce::File())
        {
            processor.postPreset();
            return processor.post ({ .id = command::presetSaveFailed });
        }
        save (processor, current.file, { current.name, PresetTag::rankWith ("A", true, current.favourite) }, false);
    }
    processor.queuePreset (juce::File (message.text));
}

/** The current preset was moved, or was given a name. */
void setPresetName (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    auto& preset = processor.chain.preset;
    const auto isPath = juce::File::isAbsolutePath (message.text);
    preset.file = isPath ? juce::File (message.text) : juce::File();
    preset.name = isPath ? presetFile::nameOf (preset.file) : message.text;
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
    { command::setPresetName, setPresetName },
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
