#include "modulation/PAXE_SHAPE.h"

#include <algorithm>
#include <cmath>

using Point = juce::Point<float>;

namespace
{
constexpr size_t mostSegmentsToDouble = 256;

/** From the lowest to the highest point; empty for a flat shape. */
juce::Range<float> heightsOf (const PAXE_SHAPE& shape)
{
    float low = 1.0f, high = 0.0f;

    for (const auto& s : shape.segments)
    {
        low = std::min ({ low, s.Y1, s.Y2 });
        high = std::max ({ high, s.Y1, s.Y2 });
    }

    return low < high ? juce::Range<float> (low, high) : juce::Range<float>();
}
} // namespace

//==============================================================================
void PAXE_SHAPE::insert_shape_STEP_no_repare (const PAXE_SHAPE& source, float x0, float x1, bool highlight)
{
    if (x0 == x1 || std::isnan (x0) || std::isnan (x1))
        return;

    auto inserted = source;

    if (x0 > x1)
    {
        inserted.function_FLIP_H();
        std::swap (x0, x1);
    }

    std::vector<PAXE_SHAPE_SEGMENT> result;

    const auto append = [&] (const PAXE_SHAPE_SEGMENT_Store& curve, float pointLight, float endLight)
    {
        auto& s = result.emplace_back (curve);

        if (highlight)
        {
            s.point_highlight = pointLight;
            s.end_highlight = endLight;
        }
    };

    // Parts are joined by a straight segment, vertical or without any length where they meet at the same x.
    const auto join = [&] (Point to)
    {
        if (! result.empty())
            append (segmentBetween (result.back().end(), to), 1.0f, 1.0f);
    };

    if (x0 > 0.0f)
        for (const auto& s : segments)
            if (s.X1 < x0 && s.X2 <= x0)
                append (s, s.point_highlight, s.end_highlight);

    for (size_t i = 0; i < inserted.segments.size(); ++i)
    {
        auto s = clampedToUnit (inserted.segments[i]);
        s.X1 = s.X1 * (x1 - x0) + x0;
        s.X2 = s.X2 * (x1 - x0) + x0;

        if (i == 0)
            join ({ s.X1, s.Y1 });

        append (s, 1.0f, 1.0f);
    }

    if (x1 < 1.0f)
    {
        bool joined = false;

        for (const auto& s : segments)
        {
            if (s.X1 < x1 || s.X2 <= x1)
                continue;

            if (! std::exchange (joined, true))
                join (s.start());

            append (s, s.point_highlight, s.end_highlight);
        }
    }

    if (! result.empty())
        segments = std::move (result);
}

void PAXE_SHAPE::draw_step_Lin (float x1, float x2, float penX, float penY, const fast_Bezier& table)
{
    constexpr float beside = 1.0e-6f;

    const int count = (int) segments.size();
    Chop_Segment (x1, table);
    Chop_Segment (x2, table);

    // Only segments that the shape had before count as ending at the cell, so on a shape without a point there the ramp
    // always runs from the curve to the pen.
    const auto endsAtCell =
        std::find_if (segments.begin(), segments.begin() + count, [x2] (const auto& s) { return s.X2 == x2; });
    const auto startsAtCell =
        std::find_if (segments.rbegin(), segments.rend(), [x1] (const auto& s) { return s.X1 == x1; });
    const bool hasEnd = endsAtCell != segments.begin() + count, hasStart = startsAtCell != segments.rend();

    float from = clampUnit (penY), to = from;

    if (hasEnd && hasStart)
    {
        if (segmentAt (penX) >= count)
            return;

        if (penX < (x1 + x2) / 2.0f)
            to = clampUnit (get_value_at_X_Position (x2 + beside, table));
        else
            from = clampUnit (get_value_at_X_Position (x1 - beside, table));
    }
    else if (hasEnd)
    {
        to = clampUnit (endsAtCell->Y2);
    }
    else if (hasStart)
    {
        from = clampUnit (startsAtCell->Y1);
    }

    PAXE_SHAPE ramp;
    ramp.segments.emplace_back (segmentBetween ({ 0.0f, from }, { 1.0f, to }));
    insert_shape_STEP_no_repare (ramp, x1, x2, true);
    Repare_in_case_lot_of_point_mess();
}

