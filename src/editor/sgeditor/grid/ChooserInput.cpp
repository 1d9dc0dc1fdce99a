/*
 * Turns mouse and wheel input on the hive of cells into requests to the node. Pointing asks for
 * previews, which are thinned out; a click picks a cell, adds a shape or steps back, depending on
 * level, button and modifier keys. Input is ignored until the grid is made and while the hive is
 * on its way. The chosen cells are read back from the node's side, not set here.
 */
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD_SCREEN.h"

namespace field = grid::field;

namespace
{
constexpr float previewPeriodSeconds = 0.093f;
// Going round in steps without a common factor meets every place before one repeats: steps of 3
// among 10 give 0, 3, 6, 9, 2, 5, 8, 1, 4, 7.
constexpr int farHives = 1413; // one move of the wheel; shares no factor with the number of hives
} // namespace

bool PAXE_SG_EDITOR_MESHMOD_SCREEN::isPlain (const juce::ModifierKeys& keys)
{
    return ! (keys.isShiftDown() || keys.isCtrlDown() || keys.isAltDown() || keys.isCommandDown());
}

// The hive knows its cells by their index within it; the base of the hive on show makes that a
// number in the whole level. -1 means no cell.
int PAXE_SG_EDITOR_MESHMOD_SCREEN::cellAt (juce::Point<float> p) const
{
    const auto index = hive.cellAt (p - hive.getPosition().toFloat());
    return index < 0 ? -1 : grid::hiveBase (cellOf (level())) + index;
}

//======================================================================================================================

