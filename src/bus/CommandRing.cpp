/*
 * Messages change owner as pointers moved through slots that two ever-rising counters address
 * modulo capacity; each side stores its own counter and merely reads the other's.
 */
#include "bus/CommandRing.h"

void CommandRing::send (CommandList& outgoing)
{
    auto next = written.load (std::memory_order_relaxed);
    const auto end = read.load (std::memory_order_acquire) + capacity;
    for (auto& message : outgoing)
    {
        if (message == nullptr || next == end)
            continue;
        slots[next % capacity] = std::move (message);
        // Released after the slot is filled, so the consumer sees no count that covers an
        // unwritten slot.
        written.store (++next, std::memory_order_release);
    }
    std::erase (outgoing, nullptr);
}

void CommandRing::receive (CommandList& batch)
{
    batch.clear();
    const auto end = written.load (std::memory_order_acquire);
    for (auto next = read.load (std::memory_order_relaxed); next != end;)
    {
        batch.push_back (std::move (slots[next % capacity]));
        read.store (++next, std::memory_order_release);
    }

    // 5000 waiting messages lose their oldest 4095 and leave 905.
    if (batch.size() > largestBatch)
        batch.erase (batch.begin(), batch.begin() + (largestBatch - 1));
}