void PAXE_SHAPE::draw_step_H (float x1, float x2, float y, const fast_Bezier& table)
{
    if (segments.empty())
        return;

    Chop_Segment (x1, table);
    Chop_Segment (x2, table);

    PAXE_SHAPE level;
    level.segments.emplace_back (segmentBetween ({ 0.0f, y }, { 1.0f, y }));
    insert_shape_STEP_no_repare (level, x1, x2, true);
    Repare_in_case_lot_of_point_mess();
}

//==============================================================================
void PAXE_SHAPE::SIMPLIFY (float xFrom, float xTo, int amount, bool wide)
{
    constexpr float distinct = 1.0e-7f;
    constexpr float pi = juce::MathConstants<float>::pi;

    if (segments.empty())
        return;

    const float strength = 0.73f * (float) std::clamp (amount, 0, 32);
    const float levelTolerance = (0.37f * strength + 1.0f) / 100.0f;
    const float curveTolerance = (0.37f * strength + 1.0f) / 80.0f;
    const float angleTolerance = wide ? 2.0f * pi : (1.7f * strength + 1.7f) * pi / 180.0f;

    const auto direction = [] (Point from, Point to) { return std::atan2 (to.x - from.x, from.y - to.y); };
    const auto nearlyStraight = [&] (Point curve) { return std::abs (curve.x - curve.y) < curveTolerance; };

    auto points = get_points_vector();
    auto curves = get_points_vector_XYC();

    const auto hardlyCounts = [&] (size_t i)
    {
        const auto a = points[i - 1], p = points[i], b = points[i + 1];
        const auto before = p - a, after = b - p;
        const bool sameWay = std::abs (direction (a, p) - direction (p, b)) < angleTolerance;

        if (p.x < xFrom || p.x > xTo || before.y * after.y < 0.0f)
            return false;

        const bool level = std::abs (before.y) < levelTolerance && std::abs (after.y) < levelTolerance;
        const bool upright = std::abs (before.x) < levelTolerance && std::abs (after.x) < levelTolerance && sameWay;
        const bool rising = std::min ({ before.x, before.y, after.x, after.y }) >= distinct
                            && nearlyStraight (curves[i - 1]) && nearlyStraight (curves[i]) && sameWay;
        const bool vertical = before.x < distinct && after.x < distinct;

        return level || upright || rising || vertical || (wide && a == p);
    };

    for (size_t i = 1; i + 1 < points.size();)
    {
        if (! hardlyCounts (i))
        {
            ++i;
            continue;
        }

        curves[i - 1] = curvePairThrough (points[i - 1], points[i + 1], points[i]);
        curves.erase (curves.begin() + (std::ptrdiff_t) i);
        points.erase (points.begin() + (std::ptrdiff_t) i);
        i = 1;
    }

    set_points_vector_with_XY_AND_PC (points, curves);
}

void PAXE_SHAPE::removeTinySegments()
{
    constexpr float tiny = 0.001f;
    constexpr float sameSlope = 1.0e-9f;

    const auto isStraight = [] (const auto& s) { return s.CX == 0.5f && s.CY == 0.5f; };
    const auto slope = [] (const auto& s) { return (s.X2 - s.X1) / (s.Y2 - s.Y1); }; // a flat segment has none

    for (bool removed = ! segments.empty(); removed;)
    {
        std::vector<PAXE_SHAPE_SEGMENT> kept;

        for (size_t i = 0; i + 1 < segments.size(); ++i)
        {
            const auto& s = segments[i];
            auto& next = segments[i + 1];

            if (s.X1 == next.X1 || s.start().getDistanceFrom (next.start()) < tiny)
                continue;

            if (isStraight (s) && isStraight (next) && std::abs (slope (s) - slope (next)) < sameSlope)
            {
                next.X1 = s.X1;
                next.Y1 = s.Y1;
                next.update_size();
                continue;
            }

            kept.push_back (s);
        }

        kept.push_back (segments.back());
        removed = kept.size() < segments.size();
        segments = std::move (kept);

        for (size_t i = 1; i < segments.size(); ++i)
        {
            segments[i].X1 = segments[i - 1].X2;
            segments[i].Y1 = segments[i - 1].Y2;
        }

        segments.front().X1 = 0.0f;
        segments.back().X2 = 1.0f;
    }
}

