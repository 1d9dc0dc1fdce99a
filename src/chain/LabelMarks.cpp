#include "chain/LabelMarks.h"

#include <juce_core/juce_core.h>

namespace
{
enum class Where
{
    anywhere,
    anywhereExact, // letter case counts
    start,         // the same
    caption,       // the same, up to the first colon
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

constexpr Mark marks[]{ { &FFX_Props::trail, ":NOTRAIL:", Where::anywhere, false },
                        { &FFX_Props::flash, ":NOFLASH:", Where::anywhere, false },
                        { &FFX_Props::background, ":NOBACK:", Where::anywhere, false },
                        { &FFX_Props::allowEdit, ":NOEDIT:", Where::anywhere, false },
                        { &FFX_Props::bipolar, ":ISBIPOLAR:" },
                        { &FFX_Props::response, ":ISRESPONS:" },
                        { &FFX_Props::zoomable, ":ISZOOMABLE:" },
                        { &FFX_Props::thisOne, ":ISTHISONE1:" },
                        { &FFX_Props::randomDbColour, ":DBCLRAND:" },
                        { &FFX_Props::noCurveDrawing, ":NOCURVEDRAW:" },
                        { &FFX_Props::linear, "LIN:", Where::start },
                        { &FFX_Props::updateAllProc, ":UPDATEALLPROC", Where::anywhereExact },
                        { &FFX_Props::resetOnRelease, ":MOUSEUPDEFAULT", Where::anywhereExact },
                        { &FFX_Props::dynamics, ":ISDYNA:" },
                        { &FFX_Props::chorus, ":ISCHO:" },
                        { &FFX_Props::note, "NOTE:", Where::captionWithColon },
                        { &FFX_Props::globalPhase, ":NAME_OSC_PHASE_GLOBAL:" },
                        { &FFX_Props::chaos, "CHAOS", Where::caption },
                        { &FFX_Props::morphMenuSource, ":MORPHMENUSRC", Where::anywhereExact },
                        { &FFX_Props::morphMenuTarget1, ":MORPHMENUDST1:" },
                        { &FFX_Props::freezeIn1, ":FREEZEIN1", Where::anywhereExact },
                        { &FFX_Props::freezeIn2, ":FREEZEIN2", Where::anywhereExact },
                        { &FFX_Props::freezeInOn, ":FREEZEINON", Where::anywhereExact },
                        { &FFX_Props::freezeOut, ":FREEZEOUT", Where::anywhereExact },
                        { &FFX_Props::filter, "FILTER", Where::start },
                        { &FFX_Props::rate, "RATE", Where::caption },
                        { &FFX_Props::lfe, "+LFE:", Where::captionWithColon },
                        { &FFX_Props::lfe, "+LFE*:", Where::captionWithColon },
                        { &FFX_Props::pitch24, "PITCH24", Where::rest },
                        { &FFX_Props::pitch1212, "PITCH1212", Where::rest },
                        { &FFX_Props::voiceShapeType, "KREMBSHAPETYPE", Where::rest },
                        { &FFX_Props::visual, ":VISUAL" },
                        { &FFX_Props::midiShot, "MIDISHOT" },
                        { &FFX_Props::kickEdit, ":KICKEDIT(" },
                        { &FFX_Props::lfeMultiplies, "LFE::Multiplies" },
                        { &FFX_Props::velocityToLfe, ":NAME_VEL to LFE RESPONS:" },
                        { &FFX_Props::startDelay, ":NAME_Start Delay:" },
                        { &FFX_Props::invisible, ":INVISU" },
                        { &FFX_Props::displayOnly, ":ISDISPLAY" },
                        { &FFX_Props::pointNames, ":POINTNAME[" },
                        { &FFX_Props::theme, ":ISTHEME", Where::anywhereExact },
                        { &FFX_Props::selectColour1, "NAME_SELECT COLOR 1" },
                        { &FFX_Props::selectColour2, "NAME_SELECT COLOR 2" },
                        { &FFX_Props::filterCircuit, "FILTER CIRCUIT" },
                        { &FFX_Props::slavePost, "POST:SLAVE1" },
                        { &FFX_Props::menuSymbol, ":ISMENUSYMBOL:" } };

/** All numbers in entries such as ":H(7)", in order. */
std::vector<int> numbersIn (juce::String label, const char* mark)
{
    std::vector<int> numbers;
    while (label.containsIgnoreCase (mark))
    {
        label = label.fromFirstOccurrenceOf (mark, false, true);
        numbers.push_back (label.upToFirstOccurrenceOf (")", false, false).getIntValue());
    }
    return numbers;
}

int firstNumberIn (const juce::String& label, const char* mark)
{
    const auto numbers = numbersIn (label, mark);
    return numbers.empty() ? 0 : numbers.front();
}

/** "VISUALDST2": the written number less 1; -1 without one. */
int linkIn (const juce::String& rest, const char* mark)
{
    const auto number =
        rest.fromFirstOccurrenceOf (mark, false, true).upToFirstOccurrenceOf (":", false, false).getIntValue();
    return number > 0 ? number - 1 : -1;
}
} // namespace

FFX_Props readLabelMarks (std::string_view finalLabel)
{
    const auto label = juce::String::fromUTF8 (finalLabel.data(), static_cast<int> (finalLabel.size()));
    const auto caption = label.upToFirstOccurrenceOf (":", false, false);
    const auto captionWithColon = label.upToFirstOccurrenceOf (":", true, false);
    const auto rest = label.fromFirstOccurrenceOf (":", false, false);

    const auto has = [&] (const Mark& mark)
    {
        switch (mark.where)
        {
            case Where::anywhere: return label.containsIgnoreCase (mark.text);
            case Where::anywhereExact: return label.contains (mark.text);
            case Where::start: return label.startsWith (mark.text);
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

    for (int k = 7; k >= 0; --k)
        if (label.containsIgnoreCase (":WTSAL" + juce::String (k) + ":"))
            props.wavetableSlot = k;
    for (size_t k = 0; k < props.outputVisual.size(); ++k)
        props.outputVisual[k] = label.containsIgnoreCase (":OUTVISU" + juce::String (k + 1));

    props.unitSource = firstNumberIn (label, ":ISUNITSRC(");
    props.unitTarget = firstNumberIn (label, ":ISUNITDST(");
    props.visualDst = linkIn (rest, "VISUALDST");
    props.visualRng = linkIn (rest, "VISUALRNG");
    props.visualOfs = linkIn (rest, "VISUALOFS");
    props.visualShp = linkIn (rest, "VISUALSHP");
    props.hides = numbersIn (label, ":H(");
    props.shows = numbersIn (label, ":S(");
    return props;
}
