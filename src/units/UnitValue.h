#pragma once

#include <juce_core/juce_core.h>
#include <optional>

/** The normalised value that a typed text means for a unit, or nothing when it means none. Message and host threads.

    Every text that the unit can show, in either form, gives a value that shows it again; case and blanks don't matter.
    A number that lies between two shown ones or beyond the ends takes the nearest. A bare number is a percentage of the
    whole range, unless the unit's own texts are bare numbers or it can't be a percentage: 440, -6. */
std::optional<float> valueOfText (int unit, const juce::String& text);
