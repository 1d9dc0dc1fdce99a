#pragma once

#include "bus/CommandIds.h"
#include "bus/NamedMessage.h"
#include "chain/FFX_Element.h"
#include "modulation/SG_Address.h"

#include <optional>

/** What the main view and engine tell each other. An element is a control's place in the list that the view has. */
namespace viewMessage
{
//======================================================================================================================
// Engine to editor

/** The controls, all anew. */
struct ElementList
{
    static constexpr int id = command::elementList;
    FFX_List elements{};
};

/** Where a control stands now. */
struct ElementMoved
{
    static constexpr int id = command::elementValue;
    int element = -1;
    int gridX = 0, gridY = 0;
    int shapes = 1;
    float in = 0.0f, out = 0.0f, follow = 0.0f;
    std::optional<FFX_TRAIL_Struct> trail{}; // when it changed
};
static_assert (SmallMessage<ElementMoved>, "a moving control must take no memory on the audio thread");

/** What a shape shows. */
struct ElementShape
{
    static constexpr int id = command::elementShape;
    int element = -1;
    PAXE_SHAPE_Store shape{};
};

struct ElementVisible
{
    static constexpr int id = command::elementVisible;
    int element = -1;
    bool isVisible = true;
};

/** A control's value in words. */
struct ElementLabel
{
    static constexpr int id = command::elementLabel;
    int element = -1;
    bool showsNow = false; // for a while, in place of its name
    juce::String text{};
};

/** What undo and redo can do, and what the last one did. */
struct UndoState
{
    static constexpr int id = command::undoState;
    int element = -1; // to set to the value; -1: none
    float value = 0.0f;
    int undos = 0, redos = 0;
    bool operator== (const UndoState&) const = default;
};

struct InputLevel
{
    static constexpr int id = command::inputLevel;
    float left = 0.0f, right = 0.0f; // peaks
    bool isStopped = false;          // the host is
    bool followsHost = false;
};

struct OutputLevel
{
    static constexpr int id = command::outputLevel;
    float left = 0.0f, right = 0.0f;
};

/** The width of the view for each pixel of its height. */
struct Proportion
{
    static constexpr int id = command::viewProportion;
    float value = 1.0f;
};

struct Scale
{
    static constexpr int id = command::scaleNotice;
    int notes = 0; // a bit for each semitone above the root note
    int rootNote = 0;
};

//======================================================================================================================
// Editor to engine

/** Answered by ElementLabel. */
struct RequestLabel
{
    static constexpr int id = command::requestLabel;
    int element = -1;
};

/** A step for undo: where the control stood before the hand took it. */
struct RecordValue
{
    static constexpr int id = command::recordValue;
    int element = -1;
    float value = 0.0f;
};

// From the menu of a shape whose node can morph.

struct InsertShape
{
    static constexpr int id = command::insertShape;
    SG_Address node{};
    int after = 0;
    PAXE_SHAPE_Store shape{};
};

struct RemoveShape
{
    static constexpr int id = command::removeShape;
    SG_Address node{};
    int shape = 0;
};

/** All go, this one comes. */
struct ReplaceShapes
{
    static constexpr int id = command::replaceShapes;
    SG_Address node{};
    PAXE_SHAPE_Store shape{};
};

struct ReverseShapes
{
    static constexpr int id = command::reverseShapes;
    SG_Address node{};
};

struct ScaleShapes
{
    static constexpr int id = command::scaleShapes;
    SG_Address node{};
    float amount = 1.0f, centre = 0.5f;
};

struct StepTemplate
{
    static constexpr int id = command::stepTemplate;
    SG_Address node{};
    int number = 0;
};

struct CurveTemplate
{
    static constexpr int id = command::curveTemplate;
    SG_Address node{};
    int number = 0;
};
} // namespace viewMessage
