/*
 * Watches a position move through a shape and marks, in the slice's trigger words, the samples at
 * which it enters a new tick division, segment or cell. Each place is compared with the last one
 * seen, so places must come in order. A slice must begin before its places are told, so that bits
 * left over from the last one land on its first sample.
 */
#include "modulation/SG_Triggers.h"

#include <algorithm>

namespace
{
void add (SliceContext::Triggers& triggers, int sample, std::uint32_t bits)
{
    triggers.words[static_cast<std::size_t> (sample)] |= bits;
    // Gathers the bits of all samples, so that one look tells whether the slice holds any.
    triggers.words[SliceContext::Triggers::summaryIndex] |= bits;
}
} // namespace

void SG_Triggers::begin (const SliceContext& context) noexcept
{
    if (waiting != 0 && context.triggers != nullptr)
        add (*context.triggers, 0, waiting);
    waiting = 0;
}

int SG_Triggers::tickOf (const Place& place) noexcept
{
    constexpr int ticksInBar = 192;
    // Half of 3 bars is tick 288, which is 96 within its bar.
    return static_cast<int> (place.x * place.bars * ticksInBar) % ticksInBar;
}

int SG_Triggers::cellOf (const Place& place) noexcept
{
    const auto cells = std::max (1, place.cells);
    // The very end counts as the first cell: 4 of 4 cells becomes 0.
    return std::min (static_cast<int> (place.x * static_cast<float> (std::min (cells, 1 << 20))), cells) % cells;
}

bool SG_Triggers::passes (const Place& place) noexcept
{
    // On false the last x stays, so that a following call of at still sees the wrap. The segment
    // is not compared here.
    if (place.x < lastX || tickOf (place) != lastTick || cellOf (place) != lastCell)
        return false;
    lastX = place.x;
    return true;
}

void SG_Triggers::at (const SliceContext& context, int sample, const Place& place) noexcept
{
    std::uint32_t bits = 0;

    const auto tick = tickOf (place);
    if (tick != lastTick)
        for (std::size_t i = 0; i < divisions.size(); ++i)
            if (tick % divisions[i] == 0)
                bits |= 4u << i;
    lastTick = tick;

    const auto wrapped = place.x < lastX;
    // A single segment keeps its index over a wrap, so -1 makes it count as new. With tied ends
    // the wrap starts no new segment.
    if (wrapped && place.isSingle)
        lastSegment = -1;
    else if (wrapped && place.tiedEnds)
        lastSegment = place.segment;
    lastX = place.x;
    if (place.segment != lastSegment)
        bits |= newSegment;
    lastSegment = place.segment;

    const auto cell = cellOf (place);
    if (cell != lastCell)
        bits |= newCell;
    lastCell = cell;

    if (bits == 0)
        return;
    if (sample >= context.count)
        waiting |= bits; // the sample belongs to the next slice
    else if (context.triggers != nullptr)
        add (*context.triggers, sample, bits);
}
