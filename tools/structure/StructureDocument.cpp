/*
 * Turns a structure table into the XML document that the chain loads, and that document into text
 * for embedding. Under one top element it writes the view's settings, then the effect slots, then
 * the nodes. A slot holds just the parameters its table names, and a node is filled in by
 * makeNode(), with placeControl() adding box, colours and text places for those that are controls.
 * Many settings are stored as fractions of a number of steps or of the view's height, so pixels
 * and counts are converted on the way. An unknown effect or parameter name throws and no document
 * results.
 */
#include "StructureDocument.h"

#include "Palette.h"
#include "TableWords.h"
#include "editor/widgets/Look.h"
#include "engine/EffectTypes.h"
#include "engine/SlotParameter.h"
#include "modulation/SG.h"
#include "tables/ControlSettings.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace
{
using Kind = StructureTable::Kind;
using Node = StructureTable::Node;

// Pixels of the view that the table's boxes are given for, as everything in `look`.
constexpr float nameBelowKnob = 27.0f;
constexpr float headingAboveGrid = 10.0f;
constexpr float nameInsideShape = 11.0f;

/** The size of all names and values, as the view takes it: a part of its height that grows sixfold with it. */
float nameSize (const StructureTable& table)
{
    // Solves the view's rule for the size: height in pixels = 0.05 * view height * (0.16 + 6 *
    // size). For 13 pixels in a view of 500 that is 13 / 25 = 0.52, less 0.16, divided by 6: 0.06.
    constexpr float height = 0.05f, smallest = 0.16f; // of a text of size 0, parts of the view's height and of that
    return (look::textHeight / (height * table.height) - smallest) / 6.0f;
}

// The second number is the divisor that turns the first into a fraction: 2 / 9. The one below
// serves node.proc in the same way.
constexpr int barSync = 2, syncSteps = 9;
constexpr int procSteps = 47;

// How a kind of the table is expressed in a node's own settings.
struct KindRow
{
    Kind kind;
    int mode;
    int showsAs; // -1: no control
    bool forced;
};

// Each kind needs a row, because makeNode() uses the row it finds without asking whether there is
// one.
constexpr KindRow kindRows[]{ { Kind::knob, sgMode::follow, 0, true },       { Kind::centred, sgMode::follow, 1, true },
                              { Kind::grid, sgMode::follow, 2, true },       { Kind::toggle, sgMode::follow, 3, true },
                              { Kind::shape, sgMode::play, 5, false },       { Kind::map, sgMode::follow, -1, false },
                              { Kind::copy, sgMode::copyParent, -1, false }, { Kind::ramp, sgMode::play, -1, false } };

/** A count is stored as a fraction of 9 that is rounded down; a little more keeps it above its step. */
float countSetting (int count) { return std::min ((static_cast<float> (count) + 0.05f) / 9.0f, 1.0f); }

// Input and followed output get the same value, so that neither starts out behind the other.
void setComponent (SG_Record& props, size_t component, float value)
{
    props.SGC_GUI_CURRENT_IN[component] = value;
    props.SGC_GUI_FOLLOW_OUT[component] = value;
}

// Sets all three copies of the position for the same reason. It is used for nodes and for the
// parameters of slots.
void setValue (SG_Record& props, float value)
{
    props.SG_GUI_POS_CURRENT_IN = value;
    props.SG_GUI_POS_CURRENT_OUT = value;
    props.SG_GUI_POS_FOLLOW_OUT = value;
}

// Box and text places are in shares of the view, while lengths from the look are pixels and are
// divided by the table's height first.
void placeControl (SG_Record& props, const Node& node, const StructureTable& table)
{
    const auto& group = table.groupOf (node);

    props.SG_IS_CONNECTED_TO_MASTER = true;
    props.SG_VPG = { node.host, node.preset, -1, group.lock };
    props.SG_UNIT = node.unit;

    props.SG_MASTER_GUI_X = node.x;
    props.SG_MASTER_GUI_Y = node.y;
    props.SG_MASTER_GUI_W = node.w;
    props.SG_MASTER_GUI_H = node.h;
    props.SG_COLOR_ = controlColours (group.accent, node.kind);

    // Texts are placed by the distance of their anchor from the control's middle, halved. Left of it they begin there,
    // right of it they end there.
    props.SG_MASTER_FINAL_LABEL_HSIZE = nameSize (table);
    props.SG_MASTER_FINAL_UNIT_HSIZE = nameSize (table);
    if (node.kind == Kind::knob || node.kind == Kind::centred)
    {
        // Name and value share one place below the knob. In a view 540 high, 27 pixels are 0.05,
        // halved 0.025, so both stand at 0.525.
        props.SG_MASTER_FINAL_LABEL_Y = props.SG_MASTER_FINAL_UNIT_Y = 0.5f + 0.5f * nameBelowKnob / table.height;
        // Steps are stored in hundredths: 24 become 0.24. A centred knob has 1 here, whatever its
        // table says.
        props.FFX_PARAM[controlSetting::steps] =
            node.kind == Kind::centred ? 1.0f : static_cast<float> (node.steps) / 100.0f;
        props.FFX_PARAM[controlSetting::pointerEnd] = 0.92f;
        props.FFX_PARAM[controlSetting::pointerStart] = 0.55f;
        props.FFX_PARAM[controlSetting::pointerWidth] = 0.6f;
    }
    else if (node.kind == Kind::shape)
    {
        // Half the width less a small inset, halved again by the rule above: a width of 0.2 gives
        // 0.5 - 0.04475 = 0.45525.
        props.SG_MASTER_FINAL_LABEL_X = 0.5f - (node.w * 0.5f - 0.0105f) * 0.5f; // top left
        props.SG_MASTER_FINAL_LABEL_Y = 0.5f - (node.h * 0.5f - nameInsideShape / table.height) * 0.5f;
        props.FFX_PARAM[controlSetting::barAlpha] = 0.9f;
        props.FFX_PARAM[controlSetting::barCorner] = 1.0f;
        props.FFX_PARAM[controlSetting::barWidth] = 0.009f;
        props.FFX_PARAM[controlSetting::barPlace] = 0.1465f; // just inside the left edge
    }
    else if (node.kind == Kind::toggle)
    {
        props.FFX_PARAM[controlSetting::toggles] = 1.0f;
        // The corner is a share of the cell's height: 3 pixels in a cell of 30 are 0.1.
        props.FFX_PARAM[controlSetting::cellCorner] = look::buttonCorner / (node.cellHeight() * table.height);
    }
    else if (node.kind == Kind::grid)
    {
        props.FFX_PARAM[controlSetting::extraCells] = countSetting (node.extra);
        // One less than the number is stored. Four columns give 3.05 / 9, about 0.339, which times
        // 9 and rounded down is 3 again.
        props.FFX_PARAM[controlSetting::columns] = countSetting (node.columns - 1);
        props.FFX_PARAM[controlSetting::rows] = countSetting (node.rows - 1);
        props.FFX_PARAM[controlSetting::cellCorner] = look::buttonCorner / (node.cellHeight() * table.height);
        props.FFX_PARAM[controlSetting::cellText] = look::smallTextHeight / (0.95f * node.cellHeight() * table.height);

        // On one line above the cells: the caption at the left, the value at the right.
        props.SG_MASTER_FINAL_LABEL_X = 0.5f - (node.w * 0.5f - 0.0015f) * 0.5f;
        props.SG_MASTER_FINAL_UNIT_X = 0.5f + (node.w * 0.5f - 0.0015f) * 0.5f;
        // Measured from the middle up past the top edge. A grid of height 0.2 in a view of 500
        // gives 0.5 - (0.1 + 0.02) / 2 = 0.44.
        props.SG_MASTER_FINAL_LABEL_Y = props.SG_MASTER_FINAL_UNIT_Y =
            0.5f - (node.h * 0.5f + headingAboveGrid / table.height) * 0.5f;
    }
}

// Starts from the defaults of a new node and overwrites what the table knows. The order within
// matters little, except that the curves are cleared before the table's own are added.
SG makeNode (const Node& node, const StructureTable& table)
{
    SG sg;
    auto& props = sg.SG_PROPS;
    const auto& kind =
        *std::find_if (std::begin (kindRows), std::end (kindRows), [&] (auto& k) { return k.kind == node.kind; });

    props.ID_LV = node.address.level;
    props.ID_SG = node.address.index;
    props.SG_NAME = node.hostName();
    props.SG_FINAL_LABEL = node.label;
    props.SG_MODE = kind.mode;
    props.SG_GENERATES_PAXE_TRIGS = node.triggers;
    props.SG_MIDIMAP_CH = props.SG_MIDIMAP_CC = 0;
    props.CONNECTED_TO_PARENT_LV = node.parent.level;
    props.CONNECTED_TO_PARENT_SG = node.parent.index;

    // The kinds without a control keep the defaults here. A shape gets its look but isn't forced
    // to it, so its third setting is -1.
    if (kind.showsAs >= 0)
    {
        props.SG_GUI_SHOWS_AS = kind.showsAs;
        props.SG_GUI_SHOWS_IS = kind.showsAs;
        props.SG_GUI_SHOWS_AS_FORCED = kind.forced ? kind.showsAs : -1;
    }
    if (kind.showsAs == 0 || kind.showsAs == 1)
    {
        props.FFX_PARAM[controlSetting::scaleOn] = 1.0f;
        props.FFX_PARAM[controlSetting::scaleSize] = 0.341f;
    }
    if (node.isControl())
        placeControl (props, node, table);

    setValue (props, node.start);
    props.SG_GUI_POS_DEFAULT = node.start;

    // The sync is kept twice, as a number and as its fraction of the steps, and both have to
    // agree.
    if (node.inBars)
    {
        props.SG_SYNC = barSync;
        setComponent (props, sgc::sync, static_cast<float> (barSync) / syncSteps);
    }
    // One slide time from the table serves both directions.
    setComponent (props, sgc::up, node.slide);
    setComponent (props, sgc::down, node.slide);
    setComponent (props, sgc::proc, static_cast<float> (node.proc) / procSteps);

    for (const auto& [component, index] : node.drives)
        props.SGC_P[static_cast<size_t> (component)] = index;

    // A node without curves in the table keeps the shape it was made with.
    if (! node.curves.empty())
    {
        sg.SG_LFO_SHAPE.clear();
        for (const auto& curve : node.curves)
            sg.SG_LFO_SHAPE.push_back (shapeFrom (curve));
    }
    return sg;
}

// The result is the position in the type's list, which later names the parameter's element.
int parameterNamed (const effectTypes::Type& type, const std::string& name)
{
    for (size_t i = 0; i < type.parameters.size(); ++i)
        if (type.parameters[i].name == name)
            return static_cast<int> (i);

    throw std::runtime_error ("effect " + std::to_string (type.id) + " has no parameter \"" + name + "\"");
}

/** Only the parameters that the table names: the others keep what their effect type says. */
std::unique_ptr<juce::XmlElement> makeSlot (const StructureTable::Slot& slot, int position)
{
    const auto* type = effectTypes::find (slot.type);
    if (type == nullptr)
        throw std::runtime_error ("there is no effect " + std::to_string (slot.type));

    // Sorted by index, so the elements come out in ascending order and a parameter that is both
    // followed and set gets a single one.
    std::map<int, SG> parameters;
    const auto parameter = [&] (const std::string& name) -> SG_Record&
    {
        const auto index = parameterNamed (*type, name);
        const auto [entry, isNew] = parameters.try_emplace (index);
        // Initialised on first use alone: doing it again for a value would wipe out the parent
        // that the loop over the follows has set.
        if (isNew)
        {
            SG_Init_param (entry->second, slot.type, index);
            auto& props = entry->second.SG_PROPS;
            props.ID_LV = -1;
            props.ID_FX = position;
            props.SG_MIDIMAP_CH = props.SG_MIDIMAP_CC = 0;
        }
        return entry->second.SG_PROPS;
    };

    for (const auto& [name, node] : slot.follows)
    {
        auto& props = parameter (name);
        props.CONNECTED_TO_PARENT_LV = node.level;
        props.CONNECTED_TO_PARENT_SG = node.index;
    }
    for (const auto& [name, value] : slot.sets)
        setValue (parameter (name), value);

    auto element = std::make_unique<juce::XmlElement> ("FX" + juce::String (position));
    element->setAttribute ("A", 0);
    element->setAttribute ("B", -1);
    element->setAttribute ("C", position);
    element->setAttribute ("D", slot.type);
    // The number in the name is the parameter's index, so there are gaps where the table names
    // nothing.
    for (const auto& [index, sg] : parameters)
        sg.store_XML_this (*element->createNewChildElement ("SG" + juce::String (index)), true);
    return element;
}

void addView (juce::XmlElement& top, const StructureTable& table)
{
    auto& view = *top.createNewChildElement ("PGUI");
    // Five decimals survive as a whole number: 1.5 is written as 150000.
    const auto setReal = [&] (const juce::String& name, float value)
    { view.setAttribute (name, juce::roundToInt (value * 100000.0f)); };

    view.setAttribute ("SHO", 1); // short names throughout, reals as integers
    setReal ("A", table.proportion());
    view.setAttribute ("B", 1);
    view.setAttribute ("C", 0);
    view.setAttribute ("D", 0);
    view.setAttribute ("F", 2);
    setReal ("G", 0.75f);
    setReal ("Gf", 0.75f);
    view.setAttribute ("H", juce::String::fromUTF8 (table.device.c_str()));
}
} // namespace

