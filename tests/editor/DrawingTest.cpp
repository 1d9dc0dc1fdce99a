/*
 * Takes snapshots of the view and counts the pixels that changed between them. The fixture fills a
 * view of 1000 by 500 pixels with controls placed by fractions of its size, lets simulated time
 * pass until the fades are over, and takes pictures before and after a change. Several tests
 * demand a difference in one area and exact equality in another, so a picture has to repeat itself
 * to the last bit while nothing happens. The last test draws a shape without a view.
 */
#include "tests/editor/ViewFixture.h"

#include "bus/NamedMessage.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "editor/mainview/BackgroundPicture.h"

namespace
{
using View = PAXE_OPENGL_FINAL_FX;

struct Drawing : ViewFixture
{
    /** One control of each kind and style. */
    FFX_List everyKind()
    {
        auto list = emptyList (40);
        auto& played = place (list, 8, FFX_Element::playedShape, { 0.2f, 0.0f, 0.3f, 0.4f },
                              "VOLUME:VISUALDST1:OUTVISU1:MORPHMENUDST1:QUVEXARC0:");
        played.props.visual = played.props.response = played.props.zoomable = played.props.outputVisual = true;
        played.props.visualDst = 0;
        played.guiParams[controlSetting::barAlpha] = 0.8f;
        played.guiParams[controlSetting::barWidth] = 0.01f;
        played.shape->SP = 2.0f;
        played.trail = { 0.2f, 0.3f, 1.0f, 0.4f, 0.5f, 1.0f, 0, true };
        auto& follow = place (list, 9, FFX_Element::followShape, { 0.55f, 0.0f, 0.2f, 0.4f }, "PITCH;TWO:SHOWDBVISU:");
        follow.level = 35;
        follow.props.bipolar = true;
        follow.shape->ST = 0.3f;
        place (list, 10, FFX_Element::otherShape, { 0.8f, 0.0f, 0.1f, 0.2f }, "-");
        for (const auto& [position, steps] : { std::pair (20, 0.0f), std::pair (21, 0.25f), std::pair (22, 1.0f) })
            place (list, position, FFX_Element::knob, { 0.2f + 0.1f * (float) (position - 20), 0.5f, 0.08f, 0.2f },
                   "+K:MORPHMENUSRC1:")
                .guiParams[controlSetting::steps] = steps;
        place (list, 23, 19, { 0.5f, 0.5f, 0.08f, 0.2f }, "*L:");
        list[20]->props.visual = list[21]->props.visual = true;
        list[20]->props.visualRng = list[21]->props.visualOfs = 0;
        list[20]->currentOut = 0.5f;
        auto& scope = place (list, 24, FFX_Element::button, { 0.2f, 0.8f, 0.1f, 0.1f }, "SCOPE:INVISU1:");
        scope.props.invisible = true;
        scope.currentIn = 1.0f;
        scope.guiParams[controlSetting::flashes] = 1.0f;
        scope.guiParams[controlSetting::flashBox + 2] = scope.guiParams[controlSetting::flashBox + 3] =
            scope.guiParams[controlSetting::flashAlpha] = 0.5f;
        auto& grid = place (list, 25, FFX_Element::button, { 0.4f, 0.8f, 0.2f, 0.2f }, ":");
        // A value of 0.3 gives three columns and rows: the pointer test finds the first cell about
        // 66 of 200 pixels wide.
        grid.guiParams[controlSetting::columns] = grid.guiParams[controlSetting::rows] = 0.3f;
        grid.guiParams[controlSetting::cellText] = 0.6f;
        grid.unit = 25;
        // The groups run from 0 to 6 and start over: the shape at 8 and the knob at 22 share group
        // 1, while their neighbours fall into others, which gives the lock modes something to tell
        // apart.
        for (size_t i = 0; i < list.size(); ++i)
            list[i]->lockGroup = (int) i % 7;
        return list;
    }

    juce::Image picture() { return view.createComponentSnapshot (view.getLocalBounds()); }

    // An exact comparison: the smallest change of colour counts. Outside an image getPixelAt gives
    // a transparent colour, so parts of the area that stick out count as equal.
    static int differing (const juce::Image& a, const juce::Image& b, juce::Rectangle<int> area)
    {
        int count = 0;
        for (int y = area.getY(); y < area.getBottom(); ++y)
            for (int x = area.getX(); x < area.getRight(); ++x)
                count += a.getPixelAt (x, y) != b.getPixelAt (x, y);
        return count;
    }

    void settle()
    {
        for (int i = 0; i < 60; ++i)
            view.advance (0.1f);
    }
};
} // namespace

