#include "chain/PresetFile.h"

#include "chain/ZipEntry.h"
#include "tables/UserFolders.h"

#include <juce_audio_processors/juce_audio_processors.h>
#include <algorithm>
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

/** Whether a text is nothing but what we write: one header, elements, values in quotes with the usual escapes. The
    framework's parser goes on after errors, follows nesting by recursion, expands entities without a limit, and never comes
    back from some documents. */
bool isSoundXml (std::string_view text)
{
    constexpr int deepest = 64;
    const auto take = [&text] (std::string_view start)
    {
        const auto isThere = text.starts_with (start);
        if (isThere)
            text.remove_prefix (start.size());
        return isThere;
    };
    const auto skip = [&text] (auto isWanted)
    {
        const auto end = std::ranges::find_if_not (text, isWanted);
        const auto count = end - text.begin();
        text.remove_prefix (static_cast<size_t> (count));
        return count > 0;
    };
    const auto isBlank = [] (char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; };
    const auto isDigit = [] (char c) { return c >= '0' && c <= '9'; };
    const auto isName = [] (char c) { return juce::CharacterFunctions::isLetterOrDigit (c) || c == '_'; };
    const auto escape = [&]
    {
        return take ("amp;") || take ("quot;") || take ("apos;") || take ("lt;") || take ("gt;")
               || (take ("#") && skip (isDigit) && take (";"));
    };
    const auto value = [&]
    {
        const std::string_view quote = text.starts_with ('\'') ? "'" : "\"";
        if (! take (quote))
            return false;
        do
            skip ([end = quote[0]] (char c) { return c != end && c != '&' && c != 0; });
        while (take ("&") && escape());
        return take (quote);
    };

    if (take ("<?xml"))
        text.remove_prefix (std::min (text.find ("?>"), text.size() - 2) + 2);
    int depth = 0;
    do
    {
        skip (isBlank);
        if (take ("</"))
        {
            skip (isName);
            --depth;
        }
        else
        {
            if (! take ("<") || ! skip (isName) || ++depth > deepest)
                return false;
            while (skip (isBlank) && skip (isName))
                if (! take ("=") || ! value())
                    return false;
            if (take ("/"))
                --depth;
        }
        if (! take (">"))
            return false;
    } while (depth > 0);
    skip (isBlank);
    return text.empty();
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
    const auto text = file.loadFileAsString();
    auto document = parse (text);
    document.file = file;
    document.name = nameOf (file);
    if (const auto tag = PresetTag::of (text))
        document.favourite = tag->isFavourite();
    return document;
}

juce::String nameOf (const juce::File& file)
{
    const auto folder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets();
    return (file.isAChildOf (folder) ? file.getRelativePathFrom (folder).replaceCharacter ('\\', '/') : file.getFileName())
        .upToLastOccurrenceOf (".", false, false);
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
