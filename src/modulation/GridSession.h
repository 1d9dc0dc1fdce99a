#pragma once

#include "modulation/GridComposer.h"

#include <optional>
#include <utility>
#include <vector>

/** A curve that the composer shall make. */
struct GridOrder
{
    GridRequest request;
    int number = 0; // never 0 once given; a morph's random numbers start from it, so that it can be made again
    int session = 0;
    bool isPreview = false;   // a newer order may replace it
    bool isAnnounced = false; // the window shows when the curve is there
};

/** The grid at work on the shapes of a node.

    Meanwhile the node's own shapes lie here. The node has those that the user took from the grid, and behind them the
    working shape, the only one that is marked as the grid's: it plays whatever cell the user looks at. Each call gets
    the node's list of shapes, which others may have changed in between. On the engine's thread. */
class GridSession
{
public:
    using Shapes = std::vector<PAXE_SHAPE_Store>;

    struct Start
    {
        PAXE_SHAPE_Store heard{}; // goes on until the first cell is composed
        bool keepsOwn = false;    // the node's own shapes stay when the grid is done
        int bpm = 120;
        int rateClass = 8; // 1 to 25
        int repeats = 0;   // 0 to 2
    };

    /** Sets the shapes aside. Does nothing while the grid is open. */
    void open (Shapes&, Start);
    bool isOpen() const noexcept { return number != 0; }

    enum class Ending
    {
        done,
        cancelled, // the node gets back what it had
        left       // cancelled if nothing was taken, else done
    };

    struct Result
    {
        Shapes shapes;
        bool isOwn = false; // as before; else the last one is what was found last
    };

    /** What the node has after such an ending. Changes nothing. New shapes still await their points. */
    Result resultOf (Ending, const Shapes&, GridPoints = GridPoints::leave) const;

    /** What becomes of the node's own shapes when the grid is done. */
    enum class Own
    {
        comeBack, // alone: nothing was taken
        getCompany,
        areReplaced
    };
    Own ownWhenDone (const Shapes&) const;

    void close();

    /** Puts the working shape back to the end. False: somebody deleted it. */
    bool hasWorkingShape (Shapes&) const;

    //==============================================================================
    // What the user does. On shapes without a working one nothing happens.

    /** Takes a cell for the present level and goes on to the next one. `keeps`: it also becomes a shape of the node. */
    void pick (Shapes&, int cell, bool keeps);

    /** Makes a cell a further shape of the node and stays on the level. False: it took the last place, so that the grid
        is done. */
    bool add (Shapes&, int level, int cell);

    /** Plays a cell until the next call of anything here. The first cell of a hive stands for the one taken last. */
    void preview (Shapes&, int level, int cell, bool isPointedAt);

    void goBack (Shapes&);
    void stepHive (Shapes&, int level, int hives);
    void setCells (Shapes&, const GridRequest&);
    void setRepeats (Shapes&, int repeats);

    //==============================================================================
    // What the composer does.

    /** What it has to make, if the last call asked for anything new. */
    std::optional<GridOrder> takeOrder() { return std::exchange (pending, std::nullopt); }

    /** Gives a curve to all shapes that wait for it, also when the grid has been closed since, and to the working one.
        False: nobody wants it any more. */
    bool install (Shapes&, const GridOrder&, const PAXE_SHAPE_Store& curve);

private:
    size_t mostShapes() const noexcept;
    bool keepWorkingShape (Shapes&);
    void play (const GridRequest&, bool isPreview, bool isAnnounced);
    void playCells (PAXE_SHAPE_Store& working, bool isAnnounced);
    int newNumber();

    int number = 0; // of the session, 0: closed
    Shapes own;
    bool keepsOwn = false;
    bool workingIsTaken = false; // stays when the grid is done
    bool hasTaken = false;       // the user chose a cell; a recalled choice is none

    GridOrder asked;    // the last one
    int shownOrder = 0; // the one that the working shape plays
    std::optional<GridOrder> pending;
    juce::Random random;
};

/** Makes shapes fit to be stored: the curves and points that they still wait for come at once, and none is marked as
    the grid's. Not for the audio thread. */
void completeGridShapes (std::vector<PAXE_SHAPE_Store>&);
