/*
 * Draws the curve editor on a stack of transparent sheets over an opaque ground, one for each
 * layer, so that a change repaints as little as possible. Layers that mostly rest are kept as
 * images, and the moving play position goes over them without drawing the curve again.
 * shapeChanged() compares the segments with those it saw last and repaints only the stretch that
 * differs. played() repaints the old and new play positions, and advance() runs the fades and
 * repaints the layers they touch.
 */
#include "editor/sgeditor/curve/CurveDrawing.h"

#include "editor/widgets/Animation.h"
#include "editor/widgets/DrawWithin.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "modulation/SG_Sync.h"
#include "units/UnitFormatters.h"

#include <cmath>
#include <tuple>

namespace
{
const juce::Colour panel (look::panel), canvasColour (0xff07080a), white (look::value), grey (look::text);

constexpr float wakeLength = 24.0f; // pixels that light up behind the play position, and round its place on the curve

void centredCircle (juce::Graphics& g, juce::Point<float> at, float diameter, juce::Colour fill, juce::Colour line,
                    float thickness)
{
    const auto box = juce::Rectangle<float> (diameter, diameter).withCentre (at);
    // The line lies half outside and half inside the circle, so the two discs that can stand in
    // for it differ by the thickness on each side.
    const auto outside = box.expanded (0.5f * thickness), inside = box.reduced (0.5f * thickness);
    drawWithin (g, outside,
                [&]
                {
                    const auto hides = fill.isOpaque() && line.isOpaque(); // two discs are quicker than a ring
                    g.setColour (hides ? line : fill);
                    g.fillEllipse (hides ? outside : box);
                    g.setColour (hides ? fill : line);
                    hides ? g.fillEllipse (inside) : g.drawEllipse (box, thickness);
                });
}

void glow (juce::Graphics& g, juce::Point<float> at, float radius, juce::Colour colour)
{
    juce::ColourGradient gradient (colour, at, colour.withAlpha (0.0f), at.translated (radius, 0.0f), true);
    // An extra stop makes the light fall quickly at first: at 0.4 of the radius 0.3 of its
    // strength is left.
    gradient.addColour (0.4, colour.withMultipliedAlpha (0.3f));
    g.setGradientFill (gradient);
    g.fillEllipse (juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (at));
}

void drawArrow (juce::Graphics& g, juce::Point<float> tip, juce::Point<float> way, float size)
{
    // The direction turned by a right angle. Both need a length of 1 for size to be the arrow's
    // length in pixels.
    const juce::Point side (-way.y, way.x);
    juce::Path arrow;
    arrow.addTriangle (tip, tip - way * size + side * (0.6f * size), tip - way * size - side * (0.6f * size));
    g.fillPath (arrow);
}
} // namespace

CurveDrawing::CurveDrawing (const CurveState& s)
    : state (s)
{
    constexpr std::array drawings{ &CurveDrawing::drawGround, &CurveDrawing::drawSound,   &CurveDrawing::drawCurve,
                                   &CurveDrawing::drawMarks,  &CurveDrawing::drawPlaying, &CurveDrawing::drawTop };
    // Only the number is checked here. The order has to follow Layer too, since the sheets are
    // reached by its values.
    static_assert (drawings.size() == numLayers);
    for (size_t i = 0; i < numLayers; ++i)
    {
        sheets[i].owner = this;
        sheets[i].draw = drawings[i];
        addAndMakeVisible (sheets[i]);
    }
    // Holds because drawGround() begins by filling the whole sheet with an opaque colour.
    sheets[ground].setOpaque (true);
    // The sound, playing and top sheets change often, so an image of them would be made anew all
    // the time.
    for (const auto rests : { ground, curve, marks })
        sheets[rests].setBufferedToImage (true);
    // The drawing lets the pointer through to what lies behind it.
    setInterceptsMouseClicks (false, false);
}

void CurveDrawing::resized()
{
    for (auto& sheet : sheets)
        sheet.setBounds (getLocalBounds());
    changedAll();
}

void CurveDrawing::changed (std::initializer_list<Layer> layers)
{
    for (const auto layer : layers)
        sheets[layer].repaint();
}

void CurveDrawing::changedAll()
{
    // Brings the remembered segments up to date first, so that the next change is compared with
    // what is really on screen.
    shapeChanged();
    changed ({ ground, sound, curve, marks, playing, top });
}

