/*
 * Applies one function to a shape or to a range of it. Global_Functions mends the shape, lets
 * stamps and rolls on the grid work on the whole of it, and otherwise cuts the range out, has
 * Global_Functions_ONLY_01 change it and pastes it back. Random functions there go through
 * Randomize, the others to PAXE_SHAPE::applyFunction. Four generators keep their state between
 * calls, so a second press goes on from the first; stamps draw straight from the shared source
 * instead.
 */
#include "modulation/ShapeFunctions.h"

#include "modulation/SHAPE_DRAW_Data.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int mostSegments = 512; // of a shape made here

const fast_Bezier& curves() { return fast_Bezier::shared(); }

bool isRandom (ShapeFunction f) { return f >= ShapeFunction::randomOrder && f <= ShapeFunction::randomFull; }

void chopAt (PAXE_SHAPE& shape, juce::Range<float> range)
{
    shape.Chop_Segment (range.getStart(), curves());
    shape.Chop_Segment (range.getEnd(), curves());
}

// Takes the shape by value, so the cuts stay in the copy. The result can be empty; callers check
// it before they paste.
std::optional<PAXE_SHAPE> partOf (PAXE_SHAPE shape, juce::Range<float> range)
{
    chopAt (shape, range);
    return shape.copyOfRange (range.getStart(), range.getEnd());
}

void paste (PAXE_SHAPE& shape, const PAXE_SHAPE& part, juce::Range<float> range)
{
    chopAt (shape, range);
    shape.insert_shape_STEP_no_repare (part, range.getStart(), range.getEnd(), true);
    shape.Repare_in_case_lot_of_point_mess();
}

/** Tilts a part so that its ends come to given heights. */
void tilt (PAXE_SHAPE& part, float first, float last)
{
    if (part.segments.empty())
        return;
    // Here x runs from 0 to 1 within the part, so the first correction fades out as the last one
    // fades in. If the start has to sink by 0.3 and the end to rise by 0.2, a point in the middle
    // sinks by 0.05.
    const auto atStart = first - part.segments.front().Y1, atEnd = last - part.segments.back().Y2;
    for (auto& s : part.segments)
    {
        const auto lifted = [&] (float x, float y) { return clampUnit (y + (1.0f - x) * atStart + x * atEnd, y); };
        s.Y1 = lifted (s.X1, s.Y1);
        s.Y2 = lifted (s.X2, s.Y2);
        s.update_size();
    }
}

float highest (const PAXE_SHAPE& shape)
{
    auto level = 0.0f;
    for (const auto& s : shape.segments)
        level = std::max ({ level, s.Y1, s.Y2 });
    return level;
}

/** How many steps a random sequence has: a shape that plays fast gets few, so that one still hears them. */
int stepsFor (const ShapeFunctions::Settings& settings)
{
    constexpr int lastSync = 9, lastRate = 24;
    // One entry for each rate index from 0 to `lastRate`; change both together. Unless sync is 2
    // or 3 the grid decides instead, with 2 steps at least.
    constexpr std::array byRate{ 64, 64, 48, 32, 24, 24, 24, 8, 8, 6, 8, 8, 4, 4, 3, 2, 2, 2, 2, 2, 2, 2, 2, 2, 2 };
    const auto sync = stepIndex (settings.sync, lastSync);
    const auto followsSong = sync == 2 || sync == 3;
    return followsSong ? byRate[static_cast<size_t> (stepIndex (settings.rate, lastRate))]
                       : std::max (2, settings.gridX);
}
} // namespace

ShapeFunctions::ShapeFunctions (juce::Random& source)
    : seeds (source)
{
    for (auto& generator : random_gen)
    {
        generator.seed = seeds.nextInt (999999);
        generator.random.setSeed (generator.seed);
    }
}

