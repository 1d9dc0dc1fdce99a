#pragma once

#include <string_view>

/** The digits of base-62 numbers, lower-case letters first: the digit of value 0 is the letter a. A character's value
    is its position here, and a character that is not found has none. */
inline constexpr std::string_view charset_base62 = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789";

static_assert (charset_base62.size() == 62);
