/*
 * Brings the master nodes back into order after a change of the structure and derives from them
 * what the engine and the view work with. Rebuild_FX_and_send_to_GUI leads: it drops unused nodes,
 * numbers the rest without gaps, closes empty levels, then renews the drawing list, the host
 * parameters' links and the processors. Nodes refer to each other by level and index instead of by
 * pointer, so a renumbering also has to rewrite the links in sg_list and in the slots' parameters.
 * are_they_parent_and_child decides what counts as dependence, both for dropping nodes and for
 * choosing how a control looks.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "modulation/SG_Processor.h"
#include "tables/StepIndex.h"

#include <algorithm>
#include <numeric>

namespace
{
constexpr int procSteps = 47;

/** Every node that can depend on another: the master nodes, then the slots' parameters. */
template <typename Action>
void forEachDependant (const Engine_FX_Chain& chain, Action&& action)
{
    for (auto& sg : chain.sg_list)
        action (*sg);
    for (auto& slot : chain.slot_fx)
        for (auto& sg : slot->parameters())
            action (*sg);
}

// Only parent and modulator links count; a GUI_FOLLOW link alone keeps no node. A link of the node
// to itself is left out, or it would hold itself in the chain.
bool drivesNothing (const Engine_FX_Chain& chain, const SG& node)
{
    bool drives = false;
    forEachDependant (chain,
                      [&] (const SG& other)
                      {
                          drives = drives
                                   || (&other != &node
                                       && Engine_FX_Chain::are_they_parent_and_child (node, other)
                                              != Engine_FX_Chain::Relation::none);
                      });
    return ! drives;
}

/** Drops nodes on which nothing depends, and then those on which only they depended. */
void dropUnused (Engine_FX_Chain& chain)
{
    // Repeats until a pass drops nothing, because a node can lose its last dependant after its
    // turn. With A over B over C listed in this order and nothing below C, the passes drop C, then
    // B, then A, and the fourth ends the loop.
    for (bool dropped = true; dropped;)
    {
        dropped = false;
        for (auto& sg : chain.sg_list)
        {
            auto& props = sg->SG_PROPS;
            // Marked nodes stay in the list until the loop is over and have to be skipped: dropped
            // anew on each pass, they could keep it from ending.
            if (props.ID_SG < 0 || ! drivesNothing (chain, *sg))
                continue;

            // Clearing the node's own links is what frees the nodes above it, which no longer find
            // it as a dependant. Erasing it here would invalidate the running iteration.
            props.ID_SG = props.ID_LV = -1;
            props.CONNECTED_TO_PARENT_LV = props.CONNECTED_TO_PARENT_SG = -1;
            props.SGC_P.fill (-1);
            dropped = true;
        }
    }
    std::erase_if (chain.sg_list, [] (auto& sg) { return sg->SG_PROPS.ID_SG < 0; });
}

// Level and index form one address and change only together: index 3 on another level is a
// different node.
void relink (int& level, int& index, int oldLevel, int oldIndex, int newLevel, int newIndex)
{
    if (level == oldLevel && index == oldIndex)
    {
        level = newLevel;
        index = newIndex;
    }
}

void relink (SG_Stored& props, int oldLevel, int oldIndex, int newLevel, int newIndex)
{
    relink (props.CONNECTED_TO_PARENT_LV, props.CONNECTED_TO_PARENT_SG, oldLevel, oldIndex, newLevel, newIndex);
    relink (props.CONNECTED_TO_CHILD_GUI_FOLLOW_LV, props.CONNECTED_TO_CHILD_GUI_FOLLOW_SG, oldLevel, oldIndex,
            newLevel, newIndex);
}

bool isModulated (const SG_Stored& props)
{
    return std::any_of (props.SGC_P.begin(), props.SGC_P.end(), [] (int link) { return link != -1; });
}

bool hasParent (const SG_Stored& props) { return props.CONNECTED_TO_PARENT_SG != -1; }

/** The kind of control that suits what a free node moves: what stands at the ends of all links below it, or else the
    component that it drives. */
