/*
 * A window's copy of the volume node and a playing processor are kept in step by messages, and
 * these tests check that both sides end up with the same shapes. A test changes the copy or sends
 * a message, lets pass() carry the traffic both ways, then compares edited.sg with node(). Where
 * the order of arrival matters, a test sends without passing and runs a single tick or block by
 * hand. Undo, restored projects, late answers, the host's morph and the sound itself are covered
 * this way.
 */
#include "editor/sgeditor/EditedNode.h"
#include "tests/dsp/Allocations.h"
#include "tests/processor/Instance.h"

#include <gtest/gtest.h>

using namespace shapeMessage;

namespace
{
/** The window's copy of the volume shape, tied to a playing instance. */
struct ShapeEditing : testing::Test
{
    // The link asks gather for what is to be sent, and it collects the posts of the window and of
    // the edited node in one list. It has to be set before the first pass, or what edited sends
    // would never leave.
    ShapeEditing()
    {
        processor.setNonRealtime (true);
        processor.prepareToPlay (rate, 512);
        window.link.gather = [this] (CommandList& list)
        {
            window.fill_all_posts (list);
            edited.fill_all_posts (list);
        };
        pass();
    }

    static constexpr SG_Address volume{ 0, 34, 0 };

    // Looked up again on each call, so it also finds the right node after a project was restored
    // or a node was added to the list.
    SG& node() { return *processor.chain.get_SG (0, volume.level, 0, volume.index); }
    float morph() const { return (*parameter ("Volume Morph"))->param->getValue(); }

    // The name has to exist, as the result of the search is dereferenced at once. The returned
    // pointer points into the chain's own list.
    std::unique_ptr<PAXE_HOST_PARAM>* parameter (const juce::String& name) const
    {
        auto& all = const_cast<PAXEAudioProcessor&> (processor).chain.host_params;
        return &*std::ranges::find_if (all, [&] (auto& p) { return p->name == name; });
    }

    /** Messages go both ways; what the engine says about the node is taken over. */
    void pass()
    {
        // Each round ticks the link, takes over what was received and only then renders a block.
        // What a block leads to can therefore be read in a later round at the earliest, so one
        // round would not be enough for a question and its answer.
        juce::AudioBuffer<float> block (2, 512);
        juce::MidiBuffer midi;
        for (int i = 0; i < 8; ++i)
        {
            window.link.tick();
            for (auto& message : window.received)
                if (auto* opened = contentOf<NodeOpened> (*message))
                    news = edited.take (*opened);
                else if (auto* moved = contentOf<MorphMoved> (*message))
                {
                    // The value goes into the copy right away. The host's parameter moves only
                    // when the message names a knob, and morph() reads that parameter.
                    edited.sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = moved->value;
                    if (moved->knob >= 0) // as the main view does
                        (*parameter ("Volume Morph"))->moveTo (moved->value);
                }
                else if (const auto* preview = contentOf<MorphPreview> (*message))
                    showsMix = preview->isMix;
            // Without this the next round would take the same messages a second time.
            window.received.clear();
            block.clear();
            processor.processBlock (block, midi);
        }
    }

    void open()
    {
        window.post (named (OpenNodeEditor{ volume }));
        pass();
    }

    template <typename T>
    void send (T message)
    {
        edited.send (std::move (message));
        pass();
    }

    // A single segment from x = 0 to x = 1 at one height, so that the height alone tells which
    // shape it is.
    static PAXE_SHAPE_Store flat (float level)
    {
        PAXE_SHAPE_Store shape;
        shape.push_segment (segmentBetween ({ 0.0f, level }, { 1.0f, level }));
        return shape;
    }

    // Reads the start of the first segment of each shape, in list order. That is enough to
    // recognise what flat() made; each shape needs at least one segment.
    static std::vector<float> levels (const SG& sg)
    {
        std::vector<float> found;
        for (const auto& shape : sg.SG_LFO_SHAPE)
            found.push_back (shape.segments.front().Y1);
        return found;
    }

    PAXEAudioProcessor processor;
    // Built from the processor, so it has to be declared after it, and it is destroyed before it.
    Window window{ processor };
    EditedNode edited;
    EditedNode::News news = EditedNode::News::nothing;
    bool showsMix = false;
};
} // namespace

