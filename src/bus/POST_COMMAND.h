#pragma once

#include "bus/COMMAND_POST.h"

/** The outbox of everything that talks over the bus, as a base class. Only its owner's thread touches it. Each pass of
    the owner's side collects what was posted; what is left when the owner goes is freed. */
class POST_COMMAND
{
public:
    /** `post ({ .id = command::inputLevel, .f1 = left, .f2 = right });`
        Allocates: on the audio thread only for what the editor asked for or shows. */
    void post (COMMAND_POST message) { outbox.push_back (std::make_unique<COMMAND_POST> (std::move (message))); }

    /** Moves everything posted so far to the end of a list, oldest first. Ids that are none of the bus are dropped. */
    void fill_all_posts (CommandList& list);

protected:
    POST_COMMAND() = default;
    ~POST_COMMAND() = default;

private:
    CommandList outbox;
};
