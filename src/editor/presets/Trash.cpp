#include "editor/presets/Trash.h"

#include "tables/SafeFile.h"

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
    return file.moveFileTo (place) && ! file.exists();
#else
    return file.moveToTrash() && ! file.exists();
#endif
}
