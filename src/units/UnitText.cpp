/*
 * Turns a unit id and a normalised value into text. Ids from effectParameterUnit up go to the
 * effect library's own texts; the others are looked up in the table, and ValueText handles the
 * kind of rule that the row holds. Text is appended, so callers that want only the label start
 * with an empty string.
 */
#include "units/UnitText.h"

#include "tables/StepIndex.h"
#include "units/EffectParameterText.h"
#include "units/UnitFormatters.h"
#include "units/UnitTable.h"

namespace
{
using namespace unitText;

/** Appends the text of one value, by the kind of the unit's row. */
struct ValueText
{
    juce::String& text;
    float x;
    bool shortForm;

    void operator() (std::monostate) const {}

    void operator() (const List& list) const
    {
        const auto names = list.form (shortForm);
        appendWords (text, names[static_cast<size_t> (stepIndex (x, static_cast<int> (names.size()) - 1))]);
    }

    void operator() (const Switch& names) const { appendWords (text, x >= 0.5f ? names.on : names.off); }

    void operator() (const Count& count) const
    {
        const auto number = stepIndex (x, count.steps) + count.first;
        // Tested after `first` is added, so it is the number shown that counts and not the step.
        // The word replaces prefix and suffix too.
        if (number == 0 && ! count.zero.empty())
            return appendWords (text, count.zero);

        appendWords (text, count.prefix);
        text << number;
        appendWords (text, count.suffix);
    }

    void operator() (const Steps& rule) const { rule.append (text, stepIndex (x, rule.steps), shortForm); }

    void operator() (const Number& number) const
    {
        appendNumber (text, number.formula (x), number.decimals);
        appendWords (text, number.suffix);
    }

    void operator() (const Formatted& rule) const { rule.append (text, x); }
};
} // namespace

void UNIT_get_LABEL (bool shortForm, juce::String& text, int unit, float value)
{
    if (unit >= effectParameterUnit)
    {
        // 10203 gives type 60 + 203 / 100 = 62 and parameter 3. A parameter number of 100 would
        // run into the next type.
        const auto type = 60 + (unit - effectParameterUnit) / 100, parameter = (unit - effectParameterUnit) % 100;
        FixedText<512> effectText;
        UNIT_get_VX_String_from_Norm (type, parameter, value, nullptr, &effectText);
        text << juce::String::fromUTF8 (effectText.c_str());
    }
    else if (const auto* row = unitText::find (unit))
        std::visit (ValueText{ text, value, shortForm }, row->text);
}

void UNIT_getString_UNIT (juce::String& text, int unit)
{
    const auto* row = unitText::find (unit);
    appendWords (text, row != nullptr ? row->name : "-");
}
