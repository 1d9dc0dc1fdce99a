#pragma once

#include "units/UnitText.h"

#include <array>

/** The functions by which a host shows a float parameter, one for each unit. Host values run from 0 to 100; the
    text is never cut to the length that the host asks for. Any thread. */
using ValueToText = juce::String (*) (float hostValue, int maximumLength);
extern const std::array<ValueToText, numUnits> valueToPAXE_UNIT;