// The saved state is compared byte for byte from before the opening to after the leaving, so
// neither step may write anything into the project, move the morph or mark the preset as changed.
TEST_F (ShapeEditing, LookingAtAShapeChangesNothing)
{
    (*parameter ("Volume Morph"))->moveTo (0.4f);
    pass();
    juce::MemoryBlock before, after;
    processor.getStateInformation (before);
    // A copy of the segments as they sound at morph 0.4, kept for the comparison after the editor
    // was left.
    const auto heard = node().Update_SG_LFO_SHAPE_MORPHED().segments;

    open();
    ASSERT_EQ (news, EditedNode::News::opened);
    EXPECT_EQ (levels (edited.sg), levels (node()));
    EXPECT_EQ (node().Update_SG_LFO_SHAPE_MORPHED().segments, edited.selectedShape().segments)
        << "one hears what one sees";
    window.post (named (LeaveNodeEditor{}));
    pass();

    processor.getStateInformation (after);
    EXPECT_EQ (before, after);
    EXPECT_EQ (node().Update_SG_LFO_SHAPE_MORPHED().segments, heard);
    EXPECT_FALSE (processor.chain.preset.star);
}

TEST_F (ShapeEditing, TheListFollowsTheHandAndEachUndoTakesBackOneStep)
{
    using Levels = std::vector<float>;
    open();
    send (ReplaceAllShapes{ .shapes = { flat (0.1f), flat (0.2f), flat (0.3f) } });
    EXPECT_EQ (levels (node()), (Levels{ 0.1f, 0.2f, 0.3f }));
    EXPECT_TRUE (processor.chain.preset.star);

    // The first round selects another shape, which moves the morph and so marks the preset as
    // changed. The second selects the shape that is selected already, and the mark has to stay
    // off.
    for (const auto isNew : { true, false })
    {
        processor.chain.preset.star = false;
        send (SelectShape{ .shape = 1 });
        EXPECT_EQ (processor.chain.preset.star, isNew) << "another sound than the preset's";
    }
    EXPECT_EQ (edited.selected(), 1);
    // Three shapes lie at 0, 0.5 and 1 of the morph, so shape 1 is at 1 / 2.
    EXPECT_EQ (morph(), 0.5f) << "the host knows";
    // Without a level the new shape is a copy of the one before it: the second 0.2 comes in at
    // index 2 and gets selected.
    send (AddShape{ .after = 1 });
    EXPECT_EQ (levels (edited.sg), (Levels{ 0.1f, 0.2f, 0.2f, 0.3f }));
    EXPECT_EQ (edited.selected(), 2);
    // After -1 means in front of all. With a flat level nothing is copied, and the new shape
    // starts at 0.5.
    send (AddShape{ .after = -1, .flatLevel = 0.5f });
    EXPECT_EQ (levels (edited.sg), (Levels{ 0.5f, 0.1f, 0.2f, 0.2f, 0.3f }));
    // The order lists old indices by new place. Shape 0 was selected and now stands at place 4, so
    // the selection goes there with it.
    send (ReorderShapes{ .order = { 4, 3, 2, 1, 0 } });
    EXPECT_EQ (levels (edited.sg), (Levels{ 0.3f, 0.2f, 0.2f, 0.1f, 0.5f }));
    EXPECT_EQ (edited.selected(), 4) << "the same one stays selected";

    // Index 9 doesn't exist and is passed over. Of the five shapes only index 3 is left, the one
    // at 0.1.
    send (DeleteShapes{ .shapes = { 0, 1, 2, 4, 9 } });
    EXPECT_EQ (levels (edited.sg), (Levels{ 0.1f }));
    send (DeleteShapes{ .shapes = { 0 } });
    EXPECT_EQ (edited.count(), 1) << "the last one stays";
    // The undo or redo runs while the arguments are evaluated, so it is already on its way when
    // the pass begins. Both sides and the selection are then checked.
    const auto step = [&] (bool isDone, const Levels& wanted, int selected)
    {
        pass();
        EXPECT_TRUE (isDone);
        EXPECT_EQ (levels (edited.sg), wanted);
        EXPECT_EQ (levels (node()), wanted);
        EXPECT_EQ (edited.selected(), selected);
    };
    // This brings back the five shapes at once. The refused deletion of the last shape has
    // therefore left no step of its own.
    step (edited.undo(), { 0.3f, 0.2f, 0.2f, 0.1f, 0.5f }, 4);
    step (edited.undo(), { 0.5f, 0.1f, 0.2f, 0.2f, 0.3f }, 0);
    step (edited.redo(), { 0.3f, 0.2f, 0.2f, 0.1f, 0.5f }, 4);

    // Five shapes are there after the redo, so five of the twelve fit and the rest are refused.
    for (int i = 0; i < 12; ++i)
        send (AppendShape{ .content = flat (0.9f) });
    EXPECT_EQ (edited.count(), 10);
}

