/*
 * Clicks on the controls of a view, answers the menus and boxes that open, and checks which
 * messages go to the engine, what values the controls take and how often the surrounding window
 * hears of an edit. SetUp lays out one shape with the knobs that belong to it, and a stepped knob.
 * From there the order is click, choose, check. Messages pile up in posts over several clicks, so
 * a test that counts afresh clears it first.
 */
#include "editor/ComponentMessages.h"
#include "tests/editor/ViewFixture.h"

using Modifier = juce::ModifierKeys;

using namespace viewMessage;

namespace
{
// The numbers are places in the list, the points are pixels. In a view of 1000 by 500 the shape
// covers x from 200 to 700 and y from 0 to 200, so (300, 100) lies inside it.
constexpr int shape = 10, morphKnob = 20, range = 21, offset = 22, rate = 23;
constexpr juce::Point<float> onShape (300, 100), onMorphKnob (250, 350), onRate (550, 350);

/** The window round the view: counts how often it hears of an edit. */
struct Window final : juce::Component
{
    // Adds one for an edit and zero for other messages.
    void handleCommandMessage (int id) override { edits += id == componentMessage::valueEdited; }
    int edits = 0;
};

/** The level of the node that a choice from the morph menu changes, and which shape it names. */
std::pair<int, int> whatItChanges (COMMAND_POST& message)
{
    // Tries one kind of message after the other. Reversing names no shape and gives 0; a message
    // of none of these kinds gives level -1, which matches no place in the list.
    if (const auto* m = contentOf<InsertShape> (message))
        return { m->node.level, m->after };
    if (const auto* m = contentOf<RemoveShape> (message))
        return { m->node.level, m->shape };
    if (const auto* m = contentOf<StepTemplate> (message))
        return { m->node.level, m->number };
    const auto* m = contentOf<ReverseShapes> (message);
    return { m != nullptr ? m->node.level : -1, 0 };
}

/** Menus open windows, so these need a display. */
struct Menus : ViewFixture
{
    void SetUp() override
    {
        if (juce::Desktop::getInstance().getDisplays().displays.isEmpty())
            GTEST_SKIP() << "no display";

        auto list = emptyList (40);
        auto& s = place (list, shape, FFX_Element::playedShape, { 0.2f, 0.0f, 0.5f, 0.4f },
                         "VOLUME:MORPHMENUDST2:VISUALDST1:");
        s.shapeCount = 4;
        s.props.visual = true;
        // The same number 0 stands in visualRng and visualOfs of the two knobs below, which ties
        // them to this shape.
        s.props.visualDst = 0;
        auto& knob = place (list, morphKnob, FFX_Element::knob, { 0.2f, 0.6f, 0.1f, 0.2f }, "+MORPH:MORPHMENUSRC2:");
        knob.currentIn = 0.6f;
        for (const auto position : { range, offset })
        {
            // Range gets x = 0.3 and offset x = 0.4, which fills the gap between the MORPH knob
            // and the rate.
            auto& e = place (list, position, FFX_Element::knob, { 0.1f * (float) (position - 18), 0.6f, 0.1f, 0.2f });
            e.props.visual = true;
            (position == range ? e.props.visualRng : e.props.visualOfs) = 0;
            e.currentIn = e.currentOut = 0.5f;
        }
        place (list, rate, FFX_Element::knob, { 0.5f, 0.6f, 0.1f, 0.2f }).guiParams[controlSetting::steps] = 0.03f;
        parameters.texts[rate] = { "1/1", "1/2", "1/4" };
        // Groups 0 to 6 repeat along the list; the test of the locks relies on this.
        for (size_t i = 0; i < list.size(); ++i)
            list[i]->lockGroup = (int) i % 7;
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
        window.addAndMakeVisible (view);
    }
    void TearDown() override { window.removeAllChildren(); }

    /** Answers the menu or box on top. */
    static void choose (int id)
    {
        // Index 0 is the topmost modal component. Its result is delivered by a message, so without
        // the pump the choice would have no effect yet when the test looks.
        auto* top = juce::ModalComponentManager::getInstance()->getModalComponent (0);
        ASSERT_NE (top, nullptr);
        top->exitModalState (id);
        pumpMessages();
    }

    Window window;

    static bool anythingOpen() { return juce::ModalComponentManager::getInstance()->getNumModalComponents() > 0; }
};
} // namespace

TEST_F (Menus, EveryItemOfTheMorphMenuAsksTheEngineForItsOwn)
{
    struct Case
    {
        const char* name;
        int item, command, number;
        float knobAfter;
    };
    // The numbers fit four shapes spread evenly over the knob: 0.6 * 3 = 1.8. Inserting goes after
    // shape 1, and the new shape 2 of then five lies at 2 / 4 = 0.5. Removing takes the nearest,
    // shape 2. Items 20 to 26 give templates 0 to 6 and send the knob to 0.
    for (const auto& c :
         { Case{ "insert", 1, command::insertShape, 1, 0.5f }, Case{ "remove", 2, command::removeShape, 2, 0.6f },
           Case{ "reverse", 5, command::reverseShapes, 0, 0.6f },
           Case{ "first morphs", 20, command::stepTemplate, 0, 0.0f },
           Case{ "last morphs", 26, command::stepTemplate, 6, 0.0f } })
    {
        SCOPED_TRACE (c.name);
        // Each round starts from 0.6. The lists are cleared after this, so that what the reset
        // itself sends isn't counted.
        view.Set_Parameter_from_GUI (morphKnob, PAXE_OPENGL_FINAL_FX::Change::click, 0.6f);
        posts.clear();
        window.edits = 0;
        click (onShape, Modifier::rightButtonModifier);
        choose (c.item);
        EXPECT_GE (window.edits, 1) << "the preset is edited";
        ASSERT_EQ (sent (c.command).size(), 1u);
        EXPECT_EQ (whatItChanges (*sent (c.command).front()), std::pair (shape, c.number));
        EXPECT_NEAR (value (morphKnob), c.knobAfter, 0.0001f);
    }
    EXPECT_FALSE (parameters.anyHeld());
}

