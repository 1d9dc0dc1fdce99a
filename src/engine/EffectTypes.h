#pragma once

#include <juce_core/juce_core.h>
#include <span>
#include <string_view>

/** What a slot shows of its effect before any document is loaded: names, parameters and the place of each control.
    Constant data, any thread.

    Types 0 to 20 are the classic effects, 60 to 91 those of the DSP library; 21 to 59 carry no effect and share one
    row. */
namespace effectTypes
{
/** Looks of a control. Saved in documents. */
enum Kind
{
    knob = 0,
    centredKnob = 1, // the neutral position is the middle
    pushButton = 2,
    toggle = 3,
    countSelector = 7,
    metaValue = 11,
    metaMeter = 15
};

struct Parameter
{
    std::string_view name;
    float start = 0; // 0 to 1
    int unit = 7;    // percent
    Kind kind = knob;
};

/** The grid of an effect's panel. */
struct Panel
{
    int rows;
    int columns;
    int firstColumn = 1; // of parameter 0, with one row
};

struct Type
{
    int id; // saved in documents
    std::string_view name;
    std::span<const Parameter> parameters;
    Panel panel;
    int onSwitch = -1; // index of the parameter that switches the effect on, -1: none
    int dryWet = -1;   // index of the main dry/wet, -1: none
};

constexpr int count = 92;

/** Null for an id outside 0 to 91. */
const Type* find (int id);

/** Whether a slot of this type has anything to run. */
constexpr bool hasEffect (const Type& type) { return type.id < 21 || type.id >= 60; }

/** SG_MODE that a parameter starts with. */
int startMode (const Type& type, int parameter);

/** Where a control stands, in fractions of the effect's panel. */
struct Place
{
    float x, y, width, height;
};

Place placeOf (const Type& type, int parameter);
} // namespace effectTypes

/** Appends the translated name of an effect type; nothing for an id outside 0 to 91. */
void _GET_FX_NAME (juce::String& out, int type);
