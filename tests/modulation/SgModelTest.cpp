/*
 * Tests the node as a data model, without a rig or any playback: how it mixes its shapes, survives
 * copying, reports changes to the view and shortens its name. Shapes are built from points, put
 * into a node and made known by Update_Morph(). A value is then read by setting the morph
 * position, updating the mix and looking up one x in it.
 */
#include "modulation/SG.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace
{
/** Straight segments through points of a shape that starts at x = 0 and ends at x = 1. */
PAXE_SHAPE_Store through (const std::vector<juce::Point<float>>& points)
{
    PAXE_SHAPE_Store shape;
    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        shape.push_segment ({ points[i].x, points[i].y, 0.5f, 0.5f, points[i + 1].x, points[i + 1].y });
    return shape;
}

PAXE_SHAPE_Store flat (float y) { return through ({ { 0.0f, y }, { 1.0f, y } }); }

// The shapes and the mode have to be in place before Update_Morph() prepares the mix.
SG morphing (std::vector<PAXE_SHAPE_Store> shapes, int mode)
{
    SG node;
    node.SG_LFO_SHAPE = std::move (shapes);
    node.SG_PROPS.SG_SHAPE_MORPH_MODE = mode;
    node.Update_Morph();
    return node;
}

// Changes the node: the position stays set and the mix stays updated after the call, which the
// copying test relies on.
float valueAt (SG& node, float morph, float x = 0.5f)
{
    node.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::morph] = morph;
    return node.Update_SG_LFO_SHAPE_MORPHED().get_value_at_X_Position (x, fast_Bezier::shared());
}

constexpr int stepped = 0, eased = 1, linear = 2;
const auto notANumber = std::numeric_limits<float>::quiet_NaN();
} // namespace

TEST (SgMorph, MovesThroughTheShapes)
{
    struct Case
    {
        int mode;
        float position, value; // of three flat shapes 0, 0.5 and 1, or of two
    };
    auto two = morphing ({ flat (0.0f), flat (1.0f) }, linear);
    // Positions outside 0 to 1 are held at the nearest end, and one that is not a number counts as
    // 0. The eased curve is symmetric: 0.1039 and 0.8961 add up to 1.
    for (const auto& c : { Case{ linear, 0.0f, 0.0f }, Case{ linear, 0.5f, 0.5f }, Case{ linear, 1.0f, 1.0f },
                           Case{ eased, 0.25f, 0.1039f }, Case{ eased, 0.5f, 0.5f }, Case{ eased, 0.75f, 0.8961f },
                           Case{ linear, -3.0f, 0.0f }, Case{ linear, 9.0f, 1.0f }, Case{ linear, notANumber, 0.0f } })
    {
        two.SG_PROPS.SG_SHAPE_MORPH_MODE = c.mode;
        EXPECT_NEAR (valueAt (two, c.position), c.value, 0.0001f) << c.position;
    }

    auto three = morphing ({ flat (0.0f), flat (0.5f), flat (1.0f) }, stepped);
    // Three shapes lie at 0, 0.5 and 1. Stepped mode changes over half way between two of them, so
    // 0.25 already belongs to the second shape, while linear mode at 0.75 gives the mean of 0.5
    // and 1.
    for (const auto& c : { Case{ stepped, 0.24f, 0.0f }, Case{ stepped, 0.25f, 0.5f }, Case{ stepped, 0.74f, 0.5f },
                           Case{ stepped, 0.75f, 1.0f }, Case{ linear, 0.75f, 0.75f } })
    {
        three.SG_PROPS.SG_SHAPE_MORPH_MODE = c.mode;
        EXPECT_NEAR (valueAt (three, c.position), c.value, 0.0001f) << c.position;
    }
}

