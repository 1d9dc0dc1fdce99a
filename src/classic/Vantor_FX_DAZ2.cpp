/*
 * Cuts the passing sound into takes by its loudness and lets a worker sort, remove, normalise or
 * export them. Each slice first turns button presses into queued requests and serves them while
 * the worker is free, then gathers samples into detector blocks, which are written behind the
 * finished takes in one shared memory. A sound becomes a take when endTake() moves the memory's
 * length past it; until then the next sound may overwrite it. While the worker moves takes,
 * nothing is recorded.
 */
#include "classic/Vantor_FX_DAZ2.h"

#include <algorithm>

namespace
{
// The gap between decay and invertSwitch, 5 to 16, belongs to the buttons in the table below.
enum Parameter : std::size_t
{
    recordSwitch,
    spectralSwitch,
    gateLevel,
    triggerLevel,
    decay,
    invertSwitch = 17,
    loopSwitch,
    aiffSwitch,
    bits24Switch,
    stereoSwitch,
    dryWet = 26,
    onSwitch
};

// A count of samples, not a time: at 88.2 kHz it lasts five minutes.
constexpr std::int64_t maxSamples = 26'460'000; // ten minutes at 44.1 kHz
} // namespace

/** In the order in which they act when several are pressed at once. */
const std::array<Vantor_FX_DAZ2::Button, 12> Vantor_FX_DAZ2::buttons{ { { 5, Request::forgetAll },
                                                                        { 6, Request::selectAll },
                                                                        { 7, Request::selectNone },
                                                                        { 9, Request::normalise },
                                                                        { 10, Request::remove },
                                                                        { 11, Request::exportFiles },
                                                                        { 12, Request::sortByPeak },
                                                                        { 13, Request::sortByMeanPeak },
                                                                        { 14, Request::sortByLength },
                                                                        { 15, Request::sortByDate },
                                                                        { 16, Request::sortByNote },
                                                                        { 8, Request::invertSelection } } };

void Vantor_FX_DAZ2::prepare (double sampleRate)
{
    // Comes before the new rate is set, because endTake() stamps the take with the rate it was
    // recorded at. While the worker moves takes they must be left alone; move() closed the open
    // sound before it started that task.
    if (! worker.movesTakes())
        endTake();
    // A half-filled block holds samples at the old rate, so it is dropped.
    blockFill = 0;
    detector.clear();
    rate = sampleRate;
}

void Vantor_FX_DAZ2::process (EffectSlice& slice)
{
    // Requests go first, so that the check of movesTakes() below sees a task that this very slice
    // has started.
    readButtons (slice);
    serve (slice);

    const auto isOn = fade.begin (slice.curves[onSwitch].isOn());
    if (worker.movesTakes())
        blockFill = 0;
    else if (isOn)
        record (slice);
    else
        endTake();
    if (! isOn)
        return;

    input.take (slice.audio, slice.count());
    mixDryWet (slice.audio, input.span(), slice.curves[dryWet], slice.count());
    fade.apply (slice.audio, input.span(), slice.count());
}

//======================================================================================================================

void Vantor_FX_DAZ2::readButtons (const EffectSlice& slice)
{
    // Counts down in milliseconds: 441 samples at 44.1 kHz take off 10.
    untilExport = std::max (0.0, untilExport - 1000.0 * slice.count() / rate);
    for (std::size_t i = 0; i < buttons.size(); ++i)
    {
        auto [parameter, request] = buttons[i];
        const auto isPressed = slice.curves[parameter].isOn();
        // The exchange stands first so that the button's state is stored in each slice, whatever
        // follows. A held button therefore counts once, and a press that finds the queue full is
        // lost rather than made up for later.
        if (std::exchange (wasPressed[i], isPressed) || ! isPressed || numRequests == requests.size())
            continue;

        if (request == Request::exportFiles)
        {
            constexpr double timeToOpen = 2000.0;
            // The first press exports and opens a window of two seconds. A second press within it
            // opens the folder and uses up canOpenFolder, so a third one does nothing; after the
            // window, a press exports again.
            if (untilExport > 0.0 && ! std::exchange (canOpenFolder, false))
                continue;
            if (untilExport > 0.0)
                request = Request::openFolder;
            else
            {
                untilExport = timeToOpen;
                canOpenFolder = true;
            }
        }
        requests[numRequests++] = request;
    }
}

