/*
 * Finds out what a press at a pixel would do, and supplies the help text, cursor and button places
 * that go with it. aimAt() asks the shape what lies under the pointer and then tries the
 * candidates in order, the first match winning: points, the zoom controls, the grid's buttons, and
 * last what the tool does on the curve. For the block tool aimAtBlock() divides the canvas into
 * zones round the block. The state is only read.
 */
#include "editor/sgeditor/curve/CurveAim.h"

#include "editor/sgeditor/curve/CurveState.h"

#include <cmath>

namespace
{
using Cursor = juce::MouseCursor;

// Ties an aim to its help and cursor. Rows are found by their aim, so their order is free except
// for the first, which rowOf() falls back on.
struct Row
{
    Aim aim;
    AimText help;
    Cursor::StandardCursorType cursor;
};

// Without the dragging hand: the framework reads beyond the end of a buffer when it unpacks that picture.
constexpr Row rows[]{
    { Aim::nothing, { "", "" }, Cursor::NormalCursor },
    { Aim::movePoint, { "DRAG Point(s)", "(click to erase)" }, Cursor::PointingHandCursor },
    { Aim::moveSelection, { "DRAG Selection", "(dbl.click to erase)" }, Cursor::PointingHandCursor },
    { Aim::bendCurve, { "DRAG Cage Point", "(dbl.click to reset)" }, Cursor::PointingHandCursor },
    { Aim::addPoint, { "ADD Point", "(click to add point)" }, Cursor::CrosshairCursor },
    { Aim::lassoPoints, { "SELECT Points", "(click and drag)" }, Cursor::NormalCursor },
    { Aim::draw, { "DRAG to DRAW", "(click and drag)" }, Cursor::NormalCursor },
    { Aim::selectBlock, { "SELECT Block", "(dbl.click to Select all)" }, Cursor::IBeamCursor },
    { Aim::movePointsInBlock, { "GLOBAL MOVE", "(click and drag)" }, Cursor::PointingHandCursor },
    { Aim::moveBlock, { "MOVE block", "(SHIFT=UNSNAP)" }, Cursor::UpDownLeftRightResizeCursor },
    { Aim::copyBlock, { "COPY block", "(SHIFT=UNSNAP)" }, Cursor::UpDownLeftRightResizeCursor },
    { Aim::moveBlockStart, { "RESELECT Left", "(SHIFT=UNSNAP)" }, Cursor::LeftRightResizeCursor },
    { Aim::repeatLeft, { "REPEAT Left", "(SHIFT=UNSNAP)" }, Cursor::PointingHandCursor },
    { Aim::stretchLeft, { "EXPAND Left", "(SHIFT=UNSNAP)" }, Cursor::PointingHandCursor },
    { Aim::moveBlockEnd, { "RESELECT Right", "(SHIFT=UNSNAP)" }, Cursor::LeftRightResizeCursor },
    { Aim::repeatRight, { "REPEAT Right", "(SHIFT=UNSNAP)" }, Cursor::PointingHandCursor },
    { Aim::stretchRight, { "EXPAND Right", "(SHIFT=UNSNAP)" }, Cursor::PointingHandCursor },
    { Aim::moveStart, { "Set START", "SHIFT/dbl.click Menu" }, Cursor::LeftRightResizeCursor },
    { Aim::openGrid, { "CREATE MESHMOD", "SHIFT=beside the present ones" }, Cursor::PointingHandCursor },
    { Aim::recallGrid, { "RECALL MESHMOD", "Recall last MESHMOD" }, Cursor::PointingHandCursor },
    { Aim::magnifier, { "MOUSEWHEEL ZOOM", "Mousewheel to Zoom" }, Cursor::PointingHandCursor },
    { Aim::thumb, { "MOUSEWHEEL ZOOM", "Mousewheel to Zoom" }, Cursor::LeftRightResizeCursor },
    { Aim::zoomBar, { "MOUSEWHEEL ZOOM", "Mousewheel to Zoom" }, Cursor::UpDownLeftRightResizeCursor },
    { Aim::dragsPoint, { "SHIFT for GRID SNAP", "(Shake to un-SNAP)" }, Cursor::PointingHandCursor },
    { Aim::choosesWay, { "Drag to select MODE", "" }, Cursor::UpDownLeftRightResizeCursor },
    { Aim::dragsUpright, { "VERTICAL MODE", "(Left/Right for ANGLE)" }, Cursor::UpDownResizeCursor },
    { Aim::dragsSideways, { "HORIZONTAL MOVE", "(click and drag)" }, Cursor::LeftRightResizeCursor },
};

const Row& rowOf (Aim aim)
{
    const auto found = std::ranges::find (rows, aim, &Row::aim);
    return found != std::end (rows) ? *found : rows[0];
}

/** A pencil whose tip, at the lower left, is where it draws. */
Cursor pencilCursor()
{
    constexpr int size = 24;
    juce::Image image (juce::Image::ARGB, size, size, true);
    juce::Graphics g (image);
    juce::Path body, lead;
    body.addQuadrilateral (3.9f, 16.4f, 17.4f, 3.0f, 21.0f, 6.6f, 7.6f, 20.1f);
    body.addTriangle (3.9f, 16.4f, 7.6f, 20.1f, 1.5f, 22.5f);
    lead.addTriangle (2.5f, 19.9f, 4.1f, 21.5f, 1.5f, 22.5f);
    g.setColour (juce::Colours::black);
    g.strokePath (body, juce::PathStrokeType (2.0f, juce::PathStrokeType::curved));
    g.setColour (juce::Colours::white);
    g.fillPath (body);
    g.setColour (juce::Colours::black);
    g.fillPath (lead);
    g.drawLine (14.5f, 5.8f, 18.2f, 9.5f, 1.0f);
    // The hot spot at 1, 22 lies on the tip, which both triangles put at 1.5, 22.5.
    return { image, 1, size - 2 };
}

//======================================================================================================================

Aim aimAtBlock (const CurveState& state, juce::Point<float> at)
{
    constexpr float edge = 0.03f, corner = 0.04f; // of what is shown
    constexpr float narrow = 1.0f / 14.0f;        // beside such a block the edges lie further out
    constexpr float band = 0.1f, ends = 0.1f;     // of the height

    const auto& block = state.block;
    // Distances across are multiplied by the shown part of the shape, so the zones keep their size
    // on screen. With a quarter shown, the edge reach of 0.03 becomes 0.0075.
    const auto shown = state.window.width();
    // Counts from 0 at the top of the canvas to 1 at the bottom; it is negative in the margin
    // above.
    const auto down = 1.0f - at.y;

    // The start marker can be grabbed only in the margin above the canvas, so it never gets in the
    // way of the block below it.
    if (const auto marker = state.startX(); down < 0.0f && std::abs (at.x - marker) < 0.02f * shown)
        return Aim::moveStart;
    if (down < 0.0f || down > 1.0f || at.x < 0.0f || at.x > 1.0f || block.isEmpty())
        return Aim::selectBlock;

    const auto from = block.getStart(), to = block.getEnd();
    const auto isNear = [&] (float x, float within) { return std::abs (at.x - x) < within * shown; };
    const auto isTop = down<ends, isBottom = down> 1.0f - ends;
    // These corners are tested before the edges, which they overlap. Unzoomed, a block from 0.4
    // has its left corners at 0.33-0.41: at the top they repeat, at the bottom they stretch. A
    // block that begins at 0 has no room there.
    if (from > 0.0f && (isTop || isBottom) && isNear (from - edge * shown, corner))
        return isTop ? Aim::repeatLeft : Aim::stretchLeft;
    if (to < 1.0f && (isTop || isBottom) && isNear (to + edge * shown, corner))
        return isTop ? Aim::repeatRight : Aim::stretchRight;

    // Leaves some of a narrow block free to be grabbed. For 0.5-0.55 unzoomed, the edge zones
    // become 0.45-0.51 and 0.54-0.6, with the middle left for moving and copying.
    const auto aside = block.getLength() < narrow * shown ? 0.02f * shown : 0.0f;
    const auto isStart = isNear (from - aside, edge), isEnd = isNear (to + aside, edge);
    // Where both edge zones take in the pointer, the half of the block it is in decides.
    if (isStart || isEnd)
        return isStart && (! isEnd || at.x < block.clipValue (0.5f * (from + to))) ? Aim::moveBlockStart
                                                                                   : Aim::moveBlockEnd;
    // A block over the whole shape has nowhere to go. In others the upper band, 0.025-0.225 from
    // the top, copies and the lower one, 0.775-0.975, moves; between them a new block begins.
    if (block.contains (at.x) && block != CurveWindow::whole)
    {
        if (std::abs (down - 0.875f) < band)
            return Aim::moveBlock;
        if (std::abs (down - 0.125f) < band)
            return Aim::copyBlock;
    }
    return Aim::selectBlock;
}

bool isSelected (const PAXE_SHAPE& shape, const PAXE_SHAPE::HitResult& hit)
{
    // Asks for a hit on a point, whose segment is used as an index unchecked. The final point has
    // no segment of its own and keeps its flag in the last one.
    const auto& s = shape.segments[static_cast<size_t> (hit.segment)];
    return hit.hit == PAXE_SHAPE::Hit::finalPoint ? s.end_selected : s.point_selected;
}
} // namespace

