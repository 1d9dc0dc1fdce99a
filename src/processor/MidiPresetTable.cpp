/*
 * Builds the table of presets that keys select, taking each key from the file name and reading the
 * document at once. A new call replaces all rows.
 */
#include "processor/MidiPresetTable.h"
#include "units/UnitFormatters.h"

namespace
{
MidiPresetTable::Row rowOf (const juce::File& file)
{
    // "=C#3 Name.txt" gives "C#3", and "=25.txt" without a name gives "25".
    const auto key = file.getFileName()
                         .substring (1)
                         .upToFirstOccurrenceOf (" ", false, false)
                         .upToFirstOccurrenceOf (".txt", false, true);
    for (int note = 0; note < 128; ++note)
    {
        juce::String name;
        UNIT_note_to_string (name, note);
        if (key.equalsIgnoreCase (name))
            return { file, note, -1 };
    }

    const auto program = key.getIntValue(); // 0 without digits
    // A number such as 200 leaves both at -1: the row stays, but has no key.
    return { file, -1, juce::isPositiveAndBelow (program, 128) ? program : -1 };
}
} // namespace

void MidiPresetTable::ACTIVATOR_STORE_ALL_TEXTS (const juce::File& presetsFolder)
{
    presets.clear();
    for (const auto& file : presetFile::findIn (presetsFolder, "=*.txt"))
    {
        if (presets.size() == maxPresets)
            return;
        presets.push_back (rowOf (file));
        presets.back().preset = presetFile::read (presets.back().file);
    }
}
