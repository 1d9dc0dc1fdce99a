#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

using namespace viewMessage;

namespace
{
/** Where a control stands now. The host's parameter knows it first. Without one it's what the engine took last. */
float valueOf (const Engine_FX_Chain& chain, int position)
{
    if (! juce::isPositiveAndBelow (position, static_cast<int> (chain.master_sg_list.size())))
        return 0.0f;
    const auto& props = chain.master_sg_list[static_cast<size_t> (position)]->SG_PROPS;
    if (! juce::isPositiveAndBelow (props.hostParamIndex, static_cast<int> (chain.host_params.size())))
        return props.SG_GUI_POS_CURRENT_IN;
    return chain.host_params[static_cast<size_t> (props.hostParamIndex)]->param->getValue();
}

/** Position -1: nothing to set, only the counts. */
void postUndoState (PAXEAudioProcessor& processor, int position = -1, float value = 0.0f)
{
    const auto& history = processor.parameterHistory;
    processor.post (named (UndoState{ position, value, history.undoCount(), history.redoCount() }));
}

void recordValue (PAXEAudioProcessor& processor, RecordValue& m)
{
    processor.parameterHistory.AddPrevValue ({ m.element, m.value });
    postUndoState (processor);
}

/** One step back or forth. The view then sets the control that it names. A gesture that led back to where it began has
    left a step that changes nothing: it's passed over. */
void stepThroughHistory (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    constexpr float same = 0.00001f;
    auto& history = processor.parameterHistory;
    const auto isUndo = message.id == command::undoParameter;
    const auto next = [&] { return isUndo ? history.nextUndo() : history.nextRedo(); };
    if (next() == nullptr)
        return postUndoState (processor);

    std::pair<int, float> step;
    float before = 0.0f;
    do
    {
        before = valueOf (processor.chain, next()->first);
        step = { next()->first, before };
        isUndo ? history.Undo (step) : history.Redo (step);
    } while (std::abs (step.second - before) < same && next() != nullptr);
    postUndoState (processor, step.first, step.second);
    processor.presetIsEdited();
}

/** Answers even when the text is the one sent last. */
void sendLabel (PAXEAudioProcessor& processor, RequestLabel& m)
{
    auto& chain = processor.chain;
    if (! juce::isPositiveAndBelow (m.element, static_cast<int> (chain.master_sg_list.size())))
        return;
    auto& control = *chain.master_sg_list[static_cast<size_t> (m.element)];
    control.SG_PROPS.forgetLabel();
    chain.Send_Label_Value_for_this_sg (control, true);
}

void placeScope (PAXEAudioProcessor& processor, ScopePlaced& placed)
{
    for (auto& slot : processor.chain.slot_fx)
        if (slot->hasScope())
            return slot->setScopeArea (placed.area);
}

constexpr EngineCommand table[]{
    commandRow<RequestLabel, sendLabel>(),
    commandRow<RecordValue, recordValue>(),
    { command::undoParameter, stepThroughHistory },
    { command::redoParameter, stepThroughHistory },
    { command::requestElements, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.chain.OPENGL_Send_FFX_Data(); } },
    { command::resetChainStates,
      [] (PAXEAudioProcessor& p, COMMAND_POST&)
      {
          for (auto& node : p.chain.sg_list)
              node->SG_PROPS.forgetLabel();
      } },
    { command::refreshActiveSlots, [] (PAXEAudioProcessor& p, COMMAND_POST&) { p.chain.rearmBurst(); } },
    commandRow<ScopePlaced, placeScope>(),
};
} // namespace

std::span<const EngineCommand> knobCommands() { return table; }
