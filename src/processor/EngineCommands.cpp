#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

namespace
{
using Run = decltype (EngineCommand::run);

/** Where each id finds what it does. */
const auto commands = []
{
    std::array<Run, command::last + 1> table{};
    for (const auto& concern : { gridCommands(), knobCommands(), midiMapCommands(), morphMenuCommands(),
                                 presetCommands(), settingCommands(), shapeEditorCommands() })
        for (const auto& row : concern)
            table[static_cast<size_t> (row.id)] = row.run;
    return table;
}();
} // namespace

void PAXEAudioProcessor::COMMAND_Process_Messages_ENGINE_POST_To_ENGINE()
{
    for (auto& message : incoming)
    {
        if (std::exchange (message->live, false) && command::isKnown (message->id))
            if (const auto run = commands[static_cast<size_t> (message->id)])
                run (*this, *message);
    }
}

void PAXEAudioProcessor::COMMAND_RING_Main_POST_Routine_ENGINE()
{
    if (isInPass) // a host that hears of a change may ask for the state at once
        return;
    const juce::ScopedValueSetter<bool> guard (isInPass, true);

    files.finish();
    gridCurves.finish();
    editorToEngine.receive (incoming);
    COMMAND_Process_Messages_ENGINE_POST_To_ENGINE();
    if (chain.isGridBroken())
    {
        gridCurves.endGrid (GridSession::Ending::left);
        chain.GUI_Update_ALL_Editor();
    }
    if (std::exchange (presetChanged, false) && editorOpen.load (std::memory_order_acquire))
        postBrowserState();

    // What has been read goes home: here it is filled again, and what is too much the window frees.
    chain.takeBack (incoming);
    chain.fill_all_posts (outgoing);
    if (editorOpen.load (std::memory_order_acquire))
    {
        engineToEditor.send (incoming);
        engineToEditor.send (outgoing);
    }
    chain.takeBack (outgoing); // nobody listens
    incoming.clear();
    outgoing.clear();
}
