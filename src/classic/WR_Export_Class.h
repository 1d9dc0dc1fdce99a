#pragma once

#include <cstdint>
#include <cstdlib>
#include <juce_core/juce_core.h>
#include <memory>

/** A stereo recording, as long as it may get. Its memory comes from the system, which zeroes each page when it is first
    touched: making one costs a slice next to nothing, however long it is. */
struct FreezeTake
{
    FreezeTake() = default;
    FreezeTake (double rate, std::int64_t maxSamples);

    explicit operator bool() const noexcept { return left != nullptr && right != nullptr; }

    struct Free
    {
        void operator() (float* samples) const noexcept { std::free (samples); }
    };
    std::unique_ptr<float[], Free> left, right;

    double sampleRate = 44100.0;
    std::int64_t capacity = 0;
    std::int64_t length = 0; // written so far, from the start of `bar`
    std::int64_t bar = 0;    // 0: the song's first
};

/** Writes recordings to the export folder, one at a time, on a thread that lives as long as the writing. Owned by a
    Volume effect. */
class WR_Export_Class final : private juce::Thread
{
public:
    WR_Export_Class();
    ~WR_Export_Class() override; // a file on its way is finished first

    /** Audio thread. Whether a file is on its way; then `write` must wait. */
    bool isBusy() const { return isThreadRunning(); }

    /** Audio thread. Takes the recording and starts writing it as "FREEZE #... - BAR ....wav". */
    void write (FreezeTake&& take);

private:
    void run() override;

    FreezeTake current; // the thread's, while it runs
};
