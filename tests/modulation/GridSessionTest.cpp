/*
 * Plays the window and the composer to a GridSession. Previews and picks note cells on the last
 * shape, takeOrder hands out what is to be composed, install puts the curve into the list, and
 * resultOf tells which shapes remain for a given ending. The fixture starts from three flat shapes
 * and keeps a copy of them to compare with. The tests after it check common points, notes read
 * from XML and the files in which choices are counted.
 */
#include "modulation/GridSession.h"
#include "modulation/GridRecorder.h"
#include "modulation/ShapeList.h"
#include "tests/modulation/ShapeTestHelpers.h"

namespace
{
using Ending = GridSession::Ending;
using Shapes = GridSession::Shapes;
namespace field = grid::field;

// Flat lines differ by their height alone, so a shape that was swapped or replaced is noticed at
// once.
PAXE_SHAPE_Store level (float y) { return PAXE_SHAPE_Store (lineThrough ({ { 0, y }, { 1, y } })); }

/** A node with three shapes of its own, whose MORPH stands at the first. */
struct GridAtWork : testing::Test
{
    GridAtWork() { open (false); }

    // Can be called again after close() to start from fresh shapes. The copy in own is made before
    // the session gets the list, because the session writes into that list from then on.
    void open (bool keepsOwn)
    {
        shapes = { level (0.1f), level (0.2f), level (0.3f) };
        own = shapes;
        session.open (shapes, { .heard = shapes[0], .keepsOwn = keepsOwn });
        compose();
    }

    /** The composer does what was asked for. */
    void compose()
    {
        // Runs until no order is left. The order's number has to reach the composer together with
        // the request, as a morph's curve depends on both.
        while (const auto order = session.takeOrder())
            session.install (shapes, *order, *composeGridShape (order->request, order->number));
    }

    // The cell noted for a level is cut down to the first cell of its hive, so hive (1) + 500 is a
    // cell in the hive where the variation now stands. The list must not be empty.
    int hive (int onLevel) const { return grid::hiveBase (shapes.back().eS[(size_t) onLevel]); }

    // Leaves out the notes in eS, which may differ without any change to the curve. Passing both
    // ends of both lists makes lists of unequal length differ.
    static bool areSame (const Shapes& a, const Shapes& b)
    {
        return std::equal (a.begin(), a.end(), b.begin(), b.end(),
                           [] (auto& x, auto& y) { return x.segments == y.segments && x.ST == y.ST && x.SP == y.SP; });
    }

    // The fixed number 1 is good enough for styles and variations, whose curves don't depend on
    // it. A morph needs the number of its order.
    PAXE_SHAPE_Store curveOf (GridRequest request) const { return *composeGridShape (request, 1); }

    GridSession session;
    Shapes shapes, own;
};
} // namespace

TEST_F (GridAtWork, KeepsExactlyWhatWasClicked)
{
    // The first pass composes after each look. The quick one leaves the orders waiting, so that
    // clicks overtake their curves. Both have to end with the same shapes.
    for (const bool isQuick : { false, true })
    {
        if (isQuick)
        {
            session.close();
            open (false);
        }

        const auto look = [&] (int onLevel, int cell)
        {
            session.preview (shapes, onLevel, cell, true);
            if (! isQuick)
                compose();
        };

        const int style = hive (0) + 300, variation = hive (1) + 500, other = hive (1) + 700;
        // The pointer passes a neighbour first. If the session kept that earlier look, the result
        // would hold style + 1 instead of the clicked cell.
        look (0, style + 1);
        look (0, style);
        session.pick (shapes, style, true);
        look (1, variation);
        EXPECT_TRUE (session.add (shapes, 1, variation));
        // This variation is heard but never clicked, so it must not show up as a third shape
        // below.
        look (1, other);

        auto found = session.resultOf (Ending::done, shapes);
        ASSERT_EQ (found.shapes.size(), 2u);

        // Nothing was composed yet: whoever stores the shapes now has to complete them.
        completeGridShapes (found.shapes);
        // The expected curves come from the cells alone, which shows that neither the order of
        // looks nor the waiting left a trace.
        EXPECT_EQ (found.shapes[0].segments, curveOf ({ style }).segments) << isQuick;
        EXPECT_EQ (found.shapes[1].segments, curveOf ({ style, variation, 0, 1 }).segments) << isQuick;

        // The mark serves only while the session is at work; shapes that are handed out must not
        // carry it.
        for (const auto& shape : found.shapes)
            EXPECT_EQ (shape.eS[field::madeByGrid], 0);
    }
}

