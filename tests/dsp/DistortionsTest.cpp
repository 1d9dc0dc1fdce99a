/*
 * Plays test signals through the distortions and their relatives and judges them by measurement:
 * gain at a frequency, harmonics, offset, pulse counts and decay. Effects are picked by type
 * number, and settings by index, either normalised or in natural units. Settings are queued by the
 * runner and reach the effect with the next run, while the effect keeps its state between runs.
 * Cases that must not influence one another therefore build a new runner.
 */
#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>

using namespace testing_dsp;

namespace
{

constexpr int second = 44100;

// Numbers under which the registry finds the effects. The runner uses the description found right
// away, so each must be registered.
enum TypeId
{
    diodeClipper = 63,
    distortion3 = 64,
    allPass = 65,
    doubleDistortion = 66,
    pulseWidth = 67,
    pulseWidth2 = 68,
    toneStage = 70,
    hyperComb = 75,
    squeezer = 84
};

TEST (Distortions, ReportTheirLatency)
{
    // The first entry spells out its type and the braces after it follow. Latencies are in samples
    // and must be equal at both rates.
    for (auto [typeId, latency] : { std::pair{ diodeClipper, 5 },
                                    { distortion3, 4 },
                                    { doubleDistortion, 8 },
                                    { pulseWidth, 0 },
                                    { pulseWidth2, 0 },
                                    { toneStage, 0 },
                                    { hyperComb, 0 },
                                    { squeezer, 4 } })
        for (double rate : { 44100.0, 48000.0 })
            EXPECT_EQ (EffectRunner (typeId, rate).latency, latency) << typeId;
}

TEST (Distortions, TurnGainBelowOneIntoLessDistortionOnly)
{
    for (auto [typeId, gainParam] : { std::pair{ diodeClipper, 0 }, { distortion3, 1 }, { doubleDistortion, 7 } })
        for (double nat : { 0.25, 1.0, 4.0 })
        {
            EffectRunner effect (typeId);
            effect.setNatural (gainParam, nat);
            // Natural gains of 0.25 and 1 both expect 1, while 4 expects 4: below one the setting
            // must not make quiet sounds quieter.
            EXPECT_NEAR (std::abs (gain (effect, 1000)) / std::max (1.0, nat), 1, 0.02) << typeId << " at " << nat;
        }
}

/** How much of a full sine comes out at a multiple of its frequency, against its own frequency. */
double harmonic (EffectRunner& effect, int number)
{
    const auto out = effect.run (sine (441), second)[0];
    // Correlates the second half with a cosine and a sine, leaving out the start. For n = 0 the
    // angle stays 0 and the sum is the offset times 22050, while a fundamental of amplitude A
    // gives about 11025 A. A result of 0.01 is thus an offset of half a percent of the amplitude.
    const auto level = [&] (int n)
    {
        double re = 0, im = 0;
        for (int i = second / 2; i < second; ++i)
        {
            const double angle = 2 * std::numbers::pi * 441 * n * i / second;
            re += out[static_cast<std::size_t> (i)] * std::cos (angle);
            im += out[static_cast<std::size_t> (i)] * std::sin (angle);
        }
        return std::hypot (re, im);
    };
    return level (number) / level (1);
}

TEST (Distortions, BendSymmetricallyOrNotAsAsked)
{
    EffectRunner diodes (diodeClipper);
    EXPECT_GT (harmonic (diodes, 3), 0.1);
    // A curve that treats both halves alike makes odd harmonics only, so the second one reveals a
    // difference between them.
    EXPECT_LT (harmonic (diodes, 2), 0.001);
    diodes.setNatural (2, 1); // another diode for the negative half
    EXPECT_GT (harmonic (diodes, 2), 0.02);

    EffectRunner amplifier (distortion3);
    EXPECT_LT (harmonic (amplifier, 2), 0.001);
    amplifier.set (3, 1); // push-pull: a dead zone, still the same for both halves
    EXPECT_GT (harmonic (amplifier, 3), 0.02);
    EXPECT_LT (harmonic (amplifier, 2), 0.001);
    // Both values of setting 7 must lead to an uneven curve, each in an amplifier without a past.
    for (double source : { 0.0, 1.0 })
    {
        EffectRunner biased (distortion3);
        biased.set (5, 1).set (7, source);
        EXPECT_GT (harmonic (biased, 2), 0.05) << "the loudness moves the working point, source " << source;
    }
}

TEST (Distortions, LeaveNoOffset)
{
    for (auto [typeId, gainParam] :
         { std::pair{ diodeClipper, 0 }, { distortion3, 1 }, { allPass, 0 }, { doubleDistortion, 7 } })
    {
        EffectRunner effect (typeId);
        // Four times the gain drives the full sine well into the curves, where an uneven one would
        // shift the mean.
        effect.setNatural (gainParam, 4);
        EXPECT_LT (harmonic (effect, 0), 0.01) << typeId;
    }
}

TEST (Distortion3, LetsItsSupplySag)
{
    const auto level = [] (double on, double load)
    {
        EffectRunner amplifier (distortion3);
        amplifier.set (8, 0.5).set (10, on).setNatural (11, load);
        // The peak is taken from the second half, when the supply has had time to settle.
        return peak (amplifier.run (sine (441), second)[0], second / 2);
    };
    EXPECT_NEAR (level (1, 0.1) / level (0, 1), 1, 0.01) << "plenty of power";
    // Setting 10 switches the sag off in the reference, so its load does not count. A heavy load
    // costs more than half the level but must not silence the amplifier.
    EXPECT_LT (level (1, 10), 0.5f * level (0, 1));
    EXPECT_GT (level (1, 10), 0.01f);
}

TEST (DoubleDistortion, MixesItsBandsAndMatchesLoudness)
{
    enum
    {
        crossover = 0,
        gain1 = 7,
        lowMix = 15,
        density = 16
    };

    EffectRunner effect (doubleDistortion);
    // With the mix fully on the low band the effect acts as a low-pass, 3 dB down at the
    // crossover.
    effect.setNatural (crossover, 1000).set (lowMix, 1);
    EXPECT_NEAR (std::abs (gain (effect, 50)), 1, 0.01);
    EXPECT_NEAR (std::abs (gain (effect, 1000)), std::sqrt (0.5), 0.01);
    EXPECT_LT (std::abs (gain (effect, 18000)), 0.1);

    const auto loudness = [] (double value)
    {
        EffectRunner distortion (doubleDistortion);
        distortion.set (gain1, 0.75).set (density, value);
        // From an input of 0.01, full density must lift the output more than tenfold, and none
        // must keep it below double.
        return peak (distortion.run (sine (1000, 0.01), second)[0], second / 2);
    };
    EXPECT_GT (loudness (1), 0.1f);
    EXPECT_LT (loudness (0), 0.02f);
}

/** Rising edges of the output in the last of two seconds. */
int pulses (EffectRunner& effect, double hz)
{
    const auto out = effect.run (sine (hz, 0.5), 2 * second)[0];
    int count = 0;
    // The first second is left for settling. As the counted part lasts one second, the count is
    // the frequency in hertz.
    for (auto i = static_cast<std::size_t> (second); i < out.size(); ++i)
        count += out[i - 1] < 0 && out[i] >= 0;
    return count;
}

TEST (PulseWidthDistortion, StartsAPulseWithEachCycle)
{
    EffectRunner effect (pulseWidth, 48000);
    effect.set (0, 0.5); // 0.25 ms
    const auto out = effect.run (sine (100, 0.5, 48000), 48000)[0];
    int starts = 0, high = 0;
    // Half a second at 100 Hz holds 50 cycles. The output is negative between pulses, so samples
    // from zero up measure the width: 0.25 ms at 48 kHz is 12 samples.
    for (std::size_t i = 24000; i < out.size(); ++i)
    {
        starts += out[i - 1] < 0 && out[i] >= 0;
        high += out[i] >= 0;
    }
    EXPECT_EQ (starts, 50);
    EXPECT_NEAR (high / 50.0, 12, 1);
}

TEST (PulseWidthDistortion2, RestartsItsOscillatorsWithTheCycles)
{
    constexpr int levels[]{ 7, 10, 13, 16 };
    // For an input of 100 Hz: the same pitch, an octave up, one down and two down.
    constexpr int expected[]{ 100, 200, 50, 25 };
    for (int i = 0; i < 4; ++i)
    {
        EffectRunner effect (pulseWidth2);
        for (int k = 0; k < 4; ++k)
            effect.set (levels[k], k == i);
        EXPECT_NEAR (pulses (effect, 100), expected[i], 1) << "oscillator " << i;
    }

    EffectRunner silent (pulseWidth2);
    // The sine opens the gate first. The pause then runs on the same effect, and its first second
    // is left for closing.
    silent.run (sine (100, 0.5), second);
    EXPECT_LT (peak (silent.run (constant (0), 2 * second)[0], second), 1e-4f) << "the gate closes";
}

TEST (ToneStage, TiltsFromBassToTreble)
{
    EffectRunner tone (toneStage);
    tone.set (0, 0);
    // The two ends of the control lie equally far from 1 in the bass: 1.595 and 0.405.
    EXPECT_NEAR (std::abs (gain (tone, 5)), 1.595, 0.01);
    EXPECT_LT (std::abs (gain (tone, 20000)), 0.1);
    tone.set (0, 1);
    EXPECT_NEAR (std::abs (gain (tone, 5)), 0.405, 0.01);
    EXPECT_NEAR (std::abs (gain (tone, 20000)), 1.395, 0.05);
}

TEST (Squeezer, IsAFourPoleFilterWhenNothingSqueezes)
{
    enum
    {
        cutoff,
        resonance,
        color,
        drive,
        fold
    };

    EffectRunner filter (squeezer);
    filter.setNatural (cutoff, 640).set (resonance, 0).set (color, 0).setNatural (drive, 1).set (fold, 1);
    // The sign counts here: the filter must not invert.
    EXPECT_NEAR (gain (filter, 20), 1, 0.01);
    // Four equal poles each leave 1 / sqrt (2) at the cutoff, together 0.25.
    EXPECT_NEAR (std::abs (gain (filter, 640)), 0.25, 0.005);
    filter.set (resonance, 0.5);
    EXPECT_GT (std::abs (gain (filter, 640)), 0.5);
}

TEST (HyperComb, RingsAtItsNoteForItsDuration)
{
    constexpr int polarity = 6;
    // Note 69 is 440 Hz, and 48 lies 21 semitones lower, at 130.8 Hz.
    const double note = 440 * std::exp2 ((48 - 69) / 12.0);

    for (double sign : { 0.5, 1.0 })
    {
        EffectRunner comb (hyperComb);
        comb.set (polarity, sign).set (5, 0); // without damping
        const double atNote = std::abs (gain (comb, note));
        // Half an octave above the note, at 185 Hz, the comb must answer far less.
        EXPECT_GT (atNote, 5 * std::abs (gain (comb, note * std::sqrt (2.0)))) << "polarity " << sign;

        // Empties the comb with the next run, or the ringing from the gain measurements would add
        // to the burst.
        comb.clear();
        const auto out = comb.run ([] (int i, int) { return i < 10 ? 0.01f : 0.0f; }, 2 * second)[0];
        const auto level = [&] (double seconds)
        {
            const auto start = out.begin() + static_cast<int> (seconds * second);
            // 1000 samples cover almost three periods of the note, so a peak is certain to be
            // among them.
            return peak ({ start, start + 1000 });
        };
        // The levels are one second apart, and 60 dB is a factor of 1000, about ten halvings.
        EXPECT_NEAR (std::log2 (level (0.1) / level (1.1)), 10, 1) << "60 dB a second, polarity " << sign;
    }

    EffectRunner off (hyperComb);
    off.run (noise(), second);
    // The earlier noise leaves the comb ringing. After 64 samples for the change the output must
    // be exactly zero.
    EXPECT_EQ (peak (off.set (polarity, 0).run (noise(), second)[0], 64), 0) << "without a voice";
}

} // namespace