/** Carries out what was asked for, in order. All of it waits while the worker is busy. */
void Vantor_FX_DAZ2::serve (const EffectSlice& slice)
{
    std::size_t served = 0;
    // A request that starts the worker makes the ones behind it wait, even those that need no
    // worker, such as a selection. Otherwise they would overtake it and act on other takes than
    // the user saw.
    while (served < numRequests && ! worker.isBusy())
        carryOut (requests[served++], slice);
    // The rest moves to the front, so the oldest request stays first in the queue.
    std::copy (requests.begin() + static_cast<std::ptrdiff_t> (served),
               requests.begin() + static_cast<std::ptrdiff_t> (numRequests), requests.begin());
    numRequests -= served;
}

void Vantor_FX_DAZ2::carryOut (Request request, const EffectSlice& slice)
{
    const auto isOn = [&] (std::size_t parameter) { return slice.curves[parameter].isOn(); };
    const auto hasSelection = std::ranges::any_of (takes.slots, &DazTake::isSelected);
    const auto select = [&] (auto choose)
    {
        // An empty slot can't be selected, whatever the choice says.
        for (auto& take : takes.slots)
            take.isSelected = take && choose (take);
    };
    const auto start = [&] (DazWorker::Task task, DazTakes::Order order = {})
    {
        // The switches are read when the request is carried out, not when its button was pressed.
        worker.start (task, { .order = order,
                              .isInverted = isOn (invertSwitch),
                              .format = { .bits = isOn (bits24Switch) ? 24 : 16, .isAiff = isOn (aiffSwitch) },
                              .isStereo = isOn (stereoSwitch) });
    };
    const auto move = [&] (DazWorker::Task task, DazTakes::Order order = {})
    {
        // The open sound lies behind the takes, at a place that counts from the memory's length.
        // It has to be closed before the worker changes that layout.
        endTake();
        slot = 0; // the next take gets the first free slot
        start (task, order);
    };
    const auto sort = [&] (DazTakes::Order order) { move (DazWorker::Task::sort, order); };

    switch (request)
    {
        case Request::forgetAll:
            // The open sound is dropped without becoming a take. The memory stays allocated for
            // the next one; just its used length returns to 0.
            isOpen = isRecording = false;
            takes.slots = {};
            takes.memory.length = 0;
            slot = 0;
            break;
        case Request::selectAll: select ([] (auto&) { return true; }); break;
        case Request::selectNone: select ([] (auto&) { return false; }); break;
        case Request::invertSelection: select ([] (auto& take) { return ! take.isSelected; }); break;

        case Request::normalise:
            if (hasSelection)
                start (DazWorker::Task::normalise);
            break;
        case Request::remove:
            if (hasSelection)
                move (DazWorker::Task::remove);
            break;
        case Request::exportFiles:
            if (! hasSelection)
                select ([] (auto&) { return true; });
            // Asked anew, since hasSelection dates from before the selection above. Without takes
            // it is still false, and nothing starts.
            if (std::ranges::any_of (takes.slots, &DazTake::isSelected))
                start (DazWorker::Task::exportFiles);
            break;
        case Request::openFolder: start (DazWorker::Task::openFolder); break;

        case Request::sortByPeak: sort (DazTakes::Order::peak); break;
        case Request::sortByMeanPeak: sort (DazTakes::Order::meanPeak); break;
        case Request::sortByLength: sort (DazTakes::Order::length); break;
        case Request::sortByDate: sort (DazTakes::Order::date); break;
        case Request::sortByNote: sort (DazTakes::Order::note); break;
    }
}

//======================================================================================================================

