#pragma once

#include <algorithm>
#include <array>
#include <string_view>

/** The grid of shapes: every cell is a number, and the composer makes a shape of it.

    A cell's number is hive * 1075 + index. A hive has 25 rows of 43 hexagons. Plain functions, for every thread. */
namespace grid
{
constexpr int rows = 25, columns = 43;
constexpr int cellsPerHive = rows * columns;
constexpr int hives = 1997659;
constexpr int cells = hives * cellsPerHive; // just under 2^31
constexpr int styleRows = 3;                // of one category, except that the last one has a row more

constexpr int indexOf (int cell) noexcept { return cell % cellsPerHive; }

/** The first cell of the hive. Chosen as a variation or as a morph it means that there is none. */
constexpr int hiveBase (int cell) noexcept { return cell / cellsPerHive * cellsPerHive; }

/** The first cell of the hive that lies so many hives further, round the end of the grid. */
constexpr int hiveBaseAfter (int cell, long long hiveSteps) noexcept
{
    const auto hive = (cell / cellsPerHive + hiveSteps % hives) % hives;
    return static_cast<int> ((hive + hives) % hives) * cellsPerHive;
}

/** A stored or typed number as a cell. */
constexpr int wrapped (long long number) noexcept
{
    return static_cast<int> ((number < 0 ? -(number % cells) : number) % cells);
}

/** What the styles of a row have in common. */
constexpr std::array<std::string_view, 8> categoryNames{
    "DIVERSE",   "STAIR SHAPES", "MEDIUM SMOOTH", "SIMPLE SMOOTH",
    "IRREGULAR", "EXPERIMENTAL", "RYTHMICAL",     "CLASSIC GATED"
};

constexpr int categoryOf (int cell) noexcept
{
    return std::clamp (indexOf (cell) / (styleRows * columns), 0, static_cast<int> (categoryNames.size()) - 1);
}

/** What a shape of the grid remembers, as places in its `eS`. */
namespace field
{
constexpr int style = 0, variation = 1, morph = 2; // cells; on level L the cell at min (L, 2) is chosen
constexpr int repeats = 4;                         // 0 to 2: how often the curve is cut to its first half
constexpr int tempo = 14, rateClass = 15;          // when the grid was opened: whole bpm, and 1 to 25
constexpr int shownIndex = 16;                     // within its hive, lit in the panel
constexpr int lastAction = 17, lastIndex = 18;     // see Action; the cell just picked or left
constexpr int madeByGrid = 20;                     // 1 while the grid shapes it
constexpr int level = 21;                          // 0 to 3: style, variation, morph, all chosen
} // namespace field

/** The values of field::lastAction, which choose the transition that the views show. */
namespace action
{
constexpr int none = 0, opened = 1;
constexpr int pickedStyle = 2, pickedVariation = 3, pickedMorph = 4;
constexpr int backFromMorph = 5, backFromVariation = 6, backFromStyle = 7;
constexpr int hiveUp = 8, hiveDown = 9;
} // namespace action
} // namespace grid
