#pragma once

#include "bus/CommandIds.h"
#include "bus/NamedMessage.h"
#include "modulation/GridSession.h"
#include "modulation/SG.h"

#include <optional>
#include <vector>

/** What shape editor and engine tell each other of the node that is open there. */
namespace shapeMessage
{
/** Heads every message from the window that changes the open node. The engine drops those for another sound than the
   one that plays, and says in its answers which edit they hold already. EditedNode fills it in. */
struct Target
{
    SG_Address node{};
    int sound = 0;
    int edit = 0;
};

/** A message that says all by its name. */
template <int Id>
struct Wish
{
    static constexpr int id = Id;
    Target target{};
};

//======================================================================================================================
// Editor to engine: opening and closing

/** Answered by NodeOpened, and from then on by what the node plays. */
struct OpenNodeEditor
{
    static constexpr int id = command::openNodeEditor;
    SG_Address node{};
    juce::Range<float> visible{ 0.0f, 1.0f }; // of x
};

/** Answered by NodeOpened, without touching anything. */
using RequestNode = Wish<command::requestNode>;

struct LeaveNodeEditor
{
    static constexpr int id = command::leaveNodeEditor;
};

//======================================================================================================================
// Editor to engine: shapes.

/** One shape as it is drawn, heard at once. What the grid composer noted stays. */
struct UpdateShape
{
    static constexpr int id = command::updateShape;
    Target target{};
    int shape = 0;
    PAXE_SHAPE_Store content{};
    SG::Morph morph{}; // of all shapes with this one: room for the engine's own
};

/** The hand rests: the window takes over what the engine made of the edits. */
struct ResendShape
{
    static constexpr int id = command::resendShape;
    Target target{};
    int shape = 0;
};

/** Another shape in place of one. With a grid it is resampled on that many steps. */
struct ReplaceShape
{
    static constexpr int id = command::updateShapeChopped;
    Target target{};
    int shape = 0;
    PAXE_SHAPE_Store content{};
    int grid = 0;
};

/** Resamples every shape on the node's grid, or gives all the same points. */
struct ChopShapes
{
    static constexpr int id = command::chopShapes;
    Target target{};
    enum class How
    {
        neighboursPoints,
        allPoints,
        onGrid
    } how = How::neighboursPoints;
};

/** Simplifies what stands still and aligns steps. */
using OptimiseShapes = Wish<command::optimiseShapes>;

struct ReplaceAllShapes
{
    static constexpr int id = command::replaceAllShapes;
    Target target{};
    std::vector<PAXE_SHAPE_Store> shapes{};
};

/** A copy of the selected shape behind a place, or a flat one; it becomes the selected one. */
struct AddShape
{
    static constexpr int id = command::addShape;
    Target target{};
    int after = 0;
    std::optional<float> flatLevel{};
};

/** As the last shape, which becomes the selected one. */
struct AppendShape
{
    static constexpr int id = command::appendShape;
    Target target{};
    PAXE_SHAPE_Store content{};
};

/** Any places of the list as it is; one shape always stays. */
struct DeleteShapes
{
    static constexpr int id = command::deleteShape;
    Target target{};
    std::vector<int> shapes{};
};

/** All shapes as they were a step ago, as the window shows them already, and the selected one. */
struct RestoreShapes
{
    static constexpr int id = command::restoreShapes;
    Target target{};
    std::vector<PAXE_SHAPE_Store> shapes{};
    int selected = 0;
};

struct ReorderShapes
{
    static constexpr int id = command::reorderShapes;
    Target target{};
    std::vector<int> order{}; // the old places
};

struct SelectShape
{
    static constexpr int id = command::selectShape;
    Target target{};
    int shape = 0;
};

struct SetShapeSpeed
{
    static constexpr int id = command::setShapeSpeed;
    Target target{};
    int shape = 0;
    float speed = 1.0f;
};

//======================================================================================================================
// Editor to engine: settings of the node

template <int Id>
struct Setting
{
    static constexpr int id = Id;
    Target target{};
    int value = 0;
};

using SetPencilMode = Setting<command::setPencilMode>;
using SetGridX = Setting<command::setGridX>;
using SetGridY = Setting<command::setGridY>;
using SetGridLink = Setting<command::setGridLink>;
using SetGridSnap = Setting<command::setGridSnap>;
using SetMorphMode = Setting<command::setMorphMode>;

/** A knob of the panel. While it moves the engine also answers with InfoLabel. */
template <int Id>
struct ComponentValue
{
    static constexpr int id = Id;
    Target target{};
    int component = 0; // see sgc
    float value = 0.0f;
};

using MoveComponent = ComponentValue<command::setComponentLabelled>;
using SetComponent = ComponentValue<command::setComponent>; // the knob was let go

/** Gives a component a node that moves it, or takes it away. */
struct SetModulator
{
    static constexpr int id = command::setModulator;
    Target target{};
    int component = 0;
    bool isOn = false;
};

//======================================================================================================================
// Engine to editor

/** All of the node, as the engine has it. Opens the editor when it isn't. */
struct NodeOpened
{
    static constexpr int id = command::openNode;
    SG node{};
    int sound = 0;       // another one than before: nothing of what the window holds is worth keeping
    int lastEdit = 0;    // the window's last edit that is in it
    int scale = 0;       // a bit for each semitone of the scale that the node keeps to, 0: none
    int rootNote = 0;    // 0 to 127
    float split = 0.75f; // the curve's share of the width
    GridSession::Own ownWhenGridIsDone = GridSession::Own::comeBack;
};

/** One shape that the engine changed or made. */
struct ShapeChanged
{
    static constexpr int id = command::nodeShape;
    SG_Address node{};
    int lastEdit = 0;
    int shape = 0;
    PAXE_SHAPE_Store content{};
};

/** What plays while MORPH stands between two shapes. */
struct MorphPreview
{
    static constexpr int id = command::morphPreview;
    bool isMix = false; // else a shape itself plays
    PAXE_SHAPE_Store mix{};
};

/** MORPH stands at another place. */
struct MorphMoved
{
    static constexpr int id = command::morphValues;
    SG_Address node{};
    float value = 0.0f;
    int knob = -1; // the main view's control that must follow, since the editor moved it; -1: it moved itself
};

/** Thumbnails light up: a shape was changed, or chosen by the grid. */
struct ShapeFlash
{
    static constexpr int id = command::previewFlash;
    int shape = 0;
};

/** What the node plays now, when it moved. */
struct NodeValues
{
    static constexpr int id = command::nodeValues;
    SG_Address node{};
    float in = 0.0f, out = 0.0f;       // of the node, 0 to 1
    float range = 0.0f, offset = 0.0f; // that its output is fitted into
};

/** The part of the curve to show. */
struct CurveRange
{
    static constexpr int id = command::curveRange;
    juce::Range<float> visible{ 0.0f, 1.0f }; // of x
};

/** The value of a panel's knob in words. */
struct InfoLabel
{
    static constexpr int id = command::infoLabel;
    juce::String text{};
};
} // namespace shapeMessage
