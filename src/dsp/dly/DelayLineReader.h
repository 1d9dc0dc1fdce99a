#pragma once

#include "dsp/dly/DelayLine.h"

#include <optional>

namespace afx::dsp::dly
{

/** Reads a delay line whose delay changes without a click. A change that the reading speed can follow, at up to four
    times the normal speed in both directions, is a glide, which bends the pitch; a larger one is a cross-fade. */
class DelayLineReader
{
public:
    /** Arrives there after so many samples; 0 cross-fades. A cross-fade that already runs is finished first. */
    void set_delay_time (double seconds, int transition) { request = { seconds, transition }; }

    /** The line must already hold what is read: see estimate_max_one_shot_proc_w_feedback. */
    void read_data (const DelayLine&, float dst[], int nbr_spl);

    /** The shortest delay that the next read can touch. */
    double get_shortest_delay() const;

    /** Jumps to the latest delay asked for, within the limits of the line. */
    void clear_buffers (const DelayLine&);

private:
    struct Request
    {
        double delay;
        int transition;
    };

    enum class State
    {
        steady,
        glide,
        crossfade
    };

    void startTransition (const DelayLine&);

    std::optional<Request> request;
    State state = State::steady;
    double current = 0, target = 0; // seconds
    int position = 0, length = 0;   // of the transition, in samples
};

} // namespace afx::dsp::dly
