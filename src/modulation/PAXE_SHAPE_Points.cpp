#include "modulation/PAXE_SHAPE.h"

#include <algorithm>
#include <cmath>
#include <span>

using Point = juce::Point<float>;

namespace
{
/** The nearest grid line within the limits, or the limit where no line lies between them. */
float snapped (float value, int grid, float min, float max)
{
    if (grid >= 2)
    {
        const float lines = (float) grid;
        const float step = 1.0f / lines;
        value = std::floor (value * lines + 0.5f) * step;

        if (value < min)
            value = std::floor (lines * min + 0.999999f) * step;
        else if (value > max)
            value = std::floor (lines * max) * step;
    }

    return std::max (min, std::min (max, value));
}

/** Relative height of a curve at relative x. Swapping the pair gives relative x at relative height. */
float curveAt (const fast_Bezier& table, float place, float along, float across)
{
    fast_Bezier::Recent recent;
    return along == across ? place : table.heightAt (place, along, across, recent);
}
} // namespace

//==============================================================================
PAXE_SHAPE::HitResult PAXE_SHAPE::get_X_Y_From_shape (float x, float y, int viewWidth, int viewHeight,
                                                      const fast_Bezier& table, bool pointsOnly, float zoom) const
{
    // Distances are those seen in the view, in view heights.
    constexpr float nearPoint = 0.028f;
    constexpr float nearSelectedPoint = 0.035f;
    constexpr float nearCrowdedHandle = 0.003f; // lets the point win where a handle lies on it
    constexpr float nearCurve = 0.015f;
    constexpr float farFromCurve = 0.2f;

    if (segments.empty())
        return {};

    const float aspect = (float) viewWidth / (float) std::max (1, viewHeight);
    const Point pointer (x, 1.0f - y);
    const auto distance = [aspect] (Point a, Point b) { return std::hypot (aspect * (a.x - b.x), a.y - b.y); };
    const auto reach = [] (bool selected) { return selected ? nearSelectedPoint : nearPoint; };
    const int last = (int) segments.size() - 1;

    // The nearest of all that are in reach.
    HitResult result{ Hit::nothing, segmentAt (x), {} };
    float nearest = 1.0f;
    const auto offer = [&] (Hit hit, int segment, Point place, float within)
    {
        const auto away = distance (place, pointer);

        if (away < within && away < nearest)
        {
            nearest = away;
            result = { hit, segment, place };
        }
    };

    for (int i = 0; i <= last; ++i)
    {
        const auto& s = segments[(size_t) i];
        offer (Hit::point, i, s.start(), reach (s.point_selected));

        if (i == last)
            offer (Hit::finalPoint, i, s.end(), reach (s.end_selected));

        if (! pointsOnly && s.hasHandle (zoom))
        {
            const bool crowded =
                distance (s.handle(), s.start()) <= nearPoint || distance (s.handle(), s.end()) <= nearPoint;
            offer (Hit::handle, i, s.handle(), crowded ? nearCrowdedHandle : nearPoint);
        }
    }

    if (result.hit != Hit::nothing)
        return result;

    const auto& s = segments[(size_t) result.segment];

    if (pointsOnly || ! (s.X1 <= x && x < s.X2))
        return result;

    // The curve runs near the chord between its points straight above or below the pointer and straight beside it; the
    // foot of the perpendicular onto that chord counts as the nearest curve point.
    const float above = s.Y1 + s.height * curveAt (table, (x - s.X1) / (s.X2 - s.X1), s.CX, s.CY);
    const float dy = above - pointer.y;

    if (! (std::abs (dy) <= farFromCurve))
        return result;

    const float relativeHeight = (pointer.y - s.Y1) / s.height;
    const bool hasBeside = relativeHeight >= 0.0f && relativeHeight < 1.0f;
    const float beside = s.X1 + s.width * (hasBeside ? curveAt (table, relativeHeight, s.CY, s.CX) : -1.0f);
    const float dx = x - beside;
    const float squaredChord = aspect * dx * aspect * dx + dy * dy;
    const float foot = squaredChord > 0.0f ? 1.0f - dy * dy / squaredChord : 1.0f;

    result.position = { beside + dx * foot, pointer.y + dy * foot };

    if (distance (result.position, pointer) < nearCurve)
        result.hit = Hit::curve;

    return result;
}

