/*
 * Keeps the choices made in the grid as comma-separated entries in numbered text files, each with
 * a count in front. GridChoice takes cells, tempo and rate from a shape and turns them into text,
 * which is then looked up in the files, one after the other, and counted there or appended to the
 * last one.
 */
#include "modulation/GridRecorder.h"

#include "modulation/GridHive.h"
#include "tables/SafeFile.h"

namespace
{
constexpr int mostFiles = 512;
constexpr int mostChoices = 500; // of a file

/** 0 below 30 bpm, then one more every 5 bpm, 27 from 160 bpm on. */
int tempoClass (int bpm) { return bpm < 30 ? 0 : std::min ((bpm - 30) / 5 + 1, 27); }

/** How often an entry was made: the digits in front of the choice. */
juce::String withCount (int count, const juce::String& choice) { return juce::String (count) + choice; }
} // namespace

GridChoice::GridChoice (const PAXE_SHAPE_Store& shape, int pickedCell)
{
    const auto& stored = shape.eS;
    const auto level = static_cast<size_t> (std::clamp (stored[grid::field::level], 0, 2));

    // Levels before the present one keep their cells, later ones count as none. On level 1 with
    // 2200 picked, stored cells 1080, 0 and 3230 become 1080, 2200 and 3225.
    for (size_t i = 0; i < cells.size(); ++i)
        cells[i] = i < level ? stored[i] : i == level ? pickedCell : grid::hiveBase (stored[i]);

    if (stored[grid::field::tempo] > 0)
        bpm = stored[grid::field::tempo];

    // Stored as 1 to 25, where 0 means unknown and leaves the default.
    if (stored[grid::field::rateClass] > 0)
        rateClass = stored[grid::field::rateClass] - 1;
}

juce::String GridChoice::text() const
{
    const auto digits = &PAXE_SHAPE_Store::MSH_hexafull_to_string;
    return digits (tempoClass (bpm)) + digits (rateClass) + "0" + digits (cells[0]) + "_" + digits (cells[1]) + "_"
           + digits (cells[2]);
}

juce::File MESHMOD_TD_GET_PATH_AT_INDEX (const juce::File& folder, int index)
{
    return folder.getChildFile ("0 TRAINING " + juce::String (index + 1).paddedLeft ('0', 5) + ".txt");
}

void MSH_Add_DEEP_LEARN (const juce::File& folder, const GridChoice& choice)
{
    const auto text = choice.text();
    juce::StringArray entries; // of the last file
    bool isKnown = false;
    int files = 0;

    // Runs on to the first gap in the numbering, so that files ends as their number and entries as
    // the content of the last one, which the appending below needs.
    for (; files < mostFiles; ++files)
    {
        const auto file = MESHMOD_TD_GET_PATH_AT_INDEX (folder, files);

        if (! isOrdinaryFile (file))
            break;

        entries = juce::StringArray::fromTokens (readText (file), ",", "");
        // The count is written as a single digit, so the choice starts at the second character.
        const auto same =
            std::find_if (entries.begin(), entries.end(), [&] (auto& e) { return e.substring (1) == text; });

        if (isKnown || same == entries.end())
            continue;

        // Choices are written with the count 0. Only those that were given another one go on counting.
        if (const int count = same->getIntValue(); count > 0)
        {
            *same = withCount (count < 3 ? count + 1 : 1, text);
            replaceFileSafely (file, entries.joinIntoString (","));
            return;
        }

        isKnown = true;
    }

    if (files == 0 || entries.size() >= mostChoices)
    {
        entries.clear();
        ++files;
    }

    // With 512 full files the number has just become 513, and the choice is dropped.
    if (files > mostFiles)
        return;

    entries.add (withCount (0, text));
    replaceFileSafely (MESHMOD_TD_GET_PATH_AT_INDEX (folder, files - 1), entries.joinIntoString (","));
}
