/*
 * Checks undo and redo of the shapes of one node by driving a real editor and comparing the
 * results with a record kept by the test. The fixture holds each distinct list of shapes in `seen`
 * and its own position in `at`. After an action, `follow` adds what came of it; after a click on
 * UNDO or REDO, `step` moves `at` and compares. The first test acts at random over a long run, the
 * others each play through one situation, such as an open grid, a closed window or a deleted
 * shape. Tests that don't call `follow` fill `seen` by hand before they step.
 */
#include "modulation/GridMessages.h"
#include "tests/editor/ShapeEditorWindow.h"

namespace
{
using Keys = juce::ModifierKeys;
using gridMessage::GridMode;

/** A hand that does anything to the shapes of VOLUME, with all lists of them that it ever saw. */
struct ShapeUndo : ShapeEditorWindow
{
    const ShapeHistory::Shapes& shapes() const { return engineNode().SG_LFO_SHAPE; }

    // True only if both the engine and the copy of the node in the open editor hold the recorded
    // list, so an undo that reaches just one of them fails. Shapes count as equal when `segments`
    // and `SP` are, in the same order.
    bool areAsAt (size_t step) const
    {
        const auto isSame = [] (const auto& a, const auto& b) { return a.segments == b.segments && a.SP == b.SP; };
        return std::ranges::equal (shapes(), seen[step], isSame)
               && std::ranges::equal (shapes(), frame->getNode().sg.SG_LFO_SHAPE, isSame);
    }

    // Plays until the action has arrived, then records a changed list and drops what could have
    // been redone. With five lists and `at` 2, a change keeps lists 0 to 2, adds the new one as
    // number 3 and leaves four.
    void follow()
    {
        play (12);
        if (areAsAt (at))
            return;
        seen.resize (++at);
        seen.push_back (shapes());
    }

    // Expects the list next to `at`, or the same one at either end: UNDO at 0 stays at 0, and REDO
    // on the last list stays there. The assertion only leaves this function, so loops around it
    // have to ask HasFatalFailure().
    void step (const char* button, bool isBack)
    {
        click (button);
        play (3);
        at = isBack ? at - (at > 0) : std::min (at + 1, seen.size() - 1);
        ASSERT_TRUE (areAsAt (at)) << button << " to " << at << " of " << seen.size();
    }

    // Addresses the message to the node that is open right now. The target is read anew for each
    // message, because an earlier one can have changed `lastEdit`.
    template <typename T>
    void ask (T message)
    {
        const auto& open = processor.chain.openNode;
        message.target = { open.address, open.sound, open.lastEdit };
        editor->getMainWindow().post (named (std::move (message)));
        play (3);
    }

    void useGrid()
    {
        ask (GridMode{ .to = random.nextBool() ? GridMode::To::open : GridMode::To::openBeside });
        ask (gridMessage::PickCell{ .cell = random.nextInt (300) });
        // Half of the time the editor goes away while the grid is still open, with neither `done`
        // nor `cancelled` sent.
        if (random.nextBool())
            return reopen();
        ask (GridMode{ .to = random.nextBool() ? GridMode::To::done : GridMode::To::cancelled });
    }

    void useLibrary()
    {
        ShapeHistory::Shapes set ((size_t) (1 + random.nextInt (4)));
        for (auto& shape : set)
            _fill_factory_shape (shape, random.nextInt (12));
        ask (shapeMessage::ReplaceAllShapes{ .shapes = set });
    }

    /** The menu of the shape in the main view, while the editor is closed. */
    void useMorphMenu()
    {
        // Read while the editor is still open, since the message needs the node after CLOSE.
        const auto node = processor.chain.openNode.address;
        click ("CLOSE");
        editor->getMainWindow().post (named (viewMessage::StepTemplate{ node, random.nextInt (7) }));
        play (3);
        editor.reset();
        SetUp();
    }

    // Half of the time the editor is closed by its button first, a quarter of the time the props
    // are dragged first, and otherwise it is destroyed as it stands. SetUp() then makes a new one,
    // so references to parts of the old editor end here.
    void reopen()
    {
        if (random.nextBool())
            click ("CLOSE");
        else if (random.nextBool())
            drag (*find<PAXE_SG_EDITOR_PROPS>(), { 5.0f, 5.0f }, { 5.0f, 5.0f }); // on to the next control
        editor.reset();
        SetUp();
    }

