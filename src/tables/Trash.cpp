#include "tables/Trash.h"

#include "tables/SafeFile.h"

#include <cstdio>

bool moveToTrash (const juce::File& file)
{
#if JUCE_LINUX
    // The framework only uses a trash that is there already, and loses a file whose name begins with "~".
    juce::File trash ("~/.Trash");
    if (! trash.isDirectory())
        trash = juce::File ("~/.local/share/Trash/files");
    trash.createDirectory();
    auto place = childNamed (trash, file.getFileName());
    for (int number = 2; place.exists(); ++number)
        place = childNamed (trash, file.getFileNameWithoutExtension() + " (" + juce::String (number) + ")"
                                       + file.getFileExtension());
    if (std::rename (file.getFullPathName().toRawUTF8(), place.getFullPathName().toRawUTF8()) == 0)
        return true;
    // The trash is on another disk. The framework would delete a file whose copy a full disk cut short.
    juce::MemoryBlock content;
    return file.existsAsFile() && file.loadFileAsData (content)
           && replaceFileSafely (place, content.getData(), content.getSize()) && file.deleteFile();
#else
    return file.moveToTrash() && ! file.exists();
#endif
}
