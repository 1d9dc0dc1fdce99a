/*
 * Turns a control's label into FFX_Props. The label is decoded once and cut at its first colon; a
 * table of marks then sets the yes-or-no properties, each row looking only in the part of the
 * label that it names. Numbers come last, from two helpers: one reads a single link, the other
 * collects repeated entries. Nothing is kept between calls, and a mark that is absent leaves the
 * default of FFX_Props.
 */
#include "chain/LabelMarks.h"

#include <juce_core/juce_core.h>

namespace
{
enum class Where
{
    anywhere,
    anywhereExact, // letter case counts
    caption,       // up to the first colon
    captionWithColon,
    rest // the same, after it
};

struct Mark
{
    bool FFX_Props::*property;
    const char* text;
    Where where = Where::anywhere;
    bool meaning = true; // what the property becomes when the mark is there
};

// Marks are found as plain substrings, so one without a closing colon also matches longer ones:
// ":VISUALDST2:" sets visual as well. The order of the rows is free, since rows that share a
// property, such as the two for lfe, write the same value.
constexpr Mark marks[]{ { &FFX_Props::trail, ":NOTRAIL:", Where::anywhere, false },
                        { &FFX_Props::allowEdit, ":NOEDIT:", Where::anywhere, false },
                        { &FFX_Props::bipolar, ":ISBIPOLAR:" },
                        { &FFX_Props::response, ":ISRESPONS:" },
                        { &FFX_Props::zoomable, ":ISZOOMABLE:" },
                        { &FFX_Props::randomDbColour, ":DBCLRAND:" },
                        { &FFX_Props::noCurveDrawing, ":NOCURVEDRAW:" },
                        { &FFX_Props::updateAllProc, ":UPDATEALLPROC", Where::anywhereExact },
                        { &FFX_Props::resetOnRelease, ":MOUSEUPDEFAULT", Where::anywhereExact },
                        { &FFX_Props::dynamics, ":ISDYNA:" },
                        { &FFX_Props::note, "NOTE:", Where::captionWithColon },
                        { &FFX_Props::globalPhase, ":NAME_OSC_PHASE_GLOBAL:" },
                        { &FFX_Props::rate, "RATE", Where::caption },
                        { &FFX_Props::lfe, "+LFE:", Where::captionWithColon },
                        { &FFX_Props::lfe, "+LFE*:", Where::captionWithColon },
                        { &FFX_Props::pitch24, "PITCH24", Where::rest },
                        { &FFX_Props::pitch1212, "PITCH1212", Where::rest },
                        { &FFX_Props::visual, ":VISUAL" },
                        { &FFX_Props::invisible, ":INVISU" },
                        { &FFX_Props::displayOnly, ":ISDISPLAY" },
                        { &FFX_Props::outputVisual, ":OUTVISU1" } };

/** All numbers in entries such as ":H(7)", in order. */
std::vector<int> numbersIn (juce::String label, const char* mark)
{
    std::vector<int> numbers;
    while (label.containsIgnoreCase (mark))
    {
        // Cutting the label behind the mark just found is what ends the loop. ":H(7):H(12)" gives
        // 7, then 12; an entry without digits gives 0.
        label = label.fromFirstOccurrenceOf (mark, false, true);
        numbers.push_back (label.upToFirstOccurrenceOf (")", false, false).getIntValue());
    }
    return numbers;
}

/** "VISUALDST2": the written number less 1; -1 without one. */
int linkIn (const juce::String& rest, const char* mark)
{
    const auto number =
        rest.fromFirstOccurrenceOf (mark, false, true).upToFirstOccurrenceOf (":", false, false).getIntValue();
    // A missing mark leaves an empty text, which reads as 0, so it ends at -1 just like a written
    // 0.
    return number > 0 ? number - 1 : -1;
}
} // namespace

FFX_Props readLabelMarks (std::string_view finalLabel)
{
    const auto label = juce::String::fromUTF8 (finalLabel.data(), static_cast<int> (finalLabel.size()));
    // Without a colon, both captions are the whole label and the rest is empty. "NOTE:" needs the
    // colon kept, and so matches only where the caption ends in NOTE.
    const auto caption = label.upToFirstOccurrenceOf (":", false, false);
    const auto captionWithColon = label.upToFirstOccurrenceOf (":", true, false);
    const auto rest = label.fromFirstOccurrenceOf (":", false, false);

    const auto has = [&] (const Mark& mark)
    {
        switch (mark.where)
        {
            case Where::anywhere: return label.containsIgnoreCase (mark.text);
            case Where::anywhereExact: return label.contains (mark.text);
            case Where::caption: return caption.containsIgnoreCase (mark.text);
            case Where::captionWithColon: return captionWithColon.containsIgnoreCase (mark.text);
            case Where::rest: return rest.containsIgnoreCase (mark.text);
        }
        return false;
    };

    FFX_Props props;
    for (const auto& mark : marks)
        if (has (mark))
            props.*mark.property = mark.meaning;

    props.visualDst = linkIn (rest, "VISUALDST");
    props.visualRng = linkIn (rest, "VISUALRNG");
    props.visualOfs = linkIn (rest, "VISUALOFS");
    props.visualShp = linkIn (rest, "VISUALSHP");
    props.hides = numbersIn (label, ":H(");
    props.shows = numbersIn (label, ":S(");
    props.amounts = numbersIn (label, ":A(");
    // Only the first entry counts; without one the place stays 0.
    if (const auto places = numbersIn (label, ":W("); ! places.empty())
        props.wayPlace = places.front();
    return props;
}