    // Looks up the curve and the tiles on each call, because the action before may have replaced
    // the whole editor. Of the twelve numbers, 10 and 11 both fall to the default, so drawing on
    // the curve is twice as likely as each other action.
    void actAnyhow()
    {
        auto& curve = *find<PAXE_SG_EDITOR_CURVE_GL>();
        auto& column = *find<PAXE_ARRAY>();
        const auto place = [&]
        {
            // Stays between 10 and 90 percent of the width and height, clear of the edges.
            return juce::Point ((float) curve.getWidth() * (0.1f + 0.8f * random.nextFloat()),
                                (float) curve.getHeight() * (0.1f + 0.8f * random.nextFloat()));
        };
        const auto tiles = all<NodeTile> (column);
        auto& tile = *tiles[(size_t) random.nextInt ((int) tiles.size())];
        switch (random.nextInt (12))
        {
            case 0: return drag (column, tile.getBounds().getCentre().toFloat(), {});
            case 1: return tile.onDelete();
            case 2: return tile.rate_box.type (juce::String (1 + random.nextInt (4)));
            case 3: return click ("ADD NEW SHAPE");
            case 4: return click ("OPTIMIZE MORPHS", Keys::leftButtonModifier | Keys::altModifier);
            case 5: return click (random.nextBool() ? "RANDOM CURVE" : "FLIP VERTICAL");
            case 6: return useGrid();
            case 7: return reopen();
            case 8: return useLibrary();
            case 9: return useMorphMenu();
            default: return drag (curve, place(), place());
        }
    }

    // The fixed seed makes each run repeat the same actions, so a failure can be reproduced.
    juce::Random random{ 1 };
    std::vector<ShapeHistory::Shapes> seen;
    size_t at = 0;
};
} // namespace

TEST_F (ShapeUndo, LeadsBackAndForthThroughAllThatAHandDid)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    seen.push_back (shapes());
    for (int i = 0; i < 400; ++i)
    {
        actAnyhow();
        follow();
        // Gives no step for 0 and 1, one for 2 and two for 3. Many actions therefore follow
        // directly on each other, while others start from the middle of the history and cut off
        // its end.
        for (auto n = random.nextInt (4); --n > 0 && ! HasFatalFailure();)
            random.nextBool() ? step ("UNDO", true) : step ("REDO", false);
    }
    while (at > 0 && ! HasFatalFailure())
        step ("UNDO", true);
    // One click more than there are states: the first list must stay.
    step ("UNDO", true);
    while (at + 1 < seen.size() && ! HasFatalFailure())
        step ("REDO", false);
    // Makes sure that the random actions really changed the shapes, as otherwise the loops above
    // would prove little.
    EXPECT_GT (seen.size(), 20u);

    juce::MemoryBlock project;
    processor.getStateInformation (project);
    std::vector<float> values;
    for (const auto& parameter : processor.chain.host_params) // automation goes on
    {
        values.push_back (parameter->param->getValue());
        // Goes to the far end of the range, so that each value differs clearly from the saved one
        // and only the project can bring it back.
        parameter->param->setValue (values.back() < 0.5f ? 1.0f : 0.0f);
    }
    play (1);
    processor.setStateInformation (project.getData(), (int) project.getSize());
    for (size_t i = 0; i < values.size(); ++i)
        EXPECT_EQ (processor.chain.host_params[i]->param->getValue(), values[i]) << i;
    play (4);
    step ("UNDO", true); // the host has only handed back what is there

    // Another sound has a past of its own.
    processor.setStateInformation (project.getData(), (int) project.getSize());
    // The UNDO just before has moved the shapes away from the saved ones, so loading the same
    // project now does change them. The history has to start again here, and UNDO stays at the
    // loaded list.
    seen = { shapes() };
    at = 0;
    play (4);
    step ("UNDO", true);
}

TEST_F (ShapeUndo, LeadsBackToWhatTheMorphMenuReplacedBeforeTheFirstLook)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    setShapes ({ 2, 11, 0 });
    // The empty second list only stands for what the menu will make. It is never compared, because
    // the one UNDO leads to list 0.
    seen = { shapes(), {} };
    at = 1;
    engineNode().history.reset(); // as if no editor had been open since the project came
    useMorphMenu();
    EXPECT_EQ (shapes().size(), 2u);
    step ("UNDO", true);
}

