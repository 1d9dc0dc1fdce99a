#include "chain/PresetMessages.h"
#include "processor/PluginProcessor.h"
#include "tables/SafeFile.h"

// How the present sound becomes a preset file. Its content is taken at once; what follows may take a disk's time.

using namespace presetMessage;

namespace
{
enum class Copy
{
    current,   // the preset itself, from now on
    elsewhere, // for the desktop, for instance
    unasked    // of a sound without a file: under a name that is free
};

/** What isn't saved must not be replaced, whether the next preset is on its way already or a note has called one. */
void keepUnsaved (PAXEAudioProcessor& processor, const presetFile::Document& sound)
{
    auto& preset = processor.chain.preset;
    const auto isReplaced = preset.file != sound.file;
    if (isReplaced && preset.file == juce::File())
        return; // by a project: the host's word is the last one
    processor.cancelQueuedPreset();
    if (isReplaced)
    {
        processor.chain.Load_QOLT_Preset (sound, false); // Allowed here: the disk is full.
        processor.soundChangesAtOnce();
        processor.forgetHistory();
    }
    preset.star = true;
    processor.postPreset();
}

void save (PAXEAudioProcessor& processor, const juce::File& target, bool isFavourite, Copy copy)
{
    auto& preset = processor.chain.preset;
    if (copy == Copy::current)
    {
        preset.file = target;
        preset.name = presetFile::nameOf (target, processor.presetsFolder);
    }
    if (copy != Copy::elsewhere)
        preset.star = false;
    processor.files.run (
        [target, isFavourite, copy, sounding = preset.file, name = preset.name, folder = processor.presetsFolder,
         content = processor.chain.getPresetContent(), device = preset.device_name]
        {
            const auto file = copy == Copy::unasked ? target.getNonexistentSibling() : target;
            const PresetTag tag{ presetFile::nameOf (file, folder), PresetTag::rankWith ("A", true, isFavourite) };
            presetFile::Document sound{ std::make_unique<juce::XmlElement> ("PRESET"), 0, sounding, name, isFavourite };
            content.fill_XML_PAXE_PRESET (*sound.root, 0, false);
            const auto isSaved = Engine_FX_Chain::Save_QOLT_Preset (*sound.root, device, file, tag);
            return [file, copy, isSaved, sound = std::move (sound)] (PAXEAudioProcessor& p)
            {
                if (! isSaved)
                {
                    if (copy != Copy::elsewhere)
                        keepUnsaved (p, sound);
                    p.post (named (PresetSaveFailed{ file }));
                }
                else if (copy != Copy::elsewhere)
                    p.post (named (PresetSaved{ file }));
                p.refreshMidiPresets();
            };
        });
}
} // namespace

void PAXEAudioProcessor::savePreset (const SavePreset& m)
{
    if (presetLoad.pending) // the window shows the next one already: that is what the user saves
        presetLoad.saves.push_back (m);
    else
        save (*this, m.file, m.isFavourite, m.isCopy ? Copy::elsewhere : Copy::current);
}

void PAXEAudioProcessor::endPresetLoad (bool isOn)
{
    for (const auto& m : std::exchange (presetLoad.saves, {}))
    {
        if (isOn)
            savePreset (m);
        else
            post (named (PresetSaveFailed{ m.file }));
        postPreset();
    }
}

bool PAXEAudioProcessor::saveEdits (Caller caller)
{
    const auto& preset = chain.preset;
    if (! browser.savesEdits || ! preset.star)
        return true;
    const auto isInit = preset.name.equalsIgnoreCase ("INIT"); // each new instance starts with it
    if (preset.file != juce::File() && ! isInit)
        save (*this, juce::File (preset.file), preset.favourite, Copy::current);
    else if (caller == Caller::hand && ! isInit)
        return false;
    else
        save (*this, presetFile::fileOf (preset.name, presetsFolder), preset.favourite, Copy::unasked);
    return true;
}
