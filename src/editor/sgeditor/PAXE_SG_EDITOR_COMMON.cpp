/*
 * Decides which parts are seen and passes the engine's messages on to them. A message first goes
 * to the node's copy, which may leave it out; only when it is taken do the parts hear of it and
 * read the rest from the node. In the other direction, parts call the frame, which changes the
 * node, posts to the engine and tells whoever shows the change. The two flags for the library and
 * for pending drawing tie this together: resized() turns the first into visibility, the timer
 * turns the second into a request.
 */
#include "editor/sgeditor/PAXE_SG_EDITOR_COMMON.h"

#include "chain/ViewMessages.h"
#include "editor/widgets/Look.h"
#include "tables/Preferences.h"

namespace
{
constexpr int restMs = 300; // after this long the engine takes over what was drawn
} // namespace

PAXE_SG_EDITOR_COMMON::PAXE_SG_EDITOR_COMMON()
{
    setOpaque (true);
    addAndMakeVisible (curve);
    addAndMakeVisible (panel);
    // The chooser and the library start hidden; resized() decides when they are seen.
    addChildComponent (chooser);
    // The panel becomes the parent of the grid's controls, while the frame goes on owning them.
    panel.setGridPanel (gridPanel);
    addChildComponent (library);
    startTimer (restMs);
}

PAXE_SG_EDITOR_COMMON::~PAXE_SG_EDITOR_COMMON()
{
    // No tick may come in while the parts are taken down. The gesture ends here because the curve
    // and the node still exist in the destructor's body.
    stopTimer();
    curve.endGesture(); // what was drawn so far is a step of its own
}

void PAXE_SG_EDITOR_COMMON::paint (juce::Graphics& g) { g.fillAll (juce::Colour (look::ground)); }

// Also called without a change of size, whenever the library, the node or its selected shape may
// have changed what is seen.
void PAXE_SG_EDITOR_COMMON::resized()
{
    auto area = getLocalBounds();
    library.setBounds (area);
    library.setVisible (is_showing_load);
    // What the curve takes is cut off the area, and the panel gets the rest: with a split of 0.75
    // and a width of 1000, that is 750 and 250.
    curve.setBounds (area.removeFromLeft (juce::roundToInt (node.split * (float) area.getWidth())));
    panel.setBounds (area);
    chooser.setBounds (curve.getBounds());
    chooser.setVisible (! is_showing_load && node.isGridMade());
    curve.setVisible (! is_showing_load && ! node.isGridMade());
    // Turns a height in the grid panel into one in the chooser, though they have different
    // parents. This needs the bounds of both, so it has to come after the chooser and the panel,
    // which lays out the grid panel, are placed.
    const auto height = [this] (float inPanel)
    { return (float) chooser.getLocalPoint (&gridPanel, juce::Point<float> (0.0f, inPanel)).y; };
    chooser.setLinks (
        { height (gridPanel.rowCentre (0)), height (gridPanel.rowCentre (1)), height (gridPanel.rowCentre (2)) },
        height (gridPanel.curveCentre()));
    panel.setVisible (! is_showing_load);
}

void PAXE_SG_EDITOR_COMMON::tellParts (void (ShapeEditorPart::*news)())
{
    for (auto* part : parts)
        (part->*news)();
}

//======================================================================================================================
// The engine's messages

bool PAXE_SG_EDITOR_COMMON::execute (COMMAND_POST& message)
{
    using namespace shapeMessage;

    if (auto* opened = contentOf<NodeOpened> (message))
    {
        const auto news = node.take (*opened, curve.isHeld());
        if (news == EditedNode::News::opened)
        {
            // Drawing that was still to be reported belonged to the node before; left set, the
            // flag would make the timer ask for a shape of the new one.
            is_showing_load = false;
            shape_changed = false;
            tellParts (&ShapeEditorPart::nodeOpened);
        }
        if (news != EditedNode::News::nothing)
        {
            // After an opening the parts hear both calls in this order: first they forget the old
            // node, then they show the new one.
            tellParts (&ShapeEditorPart::nodeChanged);
            // The split and whether the grid made the selected shape may be different now.
            resized();
        }
        // Handled even when the node left the answer out: it is about this editor and nobody
        // else's.
        return true;
    }
    if (auto* changed = contentOf<ShapeChanged> (message))
    {
        if (node.take (*changed))
            tellParts (&ShapeEditorPart::nodeChanged);
        return true;
    }
    if (const auto* moved = contentOf<MorphMoved> (message))
    {
        if (node.take (*moved, curve.isHeld()))
            tellParts (&ShapeEditorPart::morphMoved);
        return true;
    }
    if (const auto* preview = contentOf<MorphPreview> (message))
    {
        curve.showPreview (preview->isMix ? std::optional (preview->mix) : std::nullopt);
        return true;
    }
    if (const auto* values = contentOf<NodeValues> (message))
    {
        for (auto* part : parts)
            part->valuesArrived (*values);
        return true;
    }
    if (const auto* flash = contentOf<ShapeFlash> (message))
    {
        panel.flashShape (flash->shape);
        return true;
    }
    if (const auto* label = contentOf<InfoLabel> (message))
    {
        panel.showValue (label->text);
        return true;
    }
    if (const auto* recall = contentOf<gridMessage::RecallPoint> (message))
    {
        chooser.setRecallPoint (recall->cells);
        return true;
    }
    if (contentOf<gridMessage::GridFull> (message) != nullptr)
    {
        refuseShape();
        return true;
    }
    if (const auto* rate = contentOf<gridMessage::RateNotice> (message))
    {
        chooser.showRate (*rate);
        return true;
    }
    // Without the mark in the label the scale is passed by, and the message falls through to the
    // end.
    if (const auto* scale = contentOf<viewMessage::Scale> (message);
        scale != nullptr && node.isOpen() && node.hasMark ("SNAP:"))
    {
        node.scale = scale->notes;
        node.rootNote = scale->rootNote;
        curve.nodeChanged();
        return false; // the main view shows it too
    }
    // Records with an element index of 0 or more are not for the curve and go back to the caller.
    if (const auto* record = contentOf<VISUALIZER_for_WTS_Structure> (message);
        record != nullptr && node.isOpen() && record->area.element_index < 0)
    {
        curve.addSound (*record);
        return true;
    }
    if (const auto* range = contentOf<CurveRange> (message))
    {
        curve.showRange (range->visible);
        return true;
    }
    return false;
}