TEST_F (GridAtWork, GoesOnWithWhatWasHeard)
{
    for (const int row : { 1, 4, 7, 10, 13, 16, 19, 22 }) // one style of each category
    {
        session.close();
        open (false);

        for (const int onLevel : { 0, 1, 2 })
        {
            const int cell = hive (onLevel) + row * grid::columns + 5;
            session.preview (shapes, onLevel, cell, true);
            compose();
            // Taken after composing and before the click, so this is the curve that the next level
            // has to begin with.
            const auto heard = shapes.back().segments;

            session.pick (shapes, cell, false);
            if (onLevel < 2)
                session.preview (shapes, onLevel, cell + 1, true); // passed before the window knew of the click
            compose();
            EXPECT_EQ (shapes.back().segments, heard) << row << ", level " << onLevel;
        }
    }
}

TEST_F (GridAtWork, GivesTheShapesBackFromEveryLevel)
{
    for (const bool keepsOwn : { false, true })
        for (int level = 0; level <= 3; ++level)
        {
            session.close();
            open (keepsOwn);

            // Level 0 picks nothing, while level 3 picks a style, a variation and a morph. Adding
            // i keeps the three cells apart.
            for (int i = 0; i < level; ++i)
                session.pick (shapes, hive (i) + 40 + i, i == 0);
            compose();

            const auto cancelled = session.resultOf (Ending::cancelled, shapes);
            EXPECT_TRUE (areSame (cancelled.shapes, own));

            // Whoever just leaves loses neither what was there nor what was found.
            const auto left = session.resultOf (Ending::left, shapes);
            // Level 1 finds one shape and level 2 finds two. Level 3 finds two as well, because
            // the morph adds none of its own.
            const size_t found = std::min ((size_t) level, size_t{ 2 }); // the pattern or the morph heard last, too
            EXPECT_EQ (left.isOwn, level == 0);
            // The node's own shapes come back if nothing was picked. Otherwise keepsOwn decides
            // whether the new ones join them or take their place.
            EXPECT_EQ (session.ownWhenDone (shapes), level == 0 ? GridSession::Own::comeBack
                                                     : keepsOwn ? GridSession::Own::getCompany
                                                                : GridSession::Own::areReplaced);
            // At level 2 this makes 2 + 3 = 5 shapes if the node keeps its own, and 2 if not. At
            // level 0 it is 0 + 3 either way.
            EXPECT_EQ (left.shapes.size(), found + (keepsOwn || level == 0 ? own.size() : 0));
        }
}

TEST_F (GridAtWork, KeepsThePatternWhoseMorphsWereOnlyHeard)
{
    const int pattern = hive (1) + 500;
    session.pick (shapes, hive (0) + 300, true);
    session.pick (shapes, pattern, false);
    compose();
    const auto heard = shapes.back().segments;
    // A failed ASSERT leaves only this lambda, so the test still goes on to the later checks.
    const auto expectKept = [&]
    {
        auto found = session.resultOf (Ending::done, shapes).shapes;
        completeGridShapes (found);
        ASSERT_EQ (found.size(), 2u);
        EXPECT_EQ (found.back().segments, heard);
    };

    session.preview (shapes, 2, hive (2) + 40, true);
    compose();
    expectKept();
    session.goBack (shapes);
    expectKept();
    // The pattern is now in the list and is also the one being heard. It must count once, so the
    // result stays at two shapes and doesn't grow to three.
    session.add (shapes, 1, pattern); // a shape of its own now
    session.pick (shapes, pattern, false);
    expectKept();
}

TEST_F (GridAtWork, EndsWithTheShapeThatTookTheLastPlace)
{
    session.pick (shapes, hive (0) + 5, true);
    int added = 0;

    // Adds until the session refuses. The limit of 20 makes the test fail instead of running on if
    // that never happens.
    while (session.add (shapes, 1, hive (1) + 100 + added))
        ASSERT_LT (++added, 20);

    const auto full = session.resultOf (Ending::done, shapes).shapes;
    ASSERT_EQ (full.size(), SG::maxShapes);
    // The refused cell is the one that ends up last. If five adds succeed, with 100 to 104, the
    // sixth returns false and the last shape still has to carry 105.
    EXPECT_EQ (grid::indexOf (full.back().eS[field::variation]), 100 + added);
}

