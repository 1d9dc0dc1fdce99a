#include "tables/SafeFile.h"

#include <filesystem>

bool isNameTooLong (const juce::File& file)
{
    constexpr size_t longest = 240; // bytes: disks take 255, but files beside it, as in the trash, have longer names
    return file.getFileName().getNumBytesAsUTF8() > longest;
}

juce::File childNamed (const juce::File& folder, const juce::String& name) { return folder.getChildFile ("./" + name); }

juce::String legalName (juce::String name)
{
    constexpr int longest = 200; // bytes: a number, an extension and the names of files beside it come on top
    name = name.substring (0, longest);
    for (int c = 1; c < 32; ++c)
        name = name.removeCharacters (juce::String::charToString (static_cast<juce::juce_wchar> (c)));
    name = name.replaceCharacters ("/\\:*?\"<>|", "---------").trimCharactersAtStart ("~. ");
    while (name.getNumBytesAsUTF8() > static_cast<size_t> (longest))
        name = name.dropLastCharacters (1);
    return name.trimCharactersAtEnd (". ");
}

juce::File placeIn (const juce::File& folder, const juce::String& path)
{
    constexpr int longest = 1000; // letters: no disk takes a path without end
    auto place = folder;
    for (const auto& part : juce::StringArray::fromTokens (path.substring (0, longest), "/", {}))
        if (const auto name = legalName (part); name.isNotEmpty())
            place = childNamed (place, name);
    return place;
}

bool isOrdinaryFile (const juce::File& file)
{
    std::error_code error;
    return std::filesystem::is_regular_file (file.getFullPathName().toStdString(), error);
}

std::optional<juce::MemoryBlock> readFile (const juce::File& file, size_t mostBytes)
{
    juce::MemoryBlock content;
    if (! isOrdinaryFile (file) || file.getSize() > static_cast<juce::int64> (mostBytes)
        || ! file.loadFileAsData (content))
        return {};
    return content;
}

juce::String readText (const juce::File& file)
{
    constexpr size_t largest = 1024 * 1024;
    const auto content = readFile (file, largest);
    return content ? textOf (*content) : juce::String();
}

juce::String textOf (const juce::MemoryBlock& bytes)
{
    return juce::String::createStringFromData (bytes.getData(), static_cast<int> (bytes.getSize()));
}

bool replaceFileSafely (const juce::File& file, const void* data, size_t size, Wait wait)
{
    file.getParentDirectory().createDirectory();
    // The framework's own replaceWithData puts the new file in place even when it was cut short. And the names that it
    // makes up for new files are longer than those of the old ones, too long for some.
    const juce::TemporaryFile fresh (file, file.getSiblingFile ("." + juce::Uuid().toString()));
    {
        juce::FileOutputStream out (fresh.getFile());
        if (out.failedToOpen() || ! out.write (data, size))
            return false;
        if (wait == Wait::forDisk)
            out.flush();
        if (out.getStatus().failed())
            return false;
    }
    return fresh.getFile().getSize() == static_cast<juce::int64> (size) && fresh.overwriteTargetFileWithTemporary();
}

bool replaceFileSafely (const juce::File& file, const juce::String& text, Wait wait)
{
    return replaceFileSafely (file, text.toRawUTF8(), text.getNumBytesAsUTF8(), wait);
}
