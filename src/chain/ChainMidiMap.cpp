/*
 * Keeps the table that leads from a MIDI channel and controller to a host parameter. The bindings
 * themselves live in the properties of the controls; midi.map is only derived from them, so a
 * change goes through setMidiBinding, which writes the control and then rebuilds the table. A user
 * default can be kept beside it and laid over an empty map, and the file functions turn a table
 * into integers and back.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "tables/SafeFile.h"

#include <algorithm>

namespace
{
constexpr int maxRows = 4096; // far more than there are parameters

bool isMapped (const SG_Stored& props) { return props.SG_MIDIMAP_CH > 0 && props.SG_MIDIMAP_CC > 0; }
} // namespace

void Engine_FX_Chain::MIDIMAP_CURRENT_VECTOR_RESET()
{
    midi.map.clear();
    for (size_t i = 0; i < host_params.size(); ++i)
        if (const auto* control = host_params[i]->control; control != nullptr && isMapped (control->SG_PROPS))
            midi.map.push_back (
                { control->SG_PROPS.SG_MIDIMAP_CH, control->SG_PROPS.SG_MIDIMAP_CC, static_cast<int> (i) });
    midi.map_changed = true;
}

void Engine_FX_Chain::set_MIDIAUTO_ON (bool on, bool save)
{
    midi.automatic = on;
    if (! on)
        return;
    if (save)
    {
        midi.user_default = midi.map;
        return;
    }
    if (! midi.map.empty() || midi.user_default.empty())
        return;

    // Each binding rebuilds midi.map, so the loop has to walk user_default, which the rebuild
    // leaves alone.
    for (const auto& row : midi.user_default)
        setMidiBinding (row.host_param_index, row.channel, row.controller);
}

void Engine_FX_Chain::setMidiBinding (int hostParam, int channel, int controller)
{
    if (! juce::isPositiveAndBelow (hostParam, static_cast<int> (host_params.size())))
        return;
    if (auto* control = host_params[static_cast<size_t> (hostParam)]->control)
    {
        // A channel or controller of 0 unbinds the control, since the rebuild skips it. Other
        // controls with the same pair keep theirs.
        control->SG_PROPS.SG_MIDIMAP_CH = channel;
        control->SG_PROPS.SG_MIDIMAP_CC = controller;
        MIDIMAP_CURRENT_VECTOR_RESET();
    }
}

//======================================================================================================================

juce::File Engine_FX_Chain::midiDefaultFile (const juce::File& preferencesFolder)
{
    return preferencesFolder.getChildFile ("defaultusermidimapping.dat");
}

bool Engine_FX_Chain::saveMIDIMappingToFile (const MidiMap& map, const juce::File& file)
{
    juce::MemoryOutputStream out; // little-endian
    out.writeInt (static_cast<int> (map.size()));
    for (const auto& row : map)
        for (const auto value : { row.channel, row.controller, row.host_param_index })
            out.writeInt (value);
    return replaceFileSafely (file, out.getData(), out.getDataSize());
}

MidiMap Engine_FX_Chain::loadMIDIMappingFromFile (const juce::File& file)
{
    // The row count and three integers of four bytes for each row: 4 + 12 * 4096 = 49156.
    constexpr size_t largest = 4 + 12 * maxRows; // bytes
    const auto content = readFile (file, largest);
    if (! content)
        return {};

    juce::MemoryInputStream in (*content, false);
    MidiMap map;
    // A negative count gives no rows, and one that is too large ends at maxRows or with the data.
    const auto rows = std::min (in.readInt(), maxRows);
    for (int i = 0; i < rows && ! in.isExhausted(); ++i)
    {
        const auto channel = in.readInt(), controller = in.readInt(), parameter = in.readInt();
        const auto known = controller <= 127 || controller == MIDIMAP_Structure::pitchBend
                           || controller == MIDIMAP_Structure::channelPressure;
        if (channel >= 1 && channel <= 16 && controller >= 1 && known && juce::isPositiveAndBelow (parameter, maxRows))
            map.push_back ({ channel, controller, parameter });
    }
    return map;
}
