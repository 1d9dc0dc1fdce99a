/*
 * Drives the shape grid as a user would: messages posted from a window open a grid session on one
 * control, hover, pick or add cells, and leave it again. Editor sets up an instance with three
 * known shapes, ask sends one message, and climb takes cells up to a level and returns the shapes
 * that have to remain. Messages take effect in a pass, so a test can send several before the next
 * pass to bring about the quick case. Tests then leave the session in various ways and compare the
 * shapes of the node with its own or the found ones.
 */
#include "modulation/FactoryShapes.h"
#include "modulation/GridMessages.h"
#include "tests/processor/Instance.h"

#include <gtest/gtest.h>

namespace
{
using namespace gridMessage;
using Shapes = shapeList::Shapes;
namespace field = grid::field;

PAXE_SHAPE_Store flat (float y)
{
    PAXE_SHAPE_Store shape;
    shape.push_segment ({ 0.0f, y, 0.5f, 0.5f, 1.0f, y });
    return shape;
}

/** The shapes of a node as they look; a project stores them a little coarser. */
void expectSame (const Shapes& shapes, const Shapes& expected, const std::string& what)
{
    ASSERT_EQ (shapes.size(), expected.size()) << what;
    for (size_t i = 0; i < shapes.size(); ++i)
    {
        // A shape that remains must no longer carry the mark of the grid, so a caller with a shape
        // that was only heard clears eS first.
        EXPECT_EQ (shapes[i].eS[field::madeByGrid], 0) << what;
        for (float x = 0.0f; x < 1.0f; x += 0.0437f)
            EXPECT_NEAR (shapes[i].get_value_at_X_Position (x, fast_Bezier::shared()),
                         expected[i].get_value_at_X_Position (x, fast_Bezier::shared()), 0.002f)
                << what << ", shape " << i << " at " << x;
    }
}

/** An instance with three shapes of the user's own, in the shape editor of its window. */
struct Editor : Instance
{
    Editor()
    {
        processor.chain.aligns_grid = false; // changes points, not curves
        node().SG_LFO_SHAPE = own;
        node().Update_Morph();
        open (address);
    }

    SG& node() { return *processor.chain.get_SG (address.rack, address.level, 0, address.index); }
    GridSession& session() { return processor.chain.openNode.grid; }

    void pass()
    {
        window.link.tick();
        processor.COMMAND_RING_Main_POST_Routine_ENGINE();
    }

    void open (const SG_Address& other)
    {
        window.post (named (shapeMessage::OpenNodeEditor{ other }));
        pass();
    }

    /** Without a pass in between, the next click comes before anything was composed. */
    template <typename T>
    void ask (T message, bool isQuick = false)
    {
        // The target is taken when the message is sent, so it names the control that is open then.
        // In quick use that is the state before the waiting messages are handled.
        message.target = { processor.chain.openNode.address, processor.chain.openNode.sound, 1 };
        window.post (named (std::move (message)));
        if (! isQuick)
        {
            pass();
            pass();
        }
    }

    // Counts from the base that the last shape holds for the level, so the result depends on the
    // shapes at the time of the call.
    int cell (int level, int index) { return grid::hiveBase (node().SG_LFO_SHAPE.back().eS[(size_t) level]) + index; }

    /** Takes cells up to a level. Returns what the user has found then. */
    Shapes climb (int level, bool isQuick)
    {
        // All three cells are fixed before the first message, because the last shape and its bases
        // may change as cells are taken.
        const int style = cell (0, 300), variation = cell (1, 500), morph = cell (2, 0);
        Shapes found;
        // Composes the expected shape directly from its cells, without a session, to be compared
        // with what the messages brought about.
        const auto add = [&] (const GridRequest& cells) { found.push_back (*composeGridShape (cells, 1)); };

        if (level >= 1)
        {
            ask (HoverCell{ .level = 0, .cell = style + 1 }, isQuick);
            ask (PickCell{ .level = 0, .cell = style }, isQuick);
            add ({ style });
        }
        if (level >= 2)
        {
            ask (AddGridShape{ .level = 1, .cell = variation }, isQuick);
            add ({ style, variation, 0, 1 });
            // Adding keeps a shape and stays on the level; picking the same cell leads on to the
            // next one. Level 3 thus makes three found shapes: the style, the variation and the
            // morph.
            ask (PickCell{ .level = 1, .cell = variation }, isQuick);
        }
        if (level >= 3)
        {
            ask (AddGridShape{ .level = 2, .cell = morph }, isQuick);
            add ({ style, variation, morph, 2 });
            // Heard last and never taken, so it is not added to found and must not show up in the
            // result.
            ask (HoverCell{ .level = 2, .cell = morph + 9 }, isQuick);
        }
        if (isQuick)
            pass();
        return found;
    }

