/*
 * The controls round the shape are worked here with clicks, drags, typed text, keys and the wheel,
 * and the result is read from the engine's node and from the window's copy. Most tests call the
 * parts directly through the fixture. Those about boxes, Escape, double clicks and the wheel need
 * a real window on a display and are skipped without one. They send events with times of their own
 * making, as what belongs to one gesture is decided by time.
 */
#include "tests/editor/MessagePump.h"
#include "tests/editor/ShapeEditorWindow.h"

namespace
{
using Keys = juce::ModifierKeys;

constexpr int left = Keys::leftButtonModifier, right = Keys::rightButtonModifier;

// Factory shapes that begin at different heights.
constexpr int fromBottom = 4, fromMiddle = 5, fromTop = 11;

struct ShapePanel : ShapeEditorWindow
{
    PAXE_ARRAY& column() const { return *find<PAXE_ARRAY>(); }

    /** As they stand, from the top. */
    NodeTile& tile (int shape) const
    {
        std::vector<NodeTile*> tiles;
        for (auto* child : column().getChildren())
            if (child->isVisible())
                tiles.push_back (dynamic_cast<NodeTile*> (child));
        std::ranges::sort (tiles, {}, &juce::Component::getY);
        return *tiles.at ((size_t) shape);
    }

    // In the column's own coordinates, as drag() expects them when the column is the part that is
    // pressed.
    juce::Point<float> onTile (int shape) const { return tile (shape).getBounds().getCentre().toFloat(); }
};
} // namespace

// A right click goes up through the usual grid values and a left click down, going round at the
// ends: 64 goes to 2 and back. With shift it is one cell at a time. From 17, which is none of the
// usual values, a click goes to the next one on its side, 24 or 16.
TEST_F (ShapePanel, CountsGridCellsAsMusiciansDo)
{
    struct Case
    {
        int from;
        int keys;
        int to;
    };
    auto& grid = engineNode().SG_PROPS;
    for (const auto& c : { Case{ 64, right, 2 },
                           { 2, left, 64 },
                           { 16, right | Keys::shiftModifier, 17 },
                           { 17, right, 24 },
                           { 17, left, 16 },
                           { 63, right | Keys::shiftModifier, 64 } })
    {
        grid.SG_GRID_X = c.from;
        grid.SG_GRID_Y = 4;
        grid.SG_GRID_XY_LINK = 0;
        // The grid was set in the engine behind the window's back, so the window has to hear of it
        // before the click counts on from it.
        processor.chain.GUI_Update_ALL_Editor();
        play (2);
        click ("SNAP GRID X", c.keys);
        EXPECT_EQ (grid.SG_GRID_X, c.to);
        EXPECT_EQ (grid.SG_GRID_Y, 4);
    }
    // The last case has left 64 in X, and linking takes Y along at once. From then on a click
    // moves both, here down to 48.
    click ("X & Y GRID LINK");
    EXPECT_EQ (grid.SG_GRID_Y, 64);
    click ("SNAP GRID X", left);
    EXPECT_EQ (grid.SG_GRID_X, 48);
    EXPECT_EQ (grid.SG_GRID_Y, 48);
    EXPECT_EQ (frame->getNode().sg.SG_PROPS.SG_GRID_Y, 48);
}

TEST_F (ShapePanel, AddsMovesAndDeletesShapes)
{
    setShapes ({ fromBottom, fromMiddle, fromTop });
    EXPECT_EQ (starts(), (std::vector{ 0.0f, 0.5f, 1.0f }));

    // The third is dropped on the first and stands before it, while the other two move down by
    // one.
    drag (column(), onTile (2), onTile (0));
    EXPECT_EQ (starts(), (std::vector{ 1.0f, 0.0f, 0.5f }));
    EXPECT_EQ (frame->getNode().selected(), 0) << "the one that was dragged";

    drag (column(), onTile (2), onTile (2));
    EXPECT_EQ (frame->getNode().selected(), 2);

    click ("ADD NEW SHAPE");
    click ("ADD NEW SHAPE", right | Keys::altModifier);
    click ("ADD NEW SHAPE", right | Keys::shiftModifier);
    EXPECT_EQ (starts(), (std::vector{ 1.0f, 0.0f, 0.5f, 0.5f, 0.5f, 1.0f }));
    // Six shapes and ten more would be sixteen, but the list stops at the limit.
    for (int i = 0; i < 10; ++i)
        click ("ADD NEW SHAPE");
    EXPECT_EQ (starts().size(), SG::maxShapes);

    // More deletions than there are shapes, so that the last ones meet a single shape and have to
    // leave it.
    for (int i = 0; i < 12; ++i)
    {
        tile (0).onDelete();
        play (2);
    }
    EXPECT_EQ (starts().size(), 1u) << "one shape always stays";
}

