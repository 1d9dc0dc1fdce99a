/*
 * Drives the view with made-up mouse and wheel events and checks what reaches the host parameters
 * and the posts. A test builds a list of elements, hands it to the view by move, acts on it in
 * pixels and then reads values, gesture counts and messages. Two rules run through the tests: a
 * gesture that was begun must also end, so that no parameter stays held, and an action that
 * changes nothing must not count as a gesture. Time passes only through advance, which is what
 * ends a wheel gesture.
 */
#include "tests/editor/ViewFixture.h"

using Modifier = juce::ModifierKeys;

namespace
{
constexpr int knob = 20;
// Events are in pixels of a view 1000 wide and 500 high, elements in fractions of it: the middle
// of knobBox, 0.5 by 0.5, is this point.
constexpr juce::Point<float> onKnob (500, 250);
const juce::Rectangle<float> knobBox (0.45f, 0.4f, 0.1f, 0.2f);

struct Gestures : ViewFixture
{
    /** One knob in the middle, half way up. */
    FFX_Element& useKnob (FFX_List& list, const char* label = "+X:")
    {
        auto& e = place (list, knob, FFX_Element::knob, knobBox, label);
        e.currentIn = e.currentOut = 0.5f;
        e.defaultValue = 0.25f;
        return e;
    }
};
} // namespace

TEST_F (Gestures, ADragMovesAKnobInOneGestureWithOneStepOfUndo)
{
    struct Case
    {
        const char* name;
        float steps; // display setting 48
        int modifiers;
        float way, moves;
    };
    // Negative ways go up. A plain drag moves 0.0058 per pixel: 50 pixels give 0.29. The fine
    // drags cover 100 pixels for 0.01 where a plain one would give 0.58. With 21 steps of 0.05
    // each, 0.5 + 0.4 lands on a step, and 400 pixels would pass the end, so only the 0.5 up to
    // 1.0 remains.
    for (const auto& c :
         { Case{ "100 pixels up", 0.0f, Modifier::leftButtonModifier, -50, 0.29f },
           Case{ "down", 0.0f, Modifier::leftButtonModifier, 50, -0.29f },
           Case{ "fine with shift", 0.0f, Modifier::leftButtonModifier | Modifier::shiftModifier, -100, 0.01f },
           Case{ "fine with the right button", 0.0f, Modifier::rightButtonModifier, -100, 0.01f },
           Case{ "21 steps, slower", 0.21f, Modifier::leftButtonModifier, -100, 0.4f },
           Case{ "stops at the end", 0.0f, Modifier::leftButtonModifier, -400, 0.5f } })
    {
        SCOPED_TRACE (c.name);
        auto list = emptyList (40);
        useKnob (list).guiParams[controlSetting::steps] = c.steps;
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        // Counts start afresh in each case, after the new list is in place, so that the one
        // gesture and the one record expected below can only come from the drag.
        parameters.gestures = 0;
        posts.clear();
        (void) sent (0);
        posts.clear();

        drag (onKnob, { 0, c.way }, c.modifiers);
        EXPECT_NEAR (value (knob), 0.5f + c.moves, 0.0001f);
        EXPECT_NEAR (parameters.values[knob], value (knob), 0.0001f);
        EXPECT_EQ (parameters.gestures, 1);
        EXPECT_FALSE (parameters.anyHeld());
        ASSERT_EQ (sent<viewMessage::RecordValue>().size(), 1u);
        // The record holds the value from before the drag, which is where undo has to return, and
        // not the one the drag reached.
        EXPECT_EQ (sent<viewMessage::RecordValue>().front()->value, 0.5f);
    }
}

