/*
 * Keeps the tag at the end of a preset's text apart from the preset itself. Parsing starts at the
 * closing bracket and works backwards. A lookup in a file loads only its tail, while a move loads
 * everything, swaps the tag and writes the result before the source goes.
 */
#include "chain/PresetTag.h"

#include "tables/SafeFile.h"

namespace
{
const juce::String endMark{ ":END" };
constexpr int tailBytes = 4096; // no name of a file and its folder is longer

/** The text of a file, or of its end only. */
juce::String textFrom (const juce::File& file, juce::int64 start)
{
    juce::FileInputStream in (file);
    if (in.failedToOpen() || ! in.setPosition (start))
        return {};
    return in.readEntireStreamAsString();
}
} // namespace

juce::String PresetTag::rankWith (const juce::String& rank, bool users, bool favourite)
{
    return (rank.isEmpty() ? juce::String ("A") : rank.substring (0, 1)) + (users ? "1" : "0")
           + (favourite ? "1" : "0");
}

// A name "A:END" would add a later end mark and hide the real one from lastIndexOf; written as
// "A-END" it can't.
juce::String PresetTag::toString() const { return name.replaceCharacter (':', '-') + "(" + rank + ")"; }

std::optional<PresetTag> PresetTag::of (const juce::String& fileText)
{
    const auto end = fileText.lastIndexOf (endMark);
    if (end < 0)
        return {};
    const auto tag = fileText.substring (end + endMark.length()).trim();
    // The bracketed rank takes 5 characters, so "Bass (1)(B10)" with its 13 splits at 8 and the
    // name keeps its own brackets.
    const auto rankStart = tag.length() - 5;
    if (rankStart < 0 || tag[rankStart] != '(' || tag.getLastCharacter() != ')')
        return {};
    return PresetTag{ tag.substring (0, rankStart).trim(), tag.substring (rankStart + 1, rankStart + 4) };
}

std::optional<PresetTag> PresetTag::of (const juce::File& file)
{
    return of (textFrom (file, juce::jmax (juce::int64{ 0 }, file.getSize() - tailBytes)));
}

juce::String withTag (const juce::String& fileText, const PresetTag& tag)
{
    const auto end = fileText.lastIndexOf (endMark);
    return end < 0 ? juce::String() : fileText.substring (0, end + endMark.length()) + tag.toString();
}

bool movePresetFile (const juce::File& source, const juce::File& destination, const PresetTag& tag)
{
    // An unreadable source and a text without the mark both come out empty, so the destination
    // isn't touched.
    const auto text = withTag (textFrom (source, 0), tag);
    if (text.isEmpty() || ! replaceFileSafely (destination, text))
        return false;
    return source == destination || source.deleteFile(); // rather twice than not at all
}
