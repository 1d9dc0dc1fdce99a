/*
 * Drives the shape editor's curve with synthetic mouse events and compares what it shows, what the
 * edited node holds and how many undo steps result. Most tests use a bare curve and node, with the
 * fixture itself as the editor's frame, so help texts, captions, spans and edit counts land in its
 * fields. Input goes in as pixels through hover, drag and click; results are read from the curve's
 * own shape, from the node or from a copy of its history. Two tests run seeded random actions and
 * check the shape or the picture after each. The last part runs the complete plug-in with noise,
 * and looks for the drawn shape in the processor and for the sound in a snapshot.
 */
#include "editor/sgeditor/curve/PAXE_SG_EDITOR_CURVE_GL.h"
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS.h"
#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER.h"

#include "tables/Preferences.h"
#include "tests/editor/MouseEvents.h"
#include "tests/editor/PluginWindow.h"
#include "tests/modulation/ShapeTestHelpers.h"
#include "tools/SongPlayHead.h"

#include <gtest/gtest.h>

using Modifier = juce::ModifierKeys;

namespace
{
using Point = juce::Point<float>;

/** The curve alone, 1000 pixels wide, with a frame that writes down what it is asked for. */
struct ShapeCurve : testing::Test, ShapeEditorFrame
{
    ShapeCurve()
    {
        curve.setSize (1000, 600);
        open (PAXE_SHAPE_Store::ramp());
    }

    // Hands the node a new sound, as if one had just been opened. Each call takes the next sound
    // number and a new history, so earlier steps can't be undone from here. The grid is 16 by 4,
    // which the expected numbers in the tests rely on: one step is 0.0625 wide and one level 0.25
    // high. With count above 1 the node gets equal copies, which the morph test needs.
    void open (const PAXE_SHAPE_Store& shape, int count = 1)
    {
        shapeMessage::NodeOpened opened{ .sound = ++sound };
        opened.node.SG_PROPS.SG_GRID_X = 16;
        opened.node.SG_PROPS.SG_GRID_Y = 4;
        opened.node.SG_LFO_SHAPE.assign (static_cast<size_t> (count), shape);
        opened.node.history = std::make_shared<ShapeHistory>();
        ASSERT_EQ (node.take (opened), EditedNode::News::opened);
        // The node must have taken the sound before the curve is told of it, since the curve reads
        // from the node. Edits are zeroed last, so that a test counts just its own.
        curve.nodeOpened();
        curve.nodeChanged();
        edits = 0;
    }

    // ShapeEditorFrame
    void closeEditor() override { ++closed; }
    void switchNode() override {}
    void openLibrary() override {}
    void closeLibrary() override {}
    void chooseTool (ShapeTool tool, bool) override { curve.setTool (tool); }
    void holdSnap (bool) override {}
    void runFunction (ShapeFunction) override {}
    void copy() override {}
    void paste() override {}
    void undo() override {}
    void redo() override {}
    void saveShape() override {}
    void saveMorph() override {}
    void shapeEdited() override { ++edits; }
    void nodeEdited() override {}
    void openGrid (bool) override { ++grids; }
    void recallGrid() override {}
    void refuseShape() override {}
    void showHelp (const juce::String& title, const juce::String&) override { help = title; }
    void showCaption (const juce::String& text) override { caption = text; }
    // The curve clears the span when the hand lets go, so lastSpan keeps the latest number for
    // tests that look after the release.
    void showSpan (std::optional<float> steps) override
    {
        span = steps;
        if (steps)
            lastSpan = *steps;
    }
    Dialogs& boxes() override { return dialogs; }

    /** Where a place of the shape lies, while all of it is shown. */
    Point at (float x, float y) const { return { 27.0f + x * 946.0f, 573.0f - y * 546.0f }; }

    // p is where the pointer is now and down where the button was pressed. A drag keeps down fixed
    // while p moves on.
    juce::MouseEvent mouse (Point p, Point down, int keys = Modifier::leftButtonModifier, int clicks = 1)
    {
        return mouseEventOn (curve, p, down, keys, clicks);
    }

    void hover (Point p) { curve.mouseMove (mouse (p, p, 0)); }

    // Hovers first, as a real pointer arrives before it presses. The way is then cut into equal
    // parts: with 4 events the moves end at 1/4, 1/2, 3/4 and the whole of it, so the last one
    // lies exactly on the target. Few events make a fast hand. whileDragged runs after each move,
    // with the button still down.
    void drag (Point from, Point to, int events = 4, int keys = Modifier::leftButtonModifier)
    {
        hover (from);
        curve.mouseDown (mouse (from, from, keys));
        for (int i = 1; i <= events; ++i)
        {
            curve.mouseDrag (mouse (from + (to - from) * ((float) i / (float) events), from, keys));
            whileDragged();
        }
        curve.mouseUp (mouse (to, from, keys));
    }

    // Press and release share one place, so no drag comes between them. For a second click the
    // double-click call follows the release, the order in which JUCE sends them.
    void click (Point p, int clicks = 1, int keys = Modifier::leftButtonModifier)
    {
        hover (p);
        curve.mouseDown (mouse (p, p, keys, clicks));
        curve.mouseUp (mouse (p, p, keys, clicks));
        if (clicks == 2)
            curve.mouseDoubleClick (mouse (p, p, keys, clicks));
    }
    // The first click is complete before the second begins, so the curve has already acted on it,
    // for instance by adding a point, when it learns that this is a double-click.
    void doubleClick (Point p)
    {
        click (p);
        click (p, 2);
    }

    // Undo and redo differ only in the node's method, passed as a member pointer. The node steps
    // first; then the curve reads the new state and is told whether there was a step at all.
    bool step (bool (EditedNode::*way)())
    {
        const auto isDone = (node.*way)();
        curve.nodeChanged();
        curve.showStep (isDone);
        return isDone;
    }
    bool goBack() { return step (&EditedNode::undo); }
    bool goOn() { return step (&EditedNode::redo); }

