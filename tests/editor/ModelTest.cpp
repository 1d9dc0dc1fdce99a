/*
 * Hands the view lists of elements and the updates that an engine sends for them, and checks what
 * it makes of both: which controls are active, whose value wins, how long texts stay and when it
 * asks for a list. A test builds its list, gives it away with set_FFX_List_And_Rebuilt_OPENGL and
 * from then on reaches the elements by position. Time moves only when a test calls advance() or
 * pass(), so the results don't depend on the speed of the machine.
 */
#include "tests/editor/ViewFixture.h"

namespace
{
struct Model : ViewFixture
{
    // Sends one value in all three value fields. A shape, if there is one, goes ahead of them.
    void update (int position, float v, const PAXE_SHAPE_Store* shape = nullptr)
    {
        if (shape != nullptr)
            view.setElementShape (position, *shape);
        view.set_FFX_UPDATE_OPENGL ({ position, 16, 16, 1, v, v, v });
    }
};
} // namespace

TEST_F (Model, TakesListsOfFewerThan256)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (255));
    EXPECT_EQ (view.getElements().size(), 255u);
    // A list that is too long is refused as a whole: the 255 elements from before stay.
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (256));
    EXPECT_EQ (view.getElements().size(), 255u);

    // Messages that were on their way to a longer list.
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (3));
    const juce::String text ("x");
    // One below the list, the first place past its end, both sides of the limit and one far out.
    // The calls have to ignore them, and setting a parameter also has to say that it failed.
    for (const auto position : { -1, 3, 255, 256, 100000 })
    {
        update (position, 1.0f);
        view.set_FFX_Label_Value (position, &text, true);
        view.setElementVisible (position, false);
        EXPECT_FALSE (view.Set_Parameter_from_GUI (position, PAXE_OPENGL_FINAL_FX::Change::click, 1.0f));
    }
}

TEST_F (Model, SwitchesHideAndShowOthers)
{
    auto list = emptyList (12);
    for (const auto i : { 0, 1, 2, 3 })
        place (list, i, FFX_Element::button, { 0, 0, 0.1f, 0.1f });
    // Switches 0 and 1 hide group 70, switches 2 and 3 show group 71, and switch 3 hides 71 as
    // well.
    list[0]->props.hides = list[1]->props.hides = { 70 };
    list[2]->props.shows = list[3]->props.shows = { 71 };
    list[3]->props.hides = { 71 };
    place (list, 8, FFX_Element::knob, {}).vpgPreset = 70;
    place (list, 9, FFX_Element::knob, {}).vpgPreset = 71;
    place (list, 10, FFX_Element::plaque1, {}).vpgPreset = 70;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));

    struct Case
    {
        const char* name;
        std::array<float, 4> switches;
        bool first, second;
    };
    // In the second case switch 0 would hide group 70, but switch 1 comes later and is off, so the
    // group stays. For showing, the order doesn't matter: switch 2 is enough although switch 3 is
    // off. In the last case switch 3 both hides and shows 71, and showing wins.
    for (const auto& c : { Case{ "all off", { 0, 0, 0, 0 }, true, false },
                           Case{ "the last one that hides decides", { 1, 0, 0, 0 }, true, false },
                           Case{ "hidden", { 0, 1, 0, 0 }, false, false },
                           Case{ "any that shows is enough", { 0, 0, 1, 0 }, true, true },
                           Case{ "showing beats hiding", { 0, 0, 0, 1 }, true, true } })
    {
        SCOPED_TRACE (c.name);
        for (int i = 0; i < 4; ++i)
            update (i, c.switches[(size_t) i]);
        EXPECT_EQ (view.isActive (8), c.first);
        EXPECT_EQ (view.isActive (9), c.second);
        EXPECT_TRUE (view.isActive (10)) << "plates are never hidden";
    }
}