void CurveDrawing::shapeChanged()
{
    // Remembered even when a mix is shown and the function returns early, or the first comparison
    // after the mix would be with an old shape.
    const auto before = std::exchange (seen, state.working.shape.segments);
    const auto wasMix = std::exchange (seen_mix, state.preview.has_value());
    // A mix that begins, goes on or ends may change the picture anywhere, so there is no stretch
    // to work out.
    if (wasMix || seen_mix)
        return changed ({ curve, marks, playing });

    const auto changedWithin = [&] (Layer layer, juce::Range<float> x, float reach)
    {
        // The stretch goes from shape units to pixels over the full height. The reach widens it at
        // both sides, as lines and glows go beyond the points they belong to.
        const auto left = state.window.area().pixelX (x.getStart()), right = state.window.area().pixelX (x.getEnd());
        sheets[layer].repaint (juce::Rectangle<float> (left, 0.0f, right - left, (float) getHeight())
                                   .expanded (reach, 0.0f)
                                   .getSmallestIntegerContainer());
    };
    const auto looksOf = [] (const PAXE_SHAPE_SEGMENT& s)
    { return std::tie (s.point_glow, s.handle_glow, s.end_glow, s.point_highlight, s.end_highlight); };
    // Glows and highlights count for the marks only. The comparison for the curve below leaves
    // them out, so moving the pointer over points does not redraw the line.
    const auto lookSame = [&] (const PAXE_SHAPE_SEGMENT& a, const PAXE_SHAPE_SEGMENT& b)
    { return a == b && looksOf (a) == looksOf (b); };
    if (const auto x = differenceOf (before, seen, lookSame))
        changedWithin (marks, *x, markReach());
    if (const auto x = differenceOf (before, seen))
    {
        changedWithin (curve, *x, ShapeColours::glowWidth * sizes().line);
        // With a line across the canvas at the curve's value, a change of shape can move that line
        // everywhere; otherwise the surroundings of the play position are enough.
        sheets[playing].repaint (bendsValue() ? getLocalBounds() : playArea()); // the value there
        sheets[top].repaint (state.window.bar().getSmallestIntegerContainer()); // the whole shape, small
    }
}

CurveDrawing::Sizes CurveDrawing::sizes() const
{
    const auto height = state.window.getCanvas().getHeight();
    // Line, point and text grow with the canvas within limits: a height of 500 pixels gives 2.8,
    // 10 and 14.
    return { juce::jlimit (1.8f, 3.6f, 0.0056f * height), juce::jlimit (7.0f, 10.0f, 0.02f * height),
             juce::jmax (11.0f, 0.028f * height) };
}

//======================================================================================================================
// What rests

void CurveDrawing::drawGround (juce::Graphics& g) const
{
    const auto to = state.window.area();
    g.fillAll (panel);
    g.setColour (canvasColour);
    g.fillRect (to.area);

    g.saveState();
    // One pixel of slack keeps lines on the border whole. The clip is undone before the frame is
    // drawn.
    g.reduceClipRegion (to.area.expanded (1.0f).toNearestInt());
    drawBars (g, to);
    // Note rows take the place of the level lines only while nothing snaps; with snapping on, the
    // grid that is snapped to has to be seen.
    if (state.notes.isOn() && ! state.snaps)
        drawNotes (g, to);
    else
    {
        // A pencil that does not snap sets any height, so the lines between top and bottom are
        // left out.
        const auto isFree = Pencil::isPencil (state.tool) && ! state.snaps;
        drawShapeGrid (g, to, state.gridX, isFree ? 1 : state.gridY, white.withAlpha (state.snaps ? 0.16f : 0.09f),
                       1.0f);
        // Fine grids get four stronger parts: with 16 steps every fourth line stands out.
        if (state.gridX >= 12 && state.gridX % 4 == 0)
            drawShapeGrid (g, to, 4, 0, white.withAlpha (0.13f), 1.5f);
    }
    g.restoreState();
    g.setColour (white.withAlpha (0.2f));
    g.drawRect (to.area, 1.0f);
}

/** Every other bar of a shape that takes several. */
void CurveDrawing::drawBars (juce::Graphics& g, const ShapeArea& to) const
{
    const auto& props = state.node.sg.SG_PROPS;
    // Only a shape timed in bars has bars to show.
    if (props.SG_SYNC != syncStep::bar)
        return;
    const auto seconds = SYNC_Translate_01_to_Real_Second (props.SGC_GUI_CURRENT_IN[sgc::rate], props.SG_SYNC,
                                                           props.SG_SYNC_BAR_IN_SECOND);
    // Rounding takes up small errors in the conversion from the rate control to seconds and back
    // to bars.
    const auto bars = juce::roundToInt (seconds / props.SG_SYNC_BAR_IN_SECOND);
    // A single bar has nothing to set apart, and beyond four the stripes are left out.
    if (bars < 2 || bars > 4)
        return;
    g.setColour (white.withAlpha (0.035f));
    // Of four bars the first and the third are tinted, 0-0.25 and 0.5-0.75.
    for (int bar = 0; bar < bars; bar += 2)
    {
        const auto from = to.pixelX ((float) bar / (float) bars), end = to.pixelX ((float) (bar + 1) / (float) bars);
        g.fillRect (juce::Rectangle<float> (from, to.area.getY(), end - from, to.area.getHeight()));
    }
}

