#pragma once

#include "modulation/GridMessages.h"
#include "modulation/GridSession.h"
#include "processor/FileWorker.h"

#include <atomic>
#include <functional>
#include <optional>
#include <vector>

/** Has the grid's curves composed on a thread of their own and gives them to the node that asked; the same with what
    takes long to do to all shapes of a node. Owned by the processor; the thread that drives the engine. */
class GridCurves
{
public:
    using Shapes = std::vector<PAXE_SHAPE_Store>;
    using Change = std::function<void (Shapes&)>;

    explicit GridCurves (PAXEAudioProcessor&);

    /** After anything that the user did on the grid: composes what it asks for, if it is new. */
    void MSH_Create_and_send_curve();

    /** Once in each pass of the engine. Installs what is ready, some time after the last one at the earliest. */
    void finish();

    /** Closes the grid, if it is open. Curves and points that its shapes still wait for come later. */
    void endGrid (GridSession::Ending, GridPoints = GridPoints::alignNeighbours);

    /** A hand wants all shapes of a node changed: a step of undo, if that makes a difference. */
    void change (SG_Address, Change);

    /** It took a step back or forth: nothing that it wanted before may come on top. */
    void forgetChanges() noexcept { ++stepsTaken; }

private:
    void install();
    void complete();
    bool replace (SG&, const Shapes& before, Shapes& after, int steps);

    struct Curve
    {
        SG_Address node;
        GridOrder order;
        std::optional<PAXE_SHAPE_Store> shape; // none: the order was skipped
    };

    PAXEAudioProcessor& processor;
    std::atomic<int> newestOrder{ 0 }; // the worker skips previews before it
    std::vector<Curve> ready;
    std::uint32_t lastInstallMs = 0;
    int stepsTaken = 0;
    FileWorker worker; // last: it ends before what it reads
};
