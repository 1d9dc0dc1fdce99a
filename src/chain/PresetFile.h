#pragma once

#include "chain/PresetTag.h"

#include <memory>

/** The text form of a preset file, one line:

        device name "_PRESET:" Base64 ":END" tag

    The Base64 is a zip with one entry, named like the preset with ".xml", which is a document in the framework's binary
    XML form. Everything happens in memory. Any thread but the audio thread. */
namespace presetFile
{
constexpr size_t largestFile = 32 * 1024 * 1024; // bytes; the largest document, badly packed, has room in it

/** A document that was read and checked, or the number of the reason why there is none. */
struct Document
{
    std::unique_ptr<juce::XmlElement> root; // "PRESET" with a child
    int error = 0;
    juce::File file{};   // where it came from
    juce::String name{}; // [pack + "/"] + name
    bool favourite = false;
};

/** All presets below a folder, in no order. Follows links that lead elsewhere. */
juce::Array<juce::File> findIn (const juce::File& folder, const juce::String& pattern = "*.txt");

/** When a file came, went or was replaced in a folder or below it. */
juce::Time latestChange (const juce::File& folder);

Document read (const juce::File&);

/** [pack + "/"] + name, as the browser, the engine and the host know a preset. Touches no file. */
juce::String nameOf (const juce::File&, const juce::File& presetsFolder);

/** The file that goes by such a name. It lies in the folder whatever the name is: a project may come from anybody. */
juce::File fileOf (const juce::String& name, const juce::File& presetsFolder);

Document parse (const juce::String& fileText);

/** The text of a preset called `name`; the tag may carry its folder as well. */
juce::String compose (const juce::XmlElement& root, const juce::String& deviceName, const juce::String& name,
                      const PresetTag&);

/** The "Preset_Data" of a document; null when it is no preset or has nothing in it. */
const juce::XmlElement* presetData (const juce::XmlElement* root);
} // namespace presetFile