TEST_F (ShapeEditing, NothingOfTheOldSoundGetsIntoTheNewOne)
{
    open();
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    // The copy is changed first and the message tells the engine afterwards, which is how a hand
    // on the editor works.
    edited.sg.SG_LFO_SHAPE[0] = flat (0.7f);
    send (UpdateShape{ .shape = 0, .content = flat (0.7f) });
    EXPECT_EQ (levels (node())[0], 0.7f);

    // The project comes back while a point is held: what the hand sends before the window knows is for nobody.
    const auto own = levels (edited.sg);
    processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    // Read without a pass in between: the restored shapes are in the engine at once, while the
    // window still holds its 0.7.
    const auto restored = levels (node());
    EXPECT_NE (restored, own);
    // Sent from a window that hasn't heard of the restored project. The engine drops it, and the
    // window takes over the restored shapes in the same pass.
    send (UpdateShape{ .shape = 0, .content = flat (0.6f) });
    EXPECT_EQ (levels (node()), restored);
    EXPECT_EQ (news, EditedNode::News::opened);
    EXPECT_EQ (levels (edited.sg), restored);
    // The very same message counts now, because the window has opened the new node.
    send (UpdateShape{ .shape = 0, .content = flat (0.6f) });
    EXPECT_EQ (levels (node())[0], 0.6f);
}

TEST_F (ShapeEditing, AnOlderAnswerNeverReplacesWhatTheHandDid)
{
    open();
    // Sent without a pass, so that this edit and the next reach the engine at different times.
    edited.send (AddShape{ .after = 0 });
    edited.sg.SG_LFO_SHAPE[0] = flat (0.7f);
    window.link.tick(); // the engine hears of the new shape only
    edited.send (UpdateShape{ .shape = 0, .content = flat (0.7f) });
    // An answer made by hand that knows the engine's last edit only, which is the added shape. The
    // update to 0.7 is still on its way, so taking the 0.2 would undo what the hand has just
    // drawn.
    ShapeChanged older{ volume, processor.chain.openNode.lastEdit, 0, flat (0.2f) };
    EXPECT_FALSE (edited.take (older));
    pass();
    EXPECT_EQ (levels (edited.sg)[0], 0.7f);
    // The copy remembers that it refused an answer and stays behind through the pass. Only
    // askAgain() brings both sides together, with the 0.7 kept.
    EXPECT_TRUE (edited.isBehind());
    edited.askAgain();
    pass();
    EXPECT_EQ (levels (edited.sg), levels (node()));
    EXPECT_EQ (levels (edited.sg)[0], 0.7f);
    EXPECT_FALSE (edited.isBehind());
}

TEST_F (ShapeEditing, AComponentGetsANodeThatMovesItAndLosesItAgain)
{
    open();
    const auto nodes = processor.chain.sg_list.size();
    // Switching the modulator on adds one node to the chain, and SGC_P of the component then holds
    // its index on the same level.
    send (SetModulator{ .component = sgc::attack, .isOn = true });
    EXPECT_EQ (processor.chain.sg_list.size(), nodes + 1);
    auto* modulator = processor.chain.get_SG (0, volume.level, 0, node().SG_PROPS.SGC_P[sgc::attack]);
    ASSERT_NE (modulator, nullptr);
    // Written straight into the modulator's node, past all messages, so that the attack can get
    // its 0.8 only through the chain.
    modulator->SG_PROPS.SG_GUI_POS_CURRENT_IN = 0.8f;
    processor.chain.order_dirty = true;
    pass();
    EXPECT_NEAR (node().SG_PROPS.SGC_GUI_CURRENT_IN[sgc::attack], 0.8f, 0.001f);

    send (SetModulator{ .component = sgc::attack, .isOn = false });
    EXPECT_EQ (processor.chain.sg_list.size(), nodes);
    // Once the modulator has left the list, the copy still has to point to the node that is open.
    EXPECT_EQ (edited.at(), node().address());
}

