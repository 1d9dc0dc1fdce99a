#include "units/UnitValue.h"

#include "units/UnitTable.h"
#include "units/UnitText.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{
using namespace unitText;

juce::String folded (const juce::String& text) { return text.toLowerCase().removeCharacters (" \n"); }

juce::String shownAt (int unit, float x)
{
    juce::String text;
    UNIT_get_LABEL (false, text, unit, x);
    return folded (text);
}

/** No pair, such as "75.0-25.0". */
bool isBareNumber (const juce::String& text)
{
    return text.containsOnly ("+-.0123456789") && text.containsAnyOf ("0123456789") && text.lastIndexOfChar ('-') <= 0;
}

/** What a shown text measures: it rises or falls all along a unit's range. Times count in seconds, a pair such as
    "75.0-25.0" by its difference. Nothing for a text without a number. */
std::optional<double> measureOf (const juce::String& text)
{
    if (text == "center")
        return 0;
    if (text == "off" || text.startsWith ("-inf"))
        return -std::numeric_limits<double>::infinity();

    const auto start = text.indexOfAnyOf ("0123456789");
    if (start < 0)
        return {};

    const auto number = text.substring (start).getDoubleValue();
    if (const auto dash = text.indexOfChar (start, '-'); dash > 0 && text[dash - 1] != 'e')
        return text.substring (dash + 1).getDoubleValue() - number;

    const auto isNegative = text.startsWithChar ('-') || text.startsWithChar ('l'); // l: left
    const auto factor = text.endsWith ("ms") ? 0.001 : text.endsWith ("khz") || text.endsWith ("k") ? 1000 : 1;
    return isNegative ? -factor * number : factor * number;
}

/** The last place on the way from `from`, where a condition holds, to `to`. */
template <typename Condition>
float lastWhere (Condition holds, float from, float to)
{
    if (holds (to))
        return to;

    for (int i = 0; i < 40; ++i)
    {
        const auto middle = from + (to - from) * 0.5f;
        (holds (middle) ? from : to) = middle;
    }
    return from;
}

/** The value whose text measures closest to `measure`; where two texts measure the same, the wanted one. */
float valueOfMeasure (int unit, double measure, const juce::String& wanted)
{
    const auto measureAt = [unit] (float x)
    {
        // Some units have a sign without a number in the very middle.
        return measureOf (shownAt (unit, x))
            .value_or (measureOf (shownAt (unit, std::nextafter (x, 1.0f))).value_or (0));
    };
    const auto isRising = measureAt (0) <= measureAt (1);
    const auto isBelow = [&] (float x) { return isRising ? measureAt (x) < measure : measureAt (x) > measure; };
    const auto isAbove = [&] (float x) { return isRising ? measureAt (x) > measure : measureAt (x) < measure; };

    auto first = isBelow (0) ? lastWhere (isBelow, 0, 1) : 0;
    auto last = isAbove (1) ? lastWhere (isAbove, 1, 0) : 1;

    const auto isWanted = [&] (float x) { return shownAt (unit, x) == wanted; };
    if (isWanted (std::nextafter (first, 1.0f)))
        last = lastWhere (isWanted, std::nextafter (first, 1.0f), last);
    else if (isWanted (std::nextafter (last, 0.0f)))
        first = lastWhere (isWanted, std::nextafter (last, 0.0f), first);

    // Well inside the stretch, so that a host that rounds the value stays within it; at an end nothing rounds away.
    const auto middle = first + (last - first) * 0.5f;
    for (const auto x : { middle, first + (last - first) * 0.25f }) // "-0.0" measures the same as "0.0"
        if (isWanted (x))
            return x;
    if (first <= 0 || last >= 1)
        return last >= 1 ? 1 : 0;
    return measureAt (middle) == measure ? middle : first; // -200 dB lies between silence and the softest level
}

/** Looks a text up among those of all steps; for a unit without steps, among those of the ends and the middle, where
    its words stand. Only "Harm m" and "Harm M" need a look at the case. */
std::optional<float> valueOfWords (int unit, int lastStep, const juce::String& text, const juce::String& foldedText)
{
    std::optional<float> alike;
    for (auto shortForm : { false, true })
        for (int step = 0; step <= lastStep; ++step)
        {
            const auto value = lastStep > 0 ? static_cast<float> (step) / static_cast<float> (lastStep) : 0;
            juce::String shown;
            UNIT_get_LABEL (shortForm, shown, unit, value);
            if (shown == text)
                return value;
            if (! alike && folded (shown) == foldedText)
                alike = value;
        }
    return alike;
}

/** The number of the last step, or -1 for a unit without steps. */
int lastStepOf (const Row& row)
{
    if (const auto* list = std::get_if<List> (&row.text))
        return static_cast<int> (list->names.size()) - 1;
    if (const auto* count = std::get_if<Count> (&row.text))
        return count->steps;
    if (const auto* steps = std::get_if<Steps> (&row.text))
        return steps->steps;
    return std::holds_alternative<Switch> (row.text) ? 1 : -1;
}

bool isMeasured (const Row& row)
{
    return std::holds_alternative<Count> (row.text) || std::holds_alternative<Number> (row.text)
           || std::holds_alternative<Formatted> (row.text);
}
} // namespace

std::optional<float> valueOfText (int unit, const juce::String& text)
{
    const auto* row = find (unit);
    if (row == nullptr)
        return {};

    const auto wanted = folded (text);
    const auto lastStep = lastStepOf (*row);
    if (const auto value = valueOfWords (unit, lastStep < 0 ? 2 : lastStep, text, wanted))
        return value;

    const auto measure = measureOf (wanted);
    if (! measure)
        return {};

    // A bare number counts in what is shown: a level of 0 is no silence, nor the whole way down for what goes both
    // ways. Where that isn't always the same, as with ms and s, it is a percentage of the way.
    const auto example = shownAt (unit, 0.3f);
    const auto isInPercent = example.endsWithChar ('%');
    const auto hasOneMeasure =
        isInPercent || isBareNumber (example) || example.endsWith ("hz") || example.endsWith ("db");
    const auto isPercentage = wanted.endsWithChar ('%') ? ! isInPercent : isBareNumber (wanted) && ! hasOneMeasure;
    if (isPercentage && *measure >= 0 && *measure <= 100)
        return static_cast<float> (*measure * 0.01);
    if (! isMeasured (*row))
        return {};

    const auto value = valueOfMeasure (unit, *measure, wanted);
    return lastStep < 0 ? value : std::round (value * static_cast<float> (lastStep)) / static_cast<float> (lastStep);
}
