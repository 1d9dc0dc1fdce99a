#include "StructureTable.h"

#include "modulation/SG.h"

#include <algorithm>
#include <charconv>
#include <fstream>
#include <iterator>
#include <optional>
#include <stdexcept>

namespace
{
/** Hands out the words of the table one by one, and knows where it is. */
class Words
{
public:
    explicit Words (const std::string& path)
        : file (path)
    {
        std::ifstream stream (path, std::ios::binary);
        if (! stream)
            throw std::runtime_error (path + ": can't be read");

        text.assign (std::istreambuf_iterator<char> (stream), {});
    }

    /** The next word or quoted text; nothing at the end. */
    std::optional<std::string> next()
    {
        skipSpace();
        atMargin = position == 0 || (position < text.size() && text[position - 1] == '\n');
        if (position >= text.size())
            return {};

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

    /** The next word, which must belong to the same entry. */
    std::string argument()
    {
        auto word = next();
        if (! word || atMargin)
            fail ("something is missing here");
        return *word;
    }

    float number() { return parsed<float> (argument()); }
    int integer() { return parsed<int> (argument()); }

    template <typename T>
    T parsed (const std::string& word) const
    {
        T value{};
        const auto result = std::from_chars (word.data(), word.data() + word.size(), value);
        if (result.ec != std::errc{} || result.ptr != word.data() + word.size())
            fail ("\"" + word + "\" is no number");
        return value;
    }

    StructureTable::Address address()
    {
        const auto word = argument();
        const auto dot = word.find ('.');
        if (dot == std::string::npos)
            fail ("\"" + word + "\" is no level.index");
        return { parsed<int> (word.substr (0, dot)), parsed<int> (word.substr (dot + 1)) };
    }

    /** Whether the word read last began its line. */
    bool beganEntry() const { return atMargin; }

    /** The next word is read again. */
    std::size_t mark() const { return position; }
    void backTo (std::size_t place) { position = place; }

    [[noreturn]] void fail (const std::string& what) const
    {
        const auto end = text.begin() + static_cast<std::ptrdiff_t> (std::min (position, text.size()));
        throw std::runtime_error (file + ":" + std::to_string (1 + std::count (text.begin(), end, '\n')) + ": " + what);
    }

private:
    void skipSpace()
    {
        while (position < text.size())
        {
            if (text[position] == '#')
                position = std::min (text.find ('\n', position), text.size());
            else if (text[position] == ' ' || text[position] == '\t' || text[position] == '\r'
                     || text[position] == '\n')
                ++position;
            else
                return;
        }
    }

    std::string file, text;
    std::size_t position = 0;
    bool atMargin = false;
};

using Node = StructureTable::Node;
using Kind = StructureTable::Kind;

constexpr std::pair<const char*, Kind> kinds[]{ { "knob", Kind::knob },     { "centred", Kind::centred },
                                                { "switch", Kind::toggle }, { "grid", Kind::grid },
                                                { "shape", Kind::shape },   { "map", Kind::map },
                                                { "copy", Kind::copy },     { "ramp", Kind::ramp } };

int componentNamed (const std::string& name, const Words& words)
{
    for (std::size_t c = 0; c < sgc::count; ++c)
        if (juce::String (sgc::rows[c].name.data()).equalsIgnoreCase (name.c_str()))
            return static_cast<int> (c);

    words.fail ("a node has no component \"" + name + "\"");
}

/** Points as "x:y" or "x:y:bendX:bendY"; "4x" before them repeats them four times within the curve. */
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
            point.x = (point.x + static_cast<float> (i)) / static_cast<float> (repeats);
            if (curve.empty() || curve.back().x != point.x || curve.back().y != point.y)
                curve.push_back (point);
        }
    return curve;
}