    /** How often one could go back. */
    int steps() const
    {
        // Works on a copy of the history, so counting leaves the real one where it was.
        auto history = *node.sg.history;
        auto count = 0;
        while (history.undo())
            ++count;
        return count;
    }

    /** Whatever a hand can do to the curve. */
    void doAnything (juce::Random& random)
    {
        // Reaches 20 pixels beyond each side, so that presses and drags also start or end outside
        // the curve.
        const auto anywhere = [&]
        {
            constexpr float outside = 20.0f;
            return Point (((float) curve.getWidth() + 2.0f * outside) * random.nextFloat() - outside,
                          ((float) curve.getHeight() + 2.0f * outside) * random.nextFloat() - outside);
        };
        const auto pick = [&] (std::initializer_list<int> list)
        { return list.begin()[random.nextInt ((int) list.size())]; };
        const auto keys = pick ({ 0, 0, Modifier::shiftModifier }) | Modifier::leftButtonModifier;
        const auto from = anywhere();
        // Cases 0 to 5 take one chance in nine each and the default the other three, so a third of
        // the actions are drags. A third of the drags hold Shift.
        switch (random.nextInt (9))
        {
            case 0: curve.setTool ((ShapeTool) random.nextInt (6)); break;
            case 1: doubleClick (from); break;
            case 2: click (from); break;
            case 3: random.nextBool() ? goBack() : goOn(); break;
            case 4:
                curve.mouseWheelMove (mouse (from, from, 0),
                                      { 0.0f, 4.0f * random.nextFloat() - 2.0f, false, false, false });
                curve.advance (0.3f);
                break;
            case 5:
                node.sg.SG_PROPS.SG_GRID_X = 1 + random.nextInt (64);
                node.sg.SG_PROPS.SG_GRID_SNAP = random.nextInt (2);
                curve.nodeChanged();
                break;
            default: drag (from, anywhere(), 1 + random.nextInt (6), keys); break;
        }
    }

    std::vector<Point> points() const { return curve.shape().get_points_vector(); }
    // Reads from the node, while points() reads from the curve. A test that uses both also notices
    // an edit that never reached the node.
    float value (float x) const { return node.selectedShape().get_value_at_X_Position (x, fast_Bezier::shared()); }
    // Adds up the start and end flags of the segments. A point between two segments has to be
    // flagged on one of them only: the block test expects 5 for five points in four segments.
    size_t numSelected() const
    {
        size_t count = 0;
        for (const auto& s : curve.shape().segments)
            count += (size_t) s.point_selected + (size_t) s.end_selected;
        return count;
    }

    // Joins neighbours with segments, so n points make n - 1 of them. Two points with the same x
    // make an upright jump.
    static PAXE_SHAPE_Store through (std::initializer_list<Point> list)
    {
        PAXE_SHAPE_Store shape;
        const auto* before = list.begin();
        for (const auto* p = before + 1; p != list.end(); before = p++)
            shape.push_segment (segmentBetween (*before, *p));
        return shape;
    }

    // The order matters: the curve is built with the node, and the dialogs with the curve, so each
    // must be declared after what it refers to.
    EditedNode node;
    PAXE_SG_EDITOR_CURVE_GL curve{ node, *this };
    std::function<void()> whileDragged = [] {};
    Dialogs dialogs{ curve };
    juce::String help, caption;
    std::optional<float> span;
    float lastSpan = 0.0f; // that there was
    int sound = 0, edits = 0, closed = 0, grids = 0;
};

// The distance is in units of the shape. 0.003 is about 2.8 pixels sideways and 1.6 upwards.
void expectNear (Point a, Point b, const char* what) { EXPECT_LT (a.getDistanceFrom (b), 0.003f) << what; }
} // namespace

TEST_F (ShapeCurve, TheHandAddsMovesBendsAndErasesPoints)
{
    hover (at (0.25f, 0.25f));
    EXPECT_EQ (help, "ADD Point");
    drag (at (0.25f, 0.25f), at (0.3f, 0.8f));
    ASSERT_EQ (points().size(), 3u);
    expectNear (points()[1], { 0.3f, 0.8f }, "a new point goes with the hand");
    EXPECT_NEAR (value (0.3f), 0.8f, 0.005f) << "the node hears of it";

    hover (at (0.3f, 0.8f));
    EXPECT_EQ (help, "DRAG Point(s)");
    drag (at (0.3f, 0.8f), at (0.5f, 0.2f));
    ASSERT_EQ (points().size(), 3u);
    expectNear (points()[1], { 0.5f, 0.2f }, "moved");

    // Asked for only now, because moving the point has changed the segment that the handle belongs
    // to.
    const auto handle = curve.shape().segments[1].handle();
    hover (at (handle.x, handle.y));
    EXPECT_EQ (help, "DRAG Cage Point");
    drag (at (handle.x, handle.y), at (0.9f, 0.3f));
    expectNear (curve.shape().segments[1].handle(), { 0.9f, 0.3f }, "bent");
    // A straight line from (0.5, 0.2) to (1, 1) would pass 0.6 here, so a value below 0.5 shows
    // that the segment sags towards its handle.
    EXPECT_LT (value (0.75f), 0.5f);

    click (at (0.5f, 0.2f));
    EXPECT_EQ (points().size(), 2u) << "a click erases";
    EXPECT_EQ (steps(), 4) << "one step of undo each";

    // Going back brings the erased point in again (3 points), then unbends (3), then unmoves (3),
    // and at last takes away the point that was added (2). Adding and the move in the same drag
    // are one step, so the redo below puts the point straight at (0.3, 0.8).
    for (const auto expected : { 3u, 3u, 3u, 2u })
    {
        EXPECT_TRUE (goBack());
        EXPECT_EQ (points().size(), expected);
    }
    EXPECT_FALSE (goBack());
    EXPECT_EQ (node.selectedShape().segments, PAXE_SHAPE_Store::ramp().segments);
    EXPECT_TRUE (goOn());
    expectNear (points()[1], { 0.3f, 0.8f }, "done again");
}

