#include "chain/ZipEntry.h"

std::optional<juce::MemoryBlock> readZipEntry (juce::ZipFile& zip, int index)
{
    constexpr size_t largest = 16 * 1024 * 1024;

    const std::unique_ptr<juce::InputStream> stream (zip.createStreamForEntry (index));
    if (stream == nullptr)
        return {};
    // The entry's own word on its size may be false, so one byte more is asked for.
    juce::MemoryBlock data;
    stream->readIntoMemoryBlock (data, largest + 1);
    if (data.getSize() > largest)
        data.reset();
    return data;
}
