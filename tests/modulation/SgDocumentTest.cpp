/*
 * Checks that nodes, presets and shapes survive the way into XML and back, and that odd documents
 * are brought into range when read. Most tests start from unusualNode(), store it, read it into
 * another node and compare the two. Where a document is written with short keys, it has to be read
 * with the same flag. One test goes further and plays nodes read from wild numbers, and the last
 * one works with shape files on disk.
 */
#include "SgRig.h"

#include <cmath>
#include <gtest/gtest.h>

namespace
{
/** A node in which every attribute of a document differs from its default. */
SG unusualNode()
{
    // An attribute that is lost on the way falls back to its default, which is noticed only if the
    // node held something else. A new stored setting therefore needs a line here, or its loss goes
    // unseen.
    SG node;
    auto& r = node.SG_PROPS;
    r.ID_RK = 1;
    r.ID_LV = 3;
    r.ID_FX = 2;
    r.ID_SG = 4;
    // The two bytes are one letter beyond ASCII in UTF-8, so the name tests the text encoding as
    // well.
    r.SG_NAME = "LFO \xc3\xa9";
    r.SG_FINAL_LABEL = "Rate:ISBIPOLAR:";
    r.SG_MODE = sgMode::follow;
    r.SG_IS_CONNECTED_TO_MASTER = r.SG_GENERATES_PAXE_TRIGS = true;
    r.SG_UNIT = 12;
    r.SG_GUI_POS_CURRENT_IN = 0.1f;
    r.SG_GUI_POS_CURRENT_OUT = 0.2f;
    r.SG_GUI_POS_FOLLOW_OUT = 0.3f;
    r.SG_GUI_POS_DEFAULT = 0.4f;
    r.SGC_GUI_CURRENT_IN.fill (0.15f);
    r.SGC_GUI_FOLLOW_OUT.fill (0.35f);
    r.SGC_P.fill (7);
    r.CONNECTED_TO_PARENT_SG = r.CONNECTED_TO_PARENT_LV = 5;
    r.CONNECTED_TO_CHILD_GUI_FOLLOW_SG = r.CONNECTED_TO_CHILD_GUI_FOLLOW_LV = 6;
    r.CONNECTED_TO_CHILD_FX_LABEL_LV = r.CONNECTED_TO_CHILD_FX_LABEL_FX = r.CONNECTED_TO_CHILD_FX_LABEL_SG = 8;
    r.SG_VPG = { 1, 2, 3, 4 };
    r.SG_MIDIMAP_CH = 16;
    r.SG_MIDIMAP_CC = 130;
    r.SG_SYNC = r.SG_SYNC_PARENT = 2;
    r.SG_SYNC_BAR_IN_SECOND = 2.5;
    r.SG_STICK_SECOND_LFO_TO_HOST = false;
    r.SG_SHAPE_MORPH_MODE = 0;
    r.SG_GRID_XY_LINK = 0;
    r.SG_GRID_X = 12;
    r.SG_GRID_Y = 5;
    r.SG_GRID_SNAP = r.SG_PENCIL_MODE = 1;
    r.SG_GUI_SHOWS_AS = 5;
    r.SG_GUI_SHOWS_IS = r.SG_GUI_SHOWS_AS_FORCED = 2;
    for (auto* place : { &r.SG_GUI_X, &r.SG_GUI_Y, &r.SG_GUI_W, &r.SG_GUI_H, &r.SG_MASTER_GUI_X, &r.SG_MASTER_GUI_Y,
                         &r.SG_MASTER_GUI_W, &r.SG_MASTER_GUI_H, &r.SG_MASTER_FINAL_LABEL_X, &r.SG_MASTER_FINAL_LABEL_Y,
                         &r.SG_MASTER_FINAL_LABEL_HSIZE, &r.SG_MASTER_FINAL_LABEL_FONT, &r.SG_MASTER_FINAL_UNIT_X,
                         &r.SG_MASTER_FINAL_UNIT_Y, &r.SG_MASTER_FINAL_UNIT_HSIZE, &r.SG_MASTER_FINAL_UNIT_FONT })
        *place = 0.625f;
    r.SG_COLOR_DEFAULT = 9;
    r.SG_COLOR_.fill (0xff102030);
    r.FFX_PARAM.fill (0.75f);
    r.FFX_GROUP = { true, false, true, false };
    r.METAFLOAT = 0.5f;
    r.METAINT = 3;
    r.METABOOL = true;

    PAXE_SHAPE_Store bent;
    bent.push_segment ({ 0.0f, 0.3f, 0.5f, 0.25f, 0.5f, 0.7f });
    // Starts at (0.5, 0.7), exactly where the segment before it ends, so that the curve has no
    // gap.
    bent.push_segment ({ 0.5f, 0.7f, 0.123f, 0.9f, 1.0f, 0.0f });
    bent.LI = true;
    bent.ST = 0.2f;
    bent.SP = 3.0f;
    bent.eS[0] = 4;
    bent.eS[21] = 3;
    // A new node already has a shape, so this one is the second. Tests below count on two.
    node.SG_LFO_SHAPE.push_back (bent);
    return node;
}

void expectEqual (const std::vector<PAXE_SHAPE_Store>& a, const std::vector<PAXE_SHAPE_Store>& b)
{
    // The sizes must stop the comparison when they differ, since the loops index both lists by the
    // size of the first.
    ASSERT_EQ (a.size(), b.size());
    for (std::size_t k = 0; k < a.size(); ++k)
    {
        ASSERT_EQ (a[k].segments.size(), b[k].segments.size());
        EXPECT_EQ (a[k].LI, b[k].LI);
        EXPECT_EQ (a[k].ST, b[k].ST);
        EXPECT_EQ (a[k].SP, b[k].SP);
        EXPECT_EQ (a[k].eS, b[k].eS);
        for (std::size_t i = 0; i < a[k].segments.size(); ++i)
        {
            const auto &s = a[k].segments[i], &t = b[k].segments[i];
            // Segments meet at their ends in X, so these must be exact. Heights and bends may lose
            // a little to rounding in the document.
            EXPECT_EQ (s.X1, t.X1);
            EXPECT_EQ (s.X2, t.X2);
            for (const auto& [x, y] : { std::pair{ s.Y1, t.Y1 }, { s.CX, t.CX }, { s.CY, t.CY }, { s.Y2, t.Y2 } })
                EXPECT_NEAR (x, y, 0.00002f);
        }
    }
}

std::unique_ptr<juce::XmlElement> parse (const juce::String& text)
{
    auto document = juce::parseXML (text);
    // Not an ASSERT, because those can be used only in functions that return nothing. A document
    // that fails to parse is reported here and returned as null.
    EXPECT_NE (document, nullptr);
    return document;
}
} // namespace