TEST_F (ShapeCurve, ALineAtTheEdgeIsTakenFromBothSides)
{
    for (const auto edge : { 0.0f, 1.0f })
        for (const auto beside : { -5.0f, 0.0f, 5.0f })
        {
            open (PAXE_SHAPE_Store (lineThrough ({ { 0.0f, edge }, { 1.0f, edge } })));
            // Presses on the line itself and 5 pixels above and below it, so one side always lies
            // outside the canvas. The 5 pixels are about 0.009 of the height, which the tolerance
            // of 0.02 leaves room for.
            drag (at (0.3f, edge).translated (0.0f, beside), at (0.5f, 0.5f));
            ASSERT_EQ (points().size(), 3u) << edge << ", " << beside << " pixels beside";
            EXPECT_NEAR (points()[1].y, 0.5f, 0.02f);
        }
}

TEST_F (ShapeCurve, TheLastPointLiesAboveTheButtonsBesideIt)
{
    node.sg.SG_PROPS.SG_MODE = sgMode::play; // it has a grid
    // The corners of the canvas are at (973, 27) and (973, 573), so the buttons are centred near
    // (986, 14) and (986, 586).
    const auto hexagon = at (1, 1).translated (13.0f, -13.0f), magnifier = at (1, 0).translated (13.0f, 13.0f);
    for (const auto& [end, button, towards] :
         { std::tuple (1.0f, hexagon, Point (4, -4)), { 0.0f, magnifier, { 4, 4 } } })
    {
        open (through ({ { 0, 0.5f }, { 1, end } }));
        curve.nodeChanged();
        // Presses 4 pixels from the point in both directions, towards the button. The point must
        // win there: it moves, and neither the grid nor the zoom answers.
        drag (at (1, end) + towards, at (1, 0.5f));
        EXPECT_NEAR (points().back().y, 0.5f, 0.02f) << end;
        EXPECT_EQ (grids, 0);
        EXPECT_EQ (curve.shownRange(), CurveWindow::whole);
        hover (button);
        EXPECT_TRUE (help.contains (end > 0.0f ? "MESHMOD" : "ZOOM")) << help;
    }
    EXPECT_TRUE (help.startsWith ("ZOOM"));
    click (magnifier);
    EXPECT_TRUE (help.startsWith ("UNZOOM"));

    // The frame here only counts and puts no grid over the curve, so both presses arrive at the
    // curve, which must act on the first alone.
    doubleClick (hexagon);
    EXPECT_EQ (grids, 1) << "the second press has met the grid";
}

TEST_F (ShapeCurve, ARightClickChangesBetweenPointsAndBlocks)
{
    click (at (0.5f, 0.9f), 1, Modifier::rightButtonModifier);
    EXPECT_EQ (curve.tool(), ShapeTool::block);
    click (at (0.5f, 0.9f), 1, Modifier::rightButtonModifier);
    EXPECT_EQ (curve.tool(), ShapeTool::points);
    EXPECT_EQ (points().size(), 2u);
}

TEST_F (ShapeCurve, OneDragIsOneStepAndEachMoveIsHeardOnce)
{
    open (through ({ { 0, 0 }, { 0.5f, 0.5f }, { 1, 1 } }));
    drag (at (0.5f, 0.5f), at (0.6f, 0.8f), 40);
    EXPECT_EQ (steps(), 1);
    // The 40 moves are heard once each, and the drag as a whole adds one more.
    EXPECT_EQ (edits, 41);

    edits = 0;
    click (at (0, 0)); // the first point stays
    click (at (0.3f, 0.9f));
    // Begins on empty ground and so draws a selection box, which holds the point at (0.6, 0.8).
    // Selecting is neither an edit nor a step.
    drag (at (0.2f, 0.95f), at (0.7f, 0.7f));
    EXPECT_EQ (numSelected(), 1u);
    EXPECT_EQ (steps(), 1) << "what changes nothing can't be undone";
    EXPECT_EQ (edits, 0);

    // Each round writes a different height, 0.001 up to 0.2, so none is dropped for changing
    // nothing. With the drag above that makes 201 steps, of which 169 can still be taken back.
    for (int i = 0; i < 200; ++i)
        curve.edit ([i] (PAXE_SHAPE& shape) { shape.segments[0].Y1 = 0.001f * (float) (i + 1); });
    EXPECT_EQ (steps(), 169);
}

TEST_F (ShapeCurve, ADoubleClickDoesNotTakeBackItsFirstClick)
{
    // The first click adds the point and the second lands right on it, where a single click would
    // erase it. Further down it is the other way round: the first click erases, and the second
    // meets the bare curve, where it must not add.
    doubleClick (at (0.3f, 0.3f));
    EXPECT_EQ (points().size(), 3u) << "on the curve it adds one point";
    doubleClick (at (0.3f, 0.3f));
    EXPECT_EQ (points().size(), 2u) << "on a point it erases it";
    EXPECT_EQ (numSelected(), 0u);

    // Where a first press opened the editor, or ended the grid, the second one meets a curve that it wasn't for.
    curve.setVisible (false);
    curve.setVisible (true);
    // A press counted as second, though the curve saw no first one since it was shown again. It
    // lies on the curve, where a lone click would add a point, yet the count stays at 2.
    click (at (0.3f, 0.3f), 2);
    EXPECT_EQ (points().size(), 2u);

    doubleClick (at (0.2f, 0.9f));
    EXPECT_EQ (numSelected(), 2u) << "on empty ground it selects all";
    click (at (0.2f, 0.9f));
    EXPECT_EQ (numSelected(), 0u);

    open (through ({ { 0, 0 }, { 0.25f, 1 }, { 0.5f, 0 }, { 0.75f, 1 }, { 1, 0 } }));
    // The box reaches from (0.2, 0.7) to just below the floor at 0.6 and holds only the point at
    // (0.5, 0). The next one, with Shift, adds the peak at 0.75, so the double-click on one of the
    // two erases both: 5 points become 3.
    drag (at (0.2f, 0.7f), at (0.6f, -0.02f));
    drag (at (0.68f, 0.95f), at (0.8f, 1.02f), 4, Modifier::leftButtonModifier | Modifier::shiftModifier);
    EXPECT_EQ (numSelected(), 2u) << "Shift adds to it";
    doubleClick (at (0.5f, 0));
    EXPECT_EQ (points().size(), 3u) << "on a selected point it erases the selection";
}