TEST_F (Model, ModulesWakeTheirControls)
{
    constexpr int filter = 25, crush = 24, ladder = 30, cutoff = 3, resonance = 4, drive = 5, mix = 6, type = 29;
    constexpr int crushAmount = 20, numPresets = 40;
    // Puts the presets in reverse, for example 25 at position 15, so a view that took the position
    // for the preset would fail. Position 0 stays without one, hence the extra element in the
    // list.
    const auto positionOf = [] (int preset) { return numPresets - preset; }; // places in the list say nothing
    auto list = emptyList (numPresets + 1);
    for (int preset = 0; preset < numPresets; ++preset)
        list[(size_t) positionOf (preset)]->vpgPreset = preset;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    const auto isAwake = [&] (int preset) { return view.isActive (positionOf (preset)); };

    struct Case
    {
        int master;
        std::vector<int> controls;
    };
    // A master counts as on from exactly 0.5. The level 0 at the end checks the way back and
    // leaves both masters off, which the part about the second filter needs.
    for (const auto& c : { Case{ filter, { cutoff, resonance, drive, mix, type } }, Case{ crush, { crushAmount } } })
        for (const auto level : { 0.49f, 0.5f, 0.0f })
        {
            update (positionOf (c.master), level);
            for (const auto control : c.controls)
                EXPECT_EQ (isAwake (control), level >= 0.5f) << control;
        }

    // The second filter uses cutoff and resonance, but not the first one's drive.
    update (positionOf (ladder), 1.0f);
    EXPECT_TRUE (isAwake (cutoff) && isAwake (resonance));
    EXPECT_FALSE (isAwake (drive));
    // The first filter is off too, so nothing keeps the cutoff awake any longer.
    update (positionOf (ladder), 0.0f);
    EXPECT_FALSE (isAwake (cutoff));
}

TEST_F (Model, TheHandBeatsTheEngineWhileItHoldsAKnob)
{
    auto list = emptyList (30);
    place (list, 20, FFX_Element::knob, { 0.45f, 0.4f, 0.1f, 0.2f }).currentIn = 0.5f;
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    // The middle of the knob in a view of 1000 by 500.
    const juce::Point<float> at (500, 250);
    view.mouseDown (mouse (at, at, juce::ModifierKeys::leftButtonModifier));
    view.mouseDrag (mouse (at.translated (0, -50), at, juce::ModifierKeys::leftButtonModifier));
    const auto held = value (20);
    update (20, 0.1f);
    EXPECT_EQ (value (20), held);
    // Only the knob's own value is kept from the engine; the output that it displays goes on
    // following.
    EXPECT_EQ (view.getElements()[20]->followOut, 0.1f);
    view.mouseUp (mouse (at, at));
    update (20, 0.1f);
    EXPECT_EQ (value (20), 0.1f);

    // A turn by the wheel goes on for a while, in which a preset may load.
    view.set_Preference (preference::wheelTurnsKnobs, true, false);
    view.mouseWheelMove (mouse (at, at), { 0.0f, 0.2f, false, false, false });
    const auto turned = value (20);
    update (20, 0.1f);
    EXPECT_EQ (value (20), turned);
    view.advance (0.2f);
    // The wheel has two spans: after 0.2 the host still sees the parameter held, but the engine's
    // value is accepted again.
    EXPECT_TRUE (parameters.anyHeld());
    update (20, 0.3f);
    EXPECT_EQ (value (20), 0.3f);
}

TEST_F (Model, ValueTextsAreHeldForAMoment)
{
    auto list = emptyList (4);
    // The three differ in kind and in the first character of their text, and each treats a told
    // value in its own way.
    place (list, 0, FFX_Element::knob, { 0.4f, 0.4f, 0.1f, 0.2f }, "+A:");
    place (list, 1, FFX_Element::button, { 0.5f, 0.4f, 0.1f, 0.2f }, "+B:");
    place (list, 2, FFX_Element::knob, { 0.6f, 0.4f, 0.1f, 0.2f }, "*C:").toldValue = "another node's";
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));

    const juce::String text ("12 Hz");
    for (int i = 0; i < 3; ++i)
        view.set_FFX_Label_Value (i, &text, true);
    const auto& e = view.getElements();
    EXPECT_FALSE (e[0]->toldValue.has_value()) << "the view writes its own";
    EXPECT_EQ (e[0]->labelHold, 1.0f);
    EXPECT_EQ (e[1]->labelHold, 3.0f);
    EXPECT_EQ (e[2]->labelHold, 0.0f);
    EXPECT_EQ (e[2]->toldValue, "12 Hz");
    // This uses up the knob's hold of 1 but not the button's hold of 3.
    view.advance (0.33f);
    EXPECT_EQ (e[0]->labelHold, 0.0f);
    EXPECT_GT (e[1]->labelHold, 0.0f);
}

TEST_F (Model, AsksForItsListUntilItComes)
{
    // Nothing is asked before time passes. The 62 steps make 0.372 in all, enough for two
    // requests, so the view repeats itself and doesn't ask just once. After a list has come, the
    // same time brings none.
    EXPECT_TRUE (sent (command::requestElements).empty());
    for (int i = 0; i < 62; ++i)
        view.pass (0.006f);
    EXPECT_EQ (sent (command::requestElements).size(), 2u);
    view.set_FFX_List_And_Rebuilt_OPENGL (emptyList (3));
    posts.clear();
    for (int i = 0; i < 62; ++i)
        view.pass (0.006f);
    EXPECT_TRUE (sent (command::requestElements).empty());
}
