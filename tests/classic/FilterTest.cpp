#include "EffectRunner.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace
{
constexpr int filterType = 1;
constexpr float lastChoice = 14.0f;
constexpr float plainResonance = 0.00118906f; // a Q of 1

Sound makeTone (double frequency, double rate, int length = 44100)
{
    return Sound (length, [=] (int i)
                  { return static_cast<float> (0.5 * std::sin (2.0 * std::numbers::pi * frequency / rate * i)); });
}

/** How much of a tone the filter lets through, once it has settled. */
double gainAt (EffectRunner& filter, double frequency)
{
    return static_cast<double> (filter.run (makeTone (frequency, filter.context.sampleRate)).peak (22050)) / 0.5;
}

TEST (Filter, PassesWhatItsTypeSays)
{
    struct Case
    {
        float type;
        double low, middle, high; // gains a decade under, at and over the cutoff
    };
    for (const auto rate : { 44100.0, 192000.0 })
        for (const auto& [type, low, middle, high] :
             { Case{ 0.0f, 1.0, 1.0, 0.01 }, { 1.0f, 0.1, 1.0, 0.1 }, { 2.0f, 0.01, 1.0, 1.0 } })
        {
            EffectRunner filter (filterType, rate);
            filter["Type"] = type / lastChoice;
            filter["Cutoff"] = 0.5f; // 640 Hz
            filter["Reso"] = plainResonance;
            EXPECT_NEAR (gainAt (filter, 64.0), low, 0.02) << type;
            EXPECT_NEAR (gainAt (filter, 640.0), middle, 0.02) << type;
            EXPECT_NEAR (gainAt (filter, 6400.0), high, 0.02) << type;
        }
}

TEST (Filter, MovesItsCutoffByTransposition)
{
    EffectRunner filter (filterType);
    filter["Cutoff"] = 0.5f;
    filter["Reso"] = plainResonance;
    filter["TRANSP"] = 0.0f; // 20 Hz
    EXPECT_LT (gainAt (filter, 640.0), 0.002);
    filter["TRANSP"] = 1.0f; // fully open
    EXPECT_NEAR (gainAt (filter, 640.0), 1.0, 0.01);
}

TEST (Filter, SweepsTheSameInSlicesOfAnyLength)
{
    const auto sweep = [] (float type, int slice)
    {
        EffectRunner filter (filterType);
        filter["Type"] = type / lastChoice;
        filter["Reso"] = 0.5f;
        filter.settle();
        filter.move ("Cutoff", [] (int i) { return 0.5f + 0.3f * std::sin (0.01f * static_cast<float> (i)); });
        return filter.run (Sound (6000, noise), slice);
    };
    struct Case
    {
        float type;
        int slice;
    };
    // The ladder and the vowels glide over 16 samples of the song. A slice that ends in between is hardly heard.
    for (const auto& [type, slice] : { Case{ 0.0f, 1 }, { 0.0f, 37 }, { 3.0f, 16 }, { 3.0f, 32 }, { 13.0f, 32 } })
        EXPECT_EQ (sweep (type, slice), sweep (type, sliceSamples)) << type << " in slices of " << slice;
}

TEST (Filter, StaysStableAtTheTopOfALowRate)
{
    EffectRunner filter (filterType, 22050.0);
    filter["Cutoff"] = 1.0f;
    filter["Reso"] = 1.0f;
    EXPECT_NEAR (gainAt (filter, 640.0), 1.0, 0.02);
}

TEST (Filter, ChangesTypesWithoutAClick)
{
    EffectRunner filter (filterType);
    filter["Cutoff"] = 0.7f;
    filter["Reso"] = plainResonance;
    const auto tone = makeTone (100.0, 44100.0, 64 * 200);

    for (int from = 0; from <= 14; ++from)
        for (int to = 0; to <= 14; ++to)
        {
            std::vector<float> out;
            for (const auto type : { from, to })
            {
                filter["Type"] = static_cast<float> (type) / lastChoice;
                const auto part = filter.run (tone).left;
                out.insert (out.end(), part.begin(), part.end());
            }
            auto largest = 0.0f;
            for (std::size_t i = tone.left.size() - 200; i < tone.left.size() + 400; ++i)
                largest = std::max (largest, std::abs (out[i] - out[i - 1]));
            EXPECT_LT (largest, 0.1f) << from << " to " << to;
        }
}

TEST (Filter, KeepsTheTrebleOfAMix)
{
    for (const auto type : { 7.0f, 8.0f, 9.0f, 10.0f }) // the ladder's that let treble through
    {
        EffectRunner filter (filterType);
        filter["Type"] = type / lastChoice;
        filter["Cutoff"] = 0.3f;
        filter["Reso"] = 0.0f;
        filter["Dry/Wet"] = 0.5f;
        for (const auto hz : { 2000.0, 5500.0 })
            EXPECT_GT (gainAt (filter, hz), 1.8) << type << " at " << hz;
    }
}

TEST (Filter, TakesItsDistortionInAndOutWithoutAClick)
{
    EffectRunner filter (filterType);
    filter["Cutoff"] = 0.5f;
    filter["Reso"] = plainResonance;
    filter["APF GN"] = 0.1f;
    filter["APF SR."] = 1.0f;

    constexpr int length = 997; // each part begins elsewhere in the wave
    const auto tone = makeTone (100.0, 44100.0);
    int start = 0;
    auto last = 0.0f;
    const auto largestStep = [&] (float mix, float first)
    {
        filter["APF DW"] = mix;
        filter["APF PRE"] = first;
        auto largest = 0.0f;
        const Sound part (length, [&] (int i) { return tone.left[static_cast<std::size_t> (start + i)]; });
        for (const auto sample : filter.run (part).left)
            largest = std::max (largest, std::abs (std::exchange (last, sample) - sample));
        start += length;
        return largest;
    };
    for (int round = 0; round < 10; ++round)
    {
        EXPECT_LT (largestStep (0.0f, 0.0f), 0.01f); // the tone alone has 0.007
        EXPECT_LT (largestStep (1.0f, 0.0f), 0.04f);
        EXPECT_LT (largestStep (1.0f, 1.0f), 0.04f); // before the filter
        EXPECT_LT (largestStep (1.0f, 0.0f), 0.04f); // and back
    }
}

TEST (Filter, DistortsOnlyWhenAsked)
{
    EffectRunner plain (filterType), mixedOut (filterType), distorted (filterType);
    mixedOut["APF GN"] = 1.0f;
    distorted["APF GN"] = 1.0f;
    distorted["APF SR."] = 1.0f;
    distorted["APF DW"] = 1.0f;
    const auto tone = makeTone (440.0, 44100.0, 8192);
    const auto clean = plain.run (tone);
    EXPECT_EQ (clean, mixedOut.run (tone));
    EXPECT_NE (clean, distorted.run (tone));
}
} // namespace
