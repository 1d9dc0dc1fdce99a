/*
 * Checks the table of effect types through its lookup functions: find gives the row of an id, and
 * hasEffect, startMode and placeOf are then asked about that row. The first test walks the whole
 * range of ids for rules that the rows must keep. The others compare single rows with fixed
 * values, so a change to the table has to be made here too.
 */
#include "engine/EffectTypes.h"

#include "modulation/SG.h"
#include "units/UnitText.h"

#include <gtest/gtest.h>
#include <set>

using namespace effectTypes;

TEST (EffectTypes, everyTypeIsFitToShow)
{
    for (int id = 0; id < effectTypes::count; ++id)
    {
        const auto* type = find (id);
        ASSERT_NE (type, nullptr);
        SCOPED_TRACE (std::string (type->name));

        std::set<std::string_view> names;
        for (int i = 0; i < static_cast<int> (type->parameters.size()); ++i)
        {
            const auto& parameter = type->parameters[static_cast<size_t> (i)];
            SCOPED_TRACE (std::string (parameter.name));
            EXPECT_TRUE (names.insert (parameter.name).second);
            EXPECT_LE (parameter.name.size(), 14u);
            EXPECT_TRUE (parameter.start >= 0 && parameter.start <= 1);
            EXPECT_TRUE (parameter.unit >= 0 && parameter.unit < numUnits);
            // The comparison works both ways: the parameter at this index must bear one of the two
            // names, and no other parameter may. A row whose index is -1 passes only if none of
            // its parameters is named so.
            EXPECT_EQ (i == type->onSwitch, parameter.name == "On" || parameter.name == "ACTIVE");
            EXPECT_EQ (i == type->dryWet, parameter.name == "Dry/Wet" || parameter.name == "D/W");
        }
    }

    EXPECT_EQ (find (-1), nullptr);
    EXPECT_EQ (find (effectTypes::count), nullptr);
    // The pointers are compared, not the contents, so both ids must yield the very same row.
    EXPECT_EQ (find (21), find (59));
    EXPECT_FALSE (hasEffect (*find (40)));
    EXPECT_TRUE (hasEffect (*find (20)) && hasEffect (*find (60)));
}

TEST (EffectTypes, parametersStartInTheirMode)
{
    EXPECT_EQ (startMode (*find (12), 23), sgMode::follow);
    EXPECT_EQ (startMode (*find (12), 24), sgMode::meta);
    EXPECT_EQ (startMode (*find (13), 25), sgMode::meta);
    EXPECT_EQ (startMode (*find (30), 0), sgMode::play);
}

TEST (EffectTypes, namesAreAppended)
{
    // One string goes through five calls, so a call that replaced the text in place of adding to
    // it would lose the names before.
    juce::String text;
    for (int type : { 0, 92, 91, -1, 33 })
        _GET_FX_NAME (text, type);
    EXPECT_EQ (text, "DelayKRV Freeze Machine--");
}

TEST (EffectTypes, controlsStandInTheirPanel)
{
    struct Case
    {
        int type, parameter;
        Place place;
    };

    // In type 7, parameters 0 and 1 share x and width, and their y of 0 and 0.5 with a height of
    // 0.5 stacks them without a gap.
    for (const auto& [id, parameter, expected] : {
             Case{ 0, 0, { 0.169812f, 0.075f, 0.082728f, 0.85f } },
             Case{ 0, 5, { -0.013392f, 0.075f, 0.082728f, 0.85f } }, // on switch
             Case{ 0, 2, { 0.831636f, 0.075f, 0.082728f, 0.85f } },  // dry/wet
             Case{ 7, 0, { 0.051311f, 0, 0.0458716f, 0.5f } },
             Case{ 7, 1, { 0.051311f, 0.5f, 0.0458716f, 0.5f } },
             Case{ 7, 6, { 0.850064f, 0.25f, 0.0458716f, 0.5f } },
             Case{ 7, 7, { 0.005036f, 0.25f, 0.0458716f, 0.5f } },
             Case{ 17, 2, { 0.100913f, 0, 0.0458716f, 0.5f } }, // shifted columns
             Case{ 18, 0, { 0.066193f, -0.0125f, 0.0266055f, 0.29f } },
             Case{ 18, 5, { 0.093316f, 0.2275f, 0.0266055f, 0.29f } },
             Case{ 45, 0, { 0.169812f, 0.075f, 0.082728f, 0.85f } },
         })
    {
        SCOPED_TRACE (std::to_string (id) + ", " + std::to_string (parameter));
        const auto place = placeOf (*find (id), parameter);
        EXPECT_NEAR (place.x, expected.x, 1e-6f);
        EXPECT_NEAR (place.y, expected.y, 1e-6f);
        EXPECT_NEAR (place.width, expected.width, 1e-6f);
        EXPECT_NEAR (place.height, expected.height, 1e-6f);
    }
}
