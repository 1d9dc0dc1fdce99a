/*
 * Turns pointer and wheel events on a shape into range changes, menus or the editor, and draws the
 * lights that go with them. A press on a handle stores a Drag with the range as it was; drag
 * computes from that copy, and release or end closes it. Hover and wheel only set targets and
 * levels, which advance moves over time and the draw methods read. The two range knobs get their
 * begin at the first real movement and their end in end(), so these have to stay paired.
 */
#include "editor/mainview/ShapeGestures.h"

#include "editor/widgets/Animation.h"
#include "editor/widgets/WheelSteps.h"

#include <cmath>

namespace
{
float clamped (float v) { return juce::jlimit (0.0f, 1.0f, v); }
} // namespace

// Size and distance from the right edge follow the width alone: a box 1000 wide gives a diameter
// of 37.76, centred about 54.8 from the edge.
juce::Rectangle<float> gripCircle (juce::Rectangle<float> box, const ShapeBand& band)
{
    const auto strip = 0.118f * box.getWidth();
    const auto diameter = 0.32f * strip;
    return juce::Rectangle<float> (diameter, diameter)
        .withCentre ({ box.getRight() - 1.45f * diameter, band.area.getCentreY() });
}

// Tests the grip before the edges, so that it stays reachable where a narrow band brings an edge
// close to it.
RangeHandle rangeHandleAt (juce::Point<float> p, juce::Rectangle<float> box, const ShapeBand& band)
{
    if (! box.contains (p))
        return RangeHandle::none;
    const auto grip = gripCircle (box, band);
    // The width is the diameter, so the grip can be caught at up to twice its drawn radius.
    if (p.getDistanceFrom (grip.getCentre()) <= grip.getWidth())
        return RangeHandle::body;

    // An edge is caught from 5 % of the height away, 10 pixels in a box 200 high, but from no less
    // than 4 in a low one.
    const auto reach = juce::jmax (4.0f, 0.05f * box.getHeight());
    const auto toTop = std::abs (p.y - band.area.getY());
    const auto toBottom = std::abs (p.y - band.area.getBottom());
    if (juce::jmin (toTop, toBottom) > reach)
        return RangeHandle::none;
    // Equal distances mean the middle of the band or a band without height. There a point above
    // the line takes the top and any other the bottom, so a closed band can be opened both ways.
    if (toTop == toBottom)
        return p.y < band.area.getCentreY() ? RangeHandle::top : RangeHandle::bottom;
    return toTop < toBottom ? RangeHandle::top : RangeHandle::bottom;
}

// A shape whose link isn't whole offers no handle, so a press on it goes on to the menu or the
// editor.
RangeHandle ShapeGestures::handleAt (const FFX_Element& shape, juce::Point<float> p) const
{
    return controls.rangeOf (shape).isWhole() ? rangeHandleAt (p, controls.boxOf (shape), controls.bandOf (shape))
                                              : RangeHandle::none;
}

void ShapeGestures::hover (int position, juce::Point<float> p)
{
    const auto* control = controls.at (position);
    isOver = control != nullptr && isShape (control->kind);
    isOnButton = isOver && controls.menuButtonOf (*control).contains (p);
    // lit keeps its shape when the pointer leaves, so that the light can fade out there. On a
    // change of shape the old one needs its own redraw, since drawLight paints for lit alone.
    if (isOver)
        if (const auto before = std::exchange (lit, position); before >= 0 && before != position)
            controls.onRedraw (before, Redraw::above); // without its light

    // The menu button wins over a handle beneath it, just as in press.
    hovered = isOver && ! isOnButton ? handleAt (*control, p) : RangeHandle::none;
    view.setMouseCursor (! isOver || hovered == RangeHandle::body ? juce::MouseCursor::NormalCursor
                         : hovered != RangeHandle::none           ? juce::MouseCursor::UpDownResizeCursor
                                                                  : juce::MouseCursor::PointingHandCursor);
}

