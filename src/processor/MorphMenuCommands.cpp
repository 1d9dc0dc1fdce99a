#include "modulation/ShapeList.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

// What the main view's morph menus do to the shapes of the node that a message names.

namespace
{
template <void (*change) (SG&, COMMAND_POST&)>
void run (PAXEAudioProcessor& processor, COMMAND_POST& message)
{
    auto* node = message.i2 >= 0 ? processor.chain.get_SG (message.i1, message.i2, message.i3, message.i4) : nullptr;
    if (node == nullptr)
        return;
    change (*node, message); // Allowed here: the user asked for it.
    processor.chain.shapesChanged (*node);
    processor.markProjectChanged();
}

/** The new shape is the one that plays, unless a knob decides. */
void insertShape (SG& node, COMMAND_POST& message)
{
    auto* shape = payloadValue<PAXE_SHAPE_Store> (message.object);
    const auto place = message.i5 < 0 ? 1 : message.i5 + 1;
    if (shape != nullptr && shapeList::insert (node, std::move (*shape), place))
        node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] =
            shapeList::positionOf (place, static_cast<int> (node.SG_LFO_SHAPE.size()));
}

void removeShape (SG& node, COMMAND_POST& message)
{
    shapeList::remove (node, std::clamp (message.i5, 0, static_cast<int> (node.SG_LFO_SHAPE.size()) - 1));
}

void replaceShapes (SG& node, COMMAND_POST& message)
{
    node.SG_LFO_SHAPE.clear();
    if (auto* shape = payloadValue<PAXE_SHAPE_Store> (message.object))
        node.SG_LFO_SHAPE.push_back (std::move (*shape));
}

void startWith (SG& node, shapeList::Shapes shapes)
{
    constexpr int evenMorph = 2;
    node.SG_LFO_SHAPE = std::move (shapes);
    node.SG_PROPS.SG_SHAPE_MORPH_MODE = evenMorph;
}

constexpr EngineCommand table[]{
    { command::insertShape, run<insertShape> },
    { command::removeShape, run<removeShape> },
    { command::replaceShapes, run<replaceShapes> },
    { command::reverseShapes, run<[] (SG& node, COMMAND_POST&) { shapeList::reverse (node); }> },
    { command::scaleShapes, run<[] (SG& node, COMMAND_POST& m) { shapeList::scale (node, m.f1, m.f2); }> },
    { command::stepTemplate, run<[] (SG& node, COMMAND_POST& m) { startWith (node, shapeList::waveMorph (m.i5)); }> },
    { command::curveTemplate, run<[] (SG& node, COMMAND_POST& m) { startWith (node, shapeList::timeMorph (m.i5)); }> },
};
} // namespace

std::span<const EngineCommand> morphMenuCommands() { return table; }