void PAXE_SG_EDITOR_COMMON::timerCallback()
{
    // While a hand draws nothing is asked for; the flags stay set and a later tick finds them.
    if (! isVisible() || ! node.isOpen() || curve.isHeld())
        return;
    // One request per tick, and what was drawn goes first. If the node is behind as well, its turn
    // comes a tick later, after another 300 ms.
    if (std::exchange (shape_changed, false))
        node.ask (shapeMessage::ResendShape{ .shape = node.selected() });
    else if (node.isBehind())
        node.askAgain();
}

void PAXE_SG_EDITOR_COMMON::setPreference (int index, bool value)
{
    curve.setPreference (index, value);
    panel.setPreference (index, value);
    if (index == preference::escapeClosesEditor)
        escape_key.setOn (value);
}

void PAXE_SG_EDITOR_COMMON::leave()
{
    // Runs the tick early, so that a pending request still goes out. After close() the node has no
    // address and the tick would return at once.
    timerCallback();
    is_showing_load = false;
    node.close();
    tellParts (&ShapeEditorPart::nodeOpened);
}

//======================================================================================================================
// What the parts ask for

void PAXE_SG_EDITOR_COMMON::closeEditor()
{
    // With the library open, the first call only closes that and the next one closes the editor.
    // The Escape key takes this way too.
    if (is_showing_load)
        closeLibrary();
    else if (onClose != nullptr)
        onClose();
}

void PAXE_SG_EDITOR_COMMON::switchNode()
{
    if (onSwitch != nullptr)
        onSwitch();
}

void PAXE_SG_EDITOR_COMMON::openLibrary()
{
    is_showing_load = true;
    resized();
}

void PAXE_SG_EDITOR_COMMON::closeLibrary()
{
    is_showing_load = false;
    resized();
}

void PAXE_SG_EDITOR_COMMON::chooseTool (ShapeTool tool, bool isHeld)
{
    curve.setTool (tool);
    panel.showTool (tool);
    // A tool held by a key is shown, but neither kept in the node nor sent, so the saved one can
    // come back.
    if (isHeld)
        return;
    node.sg.SG_PROPS.SG_PENCIL_MODE = (int) tool;
    node.send (shapeMessage::SetPencilMode{ .value = (int) tool });
}

void PAXE_SG_EDITOR_COMMON::holdSnap (bool isHeld) { curve.holdSnap (isHeld); }

void PAXE_SG_EDITOR_COMMON::nodeEdited()
{
    // The step is closed before the parts are told, so they find the history up to date.
    node.endStep();
    tellParts (&ShapeEditorPart::nodeChanged);
}

void PAXE_SG_EDITOR_COMMON::shapeEdited()
{
    // Each edit is sent at once, but the resend waits for the timer: many moves of one stroke end
    // in a single request after the hand lets go.
    node.sendSelected();
    shape_changed = true;
    panel.nodeChanged();
}

void PAXE_SG_EDITOR_COMMON::openGrid (bool keepsShapes)
{
    using gridMessage::GridMode;
    // A full node is refused here without asking the engine. If the shapes are not to be kept,
    // their number doesn't matter.
    if (keepsShapes && node.count() >= (int) SG::maxShapes)
        return refuseShape();
    node.ask (GridMode{ .to = keepsShapes ? GridMode::To::openBeside : GridMode::To::open });
}

void PAXE_SG_EDITOR_COMMON::recallGrid() { chooser.MSH_Recall (false); }

void PAXE_SG_EDITOR_COMMON::refuseShape()
{
    panel.flashAll (juce::Colours::mediumvioletred);
    // The curve is hidden while the library or the chooser is in front, and then only the panel
    // flashes.
    if (curve.isVisible())
        curve.flashCaption (juce::translate ("ALL SLOTS UTILIZED"));
}

void PAXE_SG_EDITOR_COMMON::showHelp (const juce::String& title, const juce::String& line)
{
    panel.showHelp (title, line);
}
