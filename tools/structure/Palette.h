#pragma once

#include "StructureTable.h"

/** The colours of the main view, all of which follow from one accent for each group of controls. ARGB. */
namespace palette
{
constexpr std::uint32_t opaque = 0xff000000;
constexpr std::uint32_t background = 0xff0b0d10;
constexpr std::uint32_t plate = 0xff12151a;
constexpr std::uint32_t line = 0xff262b33;
constexpr std::uint32_t body = 0xff1a1e25;
constexpr std::uint32_t cell = 0xff191d24;
constexpr std::uint32_t field = 0xff161a20; // behind a grid's cells
constexpr std::uint32_t caption = 0xffaab2be;
constexpr std::uint32_t value = 0xffffffff;
} // namespace palette

/** Sizes that the view draws by, so that what moves lies exactly on what doesn't. Pixels in a view 1000 wide. */
namespace look
{
constexpr float nameBelowKnob = 27.0f;

/** Of a cell's height. */
inline float cellCorner (const StructureTable::Node& node, const StructureTable& table)
{
    return 4.0f / (node.cellHeight() * table.height);
}

/** Height of the text in a cell, as a part of the cell's, so that it is the same in all grids. */
constexpr float cellText (float cellHeight) { return 11.5f / (0.95f * cellHeight); }
} // namespace look

/** SG_COLOR_ of a control. */
std::array<std::uint32_t, 13> controlColours (std::uint32_t accent, StructureTable::Kind);