    static inline const Shapes own{ flat (0.1f), flat (0.2f), flat (0.3f) };
    const SG_Address address = processor.chain.Get_SG_containing ("MORPHMENUDST1")->address();
    Window window{ processor };
};

Shapes joined (Shapes a, const Shapes& b)
{
    a.insert (a.end(), b.begin(), b.end());
    return a;
}
} // namespace

TEST (Grid, GivesItsShapesTheSamePointsSoThatTheyMorph)
{
    Editor editor;
    editor.processor.chain.aligns_grid = true;
    editor.ask (GridMode{ .to = GridMode::To::open });
    editor.climb (3, false);
    editor.ask (GridMode{ .to = GridMode::To::done, .points = GridPoints::alignAll });
    for (int i = 0; i < 4; ++i)
        editor.pass();
    const auto& shapes = editor.node().SG_LFO_SHAPE;
    ASSERT_GT (shapes.size(), 1u);
    for (const auto& shape : shapes)
    {
        EXPECT_EQ (shape.segments.size(), shapes.front().segments.size());
    }
}

TEST (Grid, LeavesShapesAloneThatCameBackBeforeItsPointsWereAligned)
{
    Editor editor;
    editor.processor.chain.aligns_grid = true;
    auto& shapes = editor.node().SG_LFO_SHAPE;
    _fill_factory_shape (shapes[0], 2, {});
    _fill_factory_shape (shapes[1], 11, {});
    // This copy is what must survive: two factory shapes and a flat one, which aligning would give
    // other points.
    const auto own = shapes;
    editor.ask (GridMode{ .to = GridMode::To::open }, true);
    editor.ask (PickCell{ .level = 0, .cell = 300 }, true);
    editor.ask (GridMode{ .to = GridMode::To::done }, true);
    // The quick messages before have left shapes whose alignment is still to come; it must not
    // reach the restored ones.
    editor.ask (shapeMessage::RestoreShapes{ .shapes = own });
    for (int i = 0; i < 4; ++i)
        editor.pass();
    EXPECT_TRUE (std::ranges::equal (shapes, own, {}, &PAXE_SHAPE_Store::segments, &PAXE_SHAPE_Store::segments));
}

TEST (Grid, IsStoredInAProjectAsIfItWereLeft)
{
    Editor editor;
    editor.processor.chain.aligns_grid = true;
    editor.ask (GridMode{ .to = GridMode::To::open });
    // Taken before climbing, so the check below sees the changes made by taking cells while the
    // grid is still open.
    const auto changes = editor.processor.projectChanges.load();
    editor.climb (3, false);
    EXPECT_GT (editor.processor.projectChanges, changes) << "the host asks before it closes the project";
    editor.processor.chain.preset.star = false;
    const auto shapesOfProject = [&]
    {
        juce::MemoryBlock state;
        editor.processor.getStateInformation (state);
        // Starts with the own shapes, so different ones can only come from the loaded state. Its
        // star has to be set although that of the saving instance was cleared.
        Editor other;
        other.processor.setStateInformation (state.getData(), (int) state.getSize());
        EXPECT_TRUE (other.processor.chain.preset.star);
        return other.node().SG_LFO_SHAPE;
    };
    const auto whileOpen = shapesOfProject();
    editor.window.post (named (shapeMessage::LeaveNodeEditor{}));
    for (int i = 0; i < 4; ++i)
        editor.pass();
    EXPECT_TRUE (std::ranges::equal (whileOpen, shapesOfProject(), {}, &PAXE_SHAPE_Store::segments,
                                     &PAXE_SHAPE_Store::segments));
}

TEST (Grid, MarksTheProjectWhenItClosesWithSomethingFound)
{
    using To = GridMode::To;
    for (const auto way : { To::done, To::cancelled }) // the project may have been saved in the meantime
        for (const int level : { 0, 3 })
        {
            Editor editor;
            editor.ask (GridMode{ .to = To::open });
            editor.climb (level, false);
            // Taken after climbing, so that only closing is measured. At level 0 nothing was found
            // and the count must stand still.
            const auto changes = editor.processor.projectChanges.load();
            editor.ask (GridMode{ .to = way });
            EXPECT_EQ (editor.processor.projectChanges > changes, level > 0) << static_cast<int> (way) << ", " << level;
        }
}