TEST_F (Drawing, OnlyWhatChangedLooksDifferent)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    settle();
    const auto before = picture();
    // Two pictures without a change between them must match, or the counts below would mean
    // nothing.
    EXPECT_EQ (differing (before, picture(), before.getBounds()), 0);

    struct Case
    {
        const char* name;
        int position;
        juce::Rectangle<int> area; // of the control
    };
    // The areas are the fractions from everyKind times 1000 and 500: the knob at 0.2, 0.5 with the
    // size 0.08, 0.2 covers 200, 250, 80, 100.
    for (const auto& c : { Case{ "knob", 20, { 200, 250, 80, 100 } }, Case{ "grid", 25, { 400, 400, 200, 100 } },
                           Case{ "switch", 24, { 200, 400, 100, 50 } } })
    {
        SCOPED_TRACE (c.name);
        // Taken anew for each case, as the changes of the cases before stay in the view. No time
        // passes until the second picture, so only the update can differ.
        const auto old = picture();
        view.set_FFX_UPDATE_OPENGL ({ c.position, 16, 16, 1, 0.3f, 0.5f, 0.3f });
        const auto now = picture();
        EXPECT_GT (differing (old, now, c.area), 0);
        // All changed pixels minus those in the control and 4 pixels around it; the rest would
        // belong to controls that weren't updated.
        const auto elsewhere = differing (old, now, old.getBounds()) - differing (old, now, c.area.expanded (4));
        EXPECT_EQ (elsewhere, 0);
    }
}

TEST_F (Drawing, NothingButTheArcMovesAtTheLeft)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    const auto before = picture();
    view.setLockMode (View::Lock::group1);
    settle();
    EXPECT_GT (differing (before, picture(), { 172, 0, 828, 500 }), 0);
    // The strip covers columns 0 to 170. Six simulated seconds have passed as well, so nothing
    // there may move by itself either.
    EXPECT_EQ (differing (before, picture(), { 0, 0, 171, 500 }), 0);
}

TEST_F (Drawing, WhatIsLitIsHeard)
{
    constexpr int amount = 20, toggle = 21, grid = 24;
    const juce::Point<int> onSwitch (305, 255), otherSwitch (505, 255), onOff (310, 415), onNextCell (410, 415);
    auto list = emptyList (40);
    // The number 9 ties this knob to the switch and the shape that have 9 among their amounts.
    // Until it is turned up they stay dim, even though the switch is on.
    place (list, amount, FFX_Element::knob, { 0.3f, 0.2f, 0.1f, 0.2f }).vpgPreset = 9;
    auto& e = place (list, toggle, FFX_Element::button, { 0.3f, 0.5f, 0.1f, 0.1f }, "DIRT:");
    e.props.amounts = { 9, 10 };
    // The height of the switch's mark at the left, which is why wayOfTheSound reaches from 240 to
    // 260.
    e.props.wayPlace = 250;
    e.currentIn = 1.0f;
    place (list, 22, FFX_Element::button, { 0.5f, 0.5f, 0.1f, 0.1f }).currentIn = 1.0f;
    place (list, 23, FFX_Element::playedShape, { 0.6f, 0.0f, 0.3f, 0.4f }).props.amounts = { 9 };
    auto& cells = place (list, grid, FFX_Element::button, { 0.3f, 0.7f, 0.2f, 0.2f }, ":");
    cells.guiParams[controlSetting::columns] = cells.guiParams[controlSetting::rows] = 0.12f; // two by two
    cells.unit = 17;                                                                          // 0 is "Off"
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    settle();

    const juce::Rectangle<int> wayOfTheSound (0, 240, 66, 20);
    const auto unheard = picture();
    // Reads 10 pixels below the given point: onSwitch, at 305, 255, is judged by the pixel at 305,
    // 265.
    const auto light = [&] (const juce::Image& image, juce::Point<int> at)
    { return image.getPixelAt (at.x, at.y + 10).getBrightness(); };
    EXPECT_LT (light (unheard, onSwitch), 0.5f * light (unheard, otherSwitch));
    constexpr juce::Point<int> onShape (800, 150);

    view.set_FFX_UPDATE_OPENGL ({ amount, 16, 16, 1, 0.1f, 0.1f, 0.1f });
    settle();
    const auto heard = picture();
    EXPECT_NEAR (light (heard, onSwitch), light (heard, otherSwitch), 0.01f);
    EXPECT_LT (light (unheard, onShape), 0.7f * light (heard, onShape));
    EXPECT_LT (light (heard, onOff), 0.2f) << "an outline will do";
    view.set_FFX_UPDATE_OPENGL ({ grid, 16, 16, 1, 0.34f, 0.34f, 0.34f });
    // No settling before this picture, so the cell must light up at once.
    EXPECT_GT (light (picture(), onNextCell), 0.5f);
    EXPECT_GT (differing (unheard, heard, wayOfTheSound), 20);
}