TEST (SgDocument, NodesComeBackEqualInBothForms)
{
    const auto node = unusualNode();
    for (const bool shortKeys : { false, true })
    {
        juce::XmlElement written ("SG"), again ("SG");
        node.store_XML_this (written, shortKeys);
        SG read;
        read.load_XML_this (parse (written.toString()).get(), shortKeys);
        read.store_XML_this (again, shortKeys);
        // Equal texts alone would not reveal an attribute that is never written, as it would be
        // missing from both. That is why the node itself is compared next.
        EXPECT_EQ (written.toString(), again.toString());
        EXPECT_TRUE (static_cast<const SG_Stored&> (read.SG_PROPS) == node.SG_PROPS) << written.toString();
        expectEqual (read.SG_LFO_SHAPE, node.SG_LFO_SHAPE);
    }
}

TEST (SgDocument, MissingAttributesTakeTheirDefaults)
{
    // Begins with a node full of other values, so that a missing attribute has to be reset and not
    // just left alone.
    auto node = unusualNode();
    node.load_XML_this (parse (R"(<X B="2" MC="-1" ND="20000" H12="4294901760" GC="0" GD="2"/>)").get(), true);
    const auto& r = node.SG_PROPS;
    EXPECT_EQ (r.ID_LV, 2);
    EXPECT_EQ (r.SG_GUI_W, 0.1f); // -1 means missing
    // Documents hold such values in hundred-thousandths: 20000 / 100000 = 0.2.
    EXPECT_EQ (r.SG_MASTER_GUI_H, 0.2f);
    // 4294901760 is 0xffff0000. It doesn't fit into a signed int and so has to be read with more
    // room.
    EXPECT_EQ (r.SG_COLOR_[12], 0xffff0000u);
    EXPECT_EQ (r.SG_MODE, sgMode::follow);
    EXPECT_EQ (r.SGC_P[3], -1);
    EXPECT_TRUE (r.SG_NAME.empty());
    EXPECT_EQ (r.CONNECTED_TO_CHILD_GUI_FOLLOW_LV, -1); // it would follow itself
    EXPECT_EQ (r.FFX_PARAM[52], 1.0f);                  // a knob has a scale
    EXPECT_EQ (r.FFX_PARAM[53], 0.341f);
    EXPECT_EQ (node.SG_LFO_SHAPE.size(), 2u); // a node without shapes keeps its own
}

