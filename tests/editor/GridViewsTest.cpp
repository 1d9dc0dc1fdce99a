/*
 * Tests the grid chooser and its panel against an edited node, without a real editor around them.
 * The fixture puts the node into a chosen level and hive, the tests send mouse events straight to
 * the chooser or to one of its children, and what was asked for is read from the node's posts.
 * Reading empties the posts, so a test sees just what came since the last look. The last tests
 * cover repainting under a moving pointer and the mapping between points and cells.
 */
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD.h"
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD_SCREEN.h"

#include "tests/editor/MouseEvents.h"

#include <gtest/gtest.h>

namespace
{
using namespace gridMessage;
namespace field = grid::field;
using Keys = juce::ModifierKeys;

/** A frame that does nothing. */
struct Frame final : ShapeEditorFrame
{
    void closeEditor() override {}
    void switchNode() override {}
    void openLibrary() override {}
    void closeLibrary() override {}
    void chooseTool (ShapeTool, bool) override {}
    void holdSnap (bool) override {}
    void runFunction (ShapeFunction) override {}
    void copy() override {}
    void paste() override {}
    void undo() override {}
    void redo() override {}
    void saveShape() override {}
    void saveMorph() override {}
    void shapeEdited() override {}
    void nodeEdited() override {}
    void openGrid (bool) override {}
    void recallGrid() override {}
    void refuseShape() override {}
    void showHelp (const juce::String&, const juce::String&) override {}
    Dialogs& boxes() override { return dialogs; }
    // Has to be declared before dialogs, which is built from it.
    juce::Component window;
    Dialogs dialogs{ window };
};

/** The chooser, on a node that the grid shapes. */
struct GridViews : testing::Test
{
    GridViews()
    {
        chooser.setSize (744, 462);
        show (0);
    }

    // Puts the node at a level with style, variation and morph all on the first cell of the hive.
    // With a last action the sound number stays and nodeOpened isn't called, so the chooser sees
    // the same grid going on; without one it gets a new number and starts over. The posts this
    // causes are thrown away at the end.
    void show (int level, int hive = 40, int lastAction = grid::action::none)
    {
        const auto goesOn = lastAction != grid::action::none; // with the same grid
        shapeMessage::NodeOpened opened{ .sound = goesOn ? sound : ++sound,
                                         .ownWhenGridIsDone = GridSession::Own::areReplaced };
        opened.node.SG_PROPS.ID_LV = 33;
        auto& eS = opened.node.SG_LFO_SHAPE.back().eS;
        eS[field::style] = eS[field::variation] = eS[field::morph] = hive * grid::cellsPerHive;
        eS[field::madeByGrid] = 1;
        eS[field::level] = level;
        eS[field::lastAction] = lastAction;
        node.take (opened);
        if (! goesOn)
            chooser.nodeOpened();
        chooser.nodeChanged();
        sent();
    }

    CommandList sent()
    {
        CommandList list;
        node.fill_all_posts (list);
        return list;
    }

    // Makes an event in the chooser's coordinates, with the press at the same point. Two clicks
    // make it the second press of a double click.
    juce::MouseEvent mouse (juce::Point<float> p, int keys, int clicks = 1)
    {
        const auto now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(),
                 p,
                 Keys (keys),
                 0,
                 0,
                 0,
                 0,
                 0,
                 &chooser,
                 &chooser,
                 now,
                 p,
                 now,
                 clicks,
                 false };
    }

    // Looks through the chooser's direct children by type and throws when there is none, so a test
    // fails there and not on a null pointer.
    HiveView& hive()
    {
        for (auto* child : chooser.getChildren())
            if (auto* found = dynamic_cast<HiveView*> (child))
                return *found;
        throw std::runtime_error ("the chooser has no hive");
    }

    // The layout works in the hive's own coordinates, so its position is added to get a point in
    // the chooser. This holds only while the view lays out its cells from the same bounds and
    // factor.
    juce::Point<float> placeOf (int cell)
    {
        return HiveLayout (hive().getLocalBounds().toFloat(), 1.0f).centre (cell) + hive().getPosition().toFloat();
    }

    int sound = 0;
    Frame frame;
    // Stands before the chooser and the panel because both are built from it, and so outlives
    // them, too.
    EditedNode node;
    PAXE_SG_EDITOR_MESHMOD_SCREEN chooser{ node, frame };
    PAXE_SG_EDITOR_MESHMOD panel{ node };
};
} // namespace

