#pragma once

#include <juce_graphics/juce_graphics.h>

#include <array>

/** The colour of a node that has none of its own, by its SG_COLOR_DEFAULT. Any thread. */
constexpr std::uint32_t _get_Level_Color (int index)
{
    constexpr std::array<std::uint32_t, 20> colours{ 0xffa87373, 0xffa89a73, 0xff73a888, 0xff7388a8, 0xff9e73a8,
                                                     0xffa87973, 0xff7da873, 0xff73a8a8, 0xff7d73a8, 0xffa87393,
                                                     0xff823e3e, 0xff75823e, 0xff3e8259, 0xff3e5982, 0xff753e82,
                                                     0xff82673e, 0xff4b823e, 0xff3e8282, 0xff4b3e82, 0xff823e67 };
    return index >= 0 && index < static_cast<int> (colours.size()) ? colours[static_cast<size_t> (index)] : 0xff8d8d8d;
}
