/*
 * Shows the three levels of choice that lead to a grid-made shape, one row for each, above a
 * drawing of the curve and a line that follows the incoming value. The state is read from the
 * node's selected shape; the panel keeps only what it last showed, to tell what has to be painted
 * again. A mouse press is turned by placeAt() into a row and a spot, and mouseDown() sends the
 * node a message instead of changing anything here. nodeChanged() then compares the new state with
 * the old and repaints.
 */
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD.h"

#include "editor/ShapeDrawing.h"
#include "editor/sgeditor/grid/GridArt.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "modulation/GridMessages.h"

namespace field = grid::field;

namespace
{
constexpr int rows = 3;
constexpr float rowGap = 0.07f;     // of a row's height
constexpr float titleShare = 0.06f; // of the panel's height
constexpr float rowsShare = 0.65f;

// Icons are taken to fill a square of 24 units with its middle at 12, 12. The smaller side of the
// box decides the scale, so a box of 36 by 48 gives 1.5 and the icon isn't distorted.
void drawIcon (juce::Graphics& g, const Icon& icon, juce::Rectangle<float> box, juce::Colour colour)
{
    const auto scale = juce::jmin (box.getWidth(), box.getHeight()) / 24.0f;
    const auto place = juce::AffineTransform::translation (-12.0f, -12.0f).scaled (scale).translated (box.getCentre());
    g.setColour (colour);
    icon.draw (g, place);
}
} // namespace

//======================================================================================================================

PAXE_SG_EDITOR_MESHMOD::PAXE_SG_EDITOR_MESHMOD (EditedNode& n)
    : node (n)
    , curve (n)
    , animation (
          [this] (float seconds)
          {
              // This only marks the panel; the painting comes later and sees the value that the
              // next line sets.
              repaint();
              return follow (reached, true, 4.17f, seconds);
          })
{
    addAndMakeVisible (curve);
    // Added after the curve, so that it lies above it.
    addAndMakeVisible (playLine);
    playLine.setInterceptsMouseClicks (false, false);
}

// The number of levels already chosen, and so also the row whose turn it is. 3 means that all are
// chosen: no row has that number, so whoever uses the level as a row has to limit it first.
int PAXE_SG_EDITOR_MESHMOD::level() const { return juce::jlimit (0, rows, node.selectedShape().eS[field::level]); }

void PAXE_SG_EDITOR_MESHMOD::nodeChanged()
{
    if (! node.isGridMade())
        return;
    // Each of the three comparisons stores its new value at once and on its own line, so that a
    // short-circuit in the condition below can't leave one of them out of date.
    const auto isNewLevel = std::exchange (shownLevel, level()) != level();
    if (isNewLevel)
    {
        // Starts the fade in of the row that has just been reached, and of the hint below it.
        reached = 0.0f;
        animation.start();
    }
    // The curve paints from a buffer, so it has to be told even when its bounds and the rows stay
    // as they are.
    curve.repaint();

    // Of a cell that is only listened to, one row tells.
    const std::array cells{ cellOf (0), cellOf (1), cellOf (2) };
    const auto isNewCell = std::exchange (shownCells, cells) != cells;
    const auto isNewAccent = std::exchange (shownAccent, node.accent()) != node.accent();
    if (isNewLevel || isNewCell || isNewAccent)
        repaint();
    else if (level() < rows)
        repaint (rowBox (level()).getSmallestIntegerContainer());
}

void PAXE_SG_EDITOR_MESHMOD::valuesArrived (const shapeMessage::NodeValues& values)
{
    // Values of other nodes are passed over.
    if (node.isGridMade() && values.node == node.sg.address())
    {
        const auto area = curve.canvas();
        const auto width = juce::jmax (1, juce::roundToInt (0.5f * curve.curveLine()));
        // The canvas is in the curve's own coordinates, but the line is its sibling, so the
        // curve's position is added at the end. The line is half as wide as the curve's stroke,
        // and at least one pixel.
        playLine.setBounds (area.area.getSmallestIntegerContainer()
                                .withX (juce::roundToInt (area.pixelX (clampUnit (values.in))))
                                .withWidth (width)
                                .translated (0, curve.getY())
                                .translated (curve.getX(), 0));
    }
}

//======================================================================================================================

PAXE_SG_EDITOR_MESHMOD::Curve::Curve (EditedNode& n)
    : node (n)
{
    setInterceptsMouseClicks (false, false);
    // paint() runs again only after a repaint() or a change of size; a move of the line is served
    // from the buffer.
    setBufferedToImage (true);
    setOpaque (true); // the panel needn't be drawn again below the moving line
}

// The drawing area inside the field's margins. The curve and the line both take it from here,
// which keeps the line in step with the curve.
ShapeArea PAXE_SG_EDITOR_MESHMOD::Curve::canvas() const
{
    return { getLocalBounds().toFloat().reduced (0.035f * (float) getWidth(), 0.07f * (float) getHeight()) };
}

