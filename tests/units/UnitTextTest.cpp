/*
 * Checks the texts that stand for a parameter's value, in both directions. A value from 0 to 1 and
 * a unit number go in through shown(), which gives the long or the short text; valueOfText turns a
 * typed text back into such a value. The tests tie the ways to a text together: the label
 * function, the table of functions for hosts, the name lists and the parameters of library effects
 * must agree. Values out of range and NaN are part of most tests.
 */
#include "dsp/effects/Registry.h"
#include "units/EffectParameterText.h"
#include "units/HostValueText.h"
#include "units/UnitFormatters.h"
#include "units/UnitTable.h"
#include "units/UnitValue.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <set>

namespace
{
// Starts from an empty string on each call, so the result is the text of this one value even if
// the function appends.
juce::String shown (int unit, float x, bool shortForm = false)
{
    juce::String text;
    UNIT_get_LABEL (shortForm, text, unit, x);
    return text;
}

struct Case
{
    int unit;
    float x;
    const char* text;
    const char* shortText = nullptr; // null: the same
};
} // namespace

// The cases sit where a text changes its form: at both ends, around a centre, and just beside a
// rounding step. Units without a text, and numbers that are no unit, must give an empty text.
TEST (UnitText, valuesReadAsTheyShould)
{
    // Unit 0 follows 8 s times the fourth power of x: 0.5 gives 8 / 16 = 0.5 s, shown as 500 ms.
    // In unit 10, 0.5002 is 0.04 to the right, which rounds to 0.0 and reads "Center", while
    // 0.5004 is 0.08 and reads "R0.1". Unit 19 doubles from 20 Hz ten times, and 1.5 counts as 1.
    // In unit 11, 0.49999997 is the last float below one half and still off.
    for (const auto& [unit, x, text, shortText] : {
             // times
             Case{ 0, 0, "0 ms" },
             { 0, 0.1f, "0.800 ms" },
             { 0, 0.5f, "500 ms" },
             { 0, 1, "8.00 s" },
             { 4, 0.5f, "500 ms" },
             { 123, 1, "32.00 s" },
             { 79, 1 / 32.0f, "500.0 ms" },
             { 79, 1, "16.0 s" },
             { 64, 0.12345f, "246.9 ms" },
             { 64, 1, "2000 ms" },
             { 113, 0.5f, "50.00 ms" },
             // notes
             { 3, 0, "C-2" },
             { 3, 0.5f, "E3" },
             { 3, 1, "G8" },
             // percentages and places
             { 7, 0.5f, "50.0 %" },
             { 8, 0, "-100.0 %" },
             { 9, 1, "50.0 %" },
             { 10, 0, "L100.0" },
             { 10, 0.5002f, "Center" },
             { 10, 0.5004f, "R0.1" },
             { 10, 0.75f, "R50.0" },
             { 12, 0, "100.0-0.0" },
             { 12, 0.25f, "100.0-50.0" },
             { 12, 0.5f, "=" },
             { 41, 0.25f, "75.0-25.0" },
             { 42, 0.25f, "50.0-50.0" },
             { 42, 0.5f, "=" },
             { 114, 0.5f, "180.0\xc2\xb0" },
             // gains
             { 14, 0, "-inf." },
             { 14, 0.00002f, "-94.0 dB" },
             { 14, 0.5f, "-6.0 dB" },
             { 14, 1, "0.0 dB" },
             { 69, 0.5f, "-12.0 dB" },
             { 66, 0, "-40.0 dB" },
             { 66, 0.5f, "0.0 dB" },
             { 66, 1, "15.0 dB" },
             { 80, 0, "-96.00 dB" },
             { 99, 1, "3.000 dB" },
             { 119, 0.5f, "-18.0 dB" },
             { 43, 0, "Off" },
             { 43, 0.5f, "x50.5" },
             { 43, 2, "x100.0" },
             { 44, 1, "x10.0" },
             // pitches and frequencies
             { 13, 0.75f, "6.00" },
             { 120, 1, "2.00 semi" },
             { 19, 0.1f, "40.0Hz" },
             { 19, 0.5f, "640.0Hz" },
             { 19, 1.5f, "20480.0Hz" },
             { 59, 1, "10000.0Hz" },
             { 116, 1, "400.0 Hz" },
             { 13, 0.4999f, "-0.00" },
             // whole numbers
             { 17, 0, "Off" },
             { 17, 0.5f, "WS 8", "8" },
             { 51, 0.5f, "", "8" },
             { 51, 0, "", "Off" },
             { 63, 0, "Off" },
             { 63, 1, "10" },
             { 86, 0, "P.B." },
             { 86, 1, "127" },
             { 88, 0, "-300 ms" },
             { 88, 0.5f, "0 ms" },
             { 89, 1, "64 sample" },
             { 91, 1, "", "128" },
             { 100, 1, "#1023" },
             { 102, 1, "35dB" },
             { 106, 0, "Sin 1" },
             { 112, 1, "Voc 39" },
             // names
             { 1, 0, "4 Bars" },
             { 1, 1 / 48.0f, "3 Bars" },
             { 1, 7 / 24.0f, "1 Bar" },
             { 1, 1, "16th" },
             { 6, 0.5f, "Div16" },
             { 11, 0.49999997f, "Off" },
             { 11, 0.5f, "On" },
             { 22, 1, "3 Formants" },
             { 18, 0.3f, "Unused" },
             { 23, 1 / 9.0f, "\xc3\xa9" },
             { 23, 4 / 9.0f, "u" },
             { 52, 0.5f, "ON" },
             { 53, 0, "", "OFF" },
             { 53, 1, "FLANGE", "O12" },
             { 56, 0, "Phobetor\nPhaser / NA" },
             { 76, 1, "VW2", "V2" },
             { 93, 0.5f, "NO SHIFT" },
             { 121, 0.4f, "CALYTH", "CLY" },
             // no such text
             { 26, 0.5f, "" },
             { 40, 0.5f, "" },
             { 127, 0.5f, "" },
             { 9999, 0.5f, "" },
             { -1, 0.5f, "" },
         })
    {
        SCOPED_TRACE (std::to_string (unit) + " at " + std::to_string (x));
        EXPECT_EQ (shown (unit, x), juce::String::fromUTF8 (text));
        // Only null stands for "the same". An empty text is a real expectation, as in unit 51,
        // which has a short form but no long one.
        EXPECT_EQ (shown (unit, x, true), juce::String::fromUTF8 (shortText != nullptr ? shortText : text));
    }
}