void PAXE_SHAPE::function_SMOOTH()
{
    constexpr int mostUntrimmed = 5;

    if (segments.empty())
        return;

    const auto takesPart = [] (const auto& s) { return s.X1 > 0.0f && s.X1 <= 1.0f && s.X2 > 0.0f && s.X2 <= 1.0f; };

    for (int i = (int) segments.size(); --i >= 0;)
        if (const auto s = segments[(size_t) i]; takesPart (s))
            insert_point_in_segment (i, (s.X1 + s.X2) / 2.0f, (s.Y1 + s.Y2) / 2.0f);

    // Of each split segment only the second half stays; it then runs on to the middle of the next one.
    std::vector<PAXE_SHAPE_SEGMENT> kept;
    bool keep = true;

    for (size_t i = segments.size(); --i > 0;)
        if (! takesPart (segments[i]) || std::exchange (keep, ! keep))
            kept.push_back (segments[i]);

    kept.push_back (segments.front());
    std::reverse (kept.begin(), kept.end());
    segments = std::move (kept);

    for (size_t i = 0; i + 1 < segments.size(); ++i)
        if (takesPart (segments[i]))
        {
            segments[i].X2 = segments[i + 1].X1;
            segments[i].Y2 = segments[i + 1].Y1;
            segments[i].update_size();
        }

    removeTinySegments();

    if ((int) segments.size() > mostUntrimmed)
    {
        remove_point_X1 ((int) segments.size() - 1);
        remove_point_X1 (1);
    }

    removeTinySegments();

    for (auto& s : segments)
        s.point_selected = s.handle_selected = s.end_selected = false;
}

void PAXE_SHAPE::function_REMOVE_TANGEANTE (float tolerance)
{
    const size_t count = segments.size();

    if (count < 2)
        return;

    const auto direction = [this] (size_t i) { return std::atan2 (segments[i].height, segments[i].width); };
    const auto isFlat = [] (const auto& s) { return s.Y1 == s.Y2; };

    std::vector<size_t> points{ 0 }; // the segments whose start stays

    for (size_t i = 1; i + 1 < count; ++i)
    {
        const auto &before = segments[i - 1], &after = segments[i];
        const bool turns = ! (std::abs (direction (i) - direction (i - 1)) < tolerance);
        const bool peak =
            (before.Y1 <= before.Y2 && before.Y2 >= after.Y2) || (before.Y1 >= before.Y2 && before.Y2 <= after.Y2);
        const bool insideLevel = isFlat (before) && isFlat (after) && before.Y1 == after.Y2;

        if ((turns || peak) && ! insideLevel)
            points.push_back (i);
    }

    points.push_back (count - 1);
    std::vector<PAXE_SHAPE_SEGMENT> merged;

    for (size_t k = 0; k < points.size(); ++k)
    {
        const size_t from = points[k], to = k + 1 < points.size() ? points[k + 1] : count;
        auto s = segments[from];
        s.clearSelection();

        if (to - from > 1)
        {
            s.X2 = segments[to].X1;
            s.Y2 = segments[to].Y1;
            const auto curve = curvePairThrough (s.start(), s.end(), segments[from + (to - from) / 2].start());
            s.CX = curve.x;
            s.CY = curve.y;
            s.update_size();
        }

        merged.push_back (s);
    }

    segments = std::move (merged);
}

//==============================================================================
void PAXE_SHAPE::function_Normalize (float low, float high)
{
    const auto heights = heightsOf (*this);

    if (heights.isEmpty() || (heights.getStart() <= 0.0f && heights.getEnd() >= 1.0f))
        return;

    const auto stretched = [&] (float y)
    { return clampUnit (low + (high - low) * (y - heights.getStart()) / heights.getLength(), y); };

    for (auto& s : segments)
    {
        s.Y1 = stretched (s.Y1);
        s.Y2 = stretched (s.Y2);
        s.update_size();
    }
}

void PAXE_SHAPE::function_DIV (const fast_Bezier& table)
{
    if (segments.size() > mostSegmentsToDouble)
        return;

    Chop_Segment (0.5f, table);
    const auto copy = *this;
    insert_shape_STEP_no_repare (copy, 0.0f, 0.5f, true);
    Repare_in_case_lot_of_point_mess();
    insert_shape_STEP_no_repare (copy, 0.5f, 1.0f, true);
    Repare_in_case_lot_of_point_mess();
}

void PAXE_SHAPE::function_Mirror (const fast_Bezier& table)
{
    if (segments.size() > mostSegmentsToDouble)
        return;

    const auto copy = *this;
    Chop_Segment (0.5f, table);
    insert_shape_STEP_no_repare (copy, 0.0f, 0.5f, true);
    Repare_in_case_lot_of_point_mess();
    insert_shape_STEP_no_repare (copy, 1.0f, 0.5f, true);
    Repare_in_case_lot_of_point_mess();
}

