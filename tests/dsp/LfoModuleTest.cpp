/*
 * Checks a low-frequency oscillator in two ways: by placing its phase and reading the value at
 * once, or by letting it run with tick over blocks of samples. The cases cover waveforms,
 * distortion of the phase, sample and hold, smoothing and random drift. Where a case sets no rate
 * or period, it relies on 44100 Hz and 1 second.
 */
#include "dsp/ctrl/lfo/LfoModule.h"

#include <algorithm>
#include <gtest/gtest.h>

using afx::dsp::ctrl::lfo::LfoModule;
using Type = LfoModule::Type;

namespace
{

constexpr Type allTypes[]{ Type::sine,   Type::tri,     Type::square,    Type::saw,       Type::parabola,
                           Type::nPhase, Type::biphase, Type::varislope, Type::noiseFlt1, Type::noiseFlt2 };

double valueAt (LfoModule& lfo, double phase)
{
    lfo.set_phase (phase);
    return lfo.get_val();
}

TEST (LfoModule, DrawsItsWaveforms)
{
    struct Case
    {
        Type type;
        double at0, at25, at50, at75;
        double variation0 = 0, variation1 = 0;
    };
    for (const auto& c : { Case{ Type::sine, 0, 1, 0, -1 }, Case{ Type::tri, -1, 0, 1, 0 },
                           Case{ Type::square, -1, -1, 1, 1 }, Case{ Type::saw, -1, -0.5, 0, 0.5 },
                           Case{ Type::parabola, -1, 0.5, 1, 0.5 }, Case{ Type::varislope, 1, 0, -1, 0, 0.5 },
                           Case{ Type::varislope, 1, 1, -1, -1, 0.5, 1 }, Case{ Type::biphase, 0, -1, 0, 1, 0, 0.5 } })
    {
        SCOPED_TRACE (static_cast<int> (c.type));
        LfoModule lfo;
        lfo.set_type (c.type);
        lfo.set_variation (0, c.variation0);
        lfo.set_variation (1, c.variation1);
        if (c.type != Type::biphase) // whose second place only comes with time
        {
            EXPECT_NEAR (valueAt (lfo, 0), c.at0, 0.001);
            EXPECT_NEAR (valueAt (lfo, 0.25), c.at25, 0.001);
            EXPECT_NEAR (valueAt (lfo, 0.5), c.at50, 0.001);
            EXPECT_NEAR (valueAt (lfo, 0.75), c.at75, 0.001);
        }

        // Inversion comes before the shift to the range 0 to 1. The saw at 0.2 is -0.6, inverted
        // 0.6 and shifted 0.5 * (0.6 + 1) = 0.8; without inversion it ends at 0.5 * (1 - 0.6) =
        // 0.2.
        lfo.set_sign (true);
        const double inverted = valueAt (lfo, 0.2);
        lfo.set_polarity (true);
        EXPECT_NEAR (valueAt (lfo, 0.2), 0.5 * (inverted + 1), 1e-6);
        lfo.set_sign (false);
        EXPECT_NEAR (valueAt (lfo, 0.2), 0.5 * (1 - inverted), 1e-6);
    }
}

TEST (LfoModule, KeepsItsPaceAndItsSettingsWhenTheWaveformChanges)
{
    LfoModule lfo;
    lfo.set_sample_freq (48000);
    lfo.set_period (0.1);
    lfo.set_phase_dist (0.25);
    // 24 * 50 = 1200 samples are a quarter of the 4800 in a period.
    for (int i = 0; i < 24; ++i)
        lfo.tick (50);
    EXPECT_NEAR (lfo.get_phase(), 0.25, 1e-9);
    EXPECT_NEAR (lfo.get_val(), 0, 1e-6) << "the first half of the sine ends after a quarter";

    // The distortion must carry over to the new waveform: with it the saw is at its middle, 0, and
    // without it would be at -0.5.
    lfo.set_type (Type::saw);
    EXPECT_NEAR (lfo.get_phase(), 0.25, 1e-9);
    EXPECT_NEAR (lfo.get_val(), 0, 1e-6);
    lfo.tick (3600);
    // 1200 + 3600 samples complete the period; remainder accepts a phase just below 1 as well as
    // 0.
    EXPECT_NEAR (std::remainder (lfo.get_phase(), 1), 0, 1e-9);
}

TEST (LfoModule, HoldsAndSmooths)
{
    LfoModule lfo;
    lfo.set_type (Type::saw);
    lfo.set_sample_freq (1000);
    // A period has 1000 samples here, so a new value is taken every 250. Until then the saw's
    // start, -1, is held.
    lfo.set_snh (0.25);
    lfo.tick (240);
    EXPECT_EQ (lfo.get_val(), -1);
    lfo.tick (20);
    EXPECT_NEAR (lfo.get_val(), -0.5, 0.003) << "taken within the block, after 250 samples";
    // This block goes from sample 260 to 990 and passes 500 and 750; the value taken at 750 must
    // win.
    lfo.tick (730);
    EXPECT_NEAR (lfo.get_val(), 0.5, 0.003) << "the last of several";

    lfo.set_smooth (0.1);
    EXPECT_NEAR (lfo.get_val(), 0.5, 0.003) << "no glide from 0";
    // Sample 1000 falls into this block and the saw restarts at -1, so at sample 1010 the output
    // is still gliding down from 0.5.
    lfo.tick (20);
    EXPECT_LT (lfo.get_val(), 0.5);
    EXPECT_GT (lfo.get_val(), -1);
    lfo.tick (200);
    EXPECT_NEAR (lfo.get_val(), -1, 0.02);
}

TEST (LfoModule, StaysInItsRangeAndMoves)
{
    for (auto type : allTypes)
        for (double period : { 0.01, 1.0, 100.0 })
            for (double amount : { 0.1, 0.5, 0.9 })
            {
                SCOPED_TRACE (testing::Message() << static_cast<int> (type) << ", " << period << " s, " << amount);
                LfoModule lfo;
                lfo.set_type (type);
                lfo.set_period (period);
                lfo.set_chaos (amount);
                lfo.set_phase_dist (amount);
                lfo.set_phase_dist_offset (amount);
                lfo.set_variation (0, amount);
                lfo.set_variation (1, amount);

                double low = 1, high = -1;
                // 6.4 million samples are about 145 seconds, enough for a full cycle of the
                // longest period.
                for (int i = 0; i < 100000; ++i)
                {
                    lfo.tick (64);
                    const double x = lfo.get_val();
                    ASSERT_LE (std::abs (x), 1.000001);
                    low = std::min (low, x);
                    high = std::max (high, x);
                }
                EXPECT_GT (high - low, 0.5);
            }
}

TEST (LfoModule, RepeatsItsChaosAfterAClear)
{
    const auto stray = [] (LfoModule& lfo)
    {
        double most = 0;
        for (int i = 0; i < 10000; ++i)
        {
            lfo.tick (64);
            const double steady = std::fmod (64.0 * (i + 1) / 44100, 1.0);
            // The distance is taken the shorter way round: 0.99 against 0.01 counts as 0.02, not
            // 0.98.
            most = std::max (most, std::abs (std::remainder (lfo.get_phase() - steady, 1.0)));
        }
        return most;
    };
    LfoModule lfo;
    EXPECT_LT (stray (lfo), 1e-6);
    lfo.set_phase (0);
    lfo.set_chaos (0.5);
    lfo.clear_buffers();
    const double first = stray (lfo);
    EXPECT_GT (first, 0.1);
    // The steady phase in stray starts at 0, so the oscillator has to as well. The drift then
    // repeats exactly because clear_buffers also rewinds its random source.
    lfo.set_phase (0);
    lfo.clear_buffers();
    EXPECT_EQ (stray (lfo), first);
}

} // namespace
