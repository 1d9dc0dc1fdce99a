/*
 * Edits the list of shapes of a node, builds ready-made pairs of shapes, and cuts shapes at common
 * places so that one can pass into the next. The selected shape follows from the morph position, 0
 * for the first and 1 for the last, and from the number of shapes, so reorder writes that position
 * anew. MSH_CHOP_OPTIMIZE rebuilds shapes made of equal steps with steps of one width; others it
 * cuts where they or their neighbours have points.
 */
#include "modulation/ShapeList.h"

#include "modulation/FactoryShapes.h"
#include "modulation/PAXE_SHAPE.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace shapeList
{
namespace
{
int countOf (const SG& node) { return static_cast<int> (node.SG_LFO_SHAPE.size()); }

using Corners = std::initializer_list<juce::Point<float>>;

PAXE_SHAPE_Store lines (Corners corners, juce::Point<float> curvePair = { 0.5f, 0.5f })
{
    PAXE_SHAPE_Store shape;
    for (const auto* corner = corners.begin(); corner + 1 < corners.end(); ++corner)
        shape.push_segment (segmentBetween (corner[0], corner[1], curvePair));
    return shape;
}

PAXE_SHAPE_Store factoryShape (int number, std::optional<float> flatLevel = {})
{
    PAXE_SHAPE_Store shape;
    _fill_factory_shape (shape, number, flatLevel);
    return shape;
}
} // namespace

int shapeAt (float position, int count) noexcept { return count > 1 ? stepIndex (position, count - 1) : 0; }

float positionOf (int shape, int count) noexcept
{
    // Shape 2 of 5 lies at 0.5. The last shape takes the first branch, so shape 0 of 1 gives 1 and
    // no division by 0.
    return shape >= count - 1 ? 1.0f : static_cast<float> (std::max (shape, 0)) / static_cast<float> (count - 1);
}

int selected (const SG& node) noexcept
{
    const auto position = node.playsLastShape() ? 1.0f : node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph];
    return shapeAt (position, countOf (node));
}

// A `place` below 0 means the front, one past the end the back. The morph position stays as it is,
// so another shape may be selected afterwards.
bool insert (SG& node, PAXE_SHAPE_Store shape, int place)
{
    if (node.SG_LFO_SHAPE.size() >= SG::maxShapes)
        return false;
    node.SG_LFO_SHAPE.insert (node.SG_LFO_SHAPE.begin() + std::clamp (place, 0, countOf (node)), std::move (shape));
    return true;
}

bool remove (SG& node, int place)
{
    // The last shape left stays, so removing can't empty the list.
    if (countOf (node) < 2 || ! juce::isPositiveAndBelow (place, countOf (node)))
        return false;
    node.SG_LFO_SHAPE.erase (node.SG_LFO_SHAPE.begin() + place);
    return true;
}

bool reorder (SG& node, std::span<const int> order)
{
    const auto count = countOf (node);
    // Shapes are moved out of the old list one by one, so a number that came twice would find a
    // moved-from shape, and one left out would lose its shape.
    if (! std::ranges::is_permutation (order, std::views::iota (0, count)))
        return false;

    const auto shown = selected (node);
    Shapes reordered;
    for (const auto old : order)
        reordered.push_back (std::move (node.SG_LFO_SHAPE[static_cast<size_t> (old)]));
    node.SG_LFO_SHAPE = std::move (reordered);

    // With the order 2, 0, 1 the selected shape 0 ends at place 1, and the morph position becomes
    // 0.5.
    const auto place = static_cast<int> (std::ranges::find (order, shown) - order.begin());
    node.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = positionOf (place, count);
    return true;
}

void reverse (SG& node)
{
    std::vector<int> order (node.SG_LFO_SHAPE.size());
    std::iota (order.rbegin(), order.rend(), 0);
    reorder (node, order);
}

void scale (SG& node, float amount, float centre)
{
    for (auto& shape : node.SG_LFO_SHAPE)
        for (auto& segment : shape.segments)
            for (auto* y : { &segment.Y1, &segment.Y2 })
                *y = clampUnit (amount * *y + (1.0f - amount) * centre);
}

//======================================================================================================================