TEST_F (Gestures, TurningBackBeyondAnEndAnswersAtOnce)
{
    for (const auto& [way, result] : { std::pair (-1.0f, 0.71f), { 1.0f, 0.29f } })
    {
        auto list = emptyList (40);
        useKnob (list);
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        view.mouseDown (mouse (onKnob, onKnob, Modifier::leftButtonModifier));
        // 400 pixels push the knob to its end, and 350 come 50 back from there: 1 - 50 * 0.0058 =
        // 0.71. If the distance were simply measured from the press, 350 pixels would still be far
        // beyond the end and the knob would seem stuck.
        for (const auto pixels : { 400.0f, 350.0f })
            view.mouseDrag (mouse (onKnob.translated (0, way * pixels), onKnob, Modifier::leftButtonModifier));
        EXPECT_NEAR (value (knob), result, 0.0001f);
        view.mouseUp (mouse (onKnob, onKnob, Modifier::leftButtonModifier));
    }
}

TEST_F (Gestures, AClickThatChangesNothingIsNoGesture)
{
    auto list = emptyList (40);
    // The text after the double colon is the help that hovering shows; the label itself is what
    // stands before it.
    useKnob (list, "+X::What it does");
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.mouseMove (mouse (onKnob, onKnob));
    EXPECT_EQ (view.hoverHelp(), "What it does");
    click (onKnob);
    EXPECT_EQ (view.hoverHelp(), "") << "now the meters say more";
    click (onKnob, Modifier::rightButtonModifier);
    // No element lies here, so this press has nothing to take hold of.
    click ({ 10, 10 });
    EXPECT_EQ (parameters.gestures, 0);
}

TEST_F (Gestures, ANewListOrAClosedWindowEndsTheGesture)
{
    // Leaves a drag unfinished on purpose: the button goes down and moves 20 pixels, but no
    // mouseUp follows. Whatever comes next has to release the parameter.
    const auto hold = [this]
    {
        auto list = emptyList (40);
        useKnob (list);
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        view.mouseDown (mouse (onKnob, onKnob, Modifier::leftButtonModifier));
        view.mouseDrag (mouse (onKnob.translated (0, -20), onKnob, Modifier::leftButtonModifier));
        EXPECT_TRUE (parameters.anyHeld());
    };
    hold();
    // The new list ends before position 20, so the drag and release that still arrive below refer
    // to a knob that is gone. They must neither reach into the list nor take hold again.
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (3));
    EXPECT_FALSE (parameters.anyHeld());
    view.mouseDrag (mouse (onKnob, onKnob, Modifier::leftButtonModifier));
    view.mouseUp (mouse (onKnob, onKnob, Modifier::leftButtonModifier));

    hold();
    view.setVisible (false);
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Gestures, DoubleClicksGoToTheDefaultOrToTheNextMusicalValue)
{
    struct Case
    {
        const char* name;
        const char* label;
        float value, x, result;
    };
    // The knob's box spans 450 to 550, so both sides are still inside it, 42 pixels from the
    // centre.
    const auto leftOf = 458.0f, rightOf = 542.0f, centre = 500.0f;
    // An octave is 12 of 127 notes, so 60 goes to 48, while 5 would go to -7 and stops at 0. A
    // rate moves by three of 24 places, from 7 to 10. Without the note or rate property the side
    // doesn't matter and the default is taken.
    for (const auto& c : { Case{ "default", "+X:", 0.8f, centre, 0.25f },
                           Case{ "plain knobs have no sides", "+X:", 0.8f, rightOf, 0.25f },
                           Case{ "an octave down", "+NOTE:", 60 / 127.0f, leftOf, 48 / 127.0f },
                           Case{ "not below the first note", "+NOTE:", 5 / 127.0f, leftOf, 0.0f },
                           Case{ "a rate up", "+RATE:", 7 / 24.0f, rightOf, 10 / 24.0f },
                           Case{ "no rate further down", "+RATE:", 0.0f, leftOf, 0.0f } })
    {
        SCOPED_TRACE (c.name);
        auto list = emptyList (40);
        auto& e = useKnob (list, c.label);
        e.currentIn = c.value;
        e.props.note = e.finalLabel == "+NOTE:";
        e.props.rate = e.finalLabel == "+RATE:";
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        posts.clear();
        view.mouseDoubleClick (mouse ({ c.x, 250 }, { c.x, 250 }));
        EXPECT_NEAR (value (knob), c.result, 0.0001f);
        const auto records = sent<viewMessage::RecordValue>();
        // In the last case the rate is at 0 already and stays there, so no record may be posted;
        // an undo step would do nothing visible.
        ASSERT_EQ (records.size(), c.result == c.value ? 0u : 1u) << "only a move can be undone";
        for (const auto* record : records)
            EXPECT_EQ (record->value, c.value) << "undo goes back to where the hand found it";
    }
}