void ShapeFunctions::Global_Functions (PAXE_SHAPE& shape, ShapeFunction function, const Settings& settings)
{
    shape.Repare_in_case_lot_of_point_mess();
    const auto range = settings.range.getIntersectionWith ({ 0.0f, 1.0f });
    if (isRandom (function) && settings.stamp)
        return stampSteps (shape, function, settings);
    if ((function == ShapeFunction::rollLeft || function == ShapeFunction::rollRight) && settings.rollsOnGrid)
    {
        const auto step = 1.0f / static_cast<float> (std::max (2, settings.gridX));
        return Global_Functions_Shift (shape, function == ShapeFunction::rollLeft ? -step : step, settings.strength);
    }
    if (range.isEmpty())
        return;
    if (range == juce::Range (0.0f, 1.0f))
        return Global_Functions_ONLY_01 (shape, function, settings);
    if (function == ShapeFunction::simplify)
        return shape.SIMPLIFY (range.getStart(), range.getEnd(), 0, false);

    // What needs its surroundings works on a copy of all, the rest on the part alone.
    std::optional<PAXE_SHAPE> part;
    // Grid cells count from the start of the whole shape. With 16 cells and a range of 0.5 to 1,
    // the range gets 8 of them; worked on alone, the part would get all 16.
    if (isRandom (function) || function == ShapeFunction::chopOnGrid)
    {
        auto whole = shape;
        chopAt (whole, range);
        Global_Functions_ONLY_01 (whole, function, settings);
        part = partOf (std::move (whole), range);
    }
    else if ((part = partOf (shape, range)))
    {
        constexpr float inside = 0.00001f; // before a jump at the range's end
        // Read before the function runs, because smoothing can move the ends; tilt then brings
        // them back, so that the part meets what lies beside it.
        const auto first = shape.get_value_at_X_Position (range.getStart(), curves());
        const auto last = shape.get_value_at_X_Position (range.getEnd() - inside, curves());
        Global_Functions_ONLY_01 (*part, function, settings);
        if (function == ShapeFunction::smooth)
            tilt (*part, first, last);
    }
    if (part)
        paste (shape, *part, range);
}

void ShapeFunctions::Global_Functions_ONLY_01 (PAXE_SHAPE& shape, ShapeFunction function, const Settings& settings)
{
    // Doubling and mirroring are skipped for a shape of more than 256 segments, since twice as
    // many would go past `mostSegments`.
    if (isRandom (function))
        Randomize (shape, function, settings);
    else if ((function != ShapeFunction::doubled && function != ShapeFunction::mirror)
             || shape.segments.size() <= mostSegments / 2)
        shape.applyFunction (static_cast<int> (function), std::max (2, settings.gridX), settings.strength, curves());
    shape.Repare_in_case_lot_of_point_mess();
    for (auto& s : shape.segments)
        s.point_highlight = s.end_highlight = 1.0f;
}

void ShapeFunctions::Global_Functions_Shift (PAXE_SHAPE& shape, float distance, int strength)
{
    if (distance >= 1.0f || distance <= -1.0f || distance == 0.0f)
        return;
    // A roll by -0.25 cuts at 0.25, a roll by 0.25 at 0.75. Both pieces are copied before the
    // first paste, which overwrites what the second one needs.
    const auto cut = distance < 0.0f ? -distance : 1.0f - distance; // what lies before it goes to the end
    const auto before = partOf (shape, { 0.0f, cut }), behind = partOf (shape, { cut, 1.0f });
    if (! before || ! behind)
        return;
    paste (shape, *before, { 1.0f - cut, 1.0f });
    paste (shape, *behind, { 0.0f, 1.0f - cut });
    shape.SIMPLIFY (0.0f, 1.0f, strength, true);
}

//======================================================================================================================
// By chance

