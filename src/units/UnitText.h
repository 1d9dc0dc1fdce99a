#pragma once

#include <juce_core/juce_core.h>

/** The text of parameter values.

    Every parameter carries a unit id that says how its normalised value, 0 to 1, reads: 0 to 126 are the rows of
    UnitTable.cpp, from effectParameterUnit upward an id names one parameter of one effect of the DSP library.
    Nothing here keeps state: any thread may call it, also the audio thread for the few labels that the chain posts. */

constexpr int numUnits = 127;

/** Unit of parameter p of effect type t: effectParameterUnit + 100 * (t - 60) + p. */
constexpr int effectParameterUnit = 10000;

/** Appends the text of a value. The short form is what the main view draws on its elements. An id without a text
    appends nothing. */
void UNIT_get_LABEL (bool shortForm, juce::String& text, int unit, float value);

/** Appends the name of a unit, or "-" when there is none. */
void UNIT_getString_UNIT (juce::String& text, int unit);
