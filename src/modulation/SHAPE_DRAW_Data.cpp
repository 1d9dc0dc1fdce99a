/*
 * Turns the pencil's lengths and curves into a stamp of three segments (rise, fall and rest) and
 * draws it into one step of a target shape. Insert_Step bends the stamp, sets its height, places
 * it and pastes it once or several times; a stamp that would begin before 0 is pasted in two
 * pieces. Each paste cuts the target at both edges first and mends it afterwards.
 */
#include "modulation/SHAPE_DRAW_Data.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int mostSteps = 64;

void stamp (PAXE_SHAPE& target, const PAXE_SHAPE& source, float x0, float x1, const fast_Bezier& table)
{
    target.Chop_Segment (x0, table);
    target.Chop_Segment (x1, table);
    target.insert_shape_STEP_no_repare (source, x0, x1, true);
    target.Repare_in_case_lot_of_point_mess();
}

void shiftCurve (PAXE_SHAPE_SEGMENT& segment, std::optional<juce::Point<float>> shift)
{
    if (! shift)
        return;

    segment.CX = clampUnit (segment.CX + shift->x - 0.5f, segment.CX);
    segment.CY = clampUnit (segment.CY + shift->y - 0.5f, segment.CY);
}
} // namespace

PAXE_SHAPE_Store SHAPE_DRAW_Data::get_store_shape_from_tool() const
{
    // With an attack of 0.5 and a decay of 1.5 the total is 2, so the peak lies at 0.25 and the
    // end at 1. All three segments are made even when one has no width, because Insert_Step takes
    // them by index.
    const float total = std::max (1.0f, attack_length + decay_length);
    const float end = clampUnit ((attack_length + decay_length) / total);
    const float peak = std::min (end, clampUnit (attack_length / total));

    PAXE_SHAPE_Store store;
    store.segments = { clampedToUnit (segmentBetween ({ 0.0f, 0.0f }, { peak, 1.0f }, attack_curve)),
                       clampedToUnit (segmentBetween ({ peak, 1.0f }, { end, 0.0f }, decay_curve)),
                       segmentBetween ({ end, 0.0f }, { 1.0f, 0.0f }) };
    return store;
}

void SHAPE_DRAW_Data::Insert_Step (const Step& step, PAXE_SHAPE& target, const fast_Bezier& table) const
{
    constexpr float overlap = 0.00001f; // of a step; closes the seam behind a wrapped stamp

    if (target.segments.empty())
        return;

    const float steps = (float) std::clamp (step.count, 2, mostSteps);
    const int index = std::clamp (step.index, 0, std::max (0, step.count - 1));
    float start = (float) index / steps, end = (float) (index + 1) / steps;
    float level = clampUnit (step.level);

    if (! (attack_length + decay_length > 0.0f))
    {
        target.draw_step_H (start, end, level, table);
        return;
    }

    PAXE_SHAPE source (get_store_shape_from_tool());
    auto &attack = source.segments[0], &decay = source.segments[1], &rest = source.segments[2];
    shiftCurve (attack, step.attackShift);
    shiftCurve (decay, step.decayShift);
    attack.Y2 = decay.Y1 = level;

    if (stamp_kind)
    {
        // With 4 steps, index 0 and a peak halfway, the stamp moves from 0..0.25 to -0.125..0.125,
        // so the peak falls on 0.
        const float attackWidth = attack.X2 / steps;
        start -= attackWidth;
        end -= attackWidth;

        if (end < 0.0f)
            return;

        if (end > 1.0f)
        {
            start -= 1.0f;
            end -= 1.0f;
        }
    }

    if (start >= 1.0f)
        return;

    if (start < 0.0f)
    {
        // The rise wraps round to the end of the shape; the rest of the stamp is left for its start.
        PAXE_SHAPE rise;
        rise.segments = { attack };
        rise.segments[0].X2 = 1.0f;
        stamp (target, rise, start + 1.0f, 1.0f, table);

        // What is left is stretched to fill 0 to 1 again: with a peak at 0.5 and a rest from 0.75,
        // the rest now begins at 0.5. After the erase, `decay` and `rest` no longer name their
        // segments and must not be used.
        const float left = rest.X2 - decay.X1;

        if (left <= 0.0f)
            return;

        rest.X1 = (rest.X1 - decay.X1) / left;
        decay.X1 = 0.0f;
        decay.X2 = rest.X1;
        source.segments.erase (source.segments.begin());
        stamp (target, source, 0.0f, (left + overlap) / steps, table);
        return;
    }

    // Clamped before the cast, so that a huge number can't overflow the int.
    const int repeats = std::max (1, (int) std::clamp (step.repeats, 1.0f, (float) mostSteps));
    const float width = (end - start) / (float) repeats;

    for (int i = 0; i < repeats; ++i)
    {
        attack.Y2 = decay.Y1 = level;
        stamp (target, source, start + (float) i * width, start + (float) (i + 1) * width, table);
        level = clampUnit (level + step.levelStep, level);
    }
}
