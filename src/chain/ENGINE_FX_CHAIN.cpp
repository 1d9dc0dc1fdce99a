/*
 * Sets up the chain with its fixed view nodes, finds nodes and slots by address or label, and
 * passes small services on to the slots. Look-ups of master nodes go through nodeIndex, which is
 * valid only after the tree's repair has rebuilt it for the present sg_list. The pointers handed
 * out belong to the chain and end with their nodes.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "modulation/SG_Processor.h"

#include <algorithm>

namespace
{
/** What the view draws behind and in front of the controls. */
struct FixedNode
{
    const char* name;
    int showsAs;
};

// The position is the number that drawingOrder uses, so a swap here changes what is drawn in
// front. An entry too few would still compile and leave a null name for the constructor to copy.
constexpr std::array<FixedNode, Engine_FX_Chain::numFixedNodes> fixedNodes{ { { "BACK", 7 },
                                                                              { "FRONT", 8 },
                                                                              { "PLAQUE 1", 9 },
                                                                              { "PLAQUE 2", 10 },
                                                                              { "SUPERFORM 1", 12 },
                                                                              { "SUPERFORM 2", 13 },
                                                                              { "SUPERFORM 3", 14 },
                                                                              { "SUPERFORM 4", 16 },
                                                                              { "SUPERFORM 5", 17 } } };
} // namespace

Engine_FX_Chain::Engine_FX_Chain()
    : POST_COMMAND (mostSpares)
{
    for (size_t i = 0; i < fixedNodes.size(); ++i)
    {
        // These nodes live outside sg_list, so the tree's repair neither drops nor renumbers them,
        // and the pointers to them in master_sg_list last as long as the chain.
        fixed_sg[i] = std::make_unique<SG>();
        auto& props = fixed_sg[i]->SG_PROPS;
        props.SG_NAME = fixedNodes[i].name;
        props.SG_FINAL_LABEL = fixedNodes[i].name;
        props.SG_GUI_SHOWS_AS = fixedNodes[i].showsAs;
        props.isExcluded = true;
    }

    preset.device_name = "DEV" + juce::String (juce::Random().nextInt (999999));
}

// Defined here because the header only declares SG_Processor, and the lists of unique_ptr need the
// whole type to delete it.
Engine_FX_Chain::~Engine_FX_Chain() = default;

void Engine_FX_Chain::prepareToPlay (double sampleRate)
{
    sample_rate = sampleRate;
    order_dirty = true;
    for (auto& slot : slot_fx)
        slot->prepareToPlay (sampleRate);
}

//======================================================================================================================

SG* Engine_FX_Chain::get_SG (const SG_Address& at) const
{
    // This call names no slot, so a negative level has to end here; otherwise it would fetch a
    // parameter of slot 0.
    return at.level >= 0 ? get_SG (at.rack, at.level, 0, at.index) : nullptr;
}

SG* Engine_FX_Chain::get_SG (int rack, int level, int slot, int index) const
{
    if (level >= 0)
    {
        const auto position = nodeIndex.find (sg_list, rack, level, slot, index);
        return position >= 0 ? sg_list[static_cast<size_t> (position)].get() : nullptr;
    }

    const auto* fx = getSlot (slot);
    if (fx == nullptr || fx->parameters().empty())
        return nullptr;

    // Unlike a master node's, a parameter's index is clamped: with 8 parameters, 12 gives the last
    // and -3 the first. The check for an empty list has to come before, as std::clamp needs a
    // valid range.
    const auto last = static_cast<int> (fx->parameters().size()) - 1;
    return fx->parameters()[static_cast<size_t> (std::clamp (index, 0, last))].get();
}

SG* Engine_FX_Chain::Get_SG_containing (const juce::String& text) const
{
    // Only a view of the caller's text, which outlives the search.
    const std::string_view part (text.toRawUTF8());
    const auto found = std::find_if (sg_list.begin(), sg_list.end(),
                                     [&] (auto& sg) { return sg->SG_PROPS.SG_FINAL_LABEL.contains (part); });
    return found != sg_list.end() ? found->get() : nullptr;
}

Engine_FX* Engine_FX_Chain::getSlot (int slot) const
{
    // The sign is tested before the cast, which would turn -1 into a huge number.
    return slot >= 0 && static_cast<size_t> (slot) < slot_fx.size() ? slot_fx[static_cast<size_t> (slot)].get()
                                                                    : nullptr;
}

//======================================================================================================================

void Engine_FX_Chain::update_Sync (bool resync, bool clearBuffers)
{
    if (resync)
        for (auto& sg : sg_list)
            if (sg->SG_PROPS.SG_MODE == sgMode::play)
                sg->SG_PROPS.SG_RESYNC = true;

    if (clearBuffers)
        Clear_Buffer_After_Load_Preset();
}

bool Engine_FX_Chain::get_READAHEAD() const
{
    return std::any_of (slot_fx.begin(), slot_fx.end(), [] (auto& slot) { return slot->wantsReadAhead(); });
}

void Engine_FX_Chain::Clear_Buffer_After_Load_Preset()
{
    for (auto& slot : slot_fx)
        slot->Clear_Buffers();
}
