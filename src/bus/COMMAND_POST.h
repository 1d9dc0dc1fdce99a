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

/** Wraps a value for COMMAND_POST::object. A type that does not move travels as a std::unique_ptr. */
template <typename T>
std::unique_ptr<Payload> makePayload (T value)
{
    return std::make_unique<PayloadOf<T>> (std::move (value));
}

/** The value inside a payload, to read or to move out. Null when there is none or it has another type. */
template <typename T>
T* payloadValue (const std::unique_ptr<Payload>& payload)
{
    auto* typed = dynamic_cast<PayloadOf<T>*> (payload.get());
    return typed != nullptr ? &typed->value : nullptr;
}

/** One message between engine and editor. Whoever holds it owns it with everything in it: an outbox, a list, a ring.
    What the fields mean depends on the id; see bus/CommandIds.h. */
struct COMMAND_POST
{
    int id = 0;
    bool live = true; // cleared once handled: the message is on its way home, and never executed again

    int i1 = 0, i2 = 0, i3 = 0, i4 = 0; // often a shape generator: rack, level, slot, index; -1 for none
    float f1 = 0, f2 = 0, f3 = 0, f4 = 0;
    int i5 = 0, i6 = 0, i7 = 0, i8 = 0;

    juce::String text{};
    std::unique_ptr<Payload> object{};
    std::unique_ptr<Payload> object2{};

    /** The fields of a small message, see bus/NamedMessage.h. Sending them takes no memory. */
    static constexpr std::size_t room = 64;
    bool hasFields = false;
    alignas (8) std::array<std::byte, room> fields{};
};

using CommandList = std::vector<std::unique_ptr<COMMAND_POST>>;
