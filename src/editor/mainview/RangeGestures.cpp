/*
 * Turns pointer movement on a shape's edges or grip into values for its range and offset knobs,
 * and lights up the handle concerned. A press stores the handle and the range as they were; each
 * drag computes anew from that snapshot, so nothing accumulates. The knobs get begin at the first
 * real movement, set while it lasts and end from end(), which release and reset call too. Hovering
 * and holding only choose a handle; advance fades the lights towards it, and the two draw methods
 * read them.
 */
#include "editor/mainview/RangeGestures.h"

#include "editor/widgets/Animation.h"

#include <cmath>

namespace
{
float clamped (float v) { return juce::jlimit (0.0f, 1.0f, v); }
} // namespace

RangeHandle RangeGestures::handleAt (const FFX_Element& shape, juce::Point<float> p) const
{
    return controls.rangeOf (shape).isWhole() ? rangeHandleAt (p, controls.boxOf (shape), controls.bandOf (shape))
                                              : RangeHandle::none;
}

RangeHandle RangeGestures::hover (int position, juce::Point<float> p)
{
    const auto* shape = controls.at (position);
    hovered = shape != nullptr ? handleAt (*shape, p) : RangeHandle::none;
    // The group stays when the pointer leaves a handle; that lights nothing, since advance
    // compares the handle as well.
    if (hovered != RangeHandle::none)
        hoveredGroup = shape->props.visualDst;
    return hovered;
}

bool RangeGestures::press (int position, juce::Point<float> p)
{
    const auto& shape = *controls.at (position);
    const auto handle = handleAt (shape, p);
    if (handle == RangeHandle::none)
        return false;
    // The position must name an existing control here, unlike in hover, which accepts one without.
    held = Drag{ position, handle, controls.rangeOf (shape), p };
    // A full range has no place of its own yet: it starts in the middle.
    if (handle == RangeHandle::body && held->link.rangeValue >= 1.0f)
        held->link.offsetValue = 0.5f;
    return true;
}

void RangeGestures::drag (juce::Point<float> p)
{
    const auto& link = held->link;
    const auto box = controls.boxOf (*controls.at (held->shape));
    const auto height = box.getHeight();
    const auto way = p - held->pressed;
    // Less than one pixel is still a click, which release may hand on to the shape. Once the drag
    // has begun, coming back to the start doesn't stop it.
    if (! held->hasMoved && way.getDistanceFromOrigin() < 1.0f)
        return;
    // The exchange lets begin go out just once for each knob, and end() relies on the same flag to
    // send the matching end.
    if (! std::exchange (held->hasMoved, true))
        for (const auto knob : { link.range, link.offset })
            values.set (knob, ControlValues::Change::begin, controls.at (knob)->currentIn);

    // The bottom edge lies at offset * (1 - range), solved here for the offset: bottom 0.3 with
    // range 0.4 gives 0.3 / 0.6 = 0.5. A full range would divide by zero, so it takes the middle.
    const auto offsetFor = [] (float bottom, float range) { return range >= 1.0f ? 0.5f : bottom / (1.0f - range); };
    if (held->handle == RangeHandle::top)
    {
        // The bottom stays put while the top follows the pointer; y grows downwards, hence the
        // minus. With edges at 0.2 and 0.6, going up by a fifth of the height gives a range of 0.6
        // and an offset of 0.2 / 0.4 = 0.5.
        const auto range = juce::jlimit (link.bottom(), 1.0f, link.top() - way.y / height) - link.bottom();
        return set (range, offsetFor (link.bottom(), range));
    }
    if (held->handle == RangeHandle::bottom)
    {
        const auto bottom = juce::jlimit (0.0f, link.top(), link.bottom() - way.y / height);
        const auto range = link.top() - bottom;
        return set (range, offsetFor (bottom, range));
    }

    // Sideways it widens, up and down it moves.
    const auto dead = 0.1f * height;
    // A tenth of the height is ignored, so that moving up and down doesn't widen by accident. It
    // is also subtracted, so the widening starts from zero without a jump: at height 100, 15
    // pixels count as 5.
    const auto aside = std::abs (way.x) <= dead ? 0.0f : way.x - std::copysign (dead, way.x);
    auto range = clamped (1.7f / box.getWidth() * aside + link.rangeValue);
    // The wider the range, the less room the offset has to move the band, so it reacts faster: at
    // range 0.5, a fifth of the height changes it by 2.5 * 0.2 = 0.5.
    const auto offset = link.offsetValue - (3.0f * range + 1.0f) / height * way.y;
    // Pushing on past either end squeezes the range by half the excess: an offset of 1.2 turns
    // range 0.5 into 0.4 and is then limited to 1.
    if (offset > 1.0f)
        range = clamped (range - 0.5f * (offset - 1.0f));
    else if (offset < 0.0f)
        range = clamped (range + 0.5f * offset);
    set (range, clamped (offset));
}

