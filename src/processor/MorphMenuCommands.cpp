#include "modulation/ShapeList.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"

// What the main view's morph menus do to the shapes of the node that a message names.

using namespace viewMessage;

namespace
{
template <NamedMessage T, void (*change) (SG&, T&)>
void onNode (PAXEAudioProcessor& processor, T& m)
{
    auto* node = processor.chain.get_SG (m.node);
    if (node == nullptr)
        return;
    // Allowed here: the user asked for it. A shape editor that opens later leads back to the shapes of now.
    if (node->history == nullptr)
    {
        node->history = std::make_shared<ShapeHistory>();
        node->history->note (node->SG_LFO_SHAPE, false);
        node->history->select (shapeList::selected (*node));
    }
    change (*node, m);
    ++node->shapeSteps;
    processor.chain.shapesChanged (*node);
    processor.markProjectChanged();
}

template <NamedMessage T, void (*change) (SG&, T&)>
constexpr EngineCommand row()
{
    return commandRow<T, onNode<T, change>>();
}

/** The new shape is the one that plays, unless a knob decides. */
void insertShape (SG& node, InsertShape& m)
{
    const auto place = m.after < 0 ? 1 : m.after + 1;
    if (shapeList::insert (node, std::move (m.shape), place))
        node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] =
            shapeList::positionOf (place, static_cast<int> (node.SG_LFO_SHAPE.size()));
}

void removeShape (SG& node, RemoveShape& m)
{
    shapeList::remove (node, std::clamp (m.shape, 0, static_cast<int> (node.SG_LFO_SHAPE.size()) - 1));
}

void replaceShapes (SG& node, ReplaceShapes& m)
{
    node.SG_LFO_SHAPE.clear();
    node.SG_LFO_SHAPE.push_back (std::move (m.shape));
}

void startWith (SG& node, shapeList::Shapes shapes)
{
    constexpr int evenMorph = 2;
    node.SG_LFO_SHAPE = std::move (shapes);
    node.SG_PROPS.SG_SHAPE_MORPH_MODE = evenMorph;
}

constexpr EngineCommand table[]{
    row<InsertShape, insertShape>(),
    row<RemoveShape, removeShape>(),
    row<ReplaceShapes, replaceShapes>(),
    row<ReverseShapes, [] (SG& node, ReverseShapes&) { shapeList::reverse (node); }>(),
    row<ScaleShapes, [] (SG& node, ScaleShapes& m) { shapeList::scale (node, m.amount, m.centre); }>(),
    row<StepTemplate, [] (SG& node, StepTemplate& m) { startWith (node, shapeList::waveMorph (m.number)); }>(),
    row<CurveTemplate, [] (SG& node, CurveTemplate& m) { startWith (node, shapeList::timeMorph (m.number)); }>(),
};
} // namespace

std::span<const EngineCommand> morphMenuCommands() { return table; }
