/*
 * Tests filters, a noise gate and their behaviour around silence. Most tests go through the
 * runner, which queues settings for the next run and keeps the effect's state between runs. The
 * gate's fixture also calls the effect directly with a record that carries requests in and
 * measurements out. Its settings must first be delivered by the runner, because the direct calls
 * pass no events.
 */
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>

using namespace testing_dsp;

namespace
{

constexpr int second = 44100;

// The sign only marks inverted output, so it is dropped: 0.5 and -0.5 both give about -6 dB.
double decibels (double gain) { return 20 * std::log10 (std::abs (gain)); }

TEST (SpeakerEmulator, HasFixedModels)
{
    EXPECT_EQ (EffectRunner (83).latency, 0);
    for (double model : { 0.5, 1.0 })
    {
        EffectRunner other (83);
        other.set (0, model);
        const double before = gain (other, 1700);
        EXPECT_LT (decibels (gain (other, 20)), -30) << "their cabinet is closed at the bottom";
        // Settings 1 to 4 move far from their defaults, yet these models must sound the same.
        EXPECT_NEAR (gain (other.set (1, 0).set (2, 1).set (3, 1).set (4, 0), 1700), before, 1e-5);
    }
}

TEST (SpeakerEmulator, LeavesTheOtherChannelDry)
{
    for (std::size_t wet : { 0u, 1u })
    {
        EffectRunner speaker (83);
        // The noise depends only on the position within a run, so the short run can take the
        // change of channel while the next begins with the same noise again.
        speaker.set (6, wet == 0 ? 0.5 : 1).run (noise(), 64); // fades
        const auto out = speaker.run (noise(), second);
        float difference[2]{};
        for (std::size_t c = 0; c < 2; ++c)
            for (int i = 0; i < second; ++i)
                difference[c] = std::max (
                    difference[c], std::abs (out[c][static_cast<std::size_t> (i)] - noise() (i, static_cast<int> (c))));
        EXPECT_GT (difference[wet], 0.5f);
        // Exactly zero: the dry channel has to be passed on unaltered.
        EXPECT_EQ (difference[1 - wet], 0);
    }
}

TEST (Wah, LiftsItsFrequency)
{
    EffectRunner wah (86);
    EXPECT_LT (decibels (gain (wah, 2000)), 6);

    // The narrowest resonance at the lowest frequency: 1.5 q / ((f - 70) / f)^2.
    wah.set (0, 0).set (1, 1);
    // So narrow a resonance builds up slowly, longer than the one second that the gain measurement
    // waits.
    wah.run (sine (120, 0.001), 30 * second);
    // With a q of 32 at 120 Hz: 48 / (50 / 120)^2 = 276.5, or 48.8 dB.
    EXPECT_NEAR (decibels (gain (wah, 120)), decibels (1.5 * 32 / std::pow (50 / 120.0, 2)), 0.05);
}

TEST (Wah2, ResonatesWhereItsCircuitDoes)
{
    // Toe down nothing pulls at the coil: input gain times what its high-pass leaves, times the direct and the resonant
    // way. Resonance, input gain, input corner, Q, direct and resonant share come from the circuits.
    constexpr double circuits[][6]{
        { 2250.8, -32.241, 234.05, 2.697, 0.02158, 0.1040 }, { 2250.8, -26.367, 234.05, 2.368, 0.02158, 0.1040 },
        { 1959.1, -28.072, 234.05, 2.391, 0.02158, 0.1195 }, { 2250.8, -28.072, 234.05, 4.537, 0.02158, 0.1040 },
        { 1837.8, -26.367, 292.56, 4.118, 0.01163, 0.0849 }, { 2250.8, -58.150, 15.39, 12.613, 0.00045, 0.0321 }
    };
    for (int type = 0; type < 6; ++type)
    {
        const auto& [hz, input, corner, q, direct, resonant] = circuits[type];
        EffectRunner wah (87);
        // Spreads the six types evenly over the range from 0 to 1.
        wah.set (0, 1).set (1, type / 5.0);
        // For the first circuit the high-pass leaves 32.241 / 1.0054 = 32.07, and 0.02158 + 2.697
        // * 0.1040 = 0.3021 of that comes out, a gain of about 9.69. The minus sign undoes the
        // negative input gain, as magnitudes are compared.
        EXPECT_NEAR (std::abs (gain (wah, hz)) / (-input / std::hypot (1, corner / hz) * (direct + q * resonant)), 1,
                     0.02)
            << type;

        const double down = std::abs (gain (wah, 400));
        EXPECT_GT (std::abs (gain (wah.set (0, 0), 400)), 1.2 * down) << "heel down it lifts low frequencies";

        // Noise far above full scale drives the circuit to its limits, which differ for the two
        // halves.
        for (const auto& channel : wah.run (noise (8), second))
        {
            const auto [low, high] = std::ranges::minmax (channel);
            EXPECT_GE (low, -0.9201f);
            EXPECT_LE (high, 1.0001f);
        }
    }
}

TEST (Ladder, BeginsToRingInAPause)
{
    constexpr int cutoff = 2, resonance = 3;
    EffectRunner ladder (76);
    ladder.set (cutoff, 0.6).set (resonance, 0.4).run (noise (0.01f), second);
    // The filter comes to rest in this pause at a resonance too low to sustain a tone.
    ladder.run (constant (0), second);
    // Full resonance must start a tone although the input stays zero, so the filter may not remain
    // asleep. Four seconds let it grow, and the last one is judged.
    const auto rung = ladder.set (resonance, 1).run (constant (0), 4 * second)[0];
    EXPECT_GT (*std::max_element (rung.end() - second, rung.end()), 0.05f);
}

TEST (SilenceWatch, LetsEffectsWakeWithTheirPresentSettings)
{
    struct Case
    {
        int effect, setting;
    };
    for (const Case one : { Case{ 76, 2 }, Case{ 69, 2 } }) // the ladder's cutoff, a distortion's bias
    {
        // Plays noise, pauses, changes the setting during the pause and returns the first 64
        // samples of the noise that follows.
        const auto soundAfter = [&] (const Signal& pause)
        {
            EffectRunner runner (one.effect);
            runner.set (one.setting, 0.4).run (noise (0.1f), second);
            runner.run (pause, second);
            runner.set (one.setting, 0.9).run (pause, second);
            return runner.run (noise (0.1f), 64)[0];
        };

        // The faint noise is no silence but far too weak to be heard in the result. An effect that
        // skipped its work during zeros must then sound like one that went on working and followed
        // the new setting.
        const auto rested = soundAfter (constant (0)), awake = soundAfter (noise (1e-7f));
        for (std::size_t i = 0; i < rested.size(); ++i)
            EXPECT_NEAR (rested[i], awake[i], 1e-5f) << one.effect;
    }
}

TEST (NotchReducer, TakesOutWhatIsQuietAtItsFrequency)
{
    constexpr double hum = 160; // of the second notch

    EffectRunner reducer (78);
    const auto out = reducer.run (noise(), second);
    // Stops at the first difference instead of reporting thousands.
    for (int i = 0; i < second; ++i)
        ASSERT_EQ (out[1][static_cast<std::size_t> (i)], noise() (i, 1)) << "nothing to do by default";

    // The limit of 0.01 lies between the two test amplitudes: 0.005 is to be removed and 0.5 kept.
    reducer.setNatural (0, 0.01).setNatural (6, 1);
    EXPECT_LT (std::abs (gain (reducer, hum, 0.005)), 0.01);
    EXPECT_NEAR (gain (reducer, 4 * hum, 0.005), 1, 0.15) << "elsewhere";
    EXPECT_NEAR (gain (reducer, hum, 0.5), 1, 0.001) << "loud enough to be music";
    EXPECT_NEAR (gain (reducer.set (6, 0), hum, 0.005), 1, 1e-6) << "off again";

    // A narrow notch stays in tune at any sample rate.
    EffectRunner high (78, 192000);
    high.set (0, 1).setNatural (1, 50).set (2, 1).setNatural (3, 1);
    const auto left = high.run (sine (50, 0.1, 192000), 20 * 192000)[0];
    // At most 2 percent of the input of 0.1 may remain, 34 dB less, once the narrow notch has had
    // 19 seconds to settle.
    EXPECT_LT (peak (left, 19 * 192000), 0.002f);
}

/** Runs the multiband gate with the record that its owner may hand over. */
class NoiseGate : public testing::Test
{
protected:
    // Begins with no band linked, shown by -1, and full effect. The record points into the
    // fixture's own buffers, which live as long as it does. The monitor pointers of all bands of a
    // channel share one buffer, enough as the tests monitor one band at a time.
    NoiseGate()
    {
        record.control.fill (0);
        std::fill_n (record.control.begin(), 8, -1.0f);
        record.control[49] = 1; // amount
        for (std::size_t c = 0; c < 2; ++c)
        {
            record.residual[c] = residual[c].data();
            for (auto& band : record.monitor[c])
                band = monitor[c].data();
        }
    }

