/*
 * Finds an effect by its type, then the parameter's row in its table, and lets that row supply the
 * name or convert the value to text.
 */
#include "units/EffectParameterText.h"

#include "dsp/effects/Registry.h"

#include <algorithm>

int UNIT_get_VX_String_from_Norm (int type, int parameter, float norm, FixedText<512>* name, FixedText<512>* text)
{
    constexpr int longestName = 50, longestText = 512;

    const auto* effect = afx::pi::findEffect (type);
    const auto count = effect != nullptr ? static_cast<int> (effect->params.size()) : 0;
    if (parameter < 0 || parameter >= count)
        return -1;

    const auto& row = effect->params[static_cast<size_t> (parameter)];
    if (name != nullptr)
    {
        *name = row.get_name (longestName);
        return count;
    }

    const auto value = norm > 0 ? std::min (norm, 1.0f) : 0.0f; // not a number counts as 0
    auto shown = row.conv_nat_to_str (row.conv_nrm_to_nat (value), longestText);
    // Runs before the unit is added, so "+6.0" becomes "6.0" and the unit stays as the effect
    // spells it.
    std::erase (shown, '+');
    std::ranges::replace (shown, ',', '.'); // some locales write a decimal comma
    if (text != nullptr)
        *text = shown + " " + row.get_unit (longestText);
    return count;
}
