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

void queuePreset (PAXEAudioProcessor& processor, QueuePreset& m)
{
    processor.windowsChoice = m.choice;
    if (! processor.saveEdits (PAXEAudioProcessor::Caller::hand))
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
    commandRow<SavePreset, [] (PAXEAudioProcessor& p, SavePreset& m) { p.savePreset (m); }>(),
    commandRow<KeepPresetList, keepPresetList>(),
    commandRow<PresetFileMoved, followFile>(),
    commandRow<SetPresetEdited, [] (PAXEAudioProcessor& p, SetPresetEdited& m) { p.chain.preset.star = m.value; }>(),
    commandRow<SetFavourite, [] (PAXEAudioProcessor& p, SetFavourite& m) { p.chain.preset.favourite = m.value; }>(),
    commandRow<SetAutoSaveSession,
               [] (PAXEAudioProcessor& p, SetAutoSaveSession& m) { p.browser.savesEdits = m.value; }>(),
    commandRow<SetLockMode, [] (PAXEAudioProcessor& p, SetLockMode& m) { p.chain.preset.lock_mode = m.value; }>(),
    { command::installFactory, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.installFactoryPresets(); } },
    commandRow<ImportPack, importPack>(),
};
} // namespace

std::span<const EngineCommand> presetCommands() { return table; }