    /** Levels of the left output and of the left residual after one second of a sine. */
    std::pair<float, float> settle (double hz, float amplitude)
    {
        const FlushDenormals flush;
        float loudest[2]{};
        for (int start = 0; start < second; start += 64)
        {
            // The position counts on from block to block, so the sine has no jumps that would
            // reach other bands.
            for (int i = 0; i < 64; ++i)
                in[static_cast<std::size_t> (i)] = sine (hz, amplitude) (start + i, 0);
            // The effect writes its measurements over the requests in the same array. The requests
            // are saved before the call and put back after it, so they hold for the next block,
            // while the measurements of the last block stay in answer.
            const auto asked = record.control;
            const float* const src[]{ in.data(), in.data() };
            float* const dst[]{ out[0].data(), out[1].data() };
            gate->process_block ({ .dst_arr = dst, .src_arr = src, .nbr_spl = 64, .gate = &record });
            answer = std::exchange (record.control, asked);
            // The first half second is left for the gate to open or close.
            for (std::size_t i = 0; i < 64 && start > second / 2; ++i)
            {
                loudest[0] = std::max (loudest[0], std::abs (out[0][i]));
                loudest[1] = std::max (loudest[1], std::abs (residual[0][i]));
            }
        }
        return { loudest[0], loudest[1] };
    }

