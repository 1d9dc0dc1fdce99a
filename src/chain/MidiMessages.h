#pragma once

#include "bus/CommandIds.h"
#include "bus/NamedMessage.h"
#include "chain/MIDIMAP_Structure.h"

/** What the window and the engine tell each other of controllers that move parameters. */
namespace midiMessage
{
//======================================================================================================================
// Engine to editor

struct MidiMapChanged
{
    static constexpr int id = command::midiMap;
    MidiMap map{};
    bool isLearning = false;
    bool isKept = false;     // when a preset loads
    bool hasLearned = false; // something that the user may want to keep
};

//======================================================================================================================
// Editor to engine

/** Answered by MidiMapChanged. */
using SetMidiLearn = ValueMessage<command::setMidiLearn, bool>;

struct EditMidiBinding
{
    static constexpr int id = command::editMidiBinding;
    int hostParam = -1;
    enum class How
    {
        learn, // the next controller that moves
        leave, // as it is: learn no more
        remove
    } how = How::leave;
};

/** Presets leave the map alone. */
using KeepMidiBindings = ValueMessage<command::keepMidiBindings, bool>;
} // namespace midiMessage