int kindFromChildren (const Engine_FX_Chain& chain, const SG& node)
{
    using Relation = Engine_FX_Chain::Relation;
    std::array<bool, 18> shown{};
    std::vector<const SG*> found{ &node }; // each once: a damaged structure may run in circles
    int driven = -1;
    // The list grows while the loop runs, so it is walked by position. `above` refers to the node
    // itself and survives a reallocation of the vector.
    for (size_t i = 0; i < found.size(); ++i)
    {
        const auto& above = *found[i];
        // The node asked about never counts as an end. In a ring each node has a child, even if
        // that was found before, so a ring adds no kind.
        auto isLast = i > 0;
        forEachDependant (chain,
                          [&] (const SG& other)
                          {
                              int component = -1;
                              const auto relation =
                                  Engine_FX_Chain::are_they_parent_and_child (above, other, &component);
                              if (i == 0 && driven == -1)
                                  driven = component;
                              if (relation != Relation::parent)
                                  return;
                              isLast = false;
                              if (std::ranges::find (found, &other) == found.end())
                                  found.push_back (&other);
                          });
        const auto kind = above.SG_PROPS.SG_GUI_SHOWS_IS;
        if (isLast && juce::isPositiveAndBelow (kind, static_cast<int> (shown.size())))
            shown[static_cast<size_t> (kind)] = true;
    }
    // The driven component decides only for a node without children.
    if (found.size() == 1 && driven >= 0)
        shown[driven == sgc::offset || driven == sgc::mixer ? 1 : driven == sgc::trig ? 2 : 0] = true;

    // The lowest kind wins: ends that show 2 and 1 give 1, while ends that show only 7 give 3.
    int kind = shown[0] ? 0 : shown[1] ? 1 : shown[2] ? 2 : 3;
    if (const auto step = stepIndex (node.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::proc], procSteps); step >= 10 && step <= 13)
        kind = 4; // it shows the sound that comes in
    return kind;
}
} // namespace

//======================================================================================================================

void Engine_FX_Chain::Rebuild_FX_and_send_to_GUI (bool send)
{
    Check_and_Correct_Missing_Connection_In_SG_PARENT();

    // Starting from -1 lets an empty list skip the loop below.
    const auto highest = std::accumulate (sg_list.begin(), sg_list.end(), -1,
                                          [] (int level, auto& sg) { return std::max (level, sg->SG_PROPS.ID_LV); });
    bool hadHole = false;
    // Goes from the top down, so that closing a hole moves only levels already checked. With
    // levels 0, 2 and 4: level 3 is empty, so 4 becomes 3; level 1 is empty, so 2 and 3 become 1
    // and 2.
    for (int level = highest; level >= 0; --level)
    {
        if (std::any_of (sg_list.begin(), sg_list.end(), [&] (auto& sg) { return sg->SG_PROPS.ID_LV == level; }))
            continue;

        Down_SG_CHAIN_One_Level_Above_Level (level + 1);
        hadHole = true;
    }
    // nodeIndex was built with the old levels, so it has to be renewed before anyone looks up a
    // node.
    if (hadHole)
        Check_and_Correct_Missing_Connection_In_SG_PARENT();

    MASTER_SG_CHAIN_Rebuild();
    rebuildProcessors();
    resend_MASTER_QOLT_LOCK_WH_INFO (send);
}

void Engine_FX_Chain::rebuildProcessors()
{
    node_processors.clear();
    chain_processors.clear();
    for (auto& slot : slot_fx)
        slot->SG_Process_Construct_LEVEL_FX (node_processors, fast_Bezier::shared());

    SG_Build build{ sg_list, chain_processors, view.levelColours };
    for (auto& processor : node_processors)
        processor->SG_Process_node_construct (build);

    // The audio thread only ever fills these.
    planning.order.clear();
    // Order and roots hold plain pointers to processors that were destroyed above.
    planning.roots.clear();
    // The order draws on both processor lists, the roots on the first alone. With each processor
    // entered once, this room suffices and the audio thread needn't allocate.
    planning.order.reserve (node_processors.size() + chain_processors.size());
    planning.roots.reserve (node_processors.size());
    planning.activeSlots.reserve (slot_fx.size());
    planning.activeSlotsBefore.reserve (slot_fx.size());
    order_dirty = true;
}

void Engine_FX_Chain::Check_and_Correct_Missing_Connection_In_SG_PARENT()
{
    // The sequence matters: only surviving nodes get numbers, and compactIndices also sorts the
    // list, so nodeIndex, which yields positions in sg_list, has to come after it.
    dropUnused (*this);
    compactIndices();
    nodeIndex.rebuild (sg_list);
    chooseKinds();
}