void CurveDrawing::drawNotes (juce::Graphics& g, const ShapeArea& to) const
{
    // Taken from the first two rows, which assumes that all rows are equally far apart.
    const auto rowHeight = to.area.getHeight() * (state.notes.heightOf (1) - state.notes.heightOf (0));
    for (int row = 0; row <= NoteRows::count; ++row)
    {
        const auto y = state.notes.heightOf (row);
        // The small slack keeps rows that rounding puts just beyond the top or bottom of the
        // canvas.
        if (y < -0.001f || y > 1.001f || ! (state.notes.isRoot (row) || state.notes.isInScale (row)))
            continue;
        // When rows are less than 4 pixels apart, only the root notes remain.
        if (! state.notes.isRoot (row) && rowHeight < 4.0f)
            continue;
        g.setColour (white.withAlpha (state.notes.isRoot (row) ? 0.24f : 0.09f));
        const auto level = to.pixelY (y);
        g.drawLine (to.area.getX(), level, to.area.getRight(), level, 1.0f);
    }
    drawShapeGrid (g, to, state.gridX, 0, white.withAlpha (0.07f), 1.0f);
}

void CurveDrawing::drawSound (juce::Graphics& g) const
{
    // The trace is laid out from the corner of the canvas in whole pixels.
    if (trace.isOn())
        trace.draw (g, state.window.getCanvas().getPosition().roundToInt());
}

juce::Colour CurveDrawing::soundColour() { return juce::Colour (0xffb4bcc6); }

void CurveDrawing::soundAdded (const SoundTrace::Stretch& stretch, int points)
{
    constexpr float around = 4.0f; // pixels; what comes next was wiped
    const auto& canvas = state.window.getCanvas();
    // Only the new stretch and a little around it is repainted: 20 points at 2 per pixel give 10
    // pixels, and 18 with the edges.
    sheets[sound].repaint (canvas.withLeft (canvas.getX() + stretch.start - around)
                               .withWidth ((float) points / (float) stretch.perPixel + 2.0f * around)
                               .getSmallestIntegerContainer());
}

void CurveDrawing::drawCurve (juce::Graphics& g) const
{
    const auto to = state.window.area();
    const auto colour = accent();
    const auto line = sizes().line;
    // Widened by the line's thickness, so a curve along the top or bottom keeps its full line.
    g.reduceClipRegion (to.area.expanded (line).toNearestInt());

    // A mix replaces the working shape while it is shown, and is paler so that the two can be told
    // apart.
    if (state.preview)
    {
        drawShape (g, *state.preview, to,
                   { colour.withAlpha (0.75f), colour.withAlpha (0.2f), colour.withAlpha (0.04f) }, line);
        return;
    }
    drawShape (g, PAXE_SHAPE_Store (state.working.shape), to,
               { colour, colour.withAlpha (0.33f), colour.withAlpha (0.06f), colour.withAlpha (0.12f) }, line);
}

//======================================================================================================================
// What the hand touches

void CurveDrawing::drawMarks (juce::Graphics& g) const
{
    const auto to = state.window.area();
    const auto drawShapePoints = [&] (const PAXE_SHAPE& shape)
    {
        // Points on the border may stick out of the canvas by one and a half times their size. The
        // clip is not undone, so it also holds for the lasso below.
        g.reduceClipRegion (to.area.expanded (1.5f * sizes().point).toNearestInt());
        drawHandles (g, to, shape);
        // Points come after the handles and so cover the ends of their lines.
        drawPoints (g, to, shape);
    };
    if (state.preview)
    {
        if (state.snaps) // SHIFT, too, shows where the points of a mix are
            drawShapePoints (PAXE_SHAPE (*state.preview));
        return;
    }
    // From here on later things cover earlier ones: the block lies lowest, the start line passes
    // under the points, and the lasso comes last.
    drawBlock (g, to);

    // What a press would do here.
    if (state.aimed.aim == Aim::addPoint)
    {
        const auto place = state.aimed.hit.position;
        centredCircle (g, to.pixel (place.x, place.y), sizes().point, white.withAlpha (0.25f), white.withAlpha (0.8f),
                       1.2f);
    }
    if (Pencil::isPencil (state.tool) && state.aimed.aim == Aim::draw)
    {
        // Shows the column that the pencil would fill and the level at which it would, by the same
        // step and level functions of Pencil, cut off at the canvas.
        const auto step = Pencil::stepAt (state.pointer.x, state.gridX);
        const auto left = to.pixelX (step.getStart());
        g.setColour (white.withAlpha (0.07f));
        const auto column =
            to.area.getIntersection ({ left, to.area.getY(), to.pixelX (step.getEnd()) - left, to.area.getHeight() });
        const auto level = to.pixelY (Pencil::level (state.pointer.y, state.snaps ? state.gridY : 0));
        g.fillRect (column);
        g.setColour (white.withAlpha (0.6f));
        g.drawLine (column.getX(), level, column.getRight(), level, 1.5f);
    }
    // The fade starts at 1 in flash() and is lowered by advance(), so the tint gets weaker each
    // time the marks are repainted.
    if (flash_fade > 0.0f && ! flashed.isEmpty())
    {
        const auto left = to.pixelX (flashed.getStart());
        g.setColour (white.withAlpha (0.25f * flash_fade));
        g.fillRect (to.area.getIntersection (
            { left, to.area.getY(), to.pixelX (flashed.getEnd()) - left, to.area.getHeight() }));
    }
    drawStart (g, to);
    drawShapePoints (state.working.shape);

    if (state.lasso)
    {
        // The lasso is kept in shape units, whose heights run the other way from pixels. The
        // rectangle sorts its corners, so it does not matter which comes first.
        const juce::Rectangle<float> box (to.pixel (state.lasso->getX(), state.lasso->getY()),
                                          to.pixel (state.lasso->getRight(), state.lasso->getBottom()));
        g.setColour (white.withAlpha (0.08f));
        g.fillRect (box);
        g.setColour (white.withAlpha (0.6f));
        g.drawRect (box, 1.0f);
    }
}

