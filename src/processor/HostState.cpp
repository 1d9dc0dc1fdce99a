#include "processor/PluginProcessor.h"
#include "tables/SafeXml.h"

namespace
{
std::size_t hashOf (const void* data, std::size_t size)
{
    return std::hash<std::string_view>{}({ static_cast<const char*> (data), size });
}
} // namespace

/** Does what else the next block would do: while the host sends none, nothing of it may be missing in a project. */
void PAXEAudioProcessor::settle()
{
    chain.HOST_PARAM_update_from_host (false, hostPosition.playing);
    if (isHostProcessing())
        return;
    COMMAND_RING_Main_POST_Routine_ENGINE();
    if (presetLoad.pending)
    {
        files.finishAll();
        loadQueuedPreset();
    }
}

void PAXEAudioProcessor::getStateInformation (juce::MemoryBlock& block)
{
    const auto [content, height] = [this]
    {
        const juce::ScopedLock lock (getCallbackLock());
        settle();
        return std::pair (chain.getPresetContent(), editorHeight);
    }();
    juce::XmlElement root ("PRESET");
    content.fill_XML_PAXE_PRESET (root, height, true);
    copyXmlToBinary (root, block);
    takenProject = hashOf (block.getData(), block.getSize());
}

/** Some hosts take the project and hand it back whenever they hear that it changed. Loading it again would only cost
    the user what can be undone, and the open grid. */
bool PAXEAudioProcessor::isPresentProject (const void* data, size_t size)
{
    {
        const juce::ScopedLock lock (getCallbackLock());
        if (presetLoad.pending || projectFailed)
            return false; // the host's word ends these
    }
    juce::MemoryBlock present;
    getStateInformation (present);
    return present.matches (data, size);
}

void PAXEAudioProcessor::setStateInformation (const void* data, int size)
{
    const auto length = static_cast<size_t> (std::max (size, 0));
    const auto root = documentFromBinary (data, length);
    const auto* preset = presetFile::presetData (root.get());
    if (preset == nullptr)
    {
        const juce::ScopedLock lock (getCallbackLock());
        if (size > 0)
            presetChanged = projectFailed = true;
        return;
    }

    std::vector<juce::RangedAudioParameter*> changed;
    if (hashOf (data, length) == takenProject) // another one's knobs would be heard with the present shapes
    {
        if (editorOpen)
            changed = chain.moveHostParams (*preset); // automation may have gone on since the host took the project
        if (isPresentProject (data, length))
            return Engine_FX_Chain::tellHost (changed);
    }
    {
        const juce::ScopedLock lock (getCallbackLock());
        cancelQueuedPreset(); // the host's word is the last one
        const auto before = chain.preset.name;
        chain.Load_XML_PAXE_PRESET (preset, false, true);
        if (chain.preset.name != before) // else the host takes something back
            chain.preset.file = juce::File();
        forgetHistory();
        if (const auto height = preset->getIntAttribute ("GUIH"); height > 0)
            editorHeight = height;
        changed = chain.HOST_PARAM_update_all_values_after_preset_Load (true);
        if (wet > 0.0f && isHostProcessing())
            soundChangesAtOnce();
        presetChanged = true;
        projectFailed = false;
    }
    Engine_FX_Chain::tellHost (changed);
}

juce::AudioProcessorEditor* PAXEAudioProcessor::createEditor() { return ::createEditor (*this); }

void PAXEAudioProcessor::greetEditor()
{
    const juce::ScopedLock lock (getCallbackLock());
    resendNodes();
    windowsChoice = 0; // a new window counts afresh
    presetChanged = true;
    chain.resend_MASTER_QOLT_LOCK_WH_INFO (true);
    chain.GUI_Update_ALL_Editor();
    post (
        named (viewMessage::UndoState{ .undos = parameterHistory.undoCount(), .redos = parameterHistory.redoCount() }));
    COMMAND_RING_Main_POST_Routine_ENGINE();
}
