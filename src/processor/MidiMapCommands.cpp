#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
void disarm (Engine_FX_Chain& chain)
{
    chain.midi.learn_host_param = chain.midi.learn_level = chain.midi.learn_index = -1;
    chain.MIDIMAP_CURRENT_VECTOR_RESET();
}

void switchLearning (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    processor.midiLearn = message.i5 == 1;
    if (! processor.midiLearn)
        disarm (processor.chain);
    if (message.i6 == 1)
        processor.postMidiMap();
}

void editMapping (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    auto& chain = processor.chain;
    const auto remove = message.i6 == 1, arm = message.i7 == 1;
    if (! remove && ! arm)
        disarm (chain);
    else if (! juce::isPositiveAndBelow (message.i5, static_cast<int> (chain.host_params.size())))
        return;
    else if (remove)
    {
        chain.setMidiBinding (*chain.host_params[static_cast<size_t> (message.i5)], 0, 0);
        chain.MIDIMAP_CURRENT_VECTOR_RESET();
        processor.markProjectChanged();
    }
    else
    {
        chain.midi.learn_host_param = message.i5;
        chain.midi.learn_level = message.i2;
        chain.midi.learn_index = message.i4;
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
    { command::midiLearn, switchLearning },
    { command::editMidiMapping, editMapping },
    { command::clearMidiMappings, clearMappings },
    { command::keepMidiLearn, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.midi.keep_learned = m.i5 == 1; } },
    { command::midiOption, [] (PAXEAudioProcessor& p, COMMAND_POST& m) { p.chain.midi.learn_value = m.i5; } },
    { command::refreshMidiDefault, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.saveMidiDefault(); } },
};
} // namespace

std::span<const EngineCommand> midiMapCommands() { return table; }
