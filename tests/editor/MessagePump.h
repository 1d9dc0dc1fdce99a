#pragma once

#include <juce_events/juce_events.h>

// The framework's own, without a header. Its version 8 keeps it one room further in.
#if JUCE_MAJOR_VERSION >= 8
namespace juce::detail
{
bool dispatchNextMessageOnSystemQueue (bool returnIfNoPendingMessages);
}
using juce::detail::dispatchNextMessageOnSystemQueue;
#else
namespace juce
{
bool dispatchNextMessageOnSystemQueue (bool returnIfNoPendingMessages);
}
using juce::dispatchNextMessageOnSystemQueue;
#endif

/** Delivers every message that waits, then returns. */
inline void pumpMessages()
{
    while (dispatchNextMessageOnSystemQueue (true))
    {
    }
}
