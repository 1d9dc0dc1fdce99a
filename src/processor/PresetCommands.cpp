#include "chain/PresetMessages.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

using namespace presetMessage;

namespace
{
/** Without a fade: the preset leaves the controls of one lock set alone. What comes of it is still the present preset,
    but an edited one. */
void loadPart (PAXEAudioProcessor& processor, LoadPresetPart& m)
{
    processor.files.run (
        [file = m.file, lockMode = m.lockMode]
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
void save (PAXEAudioProcessor& processor, const juce::File& file, bool isFavourite, Copy copy)
{
    const PresetTag tag{ presetFile::nameOf (file, processor.presetsFolder),
                         PresetTag::rankWith ("A", true, isFavourite) };
    if (copy == Copy::current)
    {
        processor.chain.preset.file = file;
        processor.chain.preset.name = tag.name;
        processor.chain.preset.star = false;
    }
    processor.files.run (
        [file, tag, copy, content = processor.chain.getPresetContent(), device = processor.chain.preset.device_name]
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
                    p.post (named (PresetSaveFailed{ file }));
                }
                else if (copy == Copy::current)
                    p.post (named (PresetSaved{ file }));
                p.refreshMidiPresets();
            };
        });
}

void savePreset (PAXEAudioProcessor& processor, SavePreset& m)
{
    save (processor, m.file, m.isFavourite, m.isCopy ? Copy::elsewhere : Copy::current);
}

/** In an auto-save session the present preset is saved before another one replaces it. */
bool isToBeSaved (const PAXEAudioProcessor& processor)
{
    const auto& current = processor.chain.preset;
    const auto isInit = current.name.equalsIgnoreCase ("INIT"); // each new instance starts with it
    return processor.browser.savesEdits && current.star && ! isInit;
}

void queuePreset (PAXEAudioProcessor& processor, QueuePreset& m)
{
    processor.windowsChoice = m.choice;
    if (isToBeSaved (processor) && ! saveBeforeTheNextPreset (processor))
    {
        processor.cancelQueuedPreset();
        processor.postPreset();
        return processor.post ({ .id = command::presetHasNoFile });
    }
    processor.queuePreset (m.file);
}

void followFile (PAXEAudioProcessor& processor, PresetFileMoved& m)
{
    auto& preset = processor.chain.preset;
    if (m.file != juce::File())
        preset.name = presetFile::nameOf (m.file, processor.presetsFolder);
    if (preset.file != juce::File()) // a project's sound stays without one
        preset.file = m.file;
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
                p.post (named (PackImported{ pack->result }));
                p.refreshMidiPresets();
            };
        });
}

void importPack (PAXEAudioProcessor& processor, ImportPack& m)
{
    processor.files.run (
        [file = m.file] {
            return [pack = std::make_shared<presetPacks::Unpacking> (file)] (PAXEAudioProcessor& p)
            { unpack (p, pack); };
        });
}

void keepPresetList (PAXEAudioProcessor& processor, KeepPresetList& m)
{
    processor.browser.presets.swap (m.presets);
    processor.refreshMidiPresets();
}

constexpr EngineCommand table[]{
    commandRow<QueuePreset, queuePreset>(),
    commandRow<LoadPresetPart, loadPart>(),
    commandRow<SavePreset, savePreset>(),
    commandRow<KeepPresetList, keepPresetList>(),
    commandRow<PresetFileMoved, followFile>(),
    commandRow<SetPresetEdited, [] (PAXEAudioProcessor& p, SetPresetEdited& m) { p.chain.preset.star = m.value; }>(),
    commandRow<SetFavourite, [] (PAXEAudioProcessor& p, SetFavourite& m) { p.chain.preset.favourite = m.value; }>(),
    commandRow<SetAutoSaveSession,
               [] (PAXEAudioProcessor& p, SetAutoSaveSession& m) { p.browser.savesEdits = m.value; }>(),
    commandRow<SetLockMode, [] (PAXEAudioProcessor& p, SetLockMode& m) { p.chain.preset.lock_mode = m.value; }>(),
    { command::randomiseParameters,
      [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.chain.set_PRESET_direct_parameter_random(); } },
    { command::installFactory, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.installFactoryPresets(); } },
    commandRow<ImportPack, importPack>(),
};
} // namespace

bool saveBeforeTheNextPreset (PAXEAudioProcessor& processor)
{
    const auto& current = processor.chain.preset;
    if (! isToBeSaved (processor) || current.file == juce::File())
        return false;
    save (processor, juce::File (current.file), current.favourite, Copy::current);
    return true;
}

std::span<const EngineCommand> presetCommands() { return table; }