void PAXE_SHAPE::Selection_Point_Select (juce::Rectangle<float> area, bool withHandles, bool add)
{
    if (! add)
        for (auto& segment : segments)
            segment.point_selected = segment.handle_selected = segment.end_selected = false;

    if (area.isEmpty())
        return;

    const auto inside = [&area] (Point p) { return area.contains (p.x, 1.0f - p.y); };

    for (auto& segment : segments)
    {
        segment.point_selected |= inside (segment.start());
        segment.handle_selected |= withHandles && inside (segment.handle());
        segment.end_selected |= inside (segment.end());
    }

    // Where two segments meet, the start of the later one stands for the point.
    for (size_t i = 1; i < segments.size(); ++i)
        if (segments[i].point_selected)
            segments[i - 1].end_selected = false;
}

void PAXE_SHAPE::link_unlink (int point)
{
    if (segments.empty() || (point != 0 && point != (int) segments.size()))
        return;

    LI = ! LI;

    if (LI)
    {
        auto& first = segments.front();
        first.X1 = 0.0f;
        first.Y1 = clampUnit (segments.back().Y2, first.Y1);
        first.update_size();
    }
}

//==============================================================================
void PAXE_SHAPE::Drag_Start_X1 (int point, int viewWidth, int viewHeight)
{
    const int count = (int) segments.size();

    if (point < 0 || point > count || count == 0)
        return;

    Drag_Stop();
    draggedPoint = point;

    const Point perPixel (1.0f / (float) std::max (1, viewWidth), -1.0f / (float) std::max (1, viewHeight));
    const auto selected = [this, count] (int i)
    { return i < count ? segments[(size_t) i].point_selected : segments.back().end_selected; };

    const auto hold = [&] (int i)
    {
        if (i == count)
        {
            segments.back().endGrip = { true, segments.back().end(), perPixel, 1.0f, 1.0f };
            return;
        }

        auto& s = segments[(size_t) i];
        const float left = i > 0 ? segments[(size_t) i - 1].X1 : 0.0f;
        s.pointGrip = { true, s.start(), perPixel, left, i > 0 ? s.X2 : 0.0f };
    };

    hold (point);
    grabOrigin = point < count ? segments[(size_t) point].start() : segments.back().end();

    if (! selected (point))
        return;

    int first = count, last = 0, held = 0;

    for (int i = 0; i <= count; ++i)
        if (selected (i))
        {
            hold (i);
            first = std::min (first, i);
            last = i;
            ++held;
        }

    // Neighbouring points move as one within the space that all of them have. The last point alone has none.
    if (held != last - first + 1 || first == count)
        return;

    const float left = first > 0 ? segments[(size_t) first].pointGrip.xMin : 0.0f;
    const float right = last < count ? segments[(size_t) last].pointGrip.xMax : 1.0f;

    for (int i = std::max (1, first); i <= std::min (last, count - 1); ++i)
    {
        segments[(size_t) i].pointGrip.xMin = left;
        segments[(size_t) i].pointGrip.xMax = right;
    }
}

void PAXE_SHAPE::Drag_Start_XC (int index, int viewWidth, int viewHeight, float zoom)
{
    const auto draggable = [zoom] (const PAXE_SHAPE_SEGMENT& s)
    { return s.hasHandle (zoom) && s.width != 0.0f && s.height != 0.0f; };

    if (index < 0 || index >= (int) segments.size() || ! draggable (segments[(size_t) index]))
        return;

    Drag_Stop();
    const bool withSelected = segments[(size_t) index].handle_selected;

    for (int i = 0; i < (int) segments.size(); ++i)
    {
        auto& s = segments[(size_t) i];

        if (i != index && ! (withSelected && s.handle_selected && draggable (s)))
            continue;

        // Relative to the segment's own box, whose height counts downwards when the segment falls.
        const Point boxPixels (s.width * (float) std::max (1, viewWidth), -s.height * (float) std::max (1, viewHeight));
        s.handleGrip = { true, { s.CX, s.CY }, { 1.0f / boxPixels.x, 1.0f / boxPixels.y }, 0.0f, 1.0f };
    }
}

