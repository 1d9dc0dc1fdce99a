/*
 * Carries out what the window asks of the grid, from opening it and choosing cells to changing the
 * rate and ending it. Each row of the table unwraps one kind of message and passes it through
 * onGrid, which looks up the node it is meant for, runs the handler and then has the curve
 * composed. The handlers work on the node's shapes through the one GridSession of the chain's open
 * node, and post to the window what it has to show.
 */
#include "chain/ViewMessages.h"
#include "modulation/GridMessages.h"
#include "modulation/GridRecorder.h"
#include "processor/EngineCommands.h"
#include "processor/PluginProcessor.h"
#include "tables/UserFolders.h"

// What the views of the grid ask for. Allowed to allocate: the user's hand is behind each message.

namespace
{
using namespace gridMessage;
using Ending = GridSession::Ending;
namespace field = grid::field;

/** Runs a change of the open node, unless it was meant for the sound before, and has composed what it asks for. */
template <typename T, void (*change) (PAXEAudioProcessor&, SG&, T&)>
void onGrid (PAXEAudioProcessor& processor, T& message)
{
    if (auto* node = processor.chain.openedNode (message.target))
    {
        change (processor, *node, message);
        processor.gridCurves.MSH_Create_and_send_curve();
    }
}

GridSession& sessionOf (PAXEAudioProcessor& processor) { return processor.chain.openNode.grid; }

/** Someone may learn from it later, unless a file of this name says that nobody shall. */
void record (PAXEAudioProcessor& processor, const SG& node, int cell)
{
    // The choice is built from the last shape, so there must be one.
    if (node.SG_LFO_SHAPE.empty() || ! sessionOf (processor).isOpen())
        return;
    // The choice is made now, on the engine's thread, since the callers change the shapes right
    // after this. The look for the file and the writing are left to the worker.
    processor.files.run (
        [choice = GridChoice (node.SG_LFO_SHAPE.back(), cell)]
        {
            if (! userFolders::_get_path_QOLT_SHAPES_MESHMOD().getChildFile ("DEEPLEARN.txt").existsAsFile())
                MSH_Add_DEEP_LEARN (userFolders::_get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN_TRAINING_DATA(), choice);
            // Nothing is left to do on the engine's thread, but run() needs a function to call
            // there.
            return [] (PAXEAudioProcessor&) {};
        });
}

//======================================================================================================================
// Rate

/** The 25 steps of the knob that sets the rate of a shape, or null. */
PAXE_HOST_PARAM* rateKnobOf (Engine_FX_Chain& chain, const SG& node)
{
    constexpr int steps = 25;
    const auto& props = node.SG_PROPS;
    if ((props.SG_SYNC != 2 && props.SG_SYNC != 3) || props.SGC_P[sgc::rate] == -1)
        return nullptr;

    const auto label = juce::String::fromUTF8 (props.SG_FINAL_LABEL.c_str());
    // The number after the mark names the control: a label that ends in ":MORPHMENUDST3" leads to
    // "LFORATE3". Without the mark, or without digits after it, the number is 0 and there is no
    // knob.
    const auto number = label.fromFirstOccurrenceOf (":MORPHMENUDST", false, false).getIntValue();
    const auto* rate = number > 0 ? chain.Get_SG_containing ("LFORATE" + juce::String (number)) : nullptr;
    const auto found = std::ranges::find_if (chain.host_params, [rate] (const auto& p)
                                             { return p->control == rate && p->choice_count == steps; });
    // `rate` is tested as well, because a null one could match a parameter that has no control.
    return rate != nullptr && found != chain.host_params.end() ? found->get() : nullptr;
}

struct RateStep
{
    int choice, next; // of the knob
    RateNotice notice;
    int repeats; // the composer shows less of the curve, so that its pulses keep their pace
};
// The choices form a ring, 7 to 10 to 12 and back to 7. The `repeats` of a row belong to its
// `next`, so the 0 in the last row goes with choice 7.
constexpr std::array<RateStep, 3> rateSteps{ { { 7, 10, { 1 }, 1 }, { 10, 12, { 2 }, 2 }, { 12, 7, { 16 }, 0 } } };

// With a knob at choice 7 this moves it to 10, posts notice 1 and sets repeats to 1. From a choice
// outside the ring, say 3, it goes to 7, posts the notice of the last row and leaves the repeats
// as they were.
void stepRate (PAXEAudioProcessor& processor, SG& node, GridRate&)
{
    auto& chain = processor.chain;
    if (! sessionOf (processor).isOpen() || node.SG_LFO_SHAPE.empty())
        return;
    auto repeats = node.SG_LFO_SHAPE.back().eS[field::repeats];

    auto* knob = rateKnobOf (chain, node);
    if (knob == nullptr)
    {
        // Without a knob only the repeats go round: 0, 1, 2 and back to 0. A value outside that
        // range becomes 0 too.
        repeats = juce::isPositiveAndBelow (repeats, 2) ? repeats + 1 : 0;
        chain.post (named (RateNotice{ repeats }));
        return sessionOf (processor).setRepeats (node.SG_LFO_SHAPE, repeats);
    }

    const auto step = std::ranges::find (rateSteps, knob->choice_param->getIndex(), &RateStep::choice);
    const auto isKnown = step != rateSteps.end();
    const auto choice = isKnown ? step->next : rateSteps.front().choice;
    auto& history = processor.parameterHistory; // CANCEL brings the shapes back, and UNDO the rate
    // The value is stored before moveTo() replaces it, or UNDO would have nothing to go back to.
    history.AddPrevValue ({ knob->control->SG_PROPS.masterIndex, knob->param->getValue() });
    chain.post (named (viewMessage::UndoState{ .undos = history.undoCount(), .redos = history.redoCount() }));
    // The knob takes a value from 0 to 1: choice 10 of 25 is 10 / 24, about 0.417.
    knob->moveTo (static_cast<float> (choice) / static_cast<float> (knob->choice_count - 1));
    processor.presetIsEdited();
    chain.post (named (isKnown ? step->notice : rateSteps.back().notice));
    sessionOf (processor).setRepeats (node.SG_LFO_SHAPE, isKnown ? step->repeats : repeats);
}

/** A fast rate was chosen here before: the curve goes with it. */
void adaptToRate (PAXEAudioProcessor& processor, SG& node)
{
    const auto* knob = rateKnobOf (processor.chain, node);
    if (knob == nullptr)
        return;
    // Looks for the row that leads to the present choice: 10 gives 1 repeat and 12 gives 2. The
    // row that leads to 7 has no repeats and is passed over, so the shapes stay as they are.
    for (const auto& step : rateSteps)
        if (step.repeats > 0 && step.next == knob->choice_param->getIndex())
        {
            sessionOf (processor).setRepeats (node.SG_LFO_SHAPE, step.repeats);
            processor.chain.post (named (step.notice));
        }
}

//======================================================================================================================

void open (PAXEAudioProcessor& processor, SG& node, bool keepsShapes)
{
    // A grid that is open already is left alone, and `keepsShapes` then has no effect.
    if (sessionOf (processor).isOpen())
        return;
    // The tempo is cut to a whole number, not rounded: 127.9 becomes 127.
    processor.chain.MSH_Activate (keepsShapes, juce::roundToInt (std::floor (processor.getBpm())));
    adaptToRate (processor, node);
}

void setGridMode (PAXEAudioProcessor& processor, SG& node, GridMode& m)
{
    if (m.to == GridMode::To::open || m.to == GridMode::To::openBeside)
        return open (processor, node, m.to == GridMode::To::openBeside);
    // Whatever is neither an opening nor a cancel ends the grid as done.
    const auto isCancelled = m.to == GridMode::To::cancelled;
    processor.gridCurves.endGrid (isCancelled ? Ending::cancelled : Ending::done, m.points);
}

void pickCell (PAXEAudioProcessor& processor, SG& node, PickCell& m)
{
    // Before pick(), so that the choice is recorded with the shapes it was made from.
    if (m.level == 2)
        record (processor, node, m.cell);
    sessionOf (processor).pick (node.SG_LFO_SHAPE, m.cell, m.level == 0);
    processor.markProjectChanged(); // it may have been saved with the grid open
    processor.chain.shapesChanged (node);
    processor.chain.GUI_Update_ALL_Editor();
}

void addGridShape (PAXEAudioProcessor& processor, SG& node, AddGridShape& m)
{
    record (processor, node, m.cell);
    const auto hasRoom = sessionOf (processor).add (node.SG_LFO_SHAPE, m.level, m.cell);
    processor.markProjectChanged();
    // Composed here already, because endGrid() below may come before onGrid gets to it.
    processor.gridCurves.MSH_Create_and_send_curve();
    // A full grid ends by itself, with what it holds kept as done, and the window is told.
    if (! hasRoom)
    {
        processor.gridCurves.endGrid (Ending::done);
        return processor.chain.post (named (GridFull{}));
    }
    processor.chain.shapesChanged (node);
    processor.chain.GUI_Update_ALL_Editor();
}

/** The shape just added has arrived at the others, on the screen. */
void flashAdded (PAXEAudioProcessor& processor, SG& node, FlashAdded&)
{
    // The added shape is the last but one: with 4 shapes it is index 2. The size is made an int
    // first, so that a single shape gives -1 and not a huge unsigned number.
    const auto added = static_cast<int> (node.SG_LFO_SHAPE.size()) - 2;
    if (sessionOf (processor).isOpen() && added >= 0)
        processor.chain.post (named (shapeMessage::ShapeFlash{ added }));
}

// Only a preview: the project isn't marked as changed, and onGrid composes the curve to be heard.
void hoverCell (PAXEAudioProcessor& processor, SG& node, HoverCell& m)
{
    sessionOf (processor).preview (node.SG_LFO_SHAPE, m.level, m.cell, m.isPointedAt);
}

void goBack (PAXEAudioProcessor& processor, SG& node, GridBack&)
{
    sessionOf (processor).goBack (node.SG_LFO_SHAPE);
    processor.chain.GUI_Update_ALL_Editor();
}

void stepHive (PAXEAudioProcessor& processor, SG& node, HiveStep& m)
{
    sessionOf (processor).stepHive (node.SG_LFO_SHAPE, m.level, m.hives);
    processor.chain.GUI_Update_ALL_Editor();
}

void recallCells (PAXEAudioProcessor& processor, SG& node, RecallCells& m)
{
    // Opens the grid if need be; the cells are set in either case.
    open (processor, node, m.keepsShapes);
    sessionOf (processor).setCells (node.SG_LFO_SHAPE, m.cells);
    processor.chain.GUI_Update_ALL_Editor();
}

// A new message needs its row here: the engine finds handlers by id and skips an id without one.
constexpr EngineCommand table[]{
    commandRow<GridMode, onGrid<GridMode, setGridMode>>(),
    commandRow<PickCell, onGrid<PickCell, pickCell>>(),
    commandRow<AddGridShape, onGrid<AddGridShape, addGridShape>>(),
    commandRow<FlashAdded, onGrid<FlashAdded, flashAdded>>(),
    commandRow<HoverCell, onGrid<HoverCell, hoverCell>>(),
    commandRow<GridBack, onGrid<GridBack, goBack>>(),
    commandRow<HiveStep, onGrid<HiveStep, stepHive>>(),
    commandRow<RecallCells, onGrid<RecallCells, recallCells>>(),
    commandRow<GridRate, onGrid<GridRate, stepRate>>(),
};
} // namespace

// The table is a compile-time constant, so EngineCommands.cpp can copy it while static objects are
// still being set up, in whatever order that happens.
std::span<const EngineCommand> gridCommands() { return table; }