void ShapeFunctions::Randomize (PAXE_SHAPE& shape, ShapeFunction function, const Settings& settings)
{
    if (function == ShapeFunction::randomFull)
    {
        for (auto& generator : random_gen)
            generator.random.setSeed (seeds.nextInt64());
        // Adds 0, 1 or 2 to `randomOrder`, so the three kinds must stay next to each other in the
        // enum.
        function = static_cast<ShapeFunction> (static_cast<int> (ShapeFunction::randomOrder)
                                               + random_gen[0].random.nextInt (3));
    }
    if (function == ShapeFunction::randomOrder)
        return reorder (shape);

    const auto steps = stepsFor (settings) * (random_gen[0].chance (2) ? 2 : 1);
    size_t generator = 2;
    if (function == ShapeFunction::randomMore)
    {
        const auto u = random_gen[2].draw();
        // Half of the draws choose generator 3; the rest split almost evenly, so 0.6 gives
        // generator 0 and 0.7 generator 1.
        generator = u <= 0.5f ? 3 : u <= 0.67f ? 0 : u <= 0.83f ? 1 : 2;
    }
    drawSequence (shape, generator, steps, settings);
    if (function == ShapeFunction::randomFew)
        melt (shape);

    constexpr float nearlySilent = 0.15f;
    if (random_gen[0].chance (2) || highest (shape) < nearlySilent)
    {
        shape.Repare_in_case_lot_of_point_mess();
        shape.function_Normalize (0.0f, 1.0f);
    }
}

/** The same segments one after the other in another order, with jumps wherever two don't meet. */
void ShapeFunctions::reorder (PAXE_SHAPE& shape)
{
    auto parts = std::exchange (shape.segments, {});
    const auto isJump = [] (const auto& s) { return s.X1 == s.X2; };
    // Noted before the jumps are dropped: they fit only the old order, and the end needs a new one
    // of its own.
    const auto endsInJump = ! parts.empty() && isJump (parts.back());
    std::erase_if (parts, isJump);
    auto& random = random_gen[0].random;
    for (auto left = parts.size(); left > 1; --left)
        std::swap (parts[left - 1], parts[static_cast<size_t> (random.nextInt (static_cast<int> (left)))]);

    auto& list = shape.segments;
    const auto jumpTo = [&list] (float y)
    {
        if (const auto from = list.back().end(); from.y != y)
            list.emplace_back (segmentBetween (from, { from.x, y }));
    };
    for (auto s : parts)
    {
        if (! list.empty())
            jumpTo (s.Y1);
        // X1 is overwritten here, so the length comes from `width`: parts of 0.25 and 0.5 then lie
        // at 0 to 0.25 and 0.25 to 0.75.
        s.X1 = list.empty() ? 0.0f : list.back().X2;
        s.X2 = clampUnit (s.X1 + s.width);
        list.push_back (s);
    }
    if (endsInJump && ! list.empty())
    {
        // Sums of widths can miss 1 by a rounding error, and the closing jump has to stand at the
        // very end. It leads back to the height where the shape begins.
        list.back().X2 = 1.0f;
        jumpTo (list.front().Y1);
    }
    shape.Repare_in_case_lot_of_point_mess();
}