/** The x of the marks that have to be drawn now. */
juce::Range<float> CurveDrawing::markedRange (const juce::Graphics& g) const
{
    constexpr float slack = 0.0001f; // takes in points on the edges
    const auto to = state.window.area();
    // Joins what the clip asks for, widened by the reach of a mark, with what the window shows.
    // Marks outside it are skipped, which matters when only a narrow strip is repainted.
    return to.drawn (g, markReach()).getIntersectionWith (to.visible.expanded (slack));
}

void CurveDrawing::drawPoints (juce::Graphics& g, const ShapeArea& to, const PAXE_SHAPE& shape) const
{
    const auto& segments = shape.segments;
    const auto size = sizes();
    const auto colour = accent();
    const auto drawn = markedRange (g);
    const auto draw = [&] (juce::Point<float> place, float lit, float changed)
    {
        if (place.x < drawn.getStart() || place.x > drawn.getEnd())
            return;
        const auto at = to.pixel (place.x, place.y);
        // A highlight counts for 0.7 of the glow under the pointer, and the stronger of the two
        // wins. Only the glow enlarges the point, by up to 0.3 of its size.
        const auto light = juce::jmax (lit, 0.7f * changed);
        if (light > 0.0f)
            glow (g, at, 2.2f * size.point, white.withAlpha (0.4f * light));
        centredCircle (g, at, size.point * (1.0f + 0.3f * lit), canvasColour.interpolatedWith (white, light),
                       colour.interpolatedWith (white, light), 0.75f * size.line);
    };
    // Each segment draws the point it starts with, so a point between two segments is drawn once.
    // Only the end of the last one is left over.
    for (const auto& s : segments)
        draw (s.start(), s.point_glow, s.point_highlight);
    if (! segments.empty())
        draw (segments.back().end(), segments.back().end_glow, segments.back().end_highlight);

    if (shape.LI && ! segments.empty()) // both ends are one point
        for (const auto place : { segments.front().start(), segments.back().end() })
        {
            // A ring round the first and the last point shows that they belong together.
            g.setColour (colour.withAlpha (0.7f));
            g.drawEllipse (
                juce::Rectangle<float> (1.8f * size.point, 1.8f * size.point).withCentre (to.pixel (place.x, place.y)),
                1.2f);
        }
}

void CurveDrawing::drawHandles (juce::Graphics& g, const ShapeArea& to, const PAXE_SHAPE& shape) const
{
    const auto isStamp = Pencil::isStamp (state.tool);
    // Handles are hidden where they cannot be grabbed: with the block tool and with pencils other
    // than stamps. aimAt() has to agree with this.
    if (state.tool == ShapeTool::block || (Pencil::isPencil (state.tool) && ! isStamp))
        return;
    const auto size = sizes();
    const auto colour = accent();
    const auto drawn = markedRange (g);
    for (const auto& s : shape.segments)
    {
        // The test takes the whole span of the segment and not the handle's place, because the
        // lines to both ends may cross the drawn range while the handle lies outside it.
        if (! s.hasHandle (state.zoom()) || s.X2 < drawn.getStart() || s.X1 > drawn.getEnd())
            continue;
        const auto at = to.pixel (s.handle().x, s.handle().y);
        if (s.CX != s.CY || s.handle_glow > 0.0f)
        {
            g.setColour (colour.interpolatedWith (white, s.handle_glow).withAlpha (0.22f + 0.2f * s.handle_glow));
            g.drawLine ({ at, to.pixel (s.X1, s.Y1) }, 1.0f);
            g.drawLine ({ at, to.pixel (s.X2, s.Y2) }, 1.0f);
        }
        if (s.handle_glow > 0.0f)
            glow (g, at, 1.8f * size.point, white.withAlpha (0.35f * s.handle_glow));
        // A stamp shows its handles about twice as large as the points tool does, and the glow
        // adds up to half again.
        const auto diameter = (isStamp ? 1.3f : 0.62f) * size.point * (1.0f + 0.5f * s.handle_glow);
        centredCircle (g, at, diameter, canvasColour.interpolatedWith (white, s.handle_glow),
                       colour.interpolatedWith (white, s.handle_glow).withAlpha (0.85f), 0.5f * size.line);
    }
}

