/*
 * Turns the number of an effect type into a new effect. makeEffect() finds the type's description
 * and then looks for a row with that number; the row's function builds a class of its own, and a
 * type without a row becomes a plain LibraryEffect. A number without a description gives null, and
 * so does a library effect whose id the library doesn't know.
 */
#include "engine/EffectFactory.h"

#include "classic/Kremb_VOICE.h"
#include "classic/LibraryEffect.h"
#include "classic/VISUALIZER_Structure.h"
#include "classic/VX_Cpx.h"
#include "classic/VX_DiodeClipper.h"
#include "classic/VX_FreezeMachine.h"
#include "classic/VX_MoogLpf.h"
#include "classic/VX_Platitude.h"
#include "classic/VX_SpectralFreeze.h"
#include "classic/Vantor_FX_BitRed.h"
#include "classic/Vantor_FX_Calyth2.h"
#include "classic/Vantor_FX_Combverb.h"
#include "classic/Vantor_FX_DAZ2.h"
#include "classic/Vantor_FX_Delay.h"
#include "classic/Vantor_FX_Distortion.h"
#include "classic/Vantor_FX_Filter.h"
#include "classic/Vantor_FX_Flanger.h"
#include "classic/Vantor_FX_Noise_Bleach.h"
#include "classic/Vantor_FX_Phaser.h"
#include "classic/Vantor_FX_Quvex.h"
#include "classic/Vantor_FX_Reverb.h"
#include "classic/Vantor_FX_RingMod.h"
#include "classic/Vantor_FX_Volume_Pedal.h"
#include "classic/Vantor_FX_oldFilter.h"
#include "dsp/effects/Registry.h"
#include "engine/EffectTypes.h"

#include <algorithm>

namespace
{
// For effects that take nothing from the description. The unused parameter is there so that the
// function fits Row::make.
template <typename Effect>
std::unique_ptr<EffectModule> make (const effectTypes::Type&)
{
    return std::make_unique<Effect>();
}

template <typename Effect, LibraryEffect::MixedOut mixedOut = LibraryEffect::MixedOut::rests>
std::unique_ptr<EffectModule> makeFromLibrary (const effectTypes::Type& type)
{
    const auto* desc = afx::pi::findEffect (type.id);
    if (desc == nullptr)
        return nullptr;

    // Both are positions in the type's parameters. The cast turns a negative one into a huge
    // number, not into 0.
    auto effect = std::make_unique<Effect> (*desc, static_cast<std::size_t> (type.dryWet),
                                            static_cast<std::size_t> (type.onSwitch));
    effect->setMixedOut (mixedOut);
    return effect;
}

// The set of parameters is part of the template, so types 16 and 91 share one class and each still
// has a plain function for its row.
template <const VX_FreezeMachine::Parameters& parameters>
std::unique_ptr<EffectModule> makeFreezeMachine (const effectTypes::Type&)
{
    return std::make_unique<VX_FreezeMachine> (parameters);
}

// A bare function pointer carries no state, which lets the whole table be constexpr; what differs
// between rows has to be in the template arguments.
struct Row
{
    int type;
    std::unique_ptr<EffectModule> (*make) (const effectTypes::Type&);
};

// Differs from the plain library effect only in what setMixedOut() is given; types 71, 72 and 75
// use it.
constexpr auto makeRunning = makeFromLibrary<LibraryEffect, LibraryEffect::MixedOut::runs>;

/** The library's effects that aren't here need nothing of their own. */
constexpr Row rows[]{
    { 0, make<Vantor_FX_Delay> },
    { 1, make<Vantor_FX_Filter> },
    { 2, make<Vantor_FX_Distortion> },
    { 3, make<Vantor_FX_Flanger> },
    { 4, make<Vantor_FX_Phaser> },
    { 5, make<Vantor_FX_Combverb> },
    { 6, make<Vantor_FX_Volume_Pedal> },
    { 7, make<Vantor_FX_RingMod> },
    { 8, make<Vantor_FX_BitRed> },
    { 9, make<Vantor_FX_oldFilter> },
    { 10, make<Vantor_FX_Reverb> },
    { 11, make<Vantor_FX_Quvex> },
    { 12, make<Vantor_FX_Noise_Bleach> },
    { 13, make<Vantor_FX_DAZ2> },
    { 15, make<Vantor_FX_Calyth2> },
    { 16, makeFreezeMachine<VX_FreezeMachine::zizavoza> },
    { 18, make<Kremb_VOICE> },
    { 20, make<VISUALIZER_Structure> },
    { 61, makeFromLibrary<VX_Cpx> },
    { 63, makeFromLibrary<VX_DiodeClipper> },
    { 71, makeRunning },
    { 72, makeRunning },
    { 75, makeRunning },
    { 76, make<VX_MoogLpf> },
    { 88, makeFromLibrary<VX_Platitude> },
    { 89, makeFromLibrary<VX_SpectralFreeze> },
    { 91, makeFreezeMachine<VX_FreezeMachine::freezeMachine> },
};
} // namespace

std::unique_ptr<EffectModule> makeEffect (int effectType)
{
    // Checked before the rows, because each function there takes the description by reference.
    const auto* type = effectTypes::find (effectType);
    if (type == nullptr)
        return nullptr;

    // The numbers have gaps, such as 14, 17 and 19, so a row is searched for by its type and its
    // position means nothing. Type 63 finds its row and asks for a VX_DiodeClipper; 14 finds none
    // and goes on to the library.
    const auto* row = std::ranges::find (rows, effectType, &Row::type);
    if (row != std::end (rows))
        return row->make (*type);

    return makeFromLibrary<LibraryEffect> (*type);
}
