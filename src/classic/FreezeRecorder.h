#pragma once

#include "classic/EffectModule.h"
#include "classic/WR_Export_Class.h"

/** Records up to a minute of sound from the start of a bar on, and has it written to a file. Owned by a Volume effect.
    Audio thread. */
class FreezeRecorder
{
public:
    /** What was recorded so far ends here: a file has one rate. */
    void prepare (double sampleRate);

    /** First in every slice. Ends the recording when `running` goes off, and hands it to the export while `enabled`. */
    void update (bool enabled, bool running);

    /** Records the slice, each sample times `gain`. Starts a recording first, when there is none. */
    void record (EffectSlice& slice, CurveView gain);

private:
    void start (const SliceContext&);

    double rate = 44100.0;
    bool isWanted = false;
    bool isRecording = false;
    FreezeTake take;
    WR_Export_Class exporter;
};