// The position has to be that of an existing shape. A handle is tried first, then waking, then the
// menu, and the editor comes last.
void ShapeGestures::press (int position, const juce::MouseEvent& e)
{
    const auto& shape = *controls.at (position);
    const auto wantsMenu = e.mods.isPopupMenu() || controls.menuButtonOf (shape).contains (e.position);
    if (const auto handle = handleAt (shape, e.position); handle != RangeHandle::none && ! wantsMenu)
    {
        // The link is stored by value: drag measures from the state at the press, so rounding or
        // snapping of the knobs can't add up from one move to the next.
        held = Drag{ position, handle, controls.rangeOf (shape), e.position };
        // A full range has no place of its own yet: it starts in the middle.
        if (handle == RangeHandle::body && held->link.rangeValue >= 1.0f)
            held->link.offsetValue = 0.5f;
        return;
    }
    // A press that woke something is used up by that and opens nothing.
    if (values.wake (position))
        return;
    if (wantsMenu)
        menus.openOfShape (position);
    else if (edit != nullptr)
        edit (position, 0.0f, 1.0f);
}

void ShapeGestures::drag (juce::Point<float> p)
{
    if (! held.has_value())
        return;
    const auto& link = held->link;
    const auto box = controls.boxOf (*controls.at (held->shape));
    const auto height = box.getHeight();
    const auto way = p - held->pressed;
    // Less than one pixel of way counts as a click. Once the drag has moved this no longer
    // applies, so the pointer can go back to where it started.
    if (! held->hasMoved && way.getDistanceFromOrigin() < 1.0f)
        return;
    // Both knobs begin with their present values before either is set, and this happens once per
    // drag.
    if (! std::exchange (held->hasMoved, true))
        for (const auto knob : { link.range, link.offset })
            values.set (knob, ControlValues::Change::begin, controls.at (knob)->currentIn);

    // The offset is the share of the free room that lies below the band: bottom 0.2 with range 0.6
    // leaves 0.4 free, so 0.5. A full range leaves no room and would divide by zero, hence the
    // middle.
    const auto offsetFor = [] (float bottom, float range) { return range >= 1.0f ? 0.5f : bottom / (1.0f - range); };
    if (held->handle == RangeHandle::top)
    {
        // The bottom stays and the top follows the pointer. In a box 200 high, 20 pixels up take a
        // top of 0.8 to 0.9; with the bottom at 0.2 the range becomes 0.7 and the offset about
        // 0.67.
        const auto range = juce::jlimit (link.bottom(), 1.0f, link.top() - way.y / height) - link.bottom();
        return setRange (range, offsetFor (link.bottom(), range));
    }
    if (held->handle == RangeHandle::bottom)
    {
        // The limit at the top keeps the range from going negative; at the limit it is 0.
        const auto bottom = juce::jlimit (0.0f, link.top(), link.bottom() - way.y / height);
        const auto range = link.top() - bottom;
        return setRange (range, offsetFor (bottom, range));
    }

    // Sideways it widens, up and down it moves.
    const auto dead = 0.1f * height;
    // The dead way is taken off rather than just tested, so widening starts without a jump: with a
    // height of 200, 19 pixels aside give 0 and 25 give 5.
    const auto aside = std::abs (way.x) <= dead ? 0.0f : way.x - std::copysign (dead, way.x);
    auto range = clamped (1.7f / box.getWidth() * aside + link.rangeValue);
    // A wider band moves faster: over the full height the offset changes by 1 at range 0 and by 4
    // at range 1. Up raises it, since y grows downwards.
    const auto offset = link.offsetValue - (3.0f * range + 1.0f) / height * way.y;
    // Pushing on past an end squeezes the band: an offset of 1.2 takes a range of 0.5 down to 0.4,
    // and the offset is then held at 1.
    if (offset > 1.0f)
        range = clamped (range - 0.5f * (offset - 1.0f));
    else if (offset < 0.0f)
        range = clamped (range + 0.5f * offset);
    setRange (range, clamped (offset));
}

// Needs a held drag. Between the two calls the new range stands beside the old offset.
void ShapeGestures::setRange (float range, float offset)
{
    values.set (held->link.range, ControlValues::Change::set, range);
    values.set (held->link.offset, ControlValues::Change::set, offset);
}

