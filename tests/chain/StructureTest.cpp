/*
 * Checks the shape of a loaded chain, its slots, nodes, links and places in the view, against the
 * numbers by which other code finds them. A node is addressed by level and index, and links to
 * parents hold such addresses as well. Dropping a node can therefore shift the addresses of
 * others, and the last test follows such a repair through. The remaining tests only read the
 * chain.
 */
#include "tests/chain/ChainRunner.h"

#include <gtest/gtest.h>
#include <map>
#include <set>

namespace
{
// Finds a control by its number in the preset, skipping excluded ones. A miss gives "nothing", so
// a test fails with a readable text.
std::string nameOf (const Engine_FX_Chain& chain, int preset)
{
    for (const auto* control : chain.master_sg_list)
        if (! control->SG_PROPS.isExcluded && control->SG_PROPS.SG_VPG[PAXE_VPG_PRESET] == preset)
            return std::string (control->SG_PROPS.SG_NAME.view());
    return "nothing";
}

juce::Rectangle<float> boxOf (const SG& control)
{
    const auto& props = control.SG_PROPS;
    return { props.SG_MASTER_GUI_X, props.SG_MASTER_GUI_Y, props.SG_MASTER_GUI_W, props.SG_MASTER_GUI_H };
}

/** What takes a press: of a knob, the round part in the middle. */
juce::Rectangle<float> pressedPart (const SG& control, float viewProportion)
{
    // Whatever shows as this or a lower number is a knob; the rest take a press on their whole
    // box.
    constexpr int centredKnob = 1;
    const auto box = boxOf (control);
    // Sides are shares of the view's width and height, so a circle needs the proportion in its
    // height. A box 0.1 wide in a view of proportion 1.5 gives 0.06 by 0.09.
    return control.SG_PROPS.SG_GUI_SHOWS_AS <= centredKnob
               ? box.withSizeKeepingCentre (0.6f * box.getWidth(), 0.6f * box.getWidth() * viewProportion)
               : box;
}

/** Whether following links upwards from a node ever comes back to it. */
bool runsInCircles (const Engine_FX_Chain& chain, const SG& node, std::set<const SG*> path = {})
{
    // The path is passed by value, so two branches may reach the same ancestor without that
    // counting as a circle. Each step adds a node, which is why the search ends.
    if (! path.insert (&node).second)
        return true;

    for (auto& above : chain.sg_list)
        if (Engine_FX_Chain::are_they_parent_and_child (*above, node) != Engine_FX_Chain::Relation::none
            && runsInCircles (chain, *above, path))
            return true;
    return false;
}
} // namespace

TEST (Structure, HasTheSlotsNodesAndPlacesThatOtherCodeReliesOn)
{
    const ChainRunner runner;
    const auto& chain = runner.chain;
    ASSERT_TRUE (runner.loaded);
    EXPECT_EQ (chain.preset.device_name, "QOLT Calyth Pro");

    std::vector<int> types;
    for (auto& slot : chain.slot_fx)
        types.push_back (slot->type());
    // The order counts as well as the types, because slots are addressed by their position.
    EXPECT_EQ (types, (std::vector{ 11, 8, 76, 69, 1, 61, 6, 20 }));

    EXPECT_EQ (chain.sg_list.size(), 60u) << "a node that moves nothing was dropped";
    std::map<int, int> nodesOnLevel;
    for (auto& sg : chain.sg_list)
    {
        // The map starts each level at 0, so the indexes on a level must run 0, 1, 2 in the order
        // of the list.
        EXPECT_EQ (sg->SG_PROPS.ID_SG, nodesOnLevel[sg->SG_PROPS.ID_LV]++);
        EXPECT_FALSE (runsInCircles (chain, *sg)) << sg->SG_PROPS.SG_NAME.view();
    }
    EXPECT_EQ (nodesOnLevel.size(), 39u);
    // With 39 levels and none below 0, a highest level of 38 means that none in between is empty.
    EXPECT_EQ (nodesOnLevel.rbegin()->first, 38);
    for (const auto& [level, count] : nodesOnLevel)
        EXPECT_LE (count, 5) << "level " << level;

    // The view knows by these numbers what a switch wakes.
    const std::map<int, std::string> fixed{ { 25, "Filter On" },   { 3, "Filter Cutoff" }, { 4, "Filter Reso" },
                                            { 5, "Filter Drive" }, { 6, "Filter Mix" },    { 29, "Filter Type" },
                                            { 24, "Crush On" },    { 20, "Crush" },        { 30, "Ladder On" } };
    for (const auto& [preset, name] : fixed)
        EXPECT_EQ (nameOf (chain, preset), name);

    // Found by level, so a level added or dropped before these would move them.
    EXPECT_EQ (chain.get_SG (0, 25, 0, 0)->SG_PROPS.SG_NAME.view(), "Quvex Center Note");
    EXPECT_EQ (chain.get_SG (0, 26, 0, 0)->SG_PROPS.SG_UNIT, 50);
    EXPECT_EQ (chain.get_SG (0, 35, 0, 0)->SG_PROPS.SG_MODE, sgMode::play);
}

