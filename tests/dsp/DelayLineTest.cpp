/*
 * Tests delay building blocks without an effect around them: the splitting of a ring buffer into
 * runs, the delay line, the reader that moves its delay, the limiter and the comb filter. The
 * delay tests feed a rising straight line, so that a value read back tells its age. The reader
 * test is one long sequence: its closure counts the samples written so far, and later expectations
 * depend on the delays set before.
 */
#include "dsp/dly/DelayLineReader.h"
#include "dsp/iir/FilterComb.h"

#include <gtest/gtest.h>
#include <numbers>

using namespace afx::dsp;
using namespace afx::dsp::dly;

namespace
{

constexpr double rate = 44100;

// A step of 1 / 4096 is exact in float, so a delay of d samples shows as a value lower by d /
// 4096.
float ramp (int i) { return static_cast<float> (i) / 4096; }

TEST (RingBufVectorizer, StopsAtTheEndOfTheRing)
{
    std::vector<int> runs;
    // The ring holds 32 samples and 40 are wanted. Position 20 meets the end after 12, position 10
    // after 10 more, and the remaining 18 fit in one run.
    RingBufVectorizer<2> ring (32, 40, { 10, 20 });
    for (; ring.run() > 0; ring.next())
        runs.push_back (ring.run());
    EXPECT_EQ (runs, (std::vector<int>{ 12, 10, 18 }));
    EXPECT_EQ (ring[0], 18);
}

TEST (DelayLine, ReadsBetweenSamplesAndAcrossTheEndOfItsRing)
{
    for (auto interpolation : { Interpolation::hermite, Interpolation::linear })
    {
        DelayLine line;
        line.set_size (rate, 1000 / rate, interpolation);
        EXPECT_NEAR (line.get_min_delay_time() * rate, interpolation == Interpolation::hermite ? 4 : 3, 1e-9);

        std::array<float, 64> block;
        for (int start = 0; start < 64 * 50; start += 64)
        {
            for (int i = 0; i < 64; ++i)
                block[static_cast<std::size_t> (i)] = ramp (start + i);
            line.write_block (block.data(), 64);
            // The longest read goes back 1000 samples, so the line must hold that much of the ramp
            // first.
            if (start < 1200)
                continue;

            // Both interpolators follow a straight line exactly.
            for (double delay : { 5.0, 77.25, 1000.0 })
            {
                line.read_block (block.data(), 1, delay / rate, delay / rate, 0);
                EXPECT_NEAR (block[0], ramp (start + 64) - delay / 4096, 1e-5);
            }

            // The offset of -64 puts sample 0 at the start of the block just written. The delay
            // grows by 32 over 64 samples: sample 32 is read at start + 32 - 86 = start - 54.
            line.read_block (block.data(), 64, 70 / rate, 102 / rate, -64); // half speed
            for (int i = 0; i < 64; ++i)
                EXPECT_NEAR (block[static_cast<std::size_t> (i)], ramp (start) + (0.5 * i - 70) / 4096, 1e-5);
        }
    }
}

TEST (DelayLineReader, GlidesWhenItCanAndFadesWhenItMust)
{
    DelayLine line;
    line.set_size (rate, 0.1);
    DelayLineReader reader;
    reader.set_delay_time (1000 / rate, 0);
    reader.clear_buffers (line);

    int written = 0;
    const auto delayAfter = [&] (int samples) // in samples, read off a straight line
    {
        float x = 0;
        for (int i = 0; i < samples; ++i)
        {
            // Reading comes before writing, so the last read happened at position written - 1.
            reader.read_data (line, &x, 1);
            const float next = ramp (written++);
            line.write_block (&next, 1);
        }
        return written - 1 - 4096 * x;
    };
    EXPECT_NEAR (delayAfter (4000), 1000, 0.1);

    reader.set_delay_time (1100 / rate, 200);
    // The first read still has the old delay, so 101 reads make 100 of the 200 steps.
    EXPECT_NEAR (delayAfter (101), 1050, 0.1) << "half way";
    EXPECT_NEAR (delayAfter (100), 1100, 0.1);

    reader.set_delay_time (100 / rate, 0);
    // Without time to glide both delays are mixed: (1100 + 100) / 2 = 600 after 128 steps, hence a
    // fade of 256.
    EXPECT_NEAR (delayAfter (129), 600, 0.1) << "half of each";
    reader.set_delay_time (200 / rate, 50);
    // One step of that fade is 1000 / 256 = 3.9 samples, which the tolerance allows.
    EXPECT_NEAR (delayAfter (128), 100, 4.1) << "waits for the fade to end";
    EXPECT_NEAR (delayAfter (128), 150, 0.6) << "then fades itself, its time being over";
    EXPECT_NEAR (reader.get_shortest_delay() * rate, 100, 1e-6);
    EXPECT_NEAR (delayAfter (129), 200, 0.1);

    reader.set_delay_time (1, 10);
    reader.clear_buffers (line);
    // One second exceeds the line, so its length of 0.1 s is the limit.
    EXPECT_NEAR (reader.get_shortest_delay(), 0.1, 1e-9);
}

TEST (LimiterRms, HoldsTheLevelAndLeavesQuietSoundsAlone)
{
    const auto settled = [] (float x)
    {
        dyn::LimiterRms<float> limiter;
        limiter.set_time (rate, 0.03);
        limiter.set_level (0.125f);
        float y = 0;
        for (int i = 0; i < 44100; ++i)
            y = limiter.process_sample (x);
        return y;
    };
    EXPECT_NEAR (settled (1), 0.125, 1e-4);
    // Exact equality: below the level the gain must be 1, not merely close to it.
    EXPECT_EQ (settled (0.12f), 0.12f);
}

TEST (FilterComb, RepeatsItsInputAfterOnePeriod)
{
    iir::FilterComb<float> comb;
    comb.set_sample_freq (rate, 20);
    comb.set_freq (441);
    comb.set_feedback (0.5f);
    comb.clear_buffers();

    std::vector<float> signal (400);
    signal[0] = 1;
    comb.process_block (signal.data(), signal.data(), 400);
    // 44100 / 441 gives a period of 100 samples, and the feedback halves each round: 0.5 at 100,
    // 0.25 at 200.
    for (std::size_t i = 0; i < signal.size(); ++i)
        EXPECT_NEAR (signal[i], i % 100 == 0 ? std::exp2 (-static_cast<double> (i) / 100) : 0, 1e-6) << i;

    // In tune between samples too: the impulse comes back round its true place.
    comb.set_freq (440);
    comb.clear_buffers();
    std::fill (signal.begin(), signal.end(), 0.0f);
    signal[0] = 1;
    comb.process_block (signal.data(), signal.data(), 400);
    // A period of 100.227 samples spreads the first repeat over neighbours. Their sum must still
    // be the feedback and their centre of gravity the exact period. The window ends before the
    // second repeat near 200.
    double sum = 0, centre = 0;
    for (std::size_t i = 50; i < 150; ++i)
    {
        sum += signal[i];
        centre += static_cast<double> (i) * signal[i];
    }
    EXPECT_NEAR (sum, 0.5, 1e-6);
    EXPECT_NEAR (centre / sum, rate / 440, 1e-4);
}

} // namespace