TEST_F (ShapeEditing, TheHostsMorphEndsWhatTheEditorHolds)
{
    open();
    send (ReplaceAllShapes{ .shapes = { flat (0.0f), flat (1.0f) } });
    (*parameter ("Volume Morph"))->param->setValueNotifyingHost (0.5f);
    pass();
    // Halfway between the levels 0 and 1 the engine plays about 0.5. The window is told that it
    // hears a mix and no single shape.
    EXPECT_NEAR (node().Update_SG_LFO_SHAPE_MORPHED().segments.front().Y1, 0.5f, 0.01f);
    EXPECT_TRUE (showsMix);
    send (SelectShape{ .shape = 1 });
    EXPECT_FALSE (showsMix);
    send (DeleteShapes{ .shapes = { 1 } });
    EXPECT_FALSE (showsMix) << "a single shape is the same everywhere";

    // Four shapes lie at 0, 1/3, 2/3 and 1. A third that is rounded down would mix a trace of the
    // 0.0 into the 0.9, so the level is compared exactly.
    send (ReplaceAllShapes{ .shapes = { flat (0.0f), flat (0.9f), flat (0.2f), flat (0.3f) } });
    send (SelectShape{ .shape = 1 });
    EXPECT_FALSE (showsMix) << "the host's third is a little less";
    EXPECT_EQ (node().Update_SG_LFO_SHAPE_MORPHED().segments.front().Y1, 0.9f);
}

TEST_F (ShapeEditing, CommonPointsComeBesideTheSoundAndAreOneStep)
{
    open();
    const auto own = node().SG_LFO_SHAPE;
    auto bent = PAXE_SHAPE_Store::ramp();
    // The break at x = 0.3 is what the ramp lacks: common points cut the ramp there and give it
    // two segments.
    bent.segments = { segmentBetween ({ 0.0f, 0.0f }, { 0.3f, 1.0f }),
                      segmentBetween ({ 0.3f, 1.0f }, { 1.0f, 0.2f }) };
    send (ReplaceAllShapes{ .shapes = { PAXE_SHAPE_Store::ramp(), bent } });
    const auto drawn = node().SG_LFO_SHAPE;
    // Passes before it compares, so whatever was sent or undone just before has arrived on both
    // sides.
    const auto isNow = [&] (const auto& shapes)
    {
        pass();
        return node().SG_LFO_SHAPE == shapes && edited.sg.SG_LFO_SHAPE == shapes;
    };

    // Split into one tick and one block to see the moment between: the engine has been asked, yet
    // the shapes are still as they were drawn.
    edited.send (ChopShapes{});
    window.link.tick();
    juce::AudioBuffer<float> block (2, 512);
    juce::MidiBuffer midi;
    block.clear();
    processor.processBlock (block, midi);
    EXPECT_EQ (node().SG_LFO_SHAPE, drawn) << "no block waits for them";
    pass();
    const auto aligned = node().SG_LFO_SHAPE;
    EXPECT_EQ (aligned[0].segments.size(), 2u);
    // As the points are common already, this makes no step. Otherwise the next undo would end at
    // aligned and not at drawn.
    send (ChopShapes{}); // changes nothing

    EXPECT_TRUE (edited.undo());
    EXPECT_TRUE (isNow (drawn));
    EXPECT_TRUE (edited.redo());
    EXPECT_TRUE (isNow (aligned));
    EXPECT_TRUE (edited.undo());
    EXPECT_TRUE (isNow (drawn));

    edited.send (ChopShapes{});
    // The request isn't a step yet, so this takes back the ReplaceAllShapes and ends at own.
    // Points that come afterwards must not land there, nor may they cost the two redos that
    // follow.
    EXPECT_TRUE (edited.undo()); // before the points have come
    EXPECT_TRUE (isNow (own));
    EXPECT_TRUE (edited.redo());
    EXPECT_TRUE (isNow (drawn));
    juce::MemoryBlock project;
    // Saved while the ramp still has one segment, which is what the last check counts on.
    processor.getStateInformation (project);
    EXPECT_TRUE (edited.redo());
    EXPECT_TRUE (isNow (aligned));

    edited.send (ChopShapes{});
    window.link.tick();
    processor.processBlock (block, midi);
    processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    pass();
    EXPECT_EQ (node().SG_LFO_SHAPE[0].segments.size(), 1u) << "they were for the sound before";
}