TEST_F (ShapeCurve, ANewSoundOrAnotherShapeTakesThePointFromTheHand)
{
    // Presses on the ramp and pulls the new point 50 pixels up, without letting go.
    const auto hold = [&]
    {
        const auto from = at (0.3f, 0.3f);
        curve.mouseDown (mouse (from, from));
        curve.mouseDrag (mouse (from.translated (0, -50), from));
        EXPECT_TRUE (curve.isHeld());
    };
    // The button is still down when the shape changes, so the rest of the gesture keeps arriving.
    // These late events must not touch the shape that is now shown.
    const auto letGo = [&]
    {
        const auto from = at (0.3f, 0.3f);
        EXPECT_FALSE (curve.isHeld());
        curve.mouseDrag (mouse (from.translated (0, 90), from));
        curve.mouseUp (mouse (from.translated (0, 90), from));
    };

    hold();
    const auto flat = through ({ { 0, 0.25f }, { 1, 0.25f } });
    open (flat, 2);
    letGo();
    EXPECT_EQ (node.selectedShape().segments, flat.segments);
    EXPECT_EQ (edits, 0);
    EXPECT_FALSE (goBack()) << "nothing of the old sound";

    open (PAXE_SHAPE_Store::ramp(), 2);
    hold();
    // Full morph selects the second of the two shapes while the hand still holds a point of the
    // first. The first keeps its new point, so it has two segments, and the second stays a ramp.
    node.sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph] = 1.0f;
    curve.morphMoved();
    letGo();
    EXPECT_EQ (node.shape (1).segments, PAXE_SHAPE_Store::ramp().segments);
    EXPECT_EQ (points().size(), 2u);
    EXPECT_EQ (node.shape (0).segments.size(), 2u) << "what was drawn stays";
    EXPECT_TRUE (goBack()) << "until it is undone";
    EXPECT_EQ (node.shape (0).segments, PAXE_SHAPE_Store::ramp().segments);
    // The step belongs to the first shape, so undoing it also has to select that shape again.
    EXPECT_EQ (node.selected(), 0) << "where one sees it";
}

TEST_F (ShapeCurve, TheWindowStaysWithinTheShapeAndWideEnoughToSee)
{
    // A range that hangs over an end is pushed back with its width kept: -0.1 to 0.2 becomes 0 to
    // 0.3. One that is too narrow grows to 0.01, in the third case from its start and in the
    // fourth from its end. One window passes through the cases in order, so each begins at the
    // range before it.
    const struct
    {
        juce::Range<float> wanted, shown;
    } cases[]{ { { -0.1f, 0.2f }, { 0.0f, 0.3f } },
               { { 0.95f, 1.2f }, { 0.75f, 1.0f } },
               { { 0.3f, 0.302f }, { 0.3f, 0.31f } },
               { { 0.5f, 0.502f }, { 0.492f, 0.502f } } };
    CurveWindow window;
    for (const auto& c : cases)
    {
        window.show (c.wanted);
        EXPECT_NEAR (window.range().getStart(), c.shown.getStart(), 1e-6f);
        EXPECT_NEAR (window.range().getEnd(), c.shown.getEnd(), 1e-6f);
    }

    // The thumb of an open bar, 100 pixels to the left.
    curve.showRange ({ 0.4f, 1.0f });
    drag ({ 800, 586 }, { 700, 586 });
    // 100 pixels have moved the range by 0.1002, so the bar measures the whole shape over about
    // 998 pixels. With the canvas's 946 it would be 0.1057, outside the tolerance.
    EXPECT_NEAR (curve.shownRange().getStart(), 0.2998f, 0.001f);
    EXPECT_NEAR (curve.shownRange().getEnd(), 0.8998f, 0.001f);

    // What one sees is what one touches: the middle of the canvas is now x = 0.6.
    drag (at (0.5f, 0.6f), at (0.5f, 0.2f));
    ASSERT_EQ (points().size(), 3u);
    expectNear (points()[1], { 0.6f, 0.2f }, "zoomed");
    drag (at (0.5f, 0.2f), at (0.75f, 0.2f));
    // A quarter of the canvas is now a quarter of the visible 0.6, which is 0.15: the point goes
    // from 0.6 to 0.75.
    expectNear (points()[1], { 0.75f, 0.2f }, "a pixel moves less");
}

TEST_F (ShapeCurve, TheWheelZoomsWhereThePointerIs)
{
    // Turns the wheel once and then lets a second pass in 100 small steps, so that the range
    // returned is the one where the zoom comes to rest.
    const auto turn = [&] (float x, float deltaY, int keys = 0, bool glides = false)
    {
        const auto p = at (x, 0.5f);
        curve.mouseWheelMove (mouse (p, p, keys), { 0.0f, deltaY, false, glides, false });
        for (int i = 0; i < 100; ++i)
            curve.advance (0.01f);
        return curve.shownRange();
    };
    const auto whole = CurveWindow::whole;
    // The same 0.2 that zooms as a notch below does nothing when the wheel reports smooth
    // movement.
    EXPECT_EQ (turn (0.5f, 0.2f, 0, true), whole) << "it takes more than a touch";
    // Repeated to show that nothing adds up: each round starts and ends at the whole shape and
    // finds the same ranges.
    for (int i = 0; i < 3; ++i)
    {
        EXPECT_EQ (turn (0.02f, 0.2f), juce::Range<float> (0.0f, 0.1f)) << "a notch";
        EXPECT_GT (turn (0.5f, 0.5f, Modifier::shiftModifier).getStart(), 0.01f) << "with a key it moves sideways";
        EXPECT_EQ (turn (0.5f, -0.2f), whole);
    }

    // Back to the main view when it was opened from there, if one wants that.
    for (const auto wanted : { false, true })
    {
        curve.setPreference (preference::wheelOpensEditor, wanted);
        curve.showRange ({ 0.2f, 0.3f });
        // Far more than is needed to zoom out from 0.2 to 0.3. Just one long turn may close the
        // editor, and only with the preference on. closed is never reset, so the case without it
        // has to come first.
        EXPECT_EQ (turn (0.5f, -2.0f), whole);
        EXPECT_EQ (closed, wanted ? 1 : 0);
    }
}

