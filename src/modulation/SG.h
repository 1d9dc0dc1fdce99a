#pragma once

#include "modulation/SG_Address.h"
#include "modulation/ShapeHistory.h"
#include "tables/FixedText.h"
#include "tables/UnitIds.h"

#include <array>
#include <cstdint>
#include <juce_core/juce_core.h>
#include <optional>
#include <string_view>
#include <vector>

/** The 18 inputs of a node, each of which another node may drive. Their order is saved in documents. */
namespace sgc
{
enum Component : std::size_t
{
    in,
    up,
    down,
    inertia,
    morph,
    rate,
    sync,
    rec,
    range,
    offset,
    attack,
    decay,
    sustain,
    release,
    trig,
    other,
    proc,
    mixer,
    count
};

struct Row
{
    std::string_view name;
    float initial;
    std::string_view caption; // before its value
    int unit;                 // of its value; -1: what Sync says, see syncStep::unitOf
};

inline constexpr std::array<Row, count> rows{ {
    { "In", 0.0f, "In : ", unit::percent },
    { "Up", 0.0f, "Slide Up : ", unit::slide },
    { "Down", 0.0f, "Slide Dw : ", unit::slide },
    { "Inertia", 0.0f, "Inertia : ", unit::percent },
    { "MORPH", 0.0f, "Shape : ", unit::percent },
    { "Rate", 0.81f, "Rate : ", -1 },
    { "Sync", 0.0f, "Sync : ", unit::rateSync },
    { "REC", 0.5f, "LFO Rec: ", unit::record },
    { "Range", 1.0f, "Range : ", unit::percent },
    { "Offset", 0.5f, "Offset: ", unit::percent },
    { "A", 0.0f, "Attack : ", unit::seconds },
    { "D", 0.1f, "Decay : ", unit::seconds },
    { "S", 0.5f, "Sustain : ", unit::percent },
    { "R", 0.2f, "Release : ", unit::seconds },
    { "Trig", 0.0f, "EnvTrig : ", unit::onOff },
    { "Other", 0.0f, "Other : ", unit::percent },
    { "Proc", 0.0f, "Proc : ", unit::process },
    { "Mixer", 0.5f, "Mixer: ", unit::percentBipolar },
} };

using Values = std::array<float, count>;

constexpr Values initialValues()
{
    Values values{};
    for (std::size_t c = 0; c < count; ++c)
        values[c] = rows[c].initial;
    return values;
}
} // namespace sgc

/** Values of SG_MODE. Saved in documents. */
namespace sgMode
{
constexpr int follow = 0;   // bends its input by its shape
constexpr int play = 1;     // plays its shape in time
constexpr int envelope = 3; // attack, decay, sustain, release
constexpr int copyParent = 4;
constexpr int meta = 6; // carries a stored value, computes nothing
} // namespace sgMode

/** Entries of SG_VPG. */
enum PAXE_VPG : std::size_t
{
    PAXE_VPG_VST,    // host-parameter slot
    PAXE_VPG_PRESET, // preset slot
    PAXE_VPG_MANUAL, // manual slot
    PAXE_VPG_LOCK    // lock group
};

/** What a document stores of a node. -1 in a link, a slot or a forced kind: none. */
struct SG_Stored
{
    // Who it is. Parameters of an effect have level -1 and the slot's number in ID_FX.
    int ID_RK = 0;
    int ID_LV = 0;
    int ID_FX = 0;
    int ID_SG = 0; // index within its level or slot; -1 once dropped
    FixedText<128> SG_NAME;
    FixedText<128> SG_FINAL_LABEL; // caption, then marks between colons

    // What it does.
    int SG_MODE = sgMode::play;
    bool SG_IS_CONNECTED_TO_MASTER = false; // the main view shows it
    bool SG_GENERATES_PAXE_TRIGS = false;
    int SG_UNIT = 0;

    // Values, 0 to 1.
    float SG_GUI_POS_CURRENT_IN = 0.0f;
    float SG_GUI_POS_CURRENT_OUT = 0.0f; // after the shape
    float SG_GUI_POS_FOLLOW_OUT = 0.0f;  // after slide and Proc
    float SG_GUI_POS_DEFAULT = 0.0f;
    sgc::Values SGC_GUI_CURRENT_IN = sgc::initialValues(); // without entry in, which is SG_GUI_POS_CURRENT_IN
    sgc::Values SGC_GUI_FOLLOW_OUT = sgc::initialValues(); // entry morph is the morph position