Point PAXE_SHAPE::Drag (const DragMove& move)
{
    constexpr float narrowestBlock = 0.001f;
    constexpr float leastTilt = 0.001f;

    const int count = (int) segments.size();
    Point lastCurve (0.5f, 0.5f);

    if (! move.pixels.isFinite() || ! std::isfinite (move.tilt))
        return lastCurve;

    // A block is stretched on both sides of the grabbed point, which itself follows the pointer.
    const auto stretched = [&] (int point, Point from, Point grabbed)
    {
        const float low = move.block->getStart(), high = move.block->getEnd();
        const float grabFrom = std::clamp (grabOrigin.x, low, high), grabTo = std::clamp (grabbed.x, low, high);
        auto to = from;

        if (point == draggedPoint && point > 0)
            to.x = grabTo;
        else if (from.x > grabOrigin.x && grabFrom < high)
            to.x = high - (high - from.x) * (high - grabTo) / (high - grabFrom);
        else if (from.x <= grabOrigin.x && grabFrom > low)
            to.x = low + (from.x - low) * (grabTo - low) / (grabFrom - low);

        if (from.y > grabOrigin.y)
            to.y = 1.0f - (1.0f - from.y) * (1.0f - grabbed.y) / (1.0f - grabOrigin.y);
        else if (from.y < grabOrigin.y)
            to.y = from.y * grabbed.y / grabOrigin.y;
        else
            to.y = grabbed.y;

        if (std::abs (move.tilt) > leastTilt)
            to.y += (to.x - grabOrigin.x) * move.tilt * to.y;

        return to;
    };

    // Every point finds its place before any segment is put in order: points that move together never pass each other.
    for (int point = 0; point <= count; ++point)
    {
        const auto* grip = count == 0      ? nullptr
                           : point < count ? &segments[(size_t) point].pointGrip
                                           : &segments.back().endGrip;

        if (grip == nullptr || ! grip->held)
            continue;

        float xMin = grip->xMin, xMax = grip->xMax;
        auto to = grip->origin + move.pixels * grip->perPixel;

        if (move.block)
        {
            if (move.block->getLength() <= narrowestBlock)
                continue;

            to = stretched (point, grip->origin, grabOrigin + move.pixels * grip->perPixel);

            if (point > 0 && point < count)
            {
                xMin = move.block->getStart();
                xMax = move.block->getEnd();
            }
        }

        to = { snapped (to.x, move.gridX, xMin, xMax), snapped (to.y, move.gridY, 0.0f, 1.0f) };

        if (point < count)
        {
            segments[(size_t) point].X1 = to.x;
            segments[(size_t) point].Y1 = to.y;
        }

        if (point > 0)
        {
            segments[(size_t) point - 1].X2 = to.x;
            segments[(size_t) point - 1].Y2 = to.y;
        }

        if (LI && ! move.block && point == 0)
            segments.back().Y2 = to.y;

        if (LI && ! move.block && point == count)
            segments.front().Y1 = to.y;
    }

    for (auto& s : segments)
    {
        s.update_size();

        if (! s.handleGrip.held)
            continue;

        const auto to = s.handleGrip.origin + move.pixels * s.handleGrip.perPixel;
        s.CX = clampUnit (to.x);
        s.CY = clampUnit (to.y);

        if (move.gridX >= 2)
        {
            const float x = snapped (s.handle().x, move.gridX, s.X1, s.X2);
            s.CX = clampUnit (s.width > 0.0f ? (x - s.X1) / s.width : x);
        }

        if (move.gridX >= 2 && move.gridY >= 2)
        {
            const float y = snapped (s.handle().y, move.gridY, std::min (s.Y1, s.Y2), std::max (s.Y1, s.Y2));
            s.CY = clampUnit (s.height != 0.0f ? (y - s.Y1) / s.height : y);
        }

        lastCurve = { s.CX, s.CY };
    }

    return lastCurve;
}

void PAXE_SHAPE::Drag_Stop()
{
    for (auto& s : segments)
        s.pointGrip.held = s.handleGrip.held = s.endGrip.held = false;
}

bool PAXE_SHAPE::isDragged() const
{
    return std::any_of (segments.begin(), segments.end(), [] (const auto& s) { return s.isDragged(); });
}