TEST (SgDocument, PresetsSetWhatTheyHold)
{
    auto node = unusualNode();
    node.SG_PROPS.SG_MODE = sgMode::follow;
    juce::XmlElement preset ("PR1");
    node.store_XML_this_PRESET (preset, true);
    // The preset takes the node's SG_GUI_POS_CURRENT_IN, which is 0.1 and is written as 10000. On
    // loading, it arrives in SG_GUI_POS_FOLLOW_OUT.
    EXPECT_EQ (preset.getStringAttribute ("PA"), "10000");

    SG read;
    read.SG_PROPS.SG_MODE = sgMode::follow;
    // A preset doesn't hold the unit, so this value must still be there after loading.
    read.SG_PROPS.SG_UNIT = 99;
    read.load_XML_this_PRESET (&preset, true, false);
    EXPECT_EQ (read.SG_PROPS.SG_GUI_POS_FOLLOW_OUT, 0.1f);
    for (const auto setting : { &SG_Stored::SG_GRID_XY_LINK, &SG_Stored::SG_GRID_X, &SG_Stored::SG_GRID_Y,
                                &SG_Stored::SG_GRID_SNAP, &SG_Stored::SG_PENCIL_MODE, &SG_Stored::SG_SHAPE_MORPH_MODE })
        EXPECT_EQ (read.SG_PROPS.*setting, node.SG_PROPS.*setting);
    EXPECT_EQ (read.SG_PROPS.SG_UNIT, 99);
    // The MIDI channel is in the preset but is taken over only if the last argument asks for it,
    // as the second loading does.
    EXPECT_EQ (read.SG_PROPS.SG_MIDIMAP_CH, -1);
    expectEqual (read.SG_LFO_SHAPE, node.SG_LFO_SHAPE);
    read.load_XML_this_PRESET (&preset, true, true);
    EXPECT_EQ (read.SG_PROPS.SG_MIDIMAP_CH, 16);

    node.store_XML_this_PRESET (*preset.createNewChildElement ("PR2"), false);
    read.load_XML_this_PRESET (preset.getChildByName ("PR2"), true, false);
    EXPECT_EQ (read.SG_LFO_SHAPE.size(), 2u);
}

TEST (SgDocument, ShapeListsReadAsFarAsTheyGo)
{
    struct Case
    {
        const char* document;
        std::size_t shapes;
    };
    // In turn: names match in either case; a shape_size of -1 gives way to HS; a shape_size of 0
    // counts and leaves no shapes; a gap in the numbering ends the list, whatever HS promises; and
    // a first shape that announces two segments but has one leaves a single shape.
    for (const auto& c :
         { Case{ R"(<all_shapes HS="3"><SH0><S0/></SH0><sh1><s0/></sh1><SH2><S0/></SH2></all_shapes>)", 3 },
           Case{ R"(<all_shapes shape_size="-1" HS="1"><SH0><S0/></SH0></all_shapes>)", 1 },
           Case{ R"(<all_shapes shape_size="0" HS="1"><SH0><S0/></SH0></all_shapes>)", 0 },
           Case{ R"(<all_shapes HS="3"><SH0><S0/></SH0><SH2><S0/></SH2></all_shapes>)", 1 },
           Case{ R"(<all_shapes HS="2"><SH0 nos="2"><S0/></SH0><SH1><S0/></SH1></all_shapes>)", 1 } })
    {
        SG node;
        node.load_XML_ALL_LFO_SHAPE (parse (c.document).get());
        EXPECT_EQ (node.SG_LFO_SHAPE.size(), c.shapes) << c.document;
        // A segment without attributes takes defaults that make up the ramp.
        for (const auto& shape : node.SG_LFO_SHAPE)
            EXPECT_EQ (shape.segments, PAXE_SHAPE_Store::ramp().segments);
    }
}

