#pragma once

#include "classic/DazTakes.h"
#include "classic/SoundFile.h"

/** Does what takes long with the takes of a DAZ2 recorder, one task at a time, on a thread that lives as long as the
    task. Owned by the recorder; its functions belong to the audio thread. */
class DazWorker final : private juce::Thread
{
public:
    enum class Task
    {
        normalise,
        exportFiles, // into a new folder
        openFolder,  // the one of the last export
        remove,
        sort
    };

    struct Settings
    {
        DazTakes::Order order = DazTakes::Order::peak;
        bool isInverted = false;
        SoundFormat format;
        bool isStereo = true; // else only the left channel is written
    };

    explicit DazWorker (DazTakes&);
    ~DazWorker() override; // a task on its way is finished first

    bool isBusy() const { return isThreadRunning(); }

    /** Whether takes and their sound are on the move: nobody else may touch them. During the other tasks the recorder
        may go on, as long as the takes that there are stay where they are. */
    bool movesTakes() const { return isBusy() && (task == Task::remove || task == Task::sort); }

    /** Not while it is busy. */
    void start (Task, const Settings&);

private:
    void run() override;
    void normalise();
    void exportFiles();
    void openFolder();

    DazTakes& takes;

    Task task = Task::normalise;
    Settings settings;
    DazTakes::Slots slots; // as they were when the task started
    juce::File folder;     // of the last export; the thread's own
};