void PAXE_SG_EDITOR_MESHMOD::Curve::paint (juce::Graphics& g)
{
    constexpr int steps = 8;
    const auto accent = node.accent();
    const auto area = canvas();
    // An opaque component has to fill its corners too, which the rounded field leaves free.
    g.fillAll (juce::Colour (look::panel));
    g.setColour (juce::Colour (0xff08090b));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), look::fieldCorner);
    drawShapeGrid (g, area, steps, 0, juce::Colours::white.withAlpha (0.1f), 0.8f);
    drawShape (g, node.selectedShape(), area, { accent, accent.withAlpha (0.36f), accent.withAlpha (0.06f) },
               curveLine());
}

float PAXE_SG_EDITOR_MESHMOD::Curve::curveLine() const { return juce::jmax (1.2f, 0.013f * (float) getWidth()); }

void PAXE_SG_EDITOR_MESHMOD::PlayLine::paint (juce::Graphics& g) { g.fillAll (juce::Colours::white); }

void PAXE_SG_EDITOR_MESHMOD::resized()
{
    auto area = getLocalBounds();
    // The curve gets what title and rows leave, less a small gap: 0.278 of the height, or 139 of
    // 500. The rows are no components; rowBox() gives their places for painting and for the mouse.
    curve.setBounds (
        area.removeFromBottom (juce::roundToInt ((1.0f - titleShare - rowsShare - 0.012f) * (float) getHeight())));
}

//======================================================================================================================

juce::Rectangle<float> PAXE_SG_EDITOR_MESHMOD::rowBox (int row) const
{
    // A row's share includes the gap below it. At a height of 600 the shares are 130 each,
    // beginning at 36, and a box is 120.9 high.
    const auto height = rowsShare * (float) getHeight() / (float) rows;
    return { 0.0f, titleShare * (float) getHeight() + (float) row * height, (float) getWidth(),
             height * (1.0f - rowGap) };
}

// The upper half of a square-sided strip at the right end of the row; stepBox() is the lower half,
// right below it.
juce::Rectangle<float> PAXE_SG_EDITOR_MESHMOD::backBox (int row) const
{
    const auto box = rowBox (row);
    return juce::Rectangle<float> (0.5f * box.getHeight(), 0.5f * box.getHeight())
        .withPosition (box.getRight() - 0.5f * box.getHeight(), box.getY());
}

juce::Rectangle<float> PAXE_SG_EDITOR_MESHMOD::stepBox (int row) const
{
    return backBox (row).translated (0.0f, 0.5f * rowBox (row).getHeight());
}

// The lowest fifth of the row over its whole width. It overlaps the step's box at the right, where
// placeAt() gives the step precedence.
juce::Rectangle<float> PAXE_SG_EDITOR_MESHMOD::hiveBox (int row) const
{
    const auto box = rowBox (row);
    return box.withTop (box.getBottom() - 0.2f * box.getHeight());
}

// The boxes at the right are tested before the cell and the rest of the row. A point in the gap
// between two rows, or outside them all, gives a default Place.
PAXE_SG_EDITOR_MESHMOD::Place PAXE_SG_EDITOR_MESHMOD::placeAt (juce::Point<float> p) const
{
    for (int row = 0; row < rows; ++row)
    {
        const auto box = rowBox (row);
        if (! box.contains (p))
            continue;
        if (backBox (row).contains (p))
            return { row, Spot::back };
        if (stepBox (row).contains (p))
            return { row, Spot::step };
        // The cell is taken as a circle a little larger than the hexagon that is drawn, 0.35
        // against 0.3 of the height.
        return { row, box.getCentre().getDistanceFrom (p) < 0.35f * box.getHeight() ? Spot::cell : Spot::row };
    }
    return {};
}

//======================================================================================================================

