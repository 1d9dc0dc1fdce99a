/*
 * Runs one effect and its parameters as a slot of a chain. The constructor reads the slot's
 * numbers, makes a node for each parameter and builds the effect; prepareToPlay() and
 * SG_Process_Construct_LEVEL_FX() must both have run before process_Stereo() does anything. Each
 * slice then gets its curves, goes through the effect in place, and is checked for faulty samples
 * before and after.
 */
#include "engine/ENGINE_FX.h"

#include "classic/VISUALIZER_Structure.h"
#include "engine/EffectFactory.h"
#include "engine/EffectTypes.h"
#include "engine/SlotParameter.h"
#include "modulation/SG_Processor.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace
{
/** No sound is this loud (180 dB over full scale). What is, comes from a fault, and filters would ring with it for
    ever. */
constexpr float loudest = 1.0e9f;

/** Whether no sample is too loud, infinite or not a number. */
bool isSound (StereoSpan audio, int count) noexcept
{
    constexpr auto limit = std::bit_cast<std::int32_t> (loudest); // without signs, floats sort like whole numbers
    std::int32_t found = 0;
    for (int i = 0; i < count; ++i)
    {
        // The mask drops the sign. Infinity is 0x7f800000 and every NaN lies above that, so one
        // comparison of integers finds both, along with values that are too loud.
        found |= (std::bit_cast<std::int32_t> (audio.left[i]) & 0x7fffffff) > limit;
        found |= (std::bit_cast<std::int32_t> (audio.right[i]) & 0x7fffffff) > limit;
    }
    return found == 0;
}

void removeFaults (StereoSpan audio, int count) noexcept
{
    // The comparison is negated for the sake of NaN: x <= loudest is false for it, whereas a plain
    // x > loudest would let it through.
    for (auto* channel : { audio.left, audio.right })
        std::replace_if (
            channel, channel + count, [] (float x) { return ! (std::abs (x) <= loudest); }, 0.0f);
}
} // namespace

Engine_FX::Engine_FX (const juce::XmlElement* element, bool shortNames)
{
    // Without an element all four numbers are 0, which makes this a slot of type 0.
    const auto read = [&] (const char* shortName, const char* longName)
    { return element != nullptr ? element->getIntAttribute (shortNames ? shortName : longName) : 0; };
    rank = read ("A", "ID_RK");
    level = read ("B", "ID_LV");
    fx_id = read ("C", "ID_FX");
    fx_type = read ("D", "ID_SG");

    if (const auto* type = effectTypes::find (fx_type))
    {
        onSwitch = type->onSwitch;
        sg_list.resize (type->parameters.size());
    }
    for (std::size_t i = 0; i < sg_list.size(); ++i)
    {
        auto& node = sg_list[i];
        node = std::make_unique<SG>();
        // The table's values come first and the stored ones go over them; the other way round,
        // saved settings would be lost.
        SG_Init_param (*node, fx_type, static_cast<int> (i));

        const auto* stored = element != nullptr ? element->getChildByName ("SG" + juce::String (i)) : nullptr;
        if (stored != nullptr)
            node->load_XML_this (stored, shortNames);

        // Set after loading, so that the node's place in this slot wins over anything that was
        // stored.
        auto& props = node->SG_PROPS;
        props.ID_RK = rank;
        props.ID_LV = level;
        props.ID_FX = fx_id;
        props.ID_SG = static_cast<int> (i);
        props.SG_PENCIL_MODE = 0;
    }

    effect = makeEffect (fx_type);
    // The same object under another type, null for other effects. It is owned by effect alone.
    visualizer = dynamic_cast<VISUALIZER_Structure*> (effect.get());
}

Engine_FX::~Engine_FX() = default;

void Engine_FX::prepareToPlay (double sampleRate)
{
    // A valid rate is never negative, so the first call always gets past the comparison with the
    // initial -1.
    const auto rate = sampleRate >= 2000.0 ? sampleRate : 44100.0;
    if (rate == sample_rate)
        return;
    sample_rate = rate;
    if (effect != nullptr)
        effect->prepare (rate);
}

void Engine_FX::SG_Process_Construct_LEVEL_FX (std::vector<std::unique_ptr<SG_Processor>>& processors,
                                               const fast_Bezier& bezier)
{
    // These are bare pointers to what processors owns. That vector may grow and move its
    // unique_ptrs, but the objects stay where they are. curves gets the same size, since both
    // lists share one index.
    sg_proc.clear();
    for (auto& node : sg_list)
        sg_proc.push_back (processors.emplace_back (std::make_unique<SG_Processor> (*node, bezier)).get());
    curves.resize (sg_proc.size());
}

void Engine_FX::process_Stereo (EffectSlice& slice)
{
    if (effect == nullptr || sample_rate < 0.0 || sg_proc.empty() || ! slice.audio || slice.count() <= 0)
        return;

    for (std::size_t i = 0; i < curves.size(); ++i)
        curves[i] = { sg_proc[i]->out.data(), sg_proc[i]->varies };
    slice.curves = curves;
    // Emptied first, so that an effect that draws nothing doesn't find a shape left in the slice.
    slice.drawn = {};
    if (const auto drawn = effect->drawnParameter(); drawn >= 0)
        if (auto* above = sg_proc[static_cast<std::size_t> (drawn)]->nodeAbove())
            slice.drawn = { &above->Update_SG_LFO_SHAPE_MORPHED (&above->SG_PROPS.SG_MORPH_REBUILD),
                            above->mixNumber() };

    const auto count = slice.count();
    if (! isSound (slice.audio, count))
        removeFaults (slice.audio, count);
    // Taken after the faults are gone, so this dry copy is fit to be handed back below.
    input.take (slice.audio, count);

    effect->process (slice);
    if (isSound (slice.audio, count))
        return;

    // The input was clean of faults, so these come from the effect. One bad sample replaces the
    // whole slice, and the effect is emptied so that the fault doesn't live on in its state.
    slice.audio.copyFrom (input.span(), count);
    effect->empty();
}

void Engine_FX::Clear_Buffers()
{
    if (effect != nullptr)
        effect->clear();
}

void Engine_FX::beginSong()
{
    if (effect != nullptr)
        effect->empty();
}

void Engine_FX::goOn()
{
    if (effect != nullptr)
        effect->goOn();
}

bool Engine_FX::get_is_active() const
{
    // A slot without a switch always runs. With one, a value over 0.5 at the start of its curve is
    // enough; once that has dropped, the effect can keep the slot running through isActive().
    if (onSwitch < 0)
        return true;
    if (! sg_proc.empty() && sg_proc[static_cast<std::size_t> (onSwitch)]->out[0] > 0.5f)
        return true;
    return effect != nullptr && effect->isActive();
}

bool Engine_FX::wantsReadAhead() const { return effect != nullptr && effect->wantsReadAhead(); }

bool Engine_FX::hasScope() const
{
    return visualizer != nullptr && ! sg_proc.empty()
           && VISUALIZER_Structure::isFirstScope (sg_proc[VISUALIZER_Structure::scopeChoice]->out[0]);
}

void Engine_FX::setScopeArea (const ScopeArea& area)
{
    if (visualizer != nullptr)
        visualizer->setArea (area);
}