TEST_F (ShapePanel, KeepsTheSelectedShapeWhenOneBeforeItGoes)
{
    setShapes ({ fromBottom, fromMiddle, fromTop, fromBottom });
    // Selects the second shape. When the first goes, the same shape is at index 0, and the
    // selection has to follow it there.
    drag (column(), onTile (1), onTile (1));
    tile (0).onDelete();
    play (2);
    EXPECT_EQ (starts(), (std::vector{ 0.5f, 1.0f, 0.0f }));
    EXPECT_EQ (frame->getNode().selected(), 0);
}

TEST_F (ShapePanel, DeletesWhatComesAfterAShapeAndBringsItBack)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    setShapes ({ fromBottom, fromMiddle, fromTop });

    // The number by which the tile's menu knows this entry.
    constexpr int deleteAfter = 3;
    drag (column(), onTile (0), onTile (0), right);
    answerTopBox (deleteAfter);
    // The menu's answer deletes nothing yet: a second box asks first, and 1 agrees.
    const auto* box = dynamic_cast<juce::AlertWindow*> (topBox());
    ASSERT_NE (box, nullptr);
    answerTopBox (1);
    play (2);
    EXPECT_EQ (starts(), std::vector{ 0.0f });

    // Both deleted shapes come back with one undo.
    click ("UNDO");
    play (3);
    EXPECT_EQ (starts(), (std::vector{ 0.0f, 0.5f, 1.0f }));

    // An answer that comes when the shapes are others does nothing.
    drag (column(), onTile (0), onTile (0), right);
    // The menu is still open while the shapes are replaced. Its answer was meant for the old ones,
    // so not even the second box may appear.
    setShapes ({ fromTop, fromTop });
    answerTopBox (deleteAfter);
    EXPECT_EQ (topBox(), nullptr);
}

TEST_F (ShapePanel, TakesASpeedAsItIsTyped)
{
    setShapes ({ fromBottom, fromMiddle });
    auto& box = tile (1).rate_box;
    auto& label = *all<juce::Label> (box).front();
    // Too high a speed is cut to 1000, a comma counts as a point, and what is no usable number
    // gives 1.
    for (const auto& [typed, speed] : { std::pair ("5000", 1000.0f),
                                        { "2.5", 2.5f },
                                        { "3,5", 3.5f },
                                        { "0", 1.0f },
                                        { "abc", 1.0f },
                                        { "nan", 1.0f } })
    {
        // Starts each case from a speed that none of them expects, so an entry that was ignored
        // would show as 7.
        box.type ("7");
        play (2);
        // Goes through the label's own text editor and the return key, as typing does, and not
        // through the shortcut above.
        label.showEditor();
        label.getCurrentTextEditor()->setText (typed);
        label.getCurrentTextEditor()->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        pumpMessages();
        play (2);
        EXPECT_EQ (engineNode().SG_LFO_SHAPE[1].SP, speed) << typed;
        EXPECT_EQ (box.getSpeed(), speed) << typed;
    }
}

TEST_F (ShapePanel, HearsOfARangeThatTheHostMoves)
{
    const auto& parameters = processor.getParameters();
    auto* range = *std::ranges::find_if (parameters, [] (auto* p) { return p->getName (99) == "Volume Range"; });
    const auto shown = [this] { return frame->getNode().sg.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::range]; };
    const auto before = shown();
    range->setValueNotifyingHost (0.25f);
    // Long enough for the value to come to rest, for the window and the engine are compared
    // exactly.
    play (200);
    EXPECT_NE (shown(), before);
    EXPECT_EQ (shown(), engineNode().SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::range]);
}

