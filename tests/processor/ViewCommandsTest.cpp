/*
 * Sends view commands to a whole processor and checks both what comes back to the window and what
 * changed in the chain. The fixture's send carries a command through link ticks around one audio
 * block, after which the tests search the received messages. MorphMenu builds on it with a known
 * list of flat shapes, so that an edit can be read off as a list of heights. The last test plays
 * no block while its commands are handled, and lets the link's ticks do the work instead.
 */
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "tests/processor/Instance.h"
#include <gtest/gtest.h>

using namespace viewMessage;

namespace
{
/** A whole plug-in with a window's end of the bus. */
struct ViewCommands : testing::Test
{
    ViewCommands()
    {
        processor.setNonRealtime (true);
        processor.prepareToPlay (rate, 512);
    }

    /** Sends a command and plays one block. What came back is in `window.received`. */
    void send (COMMAND_POST message)
    {
        // This tick comes before the clearing so that answers still under way arrive and are
        // thrown away; what a test finds later then belongs to its own command.
        window.link.tick();
        window.received.clear();
        window.post (std::move (message));
        window.link.tick();
        play();
        window.link.tick();
    }

    void play (int blocks = 1)
    {
        juce::AudioBuffer<float> block (2, 512);
        juce::MidiBuffer midi;
        // The block is refilled for each round because processBlock writes its output over the
        // input.
        for (int i = 0; i < blocks; ++i)
        {
            juce::FloatVectorOperations::fill (block.getWritePointer (0), 0.5f, 512);
            juce::FloatVectorOperations::fill (block.getWritePointer (1), 0.5f, 512);
            processor.processBlock (block, midi);
        }
    }

    const PAXE_HOST_PARAM& parameter (const juce::String& name) const
    {
        // The name has to exist, as the result of the search is dereferenced unchecked. The
        // reference points into the chain and lives no longer than the processor.
        return **std::ranges::find_if (processor.chain.host_params, [&] (auto& p) { return p->name == name; });
    }

    // Declared before the window, which is built on it and therefore has to be destroyed first.
    PAXEAudioProcessor processor;
    Window window{ processor };
};

TEST_F (ViewCommands, UndoAndRedoLeadBackToWhatTheUserSaw)
{
    const auto& dirt = parameter ("Dirt");
    const auto state = [&]
    {
        const auto* answer = window.find<viewMessage::UndoState>();
        return answer != nullptr ? *answer : UndoState{};
    };
    const auto element = dirt.control->SG_PROPS.masterIndex;

    // The recorded 0.25 is the value to go back to. The 0.75 set next is never sent, yet redo has
    // to bring it back, so undo must pick it up from the parameter.
    send (named (RecordValue{ element, 0.25f }));
    EXPECT_EQ (state(), (UndoState{ -1, 0.0f, 1, 0 }));
    dirt.param->setValueNotifyingHost (0.75f);

    // Cleared by hand so that the check after the undo proves that undoing marks the preset as
    // changed again.
    processor.chain.preset.star = false; // saved
    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.25f, 0, 1 }));
    EXPECT_TRUE (processor.chain.preset.star);
    dirt.param->setValueNotifyingHost (0.25f); // as the view does then
    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ -1, 0.0f, 0, 1 })) << "there is no second step";

    send ({ .id = command::redoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.75f, 1, 0 }));
    dirt.param->setValueNotifyingHost (0.75f);

    // The record equals the present value, so going back to it would show nothing. One undo
    // therefore passes over it to 0.25 and leaves two steps to redo.
    send (named (RecordValue{ element, 0.75f })); // a gesture that ends where it began
    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.25f, 0, 2 })) << "each step shows";
    // No undo steps are left at this point, so 200 records ending in 169 show that the history is
    // bounded.
    for (int i = 0; i < 200; ++i)
        send (named (RecordValue{ element, 0.5f }));
    EXPECT_EQ (state().undos, 169);
}

TEST_F (ViewCommands, TheScopeShowsSoundWhereTheViewPlacesIt)
{
    parameter ("Scope In").param->setValueNotifyingHost (1.0f);
    play (50);
    send (named (ScopePlaced{ { 3, 10, 20, 300, 100 } }));
    // Drops what send collected, so the record has to arrive after the 20 blocks that follow.
    window.received.clear();
    play (20);
    window.link.tick();
    const auto* record = window.find<VISUALIZER_for_WTS_Structure>();
    ASSERT_NE (record, nullptr);
    EXPECT_EQ (record->area.element_index, 3);
    EXPECT_EQ (record->area.x, 10);
    EXPECT_EQ (record->area.height, 100);
    EXPECT_FALSE (record->points.empty());
}