    // Links. Within one rack, as level and index.
    std::array<int, sgc::count> SGC_P = noLinks(); // index, on the same level, of the node that drives a component
    int CONNECTED_TO_PARENT_SG = -1;               // the node whose value this one follows
    int CONNECTED_TO_PARENT_LV = -1;
    int CONNECTED_TO_CHILD_GUI_FOLLOW_SG = -1; // the node whose value the view shows for this one
    int CONNECTED_TO_CHILD_GUI_FOLLOW_LV = -1;
    int CONNECTED_TO_CHILD_FX_LABEL_LV = -1; // the node that supplies the text of this one's value
    int CONNECTED_TO_CHILD_FX_LABEL_FX = -1;
    int CONNECTED_TO_CHILD_FX_LABEL_SG = -1;
    std::array<int, 4> SG_VPG{ -1, -1, -1, -1 }; // indexed by PAXE_VPG
    int SG_MIDIMAP_CH = -1;                      // 1 to 16; below 1: none
    int SG_MIDIMAP_CC = -1;

    // Time.
    int SG_SYNC = 0;        // step of the Sync component: what Rate means
    int SG_SYNC_PARENT = 0; // the same of the node that Rate comes from
    double SG_SYNC_BAR_IN_SECOND = 4.0;
    bool SG_STICK_SECOND_LFO_TO_HOST = true;

    // Shapes.
    int SG_SHAPE_MORPH_MODE = 1; // 0 stepped, 1 eased, else linear

    // Curve editor.
    int SG_GRID_XY_LINK = 1;
    int SG_GRID_X = 16; // at least 1
    int SG_GRID_Y = 16;
    int SG_GRID_SNAP = 0;
    int SG_PENCIL_MODE = 0;

    // Place and look. Fractions of the view that holds it.
    int SG_GUI_SHOWS_AS = 0; // kind of element; 5: a shape
    int SG_GUI_SHOWS_IS = 0;
    int SG_GUI_SHOWS_AS_FORCED = -1;
    float SG_GUI_X = 0.0f;
    float SG_GUI_Y = 0.0f;
    float SG_GUI_W = 0.1f;
    float SG_GUI_H = 1.0f;
    float SG_MASTER_GUI_X = -1.0f; // in the main view; -1: not placed
    float SG_MASTER_GUI_Y = 0.0f;
    float SG_MASTER_GUI_W = 0.1f;
    float SG_MASTER_GUI_H = 1.0f;
    float SG_MASTER_FINAL_LABEL_X = 0.5f;
    float SG_MASTER_FINAL_LABEL_Y = 0.5f;
    float SG_MASTER_FINAL_LABEL_HSIZE = 0.25f;
    float SG_MASTER_FINAL_LABEL_FONT = 0.0f;
    float SG_MASTER_FINAL_UNIT_X = 0.5f;
    float SG_MASTER_FINAL_UNIT_Y = 0.5f;
    float SG_MASTER_FINAL_UNIT_HSIZE = 0.25f;
    float SG_MASTER_FINAL_UNIT_FONT = 0.0f;
    int SG_COLOR_DEFAULT = 0;                  // index of the level's colour
    std::array<std::uint32_t, 13> SG_COLOR_{}; // ARGB, by controlColour
    std::array<float, 64> FFX_PARAM{};         // by controlSetting
    std::array<bool, 4> FFX_GROUP{};

    // Value of a meta node.
    float METAFLOAT = 0.0f;
    int METAINT = 0;
    bool METABOOL = false;

    bool operator== (const SG_Stored&) const = default;

private:
    static constexpr std::array<int, sgc::count> noLinks()
    {
        std::array<int, sgc::count> links{};
        links.fill (-1);
        return links;
    }
};

/** What the engine computes and keeps between slices. No document holds it. */
struct SG_Engine
{
    bool SG_ON_SWITCH = false; // the parameter switches its effect on and off
    bool isDryWet = false;     // the parameter is its effect's main dry/wet
    bool SG_FX_ACTIVE = true;  // the node's effect is heard at present
    bool SG_RESYNC = false;    // the phase must be taken from the song's position again

    // The component works like a node that stands still. Left alone, some components do nothing at all.
    std::array<bool, sgc::count> isSetByHand{};

