#include "editor/presets/Trash.h"

bool moveToTrash (const juce::File& file)
{
#if JUCE_LINUX
    // The framework only uses a trash that is there already, but the first one to need it makes it.
    juce::File ("~/.local/share/Trash/files").createDirectory();
#endif
    return file.moveToTrash() && ! file.exists();
}
