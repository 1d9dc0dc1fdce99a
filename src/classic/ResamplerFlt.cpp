/*
 * Plays one cycle in a loop at a given pitch, reading the mip level that suits it and
 * interpolating between samples. interpolate_block fills a buffer at twice the output rate and
 * lets a decimator halve it; when the level changes, the old reader fades out beneath the new one.
 * Positions and steps are fixed-point numbers with 32 fractional bits, in samples of the reader's
 * own level.
 */
#include "classic/ResamplerFlt.h"

#include <cmath>

namespace resamp_mip
{
namespace
{
constexpr int fadeLength = 64; // samples; also the longest piece that is read at once
} // namespace

// Keeps a pointer to the map, which must outlive this object.
ResamplerFlt::ResamplerFlt (const MipMapFlt& map)
    : cycle (&map)
    , kernels (&InterpPack::shared())
{
    decimator.set_coefs ({ 0.0457280986, 0.168088004, 0.332500994, 0.504486024, 0.663201988, 0.803780973, 0.93385601 });
}

void ResamplerFlt::Reader::tune (int to) noexcept
{
    // A pitch unit is 1/65536 octave. Each level halves the cycle and doubling halves the step:
    // 131072 at level 1, doubled, gives 2 - 1 - 1 = 0 octaves, one table sample a value.
    const auto octaves = to / 65536.0 - level - (isDoubled ? 1 : 0);
    step = static_cast<std::int64_t> (std::exp2 (octaves + 32.0));
}

void ResamplerFlt::retune (int newPitch) noexcept
{
    if (newPitch == pitch)
        return;
    pitch = newPitch;
    current.tune (pitch);
    fading.tune (pitch);
}

void ResamplerFlt::rewind_reader (float place) noexcept
{
    const auto wrapped = static_cast<double> (place - std::floor (place));
    for (auto* reader : { &current, &fading })
        reader->position = static_cast<std::int64_t> (wrapped * MipMapFlt::lengthOf (reader->level) * 0x1p32);
    decimator.clear_buffers();
}

void ResamplerFlt::interpolate_block (float* out, int count) noexcept
{
    while (count > 0)
    {
        const auto level = levelFor (pitch);
        const auto isDoubled = pitch >= 0;
        // A change waits until the last fade is over, as there are just two readers.
        if (fadeLeft == 0 && (level != current.level || isDoubled != current.isDoubled))
        {
            fading = current;
            const auto shift = level - current.level;
            // The same place in the cycle, in samples of the new level: one level up, the number
            // is half as large.
            current.position = shift >= 0 ? current.position >> shift : current.position << -shift;
            current.level = level;
            current.isDoubled = isDoubled;
            current.tune (pitch);
            fadeLeft = fadeLength;
        }

        // Zeroed because read adds to it, and because an undoubled reader leaves each second value
        // at 0.
        std::array<float, 2 * fadeLength> twice{};
        auto length = std::min (count, fadeLength);
        if (fadeLeft > 0)
        {
            length = std::min (length, fadeLeft);
            constexpr auto slope = 1.0f / fadeLength;
            const auto old = static_cast<float> (fadeLeft) * slope;
            read (current, twice.data(), length, 1.0f - old, slope);
            read (fading, twice.data(), length, old, -slope);
            fadeLeft -= length;
        }
        else
        {
            read (current, twice.data(), length, 1.0f, 0.0f);
        }

        for (std::size_t i = 0; i < static_cast<std::size_t> (length); ++i)
        {
            std::array branches{ twice[2 * i + 1], twice[2 * i] };
            decimator.process (branches);
            out[i] = branches[0] + branches[1];
        }
        out += length;
        count -= length;
    }
}

void ResamplerFlt::read (Reader& reader, float* twice, int count, float weight, float slope) const noexcept
{
    const auto* samples = cycle->level (reader.level);
    const auto end = static_cast<std::int64_t> (MipMapFlt::lengthOf (reader.level)) << 32;
    const auto run = [&] (const auto& kernel, int values, int stride)
    {
        for (int i = 0; i < values; ++i, twice += stride)
        {
            *twice += weight * kernel (samples + (reader.position >> 32), static_cast<std::uint32_t> (reader.position));
            weight += slope;
            reader.position += reader.step;
            if (reader.position >= end)
                reader.position -= end;
        }
    };

    if (reader.isDoubled)
    {
        weight *= 0.5f; // the two values of a sample are added up
        // Half for the weight and half again because there are twice as many values: 128 steps of
        // 1/256 add up to the weight's 0.5.
        slope *= 0.25f;
        run (kernels->doubled, 2 * count, 1);
    }
    else
    {
        run (kernels->normal, count, 2);
    }
}
} // namespace resamp_mip