void PAXE_SG_EDITOR_MESHMOD::paint (juce::Graphics& g)
{
    if (! node.isGridMade())
        return;

    g.setFont (uiFont (juce::jmax (look::smallestTextHeight, 0.032f * (float) getHeight())));
    g.setColour (gridArt::gold);
    g.drawText (juce::translate ("MESHMOD SESSION"),
                getLocalBounds().toFloat().withHeight (0.045f * (float) getHeight()), juce::Justification::centredLeft,
                false);
    // The rows already chosen and the one whose turn it is: one row at level 0, two at level 1,
    // three from level 2 on.
    const auto reachedRows = juce::jmin (level() + 1, rows);
    for (int row = 0; row < reachedRows; ++row)
        paintRow (g, row);
    if (reachedRows == rows)
        return;

    // The place of the levels to come says how to go on.
    const auto rest = rowBox (reachedRows).withBottom (rowBox (rows - 1).getBottom());
    g.setColour (juce::Colour (look::field).withAlpha (0.6f));
    g.fillRoundedRectangle (rest, look::fieldCorner);
    const auto category = grid::categoryOf (cellOf (0));
    constexpr int stairs = 1, simpleSmooth = 3;
    // For these two categories the hint about relaxed and busy rows is left out.
    const auto hasBusyRows = category != stairs && category != simpleSmooth;
    const auto text = level() == 0   ? "RIGHT-CLICK\n\nTO\n\nADJUST RATE"
                      : level() == 1 ? (hasBusyRows ? "RELAXED on TOP\n-\nBUSY on BOTTOM" : "")
                                     : "";
    g.setColour (gridArt::gold.withAlpha (0.75f * reached));
    g.setFont (uiFont (juce::jmax (look::smallestTextHeight, 0.075f * (float) getWidth())));
    // Five lines are allowed because the longest hint has five, counting its blank ones.
    g.drawFittedText (juce::translate (text), rest.reduced (0.06f * (float) getWidth()).toNearestInt(),
                      juce::Justification::centred, 5, 0.7f);
}

void PAXE_SG_EDITOR_MESHMOD::paintRow (juce::Graphics& g, int row) const
{
    // Once all is chosen, the last row stands in as the current one, so that it still fades in.
    // isCurrent is then false for every row.
    const auto current = juce::jmin (level(), rows - 1);
    const auto isDone = row < level(), isCurrent = row == level();
    const auto box = rowBox (row);
    const auto height = box.getHeight();
    const auto colour = gridArt::levelColour (row, node.accent());
    // Rises from 0.3 to 1 with the animation; the rows above stay at full strength.
    const auto shown = row == current ? 0.3f + 0.7f * reached : 1.0f;

    g.setColour (juce::Colour (look::button));
    g.fillRoundedRectangle (box, look::fieldCorner);

    constexpr std::array names{ "LFO STYLE", "PATTERN", "ADVANCED" };
    const auto smallText = juce::jmax (look::smallestTextHeight, 0.135f * height);
    g.setFont (uiFont (smallText));
    g.setColour (juce::Colour (look::text).withAlpha (shown));
    g.drawText (juce::translate (names[(size_t) row]),
                box.reduced (0.1f * height, 0.07f * height).withHeight (1.2f * smallText),
                juce::Justification::centredLeft, false);

    // The cell answers the pointer only where a click would take it: mouseDown() has the same
    // limit on the level.
    const auto isPointed = isCurrent && pointed == Place{ row, Spot::cell } && level() < 2;
    const auto cell = gridArt::hexagon (box.getCentre(), height * (isPointed ? 0.32f : 0.3f));
    g.setColour (colour.withAlpha ((isDone ? 0.3f : 0.16f) * shown + (isPointed ? 0.2f : 0.0f)));
    g.fillPath (cell);
    g.setColour (colour.withAlpha (shown));
    g.strokePath (cell, juce::PathStrokeType (juce::jmax (1.0f, 0.016f * height)));

    // A cell that is only listened to shows in place of the one that was taken.
    const auto heard = isCurrent ? node.selectedShape().eS[field::shownIndex] : 0;
    // A heard index of 0 means that nothing is being listened to. The number shown is one higher
    // than the index, so index 41 reads #42; below the first row, index 0 reads THRU instead.
    const auto index = heard != 0 ? heard : grid::indexOf (cellOf (row));
    g.setColour (juce::Colours::white.withAlpha (heard != 0 ? 0.8f : shown));
    g.setFont (uiFont (0.18f * height));
    g.drawText (row > 0 && index == 0 ? juce::translate ("THRU") : "#" + juce::String (index + 1), box,
                juce::Justification::centred, false);

    // Cells are numbered through all hives, so the division gives the hive: cell 2 * cellsPerHive
    // + 5 lies in hive 2.
    const auto hive = juce::translate ("HIVE #") + juce::String (cellOf (row) / grid::cellsPerHive);
    // While shift is held, every row names its hive, and the current row's foot can be clicked to
    // set it. Otherwise only the first row has a foot, the name of its category.
    const auto foot = shiftHeld  ? hive
                      : row == 0 ? juce::translate (grid::categoryNames[(size_t) grid::categoryOf (index)].data())
                                 : juce::String();
    g.setColour (shiftHeld ? colour : gridArt::gold);
    g.setFont (uiFont (juce::jmax (look::smallestTextHeight, 0.125f * height)));
    g.drawText (foot, hiveBox (row), juce::Justification::centred, false);

    // Pointing at a lower row's way back dims what it would drop.
    if (isCurrent && pointed.spot == Spot::back && pointed.row >= 0 && pointed.row < row)
    {
        g.setColour (juce::Colour (look::panel).withAlpha (0.7f));
        g.fillRoundedRectangle (box, look::fieldCorner);
    }

    // Just the row under the pointer shows its icons.
    if (pointed.row != row)
        return;
    // The icon under the pointer is at full strength, the other one is dimmed.
    const auto strength = [this] (Spot spot) { return pointed.spot == spot ? 1.0f : 0.4f; };
    // The icons keep to the conditions of mouseDown(): there is a way back once something is
    // chosen, and a step for the current row alone. Rows above the current one show an arrow, the
    // others a cross.
    if (level() > 0)
        drawIcon (g, row < level() ? gridArt::up() : icons::close(), backBox (row).reduced (0.12f * height),
                  colour.withAlpha (strength (Spot::back)));
    if (isCurrent)
        drawIcon (g, icons::die(), stepBox (row).reduced (0.11f * height), colour.withAlpha (strength (Spot::step)));
}