TEST_F (Gestures, ADoubleClickBetweenControlsGoesToTheNearest)
{
    // Boxes of knobs reach into each other, and over switches; the knobs themselves don't.
    auto list = emptyList (40);
    // In pixels the boxes span 200 to 320, 300 to 420 and 410 to 510, with centres at 260, 360 and
    // 460. Neighbours therefore overlap by 20 and 10 pixels, and the clicks below fall into those
    // overlaps.
    place (list, 20, FFX_Element::knob, { 0.2f, 0.4f, 0.12f, 0.2f }).currentIn = 0.8f;
    place (list, 21, FFX_Element::knob, { 0.3f, 0.4f, 0.12f, 0.2f }).currentIn = 0.8f;
    place (list, 22, FFX_Element::button, { 0.41f, 0.4f, 0.1f, 0.2f });
    for (const auto position : { 20, 21 })
        list[(size_t) position]->defaultValue = 0.25f;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));

    // 415 is 55 pixels from the second knob's centre but 45 from the switch's, so the knob must
    // keep its value.
    view.mouseDoubleClick (mouse ({ 415, 250 }, { 415, 250 }));
    EXPECT_EQ (value (21), 0.8f) << "the switch was meant";
    // 315 is 55 pixels from the first knob and 45 from the second. Taking the first box in the
    // list that contains the point would reset the wrong one.
    view.mouseDoubleClick (mouse ({ 315, 250 }, { 315, 250 }));
    EXPECT_EQ (value (20), 0.8f);
    EXPECT_EQ (value (21), 0.25f);
}

TEST_F (Gestures, TheWheelTurnsKnobsInOneGestureWhenWanted)
{
    auto list = emptyList (40);
    useKnob (list);
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    const juce::MouseWheelDetails up{ 0.0f, 0.1f, false, false, false };
    // The preference is still off here, so the wheel must leave the knob alone.
    view.mouseWheelMove (mouse (onKnob, onKnob), up);
    EXPECT_EQ (parameters.gestures, 0);

    view.set_Preference (7, true, false);
    view.mouseWheelMove (mouse (onKnob, onKnob), up);
    view.mouseWheelMove (mouse (onKnob, onKnob), up);
    // Each turn adds 0.1 * 0.5 * 2.3 * 0.333, about 0.038, so two bring the knob to roughly 0.577.
    EXPECT_NEAR (value (knob), 0.5f + 2 * 0.1f * 0.5f * 2.3f * 0.333f, 0.0001f);
    EXPECT_TRUE (parameters.anyHeld());
    // A wheel has no release as a button has, so the parameter stays held between turns and is let
    // go once enough time has passed without one.
    view.advance (1.0f);
    EXPECT_EQ (parameters.gestures, 1);
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Gestures, TheWheelGoesOnFromWhereASteppedKnobStands)
{
    auto list = emptyList (40);
    useKnob (list).guiParams[controlSetting::steps] = 0.05f; // five steps
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.set_Preference (7, true, false);
    const auto turn = [this] { view.mouseWheelMove (mouse (onKnob, onKnob), { 0.0f, 0.2f, false, false, false }); };
    // Five steps lie 0.25 apart. At the rate of the test above a turn of 0.2 is worth about 0.077:
    // one reaches 0.577, still nearest to 0.5, and two reach 0.653, nearest to 0.75. The part not
    // yet shown must be kept between turns.
    turn();
    EXPECT_EQ (value (knob), 0.5f);
    turn();
    EXPECT_EQ (value (knob), 0.75f) << "small turns add up";
    view.advance (1.0f);

    drag (onKnob, { 0, 100 });
    EXPECT_EQ (value (knob), 0.0f);
    // The drag has moved the knob since, so the wheel must start from 0. Going on from the old
    // 0.653 would give about 0.73 and so show 0.75.
    turn();
    EXPECT_EQ (value (knob), 0.0f) << "it must not jump back";
}

