#pragma once

#include <juce_audio_basics/juce_audio_basics.h>
#include <vector>

/** Loudness in LUFS over the whole sound, without gating; 48 kHz. */
double loudness (const juce::AudioBuffer<float>&);

/** What an ear tells sounds apart by: how loud each semitone is in each 24th of a bar, in the middle and at the sides.
    The sound has four bars. */
std::vector<float> fingerprint (const juce::AudioBuffer<float>&);

/** 0 to 100, whatever their levels. A cutoff moved by a tenth makes 2, moved by two octaves 20; another arpeggio 30.
    The first one may be transposed before, by semitones. */
double distance (const std::vector<float>&, const std::vector<float>&, int transposed = 0);

/** For how many beats at a stretch hardly anything is left of what was played, which has four bars. */
double longestHole (const juce::AudioBuffer<float>& heard, const juce::AudioBuffer<float>& played);
