#pragma once

#include "bus/COMMAND_POST.h"
#include <typeindex>

/** The outbox of everything that talks over the bus, as a base class. Only its owner's thread touches it. Each pass of
    the owner's side collects what was posted; what is left when the owner goes is freed.

    Memory goes home: what the engine has read travels on to the window, which frees it. What the window has read goes
    back to the engine's outbox, which fills it again. So a handler only reads its message. One that keeps a value swaps
    it with its own, and the old one goes home instead. */
class POST_COMMAND
{
public:
    static constexpr size_t mostSpares = 256;       // messages kept to be filled again: some frames of a busy window
    static constexpr size_t mostSparePayloads = 64; // the same, of each type

    /** `post (named (ShapeDrawn{ node, 2 }));`, see bus/NamedMessage.h.
        Takes memory only when nothing has come back that it can fill again. */
    void post (COMMAND_POST message);

    /** A payload for what is sent all the time: one that came back, with its memory and whatever it held last, or a new
        one. What is sent now and then needs none. */
    template <typename T>
    std::unique_ptr<PayloadOf<T>> sparePayload()
    {
        auto& kept = payloadsOf (typeid (PayloadOf<T>));
        if (kept.empty())
            return std::make_unique<PayloadOf<T>> (T());
        std::unique_ptr<PayloadOf<T>> payload (static_cast<PayloadOf<T>*> (kept.back().release()));
        kept.pop_back();
        return payload;
    }

    /** Moves everything posted so far to the end of a list, oldest first. Ids that are none of the bus are dropped. */
    void fill_all_posts (CommandList& list);

    /** Keeps what it can fill again of messages that nobody needs any more. The rest stays in the list. */
    void takeBack (CommandList& list);

protected:
    /** An outbox of the audio thread has as many messages ready as it is likely to need. */
    explicit POST_COMMAND (size_t ready = 0);
    ~POST_COMMAND() = default;

private:
    using Payloads = std::vector<std::unique_ptr<Payload>>;
    Payloads& payloadsOf (std::type_index);
    void takeBack (std::unique_ptr<Payload>&);

    CommandList outbox;
    CommandList spares;                                              // without a payload
    std::vector<std::pair<std::type_index, Payloads>> sparePayloads; // of each type that was ever asked for
};