void CurveDrawing::drawBlock (juce::Graphics& g, const ShapeArea& to) const
{
    const auto columns = [&] (juce::Range<float> range)
    {
        const auto left = to.pixelX (range.getStart());
        // A range partly out of view is cut at the canvas, so the box that comes back may be
        // narrower than the block.
        return to.area.getIntersection (
            { left, to.area.getY(), to.pixelX (range.getEnd()) - left, to.area.getHeight() });
    };
    if (state.blockBefore)
    {
        // Leaves a faint trace of where the block came from while it is being moved or copied.
        g.setColour (white.withAlpha (0.07f));
        g.fillRect (columns (*state.blockBefore));
    }
    // The height of 0.5 is always inside the canvas unless zooming can shift heights, so in effect
    // only x is tested here.
    if (state.aimed.aim == Aim::selectBlock && to.area.contains (to.pixel (state.pointer.x, 0.5f)))
    {
        g.setColour (white.withAlpha (0.5f));
        drawPlayLine (g, to, state.pointer.x, 1.0f);
    }
    if (! state.hasBlock())
        return;

    const auto aim = state.aimed.aim;
    const auto box = columns (state.block);
    const auto line = sizes().line, unit = sizes().point;
    g.setColour (white.withAlpha (0.1f));
    g.fillRect (box);
    // The edge that the pointer aims at gets a thicker and brighter line.
    for (const auto& [x, edge] : { std::pair (box.getX(), Aim::moveBlockStart), { box.getRight(), Aim::moveBlockEnd } })
    {
        g.setColour (white.withAlpha (aim == edge ? 1.0f : 0.55f));
        g.drawLine (x, box.getY(), x, box.getBottom(), aim == edge ? 1.2f * line : 1.2f);
    }

    // Grips: what lies beyond the edges repeats the block (top) or stretches it (bottom); inside, the plus copies it
    // and the arrows move it.
    const auto lit = [&] (Aim a) { return white.withAlpha (aim == a ? 1.0f : 0.45f); };
    const auto high = box.getY() + 1.6f * unit, low = box.getBottom() - 1.6f * unit;
    // One set of grips serves both sides: way is -1 for the left and 1 for the right, and mirrors
    // every offset.
    const auto beside = [&] (float x, float way, Aim repeat, Aim stretch)
    {
        g.setColour (lit (repeat));
        for (int bar = 0; bar < 3; ++bar)
            g.fillRect (juce::Rectangle<float> (0.22f * unit, 1.6f * unit)
                            .withCentre ({ x + way * unit * (0.9f + 0.55f * (float) bar), high }));
        g.setColour (lit (stretch));
        g.drawLine (x + way * 0.7f * unit, low, x + way * 1.6f * unit, low, 0.22f * unit);
        drawArrow (g, { x + way * 2.3f * unit, low }, { way, 0.0f }, 0.9f * unit);
    };
    // There are no grips where the shape ends, nor where the block's edge is cut off by the canvas
    // and so lies out of view.
    if (state.block.getStart() > 0.0f && box.getX() > to.area.getX())
        beside (box.getX(), -1.0f, Aim::repeatLeft, Aim::stretchLeft);
    if (state.block.getEnd() < 1.0f && box.getRight() < to.area.getRight())
        beside (box.getRight(), 1.0f, Aim::repeatRight, Aim::stretchRight);

    // The whole shape cannot be moved, and a block narrower than three points has no room for the
    // signs.
    if (state.block == CurveWindow::whole || box.getWidth() < 3.0f * unit)
        return;
    // The signs sit at 0.125 of the height from the top and bottom, the centres of the bands that
    // aimAtBlock() tests. If one changes, the other has to follow.
    const juce::Point plus (box.getCentreX(), box.getY() + 0.125f * box.getHeight());
    const juce::Point arrows (box.getCentreX(), box.getBottom() - 0.125f * box.getHeight());
    g.setColour (lit (Aim::copyBlock));
    g.drawLine ({ plus.translated (-unit, 0.0f), plus.translated (unit, 0.0f) }, 0.3f * unit);
    g.drawLine ({ plus.translated (0.0f, -unit), plus.translated (0.0f, unit) }, 0.3f * unit);
    g.setColour (lit (Aim::moveBlock));
    g.drawLine ({ arrows.translated (-unit, 0.0f), arrows.translated (unit, 0.0f) }, 0.3f * unit);
    for (const auto way : { -1.0f, 1.0f })
        drawArrow (g, arrows.translated (1.8f * way * unit, 0.0f), { way, 0.0f }, 0.9f * unit);
}

