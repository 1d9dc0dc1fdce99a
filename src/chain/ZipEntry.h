#pragma once

#include <juce_core/juce_core.h>
#include <optional>

/** Archives that came from outside, where a few kilobytes may hold gigabytes. Not for the audio thread. */

constexpr int mostZipEntries = 1000;

/** The archive itself, or none when it is no ordinary file or larger than any that isModest takes: the framework reads
    all that lies behind the place where the archive says that its list begins. */
juce::File archiveToOpen (const juce::File&);

/** Whether an archive has no more files than that and no more than 64 MB in them. It is taken at its word, because
    readZipEntry takes no file that is larger than the archive says. */
bool isModest (const juce::ZipFile&);

/** Where a file lies in its archive, with "/" between the parts. Some programs write letters in a code page that can't
    be made out, and the framework writes past the end of a text with broken ones: each of their bytes becomes a "?". */
juce::String pathOf (const juce::ZipFile::ZipEntry&);

/** One file inside an archive. Nothing when it can't be opened; empty when there is nothing in it, another amount than
    the archive says, or more than 16 MB, which no preset has. */
std::optional<juce::MemoryBlock> readZipEntry (juce::ZipFile&, int index);