TEST_F (Menus, StartingAnewAsksFirstAndCanTakeTheRangeAlong)
{
    // The knob's own menu is that of its shape.
    click (onMorphKnob, Modifier::rightButtonModifier);
    choose (4);
    choose (0); // cancelled
    EXPECT_TRUE (sent (command::replaceShapes).empty());

    click (onShape, Modifier::rightButtonModifier);
    choose (4);
    // Neither the cancelled box nor the one now open counts as an edit; only the answer 1 does.
    EXPECT_EQ (window.edits, 0);
    choose (1);
    EXPECT_EQ (window.edits, 1);
    ASSERT_EQ (sent (command::replaceShapes).size(), 1u);
    const auto& ranged = sent<ReplaceShapes>().front()->shape;
    // With range and offset both at 0.5, the new curve spans the middle half of the height, 0.25
    // to 0.75.
    EXPECT_FLOAT_EQ (ranged.segments.front().Y1, 0.25f);
    EXPECT_FLOAT_EQ (ranged.segments.front().Y2, 0.75f);

    posts.clear();
    click (onShape, Modifier::rightButtonModifier);
    // Scaling writes the range of 0.5 into the shapes themselves, so the knob goes back to 1 and
    // the range isn't applied twice.
    choose (6);
    ASSERT_EQ (sent (command::scaleShapes).size(), 1u);
    EXPECT_EQ (sent<ScaleShapes>().front()->amount, 0.5f);
    EXPECT_EQ (value (range), 1.0f);
}

TEST_F (Menus, AMenuMaySurviveItsControlAndItsView)
{
    click (onShape, Modifier::rightButtonModifier);
    // The menu was opened for position 10, which a list of three no longer has, so the choice has
    // to come to nothing.
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (3));
    choose (1);
    EXPECT_TRUE (sent (command::insertShape).empty());

    auto other = std::make_unique<PAXE_OPENGL_FINAL_FX>();
    other->setHostParameters (&parameters);
    other->setSize (1000, 500);
    auto list = emptyList (30);
    place (list, 15, FFX_Element::playedShape, { 0.2f, 0.0f, 0.5f, 0.4f });
    other->set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    other->mouseDown (mouse (onShape, onShape, Modifier::rightButtonModifier));
    EXPECT_TRUE (anythingOpen());
    // The view goes while its menu is still open. The menu has to be there for choose(), and its
    // answer must not reach for the view.
    other.reset();
    choose (1);
}

TEST_F (Menus, ASteppedKnobListsItsValues)
{
    click (onRate, Modifier::rightButtonModifier);
    // Three texts spread over the knob stand for 0, 0.5 and 1, and item 2 is the middle one.
    choose (2);
    EXPECT_EQ (value (rate), 0.5f);
    EXPECT_EQ (window.edits, 1);
    view.set_Preference (19, false, false);
    click (onRate, Modifier::rightButtonModifier);
    EXPECT_FALSE (anythingOpen());
}

TEST_F (Menus, LocksAreSetAllAtOnce)
{
    struct Case
    {
        int item;
        bool (*locked) (int position);
    };
    view.setLockMode (PAXE_OPENGL_FINAL_FX::Lock::user);
    // Each item starts from the locks that the one before it left, so 12 has to clear what 11 set,
    // and 16 has to open groups as well as lock them. With 16, position 9 is in group 2 and
    // locked, position 10 in group 3 and open. Places from 40 on have no element and stay open.
    for (const auto& c : { Case{ 11, [] (int) { return true; } }, Case{ 12, [] (int) { return false; } },
                           Case{ 4, [] (int) { return true; } },
                           Case{ 16, [] (int i) { return i < 40 && (i % 7 == 2 || i % 7 >= 4); } } })
    {
        click (onShape, Modifier::rightButtonModifier);
        choose (c.item);
        const auto locks = _QOLT_get_all_lock_user();
        for (int i = 0; i < (int) locks.size(); ++i)
            EXPECT_EQ (locks[(size_t) i], c.locked (i)) << "item " << c.item << ", position " << i;
    }
}

TEST_F (Menus, ClearingTheMidiMapAsksFirst)
{
    view.setMidiMap (true, { { 1, 7, rate } });
    // Answer 0 comes first and sends nothing, answer 1 sends one message, so the number sent
    // equals the answer.
    for (const auto answer : { 0, 1 })
    {
        click (onRate, Modifier::leftButtonModifier | Modifier::altModifier);
        choose (answer);
        EXPECT_EQ ((int) sent (command::clearMidiMappings).size(), answer);
    }
}
