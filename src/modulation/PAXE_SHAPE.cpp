/*
 * Keeps an edited shape as a list of segments that cache their own width and height, so whoever
 * moves an end has to call `update_size` before the cache is read. Edits may leave gaps, overlaps
 * or values outside 0..1; the repair then lets each segment's start decide where the one before it
 * ends. Reading a value finds the segment under x and hands it to the Bezier table with its cached
 * size. Points and curve pairs can be taken out as two lists and turned into segments again.
 */
#include "modulation/PAXE_SHAPE.h"

#include <algorithm>
#include <cmath>

PAXE_SHAPE_SEGMENT::PAXE_SHAPE_SEGMENT (const PAXE_SHAPE_SEGMENT_Store& curve) noexcept
    : PAXE_SHAPE_SEGMENT_Store (clampedToUnit (curve))
{
    update_size();
}

void PAXE_SHAPE_SEGMENT::update_size() noexcept
{
    constexpr float leastExtent = 0.005f; // a smaller box leaves no room for a handle

    // Only the x positions change places, the heights stay: (0.6, 0.2) to (0.4, 0.8) becomes (0.4,
    // 0.2) to (0.6, 0.8). This comes first so that the width is not negative.
    if (X1 > X2)
        std::swap (X1, X2);

    width = X2 - X1;
    height = Y2 - Y1;
    handle_weight = std::abs (height) < leastExtent ? 0.0f : std::abs (width) * 0.5f / leastExtent;
}

void PAXE_SHAPE_SEGMENT::clearSelection() noexcept
{
    point_selected = handle_selected = end_selected = false;
    point_glow = handle_glow = end_glow = 0.0f;
}

//==============================================================================
std::optional<PAXE_SHAPE> PAXE_SHAPE::copyOfRange (float x0, float x1) const
{
    // Written as a negation so that NaN is refused as well.
    if (! (x0 < x1))
        return std::nullopt;

    auto copy = *this;
    copy.segments.clear();

    for (auto segment : segments)
    {
        if (segment.X1 < x0 || segment.X2 > x1)
            continue;

        // With the range 0.25 to 0.75, a segment from 0.25 to 0.5 becomes 0 to 0.5.
        segment.X1 = (segment.X1 - x0) / (x1 - x0);
        segment.X2 = (segment.X2 - x0) / (x1 - x0);
        segment.update_size();
        segment.clearSelection();
        copy.segments.push_back (segment);
    }

    const auto hasWidth = [] (const auto& s) { return s.X1 != s.X2; };
    auto& list = copy.segments;
    const auto first = std::find_if (list.begin(), list.end(), hasWidth);

    if (first != list.end())
    {
        // The tail goes first, which leaves `first` valid. If no segment has any width, nothing is
        // trimmed.
        list.erase (std::find_if (list.rbegin(), list.rend(), hasWidth).base(), list.end());
        list.erase (list.begin(), first);
    }

    if (list.empty())
        return std::nullopt;

    return copy;
}

void PAXE_SHAPE::Repare_in_case_lot_of_point_mess (Verticals verticals)
{
    constexpr float vertical = 1.27e-5f;

    if (segments.empty())
        return;

    if (segments.size() == 1)
    {
        segments[0].X1 = 0.0f;
        segments[0].X2 = 1.0f;
    }

    for (auto& segment : segments)
    {
        // Assigns the stored part only, so that selection and glow survive the repair.
        static_cast<PAXE_SHAPE_SEGMENT_Store&> (segment) = clampedToUnit (segment);
        segment.update_size();
    }

    // From here on the widths and heights stay those of the segments as they came.
    segments.front().X1 = 0.0f;
    segments.back().X2 = 1.0f;

    for (size_t i = 1; i < segments.size(); ++i)
    {
        // Starts win over ends: starts at 0, 0.5 and 0.4 become 0, 0.5 and 0.5, and the middle
        // segment turns into a vertical one.
        segments[i].X1 = std::max (segments[i].X1, segments[i - 1].X1);
        segments[i - 1].X2 = segments[i].X1;
        segments[i - 1].Y2 = segments[i].Y1;
    }

    if (verticals == Verticals::keep)
        return;

    for (size_t i = 1; i < segments.size();)
    {
        const auto &before = segments[i - 1], &after = segments[i];
        const bool bothVertical =
            std::abs (before.X1 - before.X2) < vertical && std::abs (after.X1 - after.X2) < vertical;

        // A product of zero or less means opposite directions or a jump without height: 0.2 to 0.8
        // and back to 0.5 becomes 0.2 to 0.5.
        if (bothVertical && (before.Y1 - before.Y2) * (after.Y1 - after.Y2) <= 0.0f)
        {
            remove_point_X1 ((int) i);
            // Starts over, since the merged jump may now run against the one before it. Each
            // removal shortens the list, so this ends.
            i = 1;
        }
        else
        {
            ++i;
        }
    }
}