TEST_F (Gestures, TwoNotchesOfTheWheelOpenTheirPartOfAShape)
{
    auto list = emptyList (40);
    place (list, 10, FFX_Element::playedShape, { 0.2f, 0.0f, 0.5f, 0.5f }).props.zoomable = true;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.set_Preference (preference::wheelOpensEditor, true, false);
    std::vector<juce::Range<float>> opened;
    view.onEditShape = [&opened] (int, float from, float to) { opened.emplace_back (from, to); };

    // As Linux tells them, and no faster than a hand turns that isn't in a hurry.
    const auto turn = [this] (float seconds)
    {
        view.mouseWheelMove (mouse ({ 450, 100 }, { 450, 100 }), { 0.0f, 50.0f / 256.0f, false, false, false });
        view.advance (seconds);
    };
    // A whole second follows this notch, which is long enough for it to be forgotten. The next one
    // therefore counts as a first again, and only the third, 0.2 seconds after it, makes a pair.
    turn (1.0f);
    turn (0.2f);
    EXPECT_TRUE (opened.empty()) << "one by accident only shows what it would open";
    turn (0.2f);
    ASSERT_EQ (opened.size(), 1u);
    // The shape spans 200 to 700 pixels, so the pointer at 450 is at 0.5, and the part opened is a
    // tenth of the shape centred there.
    EXPECT_NEAR (opened.front().getStart(), 0.45f, 0.001f);
    EXPECT_NEAR (opened.front().getEnd(), 0.55f, 0.001f);
}