std::unique_ptr<juce::XmlElement> makeStructureDocument (const StructureTable& table)
{
    auto root = std::make_unique<juce::XmlElement> ("DFX");
    auto& top = *root->createNewChildElement ("ALL_FX");
    addView (top, table);

    auto& slots = *top.createNewChildElement ("FXC")->createNewChildElement ("FXCHAIN");
    slots.setAttribute ("A", static_cast<int> (table.slots.size()));
    // The release hands the element over to its parent, which deletes it from then on.
    for (size_t i = 0; i < table.slots.size(); ++i)
        slots.addChildElement (makeSlot (table.slots[i], static_cast<int> (i)).release());

    // A sorted copy, since the table is constant. Nodes are ordered by level and then by index,
    // whatever their order in the table.
    auto nodes = table.nodes;
    std::sort (nodes.begin(), nodes.end(),
               [] (auto& a, auto& b)
               { return std::pair (a.address.level, a.address.index) < std::pair (b.address.level, b.address.index); });

    auto& structure =
        *top.createNewChildElement ("SGC")->createNewChildElement ("SGCHAIN")->createNewChildElement ("Structure");
    structure.setAttribute ("As", static_cast<int> (nodes.size()));
    // Here the number in the name is the place in the sorted list, without gaps, and matches the
    // count written above. The node's address is stored inside it.
    for (size_t i = 0; i < nodes.size(); ++i)
        makeNode (nodes[i], table).store_XML_this (*structure.createNewChildElement ("SG" + juce::String (i)), true);

    return root;
}

// Builds the layout of JUCE's binary XML in memory: the mark, the length, the text and a zero.
juce::String toEmbeddedText (const juce::XmlElement& document)
{
    constexpr int binaryXmlMagic = 0x21324356;

    const auto text = document.toString (juce::XmlElement::TextFormat().singleLine());
    juce::MemoryOutputStream binary;
    binary.writeInt (binaryXmlMagic);
    // Counts bytes of UTF-8 and not characters, and leaves out the zero at the end.
    binary.writeInt (static_cast<int> (text.getNumBytesAsUTF8()));
    binary.writeString (text); // with its final zero

    return juce::Base64::toBase64 (binary.getData(), binary.getDataSize());
}
