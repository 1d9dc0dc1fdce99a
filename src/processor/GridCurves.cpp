#include "processor/GridCurves.h"

#include "processor/PluginProcessor.h"

namespace
{
constexpr std::uint32_t installPeriodMs = 100;

bool awaitsCurves (const SG& node)
{
    return std::ranges::any_of (node.SG_LFO_SHAPE, [] (const auto& shape) { return shape.awaited != 0; });
}

bool haveSameCurves (const shapeList::Shapes& a, const shapeList::Shapes& b)
{
    return std::ranges::equal (a, b, {}, &PAXE_SHAPE_Store::segments, &PAXE_SHAPE_Store::segments);
}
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

void GridCurves::endGrid (GridSession::Ending ending, gridMessage::GridPoints points)
{
    using Points = gridMessage::GridPoints;
    if (! processor.chain.closeGrid (ending))
        return;
    processor.presetIsEdited();
    processor.markProjectChanged();
    if (alignsPoints && points != Points::leave)
        alignment = Alignment{ processor.chain.openNode.address, points == Points::alignAll };
}

void GridCurves::finish()
{
    // What is rendered offline has all the time it needs.
    const auto isPatient = processor.isNonRealtime();
    isPatient ? worker.finishAll() : worker.finish();
    if (! ready.empty() && (isPatient || juce::Time::getMillisecondCounter() - lastInstallMs >= installPeriodMs))
        install();
    if (alignment && ready.empty())
        align();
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
        lastInstallMs = juce::Time::getMillisecondCounter();
        chain.shapesChanged (*node);
        if (node == chain.openedNode())
            chain.showGridShapes (order.isAnnounced);
    }
}

void GridCurves::align()
{
    auto& chain = processor.chain;
    const auto [address, allPoints] = *alignment;
    const auto* node = chain.get_SG (address);
    if (node != nullptr && awaitsCurves (*node))
        return;
    alignment.reset();
    if (node == nullptr)
        return;

    worker.run (
        [address, allPoints, copy = *node]() mutable
        {
            const auto before = copy.SG_LFO_SHAPE;
            const auto isChanged = shapeList::MSH_CHOP_OPTIMIZE (copy, allPoints, false);
            return [address, isChanged, before, after = copy.SG_LFO_SHAPE] (PAXEAudioProcessor& p) mutable
            {
                auto* target = p.chain.get_SG (address);
                if (! isChanged || target == nullptr || ! haveSameCurves (target->SG_LFO_SHAPE, before))
                    return; // somebody has drawn in the meantime
                target->SG_LFO_SHAPE = std::move (after);
                p.chain.shapesChanged (*target);
                if (target == p.chain.openedNode())
                    p.chain.GUI_Update_ALL_Editor();
            };
        });
}
