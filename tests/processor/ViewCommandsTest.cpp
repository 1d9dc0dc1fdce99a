#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "tests/processor/Instance.h"
#include <gtest/gtest.h>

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
        for (int i = 0; i < blocks; ++i)
        {
            juce::FloatVectorOperations::fill (block.getWritePointer (0), 0.5f, 512);
            juce::FloatVectorOperations::fill (block.getWritePointer (1), 0.5f, 512);
            processor.processBlock (block, midi);
        }
    }

    const PAXE_HOST_PARAM& parameter (const juce::String& name) const
    {
        return **std::ranges::find_if (processor.chain.host_params, [&] (auto& p) { return p->name == name; });
    }

    PAXEAudioProcessor processor;
    Window window{ processor };
};

struct UndoState
{
    int element;
    float value;
    int undos, redos;
    bool operator== (const UndoState&) const = default;
};

TEST_F (ViewCommands, UndoAndRedoLeadBackToWhatTheUserSaw)
{
    const auto& dirt = parameter ("Dirt");
    const auto state = [&]
    {
        const auto* answer = window.find (command::undoState);
        return answer != nullptr ? UndoState{ answer->i5, answer->f1, answer->i6, answer->i7 } : UndoState{};
    };
    const auto element = dirt.master_index;

    send ({ .id = command::recordValue, .f1 = 0.25f, .i5 = element });
    EXPECT_EQ (state(), (UndoState{ -1, 0.0f, 1, 0 }));
    dirt.param->setValueNotifyingHost (0.75f);

    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.25f, 0, 1 }));
    dirt.param->setValueNotifyingHost (0.25f); // as the view does then
    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ -1, 0.0f, 0, 1 })) << "there is no second step";

    send ({ .id = command::redoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.75f, 1, 0 }));
    dirt.param->setValueNotifyingHost (0.75f);

    send ({ .id = command::recordValue, .f1 = 0.75f, .i5 = element }); // a gesture that ends where it began
    send ({ .id = command::undoParameter });
    EXPECT_EQ (state(), (UndoState{ element, 0.25f, 0, 2 })) << "each step shows";
    for (int i = 0; i < 200; ++i)
        send ({ .id = command::recordGivenValue, .f1 = 0.5f, .i5 = element });
    EXPECT_EQ (state().undos, 169);
}

TEST_F (ViewCommands, TheScopeShowsSoundWhereTheViewPlacesIt)
{
    parameter ("Scope In").param->setValueNotifyingHost (1.0f);
    play (50);
    send (named (ScopePlaced{ { 3, 10, 20, 300, 100 } }));
    window.received.clear();
    play (20);
    window.link.tick();
    const auto* answer = window.find (command::visualiserData);
    ASSERT_NE (answer, nullptr);
    const auto& record = *payloadValue<VISUALIZER_for_WTS_Structure> (answer->object);
    EXPECT_EQ (record.area.element_index, 3);
    EXPECT_EQ (record.area.x, 10);
    EXPECT_EQ (record.area.height, 100);
    EXPECT_FALSE (record.points.empty());
}

TEST_F (ViewCommands, AValueTextComesWheneverItIsAskedFor)
{
    const auto element = parameter ("Filter Cutoff").master_index;
    for (int i = 0; i < 20; ++i)
    {
        send ({ .id = command::requestLabel, .i5 = element });
        const auto answer = std::ranges::find_if (window.received, [&] (auto& m)
                                                  { return m->id == command::elementLabel && m->i5 == element; });
        ASSERT_NE (answer, window.received.end()) << i;
        EXPECT_TRUE ((*answer)->text.containsIgnoreCase ("Hz")) << (*answer)->text;
    }
    send ({ .id = command::requestLabel, .i5 = 9999 }); // nobody
}

//======================================================================================================================

/** The filter's shape with three flat shapes at 0, 0.5 and 1, of which the middle one is selected. */
struct MorphMenu : ViewCommands
{
    MorphMenu() { reset(); }

    void reset()
    {
        node().SG_LFO_SHAPE = { flat (0.0f), flat (0.5f), flat (1.0f) };
        node().SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = 0.5f;
        node().Update_Morph();
    }

    SG& node() { return *processor.chain.Get_SG_containing ("FILTER:MORPHMENUDST1"); }

    static PAXE_SHAPE_Store flat (float level)
    {
        PAXE_SHAPE_Store shape;
        shape.push_segment ({ 0.0f, level, 0.5f, 0.5f, 1.0f, level });
        return shape;
    }

    void choose (int id, int number = 0, float amount = 0.0f, float centre = 0.0f, std::unique_ptr<Payload> object = {})
    {
        const auto& props = node().SG_PROPS;
        send ({ .id = id,
                .i2 = props.ID_LV,
                .i4 = props.ID_SG,
                .f1 = amount,
                .f2 = centre,
                .i5 = number,
                .object = std::move (object) });
    }

