/*
 * Turns a node's settings and shapes into XML and back, under either long or short attribute
 * names. Tables of rows pair names with fields of SG_Stored; forEachAttribute walks a table and
 * hands each field, with its name and fallback, to a Reader or a Writer. The Writer leaves out a
 * field that equals its fallback and the Reader puts the fallback back, so both must work from the
 * same rows. Shapes lie outside the tables, as numbered children below all_shapes. A full load
 * reads the settings before the shapes, because the settings decide whether stored shapes are used
 * at all. Presets go through smaller tables and leave the node's other settings alone.
 */
#include "modulation/SG.h"

#include "modulation/GridHive.h"
#include "tables/ControlSettings.h"

#include <cmath>
#include <limits>
#include <type_traits>
#include <variant>

namespace
{
// A float goes into the short form as whole steps of 1/100000, so 0.341 becomes 34100. Doubles are
// not scaled.
constexpr double realScale = 100000.0; // of reals in the short form
// Reader treats a stored -1 like an absent attribute and keeps the fallback.
constexpr int missingReal = -1;        // in the short form

using Member = std::variant<int SG_Stored::*, float SG_Stored::*, double SG_Stored::*, bool SG_Stored::*,
                            FixedText<128> SG_Stored::*, std::array<int, sgc::count> SG_Stored::*,
                            sgc::Values SG_Stored::*, std::array<float, 64> SG_Stored::*,
                            std::array<bool, 4> SG_Stored::*, std::array<std::uint32_t, 13> SG_Stored::*, PAXE_VPG>;

// Ties one field, or one array of fields, to its attribute names. The type held by member selects
// the Reader or Writer overload, so a new field type needs an alternative in Member and an
// overload in both.
struct Row
{
    // Entry 3 of FFX_PARAM is FFX_PARAM3 in the long form and I3 in the short form.
    const char* longName; // an array adds the entry's number to both names
    const char* shortKey;
    Member member;
    // Writer omits a field with this value, so changing it also changes what documents already
    // stored without the attribute mean.
    double fallback = 0.0; // of a missing attribute
};

using S = SG_Stored;

// SG_GUI_SHOWS_AS stands before FFX_PARAM, whose defaults depend on it.
constexpr Row nodeRows[]{
    { "ID_RK", "A", &S::ID_RK },
    { "ID_LV", "B", &S::ID_LV },
    { "ID_FX", "C", &S::ID_FX },
    { "ID_SG", "D", &S::ID_SG },
    { "SG_NAME", "E", &S::SG_NAME },
    { "SG_FINAL_LABEL", "F", &S::SG_FINAL_LABEL },
    // The name of these, SG_VPG[...], is none that XML allows.
    { "GI", "GI", PAXE_VPG_VST, -1 },
    { "GJ", "GJ", PAXE_VPG_PRESET, -1 },
    { "GJM", "GJM", PAXE_VPG_MANUAL, -1 },
    { "GJN", "GJN", PAXE_VPG_LOCK, -1 },
    { "CONNECTED_TO_PARENT_SG", "GA", &S::CONNECTED_TO_PARENT_SG, -1 },
    { "CONNECTED_TO_PARENT_LV", "GB", &S::CONNECTED_TO_PARENT_LV, -1 },
    { "CONNECTED_TO_CHILD_GUI_FOLLOW_SG", "GC", &S::CONNECTED_TO_CHILD_GUI_FOLLOW_SG, -1 },
    { "CONNECTED_TO_CHILD_GUI_FOLLOW_LV", "GD", &S::CONNECTED_TO_CHILD_GUI_FOLLOW_LV, -1 },
    { "CONNECTED_TO_CHILD_FX_LABEL_LV", "GE", &S::CONNECTED_TO_CHILD_FX_LABEL_LV, -1 },
    { "CONNECTED_TO_CHILD_FX_LABEL_FX", "GF", &S::CONNECTED_TO_CHILD_FX_LABEL_FX, -1 },
    { "CONNECTED_TO_CHILD_FX_LABEL_SG", "GG", &S::CONNECTED_TO_CHILD_FX_LABEL_SG, -1 },
    { "SG_COLOR_DEFAULT", "GH", &S::SG_COLOR_DEFAULT },
    { "SG_IS_CONNECTED_TO_MASTER", "L", &S::SG_IS_CONNECTED_TO_MASTER },
    { "SG_GENERATES_PAXE_TRIGS", "LS", &S::SG_GENERATES_PAXE_TRIGS },
    { "SG_GUI_X", "MA", &S::SG_GUI_X },
    { "SG_GUI_Y", "MB", &S::SG_GUI_Y },
    { "SG_GUI_W", "MC", &S::SG_GUI_W, 0.1 },
    { "SG_GUI_H", "MD", &S::SG_GUI_H, 1 },
    { "SG_MASTER_GUI_X", "NA", &S::SG_MASTER_GUI_X, -1 },
    { "SG_MASTER_GUI_Y", "NB", &S::SG_MASTER_GUI_Y },
    { "SG_MASTER_GUI_W", "NC", &S::SG_MASTER_GUI_W, 0.1 },
    { "SG_MASTER_GUI_H", "ND", &S::SG_MASTER_GUI_H, 1 },
    { "SG_MASTER_FINAL_LABEL_X", "NE", &S::SG_MASTER_FINAL_LABEL_X, 0.5 },
    { "SG_MASTER_FINAL_LABEL_Y", "NF", &S::SG_MASTER_FINAL_LABEL_Y, 0.5 },
    { "SG_MASTER_FINAL_LABEL_HSIZE", "NG", &S::SG_MASTER_FINAL_LABEL_HSIZE, 0.25 },
    { "SG_MASTER_FINAL_LABEL_FONT", "NH", &S::SG_MASTER_FINAL_LABEL_FONT },
    { "SG_MASTER_FINAL_UNIT_X", "NI", &S::SG_MASTER_FINAL_UNIT_X, 0.5 },
    { "SG_MASTER_FINAL_UNIT_Y", "NJ", &S::SG_MASTER_FINAL_UNIT_Y, 0.5 },
    { "SG_MASTER_FINAL_UNIT_HSIZE", "NK", &S::SG_MASTER_FINAL_UNIT_HSIZE, 0.25 },
    { "SG_MASTER_FINAL_UNIT_FONT", "NL", &S::SG_MASTER_FINAL_UNIT_FONT },
    { "SG_MODE", "O", &S::SG_MODE },
    { "SG_GUI_POS_CURRENT_IN", "PA", &S::SG_GUI_POS_CURRENT_IN },
    { "SG_GUI_POS_CURRENT_OUT", "PB", &S::SG_GUI_POS_CURRENT_OUT },
    { "SG_GUI_POS_FOLLOW_OUT", "PC", &S::SG_GUI_POS_FOLLOW_OUT },
    { "SG_GUI_POS_DEFAULT", "PD", &S::SG_GUI_POS_DEFAULT },
    { "SG_SYNC", "PE", &S::SG_SYNC },
    { "SG_SYNC_PARENT", "PF", &S::SG_SYNC_PARENT },
    { "SG_SYNC_BAR_IN_SECOND", "PG", &S::SG_SYNC_BAR_IN_SECOND, 4 },
    { "SG_STICK_SECOND_LFO_TO_HOST", "PH", &S::SG_STICK_SECOND_LFO_TO_HOST, 1 },
    { "SG_GRID_XY_LINK", "PI", &S::SG_GRID_XY_LINK, 1 },
    { "SG_GRID_X", "PJ", &S::SG_GRID_X, 16 },
    { "SG_GRID_Y", "PK", &S::SG_GRID_Y, 16 },
    { "SG_GRID_SNAP", "PL", &S::SG_GRID_SNAP },
    { "SG_PENCIL_MODE", "PM", &S::SG_PENCIL_MODE },
    { "SG_GUI_SHOWS_AS", "PN", &S::SG_GUI_SHOWS_AS },
    { "SG_GUI_SHOWS_IS", "PO", &S::SG_GUI_SHOWS_IS },
    { "SG_GUI_SHOWS_AS_FORCED", "PP", &S::SG_GUI_SHOWS_AS_FORCED, -1 },
    { "SG_COLOR_", "H", &S::SG_COLOR_ },
    { "FFX_PARAM", "I", &S::FFX_PARAM },
    { "FFX_GROUP", "J", &S::FFX_GROUP },
    { "SGC_GUI_CURRENT_IN", "PQ", &S::SGC_GUI_CURRENT_IN },
    { "SGC_GUI_FOLLOW_OUT", "PS", &S::SGC_GUI_FOLLOW_OUT },
    { "SGC_P", "PT", &S::SGC_P, -1 },
    { "SG_SHAPE_MORPH_MODE", "PU", &S::SG_SHAPE_MORPH_MODE, 1 },
    { "SG_MIDIMAP_CH", "MCH", &S::SG_MIDIMAP_CH },
    { "SG_MIDIMAP_CC", "MCC", &S::SG_MIDIMAP_CC },
    { "SG_UNIT", "PV", &S::SG_UNIT },
    { "METAFLOAT0", "PW0", &S::METAFLOAT },
    { "METAINT0", "PX0", &S::METAINT, -1 },
    { "METABOOL0", "PY0", &S::METABOOL },
};

// Shape settings of a preset, in writing order.
constexpr Row presetShapeRows[]{
    { "SG_GRID_XY_LINK", "PI", &S::SG_GRID_XY_LINK, 1 },
    { "SG_GRID_X", "PJ", &S::SG_GRID_X, 16 },
    { "SG_GRID_Y", "PK", &S::SG_GRID_Y, 16 },
    { "SG_GRID_SNAP", "PL", &S::SG_GRID_SNAP },
    { "SG_PENCIL_MODE", "PM", &S::SG_PENCIL_MODE },
    { "SG_SHAPE_MORPH_MODE", "PU", &S::SG_SHAPE_MORPH_MODE, 1 },
};
// Kept apart from the shape rows because reading them is up to the caller, and writing them needs
// a channel above 0.
constexpr Row presetMidiRows[]{ { "SG_MIDIMAP_CH", "MCH", &S::SG_MIDIMAP_CH },
                                { "SG_MIDIMAP_CC", "MCC", &S::SG_MIDIMAP_CC } };
// Read and written just for nodes in meta mode.
constexpr Row presetMetaRows[]{ { "METAFLOAT0", "PW0", &S::METAFLOAT },
                                { "METAINT0", "PX0", &S::METAINT, -1 },
                                { "METABOOL0", "PY0", &S::METABOOL } };
// A single row; callers wrap it in a std::array so that forEachAttribute can loop over it.
constexpr Row presetValueRow{ "SG_GUI_POS_CURRENT_IN", "PA", &S::SG_GUI_POS_CURRENT_IN };

// Gives the fallback of one array entry, which may depend on the record itself. For kinds 0, 1 and
// 6 the entry scaleOn falls back to 1 and scaleSize to 0.341; other entries take the row's value.
double fallbackOf (const Row& row, std::size_t entry, const SG_Stored& record)
{
    // The last two view parameters of knobs that have a scale.
    using controlSetting::scaleOn, controlSetting::scaleSize;
    // Taken from the record being read or written, so during a load this field must already have
    // its new value. Writer asks with the same kind, and an entry it leaves out comes back
    // unchanged.
    const auto kind = record.SG_GUI_SHOWS_AS;
    const auto hasScale = kind == 0 || kind == 1 || kind == 6;
    if (std::holds_alternative<std::array<float, 64> SG_Stored::*> (row.member) && hasScale)
        return entry == scaleOn ? 1.0 : entry == scaleSize ? 0.341 : row.fallback;
    return row.fallback;
}

/** Calls action (name, field, fallback) for each attribute of the rows. */
template <typename Rows, typename Record, typename Action>
void forEachAttribute (const Rows& rows, Record& record, bool shortKeys, Action&& action)
{
    // Rows are handled in table order, which lets the fallback of a later row rely on a field read
    // by an earlier one.
    for (const Row& row : rows)
    {
        const juce::String name (shortKeys ? row.shortKey : row.longName);
        // The lambda is compiled once for each alternative of Member, and the branches are chosen
        // at compile time by the member's type.
        std::visit (
            [&] (auto member)
            {
                // PAXE_VPG is an index into SG_VPG and no pointer to member, so it needs its own
                // branch. A type with a size() is then taken entry by entry; text reaches the last
                // branch only as long as it offers none.
                if constexpr (std::is_same_v<decltype (member), PAXE_VPG>)
                    action (name, record.SG_VPG[member], row.fallback);
                else if constexpr (requires { (record.*member).size(); })
                    for (std::size_t i = 0; i < (record.*member).size(); ++i)
                        action (name + juce::String (i), (record.*member)[i], fallbackOf (row, i, record));
                else
                    action (name, record.*member, row.fallback);
            },
            row.member);
    }
}

// Cuts towards zero and never overflows: 2.9 gives 2, -2.9 gives -2, 1e12 gives 2147483647 and NaN
// gives 0. Without the clamp, casting a number outside the range of int would be undefined.
int toInt (double value)
{
    using Limits = std::numeric_limits<int>;
    return std::isnan (value) ? 0 : static_cast<int> (std::clamp<double> (value, Limits::min(), Limits::max()));
}

// Infinity and NaN in a document count as missing, so they don't reach a field.
double readReal (const juce::XmlElement& element, juce::StringRef name, double fallback)
{
    const auto value = element.getDoubleAttribute (name, fallback);
    return std::isfinite (value) ? value : fallback;
}

// The test comes after narrowing: 1e39 is finite as a double but infinite in single precision, and
// so yields the fallback.
float readFloat (const juce::XmlElement& element, juce::StringRef name, float fallback)
{
    const auto value = static_cast<float> (element.getDoubleAttribute (name, fallback));
    return std::isfinite (value) ? value : fallback;
}

// Goes through double, which holds every int exactly. A stored 3.7 reads as 3, and a number too
// large for int stops at the limit instead of wrapping.
int readInt (const juce::XmlElement& element, juce::StringRef name, int fallback)
{
    return toInt (readReal (element, name, fallback));
}

/** Reads an attribute into its field. */
struct Reader
{
    // Held by reference, so the element must outlive the Reader.
    const juce::XmlElement& element;
    // Matters here for floats alone, whose scale differs between the forms; forEachAttribute has
    // already picked the names.
    bool shortKeys;