TEST_F (GridAtWork, GoesBackLevelByLevel)
{
    const int style = hive (0) + 7, variation = hive (1) + 8, morph = hive (2) + 9;
    session.pick (shapes, style, false);
    session.pick (shapes, variation, false);
    session.pick (shapes, morph, false);
    EXPECT_EQ (shapes.back().eS[field::level], 3);
    session.pick (shapes, morph, false); // once more: back
    EXPECT_EQ (shapes.back().eS[field::level], 2);
    EXPECT_EQ (shapes.back().eS[field::morph], morph);
    session.goBack (shapes);
    // Leaving the morphs puts their cell back to the first of its hive, whereas the second click
    // above kept it.
    EXPECT_EQ (grid::indexOf (shapes.back().eS[field::morph]), 0);
    session.goBack (shapes);
    // There are more steps back than levels left. The level has to stop at 0, and the style that
    // was picked stays noted.
    session.goBack (shapes);
    EXPECT_EQ (shapes.back().eS[field::level], 0);
    EXPECT_EQ (shapes.back().eS[field::style], style);
}

TEST_F (GridAtWork, PlaysTheSameMorphWheneverOneComesBackToIt)
{
    const GridRequest cells{ hive (0) + 300, hive (1) + 500, hive (2) + 40, 2 };
    session.setCells (shapes, cells);
    compose();
    const auto listen = [this] (int cell)
    {
        session.preview (shapes, 2, cell, true);
        compose();
        return shapes.back().segments;
    };

    for (int i = 0; i < 10; ++i)
    {
        const auto heard = listen (cells.morph + i);
        // Going to another morph in between makes the session compose again, so the next line
        // can't pass just because the old curve was left standing.
        EXPECT_NE (listen (cells.morph + 500), heard);
        EXPECT_EQ (listen (cells.morph + i), heard) << i;
    }

    const auto heard = listen (cells.morph);
    session.close();
    open (false);
    // A new session has given out other orders before this one. The same curve shows that the
    // morph follows from the cells and not from the count of orders.
    session.setCells (shapes, cells); // recalled
    compose();
    EXPECT_EQ (shapes.back().segments, heard);
}

TEST_F (GridAtWork, DropsCurvesOfAnEarlierNode)
{
    session.preview (shapes, 0, hive (0) + 9, true);
    // The order is taken but not yet installed, as when the composer is still busy while the user
    // moves to another node.
    const auto late = session.takeOrder();
    ASSERT_TRUE (late);
    session.close();
    open (false);
    const auto before = shapes;
    EXPECT_FALSE (session.install (shapes, *late, level (0.5f)));
    EXPECT_TRUE (areSame (shapes, before));
}

TEST_F (GridAtWork, IsHeardWhateverMorphSays)
{
    session.pick (shapes, hive (0) + 3, true);
    compose();
    SG node;
    node.SG_LFO_SHAPE = shapes;
    // MORPH at 0 calls for the first shape, but the one being worked on is the last. It has to be
    // heard all the same.
    node.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::morph] = 0.0f;
    node.Update_Morph();
    EXPECT_EQ (node.Update_SG_LFO_SHAPE_MORPHED().segments, shapes.back().segments);
    EXPECT_EQ (shapeList::selected (node), 1);
}

