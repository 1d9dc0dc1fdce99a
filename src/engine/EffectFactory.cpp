#include "engine/EffectFactory.h"

#include "classic/LibraryEffect.h"
#include "classic/VISUALIZER_Structure.h"
#include "classic/VX_Cpx.h"
#include "classic/VX_MoogLpf.h"
#include "classic/Vantor_FX_BitRed.h"
#include "classic/Vantor_FX_Filter.h"
#include "classic/Vantor_FX_Quvex.h"
#include "classic/Vantor_FX_Volume_Pedal.h"
#include "dsp/effects/Registry.h"
#include "engine/EffectTypes.h"

namespace
{
template <typename Effect>
std::unique_ptr<EffectModule> make (const effectTypes::Type&)
{
    return std::make_unique<Effect>();
}

template <typename Effect>
std::unique_ptr<EffectModule> makeFromLibrary (const effectTypes::Type& type)
{
    const auto* desc = afx::pi::findEffect (type.id);
    if (desc == nullptr)
        return nullptr;
    return std::make_unique<Effect> (*desc, static_cast<std::size_t> (type.dryWet),
                                     static_cast<std::size_t> (type.onSwitch));
}

struct Row
{
    int type;
    std::unique_ptr<EffectModule> (*make) (const effectTypes::Type&);
};

constexpr Row rows[]{
    { 1, make<Vantor_FX_Filter> },   { 6, make<Vantor_FX_Volume_Pedal> },    { 8, make<Vantor_FX_BitRed> },
    { 11, make<Vantor_FX_Quvex> },   { 20, make<VISUALIZER_Structure> },     { 60, makeFromLibrary<LibraryEffect> },
    { 61, makeFromLibrary<VX_Cpx> }, { 65, makeFromLibrary<LibraryEffect> }, { 69, makeFromLibrary<LibraryEffect> },
    { 76, make<VX_MoogLpf> },
};
} // namespace

std::unique_ptr<EffectModule> makeEffect (int effectType)
{
    const auto* type = effectTypes::find (effectType);
    for (const auto& row : rows)
        if (type != nullptr && row.type == effectType)
            return row.make (*type);
    return nullptr;
}