    // The shape as a simple function; see is_in_out_fast_process.
    int SG_FAST_PROCESS = -1; // its kind, 0 to 9; -1: not yet known
    float SG_FAST_A = 1.0f;
    float SG_FAST_B = 0.0f;
    float SG_FAST_C = 1.0f;
    float SG_FAST_D = 0.0f;
    float SG_FAST_KNEE = 0.5f;

    // The shape editor plays the shape that it shows instead of a mix, until MORPH moves. -1: it doesn't.
    float heldMorph = -1.0f;   // the position that plays ...
    float heldMorphAt = -1.0f; // ... for as long as MORPH stands here

    // Playback, in cycles.
    double SG_PHASE = 0.0;
    double SG_PHASE_INC = 1.0 / 44100.0; // a sample
};

/** What the window shows of a node, and what was last sent to it. No document holds it. */
struct SG_View
{
    // Set by whoever changes something, cleared by the processor's knob update when it has sent it.
    bool SG_ENGINE_UPDATED = false; // the three values
    bool SG_MORPH_REBUILD = false;  // the shape
    bool SG_TRAIL_UPDATED = false;  // the trail
    bool visibilityChanged = false;

    bool isVisible = true;
    bool isExcluded = false; // a fixed picture: no preset, MIDI map or search takes it

    int masterIndex = -1;    // in the chain's list of what the main view shows
    int hostParamIndex = -1; // in the chain's list of host parameters

    // Last values sent. -1: send again.
    float sentCurrentIn = -1.0f;
    float sentCurrentOut = -1.0f;
    float sentFollowOut = -1.0f;

    // Last value text sent, and how often it was asked for since.
    int sentLabelUnit = -1;
    float sentLabelValue = -1.0f;
    int labelRepeats = 0;

    /** The next value text goes out whatever was sent before. */
    void forgetLabel() noexcept
    {
        sentLabelUnit = -1;
        sentLabelValue = -1.0f;
        labelRepeats = 0;
    }

    // Where the shape played lately: two points, written in turn. SG_TRAIL_INDEX is the one written next.
    std::array<float, 2> SG_TRAIL_IN{};
    std::array<float, 2> SG_TRAIL_OUT{};
    std::array<float, 2> SG_TRAIL_GLOW{};
    int SG_TRAIL_INDEX = 0;
    bool trailOn = false; // the points are valid
};

/** The record of a node. Plain data: copying it copies everything but the shapes. */
struct SG_Record : SG_Stored, SG_Engine, SG_View
{
    /** What a knob of the shape-generator editor sets. The processor must plan anew afterwards. */
    void setComponent (std::size_t component, float value) noexcept
    {
        SGC_GUI_CURRENT_IN[component] = SGC_GUI_FOLLOW_OUT[component] = value;
        isSetByHand[component] = true;
        if (component == sgc::range || component == sgc::offset)
            isSetByHand[sgc::range] = isSetByHand[sgc::offset] = true; // one says nothing without the other
    }
};

/** One shape generator: the node that stands behind every control. It bends its input by a shape, plays a shape in
    time or runs an envelope; SG_Processor computes it.

    The engine's nodes belong to the chain (or to an effect slot) and to the thread that drives the engine. Editors
    work on copies, which travel in messages. */
class SG
{
public:
    /** A node with one straight ramp. */
    SG();

    /** The same record and shapes. */
    SG (const SG&);
    SG& operator= (const SG&);
    SG (SG&&) noexcept = default;
    SG& operator= (SG&&) noexcept = default;
    ~SG() = default;

    SG_Record SG_PROPS;
    SG_Address address() const noexcept { return { SG_PROPS.ID_RK, SG_PROPS.ID_LV, SG_PROPS.ID_SG }; }

    /** The shapes that the morph position moves through. At most maxShapes. Call Update_Morph after any change. */
    std::vector<PAXE_SHAPE_Store> SG_LFO_SHAPE;
    static constexpr std::size_t maxShapes = 10;

    /** What hands did to them, from the first change or the shape editor's first look on; none once a document brings
        others. */
    std::shared_ptr<ShapeHistory> history;
    int shapeSteps = 0; // counts what hands had the engine do to them

    /** What a node derives from its shapes, to morph between them. */
    struct Morph
    {
        /** Takes no memory when it was made for as many shapes of the same size or larger. */
        void update (const std::vector<PAXE_SHAPE_Store>& shapes);

        // Entry k: shape k and shape k + 1, cut to the same number of segments.
        std::vector<PAXE_SHAPE_Store> start, end;