TEST_F (ShapeCurve, HelpAndCaptionSayWhatAButtonWillDo)
{
    // The panel gets the fixture as its frame, so its words arrive in help and caption.
    PAXE_SG_EDITOR_PROPS panel (node, *this);
    for (const auto& [button, tool, keys, words] :
         std::initializer_list<std::tuple<const char*, ShapeTool, int, const char*>>{
             { "RANDOM CURVE", ShapeTool::points, 0, "RANDOM CURVE" },
             { "RANDOM CURVE", ShapeTool::decay, 0, "STEP RANDOM FEW" },
             { "RANDOM RE-ORDER", ShapeTool::attack, 0, "STEP RANDOM KEEP" },
             { "SIMPLIFY / ALT=ALL", ShapeTool::decay, 0, "SIMPLIFY" },
             { "SIMPLIFY / ALT=ALL", ShapeTool::points, Modifier::shiftModifier, "CHOP ON GRID" },
             { "ROLL POINTS LEFT", ShapeTool::points, Modifier::shiftModifier, "ROLL ON GRID LEFT" },
             { "SMOOTH", ShapeTool::points, Modifier::shiftModifier, "SMOOTH" } })
    {
        auto& part = **std::ranges::find (panel.getChildren(), juce::String (button), &juce::Component::getTitle);
        // The modifiers are set globally as well as in the event, so the panel finds the same keys
        // whichever it asks. They are global to JUCE and would outlast the test, hence the reset
        // after the loop.
        Modifier::currentModifiers = Modifier (keys);
        part.mouseEnter (mouse ({}, {}, keys));
        // Changes the tool while the pointer already rests on the button, so the words must follow
        // the tool and not only the pointer's arrival.
        panel.showTool (tool); // by its key
        EXPECT_EQ (caption, words);
        EXPECT_TRUE (help.startsWith (words)) << help;
        part.mouseExit (mouse ({}, {}, keys));
        EXPECT_EQ (caption + help, "") << "the tool in hand again";
    }
    Modifier::currentModifiers = {};
    for (const juce::String title : { "ADD NEW SHAPE", "CLOSE", "ECHO DISPLAY", "MORPH MODE" })
    {
        auto& part = **std::ranges::find (panel.getChildren(), title, &juce::Component::getTitle);
        part.mouseEnter (mouse ({}, {}));
        EXPECT_EQ (help, title);
        part.mouseExit (mouse ({}, {}));
        EXPECT_EQ (help, "");
    }
}

TEST_F (ShapeCurve, PencilsRewriteTheStepsThatTheyPass)
{
    const auto flat = through ({ { 0, 0 }, { 1, 0 } });
    // Looks at 1601 places and returns the first and the last where the node's shape stands above
    // the floor. If there is none, the start values make an empty range at 1.
    const auto changed = [&]
    {
        auto from = 1.0f, to = 0.0f;
        for (int i = 0; i <= 1600; ++i)
            if (const auto x = (float) i / 1600.0f; value (x) > 0.001f)
            {
                from = std::min (from, x);
                to = std::max (to, x);
            }
        return juce::Range<float> (from, to);
    };

    open (flat);
    curve.setTool (ShapeTool::decay);
    hover (at (0.65f, 0.8f));
    EXPECT_EQ (help, "DRAG to DRAW");
    click (at (0.65f, 0.8f));
    // 0.65 times 16 is 10.4, so the dab fills step 10, from 0.625 to 0.6875. A decay is highest at
    // the left end of its step.
    EXPECT_NEAR (changed().getStart(), 0.625f, 0.001f);
    EXPECT_LT (changed().getEnd(), 0.6876f);
    EXPECT_NEAR (value (0.6251f), 0.8f, 0.01f);
    EXPECT_EQ (steps(), 1);

    // With SNAP on a dab takes a level of the grid. Each gets an equal share of the height, the lowest half of one.
    for (const auto& [hand, level] : { Point (0.8f, 1.0f), { 0.75f, 0.75f }, { 0.4f, 0.5f }, { 0.09f, 0.0f } })
    {
        open (flat);
        node.sg.SG_PROPS.SG_GRID_SNAP = 1;
        curve.nodeChanged();
        curve.setTool (ShapeTool::step);
        // Four and a half shares fill the height, each 0.222 high. Level 0 ends at 0.111, 0.5
        // reaches from 0.333 to 0.556, 0.75 up to 0.778, and 1 takes the rest. So a hand at 0.8
        // gets 1, although 0.75 would be the nearer line.
        click (at (0.65f, hand));
        EXPECT_EQ (value (0.65f), level) << hand;
    }
    open (flat);
    curve.setTool (ShapeTool::decay);

    // A tool chosen elsewhere marks no column.
    hover (at (0.65f, 0.8f));
    curve.mouseExit (mouse ({}, {}, 0));
    help.clear();
    curve.setTool (ShapeTool::step);
    EXPECT_EQ (help, "");

    // A tool that comes while the hand draws waits for the next stroke.
    const auto from = at (0.1f, 0.5f);
    curve.mouseDown (mouse (from, from));
    curve.setTool (ShapeTool::step);
    EXPECT_TRUE (curve.isHeld());
    curve.mouseUp (mouse (from, from));
    EXPECT_EQ (curve.tool(), ShapeTool::step);

    // However fast the hand is, no step is left out, and the whole stroke is one step of undo.
    for (const auto tool : { ShapeTool::line, ShapeTool::decay, ShapeTool::attack, ShapeTool::step })
    {
        SCOPED_TRACE ((int) tool);
        open (flat);
        curve.setTool (tool);
        // Only two moves, to 0.5 and to 0.98, so each leaps over seven steps or so that the curve
        // has to fill in by itself.
        drag (at (0.02f, 0.5f), at (0.98f, 0.5f), 2);
        for (int i = 0; i < 16; ++i)
        {
            // Leaves out both borders of a step, where a neighbour's value could hide that this
            // one was missed.
            auto highest = 0.0f;
            for (int k = 1; k < 100; ++k)
                highest = std::max (highest, value (((float) i + (float) k / 100.0f) / 16.0f));
            EXPECT_NEAR (highest, 0.5f, 0.03f) << i;
        }
        EXPECT_EQ (steps(), 1);
        EXPECT_TRUE (goBack());
        EXPECT_EQ (node.selectedShape().segments, flat.segments);
    }

    // A line is one: no point stands on another, which would tear it when it is moved.
    open (flat);
    curve.setTool (ShapeTool::line);
    drag (at (0.1f, 0.3f), at (0.93f, 0.8f), 60);
    const auto drawn = points();
    for (size_t i = 1; i < drawn.size(); ++i)
        EXPECT_TRUE (drawn[i].x > drawn[i - 1].x || std::abs (drawn[i].y - drawn[i - 1].y) > 0.1f) << drawn[i].x;
}

