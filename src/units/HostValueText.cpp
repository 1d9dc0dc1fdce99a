/*
 * Builds a table of plain functions that scale a host's 0 to 100 down to 0 to 1 and pass it to
 * UNIT_get_LABEL.
 */
#include "units/HostValueText.h"

#include <algorithm>
#include <utility>

namespace
{
template <int unit>
juce::String textOfHostValue (float hostValue, int)
{
    const auto x = hostValue * 0.01f;
    juce::String text;
    UNIT_get_LABEL (false, text, unit, x > 0 ? std::min (x, 1.0f) : 0.0f); // not a number counts as 0
    return text;
}

template <int... units>
constexpr std::array<ValueToText, numUnits> textFunctions (std::integer_sequence<int, units...>)
{
    return { textOfHostValue<units>... };
}
} // namespace

// Filled at compile time, so initialisers of other statics can already use it.
constinit const std::array<ValueToText, numUnits> valueToPAXE_UNIT =
    textFunctions (std::make_integer_sequence<int, numUnits>());
