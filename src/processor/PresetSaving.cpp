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
        [target, isFavourite, copy, sounding = preset.file, folder = processor.presetsFolder,
         content = processor.chain.getPresetContent(), device = preset.device_name]
        {
            const auto file = copy == Copy::unasked ? target.getNonexistentSibling() : target;
            const PresetTag tag{ presetFile::nameOf (file, folder), PresetTag::rankWith ("A", true, isFavourite) };
            juce::XmlElement root ("PRESET");
            content.fill_XML_PAXE_PRESET (root, 0, false);
            return [file, copy, sounding,
                    isSaved = Engine_FX_Chain::Save_QOLT_Preset (root, device, file, tag)] (PAXEAudioProcessor& p)
            {
                if (! isSaved)
                {
                    // The next preset may be on its way already: what isn't saved must not be replaced.
                    if (copy != Copy::elsewhere && p.chain.preset.file == sounding)
                    {
                        p.cancelQueuedPreset();
                        p.chain.preset.star = true;
                        p.postPreset();
                    }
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
    {
        auto file = childNamed (presetsFolder, preset.name + ".txt");
        if (! file.isAChildOf (presetsFolder)) // the name came with a project, from anybody
            file = childNamed (presetsFolder, file.getFileName());
        save (*this, file, preset.favourite, Copy::unasked);
    }
    return true;
}
