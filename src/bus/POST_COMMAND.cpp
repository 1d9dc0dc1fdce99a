#include "bus/POST_COMMAND.h"
#include "bus/CommandIds.h"

void POST_COMMAND::fill_all_posts (CommandList& list)
{
    for (auto& message : outbox)
        if (command::isKnown (message->id))
            list.push_back (std::move (message));
    outbox.clear();
}