    // These overloads take the field by non-const reference, which allows no conversion, so the
    // field's exact type decides which one runs.
    void operator() (const juce::String& name, int& field, double fallback) const
    {
        field = readInt (element, name, toInt (fallback));
    }
    void operator() (const juce::String& name, bool& field, double fallback) const
    {
        field = element.getBoolAttribute (name, fallback != 0.0);
    }
    // Stored as the plain number in both forms.
    void operator() (const juce::String& name, double& field, double fallback) const
    {
        field = readReal (element, name, fallback);
    }
    // The detour through a signed 64-bit integer lets a negative number wrap to its 32-bit
    // pattern: -1 reads as 4294967295. A direct cast from a negative double would be undefined.
    void operator() (const juce::String& name, std::uint32_t& field, double fallback) const
    {
        // Just below 2^63, about 9.22e18, so the cast to std::int64_t stays in range.
        constexpr double largest = 9.0e18;
        const auto value = std::clamp (readReal (element, name, fallback), -largest, largest);
        field = static_cast<std::uint32_t> (static_cast<std::int64_t> (value));
    }
    // The row's fallback is ignored: missing text reads as empty, which matches Writer leaving
    // empty text out.
    void operator() (const juce::String& name, FixedText<128>& field, double) const
    {
        field = element.getStringAttribute (name).toStdString();
    }
    // The long form holds the number itself, the short form whole steps: 34100 gives 0.341.
    void operator() (const juce::String& name, float& field, double fallback) const
    {
        // Set first, because in the short form a missing attribute leaves the field untouched
        // below.
        field = static_cast<float> (fallback);
        if (! shortKeys)
            field = readFloat (element, name, field);
        else if (const auto stored = readInt (element, name, missingReal); stored != missingReal)
            field = static_cast<float> (stored / realScale);
    }
};

/** Writes a field as its attribute, unless it has the value that a missing attribute means. */
struct Writer
{
    juce::XmlElement& element;
    bool shortKeys;

