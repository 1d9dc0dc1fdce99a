#pragma once

#include "modulation/GridComposer.h"
#include "modulation/ShapeMessages.h"

/** What the views of the grid and the engine tell each other. The views change nothing themselves: whatever the engine
    did comes back as NodeOpened, and a curve that was composed as ShapeChanged. */
namespace gridMessage
{
using shapeMessage::Target;
using shapeMessage::Wish;

//======================================================================================================================
// Editor to engine

/** Opens the grid, or ends it. */
struct GridMode
{
    static constexpr int id = command::gridMode;
    Target target{};
    enum class To
    {
        open,
        openBeside, // the present shapes stay, too
        done,
        cancelled
    } to = To::done;
    GridPoints points = GridPoints::alignNeighbours;
};

/** Takes a cell and goes on to the next level. A style becomes a shape of the node, too. */
struct PickCell
{
    static constexpr int id = command::pickCell;
    Target target{};
    int level = 0; // 0 to 2
    int cell = 0;
};

/** Makes a cell a further shape of the node. */
struct AddGridShape
{
    static constexpr int id = command::addGridShape;
    Target target{};
    int level = 1;
    int cell = 0;
};

/** What was added has flown to the shapes: it shall light up there. */
using FlashAdded = Wish<command::flashPendingPreview>;

/** Plays a cell for as long as the pointer is over it. */
struct HoverCell
{
    static constexpr int id = command::hoverCell;
    Target target{};
    int level = 0;
    int cell = 0;
    bool isPointedAt = true; // else the cell is the one taken last
};

using GridBack = Wish<command::gridBack>;

struct HiveStep
{
    static constexpr int id = command::hiveStep;
    Target target{};
    int level = 0;
    int hives = 0;
};

/** Opens the grid where a choice was made before. */
struct RecallCells
{
    static constexpr int id = command::recallCells;
    Target target{};
    GridRequest cells{};
    bool keepsShapes = false;
};

/** The next rate: a bar, half a bar, a quarter. Answered by RateNotice. */
using GridRate = Wish<command::gridRate>;

//======================================================================================================================
// Engine to editor

/** The node comes from the grid already: that choice can be recalled. */
struct RecallPoint
{
    static constexpr int id = command::gridChoice;
    GridRequest cells{};
};

/** The last shape that the node can hold was added, which ended the grid. */
struct GridFull
{
    static constexpr int id = command::gridFull;
};

struct RateNotice
{
    static constexpr int id = command::gridNotice;
    int state = 0; // 0 a bar of its own, 1 half a bar, 2 a quarter, 16 a bar of the Rate knob
};
} // namespace gridMessage
