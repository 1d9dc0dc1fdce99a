#pragma once

#include <juce_core/juce_core.h>
#include <memory>
#include <string_view>

/** Documents that may come from anybody: presets, projects, shape files. The framework's parser goes on after errors,
    follows nesting by recursion, expands entities without a limit, and never comes back from some texts, so it only
    gets to see what this program would write itself. Any thread but the audio thread. */

constexpr size_t largestDocument = 16 * 1024 * 1024; // bytes, far more than a project with the longest shapes has

/** Whether a text is nothing but what we write: one header, elements, ASCII values in quotes with the usual escapes, no
    more than 64 levels, and no more elements in one than a shape may have steps. */
bool isSoundXml (std::string_view text);

/** The document behind a block of the framework's binary XML form. Null when it is none, or isn't sound. */
std::unique_ptr<juce::XmlElement> documentFromBinary (const void* data, size_t size);
