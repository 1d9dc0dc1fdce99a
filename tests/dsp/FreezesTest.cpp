/*
 * Checks a real FFT and two effects that freeze sound. A typical case feeds a known signal, sets
 * freeze to 1, swaps the input for something else and measures the level of what still comes out.
 * An EffectRunner keeps its effect and settings from one run to the next, so the order of set and
 * run calls matters. One case drives two SpectralFreeze objects block by block instead, to pass
 * held sound from one to the other.
 */
#include "dsp/effects/sfreeze/SpectralFreeze.h"
#include "dsp/fft/RealFft.h"
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>
#include <limits>

using namespace testing_dsp;
using afx::dsp::fft::RealFft;

namespace
{

constexpr int second = 44100;

enum TypeId
{
    spectralFreeze = 89,
    velvetFreeze
};

// Positions in the parameter list of either effect. What 11 means depends on the effect, so
// phasing and grainSize share it.
enum Param
{
    freeze, // of the first slot
    gain,
    crossfade = 8,
    crossfadeGain,
    dryMode,
    phasing, // of the spectral freeze
    crystalise,
    grainSize = 11 // of the velvet freeze
};

TEST (RealFft, FindsSinesAndGivesThemBack)
{
    const auto fft = std::make_unique<RealFft>();
    const auto spectrum = std::make_unique<RealFft::Spectrum>();
    std::vector<float> signal (RealFft::size), back (RealFft::size);
    for (int bin : { 0, 1, 2, 3, 700, 1024, 2047, 2048 })
    {
        SCOPED_TRACE (bin);
        // Taking bin * i modulo the size keeps the angle within one turn, so high bins lose no
        // accuracy. The phase of 1 radian puts a share into both the real and the imaginary part.
        for (int i = 0; i < RealFft::size; ++i)
            signal[static_cast<std::size_t> (i)] =
                static_cast<float> (std::cos (2 * std::numbers::pi * (bin * i % RealFft::size) / RealFft::size + 1));
        fft->do_fft (*spectrum, signal.data());

        const bool isEnd = bin % RealFft::bins == 0; // both halves of the spectrum meet there
        for (int k = 0; k <= RealFft::bins; ++k)
        {
            // Between the ends a cosine is split with its mirror image, which leaves bins times
            // cos 1 and sin 1. At the ends the two coincide: the real parts add up to size times
            // cos 1 and the imaginary parts cancel.
            const double expected = k != bin ? 0 : isEnd ? RealFft::size : RealFft::bins;
            const auto i = static_cast<std::size_t> (k);
            ASSERT_NEAR (spectrum->re[i], expected * std::cos (1), 0.005) << k;
            ASSERT_NEAR (spectrum->im[i], isEnd ? 0 : expected * std::sin (1), 0.005) << k;
        }

        // The inverse does not scale, so a round trip multiplies by size and the check divides it
        // out again.
        fft->do_ifft (back.data(), *spectrum);
        for (std::size_t i = 0; i < signal.size(); ++i)
            ASSERT_NEAR (back[i] / RealFft::size, signal[i], 2e-6);
    }
}

TEST (SpectralFreeze, HoldsASineUntilReleased)
{
    for (double hz : { 1000.0, 1005.0 })
    {
        EffectRunner effect (spectralFreeze);
        effect.set (gain, 0.8).run (sine (hz), second);
        effect.set (freeze, 1).run (sine (hz), second / 2);
        // Noise at the input shows that nothing new gets into the held sound. The ten seconds are
        // checked in 100 windows of 4410 samples, so a slow drift fails as well as a short dip.
        const auto held = effect.run (noise(), 10 * second);
        for (const auto& channel : held)
            for (std::size_t i = 0; i + second / 10 <= channel.size(); i += second / 10)
                ASSERT_NEAR (levelOf (channel, i, second / 10), std::sqrt (0.5), 0.02 * std::sqrt (0.5)) << i;

        // Noise still goes in, yet the output must be exactly 0 from sample 5120 on: the held
        // sound has faded by then, and these settings pass no dry sound.
        const auto released = effect.set (freeze, 0).run (noise(), second)[0];
        EXPECT_EQ (peak (released, 5 * 1024), 0);
    }
}

TEST (SpectralFreeze, FiltersWhatItHolds)
{
    const auto levels = [] (std::initializer_list<std::pair<int, double>> settings)
    {
        EffectRunner effect (spectralFreeze);
        const auto chord = [] (int i, int c) { return sine (1000, 0.5) (i, c) + sine (1100, 0.25) (i, c); };
        for (auto [param, value] : settings)
            effect.set (param, value);
        effect.run (chord, second);
        return levelOf (effect.set (freeze, 1).run (chord, 2 * second)[0], second, second);
    };

    // Sines of different frequencies add by power: sqrt (0.5 * (0.5^2 + 0.25^2)) is about 0.395.
    const double both = std::sqrt (0.5 * (0.25 + 0.0625));
    EXPECT_NEAR (levels ({}), both, 0.01);
    EXPECT_NEAR (levels ({ { gain, 0.5 } }), both * std::pow (2, -1.5), 0.01);
    EXPECT_LT (levels ({ { crystalise, 1 } }), 0.9 * both) << "only the louder one's middle is left";
    EXPECT_EQ (levels ({ { dryMode, 1 } }), 0);
    EXPECT_NEAR (levels ({ { dryMode, 1 }, { phasing, 1 } }) / levels ({ { dryMode, 1 }, { phasing, 0.5 } }), 4, 0.01)
        << "a level of its own";
    EXPECT_LT (levels ({ { crossfade, 1 }, { crossfadeGain, 1 } }), both);
}

TEST (SpectralFreeze, HandsOverWhatItPlays)
{
    using afx::pi::sfreeze::SpectralFreeze;
    const auto& desc = *afx::pi::findEffect (spectralFreeze);
    SpectralFreeze master (desc), voice (desc);
    master.reset (second);
    voice.reset (second);

    float frozen = 0, report = -1;
    // Feeds blocks of 64 samples and returns the left output. The freeze state goes along as an
    // event in each block. Both effects write to the same report, so it tells about the one that
    // ran last.
    const auto run = [&] (SpectralFreeze& effect, const Signal& signal, int blocks)
    {
        std::vector<float> in (64), out (static_cast<std::size_t> (64 * blocks)), right (64);
        for (int block = 0; block < blocks; ++block)
        {
            for (int i = 0; i < 64; ++i)
                in[static_cast<std::size_t> (i)] = signal (64 * block + i, 0);
            const float* const src[]{ in.data(), in.data() };
            float* const dst[]{ out.data() + 64 * block, right.data() };
            const afx::piapi::EventTs event{ .index = 2, .val = frozen };
            effect.process_block (
                { .dst_arr = dst, .src_arr = src, .nbr_spl = 64, .evt_arr = { &event, 1 }, .signalOut = &report });
        }
        return out;
    };

    // 15 cycles fill 640 samples, and the master's runs last 6400, 640 and 12800 samples, so the
    // phase joins up although the index restarts at 0.
    const auto steady = sine (second * 15 / 640.0); // goes on from run to run
    run (master, steady, 100);
    frozen = 1;
    // The voice is frozen on silence, so any sound it gives later has come from the master.
    run (voice, constant (0), 200);
    run (master, steady, 10);
    EXPECT_EQ (report, 0) << "still captures";
    EXPECT_FALSE (master.plays (1));
    run (master, steady, 200);
    EXPECT_EQ (report, 1);
    EXPECT_TRUE (master.plays (1));
    EXPECT_FALSE (master.plays (0));

    // The hand-over must not allocate, since memory calls can stall an audio thread.
    const auto before = allocations();
    voice.set_all_bins_from_master (master, 1);
    EXPECT_EQ (allocations(), before);
    EXPECT_NEAR (levelOf (run (voice, constant (0), 1000), 32000, second / 10), std::sqrt (0.5), 0.02);
}

TEST (VelvetFreeze, HoldsTheLevelOfItsSound)
{
    EffectRunner effect (velvetFreeze);
    effect.set (gain, 0.8);
    const auto dry = effect.run (noise(), second)[1];
    for (int i = 0; i < second; ++i)
        ASSERT_EQ (dry[static_cast<std::size_t> (i)], noise() (i, 1));

    for (double size : { 0.0, 0.75, 1.0 })
    {
        SCOPED_TRACE (size);
        effect.set (grainSize, size).set (dryMode, 1).run (noise (0.1f), second);
        const auto held = effect.set (freeze, 1).run (constant (0), 10 * second);
        // Evenly spread noise of up to 0.1 has a level of 0.1 / sqrt (3), about 0.058. The first
        // second is left out to let the sound settle.
        for (const auto& channel : held)
            for (std::size_t i = 1; i < 10; ++i)
                EXPECT_NEAR (levelOf (channel, i * second, second), 0.1 / std::sqrt (3), 0.005) << i;
        EXPECT_EQ (peak (effect.set (freeze, 0).run (noise(), second)[0], 64), 0) << "released";
    }
}

TEST (VelvetFreeze, LetsTheDrySoundThroughAsAsked)
{
    EffectRunner effect (velvetFreeze);
    effect.set (dryMode, 0.5); // cut
    EXPECT_EQ (effect.run (constant (0.5f), second)[0].back(), 0.5f) << "nothing plays";
    // With the slot's gain at 0 the held sound adds nothing, so the output shows the dry sound
    // alone. It stays 0 for the levels below, which therefore come from the cross-fade.
    effect.set (gain, 0).set (freeze, 1);
    const auto cut = effect.run (constant (0.5f), second)[0];
    EXPECT_EQ (cut[1000], 0.5f) << "fades out over half a grain";
    EXPECT_EQ (cut[6000], 0);
    EXPECT_EQ (effect.set (freeze, 0).run (constant (0.5f), second)[0].back(), 0.5f);

    // The cross-fade lifts the slots next to it.
    const auto level = [&effect] (double position)
    {
        effect.set (dryMode, 1).set (crossfade, position).set (crossfadeGain, 0.8).set (freeze, 1);
        const double result = levelOf (effect.run (constant (0.5f), 4 * second)[0], second, 3 * second);
        // The release and a second of sound bring the effect back to the same start for the next
        // call.
        effect.set (freeze, 0).run (constant (0.5f), second);
        return result;
    };
    // Positions form a ring: 0 and 1 both meet the first slot, 0.125 and 0.875 lie equally far to
    // either side of it, and at 0.5 it is out of reach.
    const double full = level (0);
    EXPECT_NEAR (full, 0.5, 0.05);
    EXPECT_NEAR (level (1) / full, 1, 0.04);
    EXPECT_NEAR (level (0.125) / full, 0.7025, 0.04);
    EXPECT_NEAR (level (0.875) / full, 0.7025, 0.04);
    EXPECT_EQ (level (0.5), 0);
}

TEST (Freezes, WaitForSoundAfterAChangeOfTheRate)
{
    for (int type : { spectralFreeze, velvetFreeze })
    {
        EffectRunner effect (type);
        effect.set (gain, 0.8).set (dryMode, type == velvetFreeze).set (freeze, 1).run (sine (1000), second);
        // The reset drops the held sound while freeze stays at 1. The silence that follows must
        // not be taken as the sound to hold; the sine after it must, and has to play on into
        // silence.
        effect.effect->reset (48000);
        effect.run (constant (0), second);
        effect.run (sine (1000), second);
        EXPECT_NEAR (levelOf (effect.run (constant (0), 2 * second)[0], second, second), std::sqrt (0.5), 0.04) << type;
    }
}

TEST (Freezes, HoldNoFault)
{
    for (int type : { spectralFreeze, velvetFreeze })
    {
        EffectRunner effect (type);
        // A single NaN spreads through any sum or feedback path it reaches, so none may survive
        // the clear.
        effect.set (freeze, 1).run (
            [] (int i, int) { return i % 100 == 0 ? std::numeric_limits<float>::quiet_NaN() : 1; }, second / 2);
        const auto out = effect.clear().run (constant (0), second);
        for (float x : out[0])
            ASSERT_TRUE (std::isfinite (x)) << type;
    }
}

} // namespace
