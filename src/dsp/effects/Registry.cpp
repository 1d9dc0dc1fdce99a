/*
 * Gathers the descriptions of the effects from one list, which is expanded twice: first to declare
 * them, then as the rows of a table searched by type id.
 */
#include "dsp/effects/Registry.h"

#include <algorithm>

#define EFFECT(typeId, folder)           \
    namespace afx::pi::folder            \
    {                                    \
    extern const piapi::PluginDesc desc; \
    }
#include "dsp/effects/EffectList.def"
#undef EFFECT

namespace afx::pi
{
namespace
{

constexpr EffectModule modules[]{
#define EFFECT(typeId, folder) { typeId, folder::desc },
#include "dsp/effects/EffectList.def"
#undef EFFECT
};

// Equal ids are refused too: findEffect would reach only the first of them.
static_assert (std::ranges::adjacent_find (modules, std::ranges::greater_equal{}, &EffectModule::typeId)
                   == std::end (modules),
               "one row per type, in rising order");

} // namespace

std::span<const EffectModule> effectModules() { return modules; }

const piapi::PluginDesc* findEffect (int typeId)
{
    // For an unknown id this is the next higher row or the end, hence both checks.
    const auto* module = std::ranges::lower_bound (modules, typeId, {}, &EffectModule::typeId);
    return module != std::end (modules) && module->typeId == typeId ? &module->desc : nullptr;
}

} // namespace afx::pi
