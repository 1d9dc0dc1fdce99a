/*
 * Handles the commands for learning and editing MIDI bindings. The table pairs each command with
 * its handler, and knobs are armed one at a time through learn_host_param, where -1 means none.
 * Handlers that alter bindings also mark the project as changed; arming and disarming don't.
 */
#include "chain/MidiMessages.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

using namespace midiMessage;

namespace
{
void disarm (Engine_FX_Chain& chain)
{
    chain.midi.learn_host_param = -1;
    chain.MIDIMAP_CURRENT_VECTOR_RESET();
}

void switchLearning (PAXEAudioProcessor& processor, SetMidiLearn& m)
{
    processor.midiLearn = m.value;
    // Switching off also disarms, so no parameter stays armed after learning has ended. The map is
    // posted either way.
    if (! processor.midiLearn)
        disarm (processor.chain);
    processor.postMidiMap();
}

void editBinding (PAXEAudioProcessor& processor, EditMidiBinding& m)
{
    auto& chain = processor.chain;
    // The check comes before all three cases, so even leave needs a valid index to disarm.
    if (! juce::isPositiveAndBelow (m.hostParam, static_cast<int> (chain.host_params.size())))
        return;
    switch (m.how)
    {
        case EditMidiBinding::How::learn: chain.midi.learn_host_param = m.hostParam; break;
        case EditMidiBinding::How::leave: disarm (chain); break;
        case EditMidiBinding::How::remove:
            // Channel 0 with controller 0 stands for no binding, the same pair that clearMappings
            // writes to all nodes.
            chain.setMidiBinding (m.hostParam, 0, 0);
            processor.markProjectChanged();
            break;
    }
}

void clearMappings (PAXEAudioProcessor& processor, COMMAND_POST&)
{
    for (auto& node : processor.chain.sg_list)
        node->SG_PROPS.SG_MIDIMAP_CH = node->SG_PROPS.SG_MIDIMAP_CC = 0;
    processor.chain.MIDIMAP_CURRENT_VECTOR_RESET();
    processor.markProjectChanged();
}

constexpr EngineCommand table[]{
    commandRow<SetMidiLearn, switchLearning>(),
    commandRow<EditMidiBinding, editBinding>(),
    { command::clearMidiMappings, clearMappings },
    commandRow<KeepMidiBindings,
               [] (PAXEAudioProcessor& p, KeepMidiBindings& m) { p.chain.midi.keep_learned = m.value; }>(),
    { command::forgetLearnedMidi, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.chain.midi.has_learned = false; } },
    { command::refreshMidiDefault, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.saveMidiDefault(); } },
};
} // namespace

std::span<const EngineCommand> midiMapCommands() { return table; }
