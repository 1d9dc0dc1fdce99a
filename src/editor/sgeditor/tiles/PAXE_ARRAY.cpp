/*
 * Stacks the open node's shapes as tiles and turns pointer input into edits of the node. A press
 * selects a shape and starts the animation, which lifts the tile after a hold unless a drag does
 * so sooner; from then on `order` holds the wanted sequence and `tops` glides towards it until
 * release commits it. Reordering and speed changes go into the node, then out as a message, then
 * to the frame. A set dragged in from the library fills `incoming`, which count() and refresh()
 * then use in place of the node's own shapes.
 */
#include "editor/sgeditor/tiles/PAXE_ARRAY.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"

#include <numeric>

namespace
{
constexpr float holdToLift = 0.35f;   // seconds
constexpr float tallest = 0.8f;       // of a tile's width
constexpr float slidesPerSecond = 12; // towards the slot, as a part of what is left
} // namespace

PAXE_ARRAY::PAXE_ARRAY (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
{
    // The tiles never change places in the array: tile i stands for shape i, so the callbacks can
    // capture the index. A drag moves only their bounds.
    for (size_t i = 0; i < tiles.size(); ++i)
    {
        addChildComponent (tiles[i]);
        tiles[i].onDelete = [this, i] { node.send (shapeMessage::DeleteShapes{ .shapes = { (int) i } }); };
        tiles[i].onSpeed = [this, i] (float speed) { setSpeed ((int) i, speed); };
    }
}

//======================================================================================================================
// What it shows

void PAXE_ARRAY::refresh()
{
    // `order` is a permutation of the shapes there were at the lift. With another count its
    // indices no longer fit, so the drag is dropped.
    if (lifted >= 0 && (int) order.size() != count())
        lifted = pressed = -1;
    const auto selected = node.selected();
    for (int i = 0; i < (int) tiles.size(); ++i)
    {
        auto& tile = tiles[(size_t) i];
        const auto isThere = i < count();
        tile.setVisible (isThere);
        if (! isThere)
            continue;
        tile.setAccent (node.accent());
        // A set would replace all shapes, so all its tiles are lit, not just the selected one.
        tile.setActive (i == selected || ! incoming.empty());
        tile.show (incoming.empty() ? node.shape (i) : incoming[(size_t) i]);
    }
    // The count decides whether a cross may show and how high the tiles are, so both are worked
    // out again.
    hover (hovered < count() ? hovered : -1);
    resized();
}

void PAXE_ARRAY::setLocked (bool isLockedNow)
{
    locked = isLockedNow;
    // Same shape as before: onHover stays silent, only the crosses follow the lock.
    hover (hovered);
}

void PAXE_ARRAY::setSpeedsEditable (bool isEditable)
{
    for (auto& tile : tiles)
        tile.setSpeedEditable (isEditable);
}

void PAXE_ARRAY::flashShape (int shape)
{
    if (juce::isPositiveAndBelow (shape, count()))
        tiles[(size_t) shape].flash();
}

void PAXE_ARRAY::flashAll (juce::Colour colour)
{
    for (int i = 0; i < count(); ++i)
        tiles[(size_t) i].flash (colour);
}

float PAXE_ARRAY::gap() const { return juce::jlimit (2.0f, 8.0f, 0.012f * (float) getHeight()); }

// An equal share of the height, but no more than 0.8 of the width. At 200 by 400 with three shapes
// the gap is 4.8 and each tile (400 - 9.6) / 3 = 130.1 high; a single shape gets 160. An empty
// node counts as one, which avoids a division by zero.
float PAXE_ARRAY::tileHeight() const
{
    const auto number = (float) juce::jmax (1, count());
    return juce::jmin (tallest * (float) getWidth(), ((float) getHeight() - (number - 1.0f) * gap()) / number);
}

/** Where a shape's tile belongs: in its slot, or where the drag makes room for it. */
void PAXE_ARRAY::resized()
{
    // During a drag advance() owns `tops`; setting them here would make the sliding tiles jump.
    if (lifted < 0)
        for (int i = 0; i < (int) tops.size(); ++i)
            tops[(size_t) i] = placeOf (i);
    placeTiles();
}

void PAXE_ARRAY::placeTiles()
{
    const auto height = tileHeight();
    for (int i = 0; i < count(); ++i)
    {
        const auto box = juce::Rectangle<float> (0.0f, tops[(size_t) i], (float) getWidth(), height);
        const auto grown = i == lifted ? 2.0f * lift_fade : 0.0f;
        tiles[(size_t) i].setBounds (box.expanded (0.0f, grown).toNearestInt());
    }
}

void PAXE_ARRAY::paint (juce::Graphics& g)
{
    // The plus is for a single shape held beside the others. Over a tile or with a set, the tiles
    // themselves show what a drop would do.
    if (! has_guest || drop_place >= 0 || ! incoming.empty())
        return;
    // Starts where the next tile would go, but keeps at least 24 pixels at the bottom when the
    // tiles fill the column.
    const auto room = getLocalBounds().toFloat().withTop (juce::jmin (placeOf (count()), (float) getHeight() - 24.0f));
    const auto icon = icons::plus();
    const auto size = juce::jmin (36.0f, room.getHeight());
    g.setColour (node.accent());
    g.drawRoundedRectangle (room.reduced (1.0f), 4.0f, 1.5f);
    g.strokePath (
        icon.lines, juce::PathStrokeType (1.5f),
        juce::AffineTransform::translation (-12.0f, -12.0f).scaled (size / 24.0f).translated (room.getCentre()));
}

/** The shadow of what is lifted falls on the tile below. */
void PAXE_ARRAY::paintOverChildren (juce::Graphics& g)
{
    if (lifted < 0)
        return;
    const auto& tile = tiles[(size_t) lifted];
    const auto shadow = juce::Rectangle<int> (0, tile.getBottom(), getWidth(), juce::roundToInt (10.0f * lift_fade));
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colours::black.withAlpha (0.8f), (float) shadow.getY(),
                                                       juce::Colours::transparentBlack, (float) shadow.getBottom()));
    g.fillRect (shadow);
}

