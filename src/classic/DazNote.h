#pragma once

#include <cstdint>

/** The note that a sound is heard as, 0 to 127. Takes many milliseconds: not for the audio thread. */
int findNote (const float* left, const float* right, std::int64_t length, double sampleRate);
