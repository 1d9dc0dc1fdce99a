#pragma once

#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/dly/DelayLineData.h"

#include <cstdint>

namespace afx::pi::vfreeze
{

/** Holds a piece of sound, the grain, and plays it again and again at random moments, half of them inverted. Many
    grains overlap into a texture as loud as the sound was. Both channels start theirs at the same moments. */
class VelvetSlot
{
public:
    using Channels = std::array<dsp::dly::DelayLineData<float>, piapi::maxChannels>;

    /** Stops the slot. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double, int maxGrain);

    /** How many grains overlap on average. */
    void set_density (float);

    /** Takes the latest sound and plays it from now on. */
    void capture (const Channels& history, int grainLength);

    /** Fades out during the next block. */
    void stop() { isPlaying = false; }

    bool plays() const { return isPlaying; }
    /** Whether there is anything to process. */
    bool sounds() const { return isPlaying || isFadingOut; }

    /** Adds its sound to `dst`. */
    void process_block (std::span<float* const> dst, int nbr_spl, float gain);

    /** A playing slot goes on with its grain. */
    void clear_buffers();

private:
    struct Channel
    {
        std::vector<float> grain; // at an RMS level of 1, then windowed
        float level = 0;          // RMS of what was captured; 0 for silence
        float meanSquare = 0;     // of the texture
        float gain = 0;           // at the end of the last block
    };

    struct Start
    {
        int position; // in the grain, at the start of the block; negative before it starts
        float sign;
    };

    void captureChannel (Channel&, const dsp::dly::DelayLineData<float>& history);
    void startGrains (int nbr_spl);
    void updateThreshold();

    bool isPlaying = false, isFadingOut = false;
    int grainLength = 0;
    float density = 32;
    float followerCoef = 1;
    std::uint32_t counter = 0;   // of samples
    std::uint32_t threshold = 0; // of 2^32, the chance that a grain starts with a sample

    std::array<Channel, piapi::maxChannels> channels;
    std::array<Start, 256> starts{}; // far more than ever overlap
    std::size_t startCount = 0;
};

} // namespace afx::pi::vfreeze