TEST_F (ShapeCurve, ABlockIsSelectedMovedCopiedRepeatedAndStretched)
{
    const auto tooth = through ({ { 0, 0 }, { 0.25f, 0 }, { 0.375f, 1 }, { 0.5f, 0 }, { 1, 0 } });
    // Where the block is taken decides what happens: inside it low moves and high copies; beside
    // an end high repeats, low stretches, and the middle selects anew. Repeating to the right
    // pulls the end from 0.5 by 0.375 to 0.875, so a second tooth peaks at 0.625 and a third is
    // cut at its peak. Stretching to 0.75 doubles the width, which puts the peak at 0.5.
    const struct
    {
        const char* help;
        Point from, to;
        std::initializer_list<Point> values;
        juce::Range<float> block;
    } cases[]{
        { "MOVE block", { 0.375f, 0.1f }, { 0.625f, 0.1f }, { { 0.375f, 0 }, { 0.625f, 1 } }, { 0.5f, 0.75f } },
        { "COPY block", { 0.375f, 0.9f }, { 0.625f, 0.9f }, { { 0.375f, 1 }, { 0.625f, 1 } }, { 0.5f, 0.75f } },
        { "REPEAT Right",
          { 0.53f, 0.95f },
          { 0.905f, 0.95f },
          { { 0.375f, 1 }, { 0.625f, 1 }, { 0.874f, 1 } },
          { 0.25f, 0.875f } },
        { "REPEAT Left", { 0.22f, 0.95f }, { 0.0f, 0.95f }, { { 0.125f, 1 }, { 0.375f, 1 } }, { 0, 0.5f } },
        { "EXPAND Right", { 0.53f, 0.05f }, { 0.78f, 0.05f }, { { 0.375f, 0.5f }, { 0.5f, 1 } }, { 0.25f, 0.75f } },
        { "EXPAND Left", { 0.22f, 0.05f }, { 0.345f, 0.05f }, { { 0.3f, 0 }, { 0.4375f, 1 } }, { 0.375f, 0.5f } },
        { "RESELECT Left", { 0.25f, 0.5f }, { 0.125f, 0.5f }, { { 0.375f, 1 } }, { 0.125f, 0.5f } },
    };
    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.help);
        open (tooth);
        curve.setTool (ShapeTool::block);
        drag (at (0.253f, 0.5f), at (0.497f, 0.5f));
        ASSERT_EQ (curve.range(), juce::Range<float> (0.25f, 0.5f)) << "the ends find the grid";
        EXPECT_EQ (steps(), 0);

        hover (at (c.from.x, c.from.y));
        EXPECT_EQ (help, c.help);
        // Seven moves must give the same as one: each has to start from the shape as it was at the
        // press, or copies and stretches would pile up.
        drag (at (c.from.x, c.from.y), at (c.to.x, c.to.y), 7);
        for (const auto& v : c.values)
            EXPECT_NEAR (value (v.x), v.y, 0.02f) << v.x;
        EXPECT_NEAR (curve.range().getStart(), c.block.getStart(), 0.0001f);
        EXPECT_NEAR (curve.range().getEnd(), c.block.getEnd(), 0.0001f);
        // Selecting anew changes no shape and leaves nothing to undo. For the others a single step
        // back must restore the tooth.
        if (steps() > 0)
        {
            EXPECT_TRUE (goBack());
            EXPECT_EQ (node.selectedShape().segments, tooth.segments);
        }
    }

    open (tooth);
    curve.setTool (ShapeTool::block);
    doubleClick (at (0.7f, 0.5f));
    EXPECT_EQ (numSelected(), 5u) << "a double-click selects all";
    doubleClick (at (0.7f, 0.5f));
    EXPECT_EQ (numSelected(), 0u) << "and the next one nothing";
}

TEST_F (ShapeCurve, ADraggedBlockTellsItsGridSteps)
{
    curve.setTool (ShapeTool::block);
    // The drags build on each other, on a grid of 16. Selecting 0.25 to 0.5 gives 4 steps. Moving
    // tells the signed way, -0.125 or -2 steps, and leaves the block at 0.125 to 0.375. Pulling
    // its right end to 0.6875 tells the whole width, 0.5625 or 9 steps.
    const struct
    {
        const char* what;
        Point from, to;
        float steps;
    } drags[]{
        { "selected", { 0.25f, 0.5f }, { 0.5f, 0.5f }, 4.0f },
        { "moved to the left", { 0.375f, 0.1f }, { 0.25f, 0.1f }, -2.0f },
        { "made wider", { 0.375f, 0.7f }, { 0.6875f, 0.7f }, 9.0f },
    };
    for (const auto& d : drags)
    {
        drag (at (d.from.x, d.from.y), at (d.to.x, d.to.y));
        EXPECT_NEAR (lastSpan, d.steps, 0.001f) << d.what;
        EXPECT_EQ (span, std::nullopt) << "only while it is held";
    }
}

