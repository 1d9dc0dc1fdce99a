#pragma once

#include "dsp/effects/Registry.h"
#include "tests/dsp/Allocations.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <gtest/gtest.h>
#include <numbers>
#include <utility>
#include <vector>
#include <xmmintrin.h>

namespace testing_dsp
{

/** Flushes denormal numbers to zero while it lives, as the processor does around every block. */
class FlushDenormals
{
public:
    FlushDenormals() { _mm_setcsr (before | 0x8040); }
    ~FlushDenormals() { _mm_setcsr (before); }

private:
    unsigned before = _mm_getcsr();
};

using Stereo = std::array<std::vector<float>, 2>;

/** A sample from its position and channel. */
using Signal = std::function<float (int, int)>;

inline Signal sine (double hz, double amplitude = 1, double rate = 44100)
{
    return [=] (int i, int)
    { return static_cast<float> (amplitude * std::sin (2 * std::numbers::pi * hz * i / rate)); };
}

/** White, the same at every call, different in both channels. */
inline Signal noise (float amplitude = 1)
{
    return [=] (int i, int channel)
    {
        auto x = static_cast<std::uint32_t> (2 * i + channel + 1) * 2654435761u;
        x = (x ^ (x >> 15)) * 2246822519u;
        x ^= x >> 13;
        return amplitude * (static_cast<float> (x) / 2147483648.0f - 1);
    };
}

inline Signal constant (float value)
{
    return [=] (int, int) { return value; };
}

/** On the given number of channels, starting with the left one. */
inline Signal impulse (int channels = 2)
{
    return [=] (int i, int c) { return i == 0 && c < channels ? 1.0f : 0.0f; };
}

/** Plays signals through one effect, slice by slice, as a slot does. */
class EffectRunner
{
public:
    explicit EffectRunner (int typeId, double rate = 44100)
        : desc (*afx::pi::findEffect (typeId))
        , effect (desc.create (desc))
    {
        latency = effect->reset (rate);
    }

    /** Takes effect with the next slice. */
    EffectRunner& set (int index, double value)
    {
        events.push_back ({ .index = index, .val = static_cast<float> (value) });
        return *this;
    }

    EffectRunner& setNatural (int index, double value)
    {
        return set (index, desc.params[static_cast<std::size_t> (index)].conv_nat_to_nrm (value));
    }

    EffectRunner& clear()
    {
        events.push_back ({ .type = afx::piapi::EventTs::Type::state, .clear = true });
        return *this;
    }

    Stereo run (const Signal& signal, int samples, int slice = afx::piapi::maxBlock)
    {
        Stereo in{ std::vector<float> (static_cast<std::size_t> (samples)),
                   std::vector<float> (static_cast<std::size_t> (samples)) };
        for (int c = 0; c < 2; ++c)
            for (int i = 0; i < samples; ++i)
                in[static_cast<std::size_t> (c)][static_cast<std::size_t> (i)] = signal (i, c);

        auto out = in;
        for (int i = 0; i < samples; i += slice)
        {
            const std::array<const float*, 2> src{ in[0].data() + i, in[1].data() + i };
            const std::array<float*, 2> dst{ out[0].data() + i, out[1].data() + i };
            const auto before = allocations();
            effect->process_block (
                { .dst_arr = dst, .src_arr = src, .nbr_spl = std::min (slice, samples - i), .evt_arr = events });
            EXPECT_EQ (allocations(), before) << "processing must not allocate";
            events.clear();
        }
        return out;
    }

    const afx::piapi::PluginDesc& desc;
    std::unique_ptr<afx::piapi::PluginInterface> effect;
    int latency = 0;

private:
    FlushDenormals flushDenormals;
    std::vector<afx::piapi::EventTs> events;
};

inline float peak (const std::vector<float>& samples, std::size_t from = 0)
{
    float peak = 0;
    for (auto i = from; i < samples.size(); ++i)
        peak = std::max (peak, std::abs (samples[i]));
    return peak;
}

/** RMS level of a part of a sound. */
inline double levelOf (const std::vector<float>& sound, std::size_t from, std::size_t length)
{
    double sum = 0;
    for (auto i = from; i < from + length; ++i)
        sum += sound[i] * sound[i];
    return std::sqrt (sum / static_cast<double> (length));
}

/** Level of a whole number of hertz within the last second of a sound at 44.1 kHz. */
inline double levelAt (const std::vector<float>& sound, double hz)
{
    constexpr int second = 44100;
    double re = 0, im = 0;
    for (auto i = sound.size() - second; i < sound.size(); ++i)
    {
        const double angle = 2 * std::numbers::pi * hz * static_cast<double> (i) / second;
        re += sound[i] * std::cos (angle);
        im += sound[i] * std::sin (angle);
    }
    return std::hypot (re, im) * 2 / second;
}

/** Gain at one frequency, negative when the output is inverted. Runs two seconds at 44.1 kHz. */
inline double gain (EffectRunner& effect, double hz, double amplitude = 0.001) // small enough to keep curves straight
{
    constexpr int second = 44100;
    const auto out = effect.run (sine (hz, amplitude), 2 * second)[0];
    double inPhase = 0, quadrature = 0;
    for (int i = second; i < 2 * second; ++i)
    {
        const double angle = 2 * std::numbers::pi * hz * i / second;
        inPhase += out[static_cast<std::size_t> (i)] * std::sin (angle);
        quadrature += out[static_cast<std::size_t> (i)] * std::cos (angle);
    }
    return std::copysign (std::hypot (inPhase, quadrature) * 2 / second / amplitude, inPhase);
}

} // namespace testing_dsp