    // Each overload must skip exactly the value that Reader would fill in for a missing attribute,
    // hence the same toInt here as there.
    void operator() (const juce::String& name, int field, double fallback) const
    {
        if (field != toInt (fallback))
            element.setAttribute (name, field);
    }
    void operator() (const juce::String& name, bool field, double fallback) const
    {
        if (field != (fallback != 0.0))
            element.setAttribute (name, field ? 1 : 0);
    }
    void operator() (const juce::String& name, double field, double fallback) const
    {
        if (field != fallback)
            element.setAttribute (name, field);
    }
    // Goes out as text, because an int attribute could not hold values above 2147483647. Rows of
    // this type need a fallback of 0 or more, as the cast of a negative double to unsigned is
    // undefined.
    void operator() (const juce::String& name, std::uint32_t field, double fallback) const
    {
        if (field != static_cast<std::uint32_t> (fallback))
            element.setAttribute (name, juce::String (field));
    }
    void operator() (const juce::String& name, const FixedText<128>& field, double) const
    {
        if (! field.empty())
            element.setAttribute (name, juce::String::fromUTF8 (field.c_str()));
    }
    void operator() (const juce::String& name, float field, double fallback) const
    {
        // The fallback is narrowed before comparing. A float field set to 0.1 differs from the
        // double 0.1, so without the cast the default would be written each time.
        if (field == static_cast<float> (fallback))
            return;
        // Rounds to the nearest step, so 0.341 becomes 34100 even if single precision holds it
        // slightly too low. toInt caps values beyond the range of int.
        if (shortKeys)
            element.setAttribute (name, toInt (std::floor (static_cast<double> (field) * realScale + 0.5)));
        else
            element.setAttribute (name, static_cast<double> (field));
    }
};

/** Finds children by name, whatever its case. Quick when they are asked for in the order of the document. */
class Children
{
public:
    explicit Children (const juce::XmlElement& element)
        : parent (element)
        , next (element.getFirstChildElement())
    {
    }

