#include "tables/SafeFile.h"

juce::File childNamed (const juce::File& folder, const juce::String& name) { return folder.getChildFile ("./" + name); }

bool replaceFileSafely (const juce::File& file, const void* data, size_t size)
{
    // The framework's own replaceWithData puts the new file in place even when it was cut short.
    const juce::TemporaryFile fresh (file, juce::TemporaryFile::useHiddenFile);
    {
        juce::FileOutputStream out (fresh.getFile());
        if (out.failedToOpen() || ! out.write (data, size))
            return false;
        out.flush();
        if (out.getStatus().failed())
            return false;
    }
    return fresh.getFile().getSize() == static_cast<juce::int64> (size) && fresh.overwriteTargetFileWithTemporary();
}

bool replaceFileSafely (const juce::File& file, const juce::String& text)
{
    return replaceFileSafely (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
}
