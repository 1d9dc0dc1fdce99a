/*
 * Derives the thirteen colours of a control from one accent and a few fixed colours of the look;
 * the control's kind decides how strong its cells are and which part carries the accent.
 */
#include "Palette.h"

#include "editor/widgets/Look.h"
#include "tables/ControlSettings.h"

std::array<std::uint32_t, 13> controlColours (std::uint32_t accent, StructureTable::Kind kind)
{
    const auto withAlpha = [=] (std::uint32_t alpha) { return (alpha << 24) | (accent & 0xffffff); };
    const auto isShape = kind == StructureTable::Kind::shape;
    // Scales each channel by itself, in whole numbers: 200 at 72 percent gives 144. The alpha
    // stays 0 until a caller adds it.
    const auto dimmed = [=] (std::uint32_t part) // so that what moves and what is written stand out above it
    {
        return ((accent >> 16 & 0xff) * part / 100 << 16) | ((accent >> 8 & 0xff) * part / 100 << 8)
               | (accent & 0xff) * part / 100;
    };

    constexpr std::uint32_t opaque = 0xff000000;
    // Entries that aren't set below stay 0.
    std::array<std::uint32_t, 13> colours{};
    colours[0] = look::panel; // behind a knob's value
    colours[controlColour::cell] = opaque | dimmed (kind == StructureTable::Kind::grid ? 72 : 100);
    colours[controlColour::fill] = opaque | dimmed (29);
    // In a shape the line has the accent and the moving part the value's colour; elsewhere it is
    // the other way round.
    colours[controlColour::line] = isShape ? withAlpha (0xff) : look::value;
    colours[controlColour::bar] = withAlpha (0xff);
    colours[controlColour::moving] = isShape ? look::value : withAlpha (0xff);
    colours[controlColour::name] = look::text;
    colours[controlColour::value] = look::value;
    colours[9] = withAlpha (0xff);
    colours[controlColour::flash] = withAlpha (0xff);
    colours[12] = withAlpha (0x60);
    return colours;
}