void ShapeGestures::release()
{
    // While the range is full, its edges are the shape's own: a press that didn't move them meant the shape.
    const auto meantShape =
        held.has_value() && ! held->hasMoved && held->handle != RangeHandle::body && held->link.rangeValue >= 1.0f;
    // Copied out first, because end() empties held.
    const auto shape = meantShape ? held->shape : -1;
    end();
    if (meantShape && edit != nullptr)
        edit (shape, 0.0f, 1.0f);
}

void ShapeGestures::end()
{
    // held is emptied before the knobs are told, so isHolding() and isTouched() already answer
    // false while they are.
    const auto drag = std::exchange (held, std::nullopt);
    if (! drag.has_value() || ! drag->hasMoved)
        return;
    // A press that didn't move sent no begin, so it returns above and sends no end either.
    for (const auto knob : { drag->link.range, drag->link.offset })
        values.set (knob, ControlValues::Change::end, 0.0f);
    values.edited();
}

// Opens the range towards the edge that was hit; on the grip both knobs go back to a full range
// with the offset in the middle.
void ShapeGestures::doubleClick (int position, juce::Point<float> p)
{
    const auto& shape = *controls.at (position);
    const auto handle = handleAt (shape, p);
    if (handle == RangeHandle::none)
        return;
    end(); // the press before it took the handle
    const auto link = controls.rangeOf (shape);
    auto range = 1.0f, offset = 0.5f;
    if (handle == RangeHandle::top)
    {
        // The bottom stays where it is: at 0.3 the range becomes 0.7 with offset 1. With the
        // bottom at 0 the range is full, and the offset takes its middle value.
        range = 1.0f - link.bottom();
        offset = link.bottom() <= 0.0f ? 0.5f : 1.0f;
    }
    else if (handle == RangeHandle::bottom)
    {
        // The mirror case: a top at 0.6 gives range 0.6 with offset 0.
        range = link.top();
        offset = link.top() >= 1.0f ? 0.5f : 0.0f;
    }
    values.click (link.range, range);
    values.click (link.offset, offset);
}

// False while turns are still being collected as well as when the wheel isn't wanted here.
bool ShapeGestures::turnWheel (int position, const juce::MouseWheelDetails& wheel, float pointerX)
{
    const auto& shape = *controls.at (position);
    if (! shape.props.zoomable || ! preferences[preference::wheelOpensEditor] || edit == nullptr)
        return false;

    const auto box = controls.boxOf (shape);
    const auto whole = juce::Range (0.0f, 1.0f);
    const auto at = whole.clipValue ((pointerX - box.getX()) / box.getWidth());
    // A tenth of the shape around the pointer, cut off at the ends: at 0.5 it is 0.45 to 0.55, at
    // 0.02 only 0 to 0.07.
    const auto part = whole.getIntersectionWith ({ at - 0.05f, at + 0.05f });
    zoomed = box.withX (box.getX() + part.getStart() * box.getWidth()).withWidth (part.getLength() * box.getWidth());
    const auto steps = wheelSteps (wheel, 1.0f);
    // Turning the other way takes back what was collected, but not below 0, so no debt has to be
    // worked off later.
    turned = juce::jmax (0.0f, turned + (preferences[preference::invertWheelZoom] ? -steps : steps));
    zoomLight = juce::jmin (1.0f, turned);
    view.repaint (box.getSmallestIntegerContainer());
    if (turned <= 1.0f)
        return false;
    // Starting from 0 makes the next opening need a full turn again.
    turned = 0.0f;
    edit (position, part.getStart(), part.getEnd());
    return true;
}

//======================================================================================================================

