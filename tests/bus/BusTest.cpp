/*
 * Sends numbered messages from an outbox through a list and a ring of fixed size to a receiver,
 * and checks which arrive, in what order and who frees them. Messages leave the outbox only when
 * fill_all_posts appends them to a list; the ring then takes what it has room for. Payloads that
 * hold a Counted add to one shared count, which must be back at zero after each test.
 */
#include "bus/CommandIds.h"
#include "bus/CommandRing.h"
#include "bus/NamedMessage.h"
#include "bus/POST_COMMAND.h"
#include <gtest/gtest.h>
#include <thread>

namespace
{
/** Counts how many of its kind are alive. */
struct Counted
{
    Counted() { ++alive; }
    // A moved-from object is still destroyed, so the move has to count too, or the total would
    // fall below zero.
    Counted (Counted&&) { ++alive; }
    ~Counted() { --alive; }
    // Atomic because the producer thread of the last test makes payloads while the test's own
    // thread works on others.
    inline static std::atomic<int> alive{ 0 };
};

struct Numbered
{
    static constexpr int id = command::preferenceChanged;
    int number = 0;
    Counted counted{};
};

struct Outbox : POST_COMMAND
{
};

// The message must hold a Numbered: contentOf gives null for another type, and that is not checked
// here.
int numberOf (const std::unique_ptr<COMMAND_POST>& message) { return contentOf<Numbered> (*message)->number; }

// Messages with the numbers from up to from + count - 1, in that order: numbered (3, 8191) holds
// 8191, 8192 and 8193. The list owns them, so they outlive the outbox.
CommandList numbered (int count, int from = 0)
{
    Outbox outbox;
    for (int i = 0; i < count; ++i)
        outbox.post (named (Numbered{ from + i }));
    CommandList list;
    outbox.fill_all_posts (list);
    return list;
}

struct Bus : testing::Test
{
    // Runs when the locals of the test body are gone, so lists, rings and outboxes have already
    // freed what they held.
    void TearDown() override { EXPECT_EQ (Counted::alive, 0) << "leaked, or freed twice"; }
};
} // namespace

TEST_F (Bus, OutboxSendsOnlyIdsOfTheBus)
{
    Outbox outbox;
    // 502 and 1094 are the outermost ids that pass; their neighbours 501 and 1095 are dropped.
    for (const auto id : { 501, 502, 580, 1094, 1095 })
        outbox.post ({ .id = id });
    CommandList list;
    outbox.fill_all_posts (list);
    ASSERT_EQ (list.size(), 3u);
    EXPECT_EQ (list[0]->id, 502);
    EXPECT_EQ (list[2]->id, 1094);
    // The first call emptied the outbox, so a second one appends nothing.
    outbox.fill_all_posts (list);
    EXPECT_EQ (list.size(), 3u);
    outbox.post (named (Numbered{})); // freed with the outbox
}

TEST_F (Bus, ContentsAreTakenByTheirType)
{
    using Small = ValueMessage<command::undoState, int>;
    auto large = named (Numbered{ 7 }), small = named (Small{ 8 });
    EXPECT_EQ (contentOf<Numbered> (large)->number, 7);
    EXPECT_EQ (contentOf<Small> (small)->value, 8);
    EXPECT_EQ (contentOf<Small> (large), nullptr);
    EXPECT_EQ (contentOf<Numbered> (small), nullptr);
    // The right id alone is not enough: without an object the result is null.
    COMMAND_POST largeWithout{ .id = Numbered::id }, smallWithout{ .id = Small::id };
    EXPECT_EQ (contentOf<Numbered> (largeWithout), nullptr);
    EXPECT_EQ (contentOf<Small> (smallWithout), nullptr);
}

TEST_F (Bus, FullRingLeavesWhatFindsNoRoom)
{
    CommandRing ring;
    auto waiting = numbered (8191);
    ring.send (waiting);
    // 8191 wait and the ring holds 8192, so one of these three fits and two stay in the list.
    // Nothing is freed: 8191 + 3 = 8194 alive.
    auto more = numbered (3, 8191);
    ring.send (more);
    EXPECT_EQ (more.size(), 2u);
    EXPECT_EQ (ring.waiting(), 8192u);
    EXPECT_EQ (Counted::alive, 8194);
}

TEST_F (Bus, LateConsumerKeepsTheNewest)
{
    struct Case
    {
        int sent;
        size_t kept;
    };
    // Up to 4096 waiting messages arrive whole. Beyond that the oldest 4095 are skipped: of 4097
    // the numbers 4095 and 4096 remain, of 8192 those from 4095 to 8191.
    for (const auto& [sent, kept] : { Case{ 4096, 4096 }, Case{ 4097, 2 }, Case{ 8192, 4097 } })
    {
        CommandRing ring;
        // Starts with an old message in it, to show that receive replaces the content of the batch
        // and doesn't append.
        CommandList batch = numbered (1);
        auto list = numbered (sent);
        ring.send (list);
        ring.receive (batch);
        ASSERT_EQ (batch.size(), kept);
        EXPECT_EQ (numberOf (batch.back()), sent - 1);
        EXPECT_EQ (numberOf (batch.front()), sent - static_cast<int> (kept));
    }
}

TEST_F (Bus, FillsAgainWhatCameHome)
{
    struct Values
    {
        std::vector<float> list;
        Counted counted;
    };
    Outbox outbox;
    CommandList list;
    const auto send = [&]
    {
        auto payload = outbox.sparePayload<Values>();
        payload->value.list.assign (100, 0.5f);
        // The address is noted before the payload is moved into the message; equal pairs from two
        // calls show that both the message and the vector's memory were used again.
        const auto* memory = payload->value.list.data();
        outbox.post ({ .id = command::nodeValues, .object = std::move (payload) });
        outbox.fill_all_posts (list);
        return std::pair (list.back().get(), memory);
    };
    const auto first = send();
    list.back()->live = false;
    outbox.takeBack (list);
    EXPECT_TRUE (list.empty());
    EXPECT_EQ (send(), first);
    EXPECT_TRUE (list.back()->live);

    // A payload that is made anew each time is for the other side to free.
    list = numbered (2);
    outbox.takeBack (list);
    EXPECT_EQ (list.size(), 2u);
    EXPECT_NE (list.back()->object, nullptr);

    // So is what it will hardly need.
    for (size_t i = 0; i < Outbox::mostSpares + 100; ++i)
        send();
    outbox.takeBack (list);
    EXPECT_EQ (list.size(), 2 + Outbox::mostSpares + 100 - Outbox::mostSparePayloads);
}

TEST_F (Bus, KeepsTheOrderBetweenTwoThreads)
{
    constexpr int total = 20000;
    CommandRing ring;
    std::thread producer (
        [&ring]
        {
            for (int sent = 0; sent < total;)
            {
                // At most 1000 + 100 messages wait, well below the 4096 from which a late receiver
                // loses some.
                if (ring.waiting() > 1000)
                {
                    std::this_thread::yield();
                    continue;
                }
                auto list = numbered (100, sent);
                ring.send (list);
                sent += 100;
            }
        });

    CommandList batch;
    for (int expected = 0; expected < total;)
    {
        ring.receive (batch);
        for (const auto& message : batch)
            ASSERT_EQ (numberOf (message), expected++);
    }
    producer.join();
}
