/*
 * Collects the x places at which a dragged block, its ends or the shape's start may stop, and
 * finds the closest one. Both lists are built from segment ends and shifted grids, then sorted and
 * freed of doubles. The grid must have at least one step.
 */
#include "editor/sgeditor/curve/SnapTargets.h"

#include <cmath>

namespace
{
/** All grid lines, moved by as much as a place lies behind one. */
void addGrid (std::vector<float>& list, int gridX, float place)
{
    const auto steps = static_cast<float> (gridX);
    // Place 0.3 on a grid of 4 lies 0.05 behind a line, which gives 0.05, 0.3, 0.55 and 0.8; 1.05
    // is dropped.
    const auto offset = place - std::floor (place * steps) / steps;
    for (int k = 0; k <= gridX; ++k)
        if (const auto x = static_cast<float> (k) / steps + offset; x <= 1.0f)
            list.push_back (x);
}

std::vector<float> sorted (std::vector<float> list)
{
    std::ranges::sort (list);
    // Finds equal neighbours only, so the list must be sorted first.
    const auto twice = std::ranges::unique (list);
    list.erase (twice.begin(), twice.end());
    return list;
}
} // namespace

std::vector<float> snapTargets::forEnds (const PAXE_SHAPE& shape, int gridX, juce::Range<float> block,
                                         std::optional<float> pressedAt)
{
    std::vector<float> list;
    for (const auto& s : shape.segments)
        list.push_back (s.X2);
    addGrid (list, gridX, 0.0f);
    if (pressedAt)
        addGrid (list, gridX, juce::jlimit (0.0f, 1.0f, *pressedAt));
    if (! block.isEmpty())
    {
        addGrid (list, gridX, block.getStart());
        addGrid (list, gridX, block.getEnd());
    }
    return sorted (std::move (list));
}

std::vector<float> snapTargets::forBlock (const PAXE_SHAPE& shape, int gridX, juce::Range<float> block)
{
    constexpr float narrowest = 0.001f;
    const auto start = block.getStart(), width = block.getLength();
    std::vector<float> list;
    for (const auto& s : shape.segments)
    {
        list.push_back (s.X2);
        // With its start here, the block's end meets the point: width 0.2 and point 0.7 give 0.5.
        if (s.X2 > width)
            list.push_back (s.X2 - width);
    }
    addGrid (list, gridX, 0.0f);
    addGrid (list, gridX, start);
    // Start 0.5 and width 0.2 begin at k = -2 and give 0.1, 0.3, 0.5, 0.7 and 0.9. The least width
    // prevents a division by zero and an endless list.
    if (width >= narrowest)
        for (int k = static_cast<int> (-start / width); start + static_cast<float> (k) * width <= 1.0f; ++k)
            list.push_back (start + static_cast<float> (k) * width);
    return sorted (std::move (list));
}

float snapTargets::nearest (const std::vector<float>& list, float value)
{
    const auto distance = [value] (float target) { return std::abs (target - value); };
    // Of two targets equally far away the first wins, in a rising list the lower.
    const auto found = std::ranges::min_element (list, {}, distance);
    return found != list.end() ? *found : value;
}