//======================================================================================================================
// The hand

int PAXE_ARRAY::shapeAt (juce::Point<int> p) const
{
    for (int i = 0; i < count(); ++i)
        if (tiles[(size_t) i].getBounds().contains (p))
            return i;
    return -1;
}

void PAXE_ARRAY::hover (int shape)
{
    const auto wasOver = std::exchange (hovered, shape) >= 0, isOver = shape >= 0;
    // Told only on entering or leaving the shapes as a whole, not on the way from one tile to the
    // next.
    if (wasOver != isOver && onHover != nullptr)
        onHover (isOver);
    // The last shape gets no cross, and neither does any tile while one is lifted.
    for (int i = 0; i < (int) tiles.size(); ++i)
        tiles[(size_t) i].setCrossShown (i == hovered && ! locked && count() > 1 && lifted < 0);
}

void PAXE_ARRAY::mouseMove (const juce::MouseEvent& e) { hover (shapeAt (e.getPosition())); }
void PAXE_ARRAY::mouseEnter (const juce::MouseEvent& e) { mouseMove (e); }

/** Also when the pointer moves on to a cross or a speed, which belong to the tile. */
void PAXE_ARRAY::mouseExit (const juce::MouseEvent& e)
{
    hover (getLocalBounds().contains (e.getPosition()) ? shapeAt (e.getPosition()) : -1);
}

void PAXE_ARRAY::mouseDown (const juce::MouseEvent& e)
{
    const auto shape = shapeAt (e.getPosition());
    if (locked || shape < 0 || lifted >= 0)
        return;
    select (shape);
    // A right click ends here, before `pressed` is set, so it can't begin a drag.
    if (e.mods.isPopupMenu())
        return onMenu != nullptr ? onMenu (shape) : void();
    pressed = shape;
    held_time = 0.0f;
    animation.start();
}

void PAXE_ARRAY::mouseDrag (const juce::MouseEvent& e)
{
    if (pressed < 0)
        return;
    // A fifth of the tile's height lifts it without the wait: 26 pixels for a tile of 130.
    if (lifted < 0 && (float) e.getDistanceFromDragStart() > 0.2f * tileHeight())
        lift (pressed);
    // Asked again rather than in an else: the lift may just have happened, or been refused for a
    // lone shape.
    if (lifted >= 0)
        dragTo (e.y);
}

void PAXE_ARRAY::lift (int shape)
{
    if (count() < 2)
        return;
    lifted = shape;
    order.resize ((size_t) count());
    std::iota (order.begin(), order.end(), 0);
    // Takes the crosses away now that a tile is lifted.
    hover (hovered);
    tiles[(size_t) shape].toFront (false);
    animation.start();
}

