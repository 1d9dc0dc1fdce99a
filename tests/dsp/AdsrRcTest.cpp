/*
 * Drives the envelope with notes and parameter changes and checks the samples it writes: its
 * segments, its smoothness and its independence of block size. The envelope keeps its state
 * between calls of run(), so blocks fetched one after another form one curve.
 */
#include "dsp/ctrl/env/AdsrRc.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <vector>

using afx::dsp::ctrl::env::AdsrRc;

namespace
{

std::vector<float> run (AdsrRc& envelope, int samples)
{
    std::vector<float> out (static_cast<std::size_t> (samples));
    envelope.process_block (out.data(), samples);
    return out;
}

// Gives the largest difference between neighbours, which shows a jump anywhere in the curve; fewer
// than two samples give 0.
float largestStep (const std::vector<float>& out)
{
    float step = 0;
    for (std::size_t i = 1; i < out.size(); ++i)
        step = std::max (step, std::abs (out[i] - out[i - 1]));
    return step;
}

TEST (AdsrRc, GoesThroughAllItsSegments)
{
    AdsrRc envelope;
    EXPECT_EQ (run (envelope, 10).back(), 0);

    envelope.note_on();
    const auto out = run (envelope, 44100);
    EXPECT_EQ (out[0], 0);
    EXPECT_LT (out[220], 1); // 5 ms are 220.5 samples
    EXPECT_NEAR (out[221], 1, 0.004);
    EXPECT_EQ (std::max_element (out.begin(), out.end()) - out.begin(), 221);
    EXPECT_NEAR (out.back(), 0.75, 0.0005);
    // The comparison is exact: after 100 more seconds the level may not have drifted by even one
    // bit.
    EXPECT_EQ (run (envelope, 100 * 44100).back(), out.back()) << "the sustain has no end";

    envelope.note_off();
    const auto tail = run (envelope, 44100);
    EXPECT_NEAR (tail[0], 0.75, 0.0005);
    EXPECT_EQ (tail.back(), 0);
    EXPECT_LT (largestStep (tail), 0.0101) << "it ends within 0.01 of silence";

    // A second release at rest must not start the envelope again.
    envelope.note_off();
    EXPECT_EQ (run (envelope, 10).back(), 0);
}

TEST (AdsrRc, NeverJumpsWhenItIsChanged)
{
    AdsrRc envelope;
    envelope.set_atk_time (0.5f);
    envelope.set_dcy_time (0.5f);
    envelope.set_rls_time (0.5f);
    std::vector<float> all;
    // Joins the blocks in one curve, so that a jump between two blocks counts as well as one
    // within a block.
    const auto play = [&] (int samples, float expected)
    {
        const auto out = run (envelope, samples);
        all.insert (all.end(), out.begin(), out.end());
        EXPECT_NEAR (out.back(), expected, 0.02);
    };

    // The attack heads for 1.5 and is over when it reaches 1. With 1.5 (1 - 3^-t), half the time
    // gives 0.634 and the full time gives 1.
    envelope.note_on();
    play (11025, 0.634f); // half the attack: 1.5 (1 - 3^-0.5)
    envelope.set_atk_time (0.25f);
    envelope.note_off();
    play (44100, 0);
    envelope.note_on();
    play (44100, 0.75f);
    envelope.set_dcy_time (0.1f);
    play (44100, 0.75f);
    envelope.set_sus_lvl (0.25f);
    play (22050, 0.25f);
    // Setting the level it already has must leave the sustain as it is.
    envelope.set_sus_lvl (0.25f);
    play (100, 0.25f);
    envelope.set_sample_freq (48000);
    envelope.note_on();
    play (24000, 0.25f);
    EXPECT_LT (largestStep (all), 0.0101);
}

TEST (AdsrRc, TakesShortTimesAndBlocks)
{
    AdsrRc envelope;
    envelope.set_atk_time (0);
    envelope.set_dcy_time (0);
    envelope.note_on();
    const auto out = run (envelope, 4);
    EXPECT_NEAR (out[1], 1, 1e-6) << "an attack without length still gets to the top";
    EXPECT_NEAR (out[3], 0.75, 0.01);

    AdsrRc whole, pieces;
    whole.note_on();
    pieces.note_on();
    // A hundred blocks of 30 must match one block of 3000 exactly. The last sample of the first
    // piece is compared with expected[29], that of the second with expected[59].
    const auto expected = run (whole, 3000);
    for (int i = 0; i < 3000; i += 30)
        EXPECT_EQ (run (pieces, 30).back(), expected[static_cast<std::size_t> (i + 29)]);
}

} // namespace