    std::vector<float> levels()
    {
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
        int id, number;
        float amount, centre;
        bool withShape; // flat at 0.25
        Levels expected;
    };
    const Case cases[]{
        { "insert after the first", command::insertShape, 0, 0, 0, true, { 0, 0.25f, 0.5f, 1 } },
        { "insert far behind the last", command::insertShape, 7, 0, 0, true, { 0, 0.5f, 1, 0.25f } },
        { "insert nothing", command::insertShape, 0, 0, 0, false, { 0, 0.5f, 1 } },
        { "remove the second", command::removeShape, 1, 0, 0, false, { 0, 1 } },
        { "remove one before the first", command::removeShape, -4, 0, 0, false, { 0.5f, 1 } },
        { "start anew", command::replaceShapes, 0, 0, 0, true, { 0.25f } },
        { "reverse", command::reverseShapes, 0, 0, 0, false, { 1, 0.5f, 0 } },
        { "scale by nothing", command::scaleShapes, 0, 1, 0.3f, false, { 0, 0.5f, 1 } },
        { "scale flat", command::scaleShapes, 0, 0, 0.25f, false, { 0.25f, 0.25f, 0.25f } },
        { "no such template", command::stepTemplate, 9, 0, 0, false, {} },
    };
    for (const auto& c : cases)
    {
        reset();
        choose (c.id, c.number, c.amount, c.centre, c.withShape ? makePayload (flat (0.25f)) : nullptr);
        EXPECT_EQ (levels(), c.expected) << c.name;
    }
}

TEST_F (MorphMenu, KeepsOneToTenShapes)
{
    for (int i = 0; i < 12; ++i)
        choose (command::insertShape, 0, 0, 0, makePayload (flat (0.25f)));
    EXPECT_EQ (levels().size(), 10u);
    for (int i = 0; i < 12; ++i)
        choose (command::removeShape);
    EXPECT_EQ (levels().size(), 1u);
}

TEST_F (MorphMenu, EveryTemplateMorphsBetweenTwoDifferentShapes)
{
    for (const auto& [id, count] : { std::pair{ command::stepTemplate, 7 }, { command::curveTemplate, 4 } })
        for (int number = 0; number < count; ++number)
        {
            choose (id, number);
            const auto& shapes = node().SG_LFO_SHAPE;
            ASSERT_EQ (shapes.size(), 2u) << id << " " << number;
            EXPECT_EQ (node().SG_PROPS.SG_SHAPE_MORPH_MODE, 2);

            auto difference = 0.0f;
            for (int i = 0; i < 100; ++i)
            {
                const auto x = (static_cast<float> (i) + 0.5f) / 100.0f;
                const auto at = [x] (const PAXE_SHAPE_Store& s)
                { return s.get_value_at_X_Position (x, fast_Bezier::shared()); };
                difference = std::max (difference, std::abs (at (shapes[0]) - at (shapes[1])));
            }
            EXPECT_GT (difference, 0.2f) << id << " " << number;
        }
}

TEST_F (MorphMenu, TheViewSeesTheNewShapeAtOnce)
{
    play (50);
    choose (command::replaceShapes, 0, 0, 0, makePayload (flat (0.25f)));
    play (3);
    window.link.tick();
    const auto element = processor.chain.getMasterPosition (node());
    const auto sent = std::ranges::find_if (
        window.received, [&] (auto& m)
        { return m->id == command::elementValue && m->i5 == element && payloadValue<PAXE_SHAPE_Store> (m->object); });
    ASSERT_NE (sent, window.received.end());
    EXPECT_EQ (payloadValue<PAXE_SHAPE_Store> ((*sent)->object)->segments.front().Y1, 0.25f);
    EXPECT_EQ ((*sent)->i8, 1);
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
            plugin->getStateInformation (snapshot);
            changes += details.nonParameterStateChanged;
        }
        int changes = 0;
    } host;
    processor.addListener (&host);
    const auto& props = node().SG_PROPS;
    for (const auto number : { 4, 5 })
        window.post ({ .id = command::stepTemplate, .i2 = props.ID_LV, .i4 = props.ID_SG, .i5 = number });
    processor.lastBlockMs = processor.lastBlockMs - 1001;
    window.link.tick();
    processor.removeListener (&host);
    EXPECT_EQ (host.changes, 2);

    juce::MemoryBlock state;
    processor.getStateInformation (state);
    const auto made = node().SG_LFO_SHAPE;

    choose (command::replaceShapes, 0, 0, 0, makePayload (flat (0.25f)));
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