void Engine_FX_Chain::compactIndices()
{
    // The renumbering relies on this order: nodes of one level stand together, with rising
    // indices.
    std::stable_sort (sg_list.begin(), sg_list.end(),
                      [] (auto& a, auto& b) {
                          return std::pair (a->SG_PROPS.ID_LV, a->SG_PROPS.ID_SG)
                                 < std::pair (b->SG_PROPS.ID_LV, b->SG_PROPS.ID_SG);
                      });

    int level = -1, next = 0;
    for (auto& sg : sg_list)
    {
        auto& props = sg->SG_PROPS;
        next = props.ID_LV == level ? next + 1 : 0;
        level = props.ID_LV;

        // Indices 0, 3 and 5 of a level become 0, 1 and 2. A lowered number is free by then, since
        // earlier nodes have smaller ones and later nodes larger, so a rewritten link can't be
        // confused with another node's.
        const auto old = std::exchange (props.ID_SG, next);
        if (old <= next) // in place already, or a second node of the same index, which nothing refers to
            continue;

        for (auto& other : sg_list)
        {
            relink (other->SG_PROPS, level, old, level, next);
            // SGC_P holds bare indices that mean nodes of the same level; equal numbers on other
            // levels must stay.
            if (other->SG_PROPS.ID_LV == level && other != sg)
                std::replace (other->SG_PROPS.SGC_P.begin(), other->SG_PROPS.SGC_P.end(), old, next);
        }
        Global_Reassign_FX_CHAIN (level, old, level, next);
    }
}

void Engine_FX_Chain::chooseKinds()
{
    for (auto& sg : sg_list)
    {
        auto& props = sg->SG_PROPS;
        if (props.SG_GUI_SHOWS_AS_FORCED == 1)
            props.SG_GUI_POS_DEFAULT = 0.5f;

        // A forced kind is heeded only for a following node that nothing else moves. Nodes in
        // other modes keep the kind that they have.
        if (props.SG_MODE == sgMode::play
            || (props.SG_MODE == sgMode::follow && (isModulated (props) || hasParent (props))))
            props.SG_GUI_SHOWS_AS = 5;
        else if (props.SG_MODE == sgMode::follow)
            props.SG_GUI_SHOWS_AS =
                props.SG_GUI_SHOWS_AS_FORCED >= 0 ? props.SG_GUI_SHOWS_AS_FORCED : kindFromChildren (*this, *sg);
    }
}

// With level 3, levels 3 and 4 become 2 and 3, while 2 and the -1 of a missing link stay. The
// level below the given one has to be empty, or two levels would merge and their indices clash.
void Engine_FX_Chain::Down_SG_CHAIN_One_Level_Above_Level (int level)
{
    const auto lower = [=] (int& value) { value -= value >= level ? 1 : 0; };

    for (auto& slot : slot_fx)
        for (auto& sg : slot->parameters())
            lower (sg->SG_PROPS.CONNECTED_TO_PARENT_LV);

    if (sg_list.empty())
        return;

    for (auto& sg : sg_list)
    {
        lower (sg->SG_PROPS.ID_LV);
        lower (sg->SG_PROPS.CONNECTED_TO_PARENT_LV);
        lower (sg->SG_PROPS.CONNECTED_TO_CHILD_GUI_FOLLOW_LV);
    }

    auto& colours = view.levelColours;
    // The colours go down with their levels. The ranges overlap, which std::move allows when the
    // target begins before the source; max keeps it from beginning before the array.
    std::move (colours.begin() + std::max (level, 1), colours.end(), colours.begin() + std::max (level, 1) - 1);
}

void Engine_FX_Chain::Global_Reassign_FX_CHAIN (int oldLevel, int oldIndex, int newLevel, int newIndex)
{
    for (auto& slot : slot_fx)
        for (auto& sg : slot->parameters())
            relink (sg->SG_PROPS, oldLevel, oldIndex, newLevel, newIndex);
}

Engine_FX_Chain::Relation Engine_FX_Chain::are_they_parent_and_child (const SG& a, const SG& b, int* component)
{
    const auto& above = a.SG_PROPS;
    const auto& below = b.SG_PROPS;
    if (component != nullptr)
        *component = -1;

    // A parent may stand on any level and takes precedence over a modulator link between the same
    // two nodes.
    if (below.CONNECTED_TO_PARENT_LV == above.ID_LV && below.CONNECTED_TO_PARENT_SG == above.ID_SG)
        return Relation::parent;
    if (below.ID_LV != above.ID_LV)
        return Relation::none;

    // The place in SGC_P is the component: a 4 in the second place means that node 4 of this level
    // modulates component 1. If the index stands there several times, the first place is reported.
    const auto link = std::find (below.SGC_P.begin(), below.SGC_P.end(), above.ID_SG);
    if (link == below.SGC_P.end())
        return Relation::none;
    if (component != nullptr)
        *component = static_cast<int> (link - below.SGC_P.begin());
    return Relation::modulator;
}

//======================================================================================================================