TEST_F (ShapeCurve, TheFlagSaysWhereTheShapeStarts)
{
    curve.setTool (ShapeTool::block);
    hover (at (0, 1.03f));
    EXPECT_EQ (help, "Set START");
    // 1.03 lies about 16 pixels above the canvas, where the flag is. 0.26 goes to the nearest
    // line, 4/16.
    drag (at (0, 1.03f), at (0.26f, 1.03f));
    EXPECT_EQ (node.selectedShape().ST, 0.25f) << "on the grid";
    drag (at (0.25f, 1.03f), at (-0.25f, 1.03f));
    EXPECT_EQ (node.selectedShape().ST, -0.25f) << "backwards from the end";
    // A start of -0.25 counts from the end, so the flag stands at 1 - 0.25 = 0.75, although the
    // hand let go far to the left of the curve.
    hover (at (0.75f, 1.03f));
    EXPECT_EQ (help, "Set START");
    doubleClick (at (0.75f, 1.03f));
    EXPECT_EQ (node.selectedShape().ST, 0.0f);
    // Two drags and one double-click. The first click of the double-click must not make a step of
    // its own.
    EXPECT_EQ (steps(), 3);
}

TEST_F (ShapeCurve, PointsOfABlockKeepTheirPlacesBetweenItsEnds)
{
    const auto hill = through ({ { 0, 0 }, { 0.25f, 0 }, { 0.5f, 0.5f }, { 0.75f, 0 }, { 1, 0 } });
    // The first hand goes 0.12 sideways and 0.02 up, so only x counts and the height stays at 0.5.
    // The second goes 0.005 sideways and 0.25 up, so only y counts.
    for (const auto& [to, expected] :
         { std::pair (Point (0.62f, 0.52f), Point (0.62f, 0.5f)), { Point (0.505f, 0.75f), Point (0.5f, 0.75f) } })
    {
        open (hill);
        curve.setTool (ShapeTool::block);
        drag (at (0.253f, 0.8f), at (0.747f, 0.8f));
        hover (at (0.5f, 0.5f));
        EXPECT_EQ (help, "GLOBAL MOVE");
        drag (at (0.5f, 0.5f), at (to.x, to.y), 20);
        ASSERT_EQ (points().size(), 5u);
        expectNear (points()[2], expected, "either sideways or upwards");
        expectNear (points()[3], { 0.75f, 0 }, "the end stays");
    }

    // With SNAP on they stop at the lines of their own way: there are 16 upright ones and 4 levels.
    node.sg.SG_PROPS.SG_GRID_SNAP = 1;
    // 0.6 lies nearest to 10/16 = 0.625, and 0.8 nearest to 0.75. This is plain rounding, unlike
    // the pencils, where a hand at 0.8 takes level 1.
    for (const auto& [to, expected] :
         { std::pair (Point (0.6f, 0.52f), Point (0.625f, 0.5f)), { Point (0.505f, 0.8f), Point (0.5f, 0.75f) } })
    {
        // The hill is put back without open(), and the drag relies on the tool and the block left
        // by the loop above, so both have to outlast nodeChanged().
        node.sg.SG_LFO_SHAPE.front() = hill;
        curve.nodeChanged();
        drag (at (0.5f, 0.5f), at (to.x, to.y), 20);
        expectNear (points()[2], expected, "on a line");
    }
}

TEST_F (ShapeCurve, StaysWholeWhateverAWildHandDoes)
{
    // The seed is fixed, so a failure can be met again at the same round.
    juce::Random random (7);
    open (through ({ { 0, 0 }, { 0.25f, 1 }, { 0.25f, 0.5f }, { 0.5f, 0 }, { 1, 0 } }));
    for (int i = 0; i < 1000; ++i)
    {
        doAnything (random);
        expectClosed (curve.shape(), "a wild hand");
        // Curve and node each hold a shape, and after any action the two must still describe the
        // same one.
        ASSERT_TRUE (sameCurve (PAXE_SHAPE (node.selectedShape()), curve.shape())) << i;
        ASSERT_LT (curve.shape().segments.size(), 2000u);
        // The check for a closed shape may fail without ending the test, so it stops here, at the
        // first round that broke something.
        if (HasFailure())
            FAIL() << "at " << i;
    }
}

