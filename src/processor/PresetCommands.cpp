#include "chain/PresetPacks.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
/** Without a fade: the preset leaves the controls of one lock set alone. What comes of it is still the present preset,
    but an edited one. */
void loadPart (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.files.run (
        [file = juce::File (message.text), lockMode = message.id == command::loadPreset ? 0 : 1]
        {
            return [part = Engine_FX_Chain::readPreset (file), lockMode] (PAXEAudioProcessor& p) mutable
            {
                auto& preset = p.chain.preset;
                part.file = preset.file;
                part.name = preset.name;
                part.favourite = preset.favourite;
                preset.lock_mode = lockMode;
                const auto isLoaded = p.chain.Load_QOLT_Preset (part, false); // Allowed here: the user asked for it.
                preset.lock_mode = -1;
                if (! isLoaded)
                    return p.postPreset();
                preset.star = true;
                p.soundChangesAtOnce();
                p.presetIsOn();
            };
        });
}

enum class Copy
{
    current,  // the preset itself, from now on
    elsewhere // for the desktop, for instance
};

/** The content is taken now; what follows may take a disk's time. */
void save (PAXEAudioProcessor& processor, const juce::File& file, const juce::String& rank, Copy copy)
{
    const PresetTag tag{ presetFile::nameOf (file, processor.presetsFolder), rank };
    if (copy == Copy::current)
    {
        processor.chain.preset.file = file;
        processor.chain.preset.name = tag.name;
        processor.chain.preset.star = false;
    }
    processor.files.run (
        [file, tag, copy, content = processor.chain.getPresetContent (processor.gridCurves.alignsPoints),
         device = processor.chain.preset.device_name]
        {
            juce::XmlElement root ("PRESET");
            content.fill_XML_PAXE_PRESET (root, 0, false);
            return [file, tag, copy,
                    isSaved = Engine_FX_Chain::Save_QOLT_Preset (root, device, file, tag)] (PAXEAudioProcessor& p)
            {
                if (! isSaved)
                {
                    // The next preset may be on its way already: what isn't saved must not be replaced.
                    if (copy == Copy::current && p.chain.preset.file == file)
                    {
                        p.cancelQueuedPreset();
                        p.chain.preset.star = true;
                        p.postPreset();
                    }
                    p.post ({ .id = command::presetSaveFailed, .text = file.getFullPathName() });
                }
                else if (copy == Copy::current)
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
    save (processor, file, PresetTag::rankWith ("A", message.i5 == 1, message.i6 == 1),
          message.i7 == 1 ? Copy::elsewhere : Copy::current);
}

void queuePreset (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.windowsChoice = message.i7;
    const auto& current = processor.chain.preset;
    const auto isInit = current.name.equalsIgnoreCase ("INIT"); // each new instance starts with it
    if (message.i6 == 1 && current.star && ! isInit)
    {
        if (current.file == juce::File())
        {
            processor.cancelQueuedPreset();
            processor.postPreset();
            return processor.post ({ .id = command::presetSaveFailed });
        }
        save (processor, juce::File (current.file), PresetTag::rankWith ("A", true, current.favourite), Copy::current);
    }
    processor.queuePreset (juce::File (message.text));
}

/** A path: the preset's file lies there now. Anything else is the name of a sound without a file. */
void setPresetName (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    auto& preset = processor.chain.preset;
    const auto isPath = juce::File::isAbsolutePath (message.text);
    preset.name = isPath ? presetFile::nameOf (juce::File (message.text), processor.presetsFolder) : message.text;
    if (! isPath)
        preset.file = juce::File();
    else if (preset.file != juce::File()) // a project's sound stays without one
        preset.file = juce::File (message.text);
}

void unpack (PAXEAudioProcessor& processor, std::shared_ptr<presetPacks::Unpacking> pack)
{
    processor.files.run (
        [pack]
        {
            return [pack, goesOn = pack->next()] (PAXEAudioProcessor& p)
            {
                if (goesOn)
                    return unpack (p, pack);
                p.post ({ .id = command::packImported, .object = makePayload (pack->result) });
                p.refreshMidiPresets();
            };
        });
}

void importPack (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (! juce::File::isAbsolutePath (message.text))
        return;
    processor.files.run (
        [file = juce::File (message.text)] {
            return [pack = std::make_shared<presetPacks::Unpacking> (file)] (PAXEAudioProcessor& p)
            { unpack (p, pack); };
        });
}

void keepPresetList (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    if (auto* list = payloadValue<PresetInfos> (message.object); list != nullptr && ! list->empty())
        processor.browser.presets.swap (*list);
    processor.refreshMidiPresets();
}

constexpr EngineCommand table[]{
    { command::queuePresetLoad, queuePreset },
    { command::loadPreset, loadPart },
    { command::loadPresetLocked, loadPart },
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
    { command::importPack, importPack },
    { command::setAutoSave, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.browser.savesEdits = m.i5 == 1; } },
    { command::setLockMode, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.preset.lock_mode = m.i5; } },
};
} // namespace

bool saveBeforeTheNextPreset (PAXEAudioProcessor& processor)
{
    const auto& current = processor.chain.preset;
    if (! processor.browser.savesEdits || ! current.star || current.file == juce::File()
        || current.name.equalsIgnoreCase ("INIT"))
        return false;
    save (processor, juce::File (current.file), PresetTag::rankWith ("A", true, current.favourite), Copy::current);
    return true;
}

std::span<const EngineCommand> presetCommands() { return table; }
