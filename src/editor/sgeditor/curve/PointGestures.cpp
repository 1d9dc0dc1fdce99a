/*
 * Turns a press on points, handles or free canvas into a gesture that edits the working shape
 * until the hand lets go. The factory picks the gesture from what was aimed at, and each gesture
 * reads the shared curve state anew while it drags. What a click did to a point is noted in that
 * state, so that the second press and the double click that follow don't undo or repeat it.
 * Sending the shape on is not done here.
 */
#include "editor/sgeditor/curve/CurveGesture.h"

#include <cmath>

namespace
{
using Hit = PAXE_SHAPE::Hit;

// A point has the number of the segment it starts. The final point starts none, so it gets the
// number after its segment.
int pointOf (const PAXE_SHAPE::HitResult& hit) { return hit.hit == Hit::finalPoint ? hit.segment + 1 : hit.segment; }

int countSelected (const PAXE_SHAPE& shape)
{
    auto count = 0;
    for (const auto& s : shape.segments)
        count += s.point_selected;
    // Segments answer for their start points; the end of the last one has a flag of its own and is
    // added here. An empty shape gives 0.
    return count + (! shape.segments.empty() && shape.segments.back().end_selected);
}

// Needs at least one segment, as a number past the last start falls back to the end of the last
// segment.
juce::Point<float> placeOf (const PAXE_SHAPE& shape, int point)
{
    const auto count = static_cast<int> (shape.segments.size());
    return point < count ? shape.segments[static_cast<size_t> (point)].start() : shape.segments.back().end();
}

/** A quick shake of the hand, which lifts the snap. */
class Shake
{
public:
    // True on a turn of direction that ends a fast enough sweep. Must be given every move of the
    // drag, since it measures from the move before.
    bool feel (const CurvePointer& p)
    {
        constexpr auto longestMs = 139u, pauseMs = 2000u;
        constexpr auto leastSpeed = 0.5f; // pixels per millisecond

        const auto step = p.pixel.x - std::exchange (lastX, p.pixel.x);
        // Standing still or going on the same way is no turn. A pause keeps the old direction, so
        // a turn after it is still noticed.
        if (step == 0.0f || step * way >= 0.0f)
        {
            way = step != 0.0f ? step : way;
            return false;
        }
        way = step;
        // Time and place of the turn are stored even if the tests below fail, so each sweep is
        // measured from the latest turn. At least 1 ms is counted, for turns within the same
        // millisecond.
        const auto passed = juce::jmax (1u, p.timeMs - std::exchange (turnedMs, p.timeMs));
        const auto length = std::abs (p.pixel.x - std::exchange (turnedX, p.pixel.x));
        // A sweep of 60 pixels in 100 ms passes, as 50 are needed; 40 pixels don't. After a shake,
        // others are ignored for two seconds.
        if (passed > longestMs || length < leastSpeed * static_cast<float> (passed) || p.timeMs - feltMs < pauseMs)
            return false;
        feltMs = p.timeMs;
        return true;
    }

private:
    float lastX = 0.0f, turnedX = 0.0f, way = 0.0f;
    std::uint32_t turnedMs = 0, feltMs = 0;
};

//======================================================================================================================

class PointDrag final : public CurveGesture
{
public:
    enum class Click
    {
        keeps,
        erases
    };

    // Origin and group size are taken from the shape as it was when pressed; later moves are
    // reckoned from there.
    PointDrag (CurveState& s, int p, Click c)
        : CurveGesture (s)
        , point (p)
        , click (c)
        , origin (placeOf (s.working.shape, p))
        , isGroup (countSelected (s.working.shape) > 1)
    {
        state.working.shape.Drag_Start_X1 (point, state.viewWidth(), state.viewHeight());
    }

    Aim aim() const override { return Aim::dragsPoint; }

