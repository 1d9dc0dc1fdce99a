#pragma once

#include "bus/POST_COMMAND.h"
#include <functional>

class PAXEAudioProcessor;

/** The window's end of the bus. Owned by the editor, as long as the editor lives; message thread only. */
class EditorLink
{
public:
    /** Marks the editor open: from here on the engine sends it messages. */
    explicit EditorLink (PAXEAudioProcessor&);

    /** Sends what `gather` still finds, and marks the editor closed. The engine's unread messages are freed. */
    ~EditorLink();

    /** Runs the messages of the engine and clears `live` on those that it handled. */
    std::function<void (CommandList&)> execute;

    /** Appends what the components posted, those of the last `execute` included. */
    std::function<void (CommandList&)> gather;

    /** Every few milliseconds. True while the host sends audio. When it doesn't, this drives the engine. */
    bool tick();

private:
    void watchHand();
    bool pass();
    void watchEngine();
    void sendHome();
    void sendPosts();

    PAXEAudioProcessor& processor;
    CommandList incoming, outgoing;
    std::int64_t blocksSeen = -1;
    int ticksWithoutBlock = -1;
    std::uint32_t lastDriveMs = 0;
    int changesSeen = 0;
    std::uint32_t lastTickMs = 0, restedMs = 0;
    bool isTicking = false;
};