    // Tries the child after the last hit, then searches from the first child on. Asking for S0,
    // S1, S2 in document order therefore takes one comparison each, where a fresh search each time
    // would grow with the square of the count. Returns null if no child has the name.
    const juce::XmlElement* find (const juce::String& name)
    {
        auto* found = next;
        if (found == nullptr || ! found->getTagName().equalsIgnoreCase (name))
            for (found = parent.getFirstChildElement(); found != nullptr; found = found->getNextElement())
                if (found->getTagName().equalsIgnoreCase (name))
                    break;
        // A miss leaves the position alone, so the next name in order is still found at once.
        if (found != nullptr)
            next = found->getNextElement();
        return found;
    }

private:
    // Held by reference; the element must outlive this object and keep its children while it is in
    // use.
    const juce::XmlElement& parent;
    // Null at the end of the list, which sends the next search back to the first child.
    const juce::XmlElement* next;
};

// The names are the same in the long and the short form. HS tells load_XML_ALL_LFO_SHAPE how many
// children, SH0 onwards, to ask for.
void storeShapes (juce::XmlElement& node, const std::vector<PAXE_SHAPE_Store>& shapes)
{
    auto* all = node.createNewChildElement ("all_shapes");
    all->setAttribute ("HS", static_cast<int> (shapes.size()));
    for (std::size_t i = 0; i < shapes.size(); ++i)
        SG::fill_XML_LFO_SHAPE (*all, shapes[i], "SH" + juce::String (i));
}

/** What playing divides by. */
void makePlayable (SG_Stored& record)
{
    // Grid sizes end up from 1 to 64: a stored 0 becomes 1 and 200 becomes 64.
    constexpr int mostGridSteps = 64; // the window draws a line for each
    record.SG_GRID_X = std::clamp (record.SG_GRID_X, 1, mostGridSteps);
    record.SG_GRID_Y = std::clamp (record.SG_GRID_Y, 1, mostGridSteps);
    // Zero or a negative number gives way to the value of a fresh SG_Stored.
    if (record.SG_SYNC_BAR_IN_SECOND <= 0.0)
        record.SG_SYNC_BAR_IN_SECOND = SG_Stored().SG_SYNC_BAR_IN_SECOND;
}
} // namespace

