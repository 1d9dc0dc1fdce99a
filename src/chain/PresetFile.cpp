#include "chain/PresetFile.h"

#include "chain/ZipEntry.h"

#include <juce_audio_processors/juce_audio_processors.h>
#include <string_view>

namespace presetFile
{
namespace
{
// Why a preset can't be loaded: the messages from command::presetLoadFailed on.
enum Error : int
{
    noEndMark = 532,
    noBase64 = 533,
    emptyArchive = 534,
    noFirstEntry = 535,
    entryDoesNotOpen = 536,
    nothingInEntry = 537,
    noDocument = 538,
    noPreset = 539,
    noFile = 540,
    tooShort = 541,
};

constexpr int shortestText = 10;
constexpr juce::int64 largestFile = 64 * 1024 * 1024;

Document failure (Error error) { return { nullptr, error }; }

/** Whether a text is whole, and as flat and plain as what we write. The framework's parser takes what was cut short,
    follows nesting by recursion and expands entities that a document declares itself, without a limit. */
bool isSoundXml (std::string_view text)
{
    constexpr int deepest = 64;
    int depth = 0;
    char quote = 0; // inside an attribute's value
    bool inTag = false;
    for (size_t i = 0; i < text.size(); ++i)
    {
        const auto c = text[i];
        const auto next = i + 1 < text.size() ? text[i + 1] : '\0';
        if (quote != 0)
        {
            if (c == quote)
                quote = 0;
        }
        else if (inTag && (c == '"' || c == '\''))
            quote = c;
        else if (c == '<')
        {
            if (next == '!')
                return false;
            inTag = true;
            if (next == '/')
                --depth;
            else if (next != '?' && ++depth > deepest)
                return false;
        }
        else if (c == '>')
            inTag = false;
        else if (inTag && c == '/' && next == '>')
            --depth;
    }
    return depth == 0 && ! inTag;
}
} // namespace

std::unique_ptr<juce::XmlElement> documentFromBinary (const void* data, size_t size)
{
    constexpr size_t header = 8; // magic and length of the text
    if (data == nullptr || size <= header || size > static_cast<size_t> (std::numeric_limits<int>::max()))
        return nullptr;
    const auto* bytes = static_cast<const char*> (data);
    const auto length = juce::ByteOrder::littleEndianInt (bytes + 4);
    if (length > size - header || ! isSoundXml ({ bytes + header, length }))
        return nullptr;
    return juce::AudioProcessor::getXmlFromBinary (data, static_cast<int> (size));
}

const juce::XmlElement* presetData (const juce::XmlElement* root)
{
    return root != nullptr && root->getTagName().equalsIgnoreCase ("PRESET") ? root->getFirstChildElement() : nullptr;
}

juce::Array<juce::File> findIn (const juce::File& folder, const juce::String& pattern)
{
    return folder.findChildFiles (juce::File::findFiles | juce::File::ignoreHiddenFiles, true, pattern,
                                  juce::File::FollowSymlinks::noCycles);
}

Document read (const juce::File& file)
{
    if (! file.existsAsFile())
        return failure (noFile);
    if (file.getSize() > largestFile)
        return failure (noBase64);
    return parse (file.loadFileAsString());
}

Document parse (const juce::String& text)
{
    if (text.length() < shortestText)
        return failure (tooShort);
    if (! text.contains (":END"))
        return failure (noEndMark);

    const auto body = text.fromFirstOccurrenceOf (":", false, false).upToFirstOccurrenceOf (":", false, false);
    juce::MemoryOutputStream archive;
    if (! juce::Base64::convertFromBase64 (archive, body))
        return failure (noBase64);

    juce::MemoryInputStream stream (archive.getData(), archive.getDataSize(), false);
    juce::ZipFile zip (stream);
    if (zip.getNumEntries() == 0)
        return failure (emptyArchive);
    if (zip.getEntry (0) == nullptr)
        return failure (noFirstEntry);
    const auto entry = readZipEntry (zip, 0);
    if (! entry)
        return failure (entryDoesNotOpen);
    if (entry->isEmpty())
        return failure (nothingInEntry);

    auto root = documentFromBinary (entry->getData(), entry->getSize());
    if (root == nullptr)
        return failure (noDocument);
    if (presetData (root.get()) == nullptr)
        return failure (noPreset);
    return { std::move (root), 0 };
}

juce::String compose (const juce::XmlElement& root, const juce::String& deviceName, const juce::String& name,
                      const PresetTag& tag)
{
    juce::MemoryBlock document;
    juce::AudioProcessor::copyXmlToBinary (root, document);

    juce::ZipFile::Builder zip;
    const juce::Time anyTime (2000, 0, 1, 0, 0); // so that the same preset gives the same file
    zip.addEntry (new juce::MemoryInputStream (document, false), 9, name + ".xml", anyTime);
    juce::MemoryOutputStream archive;
    zip.writeToStream (archive, nullptr);

    return deviceName + "_PRESET:" + juce::Base64::toBase64 (archive.getData(), archive.getDataSize()) + ":END"
           + tag.toString();
}
} // namespace presetFile
