#pragma once

#include <algorithm>
#include <array>
#include <string_view>

/** A UTF-8 text of at most size - 1 bytes that lives in its owner, so that copying it never allocates.
    What is too long is cut between two characters. */
template <std::size_t size>
class FixedText
{
public:
    FixedText() = default;
    FixedText (std::string_view text) noexcept { *this = text; }

    FixedText& operator= (std::string_view text) noexcept
    {
        auto length = std::min ({ text.size(), size - 1, text.find ('\0') });
        while (length > 0 && length < text.size() && isContinuation (text[length]))
            --length;

        std::array<char, size> fresh{};
        std::copy_n (text.data(), length, fresh.data());
        bytes = fresh;
        return *this;
    }

    std::string_view view() const noexcept { return { bytes.data() }; }
    operator std::string_view() const noexcept { return view(); }
    const char* c_str() const noexcept { return bytes.data(); }

    bool operator== (const FixedText&) const = default;

    bool empty() const noexcept { return bytes[0] == '\0'; }
    bool contains (std::string_view part) const noexcept { return view().find (part) != std::string_view::npos; }

private:
    static bool isContinuation (char c) noexcept { return (static_cast<unsigned char> (c) & 0xc0) == 0x80; }

    std::array<char, size> bytes{};
};