// Overwrites every field listed in nodeRows. With a null element they all take their fallbacks,
// while the shapes stay as they were.
void SG::load_XML_this (const juce::XmlElement* element, bool shortKeys)
{
    // Has no attributes, so each read from it yields the fallback. Being static, it outlives the
    // Reader that refers to it.
    static const juce::XmlElement nothing ("NONE");
    forEachAttribute (nodeRows, SG_PROPS, shortKeys, Reader{ element != nullptr ? *element : nothing, shortKeys });
    makePlayable (SG_PROPS);

    // A node that names itself here is disconnected. The test needs the node's own ids, so it has
    // to follow the reading of the rows.
    if (SG_PROPS.CONNECTED_TO_CHILD_GUI_FOLLOW_LV == SG_PROPS.ID_LV
        && SG_PROPS.CONNECTED_TO_CHILD_GUI_FOLLOW_SG == SG_PROPS.ID_SG)
        SG_PROPS.CONNECTED_TO_CHILD_GUI_FOLLOW_LV = SG_PROPS.CONNECTED_TO_CHILD_GUI_FOLLOW_SG = -1;

    SG_PROPS.SG_FAST_PROCESS = -1; // worked out from the old shapes

    if (element != nullptr)
    {
        // Must come after the rows, since SG_IS_CONNECTED_TO_MASTER and SG_GUI_SHOWS_AS decide
        // whether the stored shapes are read. Without an all_shapes child the present shapes
        // remain.
        load_XML_ALL_LFO_SHAPE (Children (*element).find ("all_shapes"));
        Update_Morph();
    }
}