TEST (SgMorph, ShapesOfDifferentLengthMeetPointByPoint)
{
    using Points = std::vector<juce::Point<float>>;
    const auto cut = [] (const Points& a, const Points& b)
    {
        PAXE_SHAPE_Store result;
        std::vector<int> match;
        // Stretches the first shape to as many points as the second by repeating some of its own,
        // so that both can be mixed point by point. The order of its points is kept.
        SG::Create_Morph_Extra_Point (through (a), through (b), result, match);
        return result.get_points_vector();
    };
    const juce::Point<float> p0{ 0, 0 }, p1{ 0.3f, 0.8f }, p2{ 0.5f, 0.1f }, p3{ 0.8f, 0.6f }, p4{ 1, 1 };
    struct Case
    {
        const char* name;
        Points a, b, result;
    };
    // In "every point shared", p2 is third in both shapes and stays there, and the partner of p3
    // is p2 once more. In "a shared point far ahead", p3 is second in b, but p1 and p2 still come
    // before it in the result.
    for (const auto& c :
         { Case{ "a ramp with a shape of three segments",
                 { p0, p4 },
                 { p0, { 0.2f, 0.9f }, { 0.4f, 0.9f }, p4 },
                 { p0, p0, p0, p4 } },
           Case{ "every point shared", { p0, p2, p4 }, { p0, { 0.1f, 0.1f }, p2, p3, p4 }, { p0, p0, p2, p2, p4 } },
           Case{ "two segments with five",
                 { p0, p2, p4 },
                 { p0, { 0.1f, 0.9f }, { 0.2f, 0.9f }, { 0.3f, 0.9f }, { 0.4f, 0.9f }, p4 },
                 { p0, p0, p2, p2, p2, p4 } },
           Case{ "a shared point far ahead",
                 { p0, p1, p2, p3, p4 },
                 { p0, p3, { 0.85f, 0.2f }, { 0.9f, 0.2f }, { 0.95f, 0.2f }, p4 },
                 { p0, p1, p2, p3, p3, p4 } } })
    {
        SCOPED_TRACE (c.name);
        EXPECT_EQ (cut (c.a, c.b), c.result);
    }

    // Points that come back in another order must not keep the search going for ever.
    EXPECT_EQ (cut ({ p0, p1, p2, p3, p4 }, { p0, p3, p1, p3, p2, p3, p1, p4 }).size(), 8u);
}

TEST (SgMorph, ShapesWithoutSegmentsCountAsRamps)
{
    auto node = morphing ({ {}, flat (1.0f), {} }, linear);
    EXPECT_NEAR (valueAt (node, 0.0f, 0.25f), 0.25f, 1.0e-6f);
    // Half way between the ramp, 0.5 at this place, and the flat shape at 1.
    EXPECT_NEAR (valueAt (node, 0.25f, 0.5f), 0.75f, 1.0e-6f);
    EXPECT_NEAR (valueAt (node, 1.0f, 0.25f), 0.25f, 1.0e-6f);
}

TEST (SgModel, CopiesPlayTheSame)
{
    auto node = morphing ({ flat (0.2f), flat (0.6f) }, linear);
    node.SG_PROPS.SG_NAME = "LFO";
    valueAt (node, 0.5f);

    SG copy (node);
    // Read without an update, so the finished mix of 0.4 must have been copied along with the
    // shapes.
    EXPECT_NEAR (copy.currentMix().get_value_at_X_Position (0.5f, fast_Bezier::shared()), 0.4f, 1.0e-6f);
    EXPECT_EQ (copy.SG_PROPS.SG_NAME.view(), "LFO");

    SG assigned;
    assigned = node;
    // Moving to the other end shows that the assigned node has the shapes too and can mix them
    // itself.
    EXPECT_NEAR (valueAt (assigned, 1.0f), 0.6f, 1.0e-6f);
}

TEST (SgModel, EditingAShapeChangesWhatAKnobDoes)
{
    SG node;
    node.SG_PROPS.SG_MODE = sgMode::follow;
    EXPECT_EQ (node.is_in_out_fast_process(), 1);
    node.SG_LFO_SHAPE.front() = flat (1.0f);
    // Without this call the node would not be told of the edit, as the list of shapes is changed
    // directly.
    node.Update_Morph();
    EXPECT_EQ (node.is_in_out_fast_process(), 5);
}

TEST (SgModel, TellsTheViewWhenItsShapeChanges)
{
    auto node = morphing ({ flat (0.0f), flat (1.0f) }, linear);
    node.SG_PROPS.SG_IS_CONNECTED_TO_MASTER = true;
    node.SG_PROPS.SG_GUI_SHOWS_AS = 5;
    const auto changes = [&node] (float morph)
    {
        node.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::morph] = morph;
        // Starts as false on each call, so a true can only come from this update. Asking twice for
        // 0.5 must report a change the first time only.
        bool changed = false;
        node.Update_SG_LFO_SHAPE_MORPHED (&changed);
        return changed;
    };
    EXPECT_TRUE (changes (0.5f));
    EXPECT_FALSE (changes (0.5f));
    EXPECT_TRUE (changes (0.6f));
}

TEST (SgModel, LongNamesAreCutBetweenCharacters)
{
    // Of the 8 bytes, 7 can hold text. The first name is 9 bytes long and is cut to 5 + 2 = 7. The
    // second has 8, and since a cut after 7 would split the last character, only 6 remain.
    FixedText<8> text ("12345\xc3\xa9\xc3\xa9"); // e acute takes two bytes
    EXPECT_EQ (text.view(), "12345\xc3\xa9");
    text = "123456\xc3\xa9";
    EXPECT_EQ (text.view(), "123456");
    text = "";
    EXPECT_TRUE (text.empty());
}
