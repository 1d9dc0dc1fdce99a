#pragma once

#include <juce_core/juce_core.h>

#include <limits>

/** The random numbers that the grid composer makes shapes of. The same start gives the same numbers, and so the same
    shape: which draws are made, and in which order, must never change. A plain value. */
class GridRandom
{
public:
    /** One number drawn, to be read in whichever way is asked for later. */
    struct Draw
    {
        juce::uint32 bits = 0;

        int below (int limit) const noexcept
        {
            return static_cast<int> ((bits * static_cast<juce::uint64> (limit)) >> 32);
        }

        float unit() const noexcept
        {
            constexpr float range = 4294967296.0f;
            constexpr float justBelowOne = 1.0f - std::numeric_limits<float>::epsilon();
            return std::min (static_cast<float> (bits) / range, justBelowOne);
        }

        bool coin() const noexcept { return (bits & 0x40000000u) != 0; }
    };

    GridRandom() = default;
    explicit GridRandom (juce::int64 start) { restart (start); }

    /** Neighbouring starts give numbers that differ from the first one on. */
    void restart (juce::int64 start)
    {
        constexpr int warmUp = 17;
        random.setSeed (start);

        for (int i = 0; i < warmUp; ++i)
            random.nextInt();
    }

    Draw draw() noexcept { return { static_cast<juce::uint32> (random.nextInt()) }; }
    int below (int limit) noexcept { return draw().below (limit); }
    float unit() noexcept { return draw().unit(); }
    bool coin() noexcept { return draw().coin(); }

private:
    juce::Random random{ 0 };
};
