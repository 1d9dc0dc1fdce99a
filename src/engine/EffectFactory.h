#pragma once

#include "classic/EffectModule.h"

#include <memory>

/** Makes the effect of a type from 0 to 91. Null for a type that has none: its slots pass the sound on. Allocates. */
std::unique_ptr<EffectModule> makeEffect (int effectType);