// Vertical segments are never found by the search, as their range is empty. 0 is also the answer
// when nothing matches, so the caller has to check that the segment really covers x.
int PAXE_SHAPE::segmentAt (float x) const noexcept
{
    if (x >= 1.0f && ! segments.empty())
        return (int) segments.size() - 1;

    if (x > 0.0f)
        for (size_t i = 0; i < segments.size(); ++i)
            if (segments[i].X1 <= x && x < segments[i].X2)
                return (int) i;

    return 0;
}

float PAXE_SHAPE::get_value_at_X_Position (float x, const fast_Bezier& table) const noexcept
{
    if (segments.empty() || std::isnan (x))
        return 0.5f;

    x = clampUnit (x);
    const auto& segment = segments[(size_t) segmentAt (x)];

    if (segment.X1 <= x && x < segment.X2)
    {
        fast_Bezier::Recent recent;
        return table.get_Y_01_from_X_01_DATA (x, segment, segment.width, segment.height, recent);
    }

    // At a jump on x = 0 this gives the height after the jump.
    if (segment.X1 == segment.X2 || x == 1.0f)
        return segment.Y2;

    return x == 0.0f ? segment.Y1 : 0.5f;
}

//==============================================================================
std::vector<juce::Point<float>> PAXE_SHAPE::get_points_vector() const
{
    std::vector<juce::Point<float>> points;
    points.reserve (segments.size() + 1);

    for (const auto& segment : segments)
        points.push_back (segment.start());

    // One point more than there are segments; an empty shape still gives one, the origin.
    points.push_back (segments.empty() ? juce::Point<float>() : segments.back().end());
    return points;
}

std::vector<juce::Point<float>> PAXE_SHAPE::get_points_vector_XYC() const
{
    std::vector<juce::Point<float>> curves;
    curves.reserve (segments.size());

    for (const auto& segment : segments)
        curves.emplace_back (segment.CX, segment.CY);

    return curves;
}

void PAXE_SHAPE::set_points_vector_with_XY_AND_PC (const std::vector<juce::Point<float>>& points,
                                                   const std::vector<juce::Point<float>>& curves)
{
    segments.clear();

    // Surplus points or curve pairs are ignored; with fewer than two points the shape ends up
    // empty.
    for (size_t i = 0; i + 1 < points.size() && i < curves.size(); ++i)
        segments.emplace_back (segmentBetween (points[i], points[i + 1], curves[i]));

    Repare_in_case_lot_of_point_mess (Verticals::merge);
}

bool PAXE_SHAPE::remove_point_X1 (int index)
{
    if (index <= 0 || index >= (int) segments.size())
        return false;

    const auto removed = segments[(size_t) index];
    auto& before = segments[(size_t) index - 1];
    // The segment before takes over the removed one's end first, because the new curve pair is
    // worked out from its final ends and the point that disappears.
    before.X2 = removed.X2;
    before.Y2 = removed.Y2;
    before.update_size();

    const auto curve = curvePairThrough (before.start(), before.end(), removed.start());
    before.CX = curve.x;
    before.CY = curve.y;

    segments.erase (segments.begin() + index);
    return removed.point_selected;
}
