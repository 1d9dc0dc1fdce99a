/*
 * Checks what the chain tells the view: the marks read from a label, the list of elements, and how
 * often the text of a value is posted. The helpers collect the chain's posts and so empty its
 * outbox; each call therefore sees just what was posted since the one before.
 */
#include "chain/LabelMarks.h"
#include "tests/chain/ChainRunner.h"
#include "units/UnitText.h"

#include <gtest/gtest.h>

namespace
{
int countPosts (Engine_FX_Chain& chain, int id)
{
    CommandList posts;
    chain.fill_all_posts (posts);
    return static_cast<int> (std::count_if (posts.begin(), posts.end(), [=] (auto& post) { return post->id == id; }));
}

// Asks for the elements, then moves them out of the first message that carries a list; the other
// posts are dropped. Empty if there is no such message.
FFX_List takeElements (Engine_FX_Chain& chain)
{
    CommandList posts;
    chain.OPENGL_Send_FFX_Data();
    chain.fill_all_posts (posts);
    for (auto& post : posts)
        if (auto* list = contentOf<viewMessage::ElementList> (*post))
            return std::move (list->elements);
    return {};
}
} // namespace

TEST (LabelMarks, ReadWhatALabelSays)
{
    const auto plain = readLabelMarks ("MIX");
    EXPECT_TRUE (plain.trail && plain.allowEdit);
    EXPECT_EQ (plain.visualDst, -1);

    // The caption ends at the first colon, and RATE in it sets rate. VISUALDST and VISUALRNG count
    // from one in the label but from zero in the result, so 4 becomes 3 and 0 becomes -1, the same
    // as no mark. Numbers in H and S are kept as written, in their order.
    const auto marked = readLabelMarks ("FILTER RATE:noedit::VISUALDST4::VISUALRNG0::H(2):H(7):S(4):S(9):OUTVISU1");
    EXPECT_FALSE (marked.allowEdit);
    EXPECT_TRUE (marked.rate && marked.visual && marked.outputVisual);
    EXPECT_EQ (marked.visualDst, 3);
    EXPECT_EQ (marked.visualRng, -1);
    EXPECT_EQ (marked.hides, (std::vector{ 2, 7 }));
    EXPECT_EQ (marked.shows, (std::vector{ 4, 9 }));

    EXPECT_FALSE (readLabelMarks ("MIX:updateallproc:").updateAllProc) << "its case counts";
    EXPECT_FALSE (readLabelMarks ("MIX:NAME_Rate:").rate) << "only the caption counts";
}

TEST (Elements, ShowEveryControlWithItsShapeAndValue)
{
    ChainRunner runner;
    runner.set ("Volume Morph", 1.0f);
    const auto elements = takeElements (runner.chain);
    ASSERT_EQ (elements.size(), runner.chain.master_sg_list.size());
    EXPECT_EQ (elements.front()->kind, FFX_Element::back);
    EXPECT_EQ (elements.front()->vpgPreset, 999);

    // The indices 9, 11 and 33 follow the order of the built-in structure; a control added before
    // them shifts them.
    const auto& volume = *elements[9];
    EXPECT_EQ (volume.kind, FFX_Element::playedShape);
    ASSERT_NE (volume.shape, nullptr);
    EXPECT_EQ (volume.props.visualDst, 0);

    const auto& cutoff = *elements[11];
    EXPECT_EQ (cutoff.kind, FFX_Element::knob);
    juce::String value;
    // The element carries a position, not a frequency; the unit turns it into the text that is
    // shown.
    UNIT_get_LABEL (false, value, cutoff.unit, cutoff.currentIn);
    EXPECT_EQ (value, "20480.0Hz");
    EXPECT_EQ (cutoff.lockGroup, 2);
    EXPECT_EQ (elements[33]->kind, FFX_Element::button);
    EXPECT_TRUE (elements[33]->props.updateAllProc);
}

TEST (Elements, AnUnchangedValueIsSentTenTimesThenNowAndThen)
{
    ChainRunner runner;
    auto& cutoff = *runner.control ("Filter Cutoff");
    // Repeats the call, then counts and removes the posts, so each expectation below stands for
    // its own calls only.
    const auto send = [&] (int times)
    {
        for (int i = 0; i < times; ++i)
            runner.chain.Send_Label_Value_for_this_sg (cutoff, false);
        return countPosts (runner.chain, command::elementLabel);
    };

    send (1); // a new value
    // Counted from here, calls 1 to 10 post, 11 to 49 don't, 50 and 51 do, 52 to 90 don't, and 91
    // does again.
    EXPECT_EQ (send (10), 10);
    EXPECT_EQ (send (39), 0);
    EXPECT_EQ (send (2), 2);
    EXPECT_EQ (send (39), 0);
    EXPECT_EQ (send (1), 1);

    runner.chain.FX_SG_KNOB_SetValue (cutoff, 0.3f, false);
    EXPECT_EQ (countPosts (runner.chain, command::elementLabel), 0) << "the view writes it itself";
    EXPECT_EQ (cutoff.SG_PROPS.SG_GUI_POS_CURRENT_IN, 0.3f);

    // Its text tells the value of another node now.
    cutoff.SG_PROPS.CONNECTED_TO_CHILD_FX_LABEL_LV = 1;
    // With the link to the label of level 1, slot 0, control 0, the view can't work out the text
    // from the knob, so the chain has to post it.
    cutoff.SG_PROPS.CONNECTED_TO_CHILD_FX_LABEL_FX = cutoff.SG_PROPS.CONNECTED_TO_CHILD_FX_LABEL_SG = 0;
    runner.chain.FX_SG_KNOB_SetValue (cutoff, 0.4f, false);
    EXPECT_EQ (countPosts (runner.chain, command::elementLabel), 1);
}
