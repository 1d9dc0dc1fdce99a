#include "modulation/FactoryShapes.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace
{
using Shapes = std::vector<PAXE_SHAPE_Store>;

/** The master node that a message names, or null. */
SG* nodeOf (const Engine_FX_Chain& chain, const COMMAND_POST& message)
{
    return message.i2 >= 0 ? chain.get_SG (message.i1, message.i2, message.i3, message.i4) : nullptr;
}

/** Runs a change of a node's shapes and lets the node play them from the next slice on. */
template <typename Change>
void changeShapes (PAXEAudioProcessor& processor, const COMMAND_POST& message, Change&& change)
{
    auto* node = nodeOf (processor.chain, message);
    if (node == nullptr)
        return;
    change (*node); // Allowed here: the user asked for it.
    node->Update_Morph();
    processor.chain.order_dirty = true;
    processor.markProjectChanged();
}

/** The new shape is the one that plays, unless a knob decides. */
void insertShape (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    auto* shape = payloadValue<PAXE_SHAPE_Store> (message.object);
    if (shape == nullptr)
        return;
    changeShapes (processor, message,
                  [&] (SG& node)
                  {
                      auto& shapes = node.SG_LFO_SHAPE;
                      const auto count = static_cast<int> (shapes.size());
                      if (shapes.size() >= SG::maxShapes)
                          return;
                      const auto place = std::clamp (message.i5 < 0 ? 1 : message.i5 + 1, 0, count);
                      shapes.insert (shapes.begin() + place, std::move (*shape));
                      node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] =
                          place < count ? static_cast<float> (place) / static_cast<float> (count) : 1.0f;
                  });
}

void removeShape (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    changeShapes (processor, message,
                  [&] (SG& node)
                  {
                      auto& shapes = node.SG_LFO_SHAPE;
                      if (shapes.size() > 1)
                          shapes.erase (shapes.begin()
                                        + std::clamp (message.i5, 0, static_cast<int> (shapes.size()) - 1));
                  });
}

void replaceShapes (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    changeShapes (processor, message,
                  [&] (SG& node)
                  {
                      node.SG_LFO_SHAPE.clear();
                      if (auto* shape = payloadValue<PAXE_SHAPE_Store> (message.object))
                          node.SG_LFO_SHAPE.push_back (std::move (*shape));
                  });
}

void reverseShapes (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    changeShapes (processor, message,
                  [&] (SG& node)
                  {
                      std::vector<int> order (node.SG_LFO_SHAPE.size());
                      std::iota (order.rbegin(), order.rend(), 0);
                      processor.GUI_Update_reorder_shapes (node, order);
                  });
}

/** Draws every shape together around a centre. */
void scaleShapes (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    changeShapes (processor, message,
                  [amount = message.f1, centre = message.f2] (SG& node)
                  {
                      for (auto& shape : node.SG_LFO_SHAPE)
                          for (auto& segment : shape.segments)
                              for (auto* y : { &segment.Y1, &segment.Y2 })
                                  *y = clampUnit (amount * *y + (1.0f - amount) * centre);
                  });
}

//======================================================================================================================

using Corners = std::initializer_list<juce::Point<float>>;

PAXE_SHAPE_Store lines (Corners corners, juce::Point<float> curvePair = { 0.5f, 0.5f })
{
    PAXE_SHAPE_Store shape;
    for (const auto* corner = corners.begin(); corner + 1 < corners.end(); ++corner)
        shape.push_segment (segmentBetween (corner[0], corner[1], curvePair));
    return shape;
}

PAXE_SHAPE_Store factoryShape (int number, std::optional<float> flatLevel = {})
{
    PAXE_SHAPE_Store shape;
    _fill_factory_shape (shape, number, flatLevel);
    return shape;
}

/** From rest to a wave. Both have the same points, so that the wave rises evenly. */
Shapes waveMorph (int number)
{
    struct Row
    {
        int factoryShape;
        float rest;
    };
    constexpr int square = 0, sine = 2, triangle = 10;
    constexpr Row waves[]{ { sine, 0.0f }, { triangle, 0.0f }, { square, 0.0f },
                           { sine, 0.5f }, { triangle, 0.5f }, { square, 0.5f } };

    if (number == 0)
        return { lines ({ { 0, 0 }, { 1, 0 } }), lines ({ { 0, 1 }, { 1, 1 } }) };
    if (! juce::isPositiveAndBelow (number - 1, static_cast<int> (std::size (waves))))
        return {};
    const auto& wave = waves[number - 1];
    return { factoryShape (wave.factoryShape, wave.rest), factoryShape (wave.factoryShape) };
}

/** From time as it passes to time that swings or runs backwards. */
Shapes timeMorph (int number)
{
    constexpr int valley = 11, peak = 10;
    switch (number)
    {
        case 0: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 0 }, { 1, 1 } }, { 0.8f, 0.2f }) };
        case 1: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 0 }, { 1, 1 } }, { 0.2f, 0.8f }) };
        case 2: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 1 }, { 1, 0 } }) };
        case 3: return { factoryShape (valley), factoryShape (peak) };
        default: return {};
    }
}

void startFromTemplate (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    constexpr int evenMorph = 2;
    changeShapes (processor, message,
                  [&] (SG& node)
                  {
                      node.SG_LFO_SHAPE =
                          message.id == command::stepTemplate ? waveMorph (message.i5) : timeMorph (message.i5);
                      node.SG_PROPS.SG_SHAPE_MORPH_MODE = evenMorph;
                  });
}

constexpr EngineCommand table[]{
    { command::insertShape, insertShape },         { command::removeShape, removeShape },
    { command::replaceShapes, replaceShapes },     { command::reverseShapes, reverseShapes },
    { command::scaleShapes, scaleShapes },         { command::stepTemplate, startFromTemplate },
    { command::curveTemplate, startFromTemplate },
};
} // namespace

std::span<const EngineCommand> morphMenuCommands() { return table; }

void PAXEAudioProcessor::GUI_Update_reorder_shapes (SG& node, std::span<const int> order)
{
    const auto count = static_cast<int> (node.SG_LFO_SHAPE.size());
    if (! std::ranges::is_permutation (order, std::views::iota (0, count)))
        return;

    auto& morph = node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph];
    const auto selected = count > 1 ? stepIndex (morph, count - 1) : 0;

    Shapes reordered;
    for (const auto old : order)
        reordered.push_back (std::move (node.SG_LFO_SHAPE[static_cast<size_t> (old)]));
    node.SG_LFO_SHAPE = std::move (reordered);

    const auto place = static_cast<int> (std::ranges::find (order, selected) - order.begin());
    morph = place < count - 1 ? static_cast<float> (place) / static_cast<float> (count - 1) : 1.0f;
}
