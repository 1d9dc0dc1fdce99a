/*
 * Runs one task per thread start. The caller's side stores the task, its settings and a copy of
 * the slots before the thread begins, and the thread then picks the matching function. Normalising
 * and exporting go by that copy, while removing and sorting change the takes themselves. The
 * export folder outlasts its task, so that a later one can open it.
 */
#include "classic/DazWorker.h"

#include "tables/Notes.h"
#include "tables/Preferences.h"

#include <algorithm>
#include <cmath>

namespace
{
juce::String joined (std::initializer_list<int> numbers)
{
    juce::StringArray texts;
    for (const auto number : numbers)
        texts.add (juce::String (number));
    return texts.joinIntoString (" ");
}

/** "DAZ 5 Jan-9h30m0". */
juce::String folderName (const juce::Time& time)
{
    static constexpr std::array months{ "Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                        "Jul", "Aug", "Sep", "Oct", "Nov", "Dec" };
    // JUCE counts months from 0, which suits the array here; the numeric date in fileName adds 1.
    return "DAZ " + juce::String (time.getDayOfMonth()) + " " + months[static_cast<std::size_t> (time.getMonth())] + "-"
           + juce::String (time.getHours()) + "h" + juce::String (time.getMinutes()) + "m"
           + juce::String (time.getSeconds());
}

/** "DAZ Slot 3", or " Slot 3 - C#4 - 2025 1 5 - 9 30 0" once its note is known. */
juce::String fileName (int slot, const DazTake& take, const juce::Time& time)
{
    if (take.note < 0)
        return "DAZ Slot " + juce::String (slot + 1);

    // Note 61 takes name 1 and octave 5. The division starts octaves at 0.
    const auto name = noteNames[static_cast<std::size_t> (take.note % 12)];
    return " Slot " + juce::String (slot + 1) + " - " + juce::String (name.data(), name.size())
           + juce::String (take.note / 12) + " - "
           + joined ({ time.getYear(), time.getMonth() + 1, time.getDayOfMonth() }) + " - "
           + joined ({ time.getHours(), time.getMinutes(), time.getSeconds() });
}

/** Takes the silence off both ends. */
void trim (DazTake& take, std::span<const float* const> channels)
{
    // Only the given channels count, so a mono export trims by the left one alone, even where the
    // right still sounds.
    constexpr float silence = 0.00001f;
    const auto isSilent = [&] (std::int64_t i)
    { return std::ranges::all_of (channels, [i] (const float* channel) { return std::abs (channel[i]) < silence; }); };

    // The end goes first: a take that is silent throughout reaches length 0 here and the second
    // loop has nothing to do. There the start moves up as the length shrinks, which keeps the end
    // in place.
    while (take.length > 0 && isSilent (take.start + take.length - 1))
        --take.length;
    while (take.length > 0 && isSilent (take.start))
    {
        ++take.start;
        --take.length;
    }
}
} // namespace

DazWorker::DazWorker (DazTakes& takesToUse)
    : Thread ("DAZ2")
    , takes (takesToUse)
{
}

// Waits without a limit, since the task uses members that are about to go.
DazWorker::~DazWorker() { waitForThreadToExit (-1); }

void DazWorker::start (Task newTask, const Settings& newSettings)
{
    jassert (! isBusy());
    // These are plain members that the thread reads without a lock, hence the rule that no task
    // may be running. They must all be set before startThread.
    task = newTask;
    settings = newSettings;
    slots = takes.slots;
    startThread(); // Allowed here: the user pressed a button.
}

void DazWorker::run()
{
    switch (task)
    {
        case Task::normalise: normalise(); break;
        case Task::exportFiles: exportFiles(); break;
        case Task::openFolder: openFolder(); break;
        case Task::remove: takes.removeSelected(); break;
        case Task::sort: takes.sort (settings.order, settings.isInverted); break;
    }
}

void DazWorker::normalise()
{
    constexpr float tooQuiet = 0.001f;
    // Takes that aren't selected get a peak of 0 and fall out by the same test that prevents a
    // division by nothing and the raising of mere noise. A peak of 0.25 gives a gain of 4, the
    // same for both channels, so their balance stays.
    for (const auto& take : slots)
        if (const auto peak = take.isSelected ? peakOf (take, takes.memory) : 0.0f; peak > tooQuiet)
            for (auto* channel : { takes.memory.left.get(), takes.memory.right.get() })
                juce::FloatVectorOperations::multiply (channel + take.start, 1.0f / peak,
                                                       static_cast<int> (take.length));
}

void DazWorker::exportFiles()
{
    // Read once, so that the folder and all files in it carry the same time however long the
    // export takes.
    const auto now = juce::Time::getCurrentTime();
    // A second export within the same second gets a folder of its own instead of mixing with the
    // first.
    folder = juce::File (_get_QOLT_Preference_text (preference::exportFolder))
                 .getChildFile (folderName (now))
                 .getNonexistentSibling();
    if (! folder.createDirectory())
        return;

    const float* const memory[]{ takes.memory.left.get(), takes.memory.right.get() };
    const auto channels = std::span (memory).first (settings.isStereo ? 2 : 1);
    const auto* extension = settings.format.isAiff ? ".aif" : ".wav";
    for (int slot = 0; slot < DazTakes::numSlots; ++slot)
    {
        // A copy, because trimming for the file must not shorten the take in the recorder.
        auto take = slots[static_cast<std::size_t> (slot)];
        if (! take.isSelected)
            continue;
        trim (take, channels);
        // Checked after trimming, so a long take with next to no sound is left out too.
        constexpr int shortest = 12; // samples
        if (take.length < shortest)
            continue;

        // In mono the second pointer stays null; the writer gets a span of one channel and never
        // sees it.
        std::array<const float*, 2> sound{};
        std::ranges::transform (channels, sound.begin(), [&] (const float* channel) { return channel + take.start; });
        auto format = settings.format;
        // Takes may have been recorded at different rates, so each file gets the rate of its take
        // and not that of the settings.
        format.sampleRate = take.sampleRate;
        writeSoundFile (folder.getChildFile (fileName (slot, take, now) + extension),
                        std::span (sound).first (channels.size()), take.length, format);
    }

    // Also the case when no take was selected or all were too short.
    if (folder.getNumberOfChildFiles (juce::File::findFiles) == 0) // a full disk, for instance
        folder.deleteFile();
}

void DazWorker::openFolder()
{
    // False before the first export, and after one that left no files or whose folder the user has
    // removed since.
    if (! folder.isDirectory())
        return;

#if JUCE_MAC
    const juce::String opener = "open";
#else
    const juce::String opener = "xdg-open";
#endif
    // Not through a shell: the user may have named a folder above it in any way.
    juce::ChildProcess process;
    constexpr int patience = 1000; // milliseconds
    // The wait is bounded, so an opener that hangs keeps the worker busy for about a second at
    // most.
    if (process.start (juce::StringArray{ opener, folder.getFullPathName() }, 0))
        process.waitForProcessToFinish (patience);
}