TEST_F (ShapePanel, MorphFollowsTheHandAndRestsOnAShape)
{
    setShapes ({ fromBottom, fromMiddle, fromTop });
    auto& knob = *find<PAXE_SG_KNOB>();
    const auto middle = knob.getLocalBounds().getCentre().toFloat();
    knob.mouseDown (mouse (knob, middle, middle, left));
    // A hundred pixels up take the morph to about 0.68, and while the hand holds the knob it may
    // stand between two shapes.
    knob.mouseDrag (mouse (knob, middle.translated (0.0f, -100.0f), middle, left));
    play (2);
    EXPECT_NEAR (engineNode().morphPosition(), 0.68f, 0.01f);
    knob.mouseUp (mouse (knob, middle.translated (0.0f, -100.0f), middle, left));
    play (2);
    // Three shapes lie at 0, 0.5 and 1. From 0.68 it is 0.18 to the middle one and 0.32 to the
    // last, so letting go rests on 0.5 and selects shape 1.
    EXPECT_EQ (engineNode().morphPosition(), 0.5f);
    EXPECT_EQ (frame->getNode().selected(), 1);
    const auto& params = processor.chain.host_params;
    const auto morph =
        std::ranges::find (params, juce::String ("Volume Morph"), [] (const auto& p) { return p->name; });
    ASSERT_NE (morph, params.end());
    EXPECT_EQ ((*morph)->param->getValue(), 0.5f) << "the host hears of it";
}

TEST_F (ShapePanel, EscapeClosesWhatIsOnTopWhenTheUserWantsIt)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    // Only a component on the desktop has a peer, and the keys are sent through it.
    editor->addToDesktop (0);
    editor->setVisible (true);
    // Tells whether the window has used the key. An unused one is left to the host.
    const auto escape = [this]
    {
        const auto isUsed = editor->getPeer()->handleKeyPress (juce::KeyPress::escapeKey, 0);
        play (3);
        return isUsed;
    };
    auto& window = editor->getMainWindow();
    window.setPreference (preference::escapeClosesEditor, false, false);
    EXPECT_FALSE (escape()) << "the host may want it";
    window.setPreference (preference::escapeClosesEditor, true, false);
    // With the library over the editor, the first Escape closes the library and the second the
    // editor. The third finds nothing to close and is not used.
    click ("LOAD MORPH");
    EXPECT_TRUE (escape());
    EXPECT_FALSE (find<PAXE_SG_EDITOR_LOAD>()->isVisible());
    EXPECT_TRUE (frame->isVisible());
    EXPECT_TRUE (escape());
    EXPECT_FALSE (frame->isVisible());
    EXPECT_FALSE (escape());
}

TEST_F (ShapePanel, TheSecondPressOfADoubleClickIsNotForWhatTheFirstBroughtUp)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    for (auto* parameter : processor.getParameters())
        if (parameter->getName (100) == "Filter On")
            parameter->setValueNotifyingHost (1.0f);
    editor->addToDesktop (0);
    editor->setVisible (true);

    auto time = juce::Time::currentTimeMillis() + 60000; // however slow the machine
    const auto doubleClick = [&] (juce::Point<float> at)
    {
        // The two presses are 100 ms apart, and the window is redrawn in between. The second
        // therefore lands on whatever the first has brought up at that place.
        for (int press = 0; press < 2; ++press, time += 100)
        {
            // The button goes down and, with no key held, up again at the same place and time.
            for (const auto keys : { left, 0 })
                editor->getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, at, keys, 0.0f,
                                                     0.0f, time);
            pumpMessages();
            play (4);
        }
        // A second's pause, so the next double click isn't taken for a continuation of this one.
        time += 1000;
    };
    const auto placeOf = [this] (const juce::String& title)
    {
        const auto* part = find<IconButton> (title);
        return editor->getLocalArea (part, part->getLocalBounds()).getCentre().toFloat();
    };

    auto& library = *find<PAXE_SG_EDITOR_LOAD>();
    doubleClick (placeOf ("LOAD MORPH"));
    EXPECT_TRUE (library.isVisible());
    doubleClick (placeOf ("CLOSE LIBRARY"));
    EXPECT_FALSE (library.isVisible());
    EXPECT_TRUE (frame->isVisible()) << "its own cross lies below";

    // Taken while the editor is open. The place lies over the main view's filter, so with the
    // editor closed the first press opens it and the second would hit the grid button. The grid
    // staying at 16 shows that it didn't.
    const auto aboveFilter = placeOf ("SNAP GRID X");
    frame->onClose();
    doubleClick (aboveFilter);
    EXPECT_TRUE (frame->isVisible());
    EXPECT_EQ (engineNode().SG_PROPS.SG_GRID_X, 16);

    doubleClick (placeOf ("CLOSE"));
    EXPECT_FALSE (frame->isVisible());
    EXPECT_FALSE (editor->getMainWindow().getBrowser().getSettingsPage().isVisible()) << "its button lies below";
}

