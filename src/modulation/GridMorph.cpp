/*
 * Changes a finished curve by one numbered kind of morph: how it is played, where its points and
 * curve pairs lie, or what stands in a stretch of it. applyMorph picks the way from the kind's
 * range and hands on the random source, which the helpers advance as they go. The number and order
 * of draws are part of the result, so a draw moved, added or left out gives existing cells other
 * shapes.
 */
#include "modulation/GridMorph.h"

#include <array>
#include <cmath>

using Point = juce::Point<float>;
using Verticals = PAXE_SHAPE::Verticals;

namespace
{
//==============================================================================
void changePlayback (int kind, PAXE_SHAPE& shape, GridRandom& random)
{
    if (kind == 7)
    {
        // Rounding down can pass the drawn range of -0.8 to 0.9: a start of -0.8 on sixteenths is
        // -12.8, becomes -13 and gives -0.8125.
        const float start = random.unit() * 1.7f - 0.8f;
        const float steps = random.below (3) != 0 ? 16.0f : 8.0f;
        shape.ST = std::floor (start * steps) / steps;
        return;
    }

    // Two times in three a whole 2, 3 or 4, else tenths from 1.0 to 3.9.
    if (random.below (3) != 0)
        shape.SP = static_cast<float> (random.below (3) + 2);
    else
        shape.SP = std::floor (random.unit() * 30.0f + 10.0f) * 0.1f;
}

//==============================================================================
/** The curve pairs of all segments, in one of ten manners. */
void bendAll (std::vector<Point>& pairs, int manner, float value, GridRandom& random)
{
    const auto each = [&] (auto&& x, auto&& y)
    {
        for (auto& pair : pairs)
        {
            const float first = x (random.unit());
            pair = { first, y (random.unit()) };
        }
    };

    const auto any = [] (float v) { return v; };
    const auto end = [] (float v) { return v > 0.5f ? 1.0f : 0.0f; };
    const auto low = [] (float v) { return v * 0.5f; };
    const auto high = [] (float v) { return v * 0.5f + 0.5f; };

    switch (manner)
    {
        case 0: return each (any, any);
        case 1: return each (end, end);
        case 2: return each (low, low);
        case 3: return each (low, high);
        case 4: return each (high, low);
        case 5: return each (high, high);
        default: break;
    }

    // Manners 6 to 9 make all segments alike with a single draw, where the others take two for
    // each segment. With value 0.2 and a draw of 0.7, manner 7 gives (0.8, 0.7) and 9 gives (0.8,
    // 0.3).
    const float other = random.unit();
    const bool flipsX = manner == 7 || manner == 9, flipsY = manner == 8 || manner == 9;
    std::fill (pairs.begin(), pairs.end(), Point (flipsX ? 1.0f - value : value, flipsY ? 1.0f - other : other));
}

/** Lowers points that have higher ones, above `floor`, within two places on both sides. */
void lowerBetweenPeaks (std::vector<Point>& points, float floor, float mix, float depth)
{
    // An empty range gives the floor itself, which isn't above the floor, so the first and the
    // last point stay as they are.
    const auto highest = [&] (size_t from, size_t to)
    {
        float level = floor;

        for (size_t i = from; i < std::min (to, points.size()); ++i)
            level = std::max (level, points[i].y);

        return level;
    };

    for (size_t i = 0; i < points.size(); ++i)
    {
        // Works in place: points on the left may have changed already, those on the right not yet.
        // With 0.9 to the left, 0.8 to the right, mix 0.25 and depth 0.5 the point becomes (0.6 +
        // 0.225) * 0.5 = 0.4125, whatever it was.
        const float left = highest (i < 2 ? 0 : i - 2, i), right = highest (i + 1, i + 3);

        if (left > floor && right > floor)
            points[i].y = clampUnit ((right * (1.0f - mix) + left * mix) * depth);
    }
}

// Manner 0 drops every stride-th point to 0, 1 copies its level to the next point, 2 takes the
// level from there. With stride 3 and manner 1, points 0, 3 and 6 pass theirs to 1, 4 and 7.
void repeatLevels (std::vector<Point>& points, size_t stride, int manner)
{
    for (size_t i = 0; i < points.size(); i += stride)
    {
        if (manner == 0)
            points[i].y = 0.0f;
        else if (i + 1 < points.size())
            points[manner == 1 ? i + 1 : i].y = points[manner == 1 ? i : i + 1].y;
    }
}

void changePoints (int kind, PAXE_SHAPE& shape, GridRandom& random)
{
    auto points = shape.get_points_vector();
    auto pairs = shape.get_points_vector_XYC();
    const int count = static_cast<int> (pairs.size());

    // At least 2, so that the draw for the centre has a limit of 1 or more. Of 14 segments, centre
    // 5 and half 2 give segments 2 to 8, both included. Some kinds reach points[to + 1], so the
    // curve needs one point more than it has pairs.
    const int range = std::max (count, 2);
    const int centre = random.below (range - 1), half = random.below (range / 7 + 3);
    const auto from = static_cast<size_t> (std::clamp (centre - half - 1, 0, count - 1));
    const auto to = static_cast<size_t> (std::clamp (centre + half + 1, 0, count - 1));

    // Drawn for all kinds, even those that don't read them, so that later draws start at the same
    // place in the sequence. The power is 1 to 8 or its inverse: a unit of 0.5 gives 4.5 or about
    // 0.22.
    const auto a = random.draw(), b = random.draw();
    const float power = a.coin() ? b.unit() * 7.0f + 1.0f : 1.0f / (b.unit() * 7.0f + 1.0f);

    switch (kind)
    {
        case 18:
            for (size_t i = from; i <= to; ++i)
                points[i].y = a.unit();
            break;

        case 19:
            for (size_t i = from; i <= to; ++i)
                points[i].y = points[i + 1].y = random.unit();
            break;

        case 20:
            // The next segment overwrites the second level, except after the last one. Its draw
            // still counts: without it the later levels would come from other numbers.
            for (size_t i = from; i <= to; ++i)
            {
                points[i].y = random.unit();
                points[i + 1].y = random.unit();
            }
            break;

        case 21: bendAll (pairs, a.below (10), b.unit(), random); break;

        case 22:
        {
            // Moves points sideways between two fixed ends, as 0 and 1 stay the same under a
            // power. With start 0.2, width 0.4 and power 2, a point at 0.4 goes to 0.2 + 0.4 *
            // 0.25 = 0.3.
            const float start = points[from].x, width = points[to].x - start;

            if (width > 0.0f)
                for (size_t i = from; i <= to; ++i)
                    points[i].x = start + width * std::pow ((points[i].x - start) / width, power);
            break;
        }

        case 23:
            for (auto& p : points)
                p.x = std::pow (p.x, power);
            break;

        case 24:
        {
            const float floor = random.unit() * 0.5f + 0.1f;
            lowerBetweenPeaks (points, floor, b.unit(), a.unit());
            break;
        }

        case 25: repeatLevels (points, static_cast<size_t> (b.below (4) + 2), a.below (3)); break;

        default: // 9 to 17
            for (size_t i = from; i <= to + 1; ++i)
                points[i].y = 0.0f;
            break;
    }

    shape.set_points_vector_with_XY_AND_PC (points, pairs);
}

//==============================================================================
/** Bends a level; both lie within 0 to 1. The first one leaves it as it is. */
float formed (int form, float v)
{
    const float pi = juce::MathConstants<float>::pi;

    switch (form)
    {
        case 1: return v * v;
        case 2: return std::sqrt (v);
        case 3: return std::sin (pi * v);
        case 4: return std::abs (std::sin (2.0f * pi * v));
        case 5: return std::abs (std::sin (3.0f * pi * v));
        case 6: return std::abs (std::sin (4.0f * pi * v));
        case 7: return std::abs (std::sin (pi * v * v));
        case 8: return v * std::abs (std::sin (pi * v * v));
        case 9: return std::abs (std::sin (std::sqrt (pi * v)));
        case 10: return std::pow (v, 0.333f);
        case 11: return v * v * v;
        case 12: return std::pow (v, 0.25f);
        case 13: return v * v * v * v;
        default: return v;
    }
}

/** A curve that swings between two lines. */
PAXE_SHAPE swing (grid::MorphRandom& source)
{
    auto& random = source.random;

    // The ends of both lines, then the curve pairs from one line to the other and back.
    std::array<float, 8> values{};
    auto& [y0, y1, z0, z1, outX, outY, backX, backY] = values;

    for (auto* level : { &y0, &y1, &z0, &z1 })
        *level = random.unit();

    // At least one pair is random: up to 0.1 only the way back, from 0.9 only the way out, in
    // between both. The other pair takes no draws.
    const float bends = random.unit();
    const auto drawPair = [&] (bool isBent, float& x, float& y)
    {
        x = isBent ? random.unit() : 0.5f;
        y = isBent ? random.unit() : 0.5f;
    };

    drawPair (bends > 0.1f, outX, outY);
    drawPair (bends < 0.9f, backX, backY);

    const int count = random.below (28) + 4;
    const int formY = random.below (14), formZ = random.below (14);

    // Eight of the 17 results replace one value, with the others the swing stays as it is. These
    // draws come from the lock alone, so the offset below doesn't depend on it.
    if (source.lock != nullptr)
        if (const auto replaced = static_cast<size_t> (source.lock->below (17)); replaced < values.size())
            values[replaced] = source.lock->unit();

    const float width = 1.0f / static_cast<float> (count);
    // Less than a width, so that the points stay in order. With a count of 4 and an offset of 0.1
    // they lie at 0, 0.1, 0.25, 0.35 and so on.
    const float offset = random.unit() * width;
    const auto between = [&] (float start, float end, int i)
    { return clampUnit (start + (end - start) * static_cast<float> (i) * width); };

    std::vector<Point> points, pairs;

    for (int i = 0; i < count; ++i)
    {
        const float x = static_cast<float> (i) * width;
        points.emplace_back (x, formed (formY, between (y0, y1, i)));
        points.emplace_back (x + offset, formed (formZ, between (z0, z1, i)));
        pairs.emplace_back (outX, outY);
        pairs.emplace_back (backX, backY);
    }

    points.emplace_back (1.0f, z1);

    PAXE_SHAPE shape;
    shape.set_points_vector_with_XY_AND_PC (points, pairs);
    return shape;
}

struct StretchKind
{
    int last;     // of the kinds that this row is for
    int function; // of PAXE_SHAPE::applyFunction; 0: a swing takes the stretch's place
    int times;
    float width, leastWidth; // of the stretch, to either side
};

// Must stay sorted by last, as the first row that the kind doesn't exceed is taken: 34 to 36 find
// the row of 36, and 39 to 55 the swing.
constexpr std::array<StretchKind, 11> stretchKinds{ { { 26, 5, 1, 0.55f, 0.07f },
                                                      { 27, 5, 1, 0.052f, 0.07f },
                                                      { 28, 1, 5, 0.55f, 0.07f },
                                                      { 29, 4, 1, 0.55f, 0.07f },
                                                      { 30, 6, 1, 0.55f, 0.07f },
                                                      { 31, 7, 1, 0.55f, 0.07f },
                                                      { 32, 12, 1, 0.55f, 0.25f },
                                                      { 33, 13, 1, 0.55f, 0.25f },
                                                      { 36, 2, 1, 0.55f, 0.07f },
                                                      { 38, 2, 2, 0.55f, 0.07f },
                                                      { 55, 0, 0, 0.55f, 0.07f } } };
// Makes sure that the highest kind finds a row, since the result of the search is used without a
// check.
static_assert (stretchKinds.back().last == grid::morphKinds - 1);

void changeStretch (int kind, PAXE_SHAPE& shape, grid::MorphRandom& source)
{
    constexpr int smoothing = 8;
    const auto& table = fast_Bezier::shared();
    const auto& row =
        *std::find_if (stretchKinds.begin(), stretchKinds.end(), [kind] (auto& r) { return kind <= r.last; });

    const float centre = source.place().unit();
    const float half = row.leastWidth + row.width * source.place().unit();
    const float steps = source.random.coin() ? 16.0f : 32.0f;
    // Puts both ends on the step at or below them: centre 0.5 and half 0.29 on sixteenths give
    // 3/16 and 12/16. Half is at least 0.07, more than a sixteenth, so the stretch has a width
    // even at an end of the curve.
    const auto onStep = [steps] (float x) { return std::floor (clampUnit (x) * steps) / steps; };
    const float from = onStep (centre - half), to = onStep (centre + half);

    shape.Chop_Segment (from, table);
    shape.Chop_Segment (to, table);
    auto stretch = shape.copyOfRange (from, to);

    if (! stretch)
        return;

    // Kinds 32 and 33 apply their function 3 to 33 times; the others make no draw here.
    const bool rolls = row.function == 12 || row.function == 13;
    const int times = row.times + (rolls ? source.random.below (31) + 2 : 0);

    if (row.function == 0)
        stretch = swing (source);

    for (int i = 0; i < times; ++i)
        stretch->applyFunction (row.function, 0, smoothing, table);

    shape.insert_shape_STEP_no_repare (*stretch, from, to, false);
    shape.Repare_in_case_lot_of_point_mess (rolls ? Verticals::merge : Verticals::keep);
}
} // namespace

// The kind must be 7 to 55: a lower one would end up changing SP, and a higher one has no row
// among the stretches.
void grid::applyMorph (int kind, PAXE_SHAPE& shape, MorphRandom& random)
{
    if (kind < firstPointKind)
        changePlayback (kind, shape, random.random);
    else if (kind < firstStretchKind)
        changePoints (kind, shape, random.random);
    else
        changeStretch (kind, shape, random);
}