// Counterpart of load_XML_this, which must be given the same shortKeys to find the names and undo
// the scale. Fields at their fallback leave no attribute.
void SG::store_XML_this (juce::XmlElement& element, bool shortKeys) const
{
    forEachAttribute (nodeRows, SG_PROPS, shortKeys, Writer{ element, shortKeys });
    storeShapes (element, SG_LFO_SHAPE);
}

// Changes what a preset covers and nothing else. Unlike load_XML_this, a null element leaves the
// node as it is.
void SG::load_XML_this_PRESET (const juce::XmlElement* element, bool shortKeys, bool withMidi)
{
    if (element == nullptr)
        return;

    const Reader read{ *element, shortKeys };
    forEachAttribute (std::array{ presetValueRow }, SG_PROPS, shortKeys, read);
    // The preset stores one position. Copying it to the other two keeps them from holding values
    // from before the load.
    SG_PROPS.SG_GUI_POS_CURRENT_OUT = SG_PROPS.SG_GUI_POS_FOLLOW_OUT = SG_PROPS.SG_GUI_POS_CURRENT_IN;

    // A missing flag counts as true, so a preset without it still has its shape settings read.
    if (element->getBoolAttribute (shortKeys ? "HS" : "has_shape", true))
    {
        forEachAttribute (presetShapeRows, SG_PROPS, shortKeys, read);
        makePlayable (SG_PROPS);
        if (withMidi)
            forEachAttribute (presetMidiRows, SG_PROPS, shortKeys, read);
        load_XML_ALL_LFO_SHAPE (Children (*element).find ("all_shapes"));
    }
    Update_Morph();

    // The mode is not part of a preset, so the node's present mode decides whether these are read.
    if (SG_PROPS.SG_MODE == sgMode::meta)
        forEachAttribute (presetMetaRows, SG_PROPS, shortKeys, read);
}

