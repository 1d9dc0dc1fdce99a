/*
 * Message boxes circulate here: post fills a spare one, fill_all_posts hands it over to a list,
 * and takeBack returns it to the spares once it has been read. Its payload goes home separately,
 * into the row of its type, from where sparePayload gives it out again.
 */
#include "bus/POST_COMMAND.h"
#include "bus/CommandIds.h"

#include <algorithm>

POST_COMMAND::POST_COMMAND (size_t ready)
{
    outbox.reserve (ready);
    spares.reserve (ready);
    while (spares.size() < ready)
        spares.push_back (std::make_unique<COMMAND_POST>());
}

void POST_COMMAND::post (COMMAND_POST message)
{
    if (spares.empty())
    {
        outbox.push_back (std::make_unique<COMMAND_POST> (std::move (message)));
        return;
    }
    *spares.back() = std::move (message);
    outbox.push_back (std::move (spares.back()));
    spares.pop_back();
}

void POST_COMMAND::fill_all_posts (CommandList& list)
{
    for (auto& message : outbox)
        if (command::isKnown (message->id))
            list.push_back (std::move (message));
    // Frees what is still in the outbox, which is the messages with unknown ids; the others left
    // null pointers behind.
    outbox.clear();
}

void POST_COMMAND::takeBack (CommandList& list)
{
    for (auto& message : list)
    {
        if (message == nullptr)
            continue;
        takeBack (message->object);
        // An object that found no place is still in its message here. Both then stay in the list
        // together, for its owner to free.
        if (spares.size() < mostSpares && message->object == nullptr)
            spares.push_back (std::move (message));
    }
    std::erase (list, nullptr);
}

void POST_COMMAND::takeBack (std::unique_ptr<Payload>& payload)
{
    if (payload == nullptr)
        return;
    const auto& object = *payload;
    for (auto& [type, kept] : sparePayloads)
        if (type == typeid (object) && kept.size() < mostSparePayloads)
            return kept.push_back (std::move (payload));
}

POST_COMMAND::Payloads& POST_COMMAND::payloadsOf (std::type_index type)
{
    const auto known = std::ranges::find (sparePayloads, type, [] (const auto& kept) { return kept.first; });
    if (known != sparePayloads.end())
        return known->second;
    // A new row can move the others, so a reference from an earlier call no longer holds after
    // this.
    auto& added = sparePayloads.emplace_back (type, Payloads()).second;
    added.reserve (mostSparePayloads);
    return added;
}
