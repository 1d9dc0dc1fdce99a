#pragma once

#include <juce_audio_formats/juce_audio_formats.h>
#include <span>

/** What a recording becomes as a file. */
struct SoundFormat
{
    double sampleRate = 44100.0;
    int bits = 32;
    bool isAiff = false; // else WAV
};

/** Writes a whole file, or none: false when the disk is full, for instance. Not for the audio thread. */
bool writeSoundFile (const juce::File&, std::span<const float* const> channels, std::int64_t length,
                     const SoundFormat&);
