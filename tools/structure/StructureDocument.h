#pragma once

#include "StructureTable.h"

#include <juce_core/juce_core.h>

/** The document that every instance of the plug-in loads, made from the table. Throws std::runtime_error when the table
    names an effect or a parameter that doesn't exist. */
std::unique_ptr<juce::XmlElement> makeStructureDocument (const StructureTable&);

/** The form in which the plug-in carries it: Base64 of the framework's binary XML. */
juce::String toEmbeddedText (const juce::XmlElement&);
