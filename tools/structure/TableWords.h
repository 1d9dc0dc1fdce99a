#pragma once

#include "StructureTable.h"
#include "dsp/ReadNumber.h"
#include "modulation/PAXE_SHAPE_Store.h"

#include <cmath>
#include <optional>
#include <stdexcept>
#include <string>

/** Hands out the words of a table in data/ one by one, and knows where it is. An entry starts at the margin; "#" begins
    a comment. Used at build time only. Everything throws std::runtime_error with file and line when something is
    wrong. */
class Words
{
public:
    explicit Words (const std::string& path);

    /** The next word or quoted text; nothing at the end. */
    std::optional<std::string> next();

    /** The next word, which must belong to the same entry. */
    std::string argument();

    float number() { return parsed<float> (argument()); }
    int integer() { return parsed<int> (argument()); }

    template <typename T>
    T parsed (const std::string& word) const
    {
        double value = 0;
        if (word.empty() || readNumber (word, value) != word.size()
            || (std::is_integral_v<T> && std::trunc (value) != value))
            fail ("\"" + word + "\" is no number");
        return static_cast<T> (value);
    }

    StructureTable::Address address(); // level.index

    /** Whether the word read last began its line. */
    bool beganEntry() const { return atMargin; }

    /** The next word is read again. */
    std::size_t mark() const { return position; }
    void backTo (std::size_t place) { position = place; }

    [[noreturn]] void fail (const std::string& what) const;

private:
    void skipSpace();

    std::string file, text;
    std::size_t position = 0;
    bool atMargin = false;
};

/** Reads "key value" pairs until the next entry. */
template <typename Read>
void readProperties (Words& words, Read&& read)
{
    for (;;)
    {
        const auto place = words.mark();
        const auto key = words.next();
        if (! key || words.beganEntry())
        {
            words.backTo (place);
            return;
        }
        read (*key);
    }
}

/** Points as "x:y" or "x:y:bendX:bendY"; "4x" before them repeats them four times within the curve. */
StructureTable::Curve readCurve (Words&);
PAXE_SHAPE_Store shapeFrom (const StructureTable::Curve&);
