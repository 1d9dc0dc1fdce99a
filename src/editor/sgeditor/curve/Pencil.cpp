/*
 * Turns pointer places into rewritten grid steps of a shape. A stroke is cut into dabs; a dab
 * finds its step and level, lets the tool draw there, then clears away empty segments. The bend of
 * a stamp comes from the public curve, which has to be set before the dab. The x grid must have at
 * least one step.
 */
#include "editor/sgeditor/curve/Pencil.h"

#include "editor/sgeditor/curve/BlockEdit.h"

#include <cmath>

namespace
{
int stepIndexAt (float x, int gridX)
{
    // The clamp keeps x = 1 in the last step: on a grid of 16 the floor gives 16, which becomes
    // 15.
    return juce::jlimit (0, gridX - 1, static_cast<int> (std::floor (x * static_cast<float> (gridX))));
}

/** Neighbours on one level are one. */
void mergeLevels (PAXE_SHAPE& shape)
{
    constexpr float same = 1.0e-5f;
    const auto isOn = [] (const PAXE_SHAPE_SEGMENT& s, float level)
    { return std::abs (s.Y1 - level) < same && std::abs (s.Y2 - level) < same; };
    // Runs backwards, so that a removal doesn't shift the segments still to be looked at.
    for (int i = static_cast<int> (shape.segments.size()) - 1; i > 0; --i)
    {
        const auto &before = shape.segments[static_cast<size_t> (i) - 1],
                   &after = shape.segments[static_cast<size_t> (i)];
        if (isOn (before, before.Y1) && isOn (after, before.Y1))
            shape.remove_point_X1 (i);
    }
}
} // namespace

juce::Range<float> Pencil::stepAt (float x, int gridX)
{
    const auto index = stepIndexAt (x, gridX);
    return { static_cast<float> (index) / static_cast<float> (gridX),
             static_cast<float> (index + 1) / static_cast<float> (gridX) };
}

float Pencil::level (float y, int gridY)
{
    y = clampUnit (y);
    if (gridY < 1)
        return y;
    // Each of the levels, one more than there are steps, gets its share of the height.
    const auto steps = static_cast<float> (gridY);
    // With gridY 4, y = 0.5 gives floor (2.25) = 2 and so level 0.5. Below y = 1/9 the floor is 4,
    // which gives level 0.
    return 1.0f - juce::jlimit (0.0f, steps, std::floor ((1.0f - y) * (steps + 0.5f))) / steps;
}

void Pencil::dab (PAXE_SHAPE& shape, ShapeTool tool, juce::Point<float> at, Grid grid) const
{
    const auto& table = fast_Bezier::shared();
    const auto step = stepAt (at.x, grid.x);
    const auto height = level (at.y, grid.y);
    if (tool == ShapeTool::line)
        shape.draw_step_Lin (step.getStart(), step.getEnd(), at.x, height, table);
    else if (tool == ShapeTool::step)
        shape.draw_step_H (step.getStart(), step.getEnd(), height, table);
    else
    {
        const auto isAttack = tool == ShapeTool::attack;
        SHAPE_DRAW_Data stamp;
        stamp.attack_length = isAttack ? 1.0f : 0.0f;
        stamp.decay_length = isAttack ? 0.0f : 1.0f;
        SHAPE_DRAW_Data::Step cell{ .index = stepIndexAt (at.x, grid.x), .count = grid.x, .level = height };
        // An attack takes the curve mirrored in both axes; HandleDrag mirrors it back when it
        // stores one.
        if (isAttack)
            cell.attackShift = juce::Point (1.0f, 1.0f) - curve;
        else
            cell.decayShift = curve;
        stamp.Insert_Step (cell, shape, table);
    }
    removeEmptySegments (shape);
    if (! isStamp (tool))
        mergeLevels (shape);
}

void Pencil::stroke (PAXE_SHAPE& shape, ShapeTool tool, juce::Point<float> from, juce::Point<float> to, Grid grid) const
{
    // Dabs lie less than half a step apart. A quarter of the width on a grid of 16 is 8 half
    // steps, hence 9 dabs. The loop starts at 1, as the start is left to the dab before, and ends
    // exactly on the target.
    const auto halfSteps = std::abs (to.x - from.x) * 2.0f * static_cast<float> (grid.x);
    const auto dabs = halfSteps <= 1.0f ? 1 : static_cast<int> (halfSteps) + 1;
    for (int i = 1; i <= dabs; ++i)
        dab (shape, tool, from + (to - from) * (static_cast<float> (i) / static_cast<float> (dabs)), grid);
}
