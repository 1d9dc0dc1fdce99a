/*
 * Guards the reading of archives by size: first the archive file, then the sum its entries
 * declare, then each entry as it is unpacked. The last step holds an entry to its declared size,
 * on which the sum relies.
 */
#include "chain/ZipEntry.h"

#include "tables/SafeFile.h"

#include <algorithm>

namespace
{
constexpr juce::int64 mostBytes = 64 * 1024 * 1024; // in all files together
}

juce::File archiveToOpen (const juce::File& file)
{
    return isOrdinaryFile (file) && file.getSize() <= 2 * mostBytes ? file : juce::File();
}

bool isModest (const juce::ZipFile& zip)
{
    juce::int64 left = mostBytes;
    // A negative size counts as 0, or it would give room back to the other entries.
    for (int i = 0; i < zip.getNumEntries() && left >= 0; ++i)
        left -= std::max (juce::int64{ 0 }, zip.getEntry (i)->uncompressedSize);
    return zip.getNumEntries() <= mostZipEntries && left >= 0;
}

juce::String pathOf (const juce::ZipFile::ZipEntry& entry)
{
    std::string path (entry.filename.toRawUTF8());
    if (! juce::CharPointer_UTF8::isValidString (path.c_str(), static_cast<int> (path.size())))
        std::ranges::replace_if (
            path, [] (char c) { return (c & 0x80) != 0; }, '?');
    std::ranges::replace (path, '\\', '/');
    return path;
}

std::optional<juce::MemoryBlock> readZipEntry (juce::ZipFile& zip, int index)
{
    constexpr juce::int64 largest = 16 * 1024 * 1024;

    const std::unique_ptr<juce::InputStream> stream (zip.createStreamForEntry (index));
    if (stream == nullptr)
        return {};
    juce::MemoryBlock data;
    const auto size = zip.getEntry (index)->uncompressedSize;
    // Asks for one byte more than declared: an entry that says 100 but holds more yields 101,
    // fails the comparison below and is emptied.
    if (size > 0 && size <= largest)
        stream->readIntoMemoryBlock (data, static_cast<ssize_t> (size) + 1);
    if (static_cast<juce::int64> (data.getSize()) != size)
        data.reset();
    return data;
}
