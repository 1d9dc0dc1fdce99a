#pragma once

#include "modulation/GridMessages.h"
#include "modulation/GridSession.h"
#include "modulation/SG_Processor.h"
#include "processor/FileWorker.h"

#include <atomic>
#include <optional>
#include <vector>

/** Has the grid's curves composed on a thread of their own and gives them to the node that asked. Owned by the
    processor; the thread that drives the engine. */
class GridCurves
{
public:
    explicit GridCurves (PAXEAudioProcessor&);

    /** After anything that the user did on the grid: composes what it asks for, if it is new. */
    void MSH_Create_and_send_curve();

    /** Once in each pass of the engine. Installs what is ready, some time after the last one at the earliest. */
    void finish();

    /** Closes the grid, if it is open. The points are aligned once all curves have come. */
    void endGrid (GridSession::Ending, GridPoints = GridPoints::alignNeighbours);

private:
    void install();
    void align();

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
    FileWorker worker; // last: it ends before what it reads
};