TEST (UnitText, textsAreAppendedAndTimesChangeTheirUnit)
{
    juce::String text;
    // Below 5 ms there are three decimals, from there on none. The unit is chosen before rounding,
    // so 0.9996 s reads "1000 ms" and not "1.00 s".
    for (auto seconds : { 0.0049f, 0.005f, 0.9996f, 1.0f })
        UNIT_getString_Time_Second_or_MS (text, seconds);
    // Note -1 adds nothing, so the notes in the expected text begin with "B-2", which is note 11.
    for (auto note : { -1, 11, 12, 60, 126 })
        UNIT_note_to_string (text, note);
    for (auto unit : { 61, 127, -1 })
        UNIT_getString_UNIT (text, unit);
    EXPECT_EQ (text, "4.900 ms5 ms1000 ms1.00 sB-2C-1C3F#8TELVOR SONG (0/15)--");
}

TEST (UnitText, everyListShowsEachEntryOnceInOrder)
{
    for (int unit = 0; unit < numUnits; ++unit)
        if (const auto* list = std::get_if<unitText::List> (&unitText::find (unit)->text))
            for (auto shortForm : { false, true })
            {
                SCOPED_TRACE (unit);
                const auto names = list->form (shortForm);
                // A short form must have a name for each long one, since both are looked up with
                // the same position.
                ASSERT_EQ (names.size(), list->names.size());

                std::set<juce::String> seen;
                const auto last = static_cast<float> (names.size() - 1);
                for (size_t i = 0; i < names.size(); ++i)
                {
                    // Entries lie evenly from 0 to 1: of five, the one with index 3 lies at 3 *
                    // 0.25 = 0.75. A list with a single entry has last = 0 and is asked at 0, as 0
                    // * (1 / 0) would be NaN.
                    const auto text = shown (unit, last > 0 ? static_cast<float> (i) * (1 / last) : 0, shortForm);
                    EXPECT_EQ (text.toStdString(), names[i]);
                    // Each form has a set of its own, so a short name may equal a long one, but no
                    // name may come twice within a form. Otherwise a typed name could mean two
                    // entries.
                    EXPECT_TRUE (seen.insert (text).second) << text;
                }
                // NaN must end at the first entry and a value far above 1 at the last, so that
                // neither is used as a position in the list.
                EXPECT_EQ (shown (unit, std::numeric_limits<float>::quiet_NaN(), shortForm).toStdString(), names[0]);
                EXPECT_EQ (shown (unit, 7, shortForm).toStdString(), names.back());
            }
}

