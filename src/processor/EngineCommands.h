#pragma once

#include "bus/NamedMessage.h"
#include <span>

class PAXEAudioProcessor;

/** One thing that the window may ask the engine for. Runs on the thread that drives the engine, normally the audio
    thread. What it posts through the processor or the chain reaches the window in the same pass. */
struct EngineCommand
{
    int id;
    void (*run) (PAXEAudioProcessor&, COMMAND_POST&);
};

/** A row for a message with named fields. Its handler takes the struct. */
template <NamedMessage T, void (*handle) (PAXEAudioProcessor&, T&)>
constexpr EngineCommand commandRow()
{
    return { T::id, [] (PAXEAudioProcessor& processor, COMMAND_POST& message)
             {
                 if (auto* content = contentOf<T> (message))
                     handle (processor, *content);
             } };
}

// One table for each concern, in a source file of its own. EngineCommands.cpp looks through them all.
std::span<const EngineCommand> gridCommands();
std::span<const EngineCommand> knobCommands();
std::span<const EngineCommand> midiMapCommands();
std::span<const EngineCommand> morphMenuCommands();
std::span<const EngineCommand> presetCommands();
std::span<const EngineCommand> settingCommands();
std::span<const EngineCommand> shapeEditorCommands();