TEST_F (GridViews, WheelGoesToOtherHives)
{
    const struct
    {
        float delta;
        int keys, hives; // 0: no step
    } cases[] = { { 0.6f, 0, -1413 }, { -0.6f, Keys::shiftModifier, 1 }, { 0.4f, 0, 0 }, { -0.4f, 0, 0 } };

    // A turn of 0.6 makes one step and 0.4 makes none. Turning up lowers the hive, and with shift
    // the step is a single hive.
    for (const auto& c : cases)
    {
        juce::MouseWheelDetails details{};
        details.deltaY = c.delta;
        chooser.mouseWheelMove (mouse ({}, c.keys), details);
        auto posts = sent();
        ASSERT_EQ (posts.size(), c.hives != 0 ? 1u : 0u) << c.delta;
        if (c.hives != 0)
        {
            EXPECT_EQ (contentOf<HiveStep> (*posts[0])->hives, c.hives);
        }
    }
}

TEST_F (GridViews, TypedHivesAreTakenAsNumbers)
{
    // The answer is a distance from hive 40, where the fixture starts: 42 gives 2. The minus is
    // ignored, so -7 means hive 7, or -33. The long number doesn't fit an int and is cut to hive
    // 1997658, and text without digits counts as 0.
    EXPECT_EQ (panel.hivesTo ("42"), 2);
    EXPECT_EQ (panel.hivesTo ("-7"), -33);
    EXPECT_EQ (panel.hivesTo ("99999999999"), 1997618);
    EXPECT_EQ (panel.hivesTo ("x"), -40);
}

TEST_F (GridViews, ClicksDoWhatTheHelpSays)
{
    constexpr int left = Keys::leftButtonModifier, right = Keys::rightButtonModifier;
    const struct
    {
        int level, keys;
        std::vector<int> ids;
    } cases[] = {
        { 0, left, { PickCell::id } },
        { 0, right, { GridRate::id, HoverCell::id } },
        { 1, left, { AddGridShape::id } },
        { 1, right, { PickCell::id } },
        { 2, left, { AddGridShape::id } },
        { 2, right, { GridBack::id } },
        { 2, left | Keys::altModifier, { PickCell::id, GridMode::id } },
    };

    for (const auto& c : cases)
    {
        show (c.level);
        chooser.mouseDown (mouse (placeOf (500), c.keys));
        const auto posts = sent();
        std::vector<int> ids;
        for (const auto& post : posts)
            ids.push_back (post->id);
        // Compares order as well as content: with alt at level 2 the cell has to be picked before
        // the mode changes.
        EXPECT_EQ (ids, c.ids) << c.level << ", " << c.keys;

        if (auto* pick = contentOf<PickCell> (*posts[0]))
        {
            // Cells are numbered through all hives, so cell 500 of hive 40 comes after 40 full
            // hives.
            EXPECT_EQ (pick->cell, 40 * grid::cellsPerHive + 500);
        }

        // The second press of a double click is none.
        chooser.mouseDown (mouse (placeOf (500), c.keys, 2));
        EXPECT_TRUE (sent().empty());
    }
}

TEST_F (GridViews, TheButtonThatEndsItDoesWhatItSays)
{
    // JUCE finds no component at a point while the parent is invisible, so the chooser must be
    // shown before the button is looked up.
    chooser.setVisible (true);
    auto* done = chooser.getComponentAt (chooser.getWidth() - 20, 17);
    ASSERT_NE (done, &chooser);
    // Empties the posts first, so the answer belongs to this press alone, and gives nothing when
    // the press posted nothing.
    const auto press = [&] (int keys, int clicks = 1)
    {
        sent();
        done->mouseDown (mouseEventOn (*done, {}, {}, Keys::leftButtonModifier | keys, clicks));
        done->mouseUp (mouseEventOn (*done, {}, {}, Keys::leftButtonModifier | keys, clicks));
        const auto posts = sent();
        return posts.empty() ? std::optional<GridMode::To>() : contentOf<GridMode> (*posts[0])->to;
    };
    show (1);
    EXPECT_EQ (press (0), GridMode::To::done);
    EXPECT_EQ (press (Keys::altModifier), GridMode::To::cancelled) << "it changes its name with the key";
    EXPECT_EQ (press (0, 2), std::nullopt) << "the press before has opened the grid, or ended it";
    node.ownWhenGridIsDone = GridSession::Own::comeBack;
    EXPECT_EQ (press (0), GridMode::To::cancelled) << "a recalled choice was only heard";
    show (0);
    EXPECT_EQ (press (0), GridMode::To::cancelled);

    // The last number given, 3, comes back as level 2: the step that was recalled is still open to
    // be chosen.
    chooser.setRecallPoint ({ 300, 500, 700, 3 });
    chooser.MSH_Recall (true);
    EXPECT_EQ (contentOf<RecallCells> (*sent()[0])->cells.level, 2) << "a recalled choice isn't taken yet";
}