    using Block = std::array<float, 64>;

    EffectRunner runner{ 77 };
    // Owned by the runner, which has to be declared before it.
    afx::piapi::PluginInterface* gate = runner.effect.get();
    afx::piapi::NoiseGateRecord record;
    Block in{}, answer{};
    std::array<Block, 2> out{}, residual{}, monitor{};
};

TEST_F (NoiseGate, SplitsWithoutLoss)
{
    // The delay is about 1.86 ms at both rates, so its length in samples grows with the rate.
    EXPECT_EQ (EffectRunner (77, 44100).latency, 82);
    EXPECT_EQ (EffectRunner (77, 48000).latency, 90);
    // The bands must add up to the input again, also where two of them meet.
    for (double hz : { 20.0, 125.0, 300.0, 1000.0, 1500.0, 4000.0, 7000.0, 20000.0 })
        EXPECT_NEAR (std::abs (gain (runner, hz)), 1, 0.001) << hz;
}

TEST_F (NoiseGate, ClosesEachBandBelowItsThreshold)
{
    runner.setNatural (0, 0.01).setNatural (5, 1); // 1 to 2 kHz
    // 1414 Hz is the geometric middle of the band, as far from its neighbours as possible.
    EXPECT_LT (std::abs (gain (runner, 1414, 0.005)), 0.02) << "what the neighbours hear of it";
    EXPECT_NEAR (std::abs (gain (runner, 1414, 0.5)), 1, 0.001);
    EXPECT_NEAR (std::abs (gain (runner, 400, 0.005)), 1, 0.01);
}

TEST_F (NoiseGate, FollowsItsOwnersRecord)
{
    // Places in the record. Up to 47 they come in groups of eight, one place per band, hence the
    // sums with band below. From 48 on each place stands alone.
    enum
    {
        linkSource = 0,
        linkMode = 8,
        bypass = 16,
        solo = 40,
        inversion = 48,
        amount,
        residualOn,
        monitoredBand,
        monitorOn
    };
    constexpr std::size_t band = 4; // 1 to 2 kHz
    auto& control = record.control;
    // The short run delivers the queued settings, which the direct calls in settle would never do.
    runner.setNatural (0, 0.01).setNatural (1 + band, 1).run (constant (0), 64);
    control[residualOn] = 1;

    // Relates both levels to the amplitude, so 1 means unchanged. What the output loses must
    // appear in the residual.
    const auto expectLevels = [&] (const char* what, float output, float rest)
    {
        const auto [sound, removed] = settle (1414, 0.005f);
        EXPECT_NEAR (sound / 0.005f, output, 0.02) << what;
        EXPECT_NEAR (removed / 0.005f, rest, 0.02) << what;
    };
    expectLevels ("closed", 0, 1);
    // On return the link sources hold the gain of each band and the bypass places its level.
    EXPECT_LT (answer[linkSource + band], 0.01f);
    EXPECT_GT (answer[bypass + band], 0.01f) << "its meter";
    EXPECT_EQ (answer[linkSource], 1) << "no threshold there";

    control[amount] = 0.5f;
    expectLevels ("half closed", 0.5f, 0.5f);
    control[amount] = 0;
    expectLevels ("off", 1, 0);
    control[amount] = 1;

    control[bypass + band] = 1;
    expectLevels ("bypassed", 1, 0);
    control[inversion] = 1;
    // Inversion swaps the two: a bypassed band now goes to the residual.
    expectLevels ("and inverted", 0, 1);
    control[inversion] = control[bypass + band] = 0;

    // Band 0 has no threshold and so stays open. Taking the higher gain opens the closed band too.
    control[linkSource + band] = 0;
    control[linkMode + band] = 0.75f; // the higher gain of the two
    expectLevels ("linked to an open band", 1, 0);
    control[linkMode + band] = 0.5f;
    expectLevels ("link off", 0, 1);

    control[monitorOn] = 1;
    control[monitoredBand] = band;
    settle (1414, 0.005f);
    EXPECT_GT (*std::ranges::max_element (monitor[1]), 0.003f) << "the band before its gate";

    control[residualOn] = 0;
    // The band would pass by its bypass, but the solo of band 0 must still mute it.
    control[bypass + band] = control[solo] = 1;
    EXPECT_LT (settle (1414, 0.005f).first, 0.0002f) << "another band alone";
    EXPECT_EQ (answer[linkSource + band], 0);
    control[solo] = 0;
    // Without the solo the bypass applies again and the sine returns at its full level.
    EXPECT_NEAR (settle (1414, 0.005f).first, 0.005f, 0.0001f);
}

} // namespace
