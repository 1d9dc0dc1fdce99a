/*
 * Manages takes as ranges of one shared stereo memory. Removing takes closes the gaps in the sound
 * but leaves the remaining takes in their slots; sorting does the opposite, moving takes between
 * slots while their sound stays put. New sound can thus always follow at the memory's length.
 */
#include "classic/DazTakes.h"

#include "classic/DazNote.h"

#include <algorithm>
#include <cmath>
#include <span>
#include <vector>

namespace
{
float loudest (const FreezeTake& memory, std::int64_t from, std::int64_t to)
{
    float result = 0.0f;
    for (const auto* channel : { memory.left.get(), memory.right.get() })
        for (auto i = from; i < to; ++i)
            result = std::max (result, std::abs (channel[i]));
    return result;
}

/** The mean of the peaks of many short windows: how loud the whole take is. */
double meanPeakOf (const DazTake& take, const FreezeTake& memory)
{
    constexpr std::int64_t window = 48, step = 5;
    double sum = 0.0;
    std::int64_t count = 0;
    // A take of 58 samples has two windows, at 0 and 5; one of 48 or fewer has none and counts as
    // silent.
    for (auto i = take.start; i + window < take.start + take.length; i += step, ++count)
        sum += loudest (memory, i, i + window);
    return count > 0 ? sum / static_cast<double> (count) : 0.0;
}

/** Takes come in rising order. */
double sortKey (DazTake& take, const FreezeTake& memory, DazTakes::Order order)
{
    switch (order)
    {
        case DazTakes::Order::peak: return -peakOf (take, memory);
        case DazTakes::Order::meanPeak: return -meanPeakOf (take, memory);
        case DazTakes::Order::length: return -static_cast<double> (take.length);
        case DazTakes::Order::date: return take.number;
        case DazTakes::Order::note:
            // The search is slow, so its result is kept in the take and later sorts reuse it.
            if (take.note < 0)
                take.note = findNote (memory.left.get() + take.start, memory.right.get() + take.start, take.length,
                                      take.sampleRate);
            return take.note;
    }
    return 0.0;
}
} // namespace

int DazTakes::findFreeSlot (int from) const noexcept
{
    // From 126 the search goes 126, 127, 0, 1 and so on; `from` must not be negative.
    for (int i = 0; i < numSlots; ++i)
        if (const auto slot = (from + i) % numSlots; ! slots[static_cast<std::size_t> (slot)])
            return slot;
    return -1;
}

void DazTakes::removeSelected()
{
    std::array<DazTake*, numSlots> kept;
    std::size_t count = 0;
    for (auto& take : slots)
        if (take.isSelected)
            take = {};
        else if (take)
            kept[count++] = &take;

    const auto takes = std::span (kept).first (count);
    // In rising order of start each take moves down or stays, so it never overwrites one that has
    // yet to move. If 0 to 99 is freed, a take at 100 with 50 samples goes to 0 and the one at 150
    // to 50.
    std::ranges::sort (takes, {}, &DazTake::start);
    memory.length = 0;
    for (auto* take : takes)
    {
        for (auto* channel : { memory.left.get(), memory.right.get() })
            std::copy_n (channel + take->start, take->length, channel + memory.length);
        // Only now, since both channels are copied from the old start.
        take->start = memory.length;
        memory.length += take->length;
    }
}

void DazTakes::sort (Order order, bool isInverted)
{
    struct Entry
    {
        double key;
        DazTake take;
    };
    std::vector<Entry> entries;
    for (auto& take : slots)
        if (take)
        {
            // The key comes before the copy, because sortKey may store a note in the take that the
            // copy must carry along.
            const auto key = sortKey (take, memory, order);
            entries.push_back ({ isInverted ? -key : key, take });
        }

    // Inverting negates the keys, so takes with equal keys keep their slot order either way.
    std::ranges::stable_sort (entries, {}, &Entry::key);
    // Slots behind the last entry must end up free.
    slots = {};
    std::ranges::transform (entries, slots.begin(), &Entry::take);
}

float peakOf (const DazTake& take, const FreezeTake& memory)
{
    return loudest (memory, take.start, take.start + take.length);
}