namespace
{
/** What the view draws, from back to front. */
struct DrawingStep
{
    int fixedNode; // -1: controls
    std::array<int, 2> shownAs{ -1, -1 };
};

// Numbers from 0 up are places in the constructor's fixedNodes. The sequence also settles each
// masterIndex, by which messages to the view name a control.
constexpr DrawingStep drawingOrder[]{ { 0 },
                                      { 4 },
                                      { 5 },
                                      { 6 },
                                      { 7 },
                                      { 8 },
                                      { 2 },
                                      { 3 },
                                      { -1, { 4, 5 } },
                                      { -1, { 0, -1 } },
                                      { -1, { 1, -1 } },
                                      { -1, { 6, -1 } },
                                      { -1, { 2, 3 } },
                                      { 1 },
                                      { -1, { 11, 15 } } };

/** Where the main view finds no place for a control: two rows of ten. */
void placeInRows (SG_Stored& props, size_t number)
{
    // Number 13 gets x 0.3 and y 0.5. From 20 on the places repeat: 27 lands on that of 7.
    props.SG_MASTER_GUI_X = static_cast<float> (number % 10) * 0.1f;
    props.SG_MASTER_GUI_Y = static_cast<float> (number % 20 / 10) * 0.5f;
    props.SG_MASTER_GUI_W = 0.1f;
    props.SG_MASTER_GUI_H = 0.5f;
}
} // namespace

void Engine_FX_Chain::MASTER_SG_CHAIN_Rebuild()
{
    master_sg_list.clear();
    // -1 stands for a node that the view doesn't show; no label is posted for it.
    for (auto& sg : sg_list)
        sg->SG_PROPS.masterIndex = -1;
    const auto show = [this] (SG& node)
    {
        node.SG_PROPS.masterIndex = static_cast<int> (master_sg_list.size());
        master_sg_list.push_back (&node);
    };

    for (const auto& step : drawingOrder)
    {
        if (step.fixedNode >= 0)
        {
            show (*fixed_sg[static_cast<size_t> (step.fixedNode)]);
            continue;
        }

        for (size_t i = 0; i < sg_list.size(); ++i)
        {
            auto& props = sg_list[i]->SG_PROPS;
            const auto isOfStep = props.SG_GUI_SHOWS_AS == step.shownAs[0] || props.SG_GUI_SHOWS_AS == step.shownAs[1];
            if (! props.SG_IS_CONNECTED_TO_MASTER || ! isOfStep || master_sg_list.size() >= maxMasterNodes)
                continue;
            // The place is stored in the node, so the next rebuild finds it set and leaves it.
            if (props.SG_MASTER_GUI_X <= -1.0f)
                placeInRows (props, i);
            show (*sg_list[i]);
        }
    }

    HOST_PARAM_create_vector();
    // Searches the list filled above, so it can't run earlier.
    relinkHostParameters();
    MIDIMAP_CURRENT_VECTOR_RESET();
}

/** After a change of the structure a host parameter finds its control again by the host's slot. Several of one slot
   keep their order. */
void Engine_FX_Chain::relinkHostParameters()
{
    for (auto* control : master_sg_list)
        control->SG_PROPS.hostParamIndex = -1;

    for (size_t i = 0; i < host_params.size(); ++i)
    {
        auto& param = *host_params[i];
        // A control is taken once it has an index. Two parameters of slot 5 thus get its first and
        // second control in drawing order, and a third one gets null.
        const auto found = std::ranges::find_if (master_sg_list,
                                                 [&] (const auto* control) {
                                                     return control->SG_PROPS.SG_VPG[PAXE_VPG_VST] == param.host_slot
                                                            && control->SG_PROPS.hostParamIndex == -1;
                                                 });

        param.control = found != master_sg_list.end() ? *found : nullptr;
        if (param.control != nullptr)
            param.control->SG_PROPS.hostParamIndex = static_cast<int> (i);
    }
}

void Engine_FX_Chain::resend_MASTER_QOLT_LOCK_WH_INFO (bool send)
{
    if (! send)
        return;

    post (named (viewMessage::Proportion{ view.proportion }));
    OPENGL_Send_FFX_Data();
}

SG* Engine_FX_Chain::get_PARENT_SG_move_this_one_auto (const SG& shape) const
{
    const auto label = juce::String::fromUTF8 (shape.SG_PROPS.SG_FINAL_LABEL.c_str());
    // A label with MORPHMENUDST3 leads to the node with MORPHMENUSRC3. Without the marker the
    // number is 0 and the answer null, so the numbering has to begin at 1.
    const auto number = label.fromFirstOccurrenceOf ("MORPHMENUDST", false, false).getIntValue();
    return number > 0 ? Get_SG_containing ("MORPHMENUSRC" + juce::String (number)) : nullptr;
}
