/*
 * Fills the chain from an XML document: view settings first, then effect slots, nodes, fixed nodes
 * and the colours of the levels. The document's own SHO flag decides which attribute names and
 * number format are read, so it is fetched before anything else. loadBuiltInStructure decodes the
 * embedded document, sends it through the same loader and then rebuilds the chain. Parts that a
 * document lacks mostly leave what the chain already has.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "chain/StructureData.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace
{
constexpr int maxSlots = 64, maxNodes = 4096; // more is no document of ours
constexpr int missingReal = -1;
constexpr float realScale = 100000.0f;

constexpr std::array<const char*, Engine_FX_Chain::numFixedNodes> fixedTags{
    "SG_BACK",       "SG_FRONT",      "SG_PLAQUE",     "SG_PLAQUE2",   "SG_SUPERFORM1",
    "SG_SUPERFORM2", "SG_SUPERFORM3", "SG_SUPERFORM4", "SG_SUPERFORM5"
};

/** Attributes of one element by the names that its document uses. Short names go with reals written as integers. */
struct Attributes
{
    const juce::XmlElement& element;
    bool shortNames;

    juce::String name (const char* longName, const char* shortName) const { return shortNames ? shortName : longName; }

    float real (const juce::String& attribute, float fallback) const
    {
        if (! element.hasAttribute (attribute))
            return fallback;
        if (! shortNames)
            return static_cast<float> (element.getDoubleAttribute (attribute));

        // A short document stores 0.75 as 75000. A stored -1 counts as missing and gives the
        // fallback too.
        const auto stored = element.getIntAttribute (attribute, missingReal);
        return stored == missingReal ? fallback : static_cast<float> (stored) / realScale;
    }
};

// Takes null for a parent and passes it on, so lookups can be nested without a check at each
// level. The first child with the tag wins, whatever its case.
const juce::XmlElement* childOf (const juce::XmlElement* parent, const juce::String& tag)
{
    if (parent != nullptr)
        for (const auto* child : parent->getChildIterator())
            if (child->getTagName().equalsIgnoreCase (tag))
                return child;

    return nullptr;
}

void loadView (Engine_FX_Chain& chain, const Attributes& from)
{
    auto& view = chain.view;
    const auto& element = from.element;

    view.proportion = from.real (from.name ("QOLT_Lock_WH_Proportion", "A"), 6.5f);
    view.screen_div = from.real (from.name ("Global_SCREEN_DIV", "G"), 0.75f);
    view.screen_div_follow = from.real (from.name ("Global_SCREEN_DIV_FLW", "Gf"), 0.75f);

    const FixedText<128> device (element.getStringAttribute (from.name ("TEMP_DEV_NAME_FOR_PRESET", "H")).toRawUTF8());
    // A document without a device name keeps the one that the chain has.
    if (! device.empty())
        chain.preset.device_name = juce::String::fromUTF8 (device.c_str());
}

void loadLevels (Engine_FX_Chain& chain, const Attributes& from)
{
    constexpr int usual = 21;
    auto& colours = chain.view.levelColours;
    // Levels without a node keep this colour, as the loop asks only for the levels that occur in
    // sg_list.
    colours.fill (usual);
    for (const auto& sg : chain.sg_list)
    {
        const auto level = sg->SG_PROPS.ID_LV;
        // The level is used as an index without a check here: the loader admits only nodes with
        // levels from 0 to maxLevels - 1. That is also why this runs after the nodes are loaded.
        colours[static_cast<size_t> (level)] =
            from.element.getIntAttribute (from.name ("WH_C", "EC") + juce::String (level), usual);
    }
}
} // namespace

void Engine_FX_Chain::load_XML_PAXE_FX (const juce::XmlElement* top)
{
    const auto* settings = childOf (top, "PGUI");
    if (settings == nullptr)
        return;

    const auto shortNames = settings->getBoolAttribute ("SHO");
    const Attributes attributes{ *settings, shortNames };
    loadView (*this, attributes);

    if (const auto* slots = childOf (childOf (top, "FXC"), "FXCHAIN"))
    {
        slot_fx.clear();
        // A missing or negative count makes no slots at all, while a missing FXCHAIN element keeps
        // the old ones.
        const auto count = std::min (slots->getIntAttribute (shortNames ? "A" : "FXCHAIN_size"), maxSlots);
        for (int i = 0; i < count; ++i)
        {
            // A slot is made even when its FX element is missing, from null, so the slots after it
            // keep their positions.
            slot_fx.push_back (std::make_unique<Engine_FX> (childOf (slots, "FX" + juce::String (i)), shortNames));
            // Before the first sample rate is known there is nothing to prepare for.
            if (sample_rate > 0.0)
                slot_fx.back()->prepareToPlay (sample_rate);
        }
    }

    const auto* structure = childOf (childOf (childOf (top, "SGC"), "SGCHAIN"), "Structure");
    const auto count = structure != nullptr ? structure->getIntAttribute (shortNames ? "As" : "structure_size") : 0;
    // Without a positive count the present nodes stay. They are cleared only when there is
    // something to replace them.
    if (count >= 1)
    {
        sg_list.clear();
        for (int i = 0; i < std::min (count, maxNodes); ++i)
        {
            const auto* element = childOf (structure, "SG" + juce::String (i));
            if (element == nullptr)
                continue;

            auto sg = std::make_unique<SG>();
            sg->load_XML_this (element, shortNames);
            // A node becomes known by its level only after loading, so it is read first and
            // dropped here if the level is out of range. Positions in sg_list can therefore be
            // lower than the number in the tag.
            if (sg->SG_PROPS.ID_LV >= 0 && sg->SG_PROPS.ID_LV < maxLevels)
                sg_list.push_back (std::move (sg));
        }
    }

    // These nodes exist all the time and are overwritten in place; one without an element keeps
    // its values.
    for (size_t i = 0; i < fixed_sg.size(); ++i)
        if (const auto* element = childOf (top, fixedTags[i]))
            fixed_sg[i]->load_XML_this (element, shortNames);

    loadLevels (*this, attributes);
}

bool Engine_FX_Chain::loadBuiltInStructure()
{
    juce::MemoryOutputStream binary;
    const auto& text = structureData::document;
    const auto isDecoded =
        juce::Base64::convertFromBase64 (binary, juce::String::fromUTF8 (text.data(), static_cast<int> (text.size())));
    const auto document =
        juce::AudioProcessor::getXmlFromBinary (binary.getData(), static_cast<int> (binary.getDataSize()));

    if (! isDecoded || document == nullptr || ! document->getTagName().equalsIgnoreCase ("DFX"))
        return false;

    load_XML_PAXE_FX (document->getFirstChildElement());
    Rebuild_FX_and_send_to_GUI (false);
    // The result isn't used: the call puts the marks of each label into label_marks, where later
    // lookups find them ready.
    for (const auto* control : master_sg_list)
        marksOf (*control);
    return true;
}
