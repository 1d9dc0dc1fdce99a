#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <thread>
#include <type_traits>
#include <utility>

class PAXEAudioProcessor;

/** Does the engine's work with files on a thread of its own, so that the sound never waits for a disk. Owned by the
    processor. Tasks are done and finished in the order in which they were given. */
class FileWorker
{
public:
    explicit FileWorker (PAXEAudioProcessor&);

    /** Does what is left first: nothing that the user saved is lost. */
    ~FileWorker();

    /** `work` runs on the worker. What it returns, a function of the processor, runs on the engine's thread afterwards.
        Engine's thread; allocates, which is allowed because the user has just asked for something. */
    template <typename Work>
    void run (Work work)
    {
        start (std::make_unique<TaskOf<Work>> (std::move (work)));
    }

    /** Frees a large object on the worker. */
    template <typename T>
    void discard (T object)
    {
        run ([rubbish = std::move (object)] { return [] (PAXEAudioProcessor&) {}; });
    }

    /** Once in each pass of the engine. Costs one look when nothing was done. */
    void finish();

    /** The same, but waits for everything that was asked for. For whoever has the time: not in a live block. */
    void finishAll();

private:
    struct Task
    {
        virtual ~Task() = default;
        virtual void work() = 0;
        virtual void finish (PAXEAudioProcessor&) = 0;

        Task* next = nullptr;
        bool isFinished = false;
    };

    template <typename Work>
    struct TaskOf final : Task
    {
        explicit TaskOf (Work w)
            : toDo (std::move (w))
        {
        }
        void work() override { rest.emplace (toDo()); }
        void finish (PAXEAudioProcessor& p) override { (*rest) (p); }

        Work toDo;
        std::optional<std::invoke_result_t<Work&>> rest;
    };

    /** Tasks on their way to the other thread. Without a lock, for any number of threads. */
    class Tray
    {
    public:
        ~Tray();
        void put (std::unique_ptr<Task>);
        std::unique_ptr<Task> takeAll(); // oldest first, linked by next

    private:
        std::atomic<Task*> newest{ nullptr };
    };

    void start (std::unique_ptr<Task>);
    void loop();

    PAXEAudioProcessor& processor;
    Tray given, done;
    std::atomic<int> calls{ 0 };  // raised to wake the worker
    std::atomic<int> undone{ 0 }; // tasks not yet in `done`
    std::atomic<bool> stopping{ false };
    std::thread thread;
};
