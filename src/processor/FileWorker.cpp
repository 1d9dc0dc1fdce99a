/*
 * Passes tasks between the engine's thread and a worker through two trays. A task goes out by
 * `given`, its work() runs on the worker, and `done` brings it back for finish() to run the second
 * half on the engine's thread. It then takes `given` once more, only to be freed. `calls` wakes
 * the worker, and `undone` tells finishAll() how long to wait.
 */
#include "processor/FileWorker.h"

namespace
{
/** Calls the action with each task of a list and takes it apart. */
template <typename Task, typename Action>
void forEach (std::unique_ptr<Task> tasks, Action&& action)
{
    while (tasks != nullptr)
    {
        // Unlinked before the action, which may put the task in another tray and so overwrite its
        // `next`.
        std::unique_ptr<Task> rest (std::exchange (tasks->next, nullptr));
        action (std::move (tasks));
        tasks = std::move (rest);
    }
}
} // namespace

FileWorker::FileWorker (PAXEAudioProcessor& owner)
    : processor (owner)
    , thread ([this] { loop(); })
{
}

FileWorker::~FileWorker()
{
    stopping = true;
    ++calls;
    calls.notify_one();
    thread.join();
}

void FileWorker::start (std::unique_ptr<Task> task)
{
    ++undone;
    given.put (std::move (task));
    ++calls;
    calls.notify_one();
}

void FileWorker::finish()
{
    forEach (done.takeAll(),
             [this] (std::unique_ptr<Task> task)
             {
                 task->finish (processor);
                 task->isFinished = true;
                 given.put (std::move (task)); // the worker frees it, some time
             });
}

void FileWorker::finishAll()
{
    for (auto left = undone.load(); left > 0; left = undone.load())
        undone.wait (left);
    finish();
}

void FileWorker::loop()
{
    for (;;)
    {
        // Both are read before the tray is emptied: a task given later makes `calls` differ from
        // `seen`, so wait() returns at once, and the last round still takes what came before the
        // stop.
        const auto seen = calls.load();
        const auto isLast = stopping.load();
        forEach (given.takeAll(),
                 [this] (std::unique_ptr<Task> task)
                 {
                     if (task->isFinished)
                         return;
                     task->work();
                     // In `done` before the count falls, so that finishAll() finds it there at
                     // zero.
                     done.put (std::move (task));
                     --undone;
                     undone.notify_all();
                 });
        if (isLast)
            return;
        calls.wait (seen);
    }
}

//======================================================================================================================

FileWorker::Tray::~Tray()
{
    forEach (takeAll(), [] (auto) {});
}

void FileWorker::Tray::put (std::unique_ptr<Task> task)
{
    auto* raw = task.release();
    raw->next = newest.load (std::memory_order_relaxed);
    while (! newest.compare_exchange_weak (raw->next, raw, std::memory_order_release, std::memory_order_relaxed))
    {
    }
}

std::unique_ptr<FileWorker::Task> FileWorker::Tray::takeAll()
{
    if (newest.load (std::memory_order_relaxed) == nullptr)
        return nullptr;
    Task* oldest = nullptr;
    // Turns the stack round: 3, 2, 1 becomes 1, 2, 3.
    for (auto* task = newest.exchange (nullptr, std::memory_order_acquire); task != nullptr;)
        oldest = std::exchange (task, std::exchange (task->next, oldest));
    return std::unique_ptr<Task> (oldest);
}