//======================================================================================================================

void PAXE_SG_EDITOR_MESHMOD::mouseMove (const juce::MouseEvent& e)
{
    modifierKeysChanged (e.mods); // in a host the keyboard is not ours, and nobody tells of its keys
    const auto place = placeAt (e.position);
    // Compares places rather than points, so that moving about within one spot paints nothing.
    if (! (std::exchange (pointed, place) == place))
        repaint();
}

void PAXE_SG_EDITOR_MESHMOD::mouseExit (const juce::MouseEvent&)
{
    pointed = {};
    repaint();
}

void PAXE_SG_EDITOR_MESHMOD::modifierKeysChanged (const juce::ModifierKeys& keys)
{
    if (std::exchange (shiftHeld, keys.isShiftDown()) != shiftHeld)
        repaint();
}

// Back and step are dealt with before the test for the left button, because a right click on the
// step has a meaning of its own. After that test, only a left click on the current row counts.
void PAXE_SG_EDITOR_MESHMOD::mouseDown (const juce::MouseEvent& e)
{
    if (! node.isGridMade())
        return;

    const auto place = placeAt (e.position);
    const auto isCurrent = place.row == level(); // never once all is chosen

    if (place.spot == Spot::back)
    {
        // The message names no row: the way back of any row asks for the same thing.
        if (level() > 0)
            node.ask (gridMessage::GridBack{});
        return;
    }
    if (place.spot == Spot::step)
    {
        // A right click goes one hive down, any other button one up.
        if (isCurrent)
            node.ask (gridMessage::HiveStep{ .level = level(), .hives = e.mods.isRightButtonDown() ? -1 : 1 });
        return;
    }
    if (! isCurrent || ! e.mods.isLeftButtonDown())
        return;
    // Comes before the test for the cell, so a shift-click on the foot opens the dialog and picks
    // nothing.
    if (e.mods.isShiftDown() && hiveBox (place.row).contains (e.position))
        return askForHive();
    // Takes the cell that the row already shows. On the last level a click on the cell does
    // nothing.
    if (place.spot == Spot::cell && level() < 2)
        node.ask (gridMessage::PickCell{ .level = level(), .cell = cellOf (level()) });
}

void PAXE_SG_EDITOR_MESHMOD::askForHive()
{
    // The answer comes later, so level and cell are read again when it arrives instead of being
    // captured here. The dialog starts with the number of the present hive.
    dialogs.ask (juce::translate ("Set Hive Number"),
                 juce::translate ("Set Hive Number (0 - ") + juce::String (grid::hives - 1) + ")",
                 juce::translate ("Hive number"), juce::String (cellOf (level()) / grid::cellsPerHive),
                 [this] (const juce::String& typed)
                 {
                     if (node.isGridMade() && level() < rows) // the grid may be done since
                         node.ask (gridMessage::HiveStep{ .level = level(), .hives = hivesTo (typed) });
                 });
}

// Turns a typed hive number into the difference that HiveStep wants: 7 typed while in hive 3 gives
// 4, and 0 gives -3.
int PAXE_SG_EDITOR_MESHMOD::hivesTo (const juce::String& typed) const
{
    // Leading spaces and signs are skipped and reading stops at the first other character, so "
    // +12x" gives 12 and "-5" gives 5. Text without digits at its start counts as 0.
    const auto digits = typed.trimStart().trimCharactersAtStart ("+-").initialSectionContainingOnly ("0123456789");
    constexpr int mostDigits = 9;
    // Nine digits fit into an int for certain; longer numbers go straight to the last hive without
    // being converted. Leading zeros don't count towards the nine.
    const auto hive = digits.trimCharactersAtStart ("0").length() > mostDigits
                          ? grid::hives - 1
                          : juce::jmin (digits.getIntValue(), grid::hives - 1);
    // The level is limited because cellOf() takes a row, and with all chosen the level is one past
    // the last.
    return hive - cellOf (juce::jmin (level(), rows - 1)) / grid::cellsPerHive;
}