void readProperty (Node& node, const std::string& key, Words& words, const StructureTable& table)
{
    if (key == "group")
    {
        const auto name = words.argument();
        const auto found =
            std::find_if (table.groups.begin(), table.groups.end(), [&] (auto& g) { return g.name == name; });
        if (found == table.groups.end())
            words.fail ("there is no group \"" + name + "\"");
        node.group = static_cast<int> (found - table.groups.begin());
    }
    else if (key == "host")
        node.host = words.integer();
    else if (key == "preset")
        node.preset = words.integer();
    else if (key == "unit")
        node.unit = words.integer();
    else if (key == "default")
        node.start = words.number();
    else if (key == "steps")
        node.steps = words.integer();
    else if (key == "slide")
        node.slide = words.number();
    else if (key == "proc")
        node.proc = words.integer();
    else if (key == "triggers")
        node.triggers = true;
    else if (key == "parent")
        node.parent = words.address();
    else if (key == "curve")
        node.curves.push_back (readCurve (words));
    else if (key == "box")
        for (auto* side : { &node.x, &node.y, &node.w, &node.h })
            *side = words.number();
    else if (key == "cells")
        for (auto* count : { &node.columns, &node.rows, &node.extra })
            *count = words.integer();
    else if (key == "drive")
    {
        const auto component = componentNamed (words.argument(), words);
        node.drives.emplace_back (component, words.integer());
    }
    else if (key == "sync")
    {
        if (words.argument() != "bar")
            words.fail ("a shape plays in step with the bar, or without \"sync\"");
        node.inBars = true;
    }
    else
        words.fail ("a node has no \"" + key + "\"");
}

void readProperty (StructureTable::Slot& slot, const std::string& key, Words& words)
{
    auto parameter = words.argument();
    if (key == "follow")
        slot.follows.emplace_back (std::move (parameter), words.address());
    else if (key == "set")
        slot.sets.emplace_back (std::move (parameter), words.number());
    else
        words.fail ("a slot has no \"" + key + "\"");
}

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
} // namespace

StructureTable StructureTable::read (const std::string& path)
{
    StructureTable table;
    Words words (path);

    while (const auto entry = words.next())
    {
        if (! words.beganEntry())
            words.fail ("an entry begins at the margin");

        if (*entry == "view")
        {
            readProperties (words,
                            [&] (const std::string& key)
                            {
                                if (key == "proportion")
                                    table.proportion = words.number();
                                else if (key == "device")
                                    table.device = words.argument();
                                else
                                    words.fail ("the view has no \"" + key + "\"");
                            });
        }
        else if (*entry == "group")
        {
            Group group;
            group.name = words.argument();
            group.accent = static_cast<std::uint32_t> (std::stoul (words.argument(), nullptr, 16));
            group.lock = words.integer();
            table.groups.push_back (group);
        }
        else if (*entry == "slot")
        {
            Slot slot;
            slot.type = words.integer();
            readProperties (words, [&] (const std::string& key) { readProperty (slot, key, words); });
            table.slots.push_back (std::move (slot));
        }
        else
        {
            const auto kind =
                std::find_if (std::begin (kinds), std::end (kinds), [&] (auto& k) { return *entry == k.first; });
            if (kind == std::end (kinds))
                words.fail ("\"" + *entry + "\" is no kind of entry");

            Node node;
            node.kind = kind->second;
            node.address = words.address();
            node.label = words.argument();
            if (node.kind == Kind::centred)
                node.start = 0.5f;

            readProperties (words, [&] (const std::string& key) { readProperty (node, key, words, table); });
            if (table.find (node.address) != nullptr)
                words.fail ("two nodes have this address");
            table.nodes.push_back (std::move (node));
        }
    }

    return table;
}

const StructureTable::Node* StructureTable::find (Address address) const
{
    const auto found = std::find_if (nodes.begin(), nodes.end(), [&] (auto& n) { return n.address == address; });
    return found == nodes.end() ? nullptr : &*found;
}

std::string StructureTable::Node::caption() const
{
    const auto first = label.find_first_not_of ("+*");
    return first == std::string::npos ? std::string() : label.substr (first, label.find (':', first) - first);
}

std::string StructureTable::Node::hostName() const
{
    constexpr std::string_view mark = ":NAME_";
    const auto found = label.find (mark);
    if (found == std::string::npos)
        return caption();

    const auto name = found + mark.size();
    return label.substr (name, label.find (':', name) - name);
}
