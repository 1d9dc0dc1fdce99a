// The services of the chain that are still being written. Whoever adds ChainHostParams.cpp, ChainMidiMap.cpp,
// ChainElements.cpp, ChainValues.cpp or ChainPresets.cpp takes their functions out of here: the linker does not
// complain about both.
#include "chain/ENGINE_FX_CHAIN.h"
void Engine_FX_Chain::HOST_PARAM_create_vector() {}
void Engine_FX_Chain::HOST_PARAM_update_from_host (bool, bool) {}
std::vector<Engine_FX_Chain::HostValue> Engine_FX_Chain::HOST_PARAM_update_all_values_after_preset_Load (bool)
{
    return {};
}
void Engine_FX_Chain::tellHost (const std::vector<HostValue>&) {}
MidiMap Engine_FX_Chain::MIDIMAP_create_vector() const { return {}; }
void Engine_FX_Chain::MIDIMAP_RE_LEARN_PARAM_FROM_SG() {}
void Engine_FX_Chain::MIDIMAP_CURRENT_VECTOR_RESET() {}
void Engine_FX_Chain::set_MIDIAUTO_ON (bool, bool) {}
void Engine_FX_Chain::fill_XML_PAXE_PRESET (juce::XmlElement&, int, bool) const {}
void Engine_FX_Chain::Load_XML_PAXE_PRESET (const juce::XmlElement*, bool, bool) {}
bool Engine_FX_Chain::Load_QOLT_Preset (const juce::File&, bool, std::unique_ptr<juce::XmlElement>) { return false; }
int Engine_FX_Chain::get_CALYTH_Scale() const { return 0; }
int Engine_FX_Chain::getRootNote() const { return 60; }