TEST (GridShapes, KeepTheirCourseWhenTheyGetCommonPoints)
{
    const auto& table = fast_Bezier::shared();
    for (int cell = 1; cell < 60; ++cell)
        for (const auto allPoints : { false, true })
        {
            // For cell 10 the three shapes come from the cells 10, 70 and 990, so their points
            // rarely coincide and new ones have to be put in.
            const Shapes before{ *composeGridShape ({ cell }, 1), *composeGridShape ({ 7 * cell }, 1),
                                 *composeGridShape ({ 1000 - cell }, 1) };
            auto shapes = before;
            shapeList::MSH_CHOP_OPTIMIZE (shapes, allPoints, false);
            for (size_t i = 0; i < shapes.size(); ++i)
                for (const auto& s : before[i].segments)
                    for (float part = 0.02f; part < 0.99f && s.X2 - s.X1 > 0.01f; part += 0.01f)
                    {
                        const auto x = s.X1 + part * (s.X2 - s.X1);
                        constexpr float hair = 0.0001f; // by which a flank may shift
                        const auto was = [&] (float at) { return before[i].get_value_at_X_Position (at, table); };
                        // On a steep flank a tiny shift in x changes the height a lot. The new
                        // height is therefore held against the range found within a hair on both
                        // sides. The braces matter: with a list, minmax returns values and not
                        // references to temporaries.
                        const auto [lowest, highest] = std::minmax ({ was (x - hair), was (x), was (x + hair) });
                        const auto is = shapes[i].get_value_at_X_Position (x, table);
                        // The clamp gives the nearest height within the range, so the difference
                        // is how far the curve lies outside it. With a range from 0.2 to 0.3, a
                        // height of 0.305 is off by 0.005 and passes.
                        ASSERT_NEAR (is, std::clamp (is, lowest, highest), 0.0115f)
                            << "cell " << cell << ", shape " << i << " at " << x;
                    }
        }

    // More points than a shape may have: all stays as it is.
    juce::Random random (1);
    Shapes rich (3);
    // Each shape gets 300 points at random places, one in each 300th of the cycle. Hardly any are
    // shared, so together they come to about 900. The fixed seed keeps the test the same in each
    // run.
    for (auto& shape : rich)
        for (int i = 0; i < 300; ++i)
            shape.push_segment (segmentBetween ({ shape.segments.empty() ? 0.0f : shape.segments.back().X2, 0.0f },
                                                { ((float) i + random.nextFloat()) / 300.0f, 1.0f }));
    auto shapes = rich;
    shapeList::MSH_CHOP_OPTIMIZE (shapes, true, false);
    EXPECT_EQ (shapes, rich);
}

TEST (GridNotes, AreHeldWithinTheirRangeWhenRead)
{
    auto shape = PAXE_SHAPE_Store::ramp();
    shape.eS[field::style] = 5;
    // Notes beyond their range come back at its limit: 1000000 repeats as 2, and the level
    // -1000000 as -1. The style 5 is within range and stays.
    shape.eS[field::repeats] = 1000000;
    shape.eS[field::level] = -1000000;
    shape.eS[field::madeByGrid] = 1;
    juce::XmlElement parent ("P");
    SG::fill_XML_LFO_SHAPE (parent, shape, "S");
    const auto read = SG::load_XML_LFO_SHAPE (parent.getFirstChildElement());
    ASSERT_TRUE (read);
    EXPECT_EQ (read->eS[field::style], 5);
    EXPECT_EQ (read->eS[field::repeats], 2);
    EXPECT_EQ (read->eS[field::level], -1);
    EXPECT_EQ (read->eS[field::madeByGrid], 0);
}

//======================================================================================================================

TEST (GridRecorder, WritesChoicesIntoFilesOfFiveHundred)
{
    const juce::TemporaryFile place;
    const auto folder = place.getFile();
    folder.createDirectory();

    PAXE_SHAPE_Store shape;
    shape.eS[field::style] = 7;
    shape.eS[field::variation] = 1076;
    shape.eS[field::level] = 2;
    shape.eS[field::tempo] = 120;
    shape.eS[field::rateClass] = 8;
    const GridChoice choice (shape, 2150);
    EXPECT_EQ ("0" + choice.text(), "0th0h_rw_IQ");

    const auto file = [&] (int i) { return MESHMOD_TD_GET_PATH_AT_INDEX (folder, i); };
    // 498 entries with a comma and one without make 499. The first choice fills the file to 500,
    // and the second has to open the next file.
    const auto others = juce::String::repeatedString ("0other,", 498);
    file (0).replaceWithText (others + "0other");
    for (int i = 0; i < 2; ++i)
        MSH_Add_DEEP_LEARN (folder, choice);
    EXPECT_EQ (file (0).getFileName(), "0 TRAINING 00001.txt");
    EXPECT_EQ (file (0).loadFileAsString(), others + "0other,0th0h_rw_IQ");
    EXPECT_EQ (file (1).loadFileAsString(), "0th0h_rw_IQ");

    // A choice that somebody counted goes on being counted, where it stands.
    file (0).replaceWithText ("2th0h_rw_IQ,0xx");
    // The digit in front is the count. It goes from 2 to 3 and then starts again at 1, while the
    // entry beside it keeps its 0.
    for (const auto* expected : { "3th0h_rw_IQ,0xx", "1th0h_rw_IQ,0xx" })
    {
        MSH_Add_DEEP_LEARN (folder, choice);
        EXPECT_EQ (file (0).loadFileAsString(), expected);
    }
    folder.deleteRecursively();
}