// Reads a preset's value without touching a node: it goes into a temporary record of which nothing
// else is used. In the short form a PA of 50000 gives 0.5; without the attribute the result is 0.
float SG::presetValueIn (const juce::XmlElement& element, bool shortKeys)
{
    SG_Stored props;
    forEachAttribute (std::array{ presetValueRow }, props, shortKeys, Reader{ element, shortKeys });
    return props.SG_GUI_POS_CURRENT_IN;
}

// Presets are written in the short form, so load_XML_this_PRESET has to read them with shortKeys
// on.
void SG::store_XML_this_PRESET (juce::XmlElement& element, bool hasShape) const
{
    const Writer write{ element, true };
    // In other modes PA is left out, which reads back as 0.
    if (SG_PROPS.SG_MODE == sgMode::follow)
        forEachAttribute (std::array{ presetValueRow }, SG_PROPS, true, write);

    // Written even when it is 0, because the loader takes a missing flag for true. Here HS is a
    // flag; inside all_shapes the same name holds a count.
    element.setAttribute ("HS", hasShape ? 1 : 0);
    if (hasShape)
    {
        forEachAttribute (presetShapeRows, SG_PROPS, true, write);
        storeShapes (element, SG_LFO_SHAPE);
    }
    if (SG_PROPS.SG_MIDIMAP_CH > 0)
        forEachAttribute (presetMidiRows, SG_PROPS, true, write);
    if (SG_PROPS.SG_MODE == sgMode::meta)
        forEachAttribute (presetMetaRows, SG_PROPS, true, write);
}

// Replaces all shapes of the node, or none if the element is null. The settings that the master
// test looks at must be in place before the call.
void SG::load_XML_ALL_LFO_SHAPE (const juce::XmlElement* allShapes)
{
    if (allShapes == nullptr)
        return;

    history.reset();
    SG_LFO_SHAPE.clear();
    // Such a node gets a single ramp whatever the document holds; kind 5 is exempt and reads its
    // own shapes.
    if (SG_PROPS.SG_IS_CONNECTED_TO_MASTER && SG_PROPS.SG_GUI_SHOWS_AS != 5)
    {
        SG_LFO_SHAPE.push_back (PAXE_SHAPE_Store::ramp());
        return;
    }

    // The count may stand under either of two names, with shape_size taking precedence. The
    // fallback -1 marks it as absent, which a real count of 0 would not.
    auto count = readInt (*allShapes, "shape_size", -1);
    if (count == -1)
        count = readInt (*allShapes, "HS", 0);
    // Limits what a document can ask for. A negative count passes through and simply makes the
    // loop below run zero times.
    count = std::min (count, static_cast<int> (maxShapes));

    Children children (*allShapes);
    for (int i = 0; i < count; ++i)
    {
        const auto* element = children.find ("SH" + juce::String (i));
        // A gap in the numbering ends the list, whatever the count says.
        if (element == nullptr)
            break;
        // A shape that can't be read is skipped, and the ones after it move up by one place.
        if (auto shape = load_XML_LFO_SHAPE (element))
            SG_LFO_SHAPE.push_back (std::move (*shape));
    }
}

