#pragma once

#include <juce_core/juce_core.h>
#include <optional>

/** What a preset file says of itself behind its last ":END", in plain sight, so that a list of presets need not open
    them: [folder + "/"] name "(" rank ")". The one reader and writer of that text. Any thread but the audio thread. */
struct PresetTag
{
    juce::String name;          // with the folder and "/" in front when the preset lies in one
    juce::String rank{ "A00" }; // a category letter, then the user's and the favourites' digit

    bool isUsers() const { return rank[1] == '1'; }
    bool isFavourite() const { return rank[2] == '1'; }

    /** The same category with these digits. */
    static juce::String rankWith (const juce::String& rank, bool users, bool favourite);

    /** As it stands in the file. ":" becomes "-": it separates the parts of the file. */
    juce::String toString() const;

    /** Nothing when the text has no ":END" or no rank at its end. */
    static std::optional<PresetTag> of (const juce::String& fileText);

    /** The same of a file, of which only the end is read. */
    static std::optional<PresetTag> of (const juce::File&);
};

/** A preset's text with another tag; empty when it is none. The preset itself stays as it is to the last byte. */
juce::String withTag (const juce::String& fileText, const PresetTag&);

/** Writes a preset with another tag. `destination` may be the same file; otherwise the source is gone afterwards.
    False: the source is whole and still there. */
bool movePresetFile (const juce::File& source, const juce::File& destination, const PresetTag&);
