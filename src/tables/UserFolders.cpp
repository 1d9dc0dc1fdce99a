#include "tables/UserFolders.h"

namespace userFolders
{
namespace
{
/** Returns whether the folder was there before. A failure to create it shows when something is written into it. */
bool createWhenMissing (const juce::File& folder)
{
    if (folder.isDirectory())
        return true;
    folder.createDirectory();
    return false;
}

juce::File child (const juce::File& parent, const char* name)
{
    auto folder = parent.getChildFile (name);
    createWhenMissing (folder);
    return folder;
}
} // namespace

juce::File _get_path_QOLT()
{
    auto applicationData = juce::File::getSpecialLocation (juce::File::userApplicationDataDirectory);
#if JUCE_MAC
    applicationData = applicationData.getChildFile ("Application Support");
#endif
    return child (applicationData, "QOLT Audio");
}

juce::File _get_path_QOLT_SHAPES() { return child (_get_path_QOLT(), "Shapes"); }
juce::File _get_path_QOLT_SHAPES_LFO() { return child (_get_path_QOLT_SHAPES(), "LFO"); }
juce::File _get_path_QOLT_SHAPES_SEQ() { return child (_get_path_QOLT_SHAPES(), "SEQ"); }
juce::File _get_path_QOLT_SHAPES_ENV() { return child (_get_path_QOLT_SHAPES(), "ENV"); }

juce::File _get_path_QOLT_CURRENT_PLUGIN() { return child (_get_path_QOLT(), "QOLT Calyth Pro"); }

juce::File _get_path_QOLT_CURRENT_PLUGIN_Preferences()
{
    const auto folder = _get_path_QOLT_CURRENT_PLUGIN().getChildFile ("Preferences");
    if (! createWhenMissing (folder))
    {
        // New instances show help while this file is there; the preset browser removes it and brings it back.
        const auto marker = folder.getChildFile ("helpactive.txt");
        marker.replaceWithText (marker.getFullPathName(), false, false, nullptr);
        // The factory presets are too many for one list; the preset menu has a switch for it.
        folder.getChildFile ("allpresetsubmenus.txt").replaceWithText ("On", false, false, nullptr);
    }
    return folder;
}

juce::File _get_path_QOLT_SHAPES_MESHMOD() { return child (_get_path_QOLT_CURRENT_PLUGIN_Preferences(), "MESHMOD"); }
juce::File _get_path_QOLT_CURRENT_PLUGIN_Updates() { return child (_get_path_QOLT_CURRENT_PLUGIN(), "Updates"); }

juce::File _get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN() { return child (_get_path_QOLT_CURRENT_PLUGIN(), "AI Training"); }

juce::File _get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN_TRAINING_DATA()
{
    return child (_get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN(), "TRAINING DATA");
}

juce::File _get_path_QOLT_CURRENT_PLUGIN_Presets() { return child (_get_path_QOLT_CURRENT_PLUGIN(), "Presets"); }
} // namespace userFolders