TEST (SgDocument, HostileNodesPlayFiniteValues)
{
    juce::String shapes;
    // 50 shapes are more than a node may hold. Every third one claims to have no segments, and the
    // numbers are not finite or far out of range.
    for (int i = 0; i < 50; ++i)
        shapes << "<SH" << i << " nos=\"" << (i % 3 == 0 ? 0 : 1)
               << "\" ST=\"nan\" SP=\"1e30\"><S0 a=\"-9e9\" b=\"9e9\" c=\"nan\" d=\"9e9\" e=\"inf\" f=\"-9e99\"/></SH"
               << i << ">";

    SgRig rig;
    // The parents form a ring: mode 0 hangs on 1, and so on up to 6, which hangs on 0 again. Mode
    // 7 stands outside with a level of 600 and hangs on 1.
    for (int mode = 0; mode <= 7; ++mode)
    {
        auto& node = rig.add (mode, 0);
        juce::String text;
        text << "<SG SG_MODE=\"" << mode << "\" ID_SG=\"" << mode << "\" ID_LV=\"" << (mode == 7 ? 600 : 0)
             << "\" SG_GRID_X=\"0\" SG_GRID_Y=\"2147483647\" SG_GENERATES_PAXE_TRIGS=\"1\" SG_SYNC_BAR_IN_SECOND=\"0\" "
                "SG_GUI_POS_CURRENT_IN=\"nan\""
             << " CONNECTED_TO_PARENT_SG=\"" << (mode + 1) % 7 << "\" CONNECTED_TO_PARENT_LV=\"0\"";
        // The formula spreads the numbers 0 to 8 over the controls, shifted for each mode: mode 3
        // gives control 4 the value 19 % 9 = 1.
        for (int c = 0; c < 18; ++c)
            text << " SGC_P" << c << "=\"" << (mode * 5 + c) % 9 << "\" SGC_GUI_FOLLOW_OUT" << c
                 << "=\"1e39\" SGC_GUI_CURRENT_IN" << c << "=\"-7\"";
        node.load_XML_this (parse (text + "><all_shapes HS=\"50\">" + shapes + "</all_shapes></SG>").get(), false);
        EXPECT_LE (node.SG_LFO_SHAPE.size(), SG::maxShapes);
        EXPECT_EQ (node.SG_PROPS.SG_GRID_X, 1);
        EXPECT_EQ (node.SG_PROPS.SG_GRID_Y, 64); // the window draws a line for each
        rig.addParameterOf (node);
    }

    for (int slice = 0; slice < 200; ++slice)
    {
        rig.play();
        // NaN fails both comparisons, so this check catches it together with values outside 0 to
        // 1.
        for (const auto& root : rig.roots)
            for (std::size_t i = 0; i < sliceSamples; ++i)
                ASSERT_TRUE ((*root)[i] >= 0.0f && (*root)[i] <= 1.0f) << (*root)[i];
    }
}

TEST (SgDocument, ShapesDoNotSinkWhenSavedAgain)
{
    // Goes through all heights from 0 to 99999, a thousand to a shape.
    for (int start = 0; start < 100000; start += 1000)
    {
        PAXE_SHAPE_Store shape;
        for (int step = start; step < start + 1000; ++step)
            shape.add_segment_abcdef (0.0, step, 50000.0, 50000.0, 64.0, 100000.0);

        juce::XmlElement document ("all_shapes");
        SG::fill_XML_LFO_SHAPE (document, shape, "SH0");
        int step = start;
        // A height that is read as slightly less than a whole step, such as 28.9999, must be
        // written as 29. Cutting it off would lower the curve by a step with each saving.
        for (const auto* segment : document.getFirstChildElement()->getChildIterator())
            ASSERT_EQ (segment->getIntAttribute ("b"), step++);
    }
}

TEST (SgDocument, ShapeFiles)
{
    // Only finds a free name and creates nothing, so the folder can be made under it.
    const auto folder = juce::File::createTempFile ("shapes");
    const auto file = folder.getChildFile ("Clipboard.xml");
    folder.createDirectory();
    const auto shape = unusualNode().SG_LFO_SHAPE.back();

    EXPECT_FALSE (SG::Load_Current_Shape_from_Path (file).has_value());
    ASSERT_TRUE (SG::Save_Shape_to_Path (file, shape));
    const auto read = SG::Load_Current_Shape_from_Path (file);
    ASSERT_TRUE (read.has_value());
    expectEqual ({ *read }, { shape });

    EXPECT_FALSE (SG::Save_Shape_to_Path (file, {})); // nothing to save: the old file stays
    EXPECT_TRUE (SG::Load_Current_Shape_from_Path (file).has_value());
    // The path leads through a file as if it were a folder, so it can't be written and the failure
    // must be reported.
    EXPECT_FALSE (SG::Save_Shape_to_Path (file.getChildFile ("inside a file.xml"), shape));
    file.replaceWithText ("<OneShape/>");
    EXPECT_FALSE (SG::Load_Current_Shape_from_Path (file).has_value());

    juce::MemoryOutputStream nested; // ends the host if it reaches the framework's parser
    nested.writeInt (0x21324356);
    // The length of the text that follows: a million opening tags of 3 bytes each. None is closed,
    // so a parser that calls itself for each level would run out of stack.
    nested.writeInt (3'000'000);
    for (int i = 0; i < 1'000'000; ++i)
        nested.write ("<a>", 3);
    file.replaceWithData (nested.getData(), nested.getDataSize());
    EXPECT_FALSE (SG::Load_Current_Shape_from_Path (file).has_value());
    folder.deleteRecursively();
}
