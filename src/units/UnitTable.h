#pragma once

#include <juce_core/juce_core.h>
#include <span>
#include <string_view>
#include <variant>

/** How the value texts of each unit are made: one row a unit. Constant data, any thread. */
namespace unitText
{
/** One of a list of names, picked by the step index. Without short names the long ones serve for both forms. */
struct List
{
    std::span<const std::string_view> names;
    std::span<const std::string_view> shortNames = names;

    std::span<const std::string_view> form (bool shortForm) const { return shortForm ? shortNames : names; }
};

/** One of two names: the second from 0.5 on. */
struct Switch
{
    std::string_view off, on;
};

/** A whole number: `steps` + 1 of them, from `first` up. */
struct Count
{
    int steps;
    int first = 0;
    std::string_view prefix = {}, suffix = {};
    std::string_view zero = {}; // instead of the number 0
};

/** A step whose text has a rule of its own. */
struct Steps
{
    int steps;
    void (*append) (juce::String& text, int step, bool shortForm);
};

/** A formula, shown with a count of decimals. */
struct Number
{
    float (*formula) (float x);
    int decimals;
    std::string_view suffix = {};
};

/** A continuous value whose text has a rule of its own. */
struct Formatted
{
    void (*append) (juce::String& text, float x);
};

struct Row
{
    int id;
    std::string_view name;
    std::variant<std::monostate, List, Switch, Count, Steps, Number, Formatted> text; // monostate: no text
};

/** The row of a unit, or null. */
const Row* find (int unit);
} // namespace unitText