TEST_F (ShapeUndo, LeadsBackToBeforeAStrokeDuringWhichTheWindowClosed)
{
    seen = { shapes() };
    click ("FLIP VERTICAL");
    follow();
    click ("STEP PENCIL");
    auto& curve = *find<PAXE_SG_EDITOR_CURVE_GL>();
    const auto from = curve.getLocalBounds().getCentre().toFloat();
    curve.mouseDown (mouseEventOn (curve, from, from, Keys::leftButtonModifier));
    // No mouseUp follows: the editor is destroyed in the middle of the stroke. The stroke must
    // still count as one state, number 2 after the flip, and UNDO must lead to the flipped shape.
    curve.mouseDrag (mouseEventOn (curve, from + juce::Point (80.0f, 50.0f), from, Keys::leftButtonModifier));
    play (3);
    editor.reset();
    SetUp();
    follow();
    ASSERT_EQ (at, 2u);
    step ("UNDO", true);
}

TEST_F (ShapeUndo, AProjectKeepsItsMorphAlthoughTheGridWasOpen)
{
    setShapes ({ 1, 2, 3 });
    // Found before the project is loaded and used after it, so this relies on the load keeping the
    // list of parameters.
    const auto knob =
        std::ranges::find_if (processor.chain.host_params, [] (const auto& p) { return p->name == "Volume Morph"; });
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    ask (GridMode{ .to = GridMode::To::openBeside });
    ask (gridMessage::PickCell{ .cell = 17 });
    processor.setStateInformation (project.getData(), (int) project.getSize());
    play (12);
    EXPECT_EQ ((*knob)->param->getValue(), 0.0f);
}

TEST_F (ShapeUndo, BringsTheGridsShapesBackAsTheyWouldHaveBecome)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    seen.push_back (shapes());
    // Makes the same shapes from the same start on each call. The second round can thus be
    // compared with the list recorded after the first.
    const auto useGridFor = [this] (int blocks)
    {
        ask (GridMode{ .to = GridMode::To::open });
        ask (gridMessage::PickCell{ .cell = 300 });
        ask (gridMessage::AddGridShape{ .level = 0, .cell = 17 });
        ask (GridMode{ .to = GridMode::To::done });
        play (blocks);
    };
    useGridFor (20);
    ASSERT_GT (shapes().size(), 1u);
    seen.push_back (shapes()); // with common points
    at = 1;
    step ("UNDO", true);

    processor.setNonRealtime (false); // curves and points take their time
    // No blocks are played beyond those in ask(), so UNDO comes while curves and points may still
    // be in work. `at` stays 0 through that UNDO, and REDO must then give the finished list 1.
    useGridFor (0);
    step ("UNDO", true);
    step ("REDO", false);
}

TEST_F (ShapeUndo, LeadsBackToTheShapeThatWasHeardBeforeTheGrid)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    setShapes ({ 2, 11, 0, 10 });
    const auto expectSelected = [this] (int shape) { EXPECT_EQ (shapeList::selected (engineNode()), shape); };
    for (const int shape : { 0, 1 })
    {
        ask (shapeMessage::SelectShape{ .shape = shape });
        ask (GridMode{ .to = GridMode::To::open });
        ask (gridMessage::PickCell{ .cell = 300 });
        ask (gridMessage::AddGridShape{ .level = 1, .cell = 17 });
        ask (gridMessage::AddGridShape{ .level = 1, .cell = 18 });
        ask (GridMode{ .to = GridMode::To::done });
        play (20);
        expectSelected (2);
        click ("UNDO");
        expectSelected (shape);
        click ("REDO");
        expectSelected (2);
        // Takes the grid's shapes out again, so that the next round starts from the four shapes.
        click ("UNDO");
    }
}

TEST_F (ShapeUndo, LeadsBackToTheShapeThatPlayedBeforeOneWasDeleted)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    setShapes ({ 2, 11, 0, 10 });
    const auto selected = [this] { return shapeList::selected (engineNode()); };
    for (int shape = 0; shape < 4; ++shape)
        for (int deleted = 0; deleted < 4; ++deleted)
        {
            SCOPED_TRACE (std::to_string (deleted) + " deleted while " + std::to_string (shape) + " played");
            ask (shapeMessage::SelectShape{ .shape = shape });
            all<NodeTile> (*find<PAXE_ARRAY>())[(size_t) deleted]->onDelete();
            play (3);
            // Which shape plays after a deletion is not laid down here; REDO only has to choose
            // the same one again.
            const auto next = selected();
            click ("UNDO");
            EXPECT_EQ (selected(), shape);
            click ("REDO");
            EXPECT_EQ (selected(), next);
            click ("UNDO");
        }
}
