/*
 * Runs the shape functions as presses of a button, through one entry point that takes a shape, a
 * function and settings such as range, grid or stamp. As several of them draw random numbers, the
 * tests repeat the presses and check what has to hold for any outcome: closed joints, an untouched
 * outside, kept parts or an audible change. The generator starts from a fixed seed, so a failure
 * can be repeated.
 */
#include "modulation/ShapeFunctions.h"
#include "tests/modulation/ShapeTestHelpers.h"

namespace
{
// The list is kept by hand: a function that is missing here is not covered by the test that runs
// through it.
constexpr std::array allFunctions{
    ShapeFunction::smooth,     ShapeFunction::doubled,    ShapeFunction::normalise,   ShapeFunction::mirror,
    ShapeFunction::flipTime,   ShapeFunction::flipHeight, ShapeFunction::randomOrder, ShapeFunction::randomFew,
    ShapeFunction::randomMore, ShapeFunction::randomFull, ShapeFunction::rollLeft,    ShapeFunction::rollRight,
    ShapeFunction::chopOnGrid, ShapeFunction::simplify,
};

// Has a jump at 0.4, and its ends at 0.2 and 0.6 do not meet, so functions that roll or reorder
// have to deal with jumps inside and at the seam.
PAXE_SHAPE hills()
{
    return lineThrough ({ { 0, 0.2f }, { 0.2f, 0.9f }, { 0.4f, 0.3f }, { 0.4f, 0.7f }, { 0.75f, 0.1f }, { 1, 0.6f } });
}

float valueAt (const PAXE_SHAPE& shape, float x) { return shape.get_value_at_X_Position (x, curveTable); }

// The generator is declared before the functions because members are made in that order and the
// functions are built from it. Each test gets a fixture of its own and so starts from the same
// seed.
struct GlobalFunctions : testing::Test
{
    juce::Random seeds{ 7 };
    ShapeFunctions functions{ seeds };
};
} // namespace

TEST_F (GlobalFunctions, LeaveAWholeShapeAndEverythingOutsideTheirRange)
{
    for (const auto function : allFunctions)
        for (const auto range : { juce::Range (0.0f, 1.0f), juce::Range (0.3f, 0.6f) })
            for (int press = 0; press < 20; ++press)
            {
                // Each press starts from a fresh shape, so only the strength, 0 to 19, and the
                // state of the generator differ between presses.
                auto shape = hills();
                functions.Global_Functions (shape, function, { .range = range, .strength = press });
                const auto name = std::to_string (static_cast<int> (function));
                expectClosed (shape, name.c_str());
                EXPECT_LE (shape.segments.size(), 1024u) << name;
                // A range does not contain its end, so 1 would count as outside even for the whole
                // shape; the second condition leaves it out. The whole range is thus checked for
                // closed joints and size alone, the block from 0.3 to 0.6 also at five places
                // around it.
                for (const auto x : { 0.0f, 0.1f, 0.29f, 0.61f, 0.8f, 1.0f })
                    if (! range.contains (x) && x < 1.0f)
                    {
                        EXPECT_NEAR (valueAt (shape, x), valueAt (hills(), x), 0.002f) << name << " at " << x;
                    }
            }
}

TEST_F (GlobalFunctions, RollOnTheGridAndBack)
{
    auto shape = hills();
    functions.Global_Functions (shape, ShapeFunction::rollRight, { .gridX = 16, .rollsOnGrid = true });
    // One cell is 0.0625 wide, so what stood at 0.1 is now found at 0.1625.
    for (const auto x : { 0.1f, 0.33f, 0.7f })
        EXPECT_NEAR (valueAt (shape, x + 1.0f / 16.0f), valueAt (hills(), x), 0.01f) << x;
    // 0.03 lies in the first cell, which is filled from the last one: its value comes from 0.9675.
    EXPECT_NEAR (valueAt (shape, 0.03f), valueAt (hills(), 0.03f + 15.0f / 16.0f), 0.01f);
    functions.Global_Functions (shape, ShapeFunction::rollLeft, { .gridX = 16, .rollsOnGrid = true });
    for (const auto x : { 0.1f, 0.33f, 0.7f })
        EXPECT_NEAR (valueAt (shape, x), valueAt (hills(), x), 0.01f) << x;
}