/** From rest to a wave. Both have the same points, so that the wave rises evenly. */
Shapes waveMorph (int number)
{
    struct Row
    {
        int factoryShape;
        float rest;
    };
    constexpr int square = 0, sine = 2, triangle = 10;
    constexpr Row waves[]{ { sine, 0.0f }, { triangle, 0.0f }, { square, 0.0f },
                           { sine, 0.5f }, { triangle, 0.5f }, { square, 0.5f } };

    if (number == 0)
        return { lines ({ { 0, 0 }, { 1, 0 } }), lines ({ { 0, 1 }, { 1, 1 } }) };
    if (! juce::isPositiveAndBelow (number - 1, static_cast<int> (std::size (waves))))
        return {};
    // Number 0 is the pair of lines above, so number 5 means row 4: a triangle laid flat at 0.5,
    // then the triangle itself.
    const auto& wave = waves[number - 1];
    return { factoryShape (wave.factoryShape, wave.rest), factoryShape (wave.factoryShape) };
}

/** From time as it passes to time that swings or runs backwards. */
Shapes timeMorph (int number)
{
    constexpr int valley = 11, peak = 10;
    switch (number)
    {
        case 0: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 0 }, { 1, 1 } }, { 0.8f, 0.2f }) };
        case 1: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 0 }, { 1, 1 } }, { 0.2f, 0.8f }) };
        case 2: return { PAXE_SHAPE_Store::ramp(), lines ({ { 0, 1 }, { 1, 0 } }) };
        case 3: return { factoryShape (valley), factoryShape (peak) };
        default: return {};
    }
}

//======================================================================================================================

namespace
{
constexpr float narrow = 1.0e-4f; // segments below are vertical jumps

/** The width of the equal steps that all shapes are made of, or 1 for shapes that are no steps: then `stepped` is
    false. */
struct StepWidth
{
    // The narrowest segment that is no jump sets the width; the others have to be flat and 1 to 8
    // times as wide. Widths of 0.125, 0.25 and 0.5 pass; 0.3 beside 0.125 rounds to 2 steps,
    // misses them by 0.05 and makes `stepped` false.
    explicit StepWidth (const Shapes& shapes)
    {
        for (const auto& shape : shapes)
            for (const auto& s : shape.segments)
                if (s.X2 - s.X1 > narrow)
                    width = std::min (width, s.X2 - s.X1);

        constexpr float flat = 0.005f;
        constexpr int longest = 8;                 // steps in one segment
        constexpr float narrowest = 1.0f / 512.0f; // of a step: more of them say nothing to the ear
        stepped = width >= narrowest;
        for (const auto& shape : shapes)
            for (const auto& s : shape.segments)
            {
                const auto steps = std::round ((s.X2 - s.X1) / width);
                if (s.X2 - s.X1 > narrow
                    && (std::abs (s.Y2 - s.Y1) > flat || steps > longest
                        || std::abs (s.X2 - s.X1 - steps * width) > narrow))
                    stepped = false;
            }
    }

