#pragma once

#include <juce_core/juce_core.h>

/** The file of this name in a folder, also when the name begins with "~", where the framework looks for a home. */
juce::File childNamed (const juce::File& folder, const juce::String& name);

/** Writes a file that the user could lose: first beside the old one, then in its place. False: something failed, a full
    disk for instance, and the old file is whole. Not for the audio thread. */
bool replaceFileSafely (const juce::File&, const void* data, size_t size);

/** The same with a text as UTF-8, without a byte-order mark, line ends as they are. */
bool replaceFileSafely (const juce::File&, const juce::String& text);
