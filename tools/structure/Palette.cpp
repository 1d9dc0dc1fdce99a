#include "Palette.h"

#include "editor/widgets/Look.h"

std::array<std::uint32_t, 13> controlColours (std::uint32_t accent, StructureTable::Kind kind)
{
    const auto withAlpha = [=] (std::uint32_t alpha) { return (alpha << 24) | (accent & 0xffffff); };
    const auto isShape = kind == StructureTable::Kind::shape;
    const auto dimmed = [=] (std::uint32_t part) // so that what moves and what is written stand out above it
    {
        return ((accent >> 16 & 0xff) * part / 100 << 16) | ((accent >> 8 & 0xff) * part / 100 << 8)
               | (accent & 0xff) * part / 100;
    };

    constexpr std::uint32_t opaque = 0xff000000;
    std::array<std::uint32_t, 13> colours{};
    colours[0] = look::panel;                                                     // behind a knob's value
    colours[1] = opaque | dimmed (kind == StructureTable::Kind::grid ? 72 : 100); // lit cell
    colours[3] = opaque | dimmed (29);                                            // fill under a shape
    colours[4] = isShape ? withAlpha (0xff) : look::value;                        // curve, pointer
    colours[5] = withAlpha (0xff);                                                // bar of the present value
    colours[6] = isShape ? look::value : withAlpha (0xff);                        // play cursor, knob arc
    colours[7] = look::text;
    colours[8] = look::value; // value text, curve editor's grid
    colours[9] = withAlpha (0xff);
    colours[10] = withAlpha (0xff);
    colours[12] = withAlpha (0x60);
    return colours;
}
