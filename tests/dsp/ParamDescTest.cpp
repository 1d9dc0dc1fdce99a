/*
 * Checks how a parameter description turns a control position (nrm, 0 to 1) into a natural value
 * (nat) and that into text, and how it goes back. Some cases look up rows of the effects' own
 * tables by type id and index; others build a ParamDesc around a single map and display rule. The
 * map converts between position and value, and the display rule between value and text.
 */
#include "dsp/effects/Registry.h"

#include <gtest/gtest.h>

using namespace afx::pi::param;
using Preset = HelperDispNum::Preset;

namespace
{

const ParamDesc& parameter (int typeId, std::size_t index) { return afx::pi::findEffect (typeId)->params[index]; }

TEST (ParamDesc, ShowsTheValuesOfEffects)
{
    struct Case
    {
        int typeId;
        std::size_t index;
        double nrm;
        const char* text;
    };
    for (const auto& [typeId, index, nrm, text] : std::initializer_list<Case>{
             { 69, 0, 0.25, " +0.0" },
             { 69, 0, 0.5, "+20.0" },
             { 69, 0, 1, "+60.0" },
             { 69, 1, 0, "   3" },
             { 69, 2, 0, "-100.0" },
             { 61, 0, 0, "1:4.0" },
             { 61, 0, 0.75, "2.0:1" },
             { 61, 0, 1, "16.0:1" },
             { 76, 2, 0.5, "  640.0" },
             { 76, 6, 0, "-∞" },
             { 60, 8, 0.9, "au" },
         })
    {
        // Padding is part of the expected text, so a changed field width fails like a wrong value.
        // The limit of 512 is wide enough to cut nothing.
        const auto& row = parameter (typeId, index);
        EXPECT_EQ (row.conv_nat_to_str (row.conv_nrm_to_nat (nrm), 512), text) << typeId << " " << index;
    }
}

TEST (ParamDesc, PicksTheNameThatFits)
{
    const auto& morph = parameter (60, 0);
    // The longest name within the limit is chosen: the 14 characters fit into 50, while for 10 the
    // 8 of "Morphing" are the best fit.
    EXPECT_EQ (morph.get_name (50), "Vowel morphing");
    EXPECT_EQ (morph.get_name (10), "Morphing");
    EXPECT_EQ (morph.get_name (2), "Mo");
    EXPECT_EQ (parameter (60, 9).get_name (50), "Vowel 2 set");
    EXPECT_EQ (parameter (60, 9).get_unit (512), "");
}

TEST (ParamDesc, MapsBothWays)
{
    struct Case
    {
        Map map;
        double nrm, nat;
    };
    // MapLog gives the geometric mean at 0.5: sqrt (20 * 20000) = 632.46. GenLog{ 1, 1024, 10 }
    // has ten octaves, each linear inside, so 0.15 is half-way through the second, from 2 to 4,
    // and gives 3. The first piecewise map is at 0.75 half-way from 1 to 100 on a logarithmic
    // scale, which is 10.
    for (const auto& [map, nrm, nat] : std::initializer_list<Case>{
             { TplLin{ -1, 1 }, 0.5, 0 },
             { TplInt{ 1, 8 }, 4 / 7.0, 5 },
             { MapLog{ 20, 20000 }, 0.5, 632.455532 },
             { MapRatio{}, 0, 4 },
             { MapRatio{}, 0.5, 1 },
             { MapRatio{}, 1, 1 / 16.0 },
             { MapS{ 0, 1 }, 0.25, 0.125 },
             { MapS{ 0, 1 }, 0.75, 0.875 },
             { MapSq{ 0, 1 }, 0.5, 0.25 },
             { MapPseudoLog{ 10 }, 0.5, 10 / (std::exp (4) + 1) },
             { MapSat{ 0.995 }, 0.5, 0.74625 },
             { MapSatBipolar{ 0.995 }, 0, -0.995 },
             { MapPiecewiseLinLog{ 0, { { 0.5, 1 }, { 1, 100, Curve::logarithmic } } }, 0.75, 10 },
             { MapPiecewiseLinLog{ 8, { { 0.5, 4 }, { 1, 0 } } }, 0.25, 6 },
             { GenLog{ 1, 1024, 10 }, 0.15, 3 },
             { GenLog{ 0, 2, 4, 2 }, 0.125, 0.125 },
             { GenLog{ 0, 2, 4, 2 }, 0.75, 1 },
             { TplPan{}, 0.21875, -0.5625 },
             { TplPan{}, 0.125, -0.9375 },
             { TplPan{}, 0.9375, 0.96875 },
             { TplEnumEvol{ "a\nb\nc\nd" }, 0.25, 3 },
             { TplEnumEvol{ "a\nb\nc\nd\ne\nf\ng\nh\ni" }, 0.625, 7 },
         })
    {
        const ParamDesc row{ .names = "Test", .map = map };
        // The same pair is used in both directions, so a row has to be a point where the map can
        // be reversed. A failure prints the index of the map's type, which rows of the same type
        // share.
        EXPECT_NEAR (row.conv_nrm_to_nat (nrm), nat, 1e-6) << map.index();
        EXPECT_NEAR (row.conv_nat_to_nrm (nat), nrm, 1e-6) << map.index();
    }
    EXPECT_EQ (TplEnumEvol{ "a\nb\nc\nd" }.toNat (0.75), 2) << "the gap belongs to its coarser neighbour";
}

TEST (ParamDesc, ReadsBackWhatItShows)
{
    struct Case
    {
        Map map;
        HelperDispNum show;
        double nat;
        const char* text;
    };
    // Wide enough for the values paired with it below, so the range doesn't change what is read
    // back.
    const TplLin wide{ -1000, 20000 };
    // A factor of 10 is 20 decibels. A number in place of a preset is a multiplier: 0.25 * 360 =
    // 90. Notes count in semitones with 69 as A5; -0.9 is nearest to -1, B-1, and the 0.1 left
    // over shows as +10 cents.
    for (const auto& [map, show, nat, text] : std::initializer_list<Case>{
             { wide, { "%+5.1f", Preset::decibels }, 10, "+20.0" },
             { wide, { "%+5.1f", Preset::decibels }, 0, "-∞" },
             { wide, { "%4.0f", 360.0 }, 0.25, "  90" },
             { wide, { "%.0f", Preset::oneBased }, 3, "4" },
             { wide, { "", Preset::noteOfHz }, 440, " A5" },
             { wide, { "", Preset::noteName }, 70, "A#5" },
             { wide, { "", Preset::noteName }, -0.9, " B-1+10" },
             { wide, { "", Preset::fraction }, 0.75, "3/4" },
             { wide, { "", Preset::fraction }, 1.5, "1 1/2" },
             { wide, { "", Preset::fraction }, 2, "2" },
             { wide, { "%.0f", Preset::ratio }, 4, "4:1" },
             { wide, { "%.0f", Preset::ratio }, 0.25, "1:4" },
             { wide, { "%.0f", Preset::inverseRatio }, 0.25, "4:1" },
             { wide, { "%.0f", Preset::inverseRatio }, 0, "∞" },
             { TplPan{}, {}, -0.5, "L 50" },
             { TplPan{}, {}, 0, "Mid" },
             { TplEnum{ "LP\nLP2\nHP" }, {}, 1, "LP2" },
         })
    {
        const ParamDesc row{ .names = "Test", .map = map, .show = show };
        EXPECT_EQ (row.conv_nat_to_str (nat, 512), text);
        // -99 is none of the expected values, so text that can't be read fails too.
        EXPECT_NEAR (row.conv_str_to_nat (text).value_or (-99), nat, 1e-6) << text;
    }

    const ParamDesc row{ .names = "Test", .map = TplLin{ 0, 1 } };
    // Reading stops after the 7, which is then limited to the top of the range, 1.
    EXPECT_EQ (row.conv_str_to_nat ("7 of 8"), 1) << "kept in the range";
    // Text without a finite number is refused, not limited: 1e999 is too large for a double.
    for (const char* text : { "", "x", "nan", "inf", "1e999" })
        EXPECT_EQ (row.conv_str_to_nat (text), std::nullopt) << text;
    // The extra parentheses keep the macro from splitting its arguments at the commas inside the
    // braces.
    EXPECT_EQ ((ParamDesc{ .names = "Test", .map = wide, .show = { "", Preset::fraction } }.conv_str_to_nat ("1/0")),
               std::nullopt);
}

} // namespace