TEST_F (Drawing, ThePointerLightsUpWhatAPressWouldChoose)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    settle();
    const auto before = picture();
    // The view is never put back between the moves; an unchanged first cell with the pointer on
    // the toggle shows that its light went out again.
    const auto change = [&] (juce::Point<float> at, juce::Rectangle<int> area)
    {
        view.mouseMove (mouse (at, at));
        return differing (before, picture(), area);
    };
    // A cell is 200 / 3 = 66.7 pixels wide, so the border after the first lies at 466.7; the areas
    // stop at 465 and start at 468 to leave it out.
    const juce::Rectangle<int> firstCell (401, 401, 65, 31), otherCells (468, 400, 132, 100), toggle (201, 401, 98, 48);
    EXPECT_GT (change ({ 430, 415 }, firstCell), 500);
    EXPECT_EQ (change ({ 430, 415 }, otherCells), 0);
    EXPECT_GT (change ({ 250, 425 }, toggle), 500);
    EXPECT_EQ (change ({ 250, 425 }, firstCell), 0);

    constexpr juce::Point<float> onShape (600, 50);
    view.mouseMove (mouse (onShape, onShape));
    EXPECT_TRUE (view.getMouseCursor() == juce::MouseCursor::PointingHandCursor);
}

TEST_F (Drawing, OnlyStepsThatThereAreHaveAnArrowBesideTheirKnob)
{
    auto list = emptyList (40);
    place (list, 20, FFX_Element::knob, { 0.45f, 0.4f, 0.1f, 0.2f }, "+RATE:").props.rate = true; // stands at its start
    view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list));
    settle();
    const auto before = picture();
    // The knob covers x from 450 to 550, so both places lie 8 pixels inside an edge. At its start
    // there is no step down, hence nothing to show on the left.
    for (const auto& [x, hasArrow] : { std::pair (458.0f, false), { 542.0f, true } })
    {
        view.mouseMove (mouse ({ x, 250 }, { x, 250 }));
        settle();
        EXPECT_EQ (differing (before, picture(), before.getBounds()) > 0, hasArrow) << x;
    }
}

TEST_F (Drawing, TheBackgroundIsEachViewsOwn)
{
    // At its own size, nothing is scaled.
    const auto first = backgroundPicture (2000);
    // A juce::Image shares its pixels with its plain copies, so it takes createCopy to keep the
    // old state. The red would show up in the second call if both got the same picture.
    const auto untouched = first.createCopy();
    juce::Graphics (first).fillAll (juce::Colours::red);
    EXPECT_EQ (differing (backgroundPicture (2000), untouched, { 300, 0, 100, 100 }), 0);
}

TEST_F (Drawing, EveryModeDrawsAndFadesOutAgain)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    view.setHostProcessing (true);
    view.setScale (0b101010101010);
    settle();

    struct Mode
    {
        const char* name;
        std::function<void (View&)> on, off;
    };
    const std::vector<Mode> modes{
        { "lock", [] (View& v) { v.setLockMode (View::Lock::group2); },
          [] (View& v) { v.setLockMode (View::Lock::none); } },
        { "user lock", [] (View& v) { v.setLockMode (View::Lock::user); },
          [] (View& v) { v.setLockMode (View::Lock::none); } },
        { "MIDI learn",
          [] (View& v) {
              v.setMidiMap (true, { { 1, 7, 20 }, { 2, 130, 24 }, { 3, 131, 25 } });
          },
          [] (View& v) { v.endMidiLearn(); } },
        { "help", [] (View& v) { v.setHelpTopic (11); }, [] (View& v) { v.setHelpTopic (-1); } },
        { "about", [] (View& v) { v.toggleAbout(); }, [] (View& v) { v.toggleAbout(); } },
        { "update", [] (View& v) { v.setDropHint (123, {}, {}); }, [] (View& v) { v.setDropHint (-1, {}, {}); } },
        { "pack", [] (View& v) { v.setDropHint (-1, "Pack", {}); }, [] (View& v) { v.setDropHint (-1, {}, {}); } },
        { "preset", [] (View& v) { v.setDropHint (-1, {}, "Preset"); }, [] (View& v) { v.setDropHint (-1, {}, {}); } },
        { "black", [] (View& v) { v.setBlackout (0.5f); }, [] (View& v) { v.setBlackout (0.0f); } },
        { "contrast", [] (View& v) { v.set_Preference (18, true, false); },
          [] (View& v) { v.set_Preference (18, false, false); } },
        { "half glow", [] (View& v) { v.set_Preference (14, true, false); },
          [] (View& v) { v.set_Preference (14, false, false); } },
    };
    const auto rest = picture();
    for (const auto& mode : modes)
    {
        SCOPED_TRACE (mode.name);
        mode.on (view);
        // A picture in the middle of the fade is drawn only to see that it can be; its pixels
        // aren't judged.
        view.advance (0.05f);
        (void) picture();
        settle();
        EXPECT_GT (differing (rest, picture(), rest.getBounds()), 0);
        mode.off (view);
        settle();
        // All modes share one view, so each has to leave without a trace, or the next would start
        // from another picture than rest.
        EXPECT_EQ (differing (rest, picture(), rest.getBounds()), 0);
    }
}

