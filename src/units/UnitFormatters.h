#pragma once

#include <juce_core/juce_core.h>
#include <string_view>

/** The pieces that value texts are made of. Each function appends to the text. Any thread. */

/** A word, a suffix or a list entry, translated. What isn't ASCII (a degree sign, a vowel) is no word and stays. */
void appendWords (juce::String& text, std::string_view words);

/** A number with a fixed count of decimals; 0 decimals means at most six significant digits and no trailing zeros. */
void appendNumber (juce::String& text, float number, int decimals);

/** Note 0 is "C-2", 60 "C3", 127 "G8". A negative note appends nothing. */
void UNIT_note_to_string (juce::String& text, int note);

void UNIT_getString_Time_Second_or_MS (juce::String& text, float seconds);

// The rest take a normalised value.
void UNIT_getString_Pan (juce::String& text, float x);
void UNIT_getString_Percent_DW (juce::String& text, float x);
void UNIT_getString_CrossFade (juce::String& text, float x);
void UNIT_getString_CrossFadeSqr (juce::String& text, float x);
void UNIT_getString_dB (juce::String& text, float x);
void UNIT_getString_dB_expX (juce::String& text, float x);
void UNIT_getString_STABLE_FILTER_FREQ (juce::String& text, float x);
void UNIT_getString_MOOGFILTER_FREQ (juce::String& text, float x);
void UNIT_getString_Mult_100 (juce::String& text, float x);
void UNIT_getString_Mult_10 (juce::String& text, float x);
void UNIT_getString_PAXE_UNIT_VX_SF_GAIN (juce::String& text, float x);
void UNIT_getString_PAXE_UNIT_KS_ENV_TIME (juce::String& text, float x);