void RangeGestures::set (float range, float offset)
{
    values.set (held->link.range, ControlValues::Change::set, range);
    values.set (held->link.offset, ControlValues::Change::set, offset);
}

int RangeGestures::release()
{
    // While the range is full, its edges are the shape's own: a press that didn't move them meant the shape.
    const auto meantShape =
        held.has_value() && ! held->hasMoved && held->handle != RangeHandle::body && held->link.rangeValue >= 1.0f;
    // Decided before end(), which empties what is held.
    const auto shape = meantShape ? held->shape : -1;
    end();
    return shape;
}

void RangeGestures::end()
{
    // Emptied first, so isDragging and isDragged already answer false while the knobs are told.
    // Without a drag that moved, nothing is sent, so a second call does no harm.
    const auto drag = std::exchange (held, std::nullopt);
    if (! drag.has_value() || ! drag->hasMoved)
        return;
    for (const auto knob : { drag->link.range, drag->link.offset })
        values.set (knob, ControlValues::Change::end, 0.0f);
    values.edited();
}

void RangeGestures::reset (int position, juce::Point<float> p)
{
    const auto& shape = *controls.at (position);
    const auto handle = handleAt (shape, p);
    if (handle == RangeHandle::none)
        return;
    end(); // the press before it took the handle
    // Read afresh, because the snapshot of a press may carry a replaced offset.
    const auto link = controls.rangeOf (shape);
    auto range = 1.0f, offset = 0.5f;
    // A double click on an edge sends that edge to its limit and leaves the other: with the bottom
    // at 0.3, the top handle gives range 0.7 and offset 1. On the grip, the range becomes full.
    if (handle == RangeHandle::top)
    {
        range = 1.0f - link.bottom();
        offset = link.bottom() <= 0.0f ? 0.5f : 1.0f;
    }
    else if (handle == RangeHandle::bottom)
    {
        range = link.top();
        offset = link.top() >= 1.0f ? 0.5f : 0.0f;
    }
    values.click (link.range, range);
    values.click (link.offset, offset);
}

//======================================================================================================================

void RangeGestures::advance (float s)
{
    // What is held goes before what is hovered, so passing over other handles during a drag lights
    // nothing.
    const auto lit = held.has_value() ? held->handle : hovered;
    const auto litGroup = held.has_value() ? controls.at (held->shape)->props.visualDst : hoveredGroup;
    for (int group = 0; group < (int) lights.size(); ++group)
    {
        const auto on = [&] (RangeHandle handle) { return litGroup == group && lit == handle; };
        auto& light = lights[(size_t) group];
        // Both lights are arguments, so both move on in each pass; joining the calls with || could
        // skip the second.
        const auto edges = anyMoved (follow (light.top, on (RangeHandle::top), 4.0f, 7.0f, s),
                                     follow (light.bottom, on (RangeHandle::bottom), 4.0f, 7.0f, s));
        const auto grip = anyMoved (follow (light.grip, on (RangeHandle::body), 4.0f, 7.0f, s),
                                    follow (light.held, held.has_value() && on (RangeHandle::body), 4.0f, 7.0f, s));
        const auto shape = controls.find ([group] (const FFX_Element& e) { return e.props.visualDst == group; });
        if ((edges || grip) && shape >= 0)
            controls.onRedraw (shape, edges ? Redraw::all : Redraw::above);
    }
}