TEST_F (GlobalFunctions, SmoothingABlockJoinsItsSurroundings)
{
    auto shape = hills();
    // No point of the shape stands at 0.1 or 0.9, so the block cuts through segments and still has
    // to meet the old curve at both borders.
    functions.Global_Functions (shape, ShapeFunction::smooth, { .range = { 0.1f, 0.9f } });
    for (const auto x : { 0.1f, 0.899f })
        EXPECT_NEAR (valueAt (shape, x), valueAt (hills(), x), 0.02f) << x;
}

TEST_F (GlobalFunctions, EachPressOfAButtonByChanceGivesAnotherShapeThatIsHeard)
{
    for (const auto function : { ShapeFunction::randomFew, ShapeFunction::randomMore, ShapeFunction::randomFull })
    {
        int changes = 0;
        // The first press is compared with the untouched shape, the later ones with the result
        // before.
        auto before = hills();
        for (int press = 0; press < 30; ++press)
        {
            auto shape = hills();
            functions.Global_Functions (shape, function, {});
            auto difference = 0.0f, least = 1.0f, most = 0.0f;
            for (int i = 0; i < 64; ++i)
            {
                const auto x = (static_cast<float> (i) + 0.5f) / 64.0f, y = valueAt (shape, x);
                difference = std::max (difference, std::abs (y - valueAt (before, x)));
                least = std::min (least, y);
                most = std::max (most, y);
            }
            // A nearly level result would not be heard, whatever it differs from.
            EXPECT_GT (most - least, 0.1f) << static_cast<int> (function) << " " << press;
            changes += difference > 0.1f;
            before = shape;
        }
        // Chance may bring two similar results in a row, so two of the thirty presses are allowed
        // to miss.
        EXPECT_GE (changes, 28) << static_cast<int> (function);
    }
}

TEST_F (GlobalFunctions, ReorderingMovesPartsAndBendsNone)
{
    const auto steps = lineThrough (
        { { 0, 0.2f }, { 0.2f, 0.2f }, { 0.2f, 0.9f }, { 0.5f, 0.9f }, { 0.5f, 0 }, { 1, 0 }, { 1, 0.2f } });
    for (const auto& original : { steps, hills() })
    {
        const auto parts = [] (const PAXE_SHAPE& shape)
        {
            std::vector<std::array<int, 3>> found; // width and levels, in thousandths
            // Jumps are left out because they depend on which parts meet. What remains is sorted,
            // so that two shapes with the same parts in another order compare equal. The first
            // shape gives { 200, 200, 200 }, { 300, 900, 900 } and { 500, 0, 0 }.
            for (const auto& s : shape.segments)
                if (s.X1 != s.X2)
                    found.push_back ({ juce::roundToInt (1000.0f * (s.X2 - s.X1)), juce::roundToInt (1000.0f * s.Y1),
                                       juce::roundToInt (1000.0f * s.Y2) });
            std::ranges::sort (found);
            return found;
        };
        for (int press = 0; press < 20; ++press)
        {
            auto shape = original;
            functions.Global_Functions (shape, ShapeFunction::randomOrder, {});
            expectClosed (shape, "order");
            EXPECT_EQ (parts (shape), parts (original));
        }
    }
}

TEST_F (GlobalFunctions, StampsFillEachCellOfTheGrid)
{
    auto shape = lineThrough ({ { 0, 0 }, { 1, 0 } });
    // With a stamp set, the function draws into the cells instead of reordering the level line,
    // which has no falls of its own.
    functions.Global_Functions (shape, ShapeFunction::randomOrder,
                                { .gridX = 8, .stamp = ShapeFunctions::Stamp{ ShapeFunctions::Stamp::Flank::decay } });
    expectClosed (shape, "stamps");
    for (int i = 0; i < 8; ++i) // falls within each cell
        EXPECT_GT (valueAt (shape, (static_cast<float> (i) + 0.1f) / 8.0f),
                   valueAt (shape, (static_cast<float> (i) + 0.9f) / 8.0f))
            << i;
}
