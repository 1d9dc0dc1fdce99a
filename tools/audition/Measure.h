#pragma once

#include <juce_audio_basics/juce_audio_basics.h>
#include <vector>

/** Loudness in LUFS over the whole sound, without gating; 48 kHz. */
double loudness (const juce::AudioBuffer<float>&);

/** How loud each of eight octaves is in each sixteenth of a bar, in decibels: what an ear tells sounds apart by. */
std::vector<float> fingerprint (const juce::AudioBuffer<float>&);

/** Mean difference of two fingerprints of the same length, in decibels. */
double distance (const std::vector<float>&, const std::vector<float>&);
