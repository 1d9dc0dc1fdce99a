/*
 * Work on shapes runs on the worker with copies of what it needs, and each job returns a function
 * that takes the processor and applies the result there. Composed curves first collect in ready,
 * from which finish installs them at intervals. Changes to all shapes of a node go through
 * replace, which takes a result only if the node still holds the shapes that the job began with.
 * Shapes that wait for the grid are completed one node at a time, once ready is empty.
 */
#include "processor/GridCurves.h"

#include "processor/PluginProcessor.h"

#include <algorithm>

namespace
{
constexpr std::uint32_t installPeriodMs = 100;
} // namespace

GridCurves::GridCurves (PAXEAudioProcessor& owner)
    : processor (owner)
    , worker (owner)
{
}

void GridCurves::MSH_Create_and_send_curve()
{
    const auto order = processor.chain.openNode.grid.takeOrder();
    if (! order)
        return;

    // Set before the job is queued, so a waiting older preview sees it: if 8 is stored before the
    // job of preview 7 starts, 7 is not composed. An order that is no preview is composed whatever
    // came after it.
    newestOrder = order->number;
    worker.run (
        [this, order = *order, node = processor.chain.openNode.address]
        {
            Curve curve{ node, order, {} };
            if (! order.isPreview || newestOrder == order.number)
                curve.shape = composeGridShape (order.request, order.number);
            return [curve] (PAXEAudioProcessor& p) mutable { p.gridCurves.ready.push_back (std::move (curve)); };
        });
}

void GridCurves::endGrid (GridSession::Ending ending, GridPoints points)
{
    auto& chain = processor.chain;
    // This has to be asked before closeGrid, while the session is still open.
    const auto& grid = chain.openNode.grid;
    const auto* node = grid.isOpen() ? chain.openedNode() : nullptr;
    const auto hasFound = node != nullptr && grid.ownWhenDone (node->SG_LFO_SHAPE) != GridSession::Own::comeBack;
    if (chain.closeGrid (ending, points))
        processor.presetIsEdited();
    if (hasFound) // also when cancelled: the project may have been saved with it
        processor.markProjectChanged();
}

void GridCurves::finish()
{
    // What is rendered offline has all the time it needs.
    const auto isPatient = processor.isNonRealtime();
    isPatient ? worker.finishAll() : worker.finish();
    // The unsigned difference stays right when the counter wraps: from 4294967290 to 94 it gives
    // 100, which is enough to install.
    if (! ready.empty() && (isPatient || juce::Time::getMillisecondCounter() - lastInstallMs >= installPeriodMs))
        install();
    if (processor.chain.awaits_grid && ready.empty())
        complete();
}

void GridCurves::install()
{
    // Allowed here: the user points at a cell and hears it.
    auto& chain = processor.chain;
    for (const auto& [address, order, shape] : std::exchange (ready, {}))
    {
        auto* node = shape ? chain.get_SG (address) : nullptr;
        if (node == nullptr || ! chain.openNode.grid.install (node->SG_LFO_SHAPE, order, *shape))
            continue;
        // Skipped orders and vanished nodes never get here, so they don't delay the next curve.
        lastInstallMs = juce::Time::getMillisecondCounter();
        chain.shapesChanged (*node);
        if (node == chain.openedNode())
            chain.showGridShapes (order.isAnnounced);
    }
}

void GridCurves::complete()
{
    auto& chain = processor.chain;
    const auto* atWork = chain.openNode.grid.isOpen() ? chain.openedNode() : nullptr;
    const auto awaits = [] (const PAXE_SHAPE_Store& shape)
    { return shape.awaited != 0 || shape.awaitedPoints != GridPoints::leave; };
    const auto node =
        std::ranges::find_if (chain.sg_list, [&] (const auto& n)
                              { return n.get() != atWork && std::ranges::any_of (n->SG_LFO_SHAPE, awaits); });
    // Cleared before the job starts, so that later passes don't start a second one. The job's
    // result sets it again, and the search ends when no node but the opened one waits.
    chain.awaits_grid = false;
    if (node == chain.sg_list.end())
        return;

    worker.run (
        [address = (*node)->address(), before = (*node)->SG_LFO_SHAPE]
        {
            auto after = before;
            completeGridShapes (after);
            return [address, before, after] (PAXEAudioProcessor& p) mutable
            {
                if (auto* target = p.chain.get_SG (address))
                    p.gridCurves.replace (*target, before, after, 0);
                p.chain.awaits_grid = true; // the next one's, or what was drawn in the meantime
            };
        });
}

void GridCurves::change (SG_Address address, Change toDo)
{
    const auto* node = processor.chain.get_SG (address);
    if (node == nullptr)
        return;

    worker.run (
        [address, toDo = std::move (toDo), past = node->history, step = stepsTaken, before = node->SG_LFO_SHAPE]
        {
            auto after = before;
            toDo (after);
            return [=] (PAXEAudioProcessor& p) mutable
            {
                auto* target = p.chain.get_SG (address);
                // The result is dropped if the node is gone, has another history, or forgetChanges
                // has run since the job was queued.
                if (target == nullptr || target->history != past || p.gridCurves.stepsTaken != step)
                    return;
                // Counted before replace, which swaps the old shapes into after; from then on the
                // two would compare equal.
                const auto steps = after != before ? 1 : 0;
                // Somebody drew meanwhile, so the change starts over from the present shapes. It
                // may therefore run several times and must not rely on running once.
                if (! p.gridCurves.replace (*target, before, after, steps))
                    return p.gridCurves.change (address, toDo);
                if (steps == 0)
                    return;
                p.presetIsEdited();
                p.markProjectChanged();
            };
        });
}

/** `steps`: of undo. False: somebody has drawn in the meantime. */
bool GridCurves::replace (SG& node, const Shapes& before, Shapes& after, int steps)
{
    if (node.SG_LFO_SHAPE != before)
        return false;
    node.SG_LFO_SHAPE.swap (after);
    node.shapeSteps += steps;
    processor.chain.shapesChanged (node);
    if (&node == processor.chain.openedNode())
        processor.chain.GUI_Update_ALL_Editor();
    return true;
}