TEST (Grid, LosesNothingOnAnyWayOut)
{
    using To = GridMode::To;
    const struct
    {
        const char* name;
        void (*leave) (Editor&);
        bool isCancelled = false;
    } ways[] = {
        { "done", [] (Editor& e) { e.ask (GridMode{ .to = To::done }); } },
        { "cancelled", [] (Editor& e) { e.ask (GridMode{ .to = To::cancelled }); }, true },
        { "editor closed",
          [] (Editor& e)
          {
              e.window.post (named (shapeMessage::LeaveNodeEditor{}));
              e.pass();
          } },
        { "another control",
          [] (Editor& e) {
              e.open ({ e.address.rack, e.address.level + 1, e.address.index });
          } },
        { "the same control", [] (Editor& e) { e.open (e.address); } },
        { "preset without it",
          [] (Editor& e)
          {
              // This preset says nothing about the shapes of the control. Loading it must end the
              // session and still keep what was found.
              juce::XmlElement root ("PRESET");
              root.createNewChildElement ("Preset_Data")->setAttribute ("SHO", 1);
              e.processor.chain.Load_XML_PAXE_PRESET (root.getFirstChildElement(), false, false);
          } },
        { "project saved and reopened",
          [] (Editor& e)
          {
              juce::MemoryBlock state;
              e.processor.getStateInformation (state);
              EXPECT_TRUE (e.session().isOpen()); // goes on
              e.processor.setStateInformation (state.getData(), (int) state.getSize());
              EXPECT_TRUE (e.session().isOpen()) << "the host has only handed back what is there";
              // With another height the saved data differs from the present state, so the second
              // call loads it in earnest and ends the session.
              ++e.processor.editorHeight; // now it is another project
              e.processor.setStateInformation (state.getData(), (int) state.getSize());
              EXPECT_EQ (e.processor.chain.openedNode(), &e.node()); // the editor shows the shapes that are there now
          } },
    };

    // Seven ways, each with and without the own shapes kept, slow and quick, at four levels: 112
    // fresh editors.
    for (const auto& way : ways)
        for (const bool keepsOwn : { false, true })
            for (const bool isQuick : { false, true })
                for (int level = 0; level <= 3; ++level)
                {
                    Editor editor;
                    editor.ask (GridMode{ .to = keepsOwn ? To::openBeside : To::open });
                    ASSERT_TRUE (editor.session().isOpen());
                    const auto found = editor.climb (level, isQuick);
                    way.leave (editor);
                    editor.pass();

                    // The own shapes are expected after cancelling, or when nothing was taken,
                    // except after done without keeping them. The comparison needs "done" to stay
                    // the first entry of ways. In the excepted case, level 0 with open and done,
                    // only the end of the session is checked, not the shapes.
                    const auto isBack = way.isCancelled || (level == 0 && (way.leave != ways[0].leave || keepsOwn));
                    const auto name = std::string (way.name) + ", level " + std::to_string (level)
                                      + (keepsOwn ? ", kept" : "") + (isQuick ? ", quick" : "");
                    EXPECT_FALSE (editor.session().isOpen()) << name;
                    if (isBack)
                        expectSame (editor.node().SG_LFO_SHAPE, Editor::own, name);
                    else if (level > 0)
                        expectSame (editor.node().SG_LFO_SHAPE, keepsOwn ? joined (Editor::own, found) : found, name);
                }
}

TEST (Grid, PlaysWhatWasTakenOnceTheWindowIsClosed)
{
    for (const int level : { 0, 1 })
    {
        Editor editor;
        editor.ask (GridMode{ .to = GridMode::To::open });
        const auto found = editor.climb (level, false);
        editor.ask (HoverCell{ .level = level, .cell = editor.cell (level, 700) });
        {
            const Window closed (editor.processor);
        }
        editor.pass();
        auto heard = editor.node().get_Current_Morph_Mix();
        heard.eS = {};
        expectSame ({ heard }, { level == 0 ? Editor::own.front() : found.front() }, "level " + std::to_string (level));
        EXPECT_EQ (editor.session().isOpen(), level > 0) << "goes on when the window is back";
    }
}

TEST (Grid, LeavesAllAsItWasWhenARecalledChoiceWasOnlyHeard)
{
    for (const int level : { 1, 2 })
        for (const bool isDone : { false, true })
        {
            Editor editor;
            // Recalled cells are only heard, at either level. Neither done nor leaving the editor
            // may turn them into shapes of the node.
            editor.ask (RecallCells{ .cells = { 300, 500, 0, level } });
            EXPECT_TRUE (editor.session().isOpen());
            if (isDone)
                editor.ask (GridMode{ .to = GridMode::To::done });
            else
                editor.window.post (named (shapeMessage::LeaveNodeEditor{}));
            editor.pass();
            expectSame (editor.node().SG_LFO_SHAPE, Editor::own, "RecalledChoice, level " + std::to_string (level));
        }
}

TEST (Grid, GivesCurvesToShapesSetAsideBeforeTheyCame)
{
    Editor editor;
    editor.ask (GridMode{ .to = GridMode::To::open }, true);
    editor.ask (PickCell{ .level = 0, .cell = 300 }, true);
    editor.ask (GridMode{ .to = GridMode::To::done }, true);
    // This second opening sets the picked shape aside, although it was sent off before its curve
    // was composed. Cancelling has to bring it back with the curve of cell 300.
    editor.ask (GridMode{ .to = GridMode::To::open });
    editor.ask (GridMode{ .to = GridMode::To::cancelled });
    expectSame (editor.node().SG_LFO_SHAPE, { *composeGridShape ({ 300 }, 1) }, "SetAside");
}