void ShapeGestures::advance (float s)
{
    // Both levels are passed as arguments so that both move on; joining the calls with || would
    // leave the second standing whenever the first moved.
    if (anyMoved (follow (light, isOver, 7.0f, s), follow (buttonLight, isOnButton, 17.0f, s)) && lit >= 0)
        controls.onRedraw (lit, Redraw::above);
    // The zoom light always falls here and only the wheel lifts it. When it has gone dark the
    // collected turn is dropped, so turns far apart don't add up to an opening.
    if (follow (zoomLight, false, 2.8f, s))
    {
        view.repaint (zoomed.getSmallestIntegerContainer());
        if (zoomLight <= 0.0f)
            turned = 0.0f;
    }

    // During a drag the held handle and its shape count, even when the pointer has run over
    // another one.
    const auto handle = held.has_value() ? held->handle : hovered;
    const auto* const touched = controls.at (held.has_value() ? held->shape : lit);
    for (int group = 0; group < (int) rangeLights.size(); ++group)
    {
        const auto isTouched = touched != nullptr && touched->props.visualDst == group;
        const auto move = [&] (float& level, RangeHandle which, bool isOn = true)
        { return follow (level, isOn && isTouched && handle == which, 4.0f, 7.0f, s); };
        // The names follow the order of the fields in RangeLight; inHand is the field called held.
        auto& [top, bottom, grip, inHand] = rangeLights[(size_t) group];
        const auto edges = anyMoved (move (top, RangeHandle::top), move (bottom, RangeHandle::bottom));
        const auto body = anyMoved (move (grip, RangeHandle::body), move (inHand, RangeHandle::body, held.has_value()));
        const auto shape = controls.find ([group] (const FFX_Element& e) { return e.props.visualDst == group; });
        // A moving edge needs the whole shape redrawn, the grip just what lies above it.
        if ((edges || body) && shape >= 0)
            controls.onRedraw (shape, edges ? Redraw::all : Redraw::above);
    }
}

// A group outside rangeLights has no levels to read, so nothing is drawn for it.
void ShapeGestures::drawEdges (juce::Graphics& g, const FFX_Element& shape) const
{
    const auto group = shape.props.visualDst;
    if (group < 0 || group >= (int) rangeLights.size())
        return;

    const auto box = controls.boxOf (shape);
    const auto band = controls.bandOf (shape);
    const auto area = band.area;
    const auto line = area.getWidth() * 0.0007f;
    // Draws the plain line of a narrowed band and, apart from that, the glow, which can also show
    // on a full range.
    const auto edge = [&] (float y, float glow, bool shown)
    {
        if (band.narrowed && shown)
        {
            g.setColour (juce::Colours::white);
            g.drawLine (area.getX(), y, area.getRight(), y, 0.5f * (2.8f * line + glow));
        }
        if (glow <= 0.0f)
            return;
        // With the glow the two lines move apart and get shorter: at 1 each end is drawn in by a
        // third of the width, and each line stands 2 % of the box height from the edge.
        const auto inset = area.getWidth() * 0.33f * glow;
        const auto apart = 0.02f * glow * box.getHeight();
        g.setColour (juce::Colours::white.withAlpha (0.5f * glow));
        // One pixel of tolerance keeps a line on the border of the box; the one that would fall
        // further outside is left out.
        for (const auto at : { y - apart, y + apart })
            if (box.expanded (0.0f, 1.0f).contains (area.getX(), at))
                g.drawLine (area.getX() + inset, at, area.getRight() - inset, at, 1.8f * line + glow);
    };
    // At offset 1 the band's top, and at 0 its bottom, coincides with the limit of the shape and
    // gets no plain line.
    edge (area.getY(), rangeLights[(size_t) group].top, band.offset < 1.0f);
    edge (area.getBottom(), rangeLights[(size_t) group].bottom, band.offset > 0.0f);
}

/** The part that opens the editor, and the button of the menu. */
void ShapeGestures::drawLight (juce::Graphics& g, const FFX_Element& shape) const
{
    // Compared by address, so the shape has to be the element in the list and not a copy.
    if (&shape != controls.at (lit) || light <= 0.0f)
        return;

    auto area = controls.boxOf (shape).toNearestInt();
    // Here the light covers the upper right quarter alone.
    if (shape.props.dynamics)
        area = area.withTrimmedLeft (area.getWidth() / 2).withHeight (area.getHeight() / 2);
    g.setColour (juce::Colours::white.withAlpha (0.028f * light));
    g.fillRect (area);

    const auto button = controls.menuButtonOf (shape);
    const auto side = button.getWidth();
    g.setColour (juce::Colours::white.withAlpha (light * (0.327f + 0.25f * buttonLight)));
    g.fillRoundedRectangle (button, 0.07f * side);
    g.setColour (juce::Colours::white.withAlpha (light * juce::jmin (1.0f, 0.5f + 0.5f * buttonLight)));
    // Three bars, spaced by 0.23 of the button's side around its centre.
    for (const auto line : { -0.23f, 0.0f, 0.23f })
    {
        const auto y = button.getCentreY() + line * side;
        g.drawLine (button.getX() + 0.127f * side, y, button.getX() + 0.873f * side, y, 0.1f * side);
    }
}

