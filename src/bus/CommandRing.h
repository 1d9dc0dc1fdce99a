#pragma once

#include "bus/COMMAND_POST.h"
#include <array>
#include <atomic>

/** One direction of the bus: a ring with one producer and one consumer thread, without locks. Owned by the
    processor. */
class CommandRing
{
public:
    static constexpr size_t capacity = 8192;
    static constexpr size_t largestBatch = 4096; // more at once means that the consumer was away

    /** Producer. Sends the messages of a list in their order. What finds no room stays in it. */
    void send (CommandList& outgoing);

    /** Consumer. Replaces the batch by everything that waits now. Above largestBatch only the newest messages are kept:
        of n messages n - 4095. */
    void receive (CommandList& batch);

    /** Any thread; exact on the producer's and the consumer's. */
    size_t waiting() const
    {
        return static_cast<size_t> (written.load (std::memory_order_acquire) - read.load (std::memory_order_acquire));
    }

private:
    std::array<std::unique_ptr<COMMAND_POST>, capacity> slots;
    std::atomic<uint64_t> written{ 0 }; // messages ever sent and received
    std::atomic<uint64_t> read{ 0 };
};