TEST_F (ViewCommands, AValueTextComesWheneverItIsAskedFor)
{
    const auto element = parameter ("Filter Cutoff").control->SG_PROPS.masterIndex;
    // The same question is put 20 times and send empties the received messages before each, so an
    // answer held back as a repeat would fail here.
    for (int i = 0; i < 20; ++i)
    {
        send (named (RequestLabel{ element }));
        const auto* answer = window.find<ElementLabel>();
        ASSERT_NE (answer, nullptr) << i;
        EXPECT_EQ (answer->element, element);
        EXPECT_TRUE (answer->text.containsIgnoreCase ("Hz")) << answer->text;
    }
    // Nothing is expected of the answer; an unknown element just has to pass through without a
    // crash.
    send (named (RequestLabel{ 9999 })); // nobody
}

//======================================================================================================================

/** The filter's shape with three flat shapes at 0, 0.5 and 1, of which the middle one is selected. */
struct MorphMenu : ViewCommands
{
    MorphMenu() { reset(); }

    void reset()
    {
        // Update_Morph comes last, since the shapes and the morph input have to be in place before
        // it runs.
        node().SG_LFO_SHAPE = { flat (0.0f), flat (0.5f), flat (1.0f) };
        node().SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = 0.5f;
        node().Update_Morph();
    }

    SG& node() { return *processor.chain.Get_SG_containing ("FILTER:MORPHMENUDST1"); }

    static PAXE_SHAPE_Store flat (float level)
    {
        PAXE_SHAPE_Store shape;
        // Starts and ends at the same height across the whole width from 0 to 1; levels() reads
        // that height back as Y1.
        shape.push_segment ({ 0.0f, level, 0.5f, 0.5f, 1.0f, level });
        return shape;
    }

    /** What follows the node in the message. */
    template <NamedMessage T, typename... Fields>
    void choose (Fields... fields)
    {
        const auto& props = node().SG_PROPS;
        // The node's address comes first and the fields follow in the order in which T declares
        // them: choose<RemoveShape> (1) sends RemoveShape{ { 0, ID_LV, ID_SG }, 1 }.
        send (named (T{ { 0, props.ID_LV, props.ID_SG }, fields... }));
    }

    std::vector<float> levels()
    {
        // The first segment's Y1 stands for the whole shape, which tells enough for flat shapes
        // only. A shape without segments must not occur here.
        std::vector<float> found;
        for (const auto& shape : node().SG_LFO_SHAPE)
            found.push_back (shape.segments.front().Y1);
        return found;
    }
};

TEST_F (MorphMenu, EditsTheListOfShapes)
{
    using Levels = std::vector<float>;
    struct Case
    {
        const char* name;
        std::function<void()> choose;
        Levels expected;
    };
    // Indices outside the list are clamped: 7 inserts behind the last shape and -4 removes the
    // first. Scaling by 0 brings all heights to the second argument, 0.25, while scaling by 1
    // leaves them alone whatever that argument is.
    const Case cases[]{
        { "insert after the first", [&] { choose<InsertShape> (0, flat (0.25f)); }, { 0, 0.25f, 0.5f, 1 } },
        { "insert far behind the last", [&] { choose<InsertShape> (7, flat (0.25f)); }, { 0, 0.5f, 1, 0.25f } },
        { "remove the second", [&] { choose<RemoveShape> (1); }, { 0, 1 } },
        { "remove one before the first", [&] { choose<RemoveShape> (-4); }, { 0.5f, 1 } },
        { "start anew", [&] { choose<ReplaceShapes> (flat (0.25f)); }, { 0.25f } },
        { "reverse", [&] { choose<ReverseShapes>(); }, { 1, 0.5f, 0 } },
        { "scale by nothing", [&] { choose<ScaleShapes> (1.0f, 0.3f); }, { 0, 0.5f, 1 } },
        { "scale flat", [&] { choose<ScaleShapes> (0.0f, 0.25f); }, { 0.25f, 0.25f, 0.25f } },
        { "no such template", [&] { choose<StepTemplate> (9); }, {} },
    };
    for (const auto& c : cases)
    {
        reset();
        c.choose();
        EXPECT_EQ (levels(), c.expected) << c.name;
    }
}

TEST_F (MorphMenu, KeepsOneToTenShapes)
{
    // Starting from 3 shapes, 12 insertions would make 15, but the list stops at 10. The 12
    // removals below would then empty it, but one shape stays.
    for (int i = 0; i < 12; ++i)
        choose<InsertShape> (0, flat (0.25f));
    EXPECT_EQ (levels().size(), 10u);
    for (int i = 0; i < 12; ++i)
        choose<RemoveShape> (0);
    EXPECT_EQ (levels().size(), 1u);
}