TEST_F (Gestures, ButtonsToggleSpringBackOrChooseACell)
{
    auto list = emptyList (40);
    place (list, 20, FFX_Element::button, { 0.2f, 0.1f, 0.1f, 0.1f }).guiParams[controlSetting::toggles] = 1.0f;
    place (list, 21, FFX_Element::button, { 0.4f, 0.1f, 0.1f, 0.1f });
    // Spans 200 to 500 by 250 to 350 pixels, so each of the six cells is 100 by 50. The value is
    // the cell's number divided by 5: the cell at the bottom left is 0, the one right of it 0.2
    // and the last, at the top right, 1.
    auto& grid = place (list, 22, FFX_Element::button, { 0.2f, 0.5f, 0.3f, 0.2f });
    grid.guiParams[controlSetting::columns] = 0.23f; // three columns
    grid.guiParams[controlSetting::rows] = 0.12f;    // two rows
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));

    click ({ 250, 75 });
    EXPECT_EQ (value (20), 1.0f);
    click ({ 250, 75 });
    EXPECT_EQ (value (20), 0.0f);

    // Without the toggle setting the button is on only while it is held, so press and release are
    // sent apart to see both values.
    view.mouseDown (mouse ({ 450, 75 }, { 450, 75 }, Modifier::leftButtonModifier));
    EXPECT_EQ (value (21), 1.0f);
    view.mouseUp (mouse ({ 450, 75 }, { 450, 75 }));
    EXPECT_EQ (value (21), 0.0f);

    click ({ 250, 325 }); // bottom left
    EXPECT_EQ (value (22), 0.0f);
    click ({ 450, 275 }); // top right
    EXPECT_EQ (value (22), 1.0f);
    click ({ 350, 325 });
    EXPECT_NEAR (value (22), 0.2f, 0.0001f);
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Gestures, TouchingASleepingControlWakesItsModule)
{
    constexpr int filterSwitch = 25, cutoff = 3; // as preset files number them
    auto list = emptyList (40);
    // Position in the list and preset number are separate: the switch is at position 33 with
    // number 25, the knob at 11 with number 3. The values read below go by position.
    place (list, 33, FFX_Element::button, { 0.2f, 0.1f, 0.1f, 0.1f }).vpgPreset = filterSwitch;
    auto& sleeper = place (list, 11, FFX_Element::knob, knobBox);
    sleeper.vpgPreset = cutoff;
    sleeper.currentIn = 0.5f;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    EXPECT_FALSE (view.isActive (11));

    // A press on the knob must also turn on the switch at 33, and the parameters of both have to
    // be released by the end of it.
    drag (onKnob, { 0, -10 });
    EXPECT_EQ (value (33), 1.0f);
    EXPECT_TRUE (view.isActive (11));
    EXPECT_FALSE (sent (command::refreshActiveSlots).empty());
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Gestures, APressOnWhatSeveralSwitchesShowTurnsTheFirstOn)
{
    constexpr int first = 21, second = 22, shape = 23, grid = 24;
    for (const auto& [name, at] :
         { std::pair ("shape", juce::Point (400.0f, 200.0f)), std::pair ("grid", juce::Point (210.0f, 325.0f)) })
    {
        SCOPED_TRACE (name);
        auto list = emptyList (40);
        for (const auto position : { first, second })
        {
            auto& e = place (list, position, FFX_Element::button, { 0.1f * (float) (position - 19), 0.1f, 0.1f, 0.1f });
            // Both switches name the numbers that the shape and the grid carry as vpgPreset. That
            // link is what lets a press on either of them find a switch to turn on.
            e.props.shows = { 123, 124 };
            e.guiParams[controlSetting::toggles] = 1.0f;
        }
        place (list, shape, FFX_Element::playedShape, { 0.2f, 0.3f, 0.3f, 0.2f }).vpgPreset = 123;
        auto& cells = place (list, grid, FFX_Element::button, { 0.2f, 0.6f, 0.3f, 0.1f });
        cells.vpgPreset = 124;
        cells.guiParams[controlSetting::columns] = 0.23f; // three columns
        // Starts on the last cell, so that choosing the first one, at 0, is a visible change.
        cells.currentIn = 1.0f;
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        EXPECT_FALSE (view.isActive (shape));

        click (at);
        EXPECT_TRUE (view.isActive (shape));
        EXPECT_EQ (value (first), 1.0f);
        EXPECT_EQ (value (second), 0.0f);
    }
    // The view still holds the list of the last round, in which the grid was pressed.
    EXPECT_EQ (value (grid), 0.0f) << "the cell that was pressed is chosen, too";
    // Hits the first switch, the one that is on. As the second was never turned on, nothing keeps
    // the shape awake.
    click ({ 250, 75 });
    EXPECT_FALSE (view.isActive (shape)) << "at once, before the engine answers";
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Gestures, AShapesRangeIsDraggedByItsEdgesInOneGesture)
{
    auto list = emptyList (40);
    auto& shape = place (list, 10, FFX_Element::playedShape, { 0.2f, 0.0f, 0.5f, 0.5f });
    shape.props.visual = true;
    // The index 0 here, in visualRng and in visualOfs ties the shape to the knobs for its range
    // and its offset.
    shape.props.visualDst = 0;
    auto& range = place (list, 20, FFX_Element::knob, { 0.2f, 0.6f, 0.1f, 0.2f });
    range.props.visual = true;
    range.props.visualRng = 0;
    range.currentIn = range.currentOut = 1.0f;
    auto& offset = place (list, 21, FFX_Element::knob, { 0.3f, 0.6f, 0.1f, 0.2f });
    offset.props.visual = true;
    offset.props.visualOfs = 0;
    offset.currentIn = offset.currentOut = 0.5f;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));

    // The shape is 250 pixels high, so 125 are half of it. The lower edge must stay: that takes a
    // range of 0.5 and an offset of 0, which puts the band at the bottom, so both knobs have to
    // move.
    drag ({ 400, 1 }, { 0, 125 }); // the upper edge, half way down
    EXPECT_NEAR (value (20), 0.5f, 0.001f);
    EXPECT_NEAR (value (21), 0.0f, 0.001f);
    EXPECT_EQ (parameters.gestures, 2) << "one for each of the two knobs";
    EXPECT_FALSE (parameters.anyHeld());

    // A press that doesn't move the edge is for the shape, whose edge it is while the range is full.
    int opened = -1;
    view.onEditShape = [&opened] (int position, float, float) { opened = position; };
    // The edge now lies at about 125, inside the shape, so a click there takes hold of it and must
    // not open the editor.
    click ({ 400, 126 });
    EXPECT_EQ (opened, -1);
    // Brings the range back to full. The band's edge then coincides with the shape's own, and the
    // click at the top opens the editor.
    view.mouseDoubleClick (mouse ({ 400, 126 }, { 400, 126 }));
    EXPECT_EQ (value (20), 1.0f);
    click ({ 400, 1 });
    EXPECT_EQ (opened, 10);
}