TEST_F (GridViews, WhatIsMarkedPlays)
{
    chooser.mouseMove (mouse (placeOf (500), 0));
    EXPECT_EQ (hive().pointedCell(), 500);
    // The same grid goes on with new cells, while the pointer hasn't moved. The mark must go until
    // the pointer moves again.
    show (1, 40, grid::action::pickedStyle);
    EXPECT_EQ (hive().pointedCell(), 0) << "nobody has listened to what came below the pointer";

    // A step to another hive is for the cell under the pointer.
    const auto settle = [this]
    {
        for (int i = 0; i < 20; ++i)
            hive().advance (0.1f);
    };
    settle();
    chooser.mouseMove (mouse (placeOf (500), 0));
    show (1, 41, grid::action::hiveUp);
    settle();
    EXPECT_TRUE (sent().empty()) << "cells aren't played faster";
    chooser.advance (0.1f);
    EXPECT_EQ (hive().pointedCell(), 500);
    const auto posts = sent();
    ASSERT_FALSE (posts.empty());
    // The pointer stayed on cell 500, but the hive below it is now 41, so the number has to follow
    // the new hive.
    EXPECT_EQ (contentOf<HoverCell> (*posts.back())->cell, 41 * grid::cellsPerHive + 500);
}

TEST_F (GridViews, WhatAMovingPointerDrawsAgainIsAllThatChanged)
{
    chooser.setLinks ({ 80.0f, 200.0f, 300.0f }, 440.0f);
    // Cell 0 stands for a pointer outside the chooser here, so the first and last moves check
    // entering and leaving.
    const auto point = [this] (int cell)
    {
        chooser.mouseMove (mouse (cell > 0 ? placeOf (cell) : juce::Point<float> (-1.0f, -1.0f), 0));
        hive().advance (0.02f); // the light moves on
    };
    const auto picture = [this] { return chooser.createComponentSnapshot (chooser.getLocalBounds()); };

    constexpr int row = grid::columns;
    constexpr float rounding = 0.02f; // where an edge is cut
    for (const auto level : { 0, 2 })
    {
        show (level);
        for (const auto& [from, to] : std::initializer_list<std::pair<int, int>>{
                 { 0, 12 * row + 20 }, // the light goes on
                 { 12 * row + 20, 12 * row + 21 },
                 { 12 * row + 21, 3 * row + 2 }, // another category, at the edge
                 { 3 * row + 2, 24 * row + 42 },
                 { 24 * row + 42, 0 } })
        {
            point (from);
            // With the buffer on, JUCE redraws only the areas reported as changed. The first
            // picture fills it, the move then reports its areas, and a pixel that was left out
            // keeps its old colour.
            hive().setBufferedToImage (true); // keeps all that nobody asks to draw again
            picture();
            point (to);
            const auto kept = picture();
            // The buffer must be off before the second picture, which would otherwise be compared
            // with itself.
            hive().setBufferedToImage (false);
            const auto fresh = picture();
            int stale = 0;
            for (int y = 0; y < fresh.getHeight(); ++y)
                for (int x = 0; x < fresh.getWidth(); ++x)
                    stale += std::abs (kept.getPixelAt (x, y).getBrightness() - fresh.getPixelAt (x, y).getBrightness())
                             > rounding;
            EXPECT_EQ (stale, 0) << "level " << level << ", from " << from << " to " << to;
        }
    }
}

TEST (HiveLayout, FindsEveryCellAtEverySize)
{
    for (const auto width : { 300.0f, 700.0f, 1931.0f })
    {
        // The layout starts at 10, 20, so the origin tested at the end lies outside it and must
        // give -1.
        const HiveLayout layout ({ 10.0f, 20.0f, width, 0.5f * width }, 1.0f);
        EXPECT_TRUE (juce::Rectangle<float> (10.0f, 20.0f, width, 0.5f * width).contains (layout.bounds()));
        // Points 0.4 of a radius to the right of and above a centre must still find the same cell,
        // so rounding can't shift a hit near the middle to a neighbour.
        for (int cell = 0; cell < grid::cellsPerHive; ++cell)
            for (const auto& beside : { juce::Point<float>(), { 0.4f, 0.0f }, { 0.0f, -0.4f } })
                EXPECT_EQ (layout.cellAt (layout.centre (cell) + layout.radius() * beside), cell);
        EXPECT_EQ (layout.cellAt ({ 0.0f, 0.0f }), -1);
    }
}
