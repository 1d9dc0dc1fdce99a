#pragma once

#include "StructureTable.h"

#include <juce_graphics/juce_graphics.h>

/** The picture behind the main view: everything that is drawn once and never moves. The view draws on top of it what
    moves or is written: lit cells, arcs and pointers, shapes, the captions of controls. */
juce::Image makeBackgroundPicture (const StructureTable&, int width, juce::Typeface::Ptr);
