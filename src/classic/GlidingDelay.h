#pragma once

#include "classic/EffectModule.h"

#include <vector>

/** A stereo delay of up to 0.1 seconds whose time glides, a tenth of a sample for each sample. Owned by a Volume
    effect. Audio thread. */
class GlidingDelay
{
public:
    /** Sizes and empties the lines. */
    void prepare (double sampleRate);

    void setTime (float seconds) noexcept;

    /** Call in every slice, so that the lines never hold old sound: while the delay isn't in the path, it only
        listens. */
    void process (StereoSpan audio, int count, bool inPath) noexcept;

    bool isHeard() const noexcept { return pathLevel > 0.0f; }
    void empty() noexcept;

private:
    void listen (StereoSpan audio, int count) noexcept;

    static constexpr float longest = 0.1f;  // seconds
    static constexpr float shortest = 3.0f; // samples; a delay of this length passes the sound undelayed

    double rate = 44100.0;
    float time = 0.0f; // seconds
    float current = shortest;
    float target = shortest;
    float pathLevel = 0.0f; // fades the delay in and out of the path
    std::vector<float> left, right;
    int writeIndex = 0;
};
