/*
 * Checks how cell numbers become curves: the record drawn for a cell, the shape composed from a
 * request, and the steps from hive to hive. Curves are compared as 128 sampled heights, so two
 * shapes count as equal when they agree at those points, however their segments are cut. The
 * number passed to composeGridShape beside the request must leave styles and variations alone and
 * may change morphs only.
 */
#include "modulation/GridComposer.h"
#include "tests/modulation/ShapeTestHelpers.h"

#include <set>

namespace
{
struct CellCase
{
    int cell;
    std::vector<int> parameters; // the first ones
    const char* steps;
};

// The steps are written with one digit each, so the length of the text is also the expected step
// count: 8, 8, 24 and 6. The last case stands for a negative cell, which must give a record too.
const std::vector<CellCase> cellCases{
    { 0, { 3, 1, 29, 136, 78, 131, 207, 22, 147, 109, 19, 208, 63, 30, 228, 200, 25, 64, 5, 96, 173 }, "10000000" },
    { 129, { 3, 2, 28, 255, 61, 109, 201, 64, 105, 82 }, "10001000" },
    { 1074, { 21, 19, 26, 7, 0 }, "101111011110111101111011" },
    { -1, { 1, 2, 60, 33, 0 }, "100100" },
};

/** The curve as heights at equal distances. */
std::vector<float> heights (const PAXE_SHAPE_Store& shape)
{
    constexpr int count = 128;
    // One cursor serves the whole walk. The samples only move to the right, from 0.5 / 128 to
    // 127.5 / 128, and so miss the ends at 0 and 1.
    PAXE_SHAPE_Store::Cursor cursor;
    std::vector<float> result;

    for (int i = 0; i < count; ++i)
        result.push_back (shape.get_value_at_X_Position (((float) i + 0.5f) / (float) count, curveTable, cursor));

    return result;
}

/** Every shape must be sound and move, and few may look alike. */
void expectLively (const std::vector<GridRequest>& requests)
{
    std::set<std::vector<int>> looks;

    for (const auto& request : requests)
    {
        const auto name = std::to_string (request.style) + ", " + std::to_string (request.variation);
        const auto shape = composeGridShape (request, 1);
        ASSERT_TRUE (shape) << name;
        expectClosed (PAXE_SHAPE (*shape), name.c_str());

        const auto curve = heights (*shape);
        const auto [low, high] = std::minmax_element (curve.begin(), curve.end());
        EXPECT_GT (*high - *low, 0.015f) << name;

        std::vector<int> look;

        for (const auto height : curve)
            look.push_back (juce::roundToInt (height * 10.0f));

        looks.insert (look);
    }

    // The division is in whole numbers: of 1075 requests, more than 806 must look different.
    EXPECT_GT (looks.size(), requests.size() * 3 / 4);
}
} // namespace

TEST (GridComposer, DrawsTheSameRecordForACellEachTime)
{
    for (const auto& c : cellCases)
    {
        const MSH_COMPOSER_SG_DATA record (c.cell);

        for (size_t i = 0; i < c.parameters.size(); ++i)
            EXPECT_EQ (record.param[i], c.parameters[i]) << c.cell << ", parameter " << i;

        std::string steps;

        for (int i = 0; i < record.stepCount(); ++i)
            steps += record.step_value[(size_t) i] > 0.0f ? '1' : '0';

        EXPECT_EQ (steps, c.steps) << c.cell;
    }
}

TEST (GridComposer, MakesALivelyShapeOfEveryCell)
{
    std::vector<GridRequest> styles, variations;

    for (int cell = 0; cell < grid::cellsPerHive; ++cell)
    {
        styles.push_back ({ cell });
        // The style stays at 200, so here only the variation can make the looks differ.
        variations.push_back ({ 200, cell, 0, 1 });
    }

    expectLively (styles);
    expectLively (variations);
}

TEST (GridComposer, RepeatsItselfAsFarAsItShould)
{
    const auto curve = [] (const GridRequest& r, int morphStart)
    { return heights (*composeGridShape (r, morphStart)); };
    const GridRequest style{ 700 }, variation{ 700, 500, 0, 1 }, morph{ 300, 500, 700, 2 };

    EXPECT_EQ (curve (style, 1), curve (style, 2));
    EXPECT_EQ (curve (variation, 1), curve (variation, 2));
    EXPECT_NE (curve (style, 1), curve (variation, 1));
    EXPECT_EQ (curve (morph, 5), curve (morph, 5));

    std::set<std::vector<float>> morphs;

    for (int start = 0; start < 100; ++start)
        morphs.insert (curve (morph, start));

    EXPECT_GT (morphs.size(), 20u); // of 56 kinds, several of which are the same

    // The first cell of a hive is no variation, whatever the level says.
    EXPECT_EQ (curve ({ 700, 1075, 0, 1 }, 1), curve (style, 1));
}

TEST (GridComposer, ShowsTheFirstPartOfTheCurveOverTheWholeCycle)
{
    for (const int cell : { 3, 150, 300, 450, 600, 700, 900, 1000 })
    {
        const auto whole = *composeGridShape ({ cell }, 1);
        // The last value, 2, stretches the first quarter over the cycle. At x = 0.5 this curve
        // must match the whole one at 0.125.
        const auto quarter = *composeGridShape ({ cell, 0, 0, 0, 2 }, 1);
        int different = 0;

        for (float x = 0.005f; x < 1.0f; x += 0.01f)
            different += std::abs (quarter.get_value_at_X_Position (x, curveTable)
                                   - whole.get_value_at_X_Position (x / 4.0f, curveTable))
                         > 0.06f;

        EXPECT_LE (different, 3) << cell; // beside steep edges
    }
}

TEST (GridComposer, StandsAnyNumber)
{
    // A request may be refused, but a shape that does come back must be closed. 2147483424 is the
    // last cell of the last hive.
    constexpr int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();

    for (const int level : { least, -1, 0, 1, 2, 3, most })
        for (const int a : { least, -1, 0, 650, 2147483424, most })
            for (const int b : { least, -1, 0, 1, most })
                if (const auto shape = composeGridShape ({ a, b, b, level, level }, most))
                    expectClosed (PAXE_SHAPE (*shape), "any number");
}

TEST (GridCells, StepFromHiveToHiveRoundTheEnd)
{
    // A hive has 1075 cells. One step back from hive 0 lands on the last one, and 1413 steps on
    // from there reach hive 1412, which starts at 1412 * 1075 = 1517900.
    EXPECT_EQ (grid::hiveBaseAfter (5, -1), 2147482350);
    EXPECT_EQ (grid::hiveBaseAfter (2147482350, 1413), 1517900);
    EXPECT_EQ (grid::hiveBaseAfter (2147483424, 1), 0);
    EXPECT_EQ (grid::hiveBaseAfter (3000, std::numeric_limits<int>::min()),
               grid::hiveBaseAfter (3000, -2147483648LL % grid::hives));
    EXPECT_EQ (grid::wrapped (-7), 7);
    EXPECT_EQ (grid::categoryNames[static_cast<size_t> (grid::categoryOf (1074))], "CLASSIC GATED");
}