TEST_F (Drawing, TheScopeDrawsOnlyWhatFitsTheShape)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    view.setHostProcessing (true);
    settle();
    ASSERT_FALSE (sent (command::configureVisualiser).empty());
    // The shape at position 8 covers 0.2, 0, 0.3, 0.4 of the view, which is 200, 0, 300, 200 in
    // pixels.
    const auto area = contentOf<ScopePlaced> (*sent (command::configureVisualiser).back())->area;
    EXPECT_EQ (area, (ScopeArea{ 8, 200, 0, 300, 200 }));

    const auto quiet = picture();
    VISUALIZER_for_WTS_Structure record;
    record.area.element_index = 8;
    record.area.x = 200;
    // One pixel wider than the shape, as if recorded for another size: such a record must be
    // ignored, while the same one with 300 is drawn.
    record.area.width = 301;
    record.area.height = 200;
    record.points.assign (20, { 0.5f, 0.5f });
    view.set_FFX_UPDATE_VISUALIZER_OPENGL (record);
    EXPECT_EQ (differing (quiet, picture(), quiet.getBounds()), 0);

    record.area.width = 300;
    view.set_FFX_UPDATE_VISUALIZER_OPENGL (record);
    EXPECT_GT (differing (quiet, picture(), { 200, 0, 300, 200 }), 0);
}

TEST_F (Drawing, AnySizeIsDrawn)
{
    view.set_FFX_List_And_Rebuilt_OPENGL (everyKind());
    // The extremes are what counts: a width of 1 or a height of 12 leaves the controls hardly any
    // room, and drawing has to cope.
    for (const auto size :
         { juce::Point (1, 1), juce::Point (40, 300), juce::Point (3000, 12), juce::Point (2000, 625) })
    {
        view.setSize (size.x, size.y);
        view.advance (0.1f);
        EXPECT_EQ (picture().getWidth(), size.x);
    }
}

/** A shape of many segments is drawn in a quicker way than one of few. */
TEST (ShapeDrawing, LooksTheSameInManyPiecesAsInFew)
{
    const std::vector<juce::Point<float>> turns{ { 0.0f, 0.2f },  { 0.1f, 0.9f },  { 0.1f, 0.4f },  { 0.4f, 0.4f },
                                                 { 0.41f, 0.8f }, { 0.42f, 0.3f }, { 0.9f, 0.95f }, { 1.0f, 0.0f } };
    const auto picture = [&] (int pieces)
    {
        PAXE_SHAPE_Store shape;
        for (size_t i = 1; i < turns.size(); ++i)
            for (int piece = 0; piece < pieces; ++piece)
            {
                // Cuts the edge evenly, so both shapes have the same outline and differ only in
                // the number of their segments.
                const auto at = [&] (int p)
                { return turns[i - 1] + (turns[i] - turns[i - 1]) * ((float) p / (float) pieces); };
                shape.push_segment (segmentBetween (at (piece), at (piece + 1)));
            }
        juce::Image image (juce::Image::RGB, 400, 200, true);
        juce::Graphics g (image);
        g.reduceClipRegion (10, 10, 380, 180); // the glow has other ends
        drawShape (g, shape, { { 10.0f, 10.0f, 380.0f, 180.0f } },
                   { juce::Colours::white, juce::Colours::red.withAlpha (0.4f), juce::Colours::blue.withAlpha (0.1f),
                     juce::Colours::green.withAlpha (0.2f) },
                   3.0f);
        return image;
    };
    // Seven edges in 1 + manySegments / 7 pieces always make more than manySegments; were it 100,
    // there would be 7 * 15 = 105.
    const auto few = picture (1), many = picture (1 + (int) manySegments / 7);
    constexpr int visible = 50; // of 255; an edge may lie an eighth of a pixel aside
    int differing = 0;
    for (int y = 0; y < few.getHeight(); ++y)
        for (int x = 0; x < few.getWidth(); ++x)
        {
            const auto a = few.getPixelAt (x, y), b = many.getPixelAt (x, y);
            differing += std::abs (a.getRed() - b.getRed()) > visible
                         || std::abs (a.getGreen() - b.getGreen()) > visible
                         || std::abs (a.getBlue() - b.getBlue()) > visible;
        }
    EXPECT_EQ (differing, 0);
}