TEST (UnitText, hostsShowTheTextOfTheScaledValue)
{
    for (int unit = 0; unit < numUnits; ++unit)
    {
        const auto text = valueToPAXE_UNIT[static_cast<size_t> (unit)];
        // Hosts count from 0 to 100, so 12.5 must read like 0.125. The second argument is 1 here
        // and 4 below, yet the whole text is expected: it cuts nothing off.
        for (auto value : { 0.0f, 12.5f, 50.0f, 100.0f })
            EXPECT_EQ (text (value, 1), shown (unit, value * 0.01f));
        // Values outside 0 to 100 read like the nearer end, and NaN like 0.
        EXPECT_EQ (text (-3, 4), shown (unit, 0));
        EXPECT_EQ (text (100.5f, 4), shown (unit, 1));
        EXPECT_EQ (text (std::numeric_limits<float>::quiet_NaN(), 4), shown (unit, 0));
    }
}

/** Hosts keep a value from 0 to 100 in steps of 0.01, so that is what a typed text must survive. */
TEST (UnitText, aShownTextTypedBackShowsAgain)
{
    for (int unit = 0; unit < numUnits; ++unit)
        for (int step = 0; step <= 10000; step += 97)
        {
            const auto text = shown (unit, static_cast<float> (step) * 0.0001f);
            const auto value = valueOfText (unit, text);
            ASSERT_TRUE (value) << unit << ": " << text;
            // A step of 0.01 from 0 to 100 is one of 0.0001 here: 0.12346 becomes 1234.6, then
            // 1235, and is kept as 0.1235.
            const auto kept = std::round (*value * 10000) * 0.0001f;
            // Texts are compared and not values, because many values share one rounded text.
            EXPECT_EQ (shown (unit, kept), text) << unit << " at " << step;
        }
}

