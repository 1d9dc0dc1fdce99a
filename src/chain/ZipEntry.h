#pragma once

#include <juce_core/juce_core.h>
#include <optional>

/** One file inside a zip that came from outside. Nothing when it can't be opened; empty when there is nothing in it or
    more than 16 MB, which no preset has. Not for the audio thread. */
std::optional<juce::MemoryBlock> readZipEntry (juce::ZipFile&, int index);
