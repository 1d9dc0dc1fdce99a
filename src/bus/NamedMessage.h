#pragma once

#include "bus/COMMAND_POST.h"

#include <cstring>
#include <type_traits>

/** Messages whose contents have names. Such a message is a struct that knows its id; it travels in a COMMAND_POST.
    Sender and reader use the same struct, so the compiler checks both ends:

        struct ShapeDrawn
        {
            static constexpr int id = command::updateShape;
            SG_Address node;
            int shape = 0;
        };

        post (named (ShapeDrawn{ node, 2 }));
        if (auto* drawn = contentOf<ShapeDrawn> (message)) ... */
template <typename T>
concept NamedMessage = requires
{
    int{ T::id };
};

/** Holds no memory of its own: it lies in the COMMAND_POST itself, and sending it takes none. Anything else travels as
    its object. */
template <typename T>
concept SmallMessage = NamedMessage<T> && std::is_trivially_copyable_v<T> && sizeof (T) <= COMMAND_POST::room;

/** A message of one value. */
template <int Id, typename T>
struct ValueMessage
{
    static constexpr int id = Id;
    T value{};
};

template <NamedMessage T>
COMMAND_POST named (T content)
{
    if constexpr (SmallMessage<T>)
    {
        COMMAND_POST message{ .id = T::id, .hasFields = true };
        std::memcpy (message.fields.data(), &content, sizeof (T));
        return message;
    }
    else
        return { .id = T::id, .object = std::make_unique<PayloadOf<T>> (std::move (content)) };
}

/** For large ones that are sent all the time: a payload that came home and was filled again. */
template <NamedMessage T>
requires (! SmallMessage<T>) COMMAND_POST named (std::unique_ptr<PayloadOf<T>> content)
{
    return { .id = T::id, .object = std::move (content) };
}

/** The struct inside a message, to read or to move out of. Null when the message is another one. */
template <NamedMessage T>
T* contentOf (COMMAND_POST& message)
{
    if (message.id != T::id)
        return nullptr;
    if constexpr (SmallMessage<T>)
        return message.hasFields ? reinterpret_cast<T*> (message.fields.data()) : nullptr;
    else
    {
        auto* payload = dynamic_cast<PayloadOf<T>*> (message.object.get());
        return payload != nullptr ? &payload->value : nullptr;
    }
}
