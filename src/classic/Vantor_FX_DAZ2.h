#pragma once

#include "classic/DazDetector.h"
#include "classic/DazWorker.h"
#include "classic/EffectModule.h"
#include "classic/SliceMix.h"

#include <array>

/** Records each sound that comes by into a slot of its own, and has them sorted, cut and written to files. The sound
    passes. Owned by its slot. Audio thread. */
class Vantor_FX_DAZ2 final : public EffectModule
{
public:
    /** What was recorded so far is a take: each keeps its rate. */
    void prepare (double sampleRate) override;

    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override {}
    bool isActive() const override { return fade.isAudible(); }

    /** Whether something that the user asked for isn't done yet. */
    bool isWorking() const { return numRequests > 0 || worker.isBusy(); }

private:
    /** Something that the user asked for with a button. */
    enum class Request
    {
        forgetAll,
        selectAll,
        selectNone,
        normalise,
        remove,
        exportFiles,
        openFolder,
        sortByPeak,
        sortByMeanPeak,
        sortByLength,
        sortByDate,
        sortByNote,
        invertSelection
    };
    struct Button
    {
        std::size_t parameter;
        Request request;
    };
    static const std::array<Button, 12> buttons;

    void readButtons (const EffectSlice&);
    void serve (const EffectSlice&);
    void carryOut (Request, const EffectSlice&);

    void record (const EffectSlice&);
    void process_FFT (const EffectSlice&);
    void writeBlock();
    void endTake();

    double rate = 44100.0;
    OnOffFade fade;
    SliceCopy input;

    std::array<bool, 12> wasPressed{};
    std::array<Request, 32> requests{}; // that wait for the worker
    std::size_t numRequests = 0;
    double untilExport = 0.0; // milliseconds in which "Export" opens the folder of the last one
    bool canOpenFolder = false;

    DazDetector detector;
    DazDetector::Block block{};
    std::size_t blockFill = 0;

    /** The sound that comes by. */
    bool isOpen = false;                          // it is loud enough to be heard
    bool isRecording = false;                     // and loud enough to be worth it
    std::int64_t soundStart = 0, soundLength = 0; // where it lies behind the takes; the start is in its first block
    int slot = 0;                                 // of the next take
    int takeNumber = 0;                           // in the order of recording

    DazTakes takes;
    DazWorker worker{ takes }; // stops before the takes go
};
