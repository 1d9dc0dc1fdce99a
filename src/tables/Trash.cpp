#include "tables/Trash.h"

#include "tables/SafeFile.h"

#include <cstdio>

bool moveToTrash (const juce::File& file)
{
#if JUCE_LINUX
    // The framework only uses a trash that is there already, and loses a file whose name begins with "~". Desktops show
    // and bring back only what has a note beside it of where it was.
    const auto data =
        juce::File::getSpecialLocation (juce::File::userHomeDirectory).getChildFile (".local/share/Trash");
    const auto trash = data.getChildFile ("files"), notes = data.getChildFile ("info");
    trash.createDirectory();
    auto place = childNamed (trash, file.getFileName());
    const auto note = [&] { return childNamed (notes, place.getFileName() + ".trashinfo"); };
    for (int number = 2; place.exists() || note().exists(); ++number)
        place = childNamed (trash, file.getFileNameWithoutExtension() + " (" + juce::String (number) + ")"
                                       + file.getFileExtension());
    const auto path = juce::URL::addEscapeChars (file.getFullPathName(), false, false).replace ("%2F", "/");
    if (! replaceFileSafely (note(), "[Trash Info]\nPath=" + path + "\nDeletionDate="
                                         + juce::Time::getCurrentTime().formatted ("%Y-%m-%dT%H:%M:%S") + "\n"))
        return false;
    if (std::rename (file.getFullPathName().toRawUTF8(), place.getFullPathName().toRawUTF8()) == 0)
        return true;
    // The trash is on another disk. The framework would delete a file whose copy a full disk cut short.
    juce::MemoryBlock content;
    if (file.existsAsFile() && file.loadFileAsData (content)
        && replaceFileSafely (place, content.getData(), content.getSize()) && file.deleteFile())
        return true;
    place.deleteFile();
    note().deleteFile();
    return false;
#else
    return file.moveToTrash() && ! file.exists();
#endif
}