/** The lifted tile slides to the slot under the pointer, the others make room. */
void PAXE_ARRAY::dragTo (int y)
{
    // With tiles of 130.1 and gaps of 4.8, y = 300 gives 300 / 134.9 = 2.2, so slot 2. Positions
    // above or below the column end in the first or last slot.
    const auto slot = juce::jlimit (0, count() - 1, (int) std::floor ((float) y / (tileHeight() + gap())));
    std::erase (order, lifted);
    // The slot counts without the lifted shape, hence the erase first: 0 moved to slot 2 turns 0 1
    // 2 into 1 2 and then 1 2 0.
    order.insert (order.begin() + slot, lifted);
    animation.start();
}

void PAXE_ARRAY::mouseUp (const juce::MouseEvent&)
{
    pressed = -1;
    if (lifted < 0)
        return;
    reorder();
    // After reorder(), which inserts nothing but reads `order`, and before the next calls:
    // resized() resets `tops` and hover() shows crosses only when nothing is lifted.
    lifted = -1;
    lift_fade = 0.0f;
    resized();
    hover (shapeAt (getMouseXYRelative()));
}

/** Unless the tile came back to where it was. */
void PAXE_ARRAY::reorder()
{
    // A sorted permutation is the old order. Nothing is sent for it, nor when the list refuses the
    // new one.
    if (std::ranges::is_sorted (order) || ! shapeList::reorder (node.sg, order))
        return;
    node.send (shapeMessage::ReorderShapes{ .order = order });
    frame.nodeEdited();
}

void PAXE_ARRAY::setSpeed (int shape, float speed)
{
    // An equal speed ends here, so it causes no message and no edit.
    if (! juce::isPositiveAndBelow (shape, count()) || node.shape (shape).SP == speed)
        return;
    node.sg.SG_LFO_SHAPE[(size_t) shape].SP = speed;
    node.send (shapeMessage::SetShapeSpeed{ .shape = shape, .speed = speed });
    frame.nodeEdited();
}

bool PAXE_ARRAY::advance (float seconds)
{
    // The time adds up only while a tile is pressed and not yet lifted, as the conditions before
    // it are checked first.
    if (pressed >= 0 && lifted < 0 && (held_time += seconds) > holdToLift)
        lift (pressed);
    // Keeps the timer going through the hold and lets it stop once the button is up.
    if (lifted < 0)
        return pressed >= 0;

    follow (lift_fade, true, 18.0f, seconds);
    for (int slot = 0; slot < (int) order.size(); ++slot)
    {
        auto& top = tops[(size_t) order[(size_t) slot]];
        // Covers a part of what is left: at 60 steps a second a fifth, so 100 pixels become 80,
        // then 64. The limit matters for late steps: 0.2 seconds would give 2.4 and overshoot the
        // slot.
        top += (placeOf (slot) - top) * juce::jmin (1.0f, slidesPerSecond * seconds);
    }
    placeTiles();
    repaint();
    return true;
}

//======================================================================================================================
// Tiles from the library

void PAXE_ARRAY::itemDragMove (const SourceDetails& details)
{
    const auto* tile = details.sourceComponent.get();
    const auto* set = tile != nullptr && setOf != nullptr ? setOf (*tile) : nullptr;
    // A set replaces everything, so no single shape is its target.
    const auto place = set != nullptr ? -1 : shapeAt (details.localPosition);
    // Moves within the same target end here, which spares copying the set and selecting the shape
    // again.
    if (has_guest && place == drop_place)
        return;
    has_guest = true;
    drop_place = place;
    if (set != nullptr)
        incoming = *set;
    if (drop_place >= 0)
        select (drop_place);
    refresh();
    repaint();
}

void PAXE_ARRAY::itemDragExit (const SourceDetails&)
{
    has_guest = false;
    drop_place = -1;
    incoming.clear();
    refresh();
    repaint();
}

void PAXE_ARRAY::itemDropped (const SourceDetails& details)
{
    itemDragMove (details); // the pointer may have moved since
    // Kept before itemDragExit() resets it. That call also clears `incoming`, so onDrop meets the
    // column showing the node's own shapes again.
    const auto place = drop_place;
    itemDragExit (details);
    if (auto* tile = details.sourceComponent.get())
        onDrop (*tile, place);
}
