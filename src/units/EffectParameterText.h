#pragma once

#include "tables/FixedText.h"

/** Name or value text of one parameter of an effect of the DSP library, in the effect's own words. Any thread.

    type: 60 to 90. Writes `name` if it isn't null, else the text of the normalised value: "6.0 dB", without a plus sign
    and always with the blank, even when there is no unit. Returns how many parameters the effect has, or -1 when there
    is no such effect or parameter; nothing is written then. */
int UNIT_get_VX_String_from_Norm (int type, int parameter, float norm, FixedText<512>* name, FixedText<512>* text);