    void drag (const CurvePointer& p) override
    {
        constexpr float detent = 8.0f; // pixels that a group stays in line

        if (shake.feel (p))
        {
            // A second shake brings the snap back. All points light up as a sign of the change.
            snaps = ! snaps;
            for (auto& s : state.working.shape.segments)
                s.point_highlight = s.end_highlight = 1.0f;
        }
        // Travel counts from the press, not from the last move. For a group, (20, 5) becomes (20,
        // 0); from 8 pixels on, an axis follows in full.
        auto travel = p.travel();
        if (isGroup && snaps)
            travel = { std::abs (travel.x) < detent ? 0.0f : travel.x, std::abs (travel.y) < detent ? 0.0f : travel.y };

        PAXE_SHAPE::DragMove move{ travel };
        if (snaps && state.snaps)
        {
            move.gridX = state.gridX;
            move.gridY = state.gridY;
        }
        else if (snaps && state.notes.isOn() && travel.y != 0.0f)
        {
            // Pixels run downwards and heights upwards, hence the minus. From origin 0.5 on a
            // height of 200, a travel of -50 asks for 0.75; if that row lies at 0.8, the travel
            // becomes -60. Without vertical travel the point keeps its height, even between two
            // rows.
            const auto height = static_cast<float> (state.viewHeight());
            const auto note = state.notes.rowAt (juce::jlimit (0.0f, 1.0f, origin.y - travel.y / height));
            move.pixels.y = (origin.y - juce::jlimit (0.0f, 1.0f, state.notes.heightOf (note))) * height;
        }
        state.working.shape.Drag (move);
        state.pointer = placeOf (state.working.shape, point);
    }

    void release (const CurvePointer& p) override
    {
        if (p.hasMoved || click == Click::keeps)
            return;
        // The shape may refuse to give up a point, so the click counts as an erasure only if a
        // segment has gone.
        const auto count = state.working.shape.segments.size();
        state.working.shape.remove_point_X1 (point);
        if (state.working.shape.segments.size() < count)
            state.clicked = CurveState::Clicked::erasedPoint;
    }

private:
    const int point;
    const Click click;
    const juce::Point<float> origin;
    const bool isGroup;
    bool snaps = true;
    Shake shake;
};

/** Bends one segment, or all whose handles are selected with it. With a stamp in the hand, also what it stamps. */
class HandleDrag final : public CurveGesture
{
public:
    HandleDrag (CurveState& s, int segment)
        : CurveGesture (s)
    {
        state.working.shape.Drag_Start_XC (segment, state.viewWidth(), state.viewHeight(), state.zoom());
    }

    Aim aim() const override { return Aim::bendCurve; }

    void drag (const CurvePointer& p) override
    {
        PAXE_SHAPE::DragMove move{ p.travel() };
        if (state.snaps)
        {
            move.gridX = state.gridX;
            move.gridY = state.gridY;
        }
        // The drag returns the curve it arrived at. For an attack it is stored mirrored: (0.3,
        // 0.8) becomes (0.7, 0.2), and the pencil's dab turns it back.
        const auto curve = state.working.shape.Drag (move);
        if (state.tool == ShapeTool::decay)
            state.pencil.curve = curve;
        else if (state.tool == ShapeTool::attack)
            state.pencil.curve = juce::Point (1.0f, 1.0f) - curve;
    }
};

class Lasso final : public CurveGesture
{
public:
    explicit Lasso (CurveState& s)
        : CurveGesture (s)
        , before (s.working.shape)
    {
    }
    // The rectangle lives in the shared state and must go with the gesture, however that ends.
    ~Lasso() override { state.lasso.reset(); }

    Aim aim() const override { return Aim::lassoPoints; }

    void drag (const CurvePointer& p) override
    {
        constexpr float least = 7.0f; // pixels; less is a click
        // Holds only until the rectangle exists; after that it may shrink below 7 pixels again.
        if (! state.lasso && std::abs (p.travel().x) <= least && std::abs (p.travel().y) <= least)
            return;
        const auto area = state.window.area();
        state.lasso = juce::Rectangle<float> (area.place (p.pressed), area.place (p.pixel));

        auto& shape = state.working.shape;
        // Each move starts from the selection at the press, so points that the rectangle has left
        // again don't stay caught.
        for (size_t i = 0; i < juce::jmin (shape.segments.size(), before.segments.size()); ++i)
        {
            shape.segments[i].point_selected = before.segments[i].point_selected;
            shape.segments[i].handle_selected = before.segments[i].handle_selected;
            shape.segments[i].end_selected = before.segments[i].end_selected;
        }
        // The selection takes its rectangle upside down: 0.2 to 0.5 goes in as 0.5 to 0.8.
        const auto& l = *state.lasso;
        shape.Selection_Point_Select ({ l.getX(), 1.0f - l.getBottom(), l.getWidth(), l.getHeight() }, true,
                                      p.keys.isShiftDown());
    }

    void release (const CurvePointer&) override
    {
        if (! state.lasso)
            state.selectNone();
    }

private:
    const PAXE_SHAPE before;
};

class PencilStroke final : public CurveGesture
{
public:
    PencilStroke (CurveState& s, const CurvePointer& p)
        : CurveGesture (s)
        , last (s.window.area().place (p.pixel))
    {
        state.selectNone();
    }