/** Only what looks different is drawn anew, in the canvas as in a tile. It must look as if all were. */
TEST_F (ShapeCurve, LeavesNoOldPictureWhateverAWildHandDoes)
{
    // Takes a picture as it stands, marks the layers for repainting, and takes another. If the
    // curve or the tile forgot to repaint some place, the two differ there.
    const auto expectNothingOld = [] (juce::Component& c, const juce::Array<juce::Component*>& layers)
    {
        constexpr int rounding = 8; // of 255: at the right edge of a clip the framework loses two for each path
        const auto shown = c.createComponentSnapshot (c.getLocalBounds());
        for (auto* layer : layers)
            layer->repaint();
        const auto anew = c.createComponentSnapshot (c.getLocalBounds());
        const juce::Image::BitmapData a (shown, juce::Image::BitmapData::readOnly),
            b (anew, juce::Image::BitmapData::readOnly);
        int old = 0;
        for (int y = 0; y < a.height; ++y)
            for (int byte = 0; byte < a.width * a.pixelStride; ++byte)
                old += std::abs (a.getLinePointer (y)[byte] - b.getLinePointer (y)[byte]) > rounding;
        // Leaves only this lambda when it fails, so the loop below has to ask for fatal failures
        // itself.
        ASSERT_EQ (old, 0);
    };
    PAXE_SHAPE_PREVIEW_CONTAINER tile;
    tile.setSize (80, 64);
    for (juce::Component* shown : { (juce::Component*) &curve, (juce::Component*) &tile })
        shown->setBufferedToImage (true); // as the screen keeps them
    // at() is worked out for 1000 by 600 pixels and no longer holds from here on. doAnything()
    // asks the curve for its size and still fits.
    curve.setSize (500, 300);
    // Called by drag() after each move as well as directly, so pictures in the middle of a gesture
    // are compared too. It refers to the local tile and must not run once the test is over.
    whileDragged = [&]
    {
        tile.setShape (node.selectedShape());
        expectNothingOld (curve, curve.getChildComponent (0)->getChildren());
        expectNothingOld (tile, { &tile });
    };

    juce::Random random (3);
    const auto any = [&] { return random.nextFloat(); };
    // 300 steps in 500 pixels are less than two pixels each, so many segments share a column. With
    // 5 steps each has room for itself.
    for (const auto steps : { 5, 300 })
    {
        PAXE_SHAPE_Store shape;
        // Each segment draws its own two heights, so neighbours seldom meet and the shape jumps at
        // nearly every step.
        for (int i = 0; i < steps; ++i)
            shape.push_segment (segmentBetween ({ (float) i / (float) steps, any() },
                                                { (float) (i + 1) / (float) steps, any() }, { any(), any() }));
        open (shape);
        // First a preview appears, then the empty one takes it away. The picture must be right
        // after both.
        for (const auto& mix : { std::optional (PAXE_SHAPE_Store::ramp()), std::optional<PAXE_SHAPE_Store>() })
        {
            curve.showPreview (mix);
            whileDragged();
        }
        for (int i = 0; i < 60; ++i)
        {
            curve.valuesArrived ({ .in = any(), .out = any() });
            doAnything (random);
            curve.advance (0.03f);
            whileDragged();
            if (HasFatalFailure())
                FAIL() << steps << " steps, at " << i;
        }
    }
}

//======================================================================================================================

namespace
{
/** The whole plug-in in a song, with noise coming in. */
struct OpenShape : PluginWindow
{
    OpenShape() { processor.setPlayHead (&song); }

    // Each block of noise is played at the song's present place; then the song moves on by its 256
    // samples and the editor gets its tick. The editor thus always ticks after the sound it may
    // have to show.
    void sing (int blocks)
    {
        juce::MidiBuffer midi;
        for (int i = 0; i < blocks; ++i)
        {
            juce::AudioBuffer<float> block (2, 256);
            for (int channel = 0; channel < 2; ++channel)
                for (int n = 0; n < 256; ++n)
                    block.setSample (channel, n, random.nextFloat() - 0.5f);
            processor.processBlock (block, midi);
            song.samples += 256;
            editor->tick();
        }
    }

    void openShape (const char* name)
    {
        const auto& view = editor->getMainWindow().getView();
        const auto& elements = view.getElements();
        // Some elements may be null and are passed over. The place in the list is what the view
        // expects as the element's number, so it must come from this same list.
        const auto found = std::ranges::find_if (elements, [name] (const auto& e)
                                                 { return e != nullptr && e->finalLabel.starts_with (name); });
        ASSERT_NE (found, elements.end());
        view.onEditShape ((int) (found - elements.begin()), 0.0f, 1.0f);
        sing (4);
        // The curve belongs to the editor, and the fixture only keeps a pointer to it. It is found
        // by its type among the editor's direct children.
        for (auto* part : editor->getMainWindow().getShapeEditor()->getChildren())
            if (auto* c = dynamic_cast<PAXE_SG_EDITOR_CURVE_GL*> (part))
                curve = c;
        ASSERT_NE (curve, nullptr);
    }

    /** Share of the columns in a part of the picture where grey shows: the sound behind a shape. */
    static float soundIn (juce::Component& shown, juce::Rectangle<float> part)
    {
        const auto picture = shown.createComponentSnapshot (shown.getLocalBounds());
        // The part is given in fractions of the picture, so it fits whatever size the window has.
        // It must come out at least a pixel wide, as its width divides the result.
        const auto box =
            (part * juce::Point<float> ((float) picture.getWidth(), (float) picture.getHeight())).toNearestInt();
        auto columns = 0;
        for (int x = box.getX(); x < box.getRight(); ++x)
            for (int y = box.getY(); y < box.getBottom(); ++y)
                if (const auto c = picture.getPixelAt (x, y); c.getBrightness() > 0.35f && c.getSaturation() < 0.2f)
                {
                    ++columns;
                    break;
                }
        return (float) columns / (float) box.getWidth();
    }

    SongPlayHead song{ 48000.0 };
    juce::Random random{ 1 };
    PAXE_SG_EDITOR_CURVE_GL* curve = nullptr;
};
} // namespace

TEST_F (OpenShape, WhatIsDrawnIsPlayedAndItsSoundLiesBehindIt)
{
    open();
    sing (40);
    openShape ("VOLUME:");
    const auto quiet = [] (PAXE_SHAPE& shape) { shape.segments[0].Y1 = shape.segments[0].Y2 = 0.25f; };
    curve->edit (quiet);
    sing (400); // a bar

    // Asks the processor's side, not the editor's, so the edit must have travelled all the way to
    // where the sound is made.
    const auto* node = processor.chain.openedNode();
    ASSERT_NE (node, nullptr);
    EXPECT_EQ (node->SG_LFO_SHAPE[0].segments[0].Y1, 0.25f);

    EXPECT_GT (soundIn (*curve, { 0.04f, 0.3f, 0.92f, 0.3f }), 0.5f);

    // The main view has its own again.
    editor->getMainWindow().getShapeEditor()->onClose();
    // Another 102400 samples after closing, so that the main view has time to collect sound of its
    // own before its picture is looked at.
    sing (400);
    auto& view = editor->getMainWindow().getView();
    ASSERT_TRUE (view.isVisible());
    editor->getMainWindow().advance (1.0f); // out of the black
    EXPECT_GT (soundIn (view, { 0.2f, 0.15f, 0.22f, 0.065f }), 0.5f);
}
