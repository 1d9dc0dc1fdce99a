/*
 * Moves presets between the controls, XML and files. Loading from a file takes two steps:
 * readPreset gets the document, then Load_QOLT_Preset prepares the host values, lets
 * Load_XML_PAXE_PRESET fill the controls and tells the host the result. Controls and elements meet
 * by the preset slot, which in the element's name is counted from 1. For saving, getPresetContent
 * gathers the controls with a slot, and Save_QOLT_Preset writes a finished XML tree.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "tables/SafeFile.h"
#include "tables/UserLocks.h"

#include <algorithm>

namespace
{
/** A control's number in presets, from its element's name; 0: none. */
int presetNumber (const juce::XmlElement& element)
{
    // "PR12" gives 12, which belongs to slot 11; a name without a number gives 0 and is passed
    // over.
    return element.getTagName().removeCharacters ("PR").getIntValue();
}
} // namespace

PresetContent Engine_FX_Chain::getPresetContent() const
{
    PresetContent content{ {}, preset.name, preset.star, preset.favourite, preset.grid_value };
    content.nodes.reserve (master_sg_list.size());
    for (const auto* control : master_sg_list)
    {
        const auto& props = control->SG_PROPS;
        const auto slot = props.SG_VPG[PAXE_VPG_PRESET];
        if (! props.isExcluded && slot != -1)
            content.nodes.push_back ({ slot, props.SG_MODE == sgMode::follow || props.SG_MODE == sgMode::play, props,
                                       control->SG_LFO_SHAPE });
    }
    closeGridIn (content);
    return content;
}

void Engine_FX_Chain::Load_XML_PAXE_PRESET (const juce::XmlElement* data, bool applyLocks, bool fromHost)
{
    if (data == nullptr)
        return;
    const auto hadGrid = closeGrid (GridSession::Ending::left); // what the preset leaves alone must be the user's own

    const auto shortNames = data->getBoolAttribute ("SHO");
    preset.favourite = data->getBoolAttribute ("FV");
    constexpr int longestName = 511; // letters, since the window has to draw them all
    // An empty name leaves name, star and grid value as they were; the favourite has been taken
    // over already.
    if (const auto name = data->getStringAttribute ("LP").substring (0, longestName); name.isNotEmpty())
    {
        // A leading asterisk is a mark and not part of the name: "*Bass" becomes "Bass" with a
        // star. With LPN set it stays in the name.
        preset.star = name.startsWithChar ('*') && ! data->getBoolAttribute ("LPN");
        preset.name = preset.star ? name.substring (1) : name;
        preset.grid_value = data->getIntAttribute ("MSHCD");
    }

    for (const auto* element : data->getChildIterator())
    {
        const auto number = presetNumber (*element);
        if (number <= 0)
            continue;
        const auto found = std::ranges::find_if (
            sg_list, [number] (const auto& node)
            { return node->SG_PROPS.masterIndex >= 0 && node->SG_PROPS.SG_VPG[PAXE_VPG_PRESET] == number - 1; });
        // Display settings change only when the host restores its state, and locked controls keep
        // their values if locks apply. Elements that match no control are ignored.
        if (found == sg_list.end() || (! fromHost && isDisplaySetting (**found)) || (applyLocks && isLocked (**found)))
            continue;
        // Shared before the load, so that the history lives on even if the node lets go of it.
        if ((*found)->history != nullptr)
            pastHistories.push_back ((*found)->history);
        (*found)->load_XML_this_PRESET (element, shortNames, fromHost || ! midi.keep_learned);
    }

    // The window is about to tell the host of the shape that the grid found last.
    if (const auto* knob = hadGrid ? get_PARENT_SG_move_this_one_auto (*openedNode()) : nullptr)
        post (named (shapeMessage::MorphMoved{ openNode.address, knob->SG_PROPS.SG_GUI_POS_CURRENT_IN,
                                               knob->SG_PROPS.masterIndex }));
}

//======================================================================================================================

presetFile::Document Engine_FX_Chain::readPreset (const juce::File& file)
{
    _QOLT_get_all_lock_user(); // somebody may have changed them outside
    return presetFile::read (file);
}

bool Engine_FX_Chain::Load_QOLT_Preset (const presetFile::Document& document, bool initialLoad)
{
    const auto* data = presetFile::presetData (document.root.get());
    if (data == nullptr)
    {
        // Nothing has been touched up to here, so after a failure the current preset stays
        // complete.
        post (named (presetMessage::PresetLoadFailed{ document.error }));
        return false;
    }
    HOST_PARAM_init_all_values_before_preset_Load (initialLoad);
    Load_XML_PAXE_PRESET (data, true, false);
    // These come after the load because it sets name, star and favourite from the XML; the
    // document's own values have the last word.
    preset.file = document.file;
    preset.name = document.name;
    preset.favourite = document.favourite;
    preset.star = false;
    tellHost (HOST_PARAM_update_all_values_after_preset_Load (false));
    return true;
}

bool Engine_FX_Chain::Save_QOLT_Preset (const juce::XmlElement& root, const juce::String& deviceName,
                                        const juce::File& file, const PresetTag& tag)
{
    // The preset is named after its file: saved as "Pad" with any extension, it is called "Pad".
    return replaceFileSafely (file, presetFile::compose (root, deviceName, file.getFileNameWithoutExtension(), tag));
}