TEST (Grid, SaysThatTheLastPlaceIsTaken)
{
    Editor editor;
    editor.ask (GridMode{ .to = GridMode::To::openBeside });
    editor.climb (1, false);
    // The session closes by itself when the last place is taken; the limit of 20 ends the loop if
    // that fails to happen.
    for (int i = 0; editor.session().isOpen() && i < 20; ++i)
    {
        EXPECT_EQ (editor.window.find<GridFull>(), nullptr);
        editor.ask (AddGridShape{ .level = 1, .cell = editor.cell (1, 100 + i) });
    }
    EXPECT_EQ (editor.node().SG_LFO_SHAPE.size(), SG::maxShapes);
    EXPECT_NE (editor.window.find<GridFull>(), nullptr);
}

TEST (Grid, KeepsWhatWasTakenAndNotWhatWasHeardInTheLastPlace)
{
    for (const bool isStored : { false, true })
    {
        Editor editor;
        // Leaves exactly one free place, which the shape from climb takes. The cell hovered after
        // it must not replace that shape.
        editor.node().SG_LFO_SHAPE.resize (SG::maxShapes - 1, flat (0.4f));
        auto expected = editor.node().SG_LFO_SHAPE;
        editor.ask (GridMode{ .to = GridMode::To::openBeside });
        expected.push_back (editor.climb (1, false).front());
        editor.ask (HoverCell{ .level = 1, .cell = editor.cell (1, 700) });
        if (isStored)
        {
            juce::MemoryBlock state;
            editor.processor.getStateInformation (state);
            ++editor.processor.editorHeight; // else the host would only hand back what is there
            editor.processor.setStateInformation (state.getData(), (int) state.getSize());
        }
        else
            editor.ask (GridMode{ .to = GridMode::To::done });
        editor.pass();
        expectSame (editor.node().SG_LFO_SHAPE, expected, isStored ? "stored" : "done");
    }
}

TEST (Grid, EndsWhenItsShapeIsTakenAway)
{
    Editor editor;
    editor.ask (GridMode{ .to = GridMode::To::open });
    const auto found = editor.climb (2, false);
    // After climb the two found shapes are at 0 and 1, so index 2 is the one still being tried.
    // Deleting it ends the session but keeps the others.
    editor.ask (shapeMessage::DeleteShapes{ .shapes = { 2 } });
    EXPECT_FALSE (editor.session().isOpen());
    expectSame (editor.node().SG_LFO_SHAPE, found, "deleted");
}

TEST (Grid, GoesWithTheInstanceWhileItComposes)
{
    for (int level = 0; level <= 3; ++level)
    {
        Editor editor;
        editor.processor.setNonRealtime (false);
        editor.ask (GridMode{ .to = GridMode::To::open }, true);
        editor.pass();
        // No check follows: a round passes if the editor can be destroyed here while composing may
        // still be going on.
        editor.climb (level, true);
    }
}

TEST (Grid, StepsTheRateOfTheKnob)
{
    Editor editor;
    auto& chain = editor.processor.chain;
    const auto* control = chain.Get_SG_containing ("LFORATE1");
    const auto knob = std::ranges::find (chain.host_params, control, [] (const auto& p) { return p->control; });
    ASSERT_NE (knob, chain.host_params.end());
    editor.ask (GridMode{ .to = GridMode::To::open });

    // The rate steps through three choices and comes round: 10, 12, 7 and 10 again, each with its
    // own number of repeats.
    for (const auto& [choice, repeats] : { std::pair (10, 1), { 12, 2 }, { 7, 0 }, { 10, 1 } })
    {
        editor.ask (GridRate{});
        EXPECT_EQ ((*knob)->choice_param->getIndex(), choice);
        EXPECT_EQ (editor.node().SG_LFO_SHAPE.back().eS[field::repeats], repeats);
    }

    EXPECT_TRUE (chain.preset.star);

    // Otherwise find could meet an UndoState from before this undo.
    editor.window.received.clear();
    editor.window.post ({ .id = command::undoParameter });
    editor.pass();
    editor.pass();
    const auto* undone = editor.window.find<viewMessage::UndoState>();
    ASSERT_NE (undone, nullptr);
    EXPECT_EQ (undone->element, control->SG_PROPS.masterIndex);
    // The last step went from choice 7 to 10, so undo returns to 7. The value is the choice
    // divided by 24, and 7 / 24 is about 0.29.
    EXPECT_EQ (juce::roundToInt (24.0f * undone->value), 7);
}