TEST_F (ShapeEditing, TheSoundFollowsTheHandWithoutAClick)
{
    open();
    // All places are taken, so the messages are about a full list of shapes.
    std::vector<PAXE_SHAPE_Store> ten (SG::maxShapes, flat (0.2f));
    send (ReplaceAllShapes{ .shapes = ten });
    send (SelectShape{ .shape = 0 });
    pass();

    constexpr int blockSize = 64;
    juce::AudioBuffer<float> block (2, blockSize);
    juce::MidiBuffer midi;
    PlayHead song;
    song.position.setIsPlaying (true);
    processor.setPlayHead (&song);
    // The place is the running sample of the song, and followed is the place where the sound first
    // got loud, or -1 as long as it hasn't.
    auto place = 0, followed = -1;
    float last = 0.0f, step = 0.0f;
    long taken = 0;
    window.link.execute = [] (CommandList&) {}; // what has been read goes home
    const auto play = [&] (int blocks)
    {
        for (int b = 0; b < blocks; ++b)
        {
            window.link.tick();
            song.position.setTimeInSamples (place);
            for (int i = 0; i < blockSize; ++i, ++place)
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (channel, i, 0.5f * std::sin (0.0142f * static_cast<float> (place))); // 100 Hz
            // Counted around processBlock alone, so what the window or the test allocates doesn't
            // matter.
            const auto before = testing_dsp::allocations();
            processor.processBlock (block, midi);
            taken += testing_dsp::allocations() - before;
            for (int i = 0; i < blockSize; ++i)
            {
                const auto now = block.getSample (0, i);
                // The exchange hands back the sample before and stores this one. As last outlives
                // the block, a jump between two blocks counts too.
                step = std::max (step, std::abs (now - std::exchange (last, now)));
                if (followed < 0 && std::abs (now) > 0.3f)
                    followed = place;
            }
        }
    };
    play (1500); // past all that fades in
    // Both are measured anew from here, as the fading in would have spoilt them.
    followed = -1;
    step = 0.0f;
    const auto drawn = place;
    for (int i = 0; i < 200; ++i) // a hand that goes up and down
    {
        edited.send (UpdateShape{ .shape = 0, .content = flat (i % 2 == 0 ? 0.9f : 0.4f) });
        play (4);
    }
    edited.sg.SG_LFO_SHAPE[0] = flat (0.9f);
    // Ends the hand's movement as a step, so that undo and redo have something to go back and
    // forth between. The last round is a redo and leaves the 0.9 in place.
    edited.endStep();
    for (int i = 0; i < 50; ++i)
    {
        EXPECT_TRUE (i % 2 == 0 ? edited.undo() : edited.redo());
        play (4);
    }
    ASSERT_GE (followed, 0);
    // The place has already moved past the block when it is noted, so the delay is rounded up to
    // the block's end, by less than 64 samples.
    EXPECT_LT (followed - drawn, static_cast<int> (0.05 * rate));
    // The sine itself moves by at most 0.5 * 0.0142, about 0.007 from one sample to the next.
    // Anything near the limit would come from the volume.
    EXPECT_LT (step, 0.08f);

    taken = 0;
    for (int i = 0; i < 60; ++i) // points that come one by one
    {
        const auto x = static_cast<float> (i) / 60.0f;
        auto& segments = edited.sg.SG_LFO_SHAPE[0].segments;
        // The last segment ends at the new x and another goes on from there to 1. After 60 points,
        // one segment has become 61.
        segments.back().X2 = x;
        segments.push_back (segmentBetween ({ x, 0.9f }, { 1.0f, 0.9f }));
        edited.sendSelected();
        play (4);
    }
    EXPECT_EQ (node().SG_LFO_SHAPE[0].segments.size(), 61u);
    EXPECT_EQ (taken, 0);
    // The play head is local to this test while the processor lives on in the fixture, so it has
    // to be taken away first.
    processor.setPlayHead (nullptr);
}