void Vantor_FX_DAZ2::record (const EffectSlice& slice)
{
    const auto isStereo = slice.curves[stereoSwitch].isOn();
    for (int i = 0; i < slice.count(); ++i)
    {
        // A block may span several slices: blockFill keeps its place between calls.
        block[0][blockFill] = slice.audio.left[i];
        block[1][blockFill] = isStereo ? slice.audio.right[i] : slice.audio.left[i];
        if (++blockFill < DazDetector::blockLength)
            continue;
        blockFill = 0;
        process_FFT (slice);
    }
}

/** Follows the sound for one block. It starts as soon as it is heard, and becomes a take when it gets loud enough. */
void Vantor_FX_DAZ2::process_FFT (const EffectSlice& slice)
{
    const auto& curves = slice.curves;
    const auto gate = curves[gateLevel].first();
    // The trigger can't lie below the gate: with a gate of 0.3 and a trigger of 0.1, both are 0.3.
    const auto trigger = std::max (gate, curves[triggerLevel].first());
    auto found = detector.listen (block, { gate, trigger, curves[decay].first(), curves[spectralSwitch].isOn() });
    if (curves[loopSwitch].isOn()) // the switch alone says when
        found = { .level = 1.0f, .isOpen = true };

    const auto isWanted = curves[recordSwitch].isOn();
    if (isWanted && ! takes.memory)
        takes.memory = FreezeTake (rate, maxSamples); // Allowed here: the user asked for a recording.

    // Two conditions, so that a sound doesn't flicker: the detector decides when one opens, but an
    // open one goes on as long as its level reaches the gate.
    const auto goesOn = isOpen ? found.level >= gate : found.isOpen;
    // A sound runs on only while a slot is free, because endTake() needs one to store it.
    if (! isWanted || ! goesOn || ! takes.memory || takes.findFreeSlot (0) < 0)
    {
        endTake();
        return;
    }

    if (! std::exchange (isOpen, true))
    {
        // Blocks are written whole, so the onset is kept as an offset into the first one.
        // endTake() cuts off what lies before it.
        soundStart = static_cast<std::int64_t> (found.onset);
        soundLength = 0;
    }
    // One block above the trigger is enough: quieter ones that follow don't take it back.
    isRecording |= found.level > trigger;
    writeBlock();
}

/** Behind the takes. A full memory ends the sound. */
void Vantor_FX_DAZ2::writeBlock()
{
    constexpr auto length = static_cast<std::int64_t> (DazDetector::blockLength);
    const auto at = takes.memory.length + soundLength;
    // The block that doesn't fit is left out, and the sound ends with the one before it.
    if (at + length > takes.memory.capacity)
    {
        endTake();
        return;
    }
    std::ranges::copy (block[0], takes.memory.left.get() + at);
    std::ranges::copy (block[1], takes.memory.right.get() + at);
    soundLength += length;
}

/** Makes the sound that comes by a take, if it is worth it. */
void Vantor_FX_DAZ2::endTake()
{
    // The shortest take is longer than both fades together, 100 samples, so they can't overlap.
    constexpr std::int64_t shortest = 256, fadeLength = 50;
    isOpen = false;
    const auto length = soundLength - soundStart;
    // Clears the flag in any case, so calling this again without a new sound does nothing. If not
    // even the first block found room, soundLength is 0 and the length isn't positive, which ends
    // here too. A rejected sound stays behind the memory's length and is overwritten.
    if (! std::exchange (isRecording, false) || length <= shortest)
        return;

    const auto start = takes.memory.length + soundStart;
    for (auto* channel : { takes.memory.left.get(), takes.memory.right.get() })
        for (std::int64_t i = 0; i < fadeLength; ++i)
        {
            // The first and last sample become 0, and the 26th from either end is halved, so the
            // cut doesn't click.
            const auto gain = static_cast<float> (i) / static_cast<float> (fadeLength);
            channel[start + i] *= gain;
            channel[start + length - 1 - i] *= gain;
        }

    slot = takes.findFreeSlot (slot);
    takes.slots[static_cast<std::size_t> (slot)] = {
        .start = start, .length = length, .sampleRate = rate, .number = takeNumber++
    };
    // Moves on by all that was written, including the samples before the onset, so the next sound
    // starts behind this one.
    takes.memory.length += soundLength;
}
