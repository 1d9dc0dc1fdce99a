#pragma once

#include "bus/COMMAND_POST.h"

/** Messages whose contents have names. Such a message is a struct that knows its id; it travels as the `object` of a
    COMMAND_POST. Sender and reader use the same struct, so the compiler checks both ends:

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

template <NamedMessage T>
COMMAND_POST named (T content)
{
    return { .id = T::id, .object = makePayload (std::move (content)) };
}

/** The same for what is sent all the time: a payload that came home and was filled again. */
template <NamedMessage T>
COMMAND_POST named (std::unique_ptr<PayloadOf<T>> content)
{
    return { .id = T::id, .object = std::move (content) };
}

/** The struct inside a message, to read or to move out of. Null when the message is another one. */
template <NamedMessage T>
T* contentOf (COMMAND_POST& message)
{
    return message.id == T::id ? payloadValue<T> (message.object) : nullptr;
}
