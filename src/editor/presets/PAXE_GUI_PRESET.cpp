#include "editor/presets/PAXE_GUI_PRESET.h"

PAXE_GUI_PRESET::PAXE_GUI_PRESET (juce::MidiKeyboardState& k)
    : keyboard (k)
{
    setOpaque (true);
}

void PAXE_GUI_PRESET::execute (const COMMAND_POST&) {}
void PAXE_GUI_PRESET::setHostProcessing (bool) {}
void PAXE_GUI_PRESET::setFadeIn (float) {}
void PAXE_GUI_PRESET::setLock (int) {}
void PAXE_GUI_PRESET::setEdited() {}
void PAXE_GUI_PRESET::showHelp (const juce::String&, int) {}
void PAXE_GUI_PRESET::setPackNames (const juce::StringArray&) {}
void PAXE_GUI_PRESET::setPreference (int, bool) {}
bool PAXE_GUI_PRESET::importPack (const juce::File&) { return false; }

void PAXE_GUI_PRESET::paint (juce::Graphics& g) { g.fillAll (juce::Colour (0xff0c0e10)); }