// An inactive shape, or one without a range knob, gets no grip.
void ShapeGestures::drawGrip (juce::Graphics& g, const FFX_Element& shape) const
{
    const auto group = shape.props.visualDst;
    if (! shape.isActive || group < 0 || group >= (int) rangeLights.size() || controls.rangeOf (shape).range < 0)
        return;

    const auto hover = rangeLights[(size_t) group].grip, inHand = rangeLights[(size_t) group].held;
    const auto box = controls.boxOf (shape);
    const auto circle = gripCircle (box, controls.bandOf (shape));
    const auto diameter = circle.getWidth();
    // From 8.6 % of the diameter at rest to 12.9 % under the pointer, but at least one pixel.
    const auto line = juce::jmax (1.0f, (hover + 2.0f) * diameter * 0.043f);
    const auto grown = circle.expanded (0.13f * hover * diameter);

    g.setColour (juce::Colours::white.withAlpha (0.45f + 0.55f * hover));
    g.drawEllipse (grown, line);
    // The line to the right edge draws back as the pointer rests on the grip: with the circle
    // ending at 80 and the box at 100, a hover of 0.5 starts it at 90, and at 1 it is gone.
    if (hover < 1.0f)
        g.drawLine (grown.getRight() + hover * (box.getRight() - grown.getRight()), circle.getCentreY(), box.getRight(),
                    circle.getCentreY(), line);
    if (inHand > 0.0f)
    {
        g.setColour (juce::Colours::white.withAlpha (std::sqrt (inHand)));
        // The dot grows while it fades in: its radius goes from about 0.14 to 0.27 of the
        // diameter.
        g.fillEllipse (circle.reduced (juce::jmin (0.45f, (2.8f - inHand) * 0.13f) * diameter));
    }

    // Two arrow heads say that it goes up and down.
    const auto arrows = 0.5f * (inHand + hover);
    if (arrows <= 0.0f)
        return;
    juce::Path heads;
    const auto reach = (0.62f + 0.3f * hover) * diameter, half = 0.2f * diameter;
    // -1 makes the head above the circle and 1 the one below; both tips point away from the
    // centre.
    for (const auto way : { -1.0f, 1.0f })
        heads.addTriangle (circle.getCentreX() - half, circle.getCentreY() + way * reach, circle.getCentreX() + half,
                           circle.getCentreY() + way * reach, circle.getCentreX(),
                           circle.getCentreY() + way * (reach + half));
    g.setColour (juce::Colours::white.withAlpha (arrows));
    g.fillPath (heads);
}

void ShapeGestures::drawZoom (juce::Graphics& g) const
{
    // The root keeps the mark bright for longer while the level falls: 0.25 still gives 0.45.
    // Taking off 0.05 ends it slightly before 0.
    const auto alpha = juce::jlimit (0.0f, 1.0f, std::sqrt (zoomLight) - 0.05f);
    if (alpha <= 0.0f)
        return;
    g.setColour (juce::Colours::orange.interpolatedWith (juce::Colours::yellow, 0.55f).withAlpha (0.32f * alpha));
    g.fillRect (zoomed);

    // A magnifying glass.
    const auto size = 0.36f * zoomed.getWidth();
    const auto lens = juce::Rectangle<float> (size, size).withCentre (zoomed.getCentre());
    g.setColour (juce::Colours::white.withAlpha (alpha));
    g.drawEllipse (lens, 0.17f * size);
    // The handle starts on the ring: 0.36 of the size both ways is about 0.51 from the centre,
    // where the ring's radius is 0.5.
    const auto edge = lens.getCentre().translated (0.36f * size, 0.36f * size);
    g.drawLine ({ edge, edge.translated (0.4f * size, 0.4f * size) }, 0.2f * size);
}
