#pragma once

#include "dsp/fft/RealFft.h"

#include <vector>

namespace afx::pi::sfreeze
{

using Spectrum = dsp::fft::RealFft::Spectrum;

/** One moment of a sound: how loud each frequency is and how far its phase moves from frame to frame. Takes two frames
    to capture, then plays on for good. */
class FrozenSpectrum
{
public:
    /** Makes room; further up, frequencies are left out. Stops. Allocates only when it needs more room than ever
        before. */
    void set_size (int binCount);

    /** Captures with the next frames, unless it does or plays already. */
    void start();
    void stop() { state = State::idle; }

    bool captures() const { return state == State::first || state == State::second; }
    bool plays() const { return state == State::playing; }

    void capture (const Spectrum& frame);

    /** Adds its next frame. */
    void play (Spectrum& sum, float gain);

    /** Goes on by a frame without a sound. */
    void pass();

    /** Shifts the phase of all frequencies, by 0 to 1 turns. */
    void turn (float turns);

private:
    enum class State
    {
        idle,
        first, // the frame it waits for
        second,
        playing
    };

    State state = State::idle;
    std::vector<float> magnitude;
    std::vector<float> advance, phase; // in turns, 0 to 1; the real and imaginary parts between both frames
};

} // namespace afx::pi::sfreeze
