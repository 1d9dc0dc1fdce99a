#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace afx::pi::param
{

/** How a natural value reads as text. Never depends on the locale of the process. Any thread. */
class HelperDispNum
{
public:
    enum class Preset
    {
        value,
        percent,      // x 100
        milli,        // x 1000
        micro,        // x 1,000,000
        decibels,     // of a linear gain
        log2Decibels, // of a gain given in octaves of amplitude
        integer,      // rounded
        oneBased,     // rounded, counted from 1
        noteName,     // of a note number
        semitones,    // of a frequency ratio
        cents,        // of a frequency ratio
        noteOfHz,     // the note of a frequency
        fraction,     // 3/4, 1 1/2
        ratio,        // 4:1, 1:4
        inverseRatio  // 1:4, 4:1
    };

    /** The format is a printf one with a single %f, such as "%+5.1f". */
    constexpr HelperDispNum (std::string_view formatToUse = "%f", Preset preset = Preset::value);

    /** Shows the value times `scaleToUse`. */
    constexpr HelperDispNum (std::string_view formatToUse, double scaleToUse)
        : format (formatToUse)
        , scale (scaleToUse)
    {
    }

    std::string conv_to_str (double value, int max_len) const;

    /** Reads back what conv_to_str writes, and looser forms of it. */
    std::optional<double> conv_from_str (std::string_view text) const;

private:
    enum class Type
    {
        plain,
        integer,
        noteName,
        fraction,
        ratio,
        inverseRatio
    };

    std::string_view format;
    double scale = 1;
    double offset = 0; // added after the scale
    Type type = Type::plain;
    bool log = false; // scale and offset apply to the natural logarithm
};

constexpr HelperDispNum::HelperDispNum (std::string_view formatToUse, Preset preset)
    : format (formatToUse)
{
    constexpr double semitonesPerNeper = 17.312340490667562; // 12 / ln 2

    switch (preset)
    {
        case Preset::value: break;
        case Preset::percent: scale = 100; break;
        case Preset::milli: scale = 1000; break;
        case Preset::micro: scale = 1000000; break;
        case Preset::decibels:
            scale = 8.685889638065035;
            log = true;
            break;                                                   // 20 / ln 10
        case Preset::log2Decibels: scale = 6.020599913279624; break; // 20 log10 2
        case Preset::integer: type = Type::integer; break;
        case Preset::oneBased:
            type = Type::integer;
            offset = 1;
            break;
        case Preset::noteName: type = Type::noteName; break;
        case Preset::semitones:
            scale = semitonesPerNeper;
            log = true;
            break;
        case Preset::cents:
            scale = 100 * semitonesPerNeper;
            log = true;
            break;
        case Preset::noteOfHz:
            type = Type::noteName;
            scale = semitonesPerNeper;
            offset = -36.37631656229591; // 69 - 12 log2 440: 440 Hz is note 69
            log = true;
            break;
        case Preset::fraction: type = Type::fraction; break;
        case Preset::ratio: type = Type::ratio; break;
        case Preset::inverseRatio: type = Type::inverseRatio; break;
    }
}

} // namespace afx::pi::param
