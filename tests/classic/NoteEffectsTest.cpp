/*
 * Plays a ring modulator and a note effect at pitches given as a note number over 127, and looks
 * for single frequencies in what comes out. ToneLevel does the measuring: a test asks for the
 * tones that should be there and for places between them that should stay empty. A first run that
 * is thrown away lets the controls arrive before the measured one.
 */
#include "EffectRunner.h"

#include <cmath>
#include <numbers>

namespace
{
constexpr int ringModType = 7, calyth2Type = 15;
constexpr std::uint32_t gridTrigger = 8192;

/** How loud a sine of this frequency is in the sound. */
double toneLevel (const std::vector<float>& sound, double hz, double rate)
{
    double re = 0.0, im = 0.0;
    for (std::size_t i = 0; i < sound.size(); ++i)
    {
        // The ends count less, so that other tones don't leak in.
        const auto place = 2.0 * std::numbers::pi * static_cast<double> (i);
        const auto weighted =
            static_cast<double> (sound[i]) * (1.0 - std::cos (place / static_cast<double> (sound.size())));
        re += weighted * std::cos (place * hz / rate);
        im += weighted * std::sin (place * hz / rate);
    }
    // The window averages 1, so a sine of amplitude 0.5 gives 0.5. At 0 Hz the result is twice the
    // mean, which still serves as a test for an offset.
    return 2.0 * std::hypot (re, im) / static_cast<double> (sound.size());
}

float waveformChoice (int waveform) { return static_cast<float> (waveform) / 38.0f; }

TEST (Calyth2, PlaysItsNoteInPlaceOfTheSound)
{
    struct Case
    {
        float mode;
        double hz;
    };
    for (const auto rate : { 44100.0, 192000.0 })
        for (const auto& [mode, hz] : { Case{ 5.0f / 6.0f, 440.0 }, Case{ 1.0f, 220.0 } })
        {
            EffectRunner calyth (calyth2Type, rate);
            calyth["MOD"] = mode;
            // Note 69 is A at 440 Hz; the last mode sounds an octave lower.
            calyth["Root"] = 69.0f / 127.0f;
            calyth.run (Sound (static_cast<int> (0.1 * rate), noise));
            const auto out = calyth.run (Sound (static_cast<int> (rate), noise));
            EXPECT_NEAR (toneLevel (out.left, hz, rate), 0.5, 0.01);
            // The peak equals the tone's own amplitude, so none of the noise going in can be left
            // in the output.
            EXPECT_NEAR (out.peak(), 0.5f, 0.01f);
        }
}

TEST (Calyth2, TurnsTheSoundIntoANote)
{
    EffectRunner calyth (calyth2Type);
    calyth["MOD"] = 0.5f;
    calyth["Root"] = 69.0f / 127.0f;
    calyth["Trigs"] = 12.0f / 13.0f;
    calyth.run (Sound (4096, noise));
    calyth.trigger (10, gridTrigger);
    calyth.run (Sound (4096, noise));

    // A loop repeats: nothing lies between its harmonics.
    const auto loop = calyth.run (Sound (44100, noise));
    EXPECT_GT (loop.peak(), 0.2f);
    // 330 Hz is a multiple of neither 220 nor 440, so plain noise would show here but a loop at
    // either pitch doesn't.
    EXPECT_LT (toneLevel (loop.left, 330.0, 44100.0), 0.001);

    calyth["MOD"] = 0.0f; // from here on nothing at all
    calyth.run (Sound (1000, noise));
    EXPECT_EQ (calyth.run (Sound (1000, noise)), Sound (1000, noise));
}

TEST (RingMod, ShiftsATone)
{
    EffectRunner ring (ringModType);
    ring["Note"] = 69.0f / 127.0f;
    ring["Modulation"] = 1.0f / 6.0f;
    ring["Dry/Wet"] = 1.0f;
    const auto tone = [] (int i)
    { return std::sin (2.0f * 3.1415927f * static_cast<float> (i % 441) * 0.0226757f); }; // 1 kHz
    ring.run (Sound (4410, tone));
    const auto out = ring.run (Sound (44100, tone)).left;
    // A product of two sines splits into sum and difference, 1000 + 440 and 1000 - 440, each at
    // half the level. The gain is about 0.397, so each should measure about 0.2.
    const auto gain = 0.5 * std::pow (10.0, -0.1); // of "Wet Gain" in the middle
    EXPECT_NEAR (toneLevel (out, 1440.0, 44100.0), 0.5 * gain, 0.01);
    EXPECT_NEAR (toneLevel (out, 560.0, 44100.0), 0.5 * gain, 0.01);
    EXPECT_LT (toneLevel (out, 1000.0, 44100.0), 0.001);
}

TEST (RingMod, SyncsToTheSoundAndSlidesToItsNote)
{
    EffectRunner ring (ringModType);
    ring["Note"] = 69.0f / 127.0f;
    ring["Modulation"] = 5.0f / 6.0f;
    ring["Dry/Wet"] = 1.0f;
    ring["OSYNC"] = 1.0f;
    const auto slow = [] (int i)
    { return std::sin (2.0f * 3.1415927f * static_cast<float> (i % 441) / 441.0f); }; // 100 Hz
    ring.run (Sound (4410, slow));
    const auto synced = ring.run (Sound (44100, slow)).left;
    // Restarted by a 100 Hz sound, the oscillator can hold only multiples of 100 Hz: 400 is there,
    // its own 440 is not.
    EXPECT_GT (toneLevel (synced, 400.0, 44100.0), 0.05);
    EXPECT_LT (toneLevel (synced, 440.0, 44100.0), 0.001);

    ring["OSYNC"] = 0.0f;
    ring["Sl Up"] = 0.6f; // about a second for each e-fold
    ring["Note"] = 81.0f / 127.0f;
    // Silence goes in from here, so the tone is the oscillator's own. After a tenth of a second it
    // is still on its way from 440 to 880 Hz.
    EXPECT_LT (toneLevel (ring.run (Sound (4410)).left, 880.0, 44100.0), 0.01);
    ring.run (Sound (66150));
    EXPECT_GT (toneLevel (ring.run (Sound (44100)).left, 880.0, 44100.0), 0.15);
}

TEST (Oscillators, HaveNoAliasesAndNoDirectCurrent)
{
    for (int waveform = 0; waveform <= 38; ++waveform)
    {
        SCOPED_TRACE (waveform);
        EffectRunner calyth (calyth2Type);
        calyth["MOD"] = 5.0f / 6.0f;
        calyth["O.Type"] = waveformChoice (waveform);
        calyth["Root"] = 100.0f / 127.0f; // 2637 Hz
        calyth.run (Sound (4410));
        const auto out = calyth.run (Sound (44100));
        EXPECT_LT (out.peak(), 1.1f);
        EXPECT_LT (toneLevel (out.left, 0.0, 44100.0), 0.001);

        // The ninth and tenth harmonic lie above half the rate and would come back here.
        for (const auto alias : { 44100.0 - 9 * 2637.02, 44100.0 - 10 * 2637.02 })
            EXPECT_LT (toneLevel (out.left, alias, 44100.0), 0.001) << alias;
    }
}
} // namespace
