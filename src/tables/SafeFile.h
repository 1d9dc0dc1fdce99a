#pragma once

#include <juce_core/juce_core.h>
#include <optional>

/** The file of this name in a folder, also when the name begins with "~", where the framework looks for a home. */
juce::File childNamed (const juce::File& folder, const juce::String& name);

/** Whether a disk may refuse a file of this name. */
bool isNameTooLong (const juce::File&);

/** A text from outside as the name of one file, visible and short enough on every system. Empty: nothing is left. */
juce::String legalName (juce::String);

/** The place of a path from outside, with "/" between its parts: always below the folder, or the folder itself when
    nothing is left of the path. */
juce::File placeIn (const juce::File& folder, const juce::String& path);

/** Whether there is a file that can be read to its end, which a pipe has not, whatever its name. */
bool isOrdinaryFile (const juce::File&);

/** All that is in a file from outside. Nothing when it is no ordinary one, has more bytes or can't be read. */
std::optional<juce::MemoryBlock> readFile (const juce::File&, size_t mostBytes);

/** The text of a small file, such as a setting. Empty when readFile gives nothing: no pipe holds the host up. */
juce::String readText (const juce::File&);

/** Bytes from outside as a text, whatever they are. The framework's MemoryBlock::toString reads past the end of a
    broken one. */
juce::String textOf (const juce::MemoryBlock&);

/** Whether to wait until the disk itself has a file, so that it outlives a power cut. That takes a disk up to 20 ms. */
enum class Wait
{
    forDisk,
    no // there are many, and they can be made again
};

/** Writes a file that the user could lose: first beside the old one, then in its place. Makes the folders that lead to
    it. False: something failed, a full disk for instance, and the old file is whole. Not for the audio thread. */
bool replaceFileSafely (const juce::File&, const void* data, size_t size, Wait = Wait::forDisk);

/** The same with a text as UTF-8, without a byte-order mark, line ends as they are. */
bool replaceFileSafely (const juce::File&, const juce::String& text, Wait = Wait::forDisk);
