#pragma once

#include "dsp/afx/piapi/PluginInterface.h"

#include <span>

namespace afx::pi
{

struct EffectModule
{
    int typeId; // as slots and presets name it
    const piapi::PluginDesc& desc;
};

/** Every effect of the library, in rising order of the type ids. Any thread. */
std::span<const EffectModule> effectModules();

/** Null when the library has no such effect. Any thread. */
const piapi::PluginDesc* findEffect (int typeId);

} // namespace afx::pi