TEST (Structure, ShowsEveryControlInAPlaceOfItsOwn)
{
    const ChainRunner runner;
    const juce::Rectangle<float> view (0.172f, 0.0f, 0.828f, 1.0f); // the moving arc fills the left

    const auto pressed = [&] (const SG& control) { return pressedPart (control, runner.chain.view.proportion); };

    std::set<int> hostSlots, presetSlots;
    std::set<std::string_view> names;
    std::vector<const SG*> controls;
    for (const auto* control : runner.chain.master_sg_list)
    {
        const auto& props = control->SG_PROPS;
        if (props.isExcluded)
            continue;

        EXPECT_TRUE (view.contains (boxOf (*control))) << props.SG_NAME.view();
        // Looks only at controls already passed, so each pair is tested once. The slight reduction
        // lets neighbours touch.
        for (const auto* other : controls)
            EXPECT_TRUE (pressed (*control).reduced (0.0002f).getIntersection (pressed (*other)).isEmpty())
                << props.SG_NAME.view() << " lies over " << other->SG_PROPS.SG_NAME.view();
        controls.push_back (control);

        EXPECT_TRUE (names.insert (props.SG_NAME).second) << props.SG_NAME.view();
        EXPECT_TRUE (presetSlots.insert (props.SG_VPG[PAXE_VPG_PRESET]).second) << props.SG_NAME.view();
        // Several controls may have no place in the host's list, so only numbers from 0 up have to
        // be unique.
        if (const auto host = props.SG_VPG[PAXE_VPG_VST]; host >= 0)
        {
            EXPECT_TRUE (hostSlots.insert (host).second) << props.SG_NAME.view();
        }
    }
    EXPECT_EQ (hostSlots.size(), 37u);
}

TEST (Structure, FindsAnyAddress)
{
    const ChainRunner runner;
    const auto& chain = runner.chain;

    // Within a slot an index past the end gives the last parameter. On a level it gives nothing,
    // as the cases below show.
    EXPECT_EQ (chain.get_SG (0, -1, 6, 100), chain.slot_fx[6]->parameters().back().get());

    // Doubling this already overflows an int, so an address reckoned before its parts are checked
    // would go wrong.
    constexpr int far = 1 << 30;
    for (const auto& [level, slot, index] : std::vector<std::array<int, 3>>{
             { -1, 8, 0 }, { -1, -1, 0 }, { 600, 0, 0 }, { 34, 0, 5 }, { 34, 0, -1 }, { 34, 1, 0 }, { far, 0, far } })
        EXPECT_EQ (chain.get_SG (0, level, slot, index), nullptr) << level << ' ' << slot << ' ' << index;
}

TEST (Structure, RepairsWhatAnEditLeaves)
{
    ChainRunner runner;
    auto& chain = runner.chain;
    // Kept from before the repair, to show afterwards that the same node has moved and wasn't
    // replaced.
    const auto* driveFollower = chain.get_SG (0, 30, 0, 0);

    // The compressor's ratio no longer follows anything: its map goes, then "Punch Hard", which moved only that. Both
    // levels stand empty.
    auto& ratio = chain.slot_fx[5]->parameters().front()->SG_PROPS;
    // Both at -1 means that there is no parent.
    ratio.CONNECTED_TO_PARENT_LV = ratio.CONNECTED_TO_PARENT_SG = -1;
    chain.Rebuild_FX_and_send_to_GUI (false);

    EXPECT_EQ (chain.sg_list.size(), 58u);
    // Two emptied levels before it are gone, so level 30 is now 28.
    EXPECT_EQ (chain.get_SG (0, 28, 0, 0), driveFollower);
    // The parameter that follows this node must have its link changed along with it.
    EXPECT_EQ (chain.slot_fx[4]->parameters()[6]->SG_PROPS.CONNECTED_TO_PARENT_LV, 28);
    // Of the 39 levels 37 are left, 0 to 36.
    EXPECT_EQ (chain.get_SG (0, 37, 0, 0), nullptr);
}
