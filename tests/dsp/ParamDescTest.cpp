#include "dsp/effects/Registry.h"

#include <gtest/gtest.h>

using namespace afx::pi::param;

namespace
{

TEST (ParamDesc, ShowsValuesAsText)
{
    struct Case
    {
        int typeId, index;
        double nrm;
        const char* text;
    };
    for (const auto& [typeId, index, nrm, text] : std::initializer_list<Case>{
             { 69, 0, 0.25, " +0.0" },
             { 69, 0, 0.5, "+20.0" },
             { 69, 0, 1, "+60.0" },
             { 69, 1, 0, "   3" },
             { 69, 2, 0, "-100.0" },
         })
    {
        const auto& param = afx::pi::findEffect (typeId)->params[static_cast<std::size_t> (index)];
        EXPECT_EQ (param.conv_nat_to_str (param.conv_nrm_to_nat (nrm), 512), text) << typeId << " " << index;
    }
}

TEST (ParamDesc, PicksTheNameThatFits)
{
    const char* names = "Vowel morphing\nMorphing\nMorph\nMor";
    EXPECT_EQ (print_name_bestfit (50, names), "Vowel morphing");
    EXPECT_EQ (print_name_bestfit (10, names), "Morphing");
    EXPECT_EQ (print_name_bestfit (2, names), "Mo");
    EXPECT_EQ (print_name_bestfit (10, ""), "");
}

} // namespace
