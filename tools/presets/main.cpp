// calyth_presets SOURCE TABLE...: makes the factory presets, as a source file that defines what chain/FactoryPresets.h
// declares. They are written by the plug-in's own chain, so the tables can name nothing that the plug-in lacks.

#include "../common/ToolMain.h"
#include "TableWords.h"
#include "chain/ENGINE_FX_CHAIN.h"
#include "chain/FactoryPresets.h"
#include "units/UnitValue.h"

// Reads tables of entries, builds a new chain for each preset, applies its properties and writes
// the chain's preset text as one string literal of an array. makePresets() walks the entries of a
// table, and makePreset() passes each property on to setShapes() or setParameter(). The list of
// names is shared by all tables, so a name can't come twice, while a folder holds within its own
// table. Readers of open-ended lists mark their place and go back when a word isn't theirs, so
// that the caller meets it again. The source grows in memory and is written at the end, so a table
// that throws leaves an earlier file as it was.
const std::span<const std::string_view> PRESET_BUNDLE_STRINGS; // none yet

namespace
{
// The plain constructor of juce::String expects ASCII, so texts from the tables go through
// fromUTF8().
juce::String textOf (const std::string& utf8) { return juce::String::fromUTF8 (utf8.c_str()); }

/** A parameter's value as its own texts name it. */
void setParameter (Engine_FX_Chain& chain, const std::string& name, const std::string& text, const Words& words)
{
    for (auto& record : chain.host_params)
    {
        if (record->name != textOf (name))
            continue;
        const auto unit = record->control->SG_PROPS.SG_UNIT;
        // A choice has to be among the parameter's choices, upper and lower case being the same;
        // other texts must be readable in the parameter's unit.
        const auto isKnown = record->is_choice ? record->choice_param->choices.contains (textOf (text), true)
                                               : valueOfText (unit, textOf (text)).has_value();
        const auto value = record->param->getValueForText (textOf (text));
        // A host takes what lies outside the range for its end.
        const auto isOutside = (value == 0.0f || value == 1.0f)
                               && textOf (text).getDoubleValue() != record->param->getText (value, 64).getDoubleValue();
        // If a range ends at 100 %, "150 %" gives the value 1, whose own text says 100, so the
        // numbers differ and the text is refused. "100 %" itself passes.
        if (! isKnown || isOutside)
            words.fail ("\"" + name + "\" is never \"" + text + "\"");
        record->param->setValue (value);
        return;
    }
    words.fail ("there is no parameter \"" + name + "\"");
}

// Adds one step from x = step / steps to the next. A starting point is needed at the beginning and
// where the level jumps; otherwise the last point serves. Full then empty gives (0, 1), (0.5, 1),
// (0.5, 0), (1, 0).
void addStep (StructureTable::Curve& curve, size_t step, size_t steps, float from, float to)
{
    const auto x = [&] (size_t i) { return static_cast<float> (i) / static_cast<float> (steps); };
    if (curve.empty() || curve.back().y != from)
        curve.push_back ({ x (step), from });
    curve.push_back ({ x (step + 1), to });
}

/** Steps of equal length, a character each: x is full, . nothing, 1 to 9 are tenths, \ falls and / rises. */
StructureTable::Curve readSteps (Words& words)
{
    const auto pattern = words.argument();
    StructureTable::Curve curve;
    for (size_t i = 0; i < pattern.size(); ++i)
    {
        const auto c = pattern[i];
        // A 0 is refused as well: nothing is written as a dot.
        if (std::string ("x./\\123456789").find (c) == std::string::npos)
            words.fail ("\"" + pattern + "\" has a step that is none");
        // For a slope this number means nothing, and the call below doesn't use it.
        const auto flat = c == 'x' ? 1.0f : c == '.' ? 0.0f : static_cast<float> (c - '0') / 10.0f;
        // A fall followed by a dot needs three points, (0, 1), (0.5, 0) and (1, 0), since the
        // second step starts where the first one ended.
        addStep (curve, i, pattern.size(),
                 c == '\\'  ? 1.0f
                 : c == '/' ? 0.0f
                            : flat,
                 c == '\\'  ? 0.0f
                 : c == '/' ? 1.0f
                            : flat);
    }
    return curve;
}

/** Notes of equal length, in semitones from the middle, -12 to 12 while the range is 25 %. */
StructureTable::Curve readNotes (Words& words)
{
    // Collected first, because the width of a step depends on how many notes there are.
    std::vector<float> notes;
    for (;;)
    {
        const auto place = words.mark();
        const auto word = words.next();
        // The first word that isn't a number ends the list, as do a new entry and the end of the
        // table.
        if (! word || words.beganEntry() || word->find_first_not_of ("-0123456789") != std::string::npos)
        {
            words.backTo (place);
            break;
        }
        // The range of 24 semitones is spread over 0 to 1: -12 gives 0, 0 gives 0.5 and 12 gives
        // 1. A 13 gives about 1.04, which setShapes() refuses.
        notes.push_back (0.5f + static_cast<float> (words.parsed<int> (*word)) / 24.0f);
    }
    StructureTable::Curve curve;
    for (size_t i = 0; i < notes.size(); ++i)
        addStep (curve, i, notes.size(), notes[i], notes[i]);
    return curve;
}

/** The shapes that a control plays, in place of its own. */
void setShapes (Engine_FX_Chain& chain, Words& words)
{
    const auto name = words.argument();
    for (auto& node : chain.sg_list)
    {
        if (node->SG_PROPS.SG_NAME.view() != name)
            continue;
        // The curves of the table replace those of the structure and aren't added to them.
        node->SG_LFO_SHAPE.clear();
        for (;;)
        {
            const auto place = words.mark();
            const auto key = words.next();
            // A word that starts no curve belongs to the next property or entry. The number of
            // curves is known here, so it is checked here.
            if (! key || words.beganEntry() || (*key != "curve" && *key != "steps" && *key != "notes"))
            {
                words.backTo (place);
                if (node->SG_LFO_SHAPE.empty() || node->SG_LFO_SHAPE.size() > SG::maxShapes)
                    words.fail ("a shape takes one to ten curves");
                // Comes once all curves are in place, not after each.
                node->Update_Morph();
                return;
            }
            const auto curve = *key == "curve"   ? readCurve (words)
                               : *key == "steps" ? readSteps (words)
                                                 : readNotes (words);
            const auto isInside = [] (const StructureTable::Point& p) { return p.y >= 0.0f && p.y <= 1.0f; };
            // Equal x values count as sorted, so the upright jumps that addStep() makes are
            // allowed. An empty pattern or a list without notes is caught here too.
            if (curve.empty() || ! std::ranges::is_sorted (curve, {}, &StructureTable::Point::x)
                || ! std::ranges::all_of (curve, isInside))
                words.fail ("a curve runs to the right, between 0 and 1");
            node->SG_LFO_SHAPE.push_back (shapeFrom (curve));
        }
    }
    words.fail ("there is no shape \"" + name + "\"");
}

/** One preset as the text of its file. */
juce::String makePreset (const juce::String& folder, const juce::String& name, Words& words)
{
    // A chain of its own for each preset: what the table doesn't name keeps the value of the
    // built-in structure, not that of the preset before.
    Engine_FX_Chain chain;
    if (! chain.loadBuiltInStructure())
        words.fail ("the structure document is damaged");

    readProperties (words,
                    [&] (const std::string& key)
                    {
                        if (key == "shape")
                            setShapes (chain, words);
                        else
                            setParameter (chain, key, words.argument(), words);
                    });
    // Must stand between the settings and the reading of the content: setParameter() writes to the
    // host's parameters, while the preset is made from the chain.
    chain.HOST_PARAM_update_from_host (true, false);

    juce::XmlElement root ("PRESET");
    chain.getPresetContent().fill_XML_PAXE_PRESET (root, 0, false);
    return presetFile::compose (root, chain.preset.device_name, name, { folder + name, "A00" });
}

/** Appends the presets of one table to the source. `names` are those of all tables. */
void makePresets (Words words, juce::StringArray& names, juce::MemoryOutputStream& source)
{
    // Empty until the first folder entry. A later one replaces it, so folders don't nest.
    juce::String folder;
    while (const auto entry = words.next())
    {
        if (! words.beganEntry() || (*entry != "folder" && *entry != "preset"))
            words.fail ("\"" + *entry + "\" is no kind of entry");
        const auto name = textOf (words.argument());
        // The name also has to serve as a file's name, so one that createLegalFileName() would
        // change is refused.
        if (name.isEmpty() || name != juce::File::createLegalFileName (name))
            words.fail ("\"" + name.toStdString() + "\" is no name for a file");
        if (*entry == "folder")
        {
            folder = name + "/";
            continue;
        }
        // Upper and lower case count as the same, and another folder doesn't make a name free
        // again.
        if (names.contains (name, true))
            words.fail ("there is a \"" + name.toStdString() + "\" already");
        names.add (name);
        const auto text = makePreset (folder, name, words);
        // The compiler joins neighbouring literals. A text of 2500 characters becomes pieces of
        // 1000, 1000 and 500.
        for (int start = 0; start < text.length(); start += 1000) // no compiler likes longer ones
            source << "\n    \"" << text.substring (start, start + 1000) << '"';
        // The suffix on the last piece holds for the whole joined literal.
        source << "sv,\n"; // counting their letters is too much for some compilers
    }
}

void run (const juce::StringArray& arguments)
{
    if (arguments.size() < 2)
        throw std::runtime_error ("usage: calyth_presets SOURCE TABLE...");

    juce::StringArray names;
    juce::MemoryOutputStream source;
    source << "#include \"chain/FactoryPresets.h\"\n\nusing namespace std::string_view_literals;\n\n"
              "namespace\n{\nconstexpr std::string_view texts[] {";
    // Each table gets its own reader, while names and source go on from one to the next.
    for (int i = 1; i < arguments.size(); ++i)
        makePresets (Words (arguments[i].toStdString()), names, source);
    source << "};\n}\n\nconst std::span<const std::string_view> PRESET_BUNDLE_STRINGS { texts };\n";

    const auto file = juce::File::getCurrentWorkingDirectory().getChildFile (arguments[0]);
    if (! file.replaceWithData (source.getData(), source.getDataSize()))
        throw std::runtime_error (arguments[0].toStdString() + ": can't be written");
}
} // namespace

int main (int count, char** values) { return toolMain (count, values, run); }
