/*
 * Counts and cuts UTF-8 text by code points: each byte that isn't a continuation byte (10xxxxxx)
 * counts as the start of one.
 */
#pragma once

#include <string_view>

namespace core
{

constexpr bool startsCharacter (char c) { return (static_cast<unsigned char> (c) & 0xC0) != 0x80; }

/** Number of characters. */
constexpr int utf8Length (std::string_view text)
{
    int length = 0;
    for (char c : text)
        length += startsCharacter (c);
    return length;
}

/** The first `maxLength` characters. */
constexpr std::string_view utf8Prefix (std::string_view text, int maxLength)
{
    int length = 0;
    // Cuts only where one character too many starts, so the last one kept has all its bytes; a
    // shorter text comes back whole.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (startsCharacter (text[i]) && ++length > maxLength)
            return text.substr (0, i);
    return text;
}

} // namespace core