void PAXE_SG_EDITOR_MESHMOD_SCREEN::mouseMove (const juce::MouseEvent& e)
{
    modifierKeysChanged (e.mods); // a key let go elsewhere was not told
    hand = e.position;
    pointAt (hand);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::pointAt (juce::Point<float> place)
{
    if (! node.isGridMade() || hive.isOnItsWay())
        return;

    const auto cell = cellAt (place);
    // Index 0 stands for no cell as well as for the first one, so both lead back to the level's
    // chosen cell.
    const auto index = cell < 0 ? 0 : grid::indexOf (cell);
    // Moves within one cell end here and ask for no new preview.
    if (index == hive.pointedCell())
        return;

    const auto titleBefore = title();
    hive.point (index);
    if (title() != titleBefore) // it names the category
        repaint (0, 0, getWidth(), hive.getY());
    if (notes()[field::level] >= 3)
        return;
    preview (index > 0 ? cell : cellOf (level()), index > 0);
    if (index > 0)
        hive.visit (index, false);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::mouseExit (const juce::MouseEvent& e)
{
    // Leaving is treated as a move to a place outside, so the preview can return to the chosen
    // cell.
    mouseMove (e.withNewPosition (juce::Point<int> (-1, -1)));
}

/** At most one each period, and always the last one. */
void PAXE_SG_EDITOR_MESHMOD_SCREEN::preview (int cell, bool isPointedAt)
{
    // Replaces a preview still waiting; during the pause just the newest is kept.
    pendingPreview = { .level = level(), .cell = cell, .isPointedAt = isPointedAt };
    if (previewPause <= 0.0f)
        sendPreview();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::sendPreview()
{
    const auto wanted = std::exchange (pendingPreview, std::nullopt);
    // A cell number belongs to its level, so a preview that waited through a change of level is
    // dropped.
    if (! wanted || wanted->level != level())
        return;
    node.ask (*wanted);
    previewPause = previewPeriodSeconds;
    animation.start();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::mouseDown (const juce::MouseEvent& e)
{
    // A second press is no choice, nor is one that can't have seen the cells.
    constexpr float covered = 0.25f;
    if (! node.isGridMade() || hive.isOnItsWay() || splash > covered || e.getNumberOfClicks() > 1)
        return;

    const auto cell = cellAt (e.position);
    const auto isRight = e.mods.isRightButtonDown();

    // Comes before the test for a cell, so a right click beside the cells works too and previews
    // the chosen cell of level 0.
    if (isRight && notes()[field::level] <= 0)
    {
        node.ask (gridMessage::GridRate{});
        return preview (cell < 0 ? cellOf (0) : cell, true);
    }
    if (cell < 0)
        return;

    const auto index = grid::indexOf (cell);
    hive.visit (index, true);
    // A preview still waiting would otherwise go out after the pick.
    pendingPreview.reset(); // the click says what is played

    if (isPlain (e.mods) && (notes()[field::level] == 1 || notes()[field::level] == 2))
    {
        if (node.count() > (int) SG::maxShapes)
            return refuse();
        if (e.mods.isLeftButtonDown())
        {
            node.ask (gridMessage::AddGridShape{ .level = level(), .cell = cell });
            return hive.sendOff (index);
        }
        if (! isRight)
            return;
        // At level 1 a plain right click goes on to the pick below; at level 2 it steps back
        // instead.
        if (level() == 2)
            return node.ask (gridMessage::GridBack{});
    }

    // Another cell here opens another hive below, to which the visits noted there don't belong.
    if (level() < 2 && cell != cellOf (level()))
        hive.forgetVisits (level() + 1);
    node.ask (gridMessage::PickCell{ .level = level(), .cell = cell });
    // Level 2 is the deepest, so a pick there also ends the choice; the keys held go along for the
    // points.
    if (level() == 2)
        leave (false, e.mods);
}

/** Shift and Alt say what happens to the points of the shapes found. */
void PAXE_SG_EDITOR_MESHMOD_SCREEN::leave (bool isCancelled, const juce::ModifierKeys& keys)
{
    using gridMessage::GridMode;
    using Points = GridPoints;
    // Shift wins if Alt is held too.
    node.ask (GridMode{ .to = isCancelled ? GridMode::To::cancelled : GridMode::To::done,
                        .points = keys.isShiftDown() ? Points::leave
                                  : keys.isAltDown() ? Points::alignAll
                                                     : Points::alignNeighbours });
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& details)
{
    if (! node.isGridMade() || hive.isOnItsWay() || notes()[field::level] >= 3)
        return;

    // The sum rests at 0.5 and must leave 0 to 1 to count. With deltas of 0.125 the fourth reaches
    // 1.0 and the fifth makes the step. A single large delta still makes one step.
    wheel += details.isReversed ? -details.deltaY : details.deltaY;
    if (wheel >= 0.0f && wheel <= 1.0f)
        return;
    const auto step = e.mods.isShiftDown() ? 1 : farHives;
    node.ask (gridMessage::HiveStep{ .level = level(), .hives = wheel > 1.0f ? -step : step });
    wheel = 0.5f;
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::modifierKeysChanged (const juce::ModifierKeys& keys)
{
    if (std::exchange (modifierHeld, ! isPlain (keys)) != modifierHeld)
        repaint();
}

//======================================================================================================================

void PAXE_SG_EDITOR_MESHMOD_SCREEN::refuse()
{
    // Stands in place of the request: callers return straight after it and ask the node for
    // nothing.
    notice = juce::translate ("ALL SLOTS UTILIZED");
    noticeFade = 1.0f;
    animation.start();
    frame.refuseShape();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::MSH_Recall (bool useRecallPoint)
{
    const auto isAdding = juce::ModifierKeys::currentModifiers.isShiftDown();
    if (isAdding && node.count() >= (int) SG::maxShapes)
        return refuse();

    // Level -1 tells that nothing has been chosen yet: still at the top, with the first cell.
    const auto isChosen = notes()[field::level] > 0 || grid::indexOf (cellOf (0)) != 0;
    const GridRequest now{ cellOf (0), cellOf (1), cellOf (2), isChosen ? level() : -1 };
    hive.forgetVisits (0);
    // A copy, as the recall point is cleared at the end. Its level is capped at 2, the last one
    // that has a cell.
    auto cells = useRecallPoint ? recallPoint : now;
    cells.level = juce::jmin (cells.level, 2);
    node.ask (gridMessage::RecallCells{ .cells = cells, .keepsShapes = isAdding });
    setRecallPoint ({});
}
