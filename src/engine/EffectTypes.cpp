/*
 * Answers what a slot needs to know from its effect type's constant row: the mode a parameter
 * starts in, where its control stands on the panel and what the effect is called. The functions
 * that take a parameter expect an index that the type has, while the name lookup goes through find
 * and accepts any number.
 */
#include "engine/EffectTypes.h"

#include "modulation/SG.h"
#include "units/UnitFormatters.h"

#include <algorithm>
#include <array>

namespace effectTypes
{
namespace
{
constexpr int krembFx = 17;

/** The panel of KREMB FX spreads its columns of two controls unevenly. */
float extraColumns (const Type& type, int parameter)
{
    // Indexed by parameter / 2 and counted in units of 0.0777 columns: parameter 5 reads entry 2
    // and moves by 0.3 * 0.0777, about 0.023 of a column. From parameter 38 on the last entry
    // serves.
    static constexpr std::array byColumn{ 0.0f, 2.0f,  0.3f,  4.0f,  2.3f,  6.0f,  4.3f,  8.0f,  6.3f,  10.0f,
                                          8.3f, 12.0f, 10.3f, 14.0f, 12.3f, 16.0f, 14.3f, 17.0f, 17.0f, 19.0f };
    if (type.id != krembFx)
        return 0;
    return byColumn[std::min (static_cast<size_t> (parameter / 2), byColumn.size() - 1)] * 0.0777f;
}
} // namespace

int startMode (const Type& type, int parameter)
{
    // Returns before the parameters are indexed.
    if (! hasEffect (type))
        return sgMode::play;

    const auto kind = type.parameters[static_cast<size_t> (parameter)].kind;
    return kind == metaValue || kind == metaMeter ? sgMode::meta : sgMode::follow;
}

Place placeOf (const Type& type, int parameter)
{
    const auto& [rows, columns, firstColumn] = type.panel;
    const auto isOnSwitch = parameter == type.onSwitch, isDryWet = parameter == type.dryWet;

    const auto pitch = 0.82728f / static_cast<float> (columns);
    const auto margin = isOnSwitch ? 0.0777f : 0.127f;
    const auto centreOf = [&] (float column) { return 1.06f * margin + column * pitch - 0.7f * margin; };

    constexpr auto smallWidth = 5.0f / 109.0f, tinyWidth = 2.9f / 109.0f;

    // The on switch stands at the left edge and the dry/wet at the right one, whatever lies between them.
    if (isOnSwitch || isDryWet || rows == 1)
    {
        const auto column = isOnSwitch ? 0 : isDryWet ? columns : parameter + firstColumn;
        const auto width = rows == 1 ? pitch : smallWidth, height = rows == 1 ? 0.85f : 0.5f;
        return { centreOf (static_cast<float> (column)) - width * 0.5f, 0.5f - height * 0.5f, width, height };
    }

    const auto row = static_cast<float> (parameter % rows);
    // Each further group of controls moves on by as many pitches as there are rows: with two rows,
    // parameter 5 stands in row 1 at column 2 * (2 + 1) = 6.
    const auto column = static_cast<float> (rows * (parameter / rows + 1)) + extraColumns (type, parameter);
    if (rows == 2)
        return { centreOf (column) - smallWidth * 0.5f, 0.5f * row, smallWidth, 0.5f };

    return { centreOf (column) - tinyWidth * 0.25f, 0.24f * row + 0.06f - 0.0725f, tinyWidth, 0.29f };
}
} // namespace effectTypes

void _GET_FX_NAME (juce::String& out, int type)
{
    if (const auto* row = effectTypes::find (type))
        appendWords (out, row->name);
}
