#pragma once

#include <cstdint>

/** Colours and sizes that all parts of the window share, so that they look like one. Colours are ARGB, lengths pixels
    of a window 1000 wide. What is drawn on these is thin and quiet; colour belongs to what sounds. */
namespace look
{
constexpr std::uint32_t ground = 0xff0b0d10; // behind the panels
constexpr std::uint32_t panel = 0xff12151a;  // holds what belongs together, without an outline
constexpr std::uint32_t field = 0xff161a20;  // on a panel: where one chooses, types or draws
constexpr std::uint32_t button = 0xff191d24; // a switch that is off
constexpr std::uint32_t line = 0xff262b33;   // edges and tracks
constexpr std::uint32_t text = 0xffaab2be;   // names
constexpr std::uint32_t hint = 0xb3aab2be;   // names of what could be chosen
constexpr std::uint32_t value = 0xffffffff;  // what is touched, and what it says

constexpr float panelCorner = 7.0f;
constexpr float fieldCorner = 5.0f;
constexpr float buttonCorner = 4.0f;

constexpr float textHeight = 13.1f;
constexpr float smallTextHeight = 11.5f;   // in grids
constexpr float smallestTextHeight = 9.0f; // pixels of the screen, however small the window
constexpr float smallestText = 10.0f;      // the same where one reads while the hand works: in the shape editor
constexpr float smallestClick = 12.0f;     // a side of what is clicked there
} // namespace look