// Returns nothing for a null element or when a segment is missing: a shape is taken whole or not
// at all.
std::optional<PAXE_SHAPE_Store> SG::load_XML_LFO_SHAPE (const juce::XmlElement* element)
{
    if (element == nullptr)
        return {};

    PAXE_SHAPE_Store shape;
    shape.ST = readFloat (*element, "ST", 0.0f);
    shape.SP = readFloat (*element, "SP", 1.0f);
    shape.LI = element->getBoolAttribute ("LI", false);

    // A stored shape never counts as driven by the grid composer.
    if (element->hasAttribute ("eS0"))
        for (const auto i : std::array<std::size_t, 7>{ 0, 1, 2, 3, 4, 19, 21 })
            shape.eS[i] = readInt (*element, "eS" + juce::String (i), 0);
    // Both entries come straight from the document and are forced into range: a repeats of 7
    // becomes 2, a level of -5 becomes -1.
    shape.eS[grid::field::repeats] = std::clamp (shape.eS[grid::field::repeats], 0, 2);
    shape.eS[grid::field::level] = std::clamp (shape.eS[grid::field::level], -1, 3);

    Children children (*element);
    const auto count = readInt (*element, "nos", 1);
    for (int i = 0; i < count; ++i)
    {
        // The count is not capped, but the first missing child ends the loop, so a huge number
        // costs no more than the segments that exist.
        const auto* s = children.find ("S" + juce::String (i));
        if (s == nullptr)
            return {};
        const auto read = [s] (const char* name, double fallback) { return s->getDoubleAttribute (name, fallback); };
        // The numbers are in the units that fill_XML_LFO_SHAPE writes: 64ths across, 100000ths for
        // the rest. The fallbacks describe one segment over the full width, from 0 to 1, with both
        // curve values at 0.5.
        shape.add_segment_abcdef (read ("a", 0.0), read ("b", 0.0), read ("c", 50000.0), read ("d", 50000.0),
                                  read ("e", 64.0), read ("f", 100000.0));
    }
    return shape;
}

// A shape without segments adds no child.
void SG::fill_XML_LFO_SHAPE (juce::XmlElement& parent, const PAXE_SHAPE_Store& shape, const juce::String& name)
{
    if (shape.segments.empty())
        return;

    auto* element = parent.createNewChildElement (name);
    element->setAttribute ("nos", static_cast<int> (shape.segments.size()));
    element->setAttribute ("ST", static_cast<double> (shape.ST));
    element->setAttribute ("SP", static_cast<double> (shape.SP));
    element->setAttribute ("LI", shape.LI ? 1 : 0);
    // All entries are written, though load_XML_LFO_SHAPE takes back just 0 to 4, 19 and 21.
    for (std::size_t i = 0; i < shape.eS.size(); ++i)
        element->setAttribute ("eS" + juce::String (i), shape.eS[i]);

    for (std::size_t i = 0; i < shape.segments.size(); ++i)
    {
        const auto& s = shape.segments[i];
        auto* child = element->createNewChildElement ("S" + juce::String (i));
        const auto write = [child] (const char* attribute, float value)
        { child->setAttribute (attribute, static_cast<double> (value)); };
        // Whole steps, rounded down. A step that was read may lie a hair below itself in single precision: without the
        // slack a shape that is saved again and again would sink.
        const auto scaled = [] (float value)
        {
            // A step of 34100 that comes back as 34099.996 would be cut to 34099; with the slack
            // it stays 34100. The slack is small enough that 34100.5 still goes down to 34100.
            constexpr float slack = 0.02f;
            return std::floor (value * 100000.0f + slack);
        };

        // Horizontal positions are not rounded: an X1 of 0.25 is written as 16.
        write ("a", s.X1 * 64.0f);
        write ("b", scaled (s.Y1));
        // A missing c or d reads as 50000, which is 0.5, so that value can be left out. The other
        // four are written each time.
        if (s.CX != 0.5f)
            write ("c", scaled (s.CX));
        if (s.CY != 0.5f)
            write ("d", scaled (s.CY));
        write ("e", s.X2 * 64.0f);
        write ("f", scaled (s.Y2));
    }
}
