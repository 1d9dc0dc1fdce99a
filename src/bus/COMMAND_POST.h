#pragma once

#include <array>
#include <cstddef>
#include <juce_core/juce_core.h>
#include <memory>
#include <vector>

/** An object that travels with a message, and home with it when nobody took it. */
struct Payload
{
    virtual ~Payload() = default;
};

template <typename T>
struct PayloadOf final : Payload
{
    explicit PayloadOf (T v)
        : value (std::move (v))
    {
    }
    T value;
};

/** One message between engine and editor. Whoever holds it owns it with everything in it: an outbox, a list, a ring. */
struct COMMAND_POST
{
    int id = 0;
    bool live = true; // cleared once handled: the message is on its way home, and never executed again

    // What it carries, see bus/NamedMessage.h: a small message lies in the fields, and sending it takes no memory.
    static constexpr std::size_t room = 64;
    bool hasFields = false;
    alignas (8) std::array<std::byte, room> fields{};
    std::unique_ptr<Payload> object{};
};

using CommandList = std::vector<std::unique_ptr<COMMAND_POST>>;
