/*
 * Turns parameter values into display text and typed text back into values. On the way out a value
 * passes an optional logarithm, then scale and offset, and is printed as its type asks. On the way
 * in the matching reader finds a number, and the same steps are undone in reverse order. The
 * readers share `takeNumber`, which eats the text from the front, so that they can parse one
 * number after another. Text without a usable number gives an empty optional.
 */
#include "dsp/afx/pi/param/HelperDispNum.h"

#include "dsp/ReadNumber.h"
#include "dsp/core/Utf8.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

namespace afx::pi::param
{
namespace
{

constexpr auto infinity = "\u221E";
// The index is the number of semitones above C. Each sharp must follow its natural, as `readNote`
// searches from the end.
constexpr std::array<std::string_view, 12> noteNames{ "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B" };

/** Prints like printf in the C locale: flags "+", " ", "-" and "0", width and precision of one %f. */
std::string print (std::string_view format, double value)
{
    constexpr double displayNoise = 1e-9; // rounding errors of the maps must not show as "-0.0"
    if (std::abs (value) < displayNoise)
        value = 0;

    // The format needs a '%' and an 'f' after it. "%+6.1f" splits into the flag "+", width 6 and
    // precision 1, so that 2.5 prints as "+2.5" behind two blanks.
    const auto start = std::min (format.find ('%'), format.size() - 1) + 1;
    const auto spec = format.substr (start, format.find ('f', start) - start);
    const auto widthStart = std::min (spec.find_first_not_of ("+ -0"), spec.size());
    const auto flags = spec.substr (0, widthStart);
    std::size_t width = 0;
    int precision = 6;
    // Without digits `width` stays 0 and `rest` points at the dot, if there is one. A missing
    // precision stays at 6, as with printf.
    const auto* rest = std::from_chars (spec.data() + widthStart, spec.data() + spec.size(), width).ptr;
    if (rest != spec.data() + spec.size() && *rest == '.')
        std::from_chars (rest + 1, spec.data() + spec.size(), precision);

    std::array<char, 400> digits; // the largest double has 309 before the point
    // Prints the magnitude only; the sign is added below, since zeros have to go between it and
    // the digits.
    const auto end = std::to_chars (digits.data(), digits.data() + digits.size(), std::abs (value),
                                    std::chars_format::fixed, precision);
    std::string number (digits.data(), end.ptr);

    std::string sign;
    if (std::signbit (value))
        sign = "-";
    else if (flags.find ('+') != std::string_view::npos)
        sign = "+";
    else if (flags.find (' ') != std::string_view::npos)
        sign = " ";

    const std::size_t length = sign.size() + number.size();
    // The comparison comes first because the unsigned difference would wrap around for a number
    // wider than its field.
    const std::string padding (width > length ? width - length : 0, ' ');
    if (flags.find ('-') != std::string_view::npos)
        number = sign + number + padding;
    else if (flags.find ('0') != std::string_view::npos)
        number = sign + std::string (padding.size(), '0') + number;
    else
        number = padding + sign + number;
    return std::string (format.substr (0, start - 1)) + number + std::string (format.substr (start + spec.size() + 1));
}

std::string printNote (double noteNumber)
{
    // Rounds to the nearest note, so the cents lie between -50 and 50: 69.25 prints as " A5+25".
    const auto note = std::lrint (noteNumber);
    const auto cents = std::lrint ((noteNumber - static_cast<double> (note)) * 100);
    // Division truncates towards zero, so negative notes are shifted to round down: -1 gives
    // octave -1 and index 11, a B.
    const auto octave = (note >= 0 ? note : note - 11) / 12;
    const auto name = noteNames[static_cast<std::size_t> (note - 12 * octave)];

    auto text = std::string (2 - name.size(), ' ') + std::string (name) + std::to_string (octave);
    if (cents != 0)
        text += print ("%+03.0f", static_cast<double> (cents));
    return text;
}

struct Fraction
{
    int num, den;
};

/** The nearest fraction of a value from 0 to 1 that can be written in `length` characters. */
Fraction findFraction (double x, int length)
{
    constexpr std::array denominators{ 2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 14, 16, 20, 24, 32, 48, 64, 96, 128, 192, 256 };
    constexpr int longNumerator = 8, firstFineDenominator = 16;

    const auto limit = [] (int digits) { return static_cast<int> (std::pow (10, std::clamp (digits, 1, 4))); };
    // Half of the characters go to the numerator, the rest to the denominator, with one to four
    // digits each.
    const int numLimit = limit (length / 2);
    const int denLimit = limit (length - length / 2);

    double bestError = 1;
    Fraction best{ 0, 1 };
    for (int den : denominators)
    {
        const int num = static_cast<int> (std::lrint (den * x));
        // A numerator that is a digit shorter leaves its place to the denominator: with a length
        // of 4, 3/128 fits as well.
        const bool fits = (den < denLimit && num < numLimit) || (10 * num < numLimit && den < 10 * denLimit);
        if (! fits)
            break;

        const double error = std::abs (x - static_cast<double> (num) / den);
        // On a tie the smaller denominator stays, so 0.5 is 1/2 and never 2/4.
        if (error >= bestError)
            continue;
        // Prefers a simple fraction to an exact one with a long numerator: given enough room,
        // 0.6875 ends as 7/10, not as 11/16.
        if (numLimit > 10 && den >= firstFineDenominator && num > longNumerator)
            break;
        bestError = error;
        best = { num, den };
    }
    return best;
}

std::string printFraction (double value, int maxLength)
{
    const double size = std::abs (value);
    auto whole = static_cast<long> (std::min (std::floor (size), 1e9));
    // One character is set aside for the slash, and the digits of the whole part are taken off
    // too.
    const auto room = [&]
    { return maxLength - 1 - (whole > 0 ? static_cast<int> (std::to_string (whole).size()) : 0); };

    auto [num, den] = findFraction (size - static_cast<double> (whole), room());
    // The nearest fraction may be a full one: 1.999 finds 2/2, which is carried over to give "2".
    if (num >= den)
    {
        ++whole;
        num = 0;
    }

    std::string text = value < 0 ? "-" : "";
    if (num == 0 || whole > 0)
        text += std::to_string (whole);
    if (num > 0)
        text += (whole > 0 ? " " : "") + std::to_string (num) + "/" + std::to_string (den);
    return text;
}

bool showsInfinity (std::string_view text)
{
    return text.find (infinity) != std::string_view::npos || text.find ("oo") != std::string_view::npos;
}

/** Takes a number, and the blanks before it, off the start of the text. */
std::optional<double> takeNumber (std::string_view& text)
{
    text.remove_prefix (std::min (text.size(), text.find_first_not_of (" \t")));
    // Steps over a single plus, but "+-5" must not pass as -5.
    const bool plus = text.starts_with ('+') && ! text.starts_with ("+-");
    double number = 0;
    const auto length = readNumber (text.substr (plus), number);
    if (length == 0 || ! std::isfinite (number))
        return {};
    // What follows the number stays in the text for the next call.
    text.remove_prefix (plus + length);
    return number;
}

std::optional<double> readNote (std::string_view text)
{
    for (auto i = noteNames.size(); i-- > 0;) // backwards, so that a sharp is found before its natural
    {
        const auto at = text.find (noteNames[i]);
        if (at == std::string_view::npos)
            continue;
        text.remove_prefix (at + noteNames[i].size());
        const auto octave = takeNumber (text);
        if (! octave)
            return {};
        // "A5+25" gives 60 + 9 + 0.25 = 69.25. Cents may be missing, the octave may not.
        return 12 * *octave + static_cast<double> (i) + takeNumber (text).value_or (0) / 100;
    }
    return {};
}

/** "3/4", "1 1/2" or "2". */
std::optional<double> readFraction (std::string_view text)
{
    std::array<double, 3> numbers{};
    std::size_t count = 0;
    for (; count < numbers.size(); ++count)
    {
        const auto number = takeNumber (text);
        if (! number)
            break;
        numbers[count] = *number;
        // Blanks and slashes separate alike, so only the count tells what the numbers mean: two
        // are a fraction, three a whole number and a fraction.
        text.remove_prefix (std::min (text.size(), text.find_first_not_of ("/ ")));
    }

    constexpr double smallestDivisor = 1e-9;
    // The last of several numbers is the divisor.
    if (count == 0 || (count > 1 && std::abs (numbers[count - 1]) <= smallestDivisor))
        return {};
    if (count == 1)
        return numbers[0];
    return count == 2 ? numbers[0] / numbers[1] : numbers[0] + numbers[1] / numbers[2];
}

/** "4:1", where a side may be infinite or missing. */
std::optional<double> readRatio (std::string_view text, bool inverse)
{
    if (text.empty())
        return {};

    std::array<double, 2> sides{ 1, 1 };
    const auto colon = text.find (':');
    const std::array parts{ text.substr (0, colon),
                            colon == std::string_view::npos ? std::string_view ("1") : text.substr (colon + 1) };
    for (std::size_t i = 0; i < 2; ++i)
    {
        if (showsInfinity (parts[i]))
        {
            // An infinite side is expressed by a 0 on the other one, which the check below
            // protects from being overwritten: "1:∞" becomes 0 to 1.
            sides[1 - i] = 0;
            continue;
        }
        auto part = parts[i];
        const auto number = takeNumber (part);
        if (! number)
            return {};
        if (sides[i] != 0)
            sides[i] = *number;
    }

    const auto [dividend, divisor] = inverse ? std::array{ sides[1], sides[0] } : sides;
    // An infinite result has no value: "∞:1" is refused as a plain ratio but gives 0 as an inverse
    // one.
    return divisor != 0 ? std::optional (dividend / divisor) : std::nullopt;
}

} // namespace

std::string HelperDispNum::conv_to_str (double value, int max_len) const
{
    const auto text = [&]() -> std::string
    {
        // The logarithm of 0 is minus infinity, and a negative scale turns it around.
        if (log && value == 0)
            return (scale < 0 ? "+" : "-") + std::string (infinity);

        const double shown = (log ? std::log (value) : value) * scale + offset;
        switch (type)
        {
            case Type::plain: return print (format, shown);
            // Halves go up: 2.5 shows as 3, -2.5 as -2.
            case Type::integer: return print (format, std::floor (shown + 0.5));
            case Type::noteName: return printNote (shown);
            case Type::fraction: return printFraction (shown, max_len);
            case Type::ratio:
            case Type::inverseRatio: break;
        }

        if (shown == 0)
            return type == Type::ratio ? "0" : infinity;
        // The printed side is at least 1 before rounding: 0.25 shows as 1:4, or as 4:1 for the
        // inverse type, with "%.0f" as format.
        const double ratio = std::abs (shown);
        const auto number = print (format, ratio < 1 ? 1 / ratio : ratio);
        return (ratio < 1) == (type == Type::ratio) ? "1:" + number : number + ":1";
    }();
    return std::string (core::utf8Prefix (text, max_len));
}

std::optional<double> HelperDispNum::conv_from_str (std::string_view text) const
{
    // Either sign of infinity means 0 here, the one value that has no finite logarithm to type in.
    if (log && showsInfinity (text))
        return 0;

    const auto number = [&]() -> std::optional<double>
    {
        switch (type)
        {
            case Type::plain:
            case Type::integer: return takeNumber (text);
            case Type::noteName: return readNote (text);
            case Type::fraction: return readFraction (text);
            case Type::ratio: return readRatio (text, false);
            case Type::inverseRatio: return readRatio (text, true);
        }
        return {};
    }();
    if (! number)
        return {};

    // Needs a scale other than 0.
    const double value = (*number - offset) / scale;
    return log ? std::exp (value) : value;
}

} // namespace afx::pi::param