TEST_F (ShapePanel, WhatIsLeftOfAWheelsTurnIsNotForWhatItBroughtUp)
{
    if (! hasDisplay())
        GTEST_SKIP() << "no display";
    auto& window = editor->getMainWindow();
    auto& view = window.getView();
    for (const auto choice : { preference::wheelOpensEditor, preference::wheelTurnsKnobs })
        window.setPreference (choice, true, false);
    editor->addToDesktop (0);
    editor->setVisible (true);

    auto time = juce::Time::currentTimeMillis() + 60000; // however slow the machine
    const auto turn = [&] (juce::Point<float> at, int notches)
    {
        for (int i = 0; i < std::abs (notches); ++i, time += 100)
        {
            // Each notch is an event of its own, 100 ms after the last, and so close together they
            // count as one turn.
            editor->getPeer()->handleMouseWheel (juce::MouseInputSource::InputSourceType::mouse, at, time,
                                                 { 0.0f, notches > 0 ? 0.2f : -0.2f, false, false, false });
            pumpMessages();
            play (4);
        }
        time += 1000;
    };
    const auto* snap = find<IconButton> ("SNAP GRID X");
    const auto aboveFilter = editor->getLocalArea (snap, snap->getLocalBounds()).getCentre().toFloat();
    frame->onClose();
    // The first notch opens the editor, which puts the grid button under the pointer. The other
    // four belong to the same turn and must not change the grid.
    turn (aboveFilter, 5);
    ASSERT_TRUE (frame->isVisible());
    EXPECT_EQ (engineNode().SG_PROPS.SG_GRID_X, 16);
    turn (aboveFilter, 1);
    EXPECT_NE (engineNode().SG_PROPS.SG_GRID_X, 16) << "a turn of its own";

    const auto& records = processor.chain.host_params;
    const auto range =
        std::ranges::find (records, juce::String ("Volume Range"), [] (const auto& r) { return r->name; });
    // An element knows its parameter by the index in the chain's list, so the range's place there
    // finds its knob.
    const auto knob =
        std::ranges::find (view.getElements(), range - records.begin(), [] (auto& e) { return e->paramSlot; });
    const auto size = view.getLocalBounds().toFloat().getBottomRight();
    const auto aboveRange = editor->getLocalPoint (&view, scaledTo (boxOf (**knob), size).getCentre());
    find<PAXE_SG_EDITOR_CURVE_GL>()->advance (1.0f); // until the part is there
    // Downwards the first notch closes the editor and the knob lies under the pointer. The rest of
    // the turn must leave the range at 1.
    turn (aboveRange, -5);
    ASSERT_FALSE (frame->isVisible());
    EXPECT_EQ ((*range)->param->getValue(), 1.0f);
    turn (aboveRange, -1);
    EXPECT_LT ((*range)->param->getValue(), 1.0f) << "a turn of its own";
}

TEST_F (ShapePanel, RandomShapesAreMadeWithThePencilInHand)
{
    setShapes ({ fromBottom });
    for (const auto* pencil : { "ATTACK PENCIL", "DECAY PENCIL" })
    {
        SCOPED_TRACE (pencil);
        click (pencil);
        click ("RANDOM CURVE");
        // With the attack pencil each segment starts at 0 and rises, with the decay pencil each
        // ends at 0. Upright segments, with no width, only join the others and are left out.
        const auto rises = juce::String (pencil).startsWith ("ATTACK");
        for (const auto& s : frame->getNode().selectedShape().segments)
            EXPECT_TRUE (s.X1 == s.X2 || (rises ? s.Y1 : s.Y2) == 0.0f) << "from " << s.X1 << " to " << s.X2;
    }
}

TEST_F (ShapePanel, RollingRoundTheGridLosesNothing)
{
    constexpr int sine = 2;
    auto& grid = engineNode().SG_PROPS;
    // Set before setShapes, which brings the window up to date and so takes the grid along.
    grid.SG_GRID_X = 6; // and another number of levels
    grid.SG_GRID_Y = 4;
    setShapes ({ sine });
    const auto before = frame->getNode().selectedShape();
    // One click moves the points by one of the six cells, so after six the shape has gone round
    // once and is back where it was.
    for (int i = 0; i < grid.SG_GRID_X; ++i)
        click ("ROLL POINTS RIGHT", left | Keys::shiftModifier);
    const auto value = [] (const auto& shape, float x)
    { return shape.get_value_at_X_Position (x, fast_Bezier::shared()); };
    // The heights are compared and not the points, as a shape that was rolled over the edge may be
    // cut into other segments and still be the same curve.
    for (const auto x : { 0.01f, 0.1f, 0.3f, 0.5f, 0.7f, 0.99f })
        EXPECT_NEAR (value (frame->getNode().selectedShape(), x), value (before, x), 0.02f) << x;
}