TEST (UnitText, typedTextsAreUnderstood)
{
    struct Typed
    {
        int unit;
        const char* typed;
        const char* shown; // null: means nothing
    };

    // A number beyond the range goes to its end: "90 s" becomes 8.00 s, and "300" in unit 86
    // becomes 127. A percent sign means the position and not the shown figure, so "50 %" in unit
    // 14 is x = 0.5, which is -6.0 dB. In unit 0 a bare "50" is taken that way too, but in unit 19
    // it means 50 Hz. Case doesn't matter, and a short name such as "v2" is found as well.
    for (const auto& [unit, typed, expected] : {
             Typed{ 0, "0.5s", "500 ms" }, { 0, "0.5 S", "500 ms" },   { 0, "50", "500 ms" },
             { 0, "90 s", "8.00 s" },      { 14, "-6", "-6.0 dB" },    { 14, "-6db", "-6.0 dB" },
             { 14, "-inf.", "-inf." },     { 14, "-200 dB", "-inf." }, { 13, "-7", "-7.00" },
             { 13, "50", "12.00" },        { 19, "50", "50.0Hz" },     { 19, "440", "440.0Hz" },
             { 19, "1 kHz", "1000.0Hz" },  { 3, "c3", "C3" },          { 3, "H3", nullptr },
             { 7, "30 %", "30.0 %" },      { 14, "50 %", "-6.0 dB" },  { 10, "center", "Center" },
             { 10, "r20", "R20.0" },       { 12, "=", "=" },           { 86, "64", "64" },
             { 86, "300", "127" },         { 88, "12.4 ms", "12 ms" }, { 76, "v2", "VW2" },
             { 1, "1 bar", "1 Bar" },      { 1, "lots", nullptr },     { 11, "on", "On" },
             { 7, "", nullptr },           { 127, "50", nullptr },     { 10005, "50", nullptr },
             { 14, "0", "0.0 dB" },        { 14, "-inf dB", "-inf." }, { 8, "0", "0.0 %" },
             { 8, "-25", "-25.0 %" },      { 19, "1.5k", "1500.0Hz" }, { 12, "0", "100.0-0.0" },
         })
    {
        SCOPED_TRACE (std::to_string (unit) + ", " + typed);
        const auto value = valueOfText (unit, typed);
        // This has to stop the case on a mismatch: with a value where none is expected, the code
        // below would build a string from null.
        ASSERT_EQ (value.has_value(), expected != nullptr);
        if (value)
        {
            EXPECT_TRUE (*value >= 0 && *value <= 1);
            EXPECT_EQ (shown (unit, *value), juce::String (expected));
        }
    }
}

TEST (UnitText, libraryEffectsNameAndShowTheirParameters)
{
    constexpr int simpleDistortion = 69;
    // The unit number holds type and parameter: 10902 is 10000 + 100 * (69 - 60) + 2, the third
    // parameter of type 69.
    EXPECT_EQ (shown (10900, 1), "60.0 dB"); // the sign that the effect prints is dropped
    EXPECT_EQ (shown (10902, 0), "-100.0 %");
    EXPECT_EQ (shown (10902, std::numeric_limits<float>::quiet_NaN()), "-100.0 %");

    FixedText<512> name, text;
    // With a name to fill, the text stays empty even though it was passed. The result is the
    // effect's number of parameters, here 3, so index 2 is the last one.
    EXPECT_EQ (UNIT_get_VX_String_from_Norm (simpleDistortion, 2, 0.5f, &name, &text), 3);
    EXPECT_EQ (name.view(), "Bias");
    EXPECT_TRUE (text.empty());

    for (const auto& [type, parameter] :
         { std::pair{ simpleDistortion, 3 }, { simpleDistortion, -1 }, { 59, 0 }, { 91, 0 }, { -1, 0 } })
    {
        // A parameter that the effect lacks and a type without a module give the same answer: -1
        // and no text.
        EXPECT_EQ (UNIT_get_VX_String_from_Norm (type, parameter, 0.5f, nullptr, &text), -1);
        EXPECT_TRUE (text.empty());
    }
    EXPECT_EQ (shown (10903, 0.5f), "");
    EXPECT_EQ (shown (std::numeric_limits<int>::max(), 0.5f), "");

    for (const auto& [type, effect] : afx::pi::effectModules())
        for (int i = 0; i < static_cast<int> (effect.params.size()); ++i)
        {
            SCOPED_TRACE (std::to_string (type) + ", " + std::to_string (i));
            // The count comes back for each index, not just for the first, and the text may be
            // null when only the name is wanted.
            EXPECT_EQ (UNIT_get_VX_String_from_Norm (type, i, 0, &name, nullptr),
                       static_cast<int> (effect.params.size()));
            EXPECT_FALSE (name.empty());
            for (auto x : { 0.0f, 0.3f, 1.0f })
            {
                // A type has 100 unit numbers, so a parameter index of 100 or more would run into
                // the next type.
                const auto value = shown (effectParameterUnit + 100 * (type - 60) + i, x);
                // The space stands between figure and unit, as in "60.0 dB". Signs that an effect
                // prints itself and commas must be gone.
                EXPECT_TRUE (value.containsChar (' ') && value.trim().isNotEmpty() && ! value.containsAnyOf ("+,"))
                    << value;
            }
        }
}