//==============================================================================
void PAXE_SHAPE::insert_point_in_segment (int index, float x, float y)
{
    constexpr float leastRun = 0.001f; // keeps the slope of a steep tangent finite
    constexpr float parallel = 0.05f;  // difference of slope below which two tangents count as one line
    constexpr float crowded = 0.15f;   // a handle in a corner of its box is kept this far away from it

    if (index < 0 || index >= (int) segments.size())
        return;

    const PAXE_SHAPE_SEGMENT s = segments[(size_t) index];

    if (! (x >= s.X1 && x <= s.X2) || std::isnan (y))
        return;

    const Point start = s.start(), end = s.end(), control = s.handle(), split (x, clampUnit (y));

    const auto curveAtTime = [&] (float t)
    { return start * (1 - t) * (1 - t) * (1 - t) + control * 3.0f * t * (1 - t) + end * t * t * t; };

    const auto slopeAtTime = [&] (float t)
    {
        const auto way = end * 3.0f * t * t + control * 3.0f * (1 - 2 * t) - start * 3.0f * (1 - t) * (1 - t);
        return way.y / (std::abs (way.x) < leastRun ? std::copysign (leastRun, way.x) : way.x);
    };

    // The time at which the curve passes closest to the split.
    const int steps = (int) (2000.0f * std::hypot (s.width, s.height)) + 99;
    float splitTime = 1.0f, closest = 10.0f;

    for (int k = 1; k <= steps; ++k)
    {
        const float t = (float) k / (float) steps;
        const float distance = curveAtTime (t).getDistanceSquaredFrom (split);

        if (distance < closest)
        {
            closest = distance;
            splitTime = t;
        }
    }

    // The handle of each half goes where the tangents at its two ends meet.
    const auto curveBetween = [&] (Point from, float fromSlope, Point to, float toSlope) -> Point
    {
        if (std::abs (fromSlope - toSlope) <= parallel)
            return { 0.5f, 0.5f };

        const float meetX = (to.y - from.y + fromSlope * from.x - toSlope * to.x) / (fromSlope - toSlope);
        const float meetY = from.y + fromSlope * (meetX - from.x);
        const Point curve (clampUnit ((meetX - from.x) / (to.x - from.x), 0.5f),
                           clampUnit ((meetY - from.y) / (to.y - from.y), 0.5f));

        if (curve.x < crowded && curve.y < crowded)
            return { crowded, crowded };

        if (curve.x > 1.0f - crowded && curve.y > 1.0f - crowded)
            return { 1.0f - crowded, 1.0f - crowded };

        return curve;
    };

    Point firstCurve (0.5f, 0.5f), secondCurve (0.5f, 0.5f);

    if (x > s.X1 && x < s.X2)
    {
        const float startSlope = slopeAtTime (1.0f / (float) steps); // at 0 itself the curve may stand still
        const float splitSlope = slopeAtTime (splitTime);
        firstCurve = curveBetween (start, startSlope, split, splitSlope);
        secondCurve = curveBetween (split, splitSlope, end, slopeAtTime (1.0f));
    }

    segments[(size_t) index] = PAXE_SHAPE_SEGMENT (segmentBetween (start, split, firstCurve));
    segments.insert (segments.begin() + index + 1, PAXE_SHAPE_SEGMENT (segmentBetween (split, end, secondCurve)));

    for (auto& before : std::span (segments).first ((size_t) index))
        before.clearSelection();

    for (auto& after : std::span (segments).subspan ((size_t) index + 2))
        after = PAXE_SHAPE_SEGMENT (static_cast<const PAXE_SHAPE_SEGMENT_Store&> (after)); // keeps only its curve
}

bool PAXE_SHAPE::Chop_Segment_with_index_returned (float x, const fast_Bezier& table)
{
    if (! (x > 0.0f && x < 1.0f))
        return false;

    for (const auto& s : segments)
        if (s.X1 == x)
            return false;

    for (int i = 0; i < (int) segments.size(); ++i)
    {
        const auto& s = segments[(size_t) i];

        if (x < s.X1 || x > s.X2)
            continue;

        const float along = s.width > 0.0f ? clampUnit ((x - s.X1) / s.width) : 0.0f;
        insert_point_in_segment (i, x, s.Y1 + s.height * curveAt (table, along, s.CX, s.CY));
        return true;
    }

    return false;
}

void PAXE_SHAPE::Chop_Segment (float x, const fast_Bezier& table)
{
    Repare_in_case_lot_of_point_mess();
    Chop_Segment_with_index_returned (x, table);
}