void CurveDrawing::drawStart (juce::Graphics& g, const ShapeArea& to) const
{
    const auto isBlock = state.tool == ShapeTool::block;
    const auto start = state.working.shape.ST;
    const auto x = to.pixelX (state.startX());
    // A start at 0 is shown only with the block tool, which is the one that can drag it. A marker
    // more than a pixel outside the canvas is left out.
    if ((start == 0.0f && ! isBlock) || x < to.area.getX() - 1.0f || x > to.area.getRight() + 1.0f)
        return;

    const auto isLit = state.aimed.aim == Aim::moveStart;
    g.setColour (
        (start < 0.0f ? juce::Colour (0xff6fa8dc) : juce::Colour (0xffffb347)).withAlpha (isLit ? 1.0f : 0.7f));
    // With the block tool the line goes up into the margin, because that is where aimAtBlock()
    // lets it be grabbed.
    g.drawLine (x, isBlock ? 0.2f * to.area.getY() : to.area.getY(), x, to.area.getBottom(), isLit ? 2.5f : 1.5f);
    if (! isBlock)
        return;
    // With a margin of 30 pixels the pennant reaches from 6 to 24 and points 16.2 pixels to the
    // right.
    const auto height = 0.6f * to.area.getY();
    juce::Path pennant;
    pennant.addTriangle (x, 0.2f * to.area.getY(), x, 0.2f * to.area.getY() + height, x + 0.9f * height,
                         0.2f * to.area.getY() + 0.5f * height);
    g.fillPath (pennant);
}

//======================================================================================================================
// What plays

juce::Rectangle<int> CurveDrawing::playArea() const
{
    // Two pixels more than the wake take in its soft edge and the width of the play line.
    constexpr float reach = wakeLength + 2.0f;
    const auto& canvas = state.window.getCanvas();
    const auto x = state.window.area().pixelX (play_x);
    return juce::Rectangle<float> (x - reach, canvas.getY() - reach, 2.0f * reach, canvas.getHeight() + 2.0f * reach)
        .getSmallestIntegerContainer();
}

juce::Rectangle<int> CurveDrawing::levelArea() const
{
    const auto& canvas = state.window.getCanvas();
    // The strip between the right side of the canvas and the edge of the component, where the
    // level bar stands.
    return canvas.withLeft (canvas.getRight()).withRight ((float) getWidth()).getSmallestIntegerContainer();
}

void CurveDrawing::played (float x, float value)
{
    // Nothing is repainted while both position and value stand still.
    if (x == play_x && value == play_value)
        return;
    auto& sheet = sheets[playing];
    // The line across the canvas moves with the value, so the surroundings of the play position
    // would not be enough.
    if (bendsValue())
        sheet.repaint();
    if (value != play_value)
        sheet.repaint (levelArea());
    // playArea() reads play_x, so this call wipes the old place and the one after the assignment
    // draws the new one. Both are needed, in this order.
    sheet.repaint (playArea());
    play_x = x;
    play_value = value;
    sheet.repaint (playArea());
}

void CurveDrawing::drawPlaying (juce::Graphics& g) const
{
    // A negative position means that nothing is playing.
    if (play_x < 0.0f)
        return;
    const auto to = state.window.area();
    const auto unit = sizes().point;

    const auto level = levelArea().toFloat().withSizeKeepingCentre (0.4f * unit, to.area.getHeight());
    g.setColour (accent().withAlpha (0.12f));
    g.fillRoundedRectangle (level, 0.2f * unit);
    g.setColour (accent().withAlpha (0.8f));
    // The bar fills from the bottom up to the value, which is limited so that it cannot leave the
    // strip.
    g.fillRoundedRectangle (level.withTop (to.pixelY (juce::jlimit (0.0f, 1.0f, play_value))), 0.2f * unit);

    const auto x = to.pixelX (play_x);
    // The level bar above is shown in any case; only the marks on the canvas are dropped when the
    // position lies outside the zoomed window.
    if (x < to.area.getX() || x > to.area.getRight())
        return;
    // The height is read from the curve at the play position and not taken from play_value, so the
    // dot always sits on the line.
    const auto y = to.pixelY (state.working.shape.get_value_at_X_Position (play_x, fast_Bezier::shared()));
    const auto wake = to.area.getIntersection ({ x - wakeLength, to.area.getY(), wakeLength, to.area.getHeight() });
    // The colours run over the full wake even where the canvas cuts it off, so its brightness does
    // not jump near the left side.
    g.setGradientFill (
        juce::ColourGradient::horizontal (accent().withAlpha (0.0f), x - wakeLength, accent().withAlpha (0.22f), x));
    g.fillRect (wake);
    g.setColour (white.withAlpha (0.85f));
    drawPlayLine (g, to, play_x, 1.5f);
    if (bendsValue())
        g.drawLine (to.area.getX(), y, to.area.getRight(), y, 1.0f);
    glow (g, { x, y }, wakeLength, white.withAlpha (0.5f));
    g.setColour (white);
    g.fillEllipse (juce::Rectangle<float> (0.7f * unit, 0.7f * unit).withCentre ({ x, y }));
}

//======================================================================================================================
// What lies over it

void CurveDrawing::drawTop (juce::Graphics& g) const
{
    // Comes first, so the tint lies under the zoom bar, buttons and texts, which stay readable.
    if (refuse_fade > 0.0f)
        g.fillAll (juce::Colour (0xffc71585).withAlpha (0.3f * refuse_fade));
    drawZoomBar (g);
    drawGridButtons (g);
    drawTexts (g);
}

