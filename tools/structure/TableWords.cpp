/*
 * Splits a table's text into words and builds curves from them. The whole file is held in memory,
 * so a place in it is a plain offset: next() moves it forward, mark() and backTo() let a caller
 * give back a word that belongs to someone else, and fail() derives the line from it. Whether a
 * word began its line is noted by next() and holds until the next call.
 */
#include "TableWords.h"

#include <algorithm>
#include <fstream>
#include <iterator>

Words::Words (const std::string& path)
    : file (path)
{
    std::ifstream stream (path, std::ios::binary);
    if (! stream)
        throw std::runtime_error (path + ": can't be read");

    text.assign (std::istreambuf_iterator<char> (stream), {});
}

std::optional<std::string> Words::next()
{
    skipSpace();
    // Must follow skipSpace(), which leaves the position on the word's first character. At the end
    // of a text that isn't empty this is false, so callers test for a missing word as well.
    atMargin = position == 0 || (position < text.size() && text[position - 1] == '\n');
    if (position >= text.size())
        return {};

    // Quoted text may hold spaces, "#" and line breaks, but no quote, as there is no escape. Empty
    // quotes still count as a word.
    if (text[position] == '"')
    {
        const auto end = text.find ('"', position + 1);
        if (end == std::string::npos)
            fail ("a quote is never closed");

        auto quoted = text.substr (position + 1, end - position - 1);
        position = end + 1;
        return quoted;
    }

    const auto end = std::min (text.find_first_of (" \t\r\n", position), text.size());
    auto word = text.substr (position, end - position);
    position = end;
    return word;
}

std::string Words::argument()
{
    auto word = next();
    // A word at the margin already belongs to the next entry, so the value was left out.
    if (! word || atMargin)
        fail ("something is missing here");
    return *word;
}

StructureTable::Address Words::address()
{
    const auto word = argument();
    const auto dot = word.find ('.');
    if (dot == std::string::npos)
        fail ("\"" + word + "\" is no level.index");
    // Read as two integers, so that 1.1 and 1.10 stay different addresses.
    return { parsed<int> (word.substr (0, dot)), parsed<int> (word.substr (dot + 1)) };
}

void Words::fail (const std::string& what) const
{
    const auto end = text.begin() + static_cast<std::ptrdiff_t> (std::min (position, text.size()));
    throw std::runtime_error (file + ":" + std::to_string (1 + std::count (text.begin(), end, '\n')) + ": " + what);
}

void Words::skipSpace()
{
    while (position < text.size())
    {
        // Stops on the line break, not behind it; the next round skips that as space.
        if (text[position] == '#')
            position = std::min (text.find ('\n', position), text.size());
        else if (text[position] == ' ' || text[position] == '\t' || text[position] == '\r' || text[position] == '\n')
            ++position;
        else
            return;
    }
}

//======================================================================================================================

StructureTable::Curve readCurve (Words& words)
{
    StructureTable::Curve points;
    int repeats = 1;
    for (;;)
    {
        const auto place = words.mark();
        const auto word = words.next();
        if (! word || words.beganEntry())
        {
            words.backTo (place);
            break;
        }
        // Tested before the first point only, so that the key "box", which also ends in "x", can
        // end a curve.
        if (points.empty() && word->ends_with ('x'))
        {
            repeats = words.parsed<int> (word->substr (0, word->size() - 1));
            continue;
        }
        if (word->find (':') == std::string::npos)
        {
            words.backTo (place);
            break;
        }

        StructureTable::Point point;
        size_t start = 0;
        // Numbers left out keep their defaults: "0.5:1" gets 0.5 for both bends.
        for (auto* number : { &point.x, &point.y, &point.bendX, &point.bendY })
        {
            const auto end = std::min (word->find (':', start), word->size());
            *number = words.parsed<float> (word->substr (start, end - start));
            start = end + 1;
            if (start > word->size())
                break;
        }
        points.push_back (point);
    }

    if (points.size() < 2 || points.front().x != 0.0f || points.back().x != 1.0f)
        words.fail ("a curve runs from x 0 to x 1");

    StructureTable::Curve curve;
    for (int i = 0; i < repeats; ++i)
        for (auto point : points)
        {
            // "2x 0:0 0.5:1 1:0" gives x 0, 0.25, 0.5, 0.75 and 1, the equal points at the seam
            // merged. "2x 0:0 1:1" keeps both points at 0.5, which makes a jump.
            point.x = (point.x + static_cast<float> (i)) / static_cast<float> (repeats);
            if (curve.empty() || curve.back().x != point.x || curve.back().y != point.y)
                curve.push_back (point);
        }
    return curve;
}

PAXE_SHAPE_Store shapeFrom (const StructureTable::Curve& curve)
{
    PAXE_SHAPE_Store shape;
    // A bend belongs to the point where its segment ends, so the first point's bend isn't used.
    for (size_t i = 1; i < curve.size(); ++i)
        shape.push_segment ({ curve[i - 1].x, curve[i - 1].y, curve[i].bendX, curve[i].bendY, curve[i].x, curve[i].y });
    return shape;
}
