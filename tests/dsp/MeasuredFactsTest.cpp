#include "tests/dsp/EffectRunner.h"

#include <gtest/gtest.h>

using namespace testing_dsp;

namespace
{

enum class Measure
{
    answer,   // the left output so many samples after an impulse
    response, // decibels at a frequency, for a quiet sine
    shifted   // decibels at a frequency, for a sine of 1 kHz
};

struct Fact
{
    const char* effect;
    int typeId;
    Measure measure;
    double at, expected, tolerance;
    std::pair<int, double> setting = { -1, 0 }; // a parameter and its natural value; all others are as in a new effect
};

/** What the effects did on the bench at 44.1 kHz. */
constexpr Fact facts[]{
    { "stereo delay", 62, Measure::answer, 0, 1, 0.0005, { 2, 0.25 } },
    { "stereo delay", 62, Measure::answer, 11025, 0.470, 0.0005, { 2, 0.25 } },
    { "stereo delay", 62, Measure::answer, 22050, 0.221, 0.0005, { 2, 0.25 } },
    { "comb reverb", 72, Measure::answer, 0, 0.75, 1e-6 },
    { "comb reverb", 72, Measure::answer, 1116, 0.016875, 1e-6 },
    { "speaker emulator", 83, Measure::response, 100, -1.1, 0.05 },
    { "speaker emulator", 83, Measure::response, 1000, 3.0, 0.05 },
    { "speaker emulator", 83, Measure::response, 3000, 8.5, 0.05 },
    { "speaker emulator", 83, Measure::response, 10000, -31.8, 0.05 },
    { "wah", 86, Measure::response, 678.8, 19.4, 0.05 },
    { "diode clipper at unity gain", 63, Measure::response, 1000, 0, 0.1, { 0, 1 } },
    { "diode clipper at a gain of 4", 63, Measure::response, 1000, 12.04, 0.1, { 0, 4 } },
    { "squeezer without resonance", 84, Measure::response, 20, 0, 0.1, { 1, 0 } },
    { "hyper comb at its note", 75, Measure::response, 130.81, 17.37, 0.1 },
    { "hyper comb between its harmonics", 75, Measure::response, 196.22, -14.2, 0.1 },
    { "frequency shifter by 300 Hz", 73, Measure::shifted, 1300, 0, 0.02, { 0, 300 } },
    { "pitch shifter an octave up", 81, Measure::shifted, 2000, 0, 1, { 0, 1 } },
};

TEST (Effects, KeepTheirMeasuredFacts)
{
    constexpr int second = 44100;
    for (const auto& [name, typeId, measure, at, expected, tolerance, setting] : facts)
    {
        EffectRunner effect (typeId);
        if (setting.first >= 0)
            effect.setNatural (setting.first, setting.second);

        double result = 0;
        if (measure == Measure::answer)
            result = effect.run (impulse(), second)[0][static_cast<std::size_t> (at)];
        else if (measure == Measure::response)
            result = 20 * std::log10 (std::abs (gain (effect, at)));
        else
            result = 20 * std::log10 (levelAt (effect.run (sine (1000), 2 * second)[0], at));
        EXPECT_NEAR (result, expected, tolerance) << name << " at " << at;
    }
}

} // namespace