void CurveDrawing::drawTexts (juce::Graphics& g) const
{
    const auto to = state.window.area();
    const auto margin = to.area.getY();
    // The text may take at most 0.8 of the margin, so it fits above the canvas in a low window
    // too.
    const auto small = juce::jmin (sizes().text, 0.8f * margin);
    const juce::Rectangle<float> above (to.area.getX(), 0.0f, to.area.getWidth(), margin);
    g.setFont (uiFont (small));

    if (const auto speed = state.working.shape.SP; speed != 1.0f)
    {
        g.setColour (accent());
        g.drawText (juce::translate ("RATE: x") + " " + juce::String (speed, 2), above.withTrimmedLeft (margin),
                    juce::Justification::centredLeft);
    }
    if (state.tool == ShapeTool::block)
    {
        g.setColour (accent().withAlpha (0.7f));
        // The length in grid steps: with 16 steps a block of 0.25 reads 4.00. Without a block
        // there are no steps, and the name of the mode stands there instead.
        const auto steps = (float) state.gridX * state.block.getLength();
        g.drawText (steps > 0.0f ? juce::String (steps, 2) : juce::translate ("SELECT & RATE MODE"), above,
                    juce::Justification::centred);
    }
    else if (const auto& props = state.node.sg.SG_PROPS; state.window.width() < 0.5f && props.SG_MODE == sgMode::play)
    {
        constexpr double longestShown = 0.8;
        const auto whole = SYNC_Translate_01_to_Real_Second (props.SGC_GUI_CURRENT_IN[sgc::rate], props.SG_SYNC,
                                                             props.SG_SYNC_BAR_IN_SECOND);
        // The time that the window covers: a shape of 2 seconds with a tenth of it shown gives 200
        // milliseconds, or 100 at double speed. The lower limit keeps a speed of 0 from dividing
        // by zero.
        const auto seconds = whole * state.window.width() / juce::jmax (0.01f, state.working.shape.SP);
        g.setColour (white.withAlpha (0.7f));
        if (seconds < longestShown)
            g.drawText (juce::String (1000.0 * seconds, 1) + juce::translate (" milliseconds"), above,
                        juce::Justification::centred);
    }

    constexpr float largest = 80.0f;
    const auto large = juce::jmin (largest, 0.2f * to.area.getHeight());
    // While a point is held the note under it takes the middle of the canvas, and a caption has to
    // wait.
    if (const auto point = state.pointInHand(); point && state.notes.isOn())
    {
        juce::String note;
        // Rows may lie beyond the range of MIDI notes, so the number is limited before it is
        // turned into a name.
        UNIT_note_to_string (note, juce::jlimit (0, 127, state.notes.noteOf (state.notes.rowAt (point->y))));
        g.setFont (uiFont (large));
        g.setColour (white.withAlpha (0.3f));
        g.drawText (note, to.area, juce::Justification::centred);
    }
    else if (caption_fade > 0.0f && caption.isNotEmpty())
    {
        // On a band that darkens what lies behind it.
        const auto band = to.area.withSizeKeepingCentre (to.area.getWidth(), 2.2f * large);
        juce::ColourGradient dark (canvasColour.withAlpha (0.0f), band.getTopLeft(), canvasColour.withAlpha (0.0f),
                                   band.getBottomLeft(), false);
        // The band is clear at its top and bottom and darkest in the middle, and it fades together
        // with the text.
        dark.addColour (0.5, canvasColour.withAlpha (0.75f * caption_fade));
        g.setGradientFill (dark);
        g.fillRect (band);
        g.setFont (uiFont (0.7f * large));
        g.setColour (white.withAlpha (0.85f * caption_fade));
        // One line only; long text may be squeezed to half its width before it is cut.
        g.drawFittedText (caption, to.area.reduced (20.0f).toNearestInt(), juce::Justification::centred, 1, 0.5f);
    }
}

