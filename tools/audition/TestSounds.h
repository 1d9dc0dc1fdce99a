#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

/** A sound that presets are judged by. Stereo, 48 kHz, four bars. */
struct TestSound
{
    const char* name;
    juce::AudioBuffer<float> audio;
};

constexpr double testRate = 48000.0;

/** A beat of kick, snare and hats; a chord of detuned saws; a voice that sings vowels. The same on every call. */
std::array<TestSound, 3> makeTestSounds (double bpm = 120.0);