/** Steps, each with flanks of its own. Generators 2 and 3 make fewer and longer ones that climb or fall. */
void ShapeFunctions::drawSequence (PAXE_SHAPE& shape, size_t which, int steps, const Settings& settings)
{
    auto& generator = random_gen[which];
    // Each call starts from the next seed, and the number and order of the draws below decide the
    // shape: one draw more or less changes what follows it.
    generator.random.setSeed (++generator.seed);
    const auto draw = [&] { return generator.draw(); };

    shape.segments.clear();
    // Insert_Step does nothing to a shape without segments, so a flat line at 0 comes first.
    shape.segments.emplace_back (segmentBetween ({ 0.0f, 0.0f }, { 1.0f, 0.0f }));

    const auto isLong = which >= 2;
    if (isLong)
        steps = steps < 4 ? 2 : steps / 2;
    SHAPE_DRAW_Data tool;
    tool.stamp_kind = true;
    if (which == 1 || which == 2)
    {
        draw();
        tool.decay_length = 1.0f;
        // The fourth power makes short rises likely: 0.5 becomes 0.0625. With the decay of 1 that
        // is longer than a step, so the tool scales the stamp down to fit.
        tool.attack_length = std::min (1.0f, std::pow (draw(), 4.0f));
    }

    std::optional<float> carried; // where a slope over several steps ended
    for (int i = 0; i < steps; ++i)
    {
        auto level = draw();
        if (settings.snaps)
            level = static_cast<float> (stepIndex (level, settings.gridY))
                    / static_cast<float> (std::max (1, settings.gridY));
        if (draw() > (isLong ? 0.82f : 0.5f))
            level = 0.0f;

        SHAPE_DRAW_Data::Step step{ .index = i, .count = steps };
        if (which > 0)
        {
            // Named one by one, because C++ leaves the order of a call's arguments open and the
            // same seed must give the same pairs.
            const auto a = draw(), b = draw(), c = draw(), d = draw();
            step.attackShift = juce::Point (a, b);
            step.decayShift = juce::Point (c, d);
        }
        step.level = clampUnit (std::exchange (carried, std::nullopt).value_or (level));
        if (isLong)
        {
            const auto v = draw(), w = draw();
            // The length lies between 1 and 5.1, more often short since v is squared. For v = 0.8
            // and w = 0.9 it is 3.62: 3 repeats, each 0.11 above the one before, and the next step
            // begins about 0.33 above this level.
            const auto length = 1.0f + 4.1f * v * v;
            step.levelStep = (w - 0.5f) / length;
            step.repeats = std::floor (length);
            if (step.repeats > 1.0f)
                carried = clampUnit (step.level + step.levelStep * step.repeats);
        }
        tool.Insert_Step (step, shape, curves());
    }

    // Neighbours at one level are one step.
    for (size_t i = 1; i < shape.segments.size();)
    {
        // After a removal `i` stays, so the joined step is compared with its next neighbour; the
        // loop relies on each removal to shorten the list.
        const auto &a = shape.segments[i - 1], &b = shape.segments[i];
        const auto isOne = a.Y1 == a.Y2 && b.Y1 == b.Y2 && a.Y1 == b.Y1;
        if (! isOne)
            ++i;
        else
            shape.remove_point_X1 (static_cast<int> (i));
    }
}

/** Makes a curve of steps, and begins it somewhere. */
void ShapeFunctions::melt (PAXE_SHAPE& shape)
{
    auto& random = random_gen[1].random;
    const auto last = 6 + random.nextInt (18);
    for (int strength = 0; strength <= last; ++strength)
        shape.applyFunction (static_cast<int> (ShapeFunction::smooth), 0, strength, curves());

    const auto count = static_cast<int> (shape.segments.size());
    // With 10 segments and a draw of 2 the shift is -3, which makes five calls of do_Shift
    // (false). A shift of 0 makes none.
    const auto shift = random.nextInt (std::max (1, count)) - count / 2;
    for (int i = 0; shift != 0 && i < std::abs (shift) + 2; ++i)
        shape.do_Shift (shift > 0);
}

/** A flank in each cell of the grid, over what is there. From "few" to "full" more of them get a curve of their own. */
void ShapeFunctions::stampSteps (PAXE_SHAPE& shape, ShapeFunction function, const Settings& settings)
{
    const auto ownCurve = [&]
    {
        return function == ShapeFunction::randomFull || (function == ShapeFunction::randomMore && seeds.nextBool())
               || (function == ShapeFunction::randomFew && seeds.nextInt (3) == 0);
    };
    const auto draw = [&] { return juce::jmin (0.9999999f, seeds.nextFloat()); };
    const auto [flank, curve] = *settings.stamp;
    const auto steps = juce::jlimit (2, 64, settings.gridX);

    SHAPE_DRAW_Data tool;
    for (int i = 0; i < steps; ++i)
    {
        SHAPE_DRAW_Data::Step step{ .index = i, .count = steps, .level = draw() };
        auto bent = curve;
        if (ownCurve())
        {
            bent.x = draw();
            bent.y = draw();
        }
        const auto isAttack = flank == Stamp::Flank::either ? seeds.nextBool() : flank == Stamp::Flank::attack;
        tool.attack_length = isAttack ? 1.0f : 0.0f;
        tool.decay_length = 1.0f - tool.attack_length;
        // A rise takes the pair mirrored at the middle, (0.3, 0.8) as (0.7, 0.2); a fall takes it
        // as it is.
        if (isAttack)
            step.attackShift = juce::Point (1.0f - bent.x, 1.0f - bent.y);
        else
            step.decayShift = bent;
        tool.Insert_Step (step, shape, curves());
    }
    shape.Repare_in_case_lot_of_point_mess();
}