void CurveDrawing::drawZoomBar (juce::Graphics& g) const
{
    const auto& window = state.window;
    const auto bar = window.bar();
    const auto opened = window.openness();
    const auto corner = 0.25f * bar.getHeight();
    // Other parts of this sheet are often repainted alone, and then drawing the small shape would
    // be wasted.
    if (! g.clipRegionIntersects (bar.expanded (2.0f).getSmallestIntegerContainer()))
        return;

    if (opened > 0.0f)
    {
        g.setColour (canvasColour.withAlpha (opened));
        g.fillRoundedRectangle (bar, corner);

        // The whole shape, small, so that one sees where one is.
        g.saveState();
        g.reduceClipRegion (bar.toNearestInt());
        // The margin of 2.5 pixels keeps the small curve's line clear of the bar's edges.
        const ShapeArea small{ bar.reduced (0.0f, 2.5f) };
        g.setOpacity (1.0f);
        drawShape (g, PAXE_SHAPE_Store (state.working.shape), small,
                   { accent().withAlpha (0.5f * opened), accent().withAlpha (0.15f * opened),
                     accent().withAlpha (0.1f * opened) },
                   1.0f);
        g.restoreState();

        const auto isLit = state.aimed.aim == Aim::thumb;
        g.setColour (white.withAlpha ((isLit ? 0.3f : 0.18f) * opened));
        g.fillRoundedRectangle (window.thumb(), corner);
        g.setColour (white.withAlpha ((isLit ? 0.95f : 0.6f) * opened));
        g.drawRoundedRectangle (window.thumb().reduced (0.5f), corner, 1.0f);
        // The hint waits until the bar is fully open, so it does not flicker up during the
        // opening.
        if (state.aimed.aim == Aim::zoomBar && opened == 1.0f)
        {
            g.setFont (uiFont (juce::jmax (11.0f, 0.7f * bar.getHeight())));
            g.setColour (white.withAlpha (0.8f));
            g.drawText (juce::translate ("UP=ZOOM IN"), bar.reduced (6.0f, 0.0f), juce::Justification::centredLeft);
        }
    }

    const auto box = window.magnifier();
    // The magnifier lights up under the pointer and stays lit while the bar is open.
    const auto colour = grey.interpolatedWith (white, juce::jmax (opened, zoom_hover));
    if (opened > 0.0f)
    {
        // Covers the bar behind the lens, which would otherwise show through.
        g.setColour (panel);
        g.fillRoundedRectangle (box, corner);
    }
    const auto unit = box.getWidth();
    const auto lens = juce::Rectangle<float> (0.52f * unit, 0.52f * unit)
                          .withPosition (box.getPosition() + juce::Point (0.16f * unit, 0.16f * unit));
    g.setColour (colour);
    g.drawEllipse (lens, juce::jmax (1.4f, 0.08f * unit));
    // The offset is 0.27 of the width along the diagonal, just more than the lens's radius of
    // 0.26, so the handle begins at the rim.
    const auto rim = lens.getCentre() + juce::Point (0.19f * unit, 0.19f * unit);
    g.drawLine ({ rim, box.getBottomRight() - juce::Point (0.14f * unit, 0.14f * unit) },
                juce::jmax (1.6f, 0.1f * unit));
}

void CurveDrawing::drawGridButtons (juce::Graphics& g) const
{
    // Both buttons are the same hexagon. The one that recalls has two hands as on a clock, and the
    // aimed one is mixed with white.
    const auto draw = [&] (juce::Rectangle<float> box, Aim aim, juce::Colour colour, bool hasHands)
    {
        juce::Path hexagon;
        hexagon.addPolygon (box.getCentre(), 6, 0.45f * box.getWidth());
        g.setColour (colour.interpolatedWith (white, state.aimed.aim == aim ? 0.7f : 0.0f));
        g.strokePath (hexagon, juce::PathStrokeType (1.6f, juce::PathStrokeType::curved));
        if (! hasHands)
            return;
        const auto c = box.getCentre();
        g.drawLine ({ c, c.translated (0.0f, -0.26f * box.getWidth()) }, 1.4f);
        g.drawLine ({ c, c.translated (0.2f * box.getWidth(), 0.0f) }, 1.4f);
    };
    if (! state.hasGrid)
        return;
    draw (gridButton (state.window), Aim::openGrid, accent(), false);
    // The button takes the colour of the level that it would bring back, and is missing while
    // there is none. aimAt() uses the same condition.
    if (state.gridLevel)
        draw (recallButton (state.window), Aim::recallGrid,
              PAXE_SHAPE_Store::MSH_get_level_colour (*state.gridLevel, 1.0f), true);
}

//======================================================================================================================
// Fades

void CurveDrawing::flash (juce::Range<float> range)
{
    // Nothing is repainted here; the next advance() lowers the fade and repaints the marks.
    flashed = range;
    flash_fade = 1.0f;
}

void CurveDrawing::refuse() { refuse_fade = 1.0f; }

void CurveDrawing::showCaption (const juce::String& text)
{
    // Empty text only lets go of the caption. The old words stay, so that they can still be read
    // while they fade.
    is_caption_held = text.isNotEmpty();
    if (! is_caption_held)
        return;
    caption_fall = quickFall;
    // The same text again, as while the pointer rests, costs no repaint.
    if (std::exchange (caption, text) != text)
        changed ({ top });
}

void CurveDrawing::flashCaption (const juce::String& text)
{
    caption = text;
    is_caption_held = false;
    caption_fade = 1.0f;
    // Longer text falls more slowly: 10 characters make the fade three times as slow as the quick
    // one.
    caption_fall = quickFall / (1.0f + 0.2f * (float) text.length()); // time to read it
}

bool CurveDrawing::advance (float seconds)
{
    auto moves = false;
    // The flash belongs to the marks and the other fades to the top, so each repaints only its own
    // sheet.
    if (follow (flash_fade, false, 4.9f, seconds))
    {
        moves = true;
        changed ({ marks });
    }
    auto isTop = follow (refuse_fade, false, 2.5f, seconds);
    // Added with |= and not ||, since every fade has to take its step even when an earlier one has
    // already moved.
    isTop |= follow (caption_fade, is_caption_held, 5.0f, caption_fall, seconds);
    isTop |= follow (zoom_hover, state.aimed.aim == Aim::magnifier, 7.3f, seconds);
    if (isTop)
        changed ({ top });
    // Tells the caller whether anything still moved in this step.
    return moves || isTop;
}