    float width = 1.0f;
    bool stepped = true;
};

// Reads the level in the middle of each step, clear of the jumps at its edges. A jump comes before
// each step but the first, even between equal levels, so that all shapes get the same points: 8
// steps make 15 segments.
PAXE_SHAPE_Store asSteps (const PAXE_SHAPE_Store& shape, int count)
{
    auto result = shape;
    result.segments.clear();
    PAXE_SHAPE_Store::Cursor cursor;
    for (int i = 0; i < count; ++i)
    {
        const auto place = [count] (float step) { return step / static_cast<float> (count); };
        const auto from = place (static_cast<float> (i)), to = place (static_cast<float> (i + 1));
        const auto level =
            shape.get_value_at_X_Position (place (static_cast<float> (i) + 0.5f), fast_Bezier::shared(), cursor);
        if (i > 0)
            result.push_segment (segmentBetween ({ from, result.segments.back().Y2 }, { from, level }));
        result.push_segment (segmentBetween ({ from, level }, { to, level }));
    }
    return result;
}

// A flat shape needs no points in between; without this, those it has would be cut into its
// neighbours.
void simplifyIfFlat (PAXE_SHAPE_Store& shape)
{
    const auto isLevel = [first = shape.segments.empty() ? 0.0f : shape.segments.front().Y1] (const auto& s)
    { return s.Y1 == first && s.Y2 == first; };
    if (! std::ranges::all_of (shape.segments, isLevel))
        return;
    PAXE_SHAPE editable (shape);
    editable.SIMPLIFY (0.0f, 1.0f, 0, false);
    shape.update_from_SHAPE (editable);
}

/** One segment can't follow every piece of a bent one: where such pieces are to be cut again. */
std::vector<float> placesWhereBent (const PAXE_SHAPE_Store& shape, const std::vector<float>& places)
{
    // Cuts a copy and compares it with the original at four points of each piece. If one differs
    // by more than 0.01, the middle is returned as a new cut, 0.375 for a piece from 0.25 to 0.5.
    // Pieces no wider than 1/1024 are left, which bounds the halving.
    constexpr float tolerance = 0.01f, narrowest = 1.0f / 1024.0f;
    const auto& table = fast_Bezier::shared();
    auto cut = shape;
    cut.chop_on_grid_from_vector (places, table);
    PAXE_SHAPE_Store::Cursor here, there;
    std::vector<float> found;
    for (std::size_t k = 0; k + 1 < places.size(); ++k)
    {
        const auto start = places[k], width = places[k + 1] - start;
        const auto differs = [&] (float part)
        {
            const auto x = start + part * width;
            return std::abs (shape.get_value_at_X_Position (x, table, here)
                             - cut.get_value_at_X_Position (x, table, there))
                   > tolerance;
        };
        if (width > narrowest && (differs (0.125f) || differs (0.25f) || differs (0.75f) || differs (0.875f)))
            found.push_back (start + 0.5f * width);
    }
    return found;
}
} // namespace

void MSH_CHOP_OPTIMIZE (Shapes& shapes, bool allPoints, bool onlySteps)
{
    const auto count = shapes.size();
    if (count < 2)
        return;

    if (const StepWidth steps (shapes); steps.stepped)
    {
        // The count is rounded, because a width slightly off 1/3 must still give 3 steps.
        for (auto& shape : shapes)
            shape = asSteps (shape, static_cast<int> (1.0f / steps.width + 0.5f));
        return;
    }

    for (auto& shape : shapes)
        simplifyIfFlat (shape);
    if (onlySteps)
        return;

    std::vector<std::vector<float>> points (count), places (count);
    for (std::size_t i = 0; i < count; ++i)
        for (const auto& s : shapes[i].segments)
            points[i].push_back (s.X1);

    // Each shape is cut where it or a neighbour has points. A new point in one may bend the others.
    constexpr int mostRounds = 10;
    auto isDone = false;
    // The first half of a round merges the points, the second adds cuts to them. These reach the
    // neighbours in the next round, so the rounds repeat until none is added. The shapes
    // themselves stay uncut meanwhile, so each comparison is with the curve before any cut. If the
    // tenth round still finds cuts, its own places are used without them.
    for (int round = 0; round < mostRounds && ! isDone; ++round)
    {
        for (std::size_t i = 0; i < count; ++i)
        {
            const auto takesAll = allPoints || count == 2;
            const auto first = takesAll || i == 0 ? 0 : i - 1,
                       last = takesAll ? count - 1 : std::min (i + 1, count - 1);
            places[i] = { 0.0f, 1.0f };
            for (auto k = first; k <= last; ++k)
                std::ranges::copy_if (points[k], std::back_inserter (places[i]),
                                      [] (float x) { return x > 0.0f && x < 1.0f; });
            // std::unique drops only equal neighbours, hence the sort; a place named twice would
            // make a piece without width.
            std::ranges::sort (places[i]);
            places[i].erase (std::unique (places[i].begin(), places[i].end()), places[i].end());
        }
        isDone = true;
        for (std::size_t i = 0; i < count; ++i)
        {
            const auto more = placesWhereBent (shapes[i], places[i]);
            points[i].insert (points[i].end(), more.begin(), more.end());
            isDone &= more.empty();
        }
    }

    constexpr std::size_t mostPlaces = 512; // with its jumps a shape then has no more steps than files may hold
    // One shape over the limit leaves all of them uncut, not just itself.
    if (std::ranges::any_of (places, [] (const auto& p) { return p.size() > mostPlaces; }))
        return;
    for (std::size_t i = 0; i < count; ++i)
        shapes[i].chop_on_grid_from_vector (places[i], fast_Bezier::shared());
}
} // namespace shapeList