void PAXE_SHAPE::function_FLIP_H()
{
    std::reverse (segments.begin(), segments.end());

    for (auto& s : segments)
    {
        static_cast<PAXE_SHAPE_SEGMENT_Store&> (s) = { 1.0f - s.X2, s.Y2, 1.0f - s.CX, 1.0f - s.CY, 1.0f - s.X1, s.Y1 };
        s.update_size();
    }
}

void PAXE_SHAPE::function_FLIP_V()
{
    for (auto& s : segments)
    {
        s.Y1 = clampUnit (1.0f - s.Y1, s.Y1);
        s.Y2 = clampUnit (1.0f - s.Y2, s.Y2);
        s.update_size();
    }
}

void PAXE_SHAPE::do_Shift (bool right)
{
    Repare_in_case_lot_of_point_mess (Verticals::merge);

    if (segments.size() < 2)
        return;

    // The jump from the end back to the start becomes a segment, so that it travels with the others.
    if (segments.back().Y2 != segments.front().Y1)
        segments.emplace_back (segmentBetween ({ 1.0f, segments.back().Y2 }, { 1.0f, segments.front().Y1 }));

    const auto turn = [this] (size_t newFirst, float shift)
    {
        std::rotate (segments.begin(), segments.begin() + (std::ptrdiff_t) newFirst, segments.end());

        for (auto& s : segments)
        {
            const auto wrap = [&s] (float& x, float by)
            {
                x += by;
                const float back = x > 1.0f ? -1.0f : (x < 0.0f ? 1.0f : 0.0f);
                s.X1 += back;
                s.X2 += back;
            };

            wrap (s.X1, shift);
            wrap (s.X2, shift);
            s = PAXE_SHAPE_SEGMENT (s);
        }
    };

    if (right)
    {
        const auto last = std::find_if (segments.rbegin(), segments.rend(), [] (const auto& s) { return s.X1 < 1.0f; });
        turn ((size_t) (segments.rend() - last) - 1, 1.0f - last->X1);
    }
    else
    {
        const auto first = std::find_if (segments.begin(), segments.end(), [] (const auto& s) { return s.X2 > 0.0f; });
        turn ((size_t) (first - segments.begin()) + 1, -first->X2);
    }

    LI = false;
    Repare_in_case_lot_of_point_mess (Verticals::merge);
}

//==============================================================================
void PAXE_SHAPE::smooth (int smoothing, const fast_Bezier& table)
{
    constexpr std::array cells{ 256, 224, 192, 160, 128, 112, 96, 80, 64, 56, 48, 40, 32, 24, 16, 12, 8 };
    constexpr float sameDirection = 0.02f;

    const auto chop = [&]
    {
        PAXE_SHAPE_Store store (*this);
        store.chop_on_grid (cells[(size_t) std::clamp (smoothing, 0, (int) cells.size() - 1)], table);
        store.update_to_SHAPE (*this);
        Repare_in_case_lot_of_point_mess();
    };

    const auto heights = heightsOf (*this);

    chop();
    function_SMOOTH();
    chop();
    function_REMOVE_TANGEANTE (sameDirection);

    // Smoothing lowers the peaks; this brings them back.
    if (heights.isEmpty())
        function_Normalize (0.0f, 1.0f);
    else
        function_Normalize (heights.getStart(), heights.getEnd());

    Repare_in_case_lot_of_point_mess();
}

bool PAXE_SHAPE::applyFunction (int number, int gridCells, int smoothing, const fast_Bezier& table)
{
    Repare_in_case_lot_of_point_mess();

    switch (number)
    {
        case 1: smooth (smoothing, table); return true;
        case 2:
        case 3: function_DIV (table); return true;
        case 4: function_Normalize (0.0f, 1.0f); return true;
        case 5: function_Mirror (table); return true;
        case 6: function_FLIP_H(); return true;
        case 7: function_FLIP_V(); return true;
        case 12: do_Shift (false); return true;
        case 13: do_Shift (true); return true;
        case 14:
        {
            PAXE_SHAPE_Store store (*this);
            store.chop_on_grid_keep_vertical (gridCells, table);
            store.update_to_SHAPE (*this);
            return true;
        }
        case 15: SIMPLIFY (0.0f, 1.0f, smoothing, true); return true;
        default: return false;
    }
}
