#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

/** A sound that presets are judged by. Stereo, 48 kHz, four bars. */
struct TestSound
{
    const char* name;
    juce::AudioBuffer<float> audio;
};

constexpr double testRate = 48000.0;

/** A beat of kick, snare and hats; a chord of detuned saws; a voice that sings vowels; all of them as a mastered mix.
    Each at -20 dBFS, and the same on every call. */
std::array<TestSound, 4> makeTestSounds (double bpm = 120.0);
