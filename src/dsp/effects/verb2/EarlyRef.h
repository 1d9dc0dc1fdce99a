#pragma once

#include "dsp/dly/DelayLineData.h"

#include <optional>

namespace afx::pi::verb2
{

/** The first echoes, before the room fills: a moment of silence, then single reflections. */
class EarlyRef
{
public:
    static constexpr int maxTaps = 50;
    static constexpr double maxPredelay = 0.5, maxDuration = 0.5; // seconds

    struct Tap
    {
        int position = 0; // samples
        float gain = 0;
    };

    struct Taps
    {
        int count = 0;
        std::array<Tap, maxTaps> taps{};

        /** Draws them at random, the same ones for the same variant. The last one comes after `duration` samples and
            has at most the gain `lastGain`. */
        static Taps generate (unsigned variant, int count, double duration, double lastGain);

        /** Moves them towards those of another channel: 1 takes them over. */
        void approach (const Taps& other, float part);
    };

    /** Silences it. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double);

    /** New echoes fade in during the next block. */
    void set_taps (const Taps&, int predelaySamples);

    void process_block (float delayed[], float reflections[], const float src[], int nbr_spl);

    void clear_buffers();

private:
    struct Pattern
    {
        Taps taps;
        int predelay = 0;
    };

    void read (float delayed[], float reflections[], int nbr_spl, const Pattern&) const;

    dsp::dly::DelayLineData<float> line;
    Pattern pattern;
    std::optional<Pattern> leaving;
};

} // namespace afx::pi::verb2