    Aim aim() const override { return Aim::draw; }

    void drag (const CurvePointer& p) override
    {
        const auto to = state.window.area().place (p.pixel);
        // Without snap the y grid is 0, which leaves levels free; the x grid holds either way.
        // Starting at the last place joins the strokes without a gap.
        state.pencil.stroke (state.working.shape, state.tool, last, to, { state.gridX, state.snaps ? state.gridY : 0 });
        last = to;
    }

    void release (const CurvePointer& p) override
    {
        // A click without a move has drawn nothing yet; a stroke of no length makes one dab.
        if (! p.hasMoved)
            drag (p);
    }

private:
    juce::Point<float> last;
};
} // namespace

std::unique_ptr<CurveGesture> pointGesture (CurveState& state, const Aimed& aimed, const CurvePointer& pointer)
{
    using Clicked = CurveState::Clicked;
    auto& shape = state.working.shape;
    // What the last click did matters only to a second or later press of the same series.
    const auto clicked = pointer.clicks > 1 ? state.clicked : Clicked::nothing;
    const auto what = aimed.aim;
    // A click erases just a single aimed point, and not one that the press before has added.
    if (isAny (what, { Aim::movePoint, Aim::moveSelection }))
        return std::make_unique<PointDrag> (
            state, pointOf (aimed.hit),
            what == Aim::movePoint && clicked == Clicked::nothing ? PointDrag::Click::erases : PointDrag::Click::keeps);
    if (what == Aim::bendCurve)
        return std::make_unique<HandleDrag> (state, aimed.hit.segment);
    if (what == Aim::draw)
        return std::make_unique<PencilStroke> (state, pointer);
    if (what == Aim::addPoint && clicked != Clicked::erasedPoint)
    {
        shape.insert_point_in_segment (aimed.hit.segment, aimed.hit.position.x, aimed.hit.position.y);
        state.clicked = Clicked::addedPoint;
        // The new point splits its segment and starts the second half, hence the number one
        // higher. The aim is changed to it, so the same press goes on to drag it.
        const auto point = aimed.hit.segment + 1;
        state.aimed = { Aim::movePoint, { Hit::point, point, aimed.hit.position } };
        return std::make_unique<PointDrag> (state, point, PointDrag::Click::keeps);
    }
    // An addPoint press right after an erasure lands here too, so a double click on a point
    // doesn't put it back.
    return isAny (what, { Aim::addPoint, Aim::lassoPoints }) ? std::make_unique<Lasso> (state) : nullptr;
}

//======================================================================================================================

namespace
{
void straighten (PAXE_SHAPE_SEGMENT& s) { s.CX = s.CY = 0.5f; }

void erase (PAXE_SHAPE& shape, int point)
{
    // If the pressed point can't be removed, the rest of the selection stays as well.
    if (! shape.remove_point_X1 (point))
        return;
    for (int i = 1; i < static_cast<int> (shape.segments.size());)
        if (! (shape.segments[static_cast<size_t> (i)].point_selected && (shape.remove_point_X1 (i), true)))
            ++i;
    shape.Selection_Point_Select ({}, false, false);
}
} // namespace

void doubleClick (CurveState& state, const Aimed& aimed)
{
    // One of the two clicks has already added or erased a point, and that was the whole edit.
    if (state.clicked != CurveState::Clicked::nothing)
        return;
    auto& shape = state.working.shape;
    const auto what = aimed.aim;
    if (isAny (what, { Aim::movePoint, Aim::moveSelection, Aim::movePointsInBlock }))
    {
        // Has to come before the erasure, after which the number may mean another point.
        shape.link_unlink (pointOf (aimed.hit));
        erase (shape, pointOf (aimed.hit));
    }
    else if (what == Aim::bendCurve)
    {
        auto& bent = shape.segments[static_cast<size_t> (aimed.hit.segment)];
        const auto withOthers = bent.handle_selected;
        straighten (bent);
        if (withOthers)
            for (auto& s : shape.segments)
                if (s.handle_selected)
                    straighten (s);
        // The stamps go back to a straight flank along with the segment.
        state.pencil.curve = { 0.5f, 0.5f };
    }
    else if (what == Aim::lassoPoints)
        state.selectPoints (CurveWindow::whole);
    else if (what == Aim::moveStart)
        shape.ST = 0.0f;
    else if (what == Aim::draw)
        state.pencil.curve = { 0.5f, 0.5f };
}