TEST_F (MorphMenu, EveryTemplateMorphsBetweenTwoDifferentShapes)
{
    for (const auto& [isStep, count] : { std::pair{ true, 7 }, { false, 4 } })
        for (int number = 0; number < count; ++number)
        {
            isStep ? choose<StepTemplate> (number) : choose<CurveTemplate> (number);
            const auto& shapes = node().SG_LFO_SHAPE;
            // Stops the test if the count is wrong, because both shapes are indexed below.
            ASSERT_EQ (shapes.size(), 2u) << isStep << " " << number;
            EXPECT_EQ (node().SG_PROPS.SG_SHAPE_MORPH_MODE, 2);

            auto difference = 0.0f;
            for (int i = 0; i < 100; ++i)
            {
                // Samples the middle of each hundredth, from 0.005 to 0.995, and so keeps off the
                // edges at 0 and 1.
                const auto x = (static_cast<float> (i) + 0.5f) / 100.0f;
                const auto at = [x] (const PAXE_SHAPE_Store& s)
                { return s.get_value_at_X_Position (x, fast_Bezier::shared()); };
                difference = std::max (difference, std::abs (at (shapes[0]) - at (shapes[1])));
            }
            EXPECT_GT (difference, 0.2f) << isStep << " " << number;
        }
}

TEST_F (MorphMenu, WhatItChangesIsHeardBetweenTwoShapes)
{
    parameter ("Filter Morph").param->setValueNotifyingHost (0.75f);
    node().SG_PROPS.SG_SHAPE_MORPH_MODE = 2; // evenly
    play (50);
    // With three evenly spread shapes 0.75 lies at 0.75 * 2 = 1.5, halfway between the heights 0.5
    // and 1. Reversed, the same place lies between 0.5 and 0, which gives 0.25 after the single
    // block that send plays.
    EXPECT_NEAR (node().currentMix().segments.front().Y1, 0.75f, 0.001f);
    choose<ReverseShapes>();
    EXPECT_NEAR (node().currentMix().segments.front().Y1, 0.25f, 0.001f);
}

TEST_F (MorphMenu, TheViewSeesTheNewShapeAtOnce)
{
    play (50);
    choose<ReplaceShapes> (flat (0.25f));
    play (3);
    window.link.tick();
    const auto element = node().SG_PROPS.masterIndex;
    // Takes the first drawing of this element since the command, so an old shape sent ahead of the
    // new one would fail the test.
    const auto sent = std::ranges::find_if (window.received,
                                            [&] (auto& m)
                                            {
                                                const auto* drawn = contentOf<ElementShape> (*m);
                                                return drawn != nullptr && drawn->element == element;
                                            });
    ASSERT_NE (sent, window.received.end());
    EXPECT_EQ (contentOf<ElementShape> (**sent)->shape.segments.front().Y1, 0.25f);
}

TEST_F (MorphMenu, ProjectsKeepWhatItMade)
{
    /** A host that takes a snapshot as soon as it hears of a change, while it plays no sound. */
    struct Host final : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged (juce::AudioProcessor* plugin, const ChangeDetails& details) override
        {
            juce::MemoryBlock snapshot;
            // Asks for the state from within the callback, so the processor must be able to answer
            // while it is still announcing the change.
            plugin->getStateInformation (snapshot);
            changes += details.nonParameterStateChanged;
        }
        int changes = 0;
    } host;
    processor.addListener (&host);
    const auto& props = node().SG_PROPS;
    for (const auto number : { 4, 5 })
        window.post (named (StepTemplate{ { 0, props.ID_LV, props.ID_SG }, number }));
    // Moves the last block 1001 ms further into the past, so the processor seems to have been
    // without sound for over a second and the test need not wait.
    processor.lastBlockMs = processor.lastBlockMs - 1001;
    for (int i = 0; i < 40; ++i) // the hand rests
        window.link.tick();
    processor.removeListener (&host);
    // Two templates were posted, yet the host hears of one change to the project.
    EXPECT_EQ (host.changes, 1);

    juce::MemoryBlock state;
    processor.getStateInformation (state);
    // A copy, so that the replacement below leaves it untouched. That replacement leaves a single
    // flat shape, and the comparison cannot pass unless the state really brings the template back.
    const auto made = node().SG_LFO_SHAPE;

    choose<ReplaceShapes> (flat (0.25f));
    processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    const auto& restored = node().SG_LFO_SHAPE;
    EXPECT_EQ (node().SG_PROPS.SG_SHAPE_MORPH_MODE, 2);
    ASSERT_EQ (restored.size(), made.size());
    for (size_t i = 0; i < made.size(); ++i)
        for (const auto x : { 0.1f, 0.5f, 0.8f })
            EXPECT_NEAR (restored[i].get_value_at_X_Position (x, fast_Bezier::shared()),
                         made[i].get_value_at_X_Position (x, fast_Bezier::shared()), 0.0001f);
}
} // namespace