        PAXE_SHAPE_Store mix; // at the present position
        std::vector<int> match;
    };

    /** Renews what was derived from the shapes. */
    void Update_Morph();

    /** Exchanges the memory for that. Call Update_Morph afterwards. */
    void swapMorph (Morph& sized) noexcept { std::swap (morph, sized); }

    /** Position between the shapes, 0 to 1. While the grid composes the last shape, that one is heard whatever the
        component says; while the shape editor shows one, that one. */
    float morphPosition() const noexcept;

    /** The grid composes the last shape, which is heard whatever MORPH says. */
    bool playsLastShape() const noexcept;

    /** The shape that plays: the mix at the present morph position, rebuilt first when position or shapes changed.
        Allocates only when Update_Morph could not foresee the size. Sets changed when the view must hear of it. */
    PAXE_SHAPE_Store& Update_SG_LFO_SHAPE_MORPHED (bool* changed = nullptr, bool force = false);

    /** As above without a look at what changed: the mix of the last update. */
    const PAXE_SHAPE_Store& currentMix() const noexcept { return morph.mix; }

    /** Another one after each update that renewed the mix. No two nodes ever have the same. */
    std::uint32_t mixNumber() const noexcept { return morph_number; }

    PAXE_SHAPE_Store get_Current_Morph_Mix() const;

    /** The first shape, by which a node bends its input. */
    PAXE_SHAPE_Store get_Current_Follow_Curve() const;

    /** Makes result shape a, cut to the number of segments of b if that has more. Points that both have stay where they
        are. `match` is for its notes. */
    static void Create_Morph_Extra_Point (const PAXE_SHAPE_Store& a, const PAXE_SHAPE_Store& b,
                                          PAXE_SHAPE_Store& result, std::vector<int>& match);

    /** What the shape does to a value x, when that is a simple function:
            1 to 7   A x + B
            8        A x + B below the knee, C x + D from there
            9        A below the knee, B from there
            0        none of these: look the shape up */
    int is_in_out_fast_process();

    // Documents. shortKeys: the document uses the short attribute names and writes reals as integers. A missing
    // attribute takes its default. Whatever a document holds, the node comes out fit to play.

    /** Everything that the structure document holds of a node. */
    void load_XML_this (const juce::XmlElement*, bool shortKeys);
    void store_XML_this (juce::XmlElement&, bool shortKeys) const;

    /** What a preset holds of a node. Leaves the rest as it is. */
    void load_XML_this_PRESET (const juce::XmlElement*, bool shortKeys, bool withMidi);

    /** Where a node's control stands in what a preset holds of it. */
    static float presetValueIn (const juce::XmlElement&, bool shortKeys);

    /** Writes it, in the short form. hasShape: the node's element in the main view is one of the shape modes. */
    void store_XML_this_PRESET (juce::XmlElement&, bool hasShape) const;

    void load_XML_ALL_LFO_SHAPE (const juce::XmlElement* allShapes);

    /** One shape. Nothing when the element is missing or lacks a segment that it announces. */
    static std::optional<PAXE_SHAPE_Store> load_XML_LFO_SHAPE (const juce::XmlElement*);

    /** Appends it to parent. A shape without segments writes nothing. */
    static void fill_XML_LFO_SHAPE (juce::XmlElement& parent, const PAXE_SHAPE_Store&, const juce::String& name);

    // Files of a single shape, such as the clipboard. Message thread.

    /** An existing file stays as it was when the new one cannot be written; the answer is false then. */
    static bool Save_Shape_to_Path (const juce::File&, const PAXE_SHAPE_Store&);
    static std::optional<PAXE_SHAPE_Store> Load_Current_Shape_from_Path (const juce::File&);
    static std::optional<PAXE_SHAPE_Store> Load_Current_Shape_from_Clipboard();

private:
    /** Where the morph position lies in the list of shapes. */
    struct MorphPlace
    {
        std::size_t shape = 0;
        float towardsNext = 0.0f; // 0: the shape itself
    };
    MorphPlace morphPlace() const noexcept;
    void mixInto (PAXE_SHAPE_Store&, const MorphPlace&) const;
    int classifyShape() noexcept;

    Morph morph;

    // What the mix was made for.
    float morph_cached_position = -1.0f;
    int morph_cached_mode = -1;
    std::size_t morph_cached_count = 0;
    bool morph_dirty = true;
    std::uint32_t morph_number = 0;
};
