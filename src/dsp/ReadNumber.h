#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string_view>

/** Reads a decimal number at the start of a text, whatever the locale: 12, -.5, 2.5e3. Returns how many characters it
    takes; 0: there is none. std::from_chars does the same, but not every standard library has it for fractions. */
inline std::size_t readNumber (std::string_view text, double& number)
{
    std::size_t at = 0;
    const auto isDigit = [&] { return at < text.size() && text[at] >= '0' && text[at] <= '9'; };
    const auto isNegative = text.starts_with ('-');
    at += isNegative;

    constexpr std::uint64_t mostDigits = 100'000'000'000'000'000; // further ones make no difference
    std::uint64_t digits = 0;
    int exponent = 0;
    auto any = false;
    for (; isDigit(); ++at, any = true)
        if (digits < mostDigits)
            digits = 10 * digits + static_cast<std::uint64_t> (text[at] - '0');
        else
            ++exponent;
    if (at < text.size() && text[at] == '.')
    {
        ++at;
        for (; isDigit(); ++at, any = true)
            if (digits < mostDigits)
            {
                digits = 10 * digits + static_cast<std::uint64_t> (text[at] - '0');
                --exponent;
            }
    }
    if (! any)
        return 0;

    if (at < text.size() && (text[at] == 'e' || text[at] == 'E'))
    {
        const auto end = at++;
        const auto shrinks = at < text.size() && text[at] == '-';
        at += at < text.size() && (text[at] == '-' || text[at] == '+');
        if (isDigit())
        {
            auto power = 0;
            for (; isDigit(); ++at)
                power = std::min (1000, 10 * power + (text[at] - '0'));
            exponent += shrinks ? -power : power;
        }
        else
        {
            at = end; // the letter belongs to what follows
        }
    }
    const auto value = static_cast<double> (digits);
    number = exponent < 0 ? value / std::pow (10.0, -exponent) : value * std::pow (10.0, exponent);
    if (isNegative)
        number = -number;
    return at;
}
