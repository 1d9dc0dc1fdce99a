/*
 * Loads small XML structures into a fresh chain and checks the settings, effect slots and controls
 * that come out. Loading takes two steps, reading the document and then rebuilding the chain, and
 * load does both in that order.
 */
#include "chain/ENGINE_FX_CHAIN.h"

#include <gtest/gtest.h>

namespace
{
void load (Engine_FX_Chain& chain, const char* text)
{
    // The parsed document lives only until the end of this statement. Text that can't be parsed
    // reaches the chain as null.
    chain.load_XML_PAXE_FX (juce::parseXML (juce::String (text)).get());
    chain.Rebuild_FX_and_send_to_GUI (false);
}
} // namespace

// Slot 1 and control 1 have no element although the sizes count them, and fx2 is in lower case.
// Only the control with ID_SG 2 is kept, because the parameter of slot 0 points to it; it moves to
// index 0 and the link follows from 2 to 0.
TEST (StructureDocument, ReadsLongNamesAndFillsGaps)
{
    Engine_FX_Chain chain;
    load (chain, R"(<ALL_FX>
        <PGUI QOLT_Lock_WH_Proportion="1.5" MASTER_show_QOLT="1" TEMP_DEV_NAME_FOR_PRESET="" WH_C0="5" A="700000"/>
        <FXC><FXCHAIN FXCHAIN_size="3">
            <FX0 ID_SG="1"><SG0 CONNECTED_TO_PARENT_LV="0" CONNECTED_TO_PARENT_SG="2"/></FX0>
            <fx2 ID_SG="6" ID_FX="2"/>
        </FXCHAIN></FXC>
        <SGC><SGCHAIN><Structure structure_size="4">
            <SG0 ID_SG="2" SG_MODE="0" SG_NAME="used"/>
            <SG2 ID_SG="3" SG_MODE="0" SG_NAME="not used"/>
            <SG3 ID_LV="600" SG_MODE="0"/>
        </Structure></SGCHAIN></SGC>
    </ALL_FX>)");

    // The long name counts here and A is ignored; the next test, with SHO, has it the other way
    // round.
    EXPECT_EQ (chain.view.proportion, 1.5f);
    EXPECT_TRUE (chain.preset.device_name.startsWith ("DEV"));
    EXPECT_EQ (chain.view.levelColours[0], 5);
    // WH_C9 isn't in the document, so this is the default.
    EXPECT_EQ (chain.view.levelColours[9], 21);

    ASSERT_EQ (chain.slot_fx.size(), 3u);
    EXPECT_EQ (chain.slot_fx[1]->type(), 0) << "a slot without an element takes the first type";
    EXPECT_EQ (chain.slot_fx[2]->type(), 6);

    ASSERT_EQ (chain.sg_list.size(), 1u);
    EXPECT_EQ (chain.sg_list[0]->SG_PROPS.SG_NAME.view(), "used");
    EXPECT_EQ (chain.sg_list[0]->SG_PROPS.ID_SG, 0) << "indices close up";
    EXPECT_EQ (chain.slot_fx[0]->parameters()[0]->SG_PROPS.CONNECTED_TO_PARENT_SG, 0);
}

TEST (StructureDocument, ShortRealsAreIntegersAndMinusOneIsMissing)
{
    // Short names store reals times 100000, so 150000 is 1.5. Reading ends at the first character
    // that is no digit: 12abc is 12, or 0.00012. -1 gives the default 6.5, not the 3 of the long
    // name.
    for (const auto& [stored, expected] : std::vector<std::pair<const char*, float>>{
             { "150000", 1.5f }, { "0", 0.0f }, { "-1", 6.5f }, { "12abc", 0.00012f } })
    {
        Engine_FX_Chain chain;
        load (chain,
              (juce::String (R"(<ALL_FX><PGUI SHO="1" QOLT_Lock_WH_Proportion="3" A=")") + stored + R"("/></ALL_FX>)")
                  .toRawUTF8());
        EXPECT_FLOAT_EQ (chain.view.proportion, expected) << stored;
    }
}

TEST (StructureDocument, WithoutItsSettingsNothingIsLoaded)
{
    Engine_FX_Chain chain;
    // The slots are ignored too, because PGUI is missing.
    load (chain, R"(<ALL_FX><FXC><FXCHAIN FXCHAIN_size="2"/></FXC></ALL_FX>)");
    load (chain, "");
    EXPECT_TRUE (chain.slot_fx.empty());
    EXPECT_EQ (chain.master_sg_list.size(), 9u) << "only what the view always draws";
}