void RangeGestures::drawEdges (juce::Graphics& g, const FFX_Element& shape) const
{
    const auto group = shape.props.visualDst;
    // visualDst is the index into the lights, so a shape with a number outside them has no edges
    // to draw.
    if (group < 0 || group >= (int) lights.size())
        return;

    const auto box = controls.boxOf (shape);
    const auto band = controls.bandOf (shape);
    const auto area = band.area;
    const auto line = area.getWidth() * 0.0007f;
    const auto edge = [&] (float y, float light, bool shown)
    {
        if (band.narrowed && shown)
        {
            g.setColour (juce::Colours::white);
            g.drawLine (area.getX(), y, area.getRight(), y, 0.5f * (2.8f * line + light));
        }
        if (light <= 0.0f)
            return;
        // As the light grows, the pair of lines draws in from both sides, to the middle third at
        // full light, and parts by 2% of the box height each way. A line that would fall outside
        // the box is left out.
        const auto inset = area.getWidth() * 0.33f * light;
        const auto apart = 0.02f * light * box.getHeight();
        g.setColour (juce::Colours::white.withAlpha (0.5f * light));
        for (const auto at : { y - apart, y + apart })
            if (box.expanded (0.0f, 1.0f).contains (area.getX(), at))
                g.drawLine (area.getX() + inset, at, area.getRight() - inset, at, 1.8f * line + light);
    };
    edge (area.getY(), lights[(size_t) group].top, band.offset < 1.0f);
    edge (area.getBottom(), lights[(size_t) group].bottom, band.offset > 0.0f);
}

void RangeGestures::drawGrip (juce::Graphics& g, const FFX_Element& shape) const
{
    const auto group = shape.props.visualDst;
    if (! shape.isActive || group < 0 || group >= (int) lights.size() || controls.rangeOf (shape).range < 0)
        return;

    const auto hover = lights[(size_t) group].grip, inHand = lights[(size_t) group].held;
    const auto box = controls.boxOf (shape);
    const auto circle = gripCircle (box, controls.bandOf (shape));
    const auto diameter = circle.getWidth();
    const auto line = juce::jmax (1.0f, (hover + 2.0f) * diameter * 0.043f);
    const auto grown = circle.expanded (0.13f * hover * diameter);

    g.setColour (juce::Colours::white.withAlpha (0.45f + 0.55f * hover));
    g.drawEllipse (grown, line);
    // The line from the grip to the right side of the box shortens as the pointer's light grows,
    // and is gone at 1.
    if (hover < 1.0f)
        g.drawLine (grown.getRight() + hover * (box.getRight() - grown.getRight()), circle.getCentreY(), box.getRight(),
                    circle.getCentreY(), line);
    if (inHand > 0.0f)
    {
        g.setColour (juce::Colours::white.withAlpha (std::sqrt (inHand)));
        // The filling grows with the light, from about 27% of the diameter to 53%.
        g.fillEllipse (circle.reduced (juce::jmin (0.45f, (2.8f - inHand) * 0.13f) * diameter));
    }

    // Two arrow heads say that it goes up and down.
    const auto arrows = 0.5f * (inHand + hover);
    if (arrows <= 0.0f)
        return;
    juce::Path heads;
    // Full hover moves the bases of the heads from 0.62 to 0.92 diameters off the centre; the sign
    // of way mirrors the upper head into the lower.
    const auto reach = (0.62f + 0.3f * hover) * diameter, half = 0.2f * diameter;
    for (const auto way : { -1.0f, 1.0f })
        heads.addTriangle (circle.getCentreX() - half, circle.getCentreY() + way * reach, circle.getCentreX() + half,
                           circle.getCentreY() + way * reach, circle.getCentreX(),
                           circle.getCentreY() + way * (reach + half));
    g.setColour (juce::Colours::white.withAlpha (arrows));
    g.fillPath (heads);
}
