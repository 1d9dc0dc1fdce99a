#pragma once

class SG;

/** Makes a fresh node the given parameter of an effect type, as it is before any document is loaded: name, look, unit,
    start value, role and place in the effect's panel. A parameter that the type doesn't have leaves the node alone. */
void SG_Init_param (SG& node, int effectType, int parameter);