TEST_F (Gestures, UserLocksAreClickedOnAndKeptInAFile)
{
    auto list = emptyList (40);
    place (list, 20, FFX_Element::button, { 0.2f, 0.1f, 0.1f, 0.1f });
    // Takes the place of the button just put at position 20, so that position is now a knob while
    // the switch in the old box is 21.
    useKnob (list); // the same position: a knob
    place (list, 21, FFX_Element::button, { 0.2f, 0.1f, 0.1f, 0.1f });
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.setLockMode (PAXE_OPENGL_FINAL_FX::Lock::user);

    // The locks may already be set when the test starts, so it compares with what was there and
    // doesn't expect fixed values.
    const auto before = _QOLT_get_all_lock_user();
    click ({ 250, 75 });
    click (onKnob);
    drag (onKnob, { 0, -10 }); // still a click: too short for a drag
    const auto after = _QOLT_get_all_lock_user();
    EXPECT_NE (after[21], before[21]);
    EXPECT_EQ (after[20], before[20]);
    EXPECT_EQ (parameters.gestures, 0);
    // 30 pixels are enough to count as a drag, which turns the knob even in lock mode, where 10
    // were not.
    drag (onKnob, { 0, -30 });
    EXPECT_EQ (parameters.gestures, 1);
}

TEST_F (Gestures, MidiLearnArmsOneControlAndShiftClearsIt)
{
    auto list = emptyList (40);
    useKnob (list);
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.setMidiMap (true, {});
    click (onKnob);
    click (onKnob);
    click (onKnob, Modifier::leftButtonModifier | Modifier::shiftModifier);
    using midiMessage::EditMidiBinding;
    const auto edits = sent (EditMidiBinding::id);
    ASSERT_EQ (edits.size(), 3u);
    int i = 0;
    // The first click arms the knob, the second on the same knob gives up learning, and the one
    // with shift removes the binding. The posts have to come in this order, one for each click.
    for (const auto how : { EditMidiBinding::How::learn, EditMidiBinding::How::leave, EditMidiBinding::How::remove })
    {
        const auto* edit = contentOf<EditMidiBinding> (*edits[(size_t) i++]);
        EXPECT_EQ (edit->hostParam, knob);
        EXPECT_EQ (edit->how, how);
    }
    EXPECT_EQ (parameters.gestures, 0);
}

TEST_F (Gestures, MidiLearnTakesAnotherControllerAtTheNextClick)
{
    auto list = emptyList (40);
    useKnob (list);
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    view.setMidiMap (true, {});
    click (onKnob);
    // The new map binds the knob, so the learning that the first click began is over. The next
    // click must start another and not be taken for the one that leaves it, as in the test above.
    view.setMidiMap (true, { { 1, 7, knob } });
    click (onKnob);
    using midiMessage::EditMidiBinding;
    const auto edits = sent (EditMidiBinding::id);
    ASSERT_EQ (edits.size(), 2u);
    EXPECT_EQ (contentOf<EditMidiBinding> (*edits[1])->how, EditMidiBinding::How::learn);
}
