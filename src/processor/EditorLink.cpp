#include "processor/EditorLink.h"
#include "processor/PluginProcessor.h"

namespace
{
constexpr int patience = 200; // ticks without a block until the window runs the engine's pass itself
constexpr std::uint32_t drivePeriodMs = 11;
constexpr std::uint32_t restMs = 90; // without a change, after which a stroke has ended, the last of it included

/** The hand that pointed at a cell of the grid is gone: what was only listened to must not play on. */
void letGoOfGrid (PAXEAudioProcessor& processor)
{
    auto& session = processor.chain.openNode.grid;
    auto* node = processor.chain.openedNode();
    if (node == nullptr || ! session.isOpen())
        return;
    auto& shapes = node->SG_LFO_SHAPE;
    if (session.ownWhenDone (shapes) == GridSession::Own::comeBack)
        return processor.gridCurves.endGrid (GridSession::Ending::left);
    session.preview (shapes, shapes.back().eS[grid::field::level], 0, false);
    processor.gridCurves.MSH_Create_and_send_curve();
}
} // namespace

EditorLink::EditorLink (PAXEAudioProcessor& owner)
    : processor (owner)
{
    // What the engine sent to an earlier window means nothing to this one.
    processor.engineToEditor.receive (incoming);
    incoming.clear();
    processor.editorOpen.store (true, std::memory_order_release);
}

EditorLink::~EditorLink()
{
    sendPosts();
    {
        const juce::ScopedLock lock (processor.getCallbackLock());
        processor.COMMAND_RING_Main_POST_Routine_ENGINE(); // the plug-in may be removed before another block
        letGoOfGrid (processor);
        processor.browser.savesEdits = false;
    }
    processor.editorOpen = false;
    processor.tellHostOfChange();
}

bool EditorLink::tick()
{
    // A component that runs the message loop while it handles a message must not handle the same batch again.
    if (isTicking)
        return processor.isHostProcessing();
    const juce::ScopedValueSetter<bool> guard (isTicking, true);

    watchHand();
    if (pass())
        return true;
    const auto now = juce::Time::getMillisecondCounter();
    if (! processor.destroying && now - lastDriveMs >= drivePeriodMs)
    {
        lastDriveMs = now;
        processor.driveWithoutHost();
    }
    return false;
}

/** Counts time and not ticks: some hosts let the window tick only every 70 ms, and a user may save right after a
    stroke. A tick counts for 3 ms at least, the window's own pace, since late ones come in bursts; and for 30 ms at
    most, since a window that stands still sees nothing of the hand. */
void EditorLink::watchHand()
{
    const auto now = juce::Time::getMillisecondCounter();
    const auto passedMs = std::clamp<std::uint32_t> (now - std::exchange (lastTickMs, now), 3, 30);
    const auto changes = processor.projectChanges.load();
    if (std::exchange (changesSeen, changes) != changes || juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
        restedMs = 0;
    else if (restedMs < restMs && (restedMs += passedMs) >= restMs)
        processor.tellHostOfChange();
}

bool EditorLink::pass()
{
    if (processor.destroying || processor.isSuspended())
        return false;

    watchEngine();
    processor.engineToEditor.receive (incoming);
    std::erase_if (incoming, [] (const auto& message) { return ! message->live; }); // the engine has read them
    if (execute != nullptr)
        execute (incoming);
    sendHome();
    sendPosts();
    return processor.isHostProcessing();
}

void EditorLink::watchEngine()
{
    const auto blocks = static_cast<std::int64_t> (processor.blockCount.load (std::memory_order_relaxed));
    if (std::exchange (blocksSeen, blocks) != blocks)
    {
        ticksWithoutBlock = ticksWithoutBlock < 0 ? -1 : 0;
        return;
    }
    if (ticksWithoutBlock++ < patience - 1)
        return;
    ticksWithoutBlock = patience;

    const juce::ScopedTryLock lock (processor.getCallbackLock());
    if (lock.isLocked())
        processor.COMMAND_RING_Main_POST_Routine_ENGINE();
}

/** The engine fills these again. More than it keeps are freed here. */
void EditorLink::sendHome()
{
    incoming.resize (std::min (incoming.size(), POST_COMMAND::mostSpares));
    for (auto& message : incoming)
        if (message != nullptr)
            message->live = false;
    processor.editorToEngine.send (incoming);
    incoming.clear();
}

void EditorLink::sendPosts()
{
    outgoing.clear();
    if (gather != nullptr)
        gather (outgoing);
    processor.editorToEngine.send (outgoing);
}