juce::Rectangle<float> gridButton (const CurveWindow& window)
{
    const auto side = window.magnifier().getWidth();
    // As wide as the magnifier and centred above it, in the middle of the top margin.
    return juce::Rectangle<float> (side, side).withCentre ({ window.magnifier().getCentreX(), 0.5f * window.margin() });
}

juce::Rectangle<float> recallButton (const CurveWindow& window)
{
    // A step of 1.3 widths leaves 0.3 of a width between the two buttons.
    return gridButton (window).translated (-1.3f * window.magnifier().getWidth(), 0.0f);
}

AimText helpFor (Aim aim) { return rowOf (aim).help; }

// Drawing gets the pencil picture in place of the cursor in its row.
juce::MouseCursor cursorFor (Aim aim) { return aim == Aim::draw ? pencilCursor() : Cursor (rowOf (aim).cursor); }

Aimed aimAt (const CurveState& state, juce::Point<float> pixel)
{
    using Hit = PAXE_SHAPE::Hit;

    constexpr float reach = 2.0f; // pixels around small things
    const auto& window = state.window;
    const auto& shape = state.working.shape;
    const auto at = window.area().place (pixel);
    const auto isBlock = state.tool == ShapeTool::block;
    // The shape is asked with y counted from the top, hence the reversal.
    const auto hit = shape.get_X_Y_From_shape (at.x, 1.0f - at.y, state.viewWidth(), state.viewHeight(),
                                               fast_Bezier::shared(), isBlock, state.zoom());
    const auto isPoint = hit.hit == Hit::point || hit.hit == Hit::finalPoint;

    // The last point lies close to the buttons in the corners.
    constexpr float pointRadius = 6.0f;
    // Within 6 pixels a point goes before the buttons. Hits further off count too, but only once
    // the buttons have been tried.
    if (state.tool == ShapeTool::points && isPoint
        && window.area().pixel (hit.position.x, hit.position.y).getDistanceFrom (pixel) <= pointRadius)
        return { isSelected (shape, hit) ? Aim::moveSelection : Aim::movePoint, hit };

    if (window.magnifier().expanded (reach).contains (pixel))
        return { Aim::magnifier };
    // With the whole shape shown there is nothing to scroll, so the thumb acts as part of the bar.
    if (window.isOpen() && window.bar().expanded (reach).contains (pixel))
        return { window.range() != CurveWindow::whole && window.thumb().contains (pixel) ? Aim::thumb : Aim::zoomBar };
    if (state.hasGrid && gridButton (window).expanded (reach).contains (pixel))
        return { Aim::openGrid };
    if (state.hasGrid && state.gridLevel && recallButton (window).expanded (reach).contains (pixel))
        return { Aim::recallGrid };

    // An empty shape leaves nothing to aim at on the canvas, while the buttons above still answer.
    if (shape.segments.empty())
        return {};
    // Pencils draw wherever they are, but a stamp can also bend the curve by a handle.
    if (Pencil::isPencil (state.tool))
        return Pencil::isStamp (state.tool) && hit.hit == Hit::handle ? Aimed{ Aim::bendCurve, hit }
                                                                      : Aimed{ Aim::draw };

    if (isBlock)
    {
        // The slight widening takes in selected points that sit right on the block's ends despite
        // rounding.
        if (isPoint && isSelected (shape, hit) && state.block.expanded (1.0e-4f).contains (hit.position.x))
            return { Aim::movePointsInBlock, hit };
        return { aimAtBlock (state, at) };
    }
    if (isPoint)
        return { isSelected (shape, hit) ? Aim::moveSelection : Aim::movePoint, hit };
    if (hit.hit == Hit::handle)
        return { Aim::bendCurve, hit };
    // A hit on the curve adds a point only between the sides of the canvas; elsewhere it falls
    // through to the lasso.
    if (hit.hit == Hit::curve && window.getCanvas().getHorizontalRange().contains (pixel.x))
        return { Aim::addPoint, hit };
    return { Aim::lassoPoints };
}
